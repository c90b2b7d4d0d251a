/*
 * Covers the values that a turn reads from lasting conditions: statuses, counters, blocks, the
 * action context and an opened domain. Statuses are stored on a fighter's resource and their
 * readers fold them into one number for the current battle. Rounds in a battle count from 0 while
 * turns count from 1, which is why several expectations lie one above the round that was passed
 * in.
 */
import { expect, test } from 'vitest';
import { setCounter } from '../../../../game/duel/counters/state.ts';
import { getDuelBlockIncomingHpScale } from '../../../../game/duel/field/card-block.ts';
import { ensureDuelDomainStateForActivation } from '../../../../game/duel/field/domain-gauge.ts';
import {
  getActiveDuelEvasionStatusBonus,
  getActiveDuelHitRateStatusModifier,
  getActiveDuelIncomingHpStatusScale,
  getActiveDuelOutgoingStatusScale,
  showHighCeSaturationStatus,
} from '../../../../game/duel/field/status-scales.ts';
import {
  addDuelActionWeightDeltas,
  ensureDuelActionContext,
  getDuelActionContext,
} from '../../../../game/duel/resources/action-context.ts';
import { isDuelStatusEffectActive, upsertDuelStatusEffect } from '../../../../game/duel/statuses.ts';
import { newBattle, newFighter, newResource } from '../battle.ts';

// Without adding, the larger value and the longer duration win, so a weaker renewal cannot shorten
// a status. With adding, 5 and 3 make 8, and 5 with -10 stops at 0 instead of going negative.
test.each([
  [{ value: 3, rounds: 2 }, false, { value: 5, rounds: 4 }],
  [{ value: 7, rounds: 6 }, false, { value: 7, rounds: 6 }],
  [{}, false, { value: 5, rounds: 4 }],
  [{ value: 3 }, true, { value: 8, rounds: 4 }],
  [{ value: -10 }, true, { value: 0, rounds: 4 }],
])('a status of 5 for 4 rounds is renewed by %j, adding: %s', (renewal, addValue, renewed) => {
  const holder = newResource('left');
  upsertDuelStatusEffect(holder, { id: 'mark', label: '旧', value: 5, rounds: 4 }, { round: 0 });
  upsertDuelStatusEffect(holder, { id: 'mark', label: '新', ...renewal }, { round: 2 }, { addValue });
  // There is still one entry: the id finds the old one, the new label replaces the old, and round
  // 2 is recorded as turn 3.
  expect(holder.statusEffects).toEqual([{ id: 'mark', label: '新', appliedTurn: 3, ...renewed }]);
});

