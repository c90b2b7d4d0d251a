// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { getDuelCanonicalEffectDescription } from '../../../../../client/duel/view/hand/readable.ts';
import {
  getDuelCardSkinCategory,
  isDuelPureDomainChoice,
} from '../../../../../client/duel/view/hand/skin-category.ts';
import { isDirectSchemaBattleCard } from '../../../../../game/duel/cards/numbers/base-effect.ts';
import { buildDuelActionPool } from '../../../../../game/duel/pool/pool.ts';
import type { HandCard } from '../../../../../game/duel/types.ts';
import { blow } from '../../../duel/round/duel.ts';
import { fighter, fighterIds } from '../../../duel/shipped.ts';
import { all, draw, sitDown, texts, ticket } from './table.ts';

// A known skinCategory is taken in spite of its spaces and capital, while 'gold' is not passed
// through, so the special tag decides. The tag 简易领域 alone leaves a card a template; with the
// cardType domain_maintenance it becomes a domain card. Skin and domain hand are judged apart: in
// the last row activateDomain makes the card a pure domain choice although its skin stays special.
it.each<[Partial<HandCard>, string, boolean]>([
  [{}, 'template', false],
  [{ skinCategory: ' Summon ' }, 'summon', false],
  [{ skinCategory: 'gold', specialHandTags: ['x'] }, 'special', false],
  [{ label: '召唤夸德里韦' }, 'blimmerath', false],
  [{ id: 'card_domain_expand', description: '召唤' }, 'domain', true],
  [{ id: 'domain_expand', cardType: 'rule_trial' }, 'trial', false],
  [{ tags: ['简易领域'] }, 'template', false],
  [{ tags: ['简易领域'], cardType: 'domain_maintenance' }, 'domain', true],
  [{ domainHand: true }, 'domain', true],
  [{ domainHand: true, specialHandCard: true, normalHandOnly: true }, 'special', false],
  [{ specialHandCard: true, normalHandOnly: true, effects: { activateDomain: true } }, 'special', true],
])('paints %j as %s', (fields, category, liesInDomainHand) => {
  // The fields come after the default id, so a row with its own id replaces 'plain'.
  const card = { id: 'plain', ...fields };
  expect(getDuelCardSkinCategory({}, card)).toBe(category);
  expect(isDuelPureDomainChoice(card)).toBe(liesInDomainHand);
});

// Percentages and durations pass as prose. A coefficient, NaN, an assignment, a placeholder in
// braces or a blank text is refused, and the fallback is shown instead.
it.each([
  ['提高 15%，持续 2 回合。', true],
  ['系数：1.2', false],
  ['伤害 NaN', false],
  ['hit_rate = 2', false],
  ['{伤害}', false],
  [' ', false],
])('takes %j for a description: %s', (summary, isProse) => {
  const told = getDuelCanonicalEffectDescription({ shortEffect: '备用' }, { id: 'x', summary });
  expect(told).toBe(isProse ? summary : '备用');
});

it("tells a card's effects and conditions in rows", () => {
  // Scales are told as their distance from 1, so 0.8 reads -20% and 1 reads as unchanged. Deltas
  // are told as they are: -0.08 reads -8%, and 0 gets no row.
  const effects = {
    outgoingScale: 1,
    incomingHpScale: 0.8,
    domainLoadDelta: 0,
    stabilityDelta: -0.08,
    opponentStatus: { id: 'slow', label: '迟缓', rounds: 2 },
  };
  const summonSpec = { unitCardId: 'dog', unitName: '犬', placement: 'shikigami_zone', durationRounds: 3 };
  draw(sitDown([{ id: 'x', effects, summonSpec, requirements: { domainActive: 'any' } }]));
  const rows = texts(`${ticket('x')} .duel-card-detail-section li`);
  expect(rows).toEqual(
    expect.arrayContaining([
      '召唤 犬｜控制未定｜式神区｜3 回合',
      '本回合输出：不变',
      '承受体势损耗：-20%',
      '自身稳定：-8%',
      '对方获得「迟缓」，持续 2 回合。',
      '领域展开与否均可使用。',
    ]),
  );
  // arrayContaining passes over surplus rows, so the missing row for a zero delta needs a check of
  // its own.
  expect(rows.filter((row) => row.startsWith('领域负荷：'))).toEqual([]);
  expect(all('.duel-card-debug')).toEqual([]);
});

it('shows on the face what a battle card does before its picture, and its price with one decimal', () => {
  // The picture comes first and the effect second. The face turns them round and drops the block
  // of 28, while the details keep the whole sentence. The blow carries the same text and shows it
  // unchanged.
  const summary = '井盖跳了起来。格挡 28，火焰热度 +1。';
  const battle = sitDown(undefined, { left: fighter('burrask_velin') });
  const { p1, p2 } = battle.resourceState;
  const card = buildDuelActionPool(p1, p2, battle).find(isDirectSchemaBattleCard);
  if (!card) throw new Error('He has no card of his own.');
  battle.actionChoices = [{ ...card, flavorSummary: summary }, blow(1, { summary, ceCost: 13, costCe: 13 })];
  draw(battle);
  expect(texts('.duel-hand-choices .duel-card-effect')).toEqual([
    '效果：火焰热度 +1。井盖跳了起来。',
    `效果：${summary}`,
  ]);
  expect(texts(`${ticket(card.id)} section li`)).toContain(summary);
  // The details give the exact price with two decimals, 10.45, which the face rounds to 10.5.
  const [exact] = texts(`${ticket('blow')} header span`);
  expect([exact, ...texts(`${ticket('blow')} .duel-card-cost`)]).toEqual(['实付咒力：10.45', '咒力 10.5']);
});

it('has words for every first hand of the roster', () => {
  sitDown();
  for (const id of fighterIds()) {
    draw(sitDown(undefined, { left: fighter(id) }));
    // The id is passed along so that a failure names the fighter whose hand it was.
    expect(document.body.textContent, id).not.toMatch(/undefined|NaN|\[object|暂无效果说明/);
    // Tooltips must hold words for the player, so raw level names and keys with underscores count
    // as leaks.
    expect(texts('.duel-card-details [title]').join(), id).not.toMatch(/low|medium|high|critical|_/);
  }
});
