/*
 * Checks the path of a special mechanism from text or loose data to a changed card. A script is
 * first held to be plain data, then parsed, and its fields are cut down to known names and bounds.
 * The resulting patch is applied to a copy of the action, while statuses and errors are written to
 * the actor and the battle that were passed in. Where a card has several mechanisms they work one
 * after another, each on the result of the one before.
 */
import { expect, test } from 'vitest';
import { specialMechanism as mechanisms } from '../../../game/duel/facades/special-mechanism.ts';
import { parseSafeSpecialMechanismScript } from '../../../game/duel/mechanism-scripts/script.ts';
import {
  sanitizeHandInjectionRule,
  sanitizeResourceRule,
  sanitizeSpecialMechanismSpec,
} from '../../../game/duel/mechanism-scripts/spec.ts';
import type { DuelAction } from '../../../game/duel/types.ts';
import { newBattle, newResource } from './battle.ts';

const { applyActionPatch } = mechanisms;

test.each([
  '{"id": "smoke"}',
  'return {"id": "smoke"};',
  'return ({"id": "smoke"});',
  'export default ({"id": "smoke"})',
  ' {\n\t"id": "smoke" } ',
])('the script %o says what it is', (script) => {
  // No script names a phase, so `preResolve` is also the default.
  expect(parseSafeSpecialMechanismScript(script)).toMatchObject({ id: 'smoke', phase: 'preResolve' });
});

const mustBeData = '特殊机制脚本只允许返回静态对象，不能读取页面、网络、存储或执行函数。';
const mustBeObject = '特殊机制脚本必须是 JSON 对象、return JSON 对象，或 export default JSON 对象。';
const mustBeJson = '特殊机制脚本必须使用 JSON 兼容写法：键名和字符串都要加双引号，不能写函数或表达式。';

// Forbidden words are looked for in the raw text, before it is parsed: the arrow function is
// refused as not being data rather than as bad JSON, and 'for' is refused even inside a string.
// Chinese letters do not hide a word, nor do capitals or a space after the bracket. The long
// script has 2401 characters.
test.each([
  [' \n ', '特殊机制脚本为空。'],
  [`{"log": "${'长'.repeat(2390)}"}`, '特殊机制脚本超过长度限制。'],
  ['{"log": "boost for two rounds"}', mustBeData],
  ['{"log": "烟this雾"}', mustBeData],
  ['{"a": () => 1}', mustBeData],
  ['{"log": "< SCRIPT"}', mustBeData],
  ['{"__proto__": {"a": 1}}', mustBeData],
  ['export default{"id": "smoke"}', mustBeObject],
  ['[1]', mustBeObject],
  ['{id: "smoke"}', mustBeJson],
  ['{"phase": "postResolve"}', '特殊机制 phase 目前只支持 preResolve。'],
  ['{"counters": [{"id": "a"}]}', '通用特殊机制禁止创建计数器；请使用已登记且有术式归属的计数器运行时。'],
])('script %# is refused', (script, message) => {
  expect(() => parseSafeSpecialMechanismScript(script)).toThrow(message);
});

test('a word that only contains a forbidden one is free', () => {
  expect(parseSafeSpecialMechanismScript('{"log": "step forward"}').log).toBe('step forward');
});

test('every field of a mechanism is held within its bounds', () => {
  // Only the first four statuses are considered, and then the one whose id is empty after cleaning
  // is dropped, so three remain and 'fifth' does not move up.
  const spec = sanitizeSpecialMechanismSpec({
    id: '烟 smoke.1',
    counters: [],
    actorStatus: [
      { id: 'a', rounds: 0, value: 15 },
      { id: 'b', rounds: 2.5 },
      { id: '烟' },
      { id: 'c', rounds: 9 },
      { id: 'fifth' },
    ],
    actionPatch: {
      damageMultiplier: null,
      blockIgnoreRatio: 4,
      effects: {
        outgoingScale: 9,
        blockToIncomingScale: true,
        unknownScale: 2,
        weightDeltas: { 攻击: 1, 'strike.boost': 5, __烟proto__: 2 },
        opponentWeightDeltas: { 攻击: 1 },
        selfStatuses: [],
      },
    },
    copyRules: [],
  });
  expect(spec).toMatchObject({
    id: 'smoke.1',
    label: 'smoke.1',
    actorStatus: [
      { id: 'a', label: 'a', rounds: 1, value: 10 },
      { id: 'b', label: 'b', rounds: 3, value: 1 },
      { id: 'c', label: 'c', rounds: 6, value: 1 },
    ],
    copyRules: {},
  });
  // A multiplier of null counts as 0 and not as absent. `true` becomes 1, unknown scales are
  // dropped, and numbers stop at their bounds. Weights whose cleaned names are empty or
  // `__proto__` are left out, and a table with none left disappears, while the empty list of
  // statuses stays.
  expect(spec.actionPatch).toEqual({
    damageMultiplier: 0,
    blockIgnoreRatio: 0.95,
    effects: {
      outgoingScale: 3,
      blockToIncomingScale: 1,
      weightDeltas: { 'strike.boost': 3 },
      selfStatuses: [],
    },
  });
  expect(sanitizeSpecialMechanismSpec(null).copyRules).toEqual({
    allowCopy: true,
    ignoreSpecialResourceOnCopy: false,
    copiedDamageScale: 1,
    excludedTags: [],
  });
});

