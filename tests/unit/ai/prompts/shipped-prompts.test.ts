// A prompt that names a tool, a field or a limit which the validators do not know makes every reply fail.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { BUILT_IN_TEMPLATES } from '../../../../game/ai/prompts/built-in/templates.ts';
import {
  getPromptTemplate,
  listPromptTemplates,
  registerAiPromptAssets,
} from '../../../../game/ai/prompts/registry.ts';
import { extractBalancedJsonObjects } from '../../../../game/ai/replies/json-text.ts';
import { AI_TEMPLATE_IDS } from '../../../../game/ai/types.ts';
import { getNumericBudgetContract } from '../../../../game/authoring/character/budget.ts';
import {
  CARD_TYPES,
  DAMAGE_SCOPES,
  DAMAGE_TYPES,
  SCALE_KEYS,
  STAT_KEYS,
} from '../../../../game/authoring/character/types.ts';
import { validateAiDraftEnvelope } from '../../../../game/authoring/drafts/check/envelope.ts';
import { getAiEffectCapabilityContract } from '../../../../game/authoring/drafts/contracts.ts';
import { DRAFT_CARD_LIMITS as LIMITS, MAX_DRAFT_CARDS } from '../../../../game/authoring/drafts/limits.ts';
import { normalizeChineseEffectText } from '../../../../game/authoring/effects/normalizer.ts';
import { applyAtomicResolutionPatch } from '../../../../game/authoring/effects/resolution-patch.ts';
import {
  COVERAGE_LISTS,
  DISPOSITIONS,
  GROUP_KINDS,
  OC_EFFECT_INTERPRETATION_SCHEMA,
} from '../../../../game/authoring/interpretation/answer.ts';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { validateOcEffectInterpretation } from '../../../../game/authoring/interpretation/validation.ts';
import { recordOf } from '../../../../game/base/json.ts';
import { CARD_RISKS } from '../../../../game/duel/battle-cards/format.ts';
import { CARD_PROMPT } from '../../../../scripts/prompts/card-prompt.ts';
import { AI_DOCUMENTS } from '../../../../scripts/prompts/documents.ts';
import { soundCard, soundDraft, soundEffect } from '../../authoring/drafts/sound-draft.ts';

/**
 * Reading follows the key order of AI_DOCUMENTS, and the registration below takes the documents by
 * position, so that order decides which document lands in which argument. The path is relative, so
 * the tests have to run from the repository root.
 */
const shipped = Object.keys(AI_DOCUMENTS).map((name) =>
  JSON.parse(readFileSync(`site/public/data/${name}`, 'utf8')),
);
// This has to run while the module loads, before `character` below is read from the registry.
registerAiPromptAssets(shipped[0], shipped[1], shipped[2]);

const promptOf = (id: string) => getPromptTemplate(id).staticPrefix.join('\n');
const character = promptOf('duel_character_assist');
/**
 * The filter looks at the raw text, so an example is found by its first key: an effect that opened
 * with `{"id"` would not count as one beginning with `{"tool"`. What passes is parsed, and an
 * example that is not valid JSON throws here.
 */
const examplesOf = (prompt: string, beginning: string) =>
  extractBalancedJsonObjects(prompt, 99)
    .objects.filter((text) => text.startsWith(beginning))
    .map((text) => JSON.parse(text));

test('the shipped documents are what `npm run prompts` writes', () => {
  // Parsed values are compared, so the layout of the files on disk does not matter, but their
  // content does.
  expect(shipped).toEqual(Object.values(AI_DOCUMENTS));
});

test('every template is there with all its lines', () => {
  // Both lists are compared in order, and the line counts below belong to the ids by position.
  // Whoever adds or removes a prompt line has to change the count at the same place.
  expect(listPromptTemplates().map(({ id }) => id)).toEqual(AI_TEMPLATE_IDS);
  expect(listPromptTemplates().map(({ staticPrefix }) => staticPrefix.length)).toEqual([
    8, 15, 46, 5, 15, 7, 12, 3, 3, 5, 6,
  ]);
  expect(Object.values(BUILT_IN_TEMPLATES).map(({ staticPrefix }) => staticPrefix.length)).toEqual([
    6, 10, 20, 5, 15, 5,
  ]);
});

test.each(AI_TEMPLATE_IDS)('%s speaks only of sections that it is sent', (id) => {
  // The check runs one way. A section may be sent without being named, and a template that names
  // none gives an empty list, which passes.
  const named = [...promptOf(id).matchAll(/payload\.(\w+)/g)].map(([, section]) => section);
  expect(getPromptTemplate(id).dynamicSections).toEqual(expect.arrayContaining(named));
});

