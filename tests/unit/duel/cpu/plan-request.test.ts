/*
 * Checks how buildCpuPlanRequest sums up a card for the server. Each row lays its fields over a
 * card with nothing but an id and names the part of the summary that must follow.
 */
import { beforeEach, expect, it } from 'vitest';
import {
  buildCpuPlanRequest,
  type CandidateSummary,
} from '../../../../game/duel/reports/cpu-plan-request.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { loadShippedDuel } from '../shipped.ts';
import { situationOf } from './table.ts';

beforeEach(loadShippedDuel);

// An explicit 0 in the effects wins over a damage of 50 on the card. Hit rates may come as
// percentages, so 80 becomes 0.8, and 0.01 is lifted to 0.05. A label of 600 characters is cut to
// 80, the text to 520.
it.each<[Partial<DuelAction>, Partial<CandidateSummary>]>([
  [{}, { label: 'card', apCost: 1, risk: 'medium', hitRate: 0.75, domain: false, functional: false }],
  [{ effect: { damage: 0 }, damage: 50 }, { damage: 0 }],
  [{ damage: 10, baseStabilityDamage: 10, effect: { ceDamage: 10, domainPressure: 10 } }, { damage: 27 }],
  [{ baseHpRestore: 0, effects: { healing: 20 }, baseCeRestore: 10 }, { healing: 21.8 }],
  [
    { block: 5, baseShield: 10, baseHitRate: 80 },
    { block: 12, hitRate: 0.8 },
  ],
  [
    { baseHitRate: 0.01, ceCost: 500 },
    { hitRate: 0.05, available: false, reason: '咒力不足' },
  ],
  [{ name: '维斯特哈' }, { domain: true, domainExpand: true, tenShadows: true, summon: false }],
  [
    { cardType: 'Summon', tags: ['協同召唤'] },
    { type: 'summon', summon: true, karveltBlimmerath: true },
  ],
  [{ label: '长'.repeat(600) }, { label: '长'.repeat(80), text: '长'.repeat(520) }],
])('tells the server of card %#', (fields, summary) => {
  const { actor, opponent, battle } = situationOf([]);
  const { candidates } = buildCpuPlanRequest([{ id: 'card', ...fields }], actor, opponent, battle);
  expect(candidates).toMatchObject([summary]);
});
