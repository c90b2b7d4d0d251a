/*
 * Checks how free Chinese text becomes effect nodes. The normalizer splits a text into sentences,
 * builds nodes for those it understands, records which words gave which value, and keeps the
 * others as unresolved fragments with candidate tools. compileUnderstoodEffects then makes effects
 * of the understood part. Further tests cover the tool suggestions, the ids derived from names,
 * and the time needed for very long input.
 */
import { describe, expect, it } from 'vitest';
import { candidateToolsFor } from '../../../../game/authoring/effects/candidates.ts';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../../../game/authoring/effects/normalizer.ts';
import { stableIdentifier } from '../../../../game/authoring/effects/stable-id.ts';
import { getChineseEffectSyntaxGuide } from '../../../../game/authoring/effects/vocabulary.ts';

describe('a sentence', () => {
  it('becomes a status, and every value names its words', () => {
    // Fields the sentence does not mention still appear with neutral values, such as a scale of 1
    // or a bonus of 0. An increase of 20% is stored as the factor 1.2.
    const result = normalizeChineseEffectText('命中后，使敌方获得灼烧，持续2回合，受到伤害提高20%。');
    expect(Object.values(result.graph.nodes)).toEqual([
      {
        id: 'source_effect-status-1',
        type: 'tool',
        tool: 'add_status',
        trigger: 'on-hit',
        target: 'opponent',
        when: [],
        params: {
          statusId: 'status_1d115qs',
          label: '灼烧',
          value: 1,
          rounds: 2,
          stacking: 'refresh',
          outgoingScale: 1,
          incomingHpScale: 1.2,
          hitRateModifier: 0,
          evasionBonus: 0,
        },
        children: {},
      },
    ]);
    // The end is exclusive: 命中后 is 0-3, the comma is 3, and 获得灼烧 is 7-11. Filled-in values have no
    // entry, because no words stand behind them.
    expect(
      result.provenance.map(({ field, rule, range }) => `${field} ${rule} ${range.start}-${range.end}`),
    ).toEqual([
      'trigger trigger-on-hit 0-3',
      'target target-opponent 5-7',
      'params.label status-label 7-11',
      'params.rounds status-rounds 12-17',
      'params.incomingHpScale incoming-damage-percent 18-27',
    ]);
    expect(result).toMatchObject({ aiRequired: false, diagnostics: [] });
  });

  // Without a named moment the trigger is post-damage. A loss of 2 layers gives amount -2 and max
  // 2, a duration of 0 does not stand and becomes 2, and 500% more damage is the factor 1 + 5 = 6.
  it.each([
    ['伤害后获得1层瑟珀球，上限3层。', 'post-damage', 'self', { label: '瑟珀球', amount: 1, max: 3 }],
    ['获得 1 层瑟珀球上限0层', 'post-damage', 'self', { label: '瑟珀球', max: 0 }],
    ['回合末，敌方全体失去2层瑟珀球。', 'turn-end', 'all-enemies', { amount: -2, max: 2 }],
    ['未命中时，自身获得3回合专注。', 'on-miss', 'self', { label: '专注', rounds: 3 }],
    ['回合开始，自己获得专注，持续0回合！', 'turn-start', 'self', { rounds: 2 }],
    [
      '施加破绽，造成的伤害增加14%，命中率提高5%，闪避率提高10%',
      'post-damage',
      'opponent',
      { outgoingScale: 1.14, hitRateModifier: 0.05, evasionBonus: 0.1 },
    ],
    ['自身对敌人附加诅咒，受到伤害提高500%', 'post-damage', 'opponent', { incomingHpScale: 6 }],
  ])('is understood: %s', (text, trigger, target, params) => {
    const result = normalizeChineseEffectText(text);
    expect(compileUnderstoodEffects(result)).toMatchObject([{ trigger, target, params }]);
    expect(result.unresolved).toEqual([]);
  });

  // A state without any stated change, a phrase that merely looks like a gain, and a name of 21
  // characters stay unresolved with their full text.
  it.each(['获得灼烧。', '释放体内的力量，获得新生。', `获得1层${'球'.repeat(21)}。`])(
    'is not guessed at: %s',
    (text) => {
      const result = normalizeChineseEffectText(text);
      expect(compileUnderstoodEffects(result)).toEqual([]);
      expect(result.unresolved.map((fragment) => fragment.text)).toEqual([text]);
    },
  );
});

