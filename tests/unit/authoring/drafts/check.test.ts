/*
 * Checks how a model's reply is judged before it becomes a character: the envelope, the fields of
 * its cards, whether the hand can be played at all, and the figures the reply reports about
 * itself. Cases take a sound draft and alter one part, so the listed errors stem from that change.
 * Errors are compared as path and code, in order, with the leading `suggestion.` removed.
 */
import { expect, test } from 'vitest';
import { validateAiDraftEnvelope } from '../../../../game/authoring/drafts/check/envelope.ts';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { soundCard, soundDraft, soundEffect } from './sound-draft.ts';

const errorsOf = (draft: unknown) =>
  validateAiDraftEnvelope(draft).errors.map(({ path, code }) => `${path.replace('suggestion.', '')} ${code}`);
/**
 * Ids follow the position, c0, c1 and so on, and the hands further down refer to cards by them. An
 * id in the card itself would win.
 */
const withCards = (...cards: JsonRecord[]) =>
  soundDraft({ cards: cards.map((card, index) => soundCard({ id: `c${index}`, ...card })) });

test('a sound draft passes, with the budget worked out here', () => {
  const result = validateAiDraftEnvelope(soundDraft());
  expect(result).toMatchObject({ ok: true, errors: [], reportedValidation: null });
  // The total of 207.6 is worked out by the check, and `claims` below repeats it as the figure a
  // truthful reply would give.
  expect(result.canonicalValidation?.budget).toMatchObject({ cards: 39.6, total: 207.6 });
  expect(result.character).toMatchObject({ displayName: '灰羽', identity: { source: 'ai' } });
  expect(result.warnings.map(({ code }) => code)).toEqual([
    'effect-summary-authoritative',
    'reported-validation-absent',
  ]);
});

test.each([[[]], ['草稿'], [null]])('%j is no draft at all', (reply) => {
  expect(errorsOf(reply)).toEqual(['$ type']);
  // Null rather than a failed result: a reply that is no object is not weighed at all.
  expect(validateAiDraftEnvelope(reply).canonicalValidation).toBeNull();
});

test('the envelope and its character are held against their fields, in order', () => {
  expect(errorsOf({ extra: 1 })).toEqual([
    '$.extra unknown-field',
    'schema schema',
    'suggestion type',
    'cards required',
  ]);
  const { baseStats } = soundDraft().suggestion as { baseStats: JsonRecord };
  expect(
    errorsOf(
      soundDraft({
        mood: 1,
        displayName: '',
        techniquePower: 'A+',
        baseStats: { ...baseStats, body: 5 },
        loadout: '刀',
      }),
    ),
  ).toEqual([
    'mood unknown-field',
    'displayName required',
    'techniquePower rank',
    'baseStats.body rank',
    'loadout type',
  ]);
  // Seven cards are too many, and their bad risk goes unreported, so a hand of the wrong size is
  // not looked into card by card.
  expect(errorsOf(withCards(...Array(7).fill({ risk: '?' })))).toEqual(['cards range']);
});

const ce = { mode: 'flat', value: 12 };
/**
 * Adds up to exactly 2.4, which is still allowed; another 0.01 is too much and is reported by two
 * checks.
 */
const scale = { cePool: 1.2, ceControl: 1.2, physicalPower: 0, techniquePower: 0 };
// Drafts are held more strictly than handwritten cards: 1.5 AP is refused, not rounded, and `ce`
// must be an object. The last row guards against overreach, since `medieval (old)` contains the
// letters of an eval call but is ordinary prose.
test.each<[JsonRecord, string[]]>([
  [{ cost: { ap: '1', ce } }, []],
  [{ cost: { ap: 1.5, ce } }, ['cost.ap range']],
  [{ cost: { ap: 3, ce: 12 } }, ['cost.ap range', 'cost.ce shape']],
  [{ cost: { ap: 1, ce: { ...ce, value: 81 } } }, ['cost.ce.value range']],
  [{ cardType: 'heal', risk: 'mild' }, ['cardType enum', 'risk enum']],
  [{ power: { attack: -1 } }, ['power.attack range', 'power.defense range']],
  [
    { damage: { scope: 'solo', type: 'common' } },
    ['damage.penetrationRatio range', 'damage.penetrationRatio damage-type'],
  ],
  [{ damage: 30 }, ['damage shape']],
  [{ scaleWith: scale }, []],
  [{ scaleWith: { ...scale, physicalPower: 0.01 } }, ['scaleWith scale-budget', 'scaleWith scale-budget']],
  [{ effects: {}, text: '' }, ['text.summary required', 'effects range']],
  [{ effects: [soundEffect('win', {})] }, ['effects.0.tool effect-tool', 'effects.0.tool effect-tool']],
  [{ availability: { mechanismScript: 1, scripted: 1 } }, ['availability.mechanismScript forbidden-field']],
  [
    { tags: ['a => b', 'my API key', 'medieval (old)'] },
    ['tags.0 executable-content', 'tags.1 executable-content'],
  ],
])('a card with %j: %j', (changes, errors) => {
  expect(errorsOf(withCards(changes))).toEqual(errors.map((error) => `cards.0.${error}`));
});

