/*
 * Exercises counters from definition to stored value: looking up a definition, asking whether a
 * side may hold it, then writing, reading, spending, listing and restoring it on a battle object.
 * Most tests build a small battle of their own, write with setCounter and read back with
 * readCounter, often on the one key in rope. Custom definitions are registered without a battle,
 * so they outlive the battle of a test and have to be cleared in the hook below.
 */
import { afterEach, expect, test } from 'vitest';
import {
  getCounterDefinition,
  isRegisteredCounter,
  registerCustomCounter,
} from '../../../game/duel/counters/definitions.ts';
import { isDuelCounterAllowedForSide } from '../../../game/duel/counters/owners.ts';
import {
  adjustCounter,
  type CounterBattle,
  consumeCounter,
  ensureCounter,
  listCounters,
  readCounter,
  removeCounter,
  resetCounterNamespace,
  restoreCounterState,
  setCounter,
  snapshotCounterState,
} from '../../../game/duel/counters/state.ts';
import { createCounterView } from '../../../game/duel/counters/view.ts';
import { counterPipeline } from '../../../game/duel/facades/counter-pipeline.ts';
import { newFighter } from './battle.ts';

// A reset throws for an unregistered namespace, as the row with 'nobody' shows, so keep the lookup
// in front of it. An empty battle is enough, because the target here is the definition and not a
// stored value.
afterEach(() => {
  getCounterDefinition('custom', 'smoke');
  resetCounterNamespace({}, 'left', 'custom');
});

/**
 * Side, namespace and id, spread into the calls below. The tuple type lets the spread fill exactly
 * three parameters. Its definition ends at 5, which is why so many results stop there.
 */
const rope = ['left', 'drisquane', 'length'] as const;

// Names are trimmed but keep their case: ' limitless ' finds the defined counter, while
// 'Limitless' falls back to the id as label and 9999 as maximum. A blank namespace without an id
// still resolves, with 'value' as its label.
test.each([
  ['drisquane', 'length', '德里斯剩余长度', 5],
  [' limitless ', 'blue', '溟蓝', 999],
  ['Limitless', 'blue', 'blue', 9999],
  ['', undefined, 'value', 9999],
])('the counter %o %o is called %s and ends at %i', (namespace, counterId, label, max) => {
  expect(getCounterDefinition(namespace, counterId)).toMatchObject({ label, max, initial: 0 });
});

test('a card’s own counter lives until its namespace is reset', () => {
  expect(getCounterDefinition('custom', 'smoke').max).toBe(9999);
  registerCustomCounter('custom', 'smoke', { label: '烟尘', max: 5 });
  expect(getCounterDefinition('custom', 'smoke')).toMatchObject({ label: '烟尘', max: 5 });
  // Returns false because the empty battle held no value to remove, yet the definition is dropped
  // all the same.
  expect(resetCounterNamespace({}, 'left', 'custom')).toBe(false);
  expect(getCounterDefinition('custom', 'smoke')).toMatchObject({ label: 'smoke', max: 9999 });
});

// Blank names count as empty after trimming. The last row has the right schema but a string for
// its sides, and is refused with the same message as a foreign schema.
test.each([
  [() => getCounterDefinition('  ', 'a'), 'counter namespace/id cannot be empty'],
  [() => counterPipeline.readCounter({}, 'neutral', 'a', 'b'), 'invalid counter side: neutral'],
  [() => counterPipeline.readCounter({}, ' ', 'a', 'b'), 'invalid counter side: (empty)'],
  [() => resetCounterNamespace({}, 'left', 'nobody'), 'unregistered counter namespace: nobody'],
  [() => restoreCounterState({}, { schema: 'other', sides: {} }), 'counter snapshot schema mismatch'],
  [
    () => restoreCounterState({}, { schema: 'vesk-duel-counter-state-v1', sides: 'left' }),
    'counter snapshot schema mismatch',
  ],
])('%s fails with "%s"', (act, message) => {
  expect(act).toThrow(message);
});