test("the character prompt names the validators' tools, words and limits", () => {
  const { tools, condition, invocationShape } = getAiEffectCapabilityContract();
  // A tool name is taken to be lower-case words joined by underscores. The lookahead leaves out a
  // name directly followed by a double quote, as inside a JSON example. The count on the next line
  // guards the check after it, since an empty list would pass that one unseen.
  const namedTools = character.match(/\b[a-z]+(?:_[a-z]+)+\b(?!")/g) ?? [];
  expect(namedTools.length).toBeGreaterThan(10);
  expect(tools.map(({ id }) => id)).toEqual(expect.arrayContaining(namedTools));

  const fields = Object.keys(recordOf(soundDraft().suggestion));
  // Both sides are sorted because here only the set of keys counts. The joined lists further down
  // are stricter: the prompt must hold the same words in the same order, with 、 between them.
  expect(CARD_PROMPT.returnFormat.suggestionRequiredKeys.toSorted()).toEqual(fields.toSorted());
  const lists = [fields, CARD_TYPES, CARD_RISKS, SCALE_KEYS, STAT_KEYS, GROUP_KINDS, COVERAGE_LISTS];
  const { attackBands, defenseBands } = getNumericBudgetContract('grade2');
  // The phrases with limits run on to the space or punctuation after the number. Were the action
  // point limit 3, a prompt that says 30 would contain "0 到 3" but not "0 到 3 ".
  for (const words of [
    ...[...lists, condition.sources, condition.operators, invocationShape.required].map((list) =>
      list.join('、'),
    ),
    ...[...Object.values(attackBands), ...Object.values(defenseBands)].map((band) => band.join(' 到 ')),
    ...DAMAGE_SCOPES,
    ...DAMAGE_TYPES,
    `cost.ap 是 0 到 ${LIMITS.ap} `,
    `value 为 0 到 ${LIMITS.ce}，`,
    `penetrationRatio 至多 ${LIMITS.penetration}，`,
    `每项 0 到 ${LIMITS.scale}，合计不超过 ${LIMITS.scaleTotal}。`,
    `多于 ${MAX_DRAFT_CARDS} 张`,
  ])
    expect(character).toContain(words);
});

test('its chain of counters makes a sound draft', () => {
  // The example is spread last, so its own fields win over the sound effect and over the numbered
  // id, which fill in what it leaves out.
  const effects = examplesOf(character, '{"tool"').map((effect, index) => ({
    ...soundEffect('', {}),
    id: `e${index}`,
    ...effect,
  }));
  expect(effects).toHaveLength(4);
  // The first two effects get a card each and the last two share the third card, so the four make
  // three cards.
  const cards = [effects.slice(0, 1), effects.slice(1, 2), effects.slice(2)].map((own, index) =>
    soundCard({ id: `card${index}`, text: { summary: '车票，闸机' }, effects: own }),
  );
  expect(validateAiDraftEnvelope(soundDraft({ cards })).errors).toEqual([]);
});

test('the example patch resolves a fragment', () => {
  const [patch] = examplesOf(promptOf('duel_atomic_effect_resolution'), '{"schema"');
  const open = normalizeChineseEffectText('咒力悄悄涨回来十点');
  // The normalizer gives the open fragment its id, so the id written in the example is replaced by
  // the real one. Otherwise the patch would point at a fragment that this text does not have.
  patch.resolutions[0].unresolvedId = open.unresolved[0]?.id;
  expect(applyAtomicResolutionPatch(open, patch).unresolved).toEqual([]);
});

test('the example lines are played, with every number found in their sentences', () => {
  const prompt = promptOf('duel_oc_effect_interpretation');
  for (const word of [...DISPOSITIONS, ...GROUP_KINDS, ...COVERAGE_LISTS]) expect(prompt).toContain(word);
  // The pattern depends on the prompt's exact wording and marks: the sentence in 「」, then the line
  // in backticks. The count below catches a rewording that would leave the loop with nothing to
  // check.
  const examples = [...prompt.matchAll(/「([^」]+)」是 direct：`([^`]+)`/g)];
  expect(examples).toHaveLength(2);
  for (const [, sentence, line] of examples) {
    const sourceDocument = buildOcSourceDocument(sentence);
    // Each document holds one sentence, so its single segment is s001, and the group, the clause
    // and the coverage all have to refer to it.
    const sourceRefs = ['s001'];
    const clauses = [{ id: 'c', sourceRefs, meaning: sentence, disposition: 'direct', dsl: [line] }];
    const answer = {
      schema: OC_EFFECT_INTERPRETATION_SCHEMA,
      sourceHash: sourceDocument.sourceHash,
      groups: [{ id: 'g', name: '例', kind: 'ability', sourceRefs, clauses }],
      coverage: { ruleSegmentRefs: sourceRefs },
    };
    // Array lengths count in this match: there must be no warning and exactly one compiled effect,
    // whose content is left open.
    expect(validateOcEffectInterpretation(answer, { sourceDocument })).toMatchObject({
      ok: true,
      warnings: [],
      compiledEffects: [{}],
    });
  }
});