// Here a ratio of null is passed over, unlike a multiplier, so `amountRatio` is read in its place
// and 99 is cut to 10.
test.each([
  [{ resource: '咒力' }, null],
  [
    { amount: 5 },
    { id: 'custom', resource: 'custom', amount: 5, scope: 'action', required: true, max: 9999 },
  ],
  [
    { id: 'rope', resourceId: 'hp', ratio: null, amountRatio: 99 },
    { id: 'rope', resource: 'hp', ratio: 10 },
  ],
  [[], null],
])('the resource rule %o becomes %o', (raw, rule) => {
  const read = sanitizeResourceRule(raw);
  if (rule) expect(read).toMatchObject(rule);
  else expect(read).toBeNull();
});

test('a card may be dealt by its Chinese name', () => {
  // Chinese letters survive in a card's id, though not in a status's, and only the mark at the end
  // is removed. An unknown timing falls back to the same round.
  expect(sanitizeHandInjectionRule({ cardId: '领域展开!', timing: 'never', maxCopies: 9 })).toEqual({
    cardId: '领域展开',
    timing: 'sameRound',
    mode: 'grant',
    oncePerBattle: false,
    oncePerRound: true,
    maxCopies: 5,
  });
});

// Damage is multiplied before it is added to: 10 × 1.5 + 4 = 19, written to each place that holds
// it. Costs and loads stop at 0. Of two block ratios the greater wins, while hit modifiers add up
// and stop at 1. The last product overflows to infinity and must come out as a finite number.
test.each<[Partial<DuelAction>, object, object]>([
  [
    { effect: { damage: 10, damageType: 'kept' } },
    { damageMultiplier: 1.5, damageAdd: 4 },
    { damage: 19, effect: { damage: 19, damageType: 'kept' }, effects: { damage: 19 } },
  ],
  [{ cost: { ce: 12, ap: 1 } }, { ceCostAdd: -20 }, { ceCost: 0, cost: { ce: 0, ap: 1 } }],
  [{ domainLoadDelta: 3 }, { domainLoadDeltaAdd: -5 }, { domainLoadDelta: 0 }],
  [{ blockIgnoreRatio: 0.5 }, { blockIgnoreRatio: 0.3 }, { blockIgnoreRatio: 0.5 }],
  [{ blockIgnoreRatio: 0.3 }, { blockIgnoreRatio: 0.5 }, { blockIgnoreRatio: 0.5 }],
  [
    { effects: { activateDomain: true, damageScale: 1 } },
    { effects: { damageScale: 2, evasionBonus: 0.1 } },
    { effects: { activateDomain: true, damageScale: 2, evasionBonus: 0.1 } },
  ],
  [{ hitRateModifier: 0.8 }, { hitRateModifier: 0.5 }, { hitRateModifier: 1 }],
  [{ damage: 1e308 }, { damageMultiplier: 5 }, { damage: Number.MAX_SAFE_INTEGER }],
])('%o with %o', (action, actionPatch, expected) => {
  const before = structuredClone(action);
  expect(applyActionPatch({ id: 'card', ...action, specialMechanism: { actionPatch } }).action).toMatchObject(
    expected,
  );
  // The caller's card must stay untouched, nested objects included, or a second use would apply
  // the patch twice.
  expect(action).toEqual(before);
});

test('mechanisms follow one another; one that fails is skipped and told', () => {
  // The list of errors starts with eight entries, so that the new one has to push an old one out.
  const battle = newBattle({
    specialMechanismErrors: Array.from({ length: 8 }, (_, index) => ({
      actionId: `old${index}`,
      message: '',
    })),
  });
  const actor = newResource('left', { statusEffects: [{ id: 'haste', rounds: 5, value: 1 }] });
  const { action, applied } = applyActionPatch(
    {
      id: 'strike',
      damage: 10,
      specialMechanism: { actionPatch: { damageAdd: 5 } },
      mechanismScript: 'alert(1)',
      mechanismSpec: {
        script: `return {"id": "twice", "actionPatch": {"damageMultiplier": 2},
          "actorStatus": [{"id": "haste", "label": "疾", "rounds": 2, "value": 2}, {"id": "new"}]};`,
      },
    },
    actor,
    newResource('right'),
    battle,
  );
  // The order shows in the number: (10 + 5) × 2 is 30, while doubling first would give 25.
  expect(action?.damage).toBe(30);
  expect(applied.map(({ id }) => id)).toEqual([
    'custom_special_mechanism',
    'custom_special_mechanism',
    'twice',
  ]);
  // A status already there is merged: the longer duration stays, 5 against 2, and the values add
  // up to 3. The new one gets one round and a value of 1.
  expect(actor.statusEffects).toEqual([
    { id: 'haste', label: '疾', rounds: 5, value: 3 },
    { id: 'new', label: 'new', rounds: 1, value: 1 },
  ]);
  expect(battle.specialMechanismErrors).toHaveLength(8);
  expect(battle.specialMechanismErrors?.[0]).toEqual({ actionId: 'strike', message: mustBeObject });
});