// 'P2' stands for the right side, whose fighter lacks the tag that the left one has, so the same
// counter is refused there. The right fighter may hold charge but not fracture of one namespace,
// so the answer can differ by id. The length is allowed to a fighter with neither tag nor trait
// for it.
test.each([
  ['left', 'limitless', 'blue', true],
  ['P2', 'limitless', 'blue', false],
  ['right', 'mythical_beast_amber', 'charge', true],
  ['right', 'mythical_beast_amber', 'fracture', false],
  ['right', 'drisquane', 'length', true],
])('%s may hold %s:%s: %s', (side, namespace, counterId, allowed) => {
  const battle = {
    left: newFighter('left', { specialHandTags: ['Limitless'] }),
    right: newFighter('right', { traits: ['咒灵'] }),
  };
  expect(isDuelCounterAllowedForSide(battle, side, namespace, counterId)).toBe(allowed);
  // Without a fighter on the side there is nobody to check, so even the refused rows are allowed.
  // The tests with bare battles rely on this.
  expect(isDuelCounterAllowedForSide({}, side, namespace, counterId)).toBe(true);
});

test('a counter starts where it is first asked to and stays within its bounds', () => {
  const battle: CounterBattle = { round: 0 };
  expect(readCounter(battle, ...rope, { initial: 5 })).toBe(5);
  // The first read already stored 5, so the initial 2 comes too late. 'player1' reaches the same
  // counter as 'left'.
  expect(counterPipeline.readCounter(battle, 'player1', 'drisquane', 'length', { initial: 2 })).toBe(5);
  // The delta is what really changed: 5 - 10 stops at 0, so -5 is reported and not -10.
  expect(adjustCounter(battle, ...rope, -10)).toMatchObject({ before: 5, after: 0, delta: -5 });
  expect(setCounter(battle, ...rope, 12)).toMatchObject({ ok: true, before: 0, after: 5 });
  // NaN must not get into the store, where it would spoil later sums and comparisons. Set or
  // added, it leaves 5.
  expect(setCounter(battle, ...rope, Number.NaN).after).toBe(5);
  expect(adjustCounter(battle, ...rope, Number.NaN).after).toBe(5);
});

// Asking for four of three takes nothing unless a partial payment is allowed; then three are taken
// and the call still counts as a success.
test.each([
  [4, {}, { ok: false, consumed: 0, after: 3 }, 3],
  [4, { allowPartial: true }, { ok: true, consumed: 3, after: 0 }, 0],
  ['all', {}, { ok: true, consumed: 3, after: 0 }, 0],
  [2, {}, { ok: true, consumed: 2, after: 1 }, 1],
] as const)('taking %o of three with %o', (amount, options, result, left) => {
  const battle: CounterBattle = {};
  setCounter(battle, ...rope, 3);
  expect(consumeCounter(battle, ...rope, amount, options)).toMatchObject(result);
  expect(readCounter(battle, ...rope)).toBe(left);
});

// The round of writing counts as the first. Written in round 2 for two rounds, the value holds in
// 2 and 3 and reads 0 from 4 on; with a delay of one it starts in 3. A duration of 0 means no end.
test.each([
  ['from the next round on', 2, { activationDelayRounds: 1 }, [0, 3, 3, 3]],
  ['for two rounds', 2, { durationRounds: 2 }, [3, 3, 0, 0]],
  ['for the very first round', 0, { durationRounds: 1 }, [3, 0, 0, 0]],
  ['without end', 0, { durationRounds: 0 }, [3, 3, 3, 3]],
])('a value counts %s', (_when, round, window, readings) => {
  const battle: CounterBattle = { round };
  setCounter(battle, ...rope, 3, window);
  // Sent through a snapshot first, so the window has to survive saving as well as the value.
  restoreCounterState(battle, snapshotCounterState(battle));
  expect(
    readings.map((_, later) => {
      battle.round = round + later;
      return readCounter(battle, ...rope);
    }),
  ).toEqual(readings);
});

test('a round-scoped value starts again; the copy of the round in the resources does not restart it early', () => {
  const battle: CounterBattle = { round: 1, resourceState: { round: 2 } };
  const options = { roundScoped: true, initial: 1 };
  setCounter(battle, ...rope, 4, options);
  // Would read 1 if the round 2 in resourceState counted, since the value was written in round 1.
  expect(readCounter(battle, ...rope, options)).toBe(4);
  battle.round = 2;
  expect(readCounter(battle, ...rope, options)).toBe(1);
});

