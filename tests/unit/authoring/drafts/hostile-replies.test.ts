/*
 * Sends random, damaged, very deep and prototype-naming JSON through the functions that take a
 * model's reply, and expects a verdict instead of an exception. RICH_DRAFT is kept as text, so
 * that tests can damage it or splice members into it before parsing. passEveryDoor parses and
 * freezes such a text, calls four entry points on the same object and returns their results, which
 * hasForeignPrototype can then walk. Random choices come from named seeds, so a failing run can be
 * repeated.
 */
import { expect, test } from 'vitest';
import { EFFECT_TOOL_DEFINITIONS } from '../../../../game/authoring/character/tools.ts';
import { validateAiDraftEnvelope } from '../../../../game/authoring/drafts/check/envelope.ts';
import { buildAiPromptSeed, prepareAiDraft } from '../../../../game/authoring/drafts/prepare.ts';
import { repairAiDraftEnvelope } from '../../../../game/authoring/drafts/repair/envelope.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { type Random, randomInt, randomPick, seededRandom } from '../../../../game/base/random.ts';
import { damageJson } from '../../damage.ts';
import { soundCard, soundDraft } from './sound-draft.ts';

/**
 * A plain assignment to __proto__ sets the prototype, toString is found even on an empty object,
 * and JSON.stringify looks for toJSON; written in a reply, these names must not gain such a
 * meaning.
 */
const INHERITED = ['__proto__', 'constructor', 'prototype', 'toString', 'valueOf', 'toJSON'];
const looseEffect = {
  type: 'add_status',
  timing: 'after',
  rounds: '2',
  condition: { source: 'round', operator: 'gt', threshold: 1 },
};
const RICH_DRAFT = JSON.stringify(
  soundDraft(
    {
      cards: [
        soundCard({ availability: { a: 1 } }),
        { label: '旧', cost: 5, damage: 30, effect: looseEffect },
      ],
      techniques: [{ name: '烟术', tags: ['烟'] }],
      summons: [{ name: '鸦', cards: [soundCard()], effects: [looseEffect] }],
      domain: { name: '灰庭', parameters: { a: 1 }, effects: [looseEffect] },
      resources: [{ name: '符', value: 1 }],
      librarySelection: { tools: ['刀'] },
    },
    {
      analysis: { a: 1 },
      warnings: ['慎'],
      validation: { totalBudget: 1, totalBudgetLimit: 2, rejectedFields: [] },
    },
  ),
);
/**
 * Quoted ASCII runs give keys and values alike, such as cost and add_status, so random records can
 * hit names that the code looks for.
 */
const WORDS = [
  ...new Set(RICH_DRAFT.match(/(?<=")[\w.-]+(?=")/g)),
  ...EFFECT_TOOL_DEFINITIONS.map(({ id }) => id),
];

test('random JSON makes nothing throw, wherever in a draft it stands', () => {
  const random = seededRandom('replies');
  for (let run = 0; run < 300; run++) {
    const json = randomJson(random, 4);
    const tool = randomPick(random, EFFECT_TOOL_DEFINITIONS);
    // The tool's real field keys put the junk where parameters are read.
    const params = Object.fromEntries(tool?.fields.map(({ key }) => [key, randomJson(random, 1)]) ?? []);
    const effects = [json, { tool: tool?.id, params, when: [json] }];
    for (const reply of [json, soundDraft({ cards: [json, soundCard({ effects })] }, { validation: json })])
      passEveryDoor(JSON.stringify(reply));
  }
});

test('nor does a damaged draft', () => {
  const random = seededRandom('damage');
  for (let run = 0; run < 700; run++) {
    const { json, how } = damageJson(RICH_DRAFT, random);
    expect(() => passEveryDoor(json), how).not.toThrow();
  }
});