test('a status counts from its first turn to its last', () => {
  const status = { id: 'mark', triggerRound: 5, expiresRound: 6 };
  // Round 3 is turn 4, still too early. Rounds 4 and 5 are turns 5 and 6, both ends included, and
  // round 6 is turn 7. An expiry of 0 means no end at all.
  expect([3, 4, 5, 6].map((round) => isDuelStatusEffectActive(status, { round }))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  expect(isDuelStatusEffectActive({ id: 'mark', expiresRound: 0 }, { round: 99 })).toBe(true);
});

test('scales multiply and bonuses add up; what is not in force or absurd is passed over', () => {
  const statusEffects = [
    { id: 'loaned_shot_debt', value: 0.8 },
    { id: 'spent', value: 9, rounds: 0, outgoingScale: 2, evasionBonus: 0.1, hitRateModifier: 0.5 },
    { id: 'clumsy', evasionBonus: -0.1, hitRateModifier: -0.1, incomingHpScale: 1.5 },
    { id: 'later', triggerRound: 2, outgoingScale: 9, evasionBonus: 0.9 },
    { id: 'absurd', outgoingScale: Number.NaN, incomingHpScale: -1, evasionBonus: Number.POSITIVE_INFINITY },
  ];
  const readers = [
    getActiveDuelOutgoingStatusScale,
    getActiveDuelIncomingHpStatusScale,
    getActiveDuelEvasionStatusBonus,
    getActiveDuelHitRateStatusModifier,
  ];
  // Outgoing is 0.8 times 2: the debt's plain value serves as a scale, and the spent status still
  // counts here despite its 0 rounds. Evasion stays at 0.1, so the clumsy -0.1 is not deducted,
  // and the hit rate is -0.1, without the spent status's 0.5. NaN, infinity and a negative scale
  // would each spoil the result if they were let in.
  expect(readers.map((read) => read(newResource('left', { statusEffects }), newBattle()))).toEqual([
    1.6, 1.5, 0.1, -0.1,
  ]);
});

test.each([
  [3, 1.12],
  [9, 1.32],
])('%d fractures of the amber let %d through', (fractures, scale) => {
  const battle = newBattle({ left: newFighter('left', { specialHandTags: ['mythical_beast_amber'] }) });
  setCounter(battle, 'left', 'mythical_beast_amber', 'fracture', fractures);
  // Each fracture adds 0.04, so three give 1.12. Nine would give 1.36, but the result stops at
  // 1.32, the share of eight. The counter is kept in the battle, so the reader needs the battle as
  // well as the resource.
  expect(getActiveDuelIncomingHpStatusScale(battle.resourceState.p1, battle)).toBeCloseTo(scale, 6);
});

test('a full pool is shown with what it added', () => {
  const show = (highCeActive: boolean) =>
    showHighCeSaturationStatus(
      newResource('left'),
      { highCeActive, multipliers: { highCe: 1.234 } },
      newBattle(),
    );
  // The multiplier 1.234 is shown as its gain in whole percent, 23.
  expect(show(true)).toMatchObject({ label: '充盈（伤害提高23%）', value: 23, rounds: 2 });
  expect(show(false)).toBeUndefined();
});

test('the turn’s context is gone in the next turn, except for the round event that looks back', () => {
  const battle = newBattle();
  // This write comes before the context has been ensured and does not last: the context read below
  // has a scale of 1.
  getDuelActionContext(battle, 'left').outgoingScale = 9;
  for (const melee of [0.1, 0.2]) addDuelActionWeightDeltas(ensureDuelActionContext(battle).left, { melee });
  battle.round = 1;
  // Reading gives the context of turn 1 even though round 1 is turn 2, with 0.1 and 0.2 summed to
  // a clean 0.3. Ensuring starts a new one for the turn, so whoever looks back has to read before
  // that.
  expect(getDuelActionContext(battle, 'left')).toMatchObject({
    turn: 1,
    outgoingScale: 1,
    weightDeltas: { melee: 0.3 },
  });
  expect(ensureDuelActionContext(battle).left.weightDeltas).toEqual({});
});

// The rows fit 1 minus block times tactic over 140, held between 0.25 and 0.95: 50 times 1.2 is 60
// and leaves 0.5714, 5 would leave 0.964 and gets 0.95, and 200 ends at the floor. No block at all
// lets everything through.
test.each([
  [0, 1, 1],
  [5, 1, 0.95],
  [70, 1, 0.5],
  [200, 1, 0.25],
  [50, 1.2, 0.5714],
])('a block of %d under a tactic of %d lets %d through', (finalBlock, blockScale, scale) => {
  const scaleOf = (blockToIncomingScale: boolean) =>
    getDuelBlockIncomingHpScale({ id: 'guard' }, { finalBlock }, { blockToIncomingScale }, { blockScale });
  expect([scaleOf(true), scaleOf(false)]).toEqual([scale, 1]);
});

test('a domain that a card opens has a threshold, and keeps its first name', () => {
  const opener = newResource('left');
  // With a threshold of 0 the gauge has no goal to reach, so opening sets 100. A card without a
  // domain name gives the default one, which a later card's name does not replace.
  opener.domain.threshold = 0;
  expect(ensureDuelDomainStateForActivation(opener, { id: 'open' })).toMatchObject({
    name: '领域展开',
    threshold: 100,
  });
  expect(ensureDuelDomainStateForActivation(opener, { id: 'open', domainName: '雪庭' }).name).toBe(
    '领域展开',
  );
  expect(
    ensureDuelDomainStateForActivation(newResource('left'), { id: 'open', domainName: '雪庭' }).label,
  ).toBe('雪庭');
});
