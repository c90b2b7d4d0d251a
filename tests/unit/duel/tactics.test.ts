/*
 * Pins down how a fighter's tactic changes his actions, and how the payments at the start of a
 * round settle who goes first. An action is first sorted into a category, and the tactic then
 * picks its modifiers by that category. The contest takes HP from both sides and records its
 * result in the battle, where the modifiers for attack and defence look it up again by round. The
 * order is therefore contest first, modifiers afterwards, within one round.
 */
import { expect, test } from 'vitest';
import { duelTactics } from '../../../game/duel/facades/tactics.ts';
import {
  pickCpuInitiativeInvestment,
  resolveInitiativeContest,
} from '../../../game/duel/tactics/initiative.ts';
import {
  getDuelTacticDefenseModifiers,
  inferActionCategory as inferCategory,
} from '../../../game/duel/tactics/modifiers.ts';
import type { DuelTacticId } from '../../../game/duel/tactics/tactics.ts';
import type { DuelAction, DuelBattle } from '../../../game/duel/types.ts';
import { newBattle, newFighter, newResource } from './battle.ts';

const { inferActionCategory, resolveActionModifiers, normalizeInitiativeInvestment } = duelTactics;

// Several rows carry the cues of two categories, so they fix the precedence: a domain goes before
// melee, and a counter before the fist in the label. The id 'encounter' is a counter because it
// contains that word. A label without cues ends as a technique, unless a UI tag says more.
test.each<[Partial<DuelAction> & { uiTags?: string[]; counterFor?: string }, string]>([
  [{ tags: ['近战', '领域'] }, 'domain'],
  [{ effects: { activateDomain: true }, label: '拳' }, 'domain'],
  [{ id: 'encounter' }, 'counter'],
  [{ karveltCounterFor: 'furnace', label: '拳' }, 'counter'],
  [{ counterFor: 'furnace', label: '拳' }, 'counter'],
  [{ label: '连踢' }, 'melee'],
  [{ label: '火砾虫', uiTags: ['体术'] }, 'melee'],
  [{ label: '反转治疗' }, 'support'],
  [{ label: '火砾虫' }, 'technique'],
])('%o is a %s action', (action, category) => {
  expect(inferActionCategory(action)).toBe(category);
});

// The same object with the same id is asked three times. A category remembered by object or id
// alone would go stale after the label or the domain flag changes.
test('a card that is renamed is sorted anew', () => {
  const card: DuelAction = { id: 'a', label: '连踢' };
  expect(inferCategory(card)).toBe('melee');
  card.label = '反转治疗';
  expect(inferCategory(card)).toBe('support');
  card.domainHand = true;
  expect(inferCategory(card)).toBe('domain');
});

const domainCard = { cardType: 'domain' };
const fist = { label: '拳' };

// An unknown tactic falls back to the balanced one. A specialised tactic raises its own category
// and lowers others, but technique leaves a block at 1. Only the modifiers listed in a row are
// compared.
test.each<[DuelTacticId | 'nonsense', Partial<DuelAction>, object]>([
  ['balanced', fist, { damageScale: 0.97, ceCostScale: 0.95, healingScale: 1.08, hitRateBonus: 0.04 }],
  ['nonsense', fist, { tacticLabel: '稳扎稳打', damageScale: 0.97 }],
  ['technique', fist, { damageScale: 0.85, hitRateBonus: 0 }],
  ['technique', domainCard, { damageScale: 1.28, hitRateBonus: 0.06 }],
  ['technique', { label: '格挡' }, { damageScale: 1, hitRateBonus: 0 }],
  ['domain', domainCard, { damageScale: 1.32, domainLoadScale: 0.82, domainPressureScale: 1.32 }],
  ['domain', fist, { damageScale: 0.88, domainLoadScale: 1 }],
  ['counter', { label: '拆招' }, { damageScale: 1.22, hitRateBonus: -0.03 }],
  ['counter', fist, { damageScale: 0.88 }],
])('under %s, %o has %o', (selectedTactic, action, modifiers) => {
  expect(resolveActionModifiers({ selectedTactic }, 'left', action)).toMatchObject(modifiers);
});

// The finishing window opens by either of two ways: the opponent is at 40 HP or less, or two
// rounds have passed, whatever his HP. Outside it the gambler deals less than normal.
test.each([
  [0, 40, 1.4],
  [0, 41, 0.9],
  [2, 100, 1.4],
])('after %i rounds and against %i HP a gambler deals x%f', (round, hp, damageScale) => {
  const battle = newBattle({ round, selectedTactic: 'finish' });
  const opponent = newResource('right', { hp });
  expect(resolveActionModifiers(battle, 'left', fist, null, opponent)).toMatchObject({
    damageScale,
    finishWindow: damageScale > 1,
  });
});