test('nor one that is deeper than the stack, or wider than a call', () => {
  // Twenty thousand records, each around a list, make 40,000 levels, which can overflow a
  // recursive walk; the innermost text shows whether the check got to the bottom.
  const deep = `${'{"a":['.repeat(20_000)}"eval(1)"${']}'.repeat(20_000)}`;
  const reply = JSON.parse(RICH_DRAFT.replaceAll('{"a":1}', deep).replace('"notes":""', `"notes":${deep}`));
  expect(
    validateAiDraftEnvelope(reply).errors.filter(({ code }) => code === 'executable-content'),
  ).toHaveLength(3);
  expect(JSON.stringify(prepareAiDraft(reply))).not.toContain('eval');
  // Spreading this many values into one call, as in push(...list), can overflow the stack; the
  // list must end in a refusal.
  expect(prepareAiDraft(soundDraft({ domain: { types: Array(150_000).fill('=>') } })).canSave).toBe(false);
});

test('no key reaches a prototype, in whichever record it stands', () => {
  const inherited = Object.getOwnPropertyDescriptors(Object.prototype);
  for (const { index } of RICH_DRAFT.matchAll(/\{/g))
    for (const key of INHERITED) {
      // Spliced in as text, because __proto__ in an object literal would set the prototype, while
      // JSON.parse makes it an own member. The comma at the end needs a record that already has a
      // member.
      const member = `"${key}":{"polluted":true,"prototype":{"polluted":true}},`;
      const results = passEveryDoor(RICH_DRAFT.slice(0, index + 1) + member + RICH_DRAFT.slice(index + 1));
      expect(hasForeignPrototype(results), `${key} at ${index}`).toBe(false);
      expect(JSON.stringify(results.prepared.character), `${key} at ${index}`).not.toContain('"__proto__"');
    }
  expect(Object.getOwnPropertyDescriptors(Object.prototype)).toEqual(inherited);
  for (const shared of [{}, [], Object, Object.prototype.toString]) expect('polluted' in shared).toBe(false);
});

test('such a key is refused by name, not dropped in silence', () => {
  const reply = JSON.stringify(soundDraft()).replace('"risk"', '"__proto__":{"risk":"low"},"risk"');
  expect(prepareAiDraft(JSON.parse(reply)).validation.errors).toMatchObject([
    { path: 'suggestion.cards.0.__proto__', code: 'unknown-field' },
  ]);
});

/** The reply is frozen, so that writing into it throws too. */
function passEveryDoor(json: string) {
  const reply: unknown = deepFreeze(JSON.parse(json));
  const prepared = prepareAiDraft(reply);
  // Huge amounts can spoil a sum: 1e308 + 1e308 is Infinity.
  expect(Number.isFinite(prepared.validation.budget.total), json).toBe(true);
  return {
    prepared,
    checked: validateAiDraftEnvelope(reply),
    repaired: repairAiDraftEnvelope(reply),
    seed: buildAiPromptSeed(reply),
  };
}

function randomJson(random: Random, depth: number): unknown {
  const word = () => randomPick(random, random() < 0.2 ? INHERITED : WORDS);
  const members = () => Array.from({ length: randomInt(random, 0, 6) }, () => randomJson(random, depth - 1));
  // At depth 0 the kind is 1, which gives a scalar and ends the recursion; above that, about half
  // are records and a fifth are lists.
  const kind = depth > 0 ? random() : 1;
  if (kind < 0.5) return Object.fromEntries(members().map((member) => [word(), member]));
  if (kind < 0.7) return members();
  return randomPick(random, [
    word(),
    word(),
    null,
    true,
    false,
    0,
    -1,
    0.5,
    1e308,
    '',
    '30%',
    '无',
    '\u0000',
  ]);
}

/**
 * A function counts as foreign too: JSON has none, so one points to an inherited lookup such as
 * record.constructor.
 */
function hasForeignPrototype(value: unknown): boolean {
  if (typeof value === 'function') return true;
  if (typeof value !== 'object' || value === null) return false;
  const expected = Array.isArray(value) ? Array.prototype : Object.prototype;
  return Object.getPrototypeOf(value) !== expected || Object.values(value).some(hasForeignPrototype);
}