describe('a text', () => {
  it('keeps what was not understood, in its place', () => {
    // Extra blanks, a doubled full stop and a lone question mark test the splitting; the empty
    // pieces get no node and no number.
    const result = normalizeChineseEffectText(
      ' 获得2层蓄力，失去1层护盾。。\r\n　😀反击！ ？命中后，附加「锋利」',
      { sourceId: 'Card 1' },
    );
    // The first number is the sentence, the second the place of a further node within it, so
    // counter-1-2 is the second effect of the first sentence.
    expect(result.graph.roots.map((id) => id.replace('source_card_1-', ''))).toEqual([
      'counter-1',
      'counter-1-2',
      'unresolved-2',
      'status-3',
    ]);
    // Positions refer to the untouched source in UTF-16 units. The emoji takes two of them, so
    // 😀反击！ runs from 19 to 24.
    expect(result.unresolved).toMatchObject([
      { text: '😀反击！', range: { start: 19, end: 24 }, candidateTools: ['emit_battle_event'] },
    ]);
    expect(result.diagnostics).toEqual([{ code: 'ambiguous-fragments', message: '有 1 个片段需要补全' }]);
    for (const { text, range } of result.provenance)
      expect(result.sourceText.slice(range.start, range.end)).toBe(text);
  });

  // String() would throw on the last input, because its toString is not callable; such a value has
  // to count as empty text.
  it.each([undefined, null, ' \n', { toString: 1 }])('of nothing has no nodes (%#)', (input) => {
    expect(normalizeChineseEffectText(input)).toMatchObject({ graph: { roots: [] }, aiRequired: false });
  });

  // Ties the guide shown to authors to the reader, so an example that is no longer understood
  // fails here.
  it('from the guide needs no AI', () => {
    for (const { text } of getChineseEffectSyntaxGuide().examples)
      expect(normalizeChineseEffectText(text).aiRequired).toBe(false);
  });

  // A pattern that searches its sentence again from every character takes seconds at this length.
  it.each([
    ['', '获得'],
    ['获得', ' '],
    ['获得', '1'],
    ['获得甲，', '「'],
    ['', '消耗'],
    ['获得1层球，', '上限 '],
    ['获得1层球，', '命中时'],
  ])('is read in one pass: %s%s…', (opening, repeated) => {
    const start = performance.now();
    // With 100,000 repeats, a pattern that restarts at each of them would take some five billion
    // steps, one pass about a hundred thousand. The result is left unchecked, as the time is the
    // point.
    normalizeChineseEffectText(`${opening}${repeated.repeat(100_000)}？`);
    expect(performance.now() - start).toBeLessThan(2000);
  });
});

// Order counts, and a tool is listed once even if its word occurs twice. Ce is found in any case,
// but not inside ice, and the passive 被消耗 suggests an event instead of a way to spend.
it.each([
  ['变换手牌', ['transform_card', 'emit_battle_event', 'grant_card', 'discard_card', 'remove_card']],
  ['支付5点Ce', ['adjust_resource']],
  ['ice', ['emit_battle_event']],
  ['消耗再消耗一枚「球」', ['set_counter', 'adjust_counter', 'consume_counter', 'register_counter_modifier']],
  ['「球」被消耗', ['emit_battle_event']],
])('offers tools for %s', (text, tools) => {
  expect(candidateToolsFor(text)).toEqual(tools);
});

it('makes readable ids of Latin names, and never one id of two names', () => {
  expect(stableIdentifier('status', '（Ｆｉｒｅ ２）')).toBe('status_fire_2');
  // The names share their Latin letters or digits, so an id built from those characters alone
  // would merge A灼烧, A冰冻 and A.
  const names = ['A灼烧', 'A冰冻', 'A', '雷印2', '火印2', '雷印'];
  expect(new Set(names.map((label) => stableIdentifier('status', label))).size).toBe(names.length);
});