const smoke = { namespace: 'custom', counterId: 'smoke', label: '烟尘' };
const spend = soundEffect('consume_counter', smoke);
const gain = soundEffect('adjust_counter', { ...smoke, amount: 1 });
/**
 * Points at the spending effect on the second card, not at the card that failed to build the
 * counter.
 */
const unreachable = ['cards.1.effects.0.params.counterId unreachable-counter'];
// Spending needs an earlier gain on one's own side: setting the counter to 0 or building it on the
// opponent does not count. When gain and spend share the sole card, that card waits for a counter
// which only it could supply. The last case names c1 and c0, which are both in the hand, and is
// still refused.
test.each<[string, JsonRecord[][], string[]]>([
  ['builds, then spends', [[gain], [spend]], []],
  ['sets its counter to 0', [[soundEffect('set_counter', { ...smoke, value: 0 })], [spend]], unreachable],
  ['builds on the opponent', [[{ ...gain, target: 'opponent' }], [spend]], unreachable],
  ['cannot be opened', [[gain, spend]], ['cards opening-deadlock']],
  [
    'calls one counter by two names',
    [[gain], [soundEffect('consume_counter', { ...smoke, label: '浓烟' })]],
    ['cards.1.effects.0.params.label counter-label-mismatch', 'cards.1.text.summary summary-effect-mismatch'],
  ],
  [
    'keeps a summon secret',
    [[soundEffect('summon_unit', { name: '鸦' })]],
    ['cards.0.text.summary summary-effect-mismatch'],
  ],
  [
    'grants a card of its own',
    [
      [soundEffect('grant_card', { cardId: 'c1' })],
      [soundEffect('transform_card', { cardId: 'other', replacementCardId: 'c0' })],
    ],
    [
      'cards.0.effects.0.params.cardId unresolvable-generated-card-reference',
      'cards.1.effects.0.params.replacementCardId unresolvable-generated-card-reference',
    ],
  ],
])('a hand that %s', (_, hand, errors) => {
  expect(errorsOf(withCards(...hand.map((effects) => ({ effects }))))).toEqual(errors);
});

const claims = {
  schemaValid: true,
  singleCardBudgetValid: true,
  budgetValid: true,
  rejectedFields: [],
  totalBudget: 207.6,
  totalBudgetLimit: 500,
};
// Missing or differing claims bring warnings; claims of the wrong type bring errors. Against a
// limit of 500, a reported 500.5 is tolerated and 500.6 is flagged, so half a point of drift is
// allowed.
test.each<[unknown, string[], string[]]>([
  [{}, [], Array(6).fill('reported-validation-missing')],
  [{ ...claims, totalBudgetLimit: 500.5 }, [], []],
  [{ ...claims, totalBudgetLimit: 500.6 }, [], ['budget-recomputed']],
  [{ ...claims, budgetValid: false, rejectedFields: ['x'] }, [], ['reported-invalid', 'ai-rejected-fields']],
  [
    { ...claims, totalBudget: '很低', rejectedFields: 'x' },
    ['validation.rejectedFields type', 'validation.totalBudget number'],
    [],
  ],
  ['通过', ['validation type'], []],
])('what the model claims decides nothing: %j', (validation, errors, warnings) => {
  // The analysis holds the same `a => b` that is refused as a card tag. No error is expected for
  // it here.
  const draft = soundDraft({}, { validation, analysis: 'a => b' });
  expect(errorsOf(draft)).toEqual(errors);
  // The first warning, the one about effect summaries, is there for a sound draft too, so it is
  // cut off before comparing.
  expect(
    validateAiDraftEnvelope(draft)
      .warnings.slice(1)
      .map(({ code }) => code),
  ).toEqual(warnings);
});
