// Whoever has not paid for it must not kill in one turn of a ranked match.
import { expect, test } from 'vitest';
import { defaultEffectParams, findEffectTool } from '../../../game/authoring/character/tools.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { assessCharacter } from '../../../server/accounts/assessment.ts';
import { build, handCard } from '../authoring/pool-card/workbench.ts';

type Effect = [tool: string, target: 'self' | 'opponent', params?: JsonRecord];

/**
 * The given params lie over the tool's defaults, so a row names only what matters to it, and an
 * explicit undefined erases a default. An unknown tool throws, so that a misspelt name cannot pass
 * for a card that was refused.
 */
function effectsOf(effects: Effect[]): JsonRecord[] {
  return effects.map(([tool, target, params], place) => {
    const row = findEffectTool(tool);
    if (!row) throw new Error(tool);
    // The first timing the tool permits is used, or post-damage where it names none.
    const [trigger = 'post-damage'] = row.timings ?? [];
    return { id: `e${place}`, tool, trigger, target, params: { ...defaultEffectParams(row), ...params } };
  });
}

function write(effects: Effect[], power: JsonRecord = {}, cost: JsonRecord = { ap: 1, ce: 10 }, id = 'card') {
  return handCard({ id, name: id, cardType: 'attack', power, cost, effects: effectsOf(effects) });
}

/** Whether a beginner may bring it to a ranked match. The workbench lets everybody keep it. */
function mayBring(fields: Parameters<typeof build>[0]): boolean {
  // The fields come after the grade, so a case could bring its own; otherwise everyone here is of
  // grade2.
  return assessCharacter({ ...build({ visibleGrade: 'grade2', ...fields }) }).rankedAllowed;
}

const isAllowed = (...card: Parameters<typeof write>): boolean =>
  mayBring({ customHandCards: [write(...card)] });

/**
 * Points a formula with the factor 0 at the card's own price, for the row in which 300 is printed.
 */
const FREE = { field: 'costCe', multiplier: 0 };
const DEATH = { resource: 'hp', amount: -9999 };

// Each row hides a great blow from a simple reading of the card. The formulas peak where one may
// not look: -900 × 0 + 900 is 900 at a count of 0, and 900 × 4 - 2700 is 900 only from the fourth
// selected card on. Factors must be multiplied, not judged singly: 40 × 2.5 × 2.5 is 250, ten
// times 1.2 make about 6.2, and -10 × -10 is 100 although each is below zero.
test.each<[string, Effect[], JsonRecord?, JsonRecord?]>([
  ['an amount', [['adjust_resource', 'opponent', DEATH]]],
  ['a share', [['adjust_resource', 'opponent', { resource: 'hp', amount: 0, basis: 'max', ratio: -1 }]]],
  ['an amount put off', [['schedule_effect', 'opponent', DEATH]]],
  ['another face of the card', [['set_action_mode', 'self', { cardType: 'attack', damage: 900 }]]],
  ['a formula', [['compute_action_value', 'self', { multiplier: 90, sourceA: 'self.controlScore' }]]],
  [
    'a formula that is highest at a count of 0',
    [['compute_action_value', 'self', { sourceA: 'self.counter', multiplier: -900, offset: 900 }]],
  ],
  [
    'a formula that divides by a count',
    [['compute_action_value', 'self', { sourceA: 'self.counter', sourceAExponent: -1, multiplier: 900 }]],
  ],
  [
    'a formula for more than three cards at once',
    [['compute_action_value', 'self', { sourceA: 'selection.count', multiplier: 900, offset: -2700 }]],
  ],
  [
    'a modifier that names no field',
    [['register_counter_modifier', 'opponent', { field: undefined, offset: 10, maximum: 10 }]],
  ],
  [
    'a modifier that stays at a count of 0',
    [
      [
        'register_counter_modifier',
        'self',
        { field: 'outgoingScale', offset: 10, perCounter: -10, maximum: 10, inactiveWhenZero: false },
      ],
    ],
  ],
  [
    'factors that multiply each other',
    [
      ['modify_damage', 'self', { multiplier: 2.5 }],
      ['set_action_mode', 'self', { cardType: 'attack', damage: 40 }],
      ['modify_damage', 'self', { multiplier: 2.5 }],
    ],
  ],
  [
    'a bonus behind its factor',
    [
      ['modify_damage', 'self', { multiplier: 5 }],
      ['modify_damage', 'self', { multiplier: 1, flat: 60 }],
    ],
  ],
  ['a bonus beside no factor', [['modify_damage', 'self', { multiplier: 0, flat: 999 }]]],
  [
    'two factors below zero',
    Array(2).fill(['modify_scale', 'self', { stage: 'cardOutput', value: -10 }]),
    { attack: 45 },
  ],
  ['a scale that aims at the enemy', [['modify_scale', 'opponent', { stage: 'outgoing', value: 10 }]]],
  ['a crowd of small factors', Array(10).fill(['add_status', 'self', { outgoingScale: 1.2, rounds: 1 }])],
  ['a loss that nothing lessens', [['adjust_resource', 'opponent', { resource: 'hp', amount: -100 }]]],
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
  // Rows that leave out power or cost pass undefined, so write falls back to an empty power and
  // the price of 1 and 10.
  expect(isAllowed(effects, power, cost)).toBe(false);
});