// A payment must leave some HP: 15 of 15 drops to the next step, 10, while 15 of 15.5 may stand. A
// number that is not a step, such as 7, becomes 0 and not 5. Unknown HP also give 0, and a numeric
// string is accepted.
test.each([
  [15, 15, 10],
  [15, 15.5, 15],
  [7, 100, 0],
  [10, 1, 0],
  ['10', 50, 10],
  [5, undefined, 0],
])('who wants to pay %o of %o HP pays %i', (value, hp, paid) => {
  expect(normalizeInitiativeInvestment(value, hp)).toBe(paid);
});

// The CPU holds back before it has to: with 18 HP it could pay 15 but pays 5. For the finish
// tactic, 40 HP or the second round raises the payment, matching the window tested above.
test.each([
  ['assault', 100, 0, 100, 15],
  ['assault', 18, 0, 100, 5],
  ['delay', 100, 0, 100, 0],
  ['finish', 100, 0, 100, 5],
  ['finish', 100, 0, 40, 15],
  ['finish', 100, 2, 100, 15],
] as const)(
  'a CPU that plays %s with %i HP after %i rounds against %i HP pays %i',
  (tactic, hp, round, foe, paid) => {
    const battle = newBattle({ round, opponentTactic: tactic });
    battle.resourceState.p2.hp = hp;
    battle.resourceState.p1.hp = foe;
    expect(pickCpuInitiativeInvestment(battle, 'right')).toBe(paid);
  },
);

test('the higher payment goes first, cheaper; the other one is better guarded, for this turn only', () => {
  const battle = newBattle({ selectedTactic: 'domain' });
  expect(resolveInitiativeContest(battle, 10, 5)).toMatchObject({ firstSide: 'left', reason: '投入较高' });
  // Both payments are taken, the loser's too.
  expect([battle.resourceState.p1.hp, battle.resourceState.p2.hp]).toEqual([90, 95]);
  // The winner's discount is multiplied with the tactic's own cost: 1.12 × 0.95 = 1.064. For the
  // other side the guard works the same way, 0.92 × 0.9 = 0.828.
  expect(resolveActionModifiers(battle, 'left', domainCard)).toMatchObject({
    ceCostScale: 1.064,
    initiativeCostScale: 0.95,
  });
  expect(getDuelTacticDefenseModifiers({ side: 'right' }, battle)).toMatchObject({
    incomingDamageScale: 0.828,
    initiativeDefenseScale: 0.9,
  });
  // Nothing is cleared between rounds. The recorded result simply no longer matches the round, so
  // both factors vanish and the tactic's own values remain.
  battle.round = 1;
  expect(resolveActionModifiers(battle, 'left', domainCard).ceCostScale).toBe(1.12);
  expect(getDuelTacticDefenseModifiers({ side: 'right' }, battle).incomingDamageScale).toBe(0.92);
});

const withInsight = (insight: number) =>
  newFighter('left', { axes: { vesk: 0, body: 0, insight, build: 0 } });

// Left starts with insight 5 against 6, unless a row replaces it. In the first three rows the roll
// would favour the other side, which shows that insight and tactic decide before it. At 6 against
// 6 the roll counts: 0.3 gives left, 0.5 already gives right.
test.each<[Partial<DuelBattle>, number, string, string]>([
  [{ selectedTactic: 'assault', opponentTactic: 'counter' }, 0.9, 'left', '同档时比较洞察与倾向先手值'],
  [{ opponentTactic: 'assault' }, 0, 'right', '同档时比较洞察与倾向先手值'],
  [{ left: withInsight(7) }, 0.9, 'left', '同档时比较洞察与倾向先手值'],
  [{ left: withInsight(6) }, 0.3, 'left', '同档且先手值相同时使用战局种子判定'],
  [{ left: withInsight(6) }, 0.5, 'right', '同档且先手值相同时使用战局种子判定'],
])('with equal payments, %o and a roll of %f, %s goes first', (changes, roll, firstSide, reason) => {
  const battle = newBattle({ left: withInsight(5), right: withInsight(6), ...changes });
  expect(resolveInitiativeContest(battle, 5, 5, roll)).toMatchObject({ firstSide, reason });
});

test('a contest lifts the nearly dead to one point and keeps thirty results', () => {
  const battle = newBattle();
  battle.resourceState.p1.hp = 0.5;
  // The battle's own round is the loop variable, so each contest falls in a new round. With so few
  // HP the 15 is reduced to 0, and the HP are raised to 1.
  for (battle.round = 0; battle.round < 31; battle.round += 1) resolveInitiativeContest(battle, 15, 0);
  expect(battle.resourceState.p1.hp).toBe(1);
  // Newest first: of 31 contests the turns 31 down to 2 remain, and turn 1 has been dropped.
  expect(battle.initiativeHistory.map(({ round }) => round)).toEqual(
    Array.from({ length: 30 }, (_, index) => 31 - index),
  );
  expect(duelTactics.resolveInitiativeContest(null, 5, 5)).toBeNull();
});
