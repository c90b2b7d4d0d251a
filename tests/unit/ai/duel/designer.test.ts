// From a model's answer to a candidate, and every way in which it is refused.
import { describe, expect, it } from 'vitest';
import {
  mergeGeneratedTerms,
  normalizeDuelGeneratedTerms,
} from '../../../../game/ai/duel/generated-terms.ts';
import { designCharacter, readPastedCharacter } from '../../../../game/ai/duel/strict-draft.ts';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { state } from '../../../../game/state/state.ts';
import { interpret } from '../../../scripted-answers.ts';
import { soundCard, soundDraft } from '../../authoring/drafts/sound-draft.ts';

/**
 * Handed in as the time of generation, so that no result depends on the clock.
 */
const NOW = '2026-01-01T00:00:00.000Z';
const paste = (draft: object) => readPastedCharacter(JSON.stringify(draft), NOW).suggestion;

// A cost of 0 is a value here, not a gap to be filled with a default.
it('cuts the names to their bytes, and leaves a free card free', () => {
  const free = soundCard({
    cost: { ap: 0, ce: { mode: 'flat', value: 0 } },
    power: { attack: 10, defense: 0 },
    tags: ['High', '烟'],
  });
  const suggestion = paste(
    soundDraft({ displayName: '末班车司机', techniques: ['烟雾术式'], cards: [free] }),
  );
  // These characters take three bytes each in UTF-8. The name goes from 15 bytes to 12 and the
  // technique from 12 to 9, always by whole characters.
  expect(suggestion).toMatchObject({ name: '末班车司', technique: '烟雾术', techniquePower: 'A' });
  expect(suggestion.specialHands).toMatchObject([{ apCost: 0, ceCost: 0, cost: { ap: 0, ce: 0, minCe: 0 } }]);
  // The list is exact, order included. The first tag carries the name uncut, and of the card's own
  // tags 烟 stays while "High" is gone.
  expect(suggestion.specialHands[0]?.tags).toEqual([
    '角色:末班车司机',
    '自定义',
    '特殊手札',
    'AI生成',
    '攻击',
    '烟',
  ]);
});

describe('refuses', () => {
  const sourceDocument = buildOcSourceDocument('他用烟打人。');
  // Returns a function, since `toThrow` has to make the call itself. The test that expects success
  // calls it at once.
  const design = (answer: Record<string, unknown>) => () =>
    designCharacter(answer, { provider: 'p', model: 'm', generatedAt: NOW, sourceDocument });
  // Rests each clause of the description on the one card given, whether or not the draft has such
  // a card.
  const traced = (card: unknown) => ({
    sourceInterpretation: interpret(sourceDocument, () => ({ disposition: 'direct', cardRefs: [card] })),
  });

  // Each row expects its own message, so a draft that is turned away at some other check does not
  // count.
  it.each([
    ['a character without cards', soundDraft({ cards: [] }), /^AI 角色草稿未通过严格校验：/],
    ['one that is not traced to the description', soundDraft(), /缺少可追溯/],
    [
      'a clause that rests on a card which is not there',
      soundDraft({}, traced('elsewhere')),
      /未通过安全校验：/,
    ],
  ])('%s', (_, answer, message) => expect(design(answer)).toThrow(message));

  it('but not a clause that rests on one of its cards', () => {
    // The description is a single sentence, hence one report.
    const { suggestion } = design(soundDraft({}, traced(soundCard().id)))();
    expect(suggestion.aiDraft?.semanticValidation?.clauseReports).toHaveLength(1);
  });

  it('pasted text of another kind', () => {
    expect(() => paste({ schema: 'other' })).toThrow('模型返回的结构化角色数据不可用。');
  });
});

describe('generated terms', () => {
  // Wraps one raw term in a list, with a name and a definition always present, so a row states
  // only the fields it is about.
  const term = (fields: object) =>
    normalizeDuelGeneratedTerms([{ name: '词', definition: '如此', ...fields }]);

  // An old category is read as the current one, and `template` serves as the calculation template
  // with 3 rounds by default. 45 rounds are cut to 30 and copied into the params, where `count`
  // becomes `stock`.
  it.each([
    [{ category: 'weakness' }, { category: 'specialWeakness', calculationTemplate: 'specialWeakness' }],
    [
      { category: 'survival', template: 'recovery' },
      { calculationTemplate: 'recovery', rounds: 3 },
    ],
    [
      { rounds: 45, params: { count: 5 } },
      { rounds: 30, params: { rounds: 30, stock: 5 } },
    ],
  ])('reads %j', (fields, read) => expect(term(fields)).toMatchObject([read]));

  it('brings a known term up to date instead of adding it again', () => {
    state.duelSpecialTerms = [{ id: 'own', name: '词', definition: '旧', rounds: 2, source: 'manual' }];
    // The first term shares the name 词 with the stored one and brings only its definition up to
    // date; id, rounds and source stay. The second is new: its id holds 36 written in base 36,
    // which is "10", and its place 1 in this list.
    mergeGeneratedTerms([...term({}), ...term({ name: '新词' })], 36);
    expect(state.duelSpecialTerms).toMatchObject([
      { id: 'own', definition: '如此', rounds: 2, source: 'manual' },
      { id: 'duel_ai_term_10_1', source: 'ai' },
    ]);
  });
});