test('nor are two cards that multiply each other, or a domain', () => {
  // A factor of 3.2 on a card without any attack of its own. One is allowed, two would make 10.24,
  // so the cards of a character have to be judged together.
  const triple = (id: string) =>
    write([['add_status', 'self', { outgoingScale: 3.2, rounds: 1 }]], {}, {}, id);
  expect(mayBring({ customHandCards: [triple('one')] })).toBe(true);
  expect(mayBring({ customHandCards: [triple('one'), triple('other')] })).toBe(false);

  const opens = (effects: JsonRecord) =>
    mayBring({ domain: '镜海', domainScript: { domainName: '镜海', effects } });
  // Moderate numbers pass, which shows that the refusals below come from the 999 and not from
  // having a domain.
  expect(opens({ damage: 30, nextRoundDamage: 20, opponentCeDamage: 20 })).toBe(true);
  // One field at a time, so that each is proven to count without the others.
  for (const field of ['damage', 'nextRoundDamage', 'placeholderDamage'])
    expect(opens({ [field]: 999 })).toBe(false);
});

const WITHOUT_ENERGY = { traits: '零咒力天与咒缚' };
const STRIKE = { id: 'card', name: '重拳', cardType: 'attack', risk: 'critical' };
/**
 * The last test but two shows this same blow of 740 for 999 passing when the price is really paid.
 * Whatever is refused in the table below is therefore refused for what the row changes.
 */
const DEAR = { ...STRIKE, cost: { ap: 1, ce: 999 }, power: { attack: 740 } };

test.each<[string, JsonRecord, owner?: Parameters<typeof build>[0], played?: JsonRecord]>([
  ['a tool', { tags: ['咒具'] }],
  ['a tool that calls itself a court’s', { tags: ['咒具', 'bralvent_trial_owner'] }],
  ['a blow without cursed energy', {}, WITHOUT_ENERGY],
  ['a blow by how it hits alone', { name: '突刺' }, WITHOUT_ENERGY, { accuracyProfile: 'melee' }],
  [
    'a card that waives its own price',
    { effects: effectsOf([['unlock_card_pool', 'self', { pool: 'specialHand', freeUse: true }]]) },
  ],
  ['anything in the hands of a tool’s holder', { name: '炎弹' }, { ...WITHOUT_ENERGY, tools: '欧佛林' }],
  [
    'what passes for a blow only when it is played',
    {
      name: 'zero_ce_heavenly_restriction',
      power: { attack: 0 },
      effects: effectsOf([
        ['set_action_mode', 'self', { cardType: 'attack', damage: 700, accuracyProfile: 'melee' }],
      ]),
    },
    WITHOUT_ENERGY,
  ],
])('nobody pays for %s, so a price buys no strength there', (_name, card, owner, played) => {
  // The row's card lies over DEAR before handCard builds it, while played is laid on the finished
  // card, so that handCard has no part in it.
  const customHandCards = [{ ...handCard({ ...DEAR, ...card }), ...played }];
  expect(mayBring({ ...owner, customHandCards })).toBe(false);
});

test('a price that is paid counts in full, any other as far as the designer prints it', () => {
  // Differs between calls only in price, attack and tags, all with the default owner.
  const isAllowedAt = (ce: number, attack: number, tags: string[]) =>
    mayBring({ customHandCards: [handCard({ ...STRIKE, cost: { ap: 1, ce }, power: { attack }, tags })] });
  expect(isAllowedAt(999, 740, [])).toBe(true);
  expect(isAllowedAt(80, 240, ['咒具'])).toBe(true);
  // With the tag, a higher price no longer buys the difference: 240 for 80 passes, but 250 for 120
  // does not.
  expect(isAllowedAt(120, 250, ['咒具'])).toBe(false);
});

// The counterpart to the refusals: the same tools in modest use. One factor of 1.2 passes where
// ten did not, the summoned unit passes with its default attack, and DEATH is allowed when it is
// aimed at the player's own side.
test('what any card of the grade may do, and what it costs its own player, passes', () => {
  expect(isAllowed([['adjust_resource', 'self', { resource: 'hp', amount: 30 }]], { attack: 30 })).toBe(true);
  expect(isAllowed([['add_status', 'self', { outgoingScale: 1.2 }]], { attack: 45 })).toBe(true);
  expect(isAllowed([['adjust_resource', 'self', DEATH]], { attack: 45 })).toBe(true);
  expect(isAllowed([['summon_unit', 'self']])).toBe(true);
});

test('of more cards than anybody may bring, which may be hundreds of thousands, none is read', () => {
  // The getter throws as soon as the name is read, so the test fails if the cards are looked at
  // before they are counted.
  const unread = {
    get name(): string {
      throw new Error('It was read.');
    },
  };
  // 17 is one more than the limit named in the message. All places hold the same object, which is
  // enough because none may be opened.
  expect(assessCharacter({ customHandCards: Array(17).fill(unread) }).reason).toContain('最多 16 张特殊手札');
});
