// Whoever has not paid for it must not kill in one turn of a ranked match.
import { expect, test } from 'vitest';
import { defaultEffectParams, findEffectTool } from '../../../game/authoring/character/tools.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { assessCharacter } from '../../../server/accounts/assessment.ts';
import { build, handCard } from '../authoring/pool-card/workbench.ts';

type Effect = [tool: string, target: 'self' | 'opponent', params?: JsonRecord];

/** Whether a beginner may bring it to a ranked match. The workbench lets everybody keep it. */
function isAllowed(effects: Effect[], power: JsonRecord = {}, cost: JsonRecord = { ap: 1, ce: 10 }): boolean {
  const written = effects.map(([id, target, params], place) => {
    const tool = findEffectTool(id);
    if (!tool) throw new Error(id);
    const [trigger = 'post-damage'] = tool.timings ?? [];
    return {
      id: `e${place}`,
      tool: id,
      trigger,
      target,
      params: { ...defaultEffectParams(tool), ...params },
    };
  });
  const card = handCard({ id: 'card', name: '牌', cardType: 'attack', power, cost, effects: written });
  return assessCharacter({ ...build({ visibleGrade: 'grade2', customHandCards: [card] }) }).rankedAllowed;
}

const FREE = { field: 'costCe', multiplier: 0 };
const DEATH = { resource: 'hp', amount: -9999 };

test.each<[string, Effect[], JsonRecord?, JsonRecord?]>([
  ['an amount', [['adjust_resource', 'opponent', DEATH]]],
  ['a share', [['adjust_resource', 'opponent', { resource: 'hp', amount: 0, basis: 'max', ratio: -1 }]]],
  ['an amount put off', [['schedule_effect', 'opponent', DEATH]]],
  ['another face of the card', [['set_action_mode', 'self', { cardType: 'attack', damage: 900 }]]],
  ['a formula', [['compute_action_value', 'self', { multiplier: 90, sourceA: 'self.controlScore' }]]],
  [
    'factors that multiply each other',
    [
      ['modify_damage', 'self', { multiplier: 2.5 }],
      ['set_action_mode', 'self', { cardType: 'attack', damage: 40 }],
      ['modify_damage', 'self', { multiplier: 2.5 }],
    ],
  ],
  [
    'a price that is taken back',
    [['compute_action_value', 'self', FREE]],
    { attack: 220 },
    { ap: 3, ce: 300 },
  ],
  ['a life without wounds', [['add_status', 'self', { incomingHpScale: 0, rounds: 99 }]]],
  ['a shield by its name', [['add_status', 'self', { statusId: 'projectionFrameShield', value: 900 }]]],
  ['a giant', [['summon_unit', 'self', { attack: 900 }]]],
])('%s is no way around the budget', (_name, effects, power, cost) => {
  expect(isAllowed(effects, power, cost)).toBe(false);
});

test('what any card of the grade may do, and what it costs its own player, passes', () => {
  expect(isAllowed([['adjust_resource', 'self', { resource: 'hp', amount: 30 }]], { attack: 30 })).toBe(true);
  expect(isAllowed([['add_status', 'self', { outgoingScale: 1.2 }]], { attack: 45 })).toBe(true);
  expect(isAllowed([['adjust_resource', 'self', DEATH]], { attack: 45 })).toBe(true);
  expect(isAllowed([['summon_unit', 'self']])).toBe(true);
});