test('nobody spends what only others may own', () => {
  const battle: CounterBattle = { left: newFighter('left') };
  const mass = ['left', 'star_rage', 'virtual_mass'] as const;
  expect(setCounter(battle, ...mass, 5)).toMatchObject({ ok: false, rejected: true });
  // The initial 5 would cover the price of 2, but ownership is decided first and nothing is
  // consumed.
  expect(consumeCounter(battle, ...mass, 2, { initial: 5 })).toMatchObject({ ok: false, consumed: 0 });
  // Neither the refused 5 nor the 3 that spending would leave. The empty list below shows that no
  // call stored anything.
  expect(readCounter(battle, ...mass)).toBe(1);
  expect(listCounters(battle, 'left')).toEqual([]);
});

test('the list shows a side’s counters in order and leaves the bookkeeping out', () => {
  const battle: CounterBattle = {};
  setCounter(battle, 'left', 'star_rage', 'virtual_mass', 2);
  setCounter(battle, 'left', 'star_rage', '_round', 2);
  setCounter(battle, 'left', 'blood_manipulation', 'blood', 1);
  setCounter(battle, 'right', 'comedian', 'humor', 1);
  const shown = listCounters(battle, 'left', { visibleOnly: true });
  // star_rage was written first but comes second, so the order is not that of writing. The id with
  // the leading underscore is left out.
  expect(shown.map(({ namespace, label, value }) => [namespace, label, value])).toEqual([
    ['blood_manipulation', '血', 1],
    ['star_rage', '虚拟质量', 2],
  ]);
  expect(removeCounter(battle, 'left', 'comedian', 'humor')).toBe(false);
  expect(removeCounter(battle, 'right', 'comedian', 'humor')).toBe(true);
  expect(listCounters(battle, 'right')).toEqual([]);
});

test('a view shows a stock and its limit; only the stock can be written', () => {
  const battle: CounterBattle = {};
  const view = createCounterView(battle, 'left', 'drisquane', {
    length: { initial: 5 },
    maxLength: { counterId: 'length', field: 'max' },
  });
  // Serialising finds only enumerable properties, so the view has to expose its fields that way.
  expect(JSON.parse(JSON.stringify(view))).toEqual({ length: 5, maxLength: 5 });
  // Must be ignored without throwing, although assigning to a plain read-only property throws in a
  // module.
  view.maxLength = 9;
  view.length = 3;
  expect(view.maxLength).toBe(5);
  expect(readCounter(battle, ...rope)).toBe(3);
});

test('an older or hostile state is cleaned at first sight', () => {
  // Parsed from text on purpose: JSON.parse makes "__proto__" an own key, where an object literal
  // would set the prototype, and 1e999 becomes Infinity.
  const state = JSON.parse(`{"schema": "vesk-duel-counter-state-v1", "version": 3, "sides": {
    "left": {"drisquane": {"length": {"value": 1e999, "max": 1e9, "label": "x"}, "broken": 7},
             "__proto__": {"polluted": {"value": 4}}, " ": {"a": {}}},
    "middle": {"a": {"b": {"value": 1}}}}}`);
  const battle: CounterBattle = { round: 2, counterState: state };
  // Maximum and label come from the definition, not from the stored 1e9 and "x". The infinite
  // value is then held to 5, and the missing round is filled from the battle.
  expect(ensureCounter(battle, ...rope)).toMatchObject({
    value: 5,
    max: 5,
    label: '德里斯剩余长度',
    round: 2,
  });
  expect(Object.keys(battle.counterState?.sides ?? {})).toEqual(['left']);
  // Names that objects inherit must work as ordinary keys. The checks below make sure that the
  // shared prototype gained nothing while the value can still be read.
  setCounter(battle, 'left', '__proto__', 'constructor', 3);
  setCounter(battle, 'left', 'constructor', '__proto__', 3);
  expect({}).not.toHaveProperty('polluted');
  expect(Object.keys(Object.prototype)).toEqual([]);
  expect(readCounter(battle, 'left', 'constructor', '__proto__')).toBe(3);
  expect(isRegisteredCounter('\t', 'a')).toBe(false);
});
