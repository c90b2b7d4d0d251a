/*
 * Tests the protocol that reads and judges atomic effects from raw data. normalizeAtomicEffect
 * turns whatever it gets into one canonical form, translating older field names and cutting long
 * texts, while validateAtomicEffects reports problems by path and code. describeAtomicEffects
 * gives a verdict for each entry. The last test feeds in data that could break plain recursion or
 * object lookups.
 */
import { expect, test } from 'vitest';
import {
  describeAtomicEffects,
  normalizeAtomicEffect,
  validateAtomicEffects,
} from '../../../game/duel/atomic-effects/protocol.ts';

/**
 * Shortens each error to its path and code, so the tables need not repeat the message texts.
 */
const codesOf = (...effects: unknown[]): string[] =>
  validateAtomicEffects(effects).errors.map(({ path, code }) => `${path} ${code}`);

const LONGEST = '字'.repeat(160);

// Position 3 shows up in the ids made for entries that have none. A missing trigger comes from the
// tool, post-damage for an unknown one, and an unknown target falls back to self. The endless text
// ends after 1 + 99 × 2 = 199 code units: each of these signs takes two, so the cut never leaves
// half of one.
test.each([
  ['an unknown entry', null, { id: 'effect-3', tool: '', trigger: 'post-damage', target: 'self' }],
  ['the tool’s own trigger', { tool: 'selection_rule' }, { id: 'selection_rule-3', trigger: 'availability' }],
  ['an older field for the trigger', { tool: 'add_status', timing: 'turn-end' }, { trigger: 'turn-end' }],
  ['an older condition', { condition: { source: 'round' } }, { when: [{ source: 'round' }] }],
  ['an unknown target', { target: 'enemy' }, { target: 'self' }],
  [
    'an older modifier, which loses its status',
    { tool: 'bind_counter_modifier', params: { statusId: 'a', counterId: 'smoke' } },
    { tool: 'register_counter_modifier', params: { counterId: 'smoke', legacyCustomCounter: true } },
  ],
  [
    'a modifier of today, which keeps it',
    { tool: 'register_counter_modifier', params: { statusId: 'a', namespace: 'b' } },
    { params: { statusId: 'a', namespace: 'b' } },
  ],
  ['the longest text of the workbench', { params: { reason: LONGEST } }, { params: { reason: LONGEST } }],
  [
    'an endless text, up to the last whole sign',
    { params: { reason: `a${'😀'.repeat(9000)}` } },
    { params: { reason: `a${'😀'.repeat(99)}` } },
  ],
])('%s is read', (_what, raw, canonical) => {
  expect(normalizeAtomicEffect(raw, { index: 3 })).toMatchObject(canonical);
});

/**
 * A complete and valid set of parameters; the rows below spoil or omit single fields of it.
 */
const borrow = { source: 'opponent', poolPolicy: 'formal-technique-v1', slotId: 'a', durationRounds: 2 };

// One mistake can raise two errors: a trigger that does not exist is unknown and also unsupported
// by the tool. Conditions are reported by their own position, so the sound first one raises
// nothing. A slot id of spaces counts as missing, and the owner and presence of a summon may be
// left out but not be wrong.
test.each([
  [
    { tool: 'consume_counter', trigger: 'turn-end', params: { counterId: 'a' } },
    ['trigger unsupported-tool-trigger'],
  ],
  [{ tool: 'add_status', trigger: 'dawn' }, ['trigger unknown-trigger', 'trigger unsupported-tool-trigger']],
  [{ tool: 'constructor' }, ['tool unknown-tool']],
  [{ tool: 'set_counter' }, ['params.counterId missing-counter-id']],
  [{ tool: 'modify_damage', trigger: 'before-receive-damage' }, []],
  [
    { tool: 'add_status', when: [{ source: 'round', threshold: 2 }, { threshold: 'many' }, 4] },
    ['when[1].source missing-source', 'when[1].threshold invalid-number', 'when[2] invalid-condition'],
  ],
  [{ tool: 'grant_temporary_technique_tag', trigger: 'availability', params: borrow }, []],
  [
    { tool: 'grant_temporary_technique_tag', params: { ...borrow, durationRounds: 0 } },
    ['params.durationRounds invalid-temporary-technique-duration'],
  ],
  [
    { tool: 'grant_temporary_technique_tag', params: { slotId: ' ', durationRounds: 1 } },
    [
      'params.source invalid-temporary-technique-source',
      'params.poolPolicy invalid-temporary-technique-pool',
      'params.slotId missing-temporary-technique-slot',
    ],
  ],
  [{ tool: 'require_summon', params: { summonId: 'bird' } }, []],
  [
    { tool: 'require_summon', params: { summonId: 'bird', owner: 'all', presence: 'gone' } },
    ['params.owner invalid-required-summon-owner', 'params.presence invalid-required-summon-presence'],
  ],
  [{ tool: 'set_damage_policy' }, ['params.policy invalid-damage-policy']],
])('%o is found wanting where it is: %o', (effect, expected) => {
  expect(codesOf(effect)).toEqual(expected.map((problem) => `atomicEffects[0].${problem}`));
});

test('what cannot be read is named in words', () => {
  // The unreadable first entry receives the id effect-0 from its position, so the id written on
  // the second entry collides with it.
  const [first, second] = validateAtomicEffects([null, { id: 'effect-0' }]).errors;
  expect(first?.message).toBe('未知原子工具：(empty)');
  expect(second).toEqual({
    path: 'atomicEffects[1].id',
    code: 'duplicate-id',
    message: '重复的原子效果 id：effect-0',
  });
});

test('only the first 24 effects count, and the twelfth does not spoil the first', () => {
  // The bad tool stands at index 12, whose path begins with the same digit as index 1; only the
  // entry at 12 may be marked invalid.
  const effects = Array.from({ length: 30 }, (_, index) => ({ tool: index === 12 ? 'fly' : 'add_status' }));
  const { ok, tools } = describeAtomicEffects(effects);
  expect(ok).toBe(false);
  // The other six of the 30 entries are left out altogether and not listed as invalid.
  expect(tools).toHaveLength(24);
  expect(tools.filter(({ valid }) => !valid).map(({ id, label }) => `${id} ${label}`)).toEqual([
    'fly-12 未知工具',
  ]);
});

test('hostile data stays data', () => {
  let deep: unknown = 1;
  // Nested 50,000 levels deep, which would overflow the stack of a function that walks it by plain
  // recursion.
  for (let level = 0; level < 50_000; level += 1) deep = { deep };
  // JSON.parse makes __proto__ an ordinary own key, whereas an object literal would set the
  // prototype. Only that way does the key reach the code under test.
  const params = JSON.parse('{"__proto__": {"polluted": true}, "constructor": 1, "amount": 2}');
  // An id whose toString is a number makes String() throw, so the reader must not convert it
  // blindly.
  const effect = normalizeAtomicEffect({ id: { toString: 1 }, tool: 'add_status', params, when: [deep] });
  expect(effect.params).toEqual({ amount: 2 });
  expect(Object.getPrototypeOf(effect.params)).toBe(Object.prototype);
  // The condition has to be cut down to a short form; serialising the full depth would itself
  // fail.
  expect(JSON.stringify(effect.when).length).toBeLessThan(200);
});
