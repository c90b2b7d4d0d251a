/*
 * Checks that standardizeCharacterDraft compiles cards one by one and compares their summaries
 * with what they do. Compile failures become errors and block applying; sentences that nothing
 * carries out are counted as unresolved and warned of, which leaves ok true. Cards may come under
 * character or suggestion, also in the result of prepareAiDraft, whose repair adds effect names to
 * the summary that the comparison then has to recognize.
 */
import { describe, expect, it } from 'vitest';
import { getAiHandPipelineContract } from '../../../../game/authoring/drafts/contracts.ts';
import { prepareAiDraft } from '../../../../game/authoring/drafts/prepare.ts';
import { standardizeCharacterDraft } from '../../../../game/authoring/drafts/standardizer.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { soundCard, soundDraft, soundEffect } from './sound-draft.ts';

const burn = { tool: 'add_status', timing: 'on-hit', target: 'opponent', params: { statusId: 'burn' } };
/**
 * Paying hp at turn-end does not compile, so a card with this effect fails.
 */
const tooLate = { tool: 'pay_hp_cost', trigger: 'turn-end', params: { amount: 5 } };

describe('the standardizer', () => {
  it('compiles the sound card and leaves the broken one as it was written', () => {
    const cards = [{ id: 'fire', name: '火', effects: [burn] }, { effects: [tooLate] }];
    // Frozen input makes a write into the caller's draft throw.
    const result = standardizeCharacterDraft(deepFreeze({ character: { cards } }));

    expect(result).toMatchObject({
      ok: false,
      canApply: false,
      errors: [{ path: 'character.cards.1.effects', code: 'atomic-compile-failed' }],
      cards: [
        {
          cardId: 'fire',
          compiledEffects: [{ id: 'add_status-0', trigger: 'on-hit' }],
          graph: { id: 'ai-candidate-fire', metadata: { source: 'ai-character-designer', cardId: 'fire' } },
          dsl: '命中后｜敌方｜添加状态〔状态 ID=burn〕',
        },
        { cardId: 'card-2', cardName: '卡牌 2', compiledEffects: [], graph: null, dsl: '' },
      ],
    });
    expect(result.errors[0]?.issues).toHaveLength(1);
    expect(result.cards[1]?.diagnostics).toEqual(result.errors[0]?.issues);
    // The returned draft has compiled effects where that worked and the written ones where it
    // failed, so the broken card can still be edited.
    expect(result.draft.character.cards.map((card) => card.effects)).toEqual([
      result.cards[0]?.compiledEffects,
      [tooLate],
    ]);
  });

  it('warns of prose that no effect carries out', () => {
    const ball = { tool: 'adjust_counter', params: { namespace: 'custom', counterId: 'ball' } };
    const cards = [
      {},
      { text: { summary: '风停了。获得1层瑟珀球。' } },
      { text: { summary: '获得1层瑟珀球。造成30点伤害。' }, power: { attack: 30 }, effects: [ball] },
    ];
    const result = standardizeCharacterDraft({ suggestion: { cards } });

    expect(result).toMatchObject({ ok: true, canApply: true, unresolvedCount: 2 });
    expect(result.cards).toMatchObject([
      { normalization: null, dsl: '', graph: { id: 'ai-candidate-card', roots: [] } },
      { compiledEffects: [], diagnostics: [{ code: 'ambiguous-fragments' }] },
      { unresolved: [] },
    ]);
    expect(result.warnings).toEqual(
      ['风停了。', '获得1层瑟珀球。'].map((text) => ({
        path: 'character.cards.1.text.summary',
        code: 'prose-coverage-warning',
        message: `文案片段未由本地规则覆盖：${text}`,
      })),
    );
  });

  it('reads each sentence with what the card does, which tells who has the layers', () => {
    const params = { namespace: 'custom', counterId: 'frost', label: '霜' };
    const effects = ['adjust_counter', 'register_counter_modifier'].map((tool) => ({
      tool,
      target: 'opponent',
      params,
    }));
    const text = { summary: '使敌方获得1层霜。每层霜使敌方命中率降低5%。' };
    // The second list drops both the gaining sentence and its effect, so the modifier alone must
    // explain the sentence that remains.
    for (const cards of [
      [{ text, effects }],
      [{ text: { summary: '每层霜使敌方命中率降低5%。' }, effects: effects.slice(1) }],
    ])
      expect(standardizeCharacterDraft({ suggestion: { cards } })).toMatchObject({
        ok: true,
        unresolvedCount: 0,
      });
  });

  // A row holds a summary, the sentences expected to stay unresolved and, if given, the damage
  // that replaces the card's own. The same penetrating sentence is explained by a penetrate damage
  // with ratio 0.3 and stays idle without it.
  it.each<[summary: string, idle: string[], damage?: object]>([
    [getAiHandPipelineContract().cardShape.text.summary, []],
    ['造成30点伤害', []],
    ['风停了', ['风停了']],
    ['造成30点伤害。可执行效果：灼烧。', ['可执行效果：灼烧。']],
    ['造成40点单体普通伤害。', ['造成40点单体普通伤害。']],
    ['造成30点单体穿透伤害。', [], { type: 'penetrate', penetrationRatio: 0.3 }],
    ['造成30点单体穿透伤害。', ['造成30点单体穿透伤害。']],
    ['造成30点群体真实伤害。', ['造成30点群体真实伤害。'], { scope: 'aoe', type: 'real' }],
  ])('knows what of "%s" happens, also once the repair has named its 烟尘', (summary, idle, damage) => {
    const draft = prepareAiDraft(
      soundDraft({ cards: [soundCard({ text: { summary }, ...(damage && { damage }) })] }),
    );
    // Without this, the next expectation could pass although the repair had added no name.
    expect(draft.character.cards[0]?.text.summary).toContain('烟尘');
    expect(standardizeCharacterDraft(draft).cards[0]?.unresolved).toEqual(idle);
  });

  it('knows an effect that the repair has named also by a name with a colon', () => {
    // The label contains the same full-width colon that ends the added lead-in, so cutting at the
    // last colon would leave 归档 alone.
    const mark = soundEffect(
      'add_status',
      { statusId: 'mark', label: '印记：归档', duration: 2 },
      'opponent',
    );
    const draft = prepareAiDraft(
      soundDraft({ cards: [soundCard({ text: { summary: '造成30点伤害。' }, effects: [mark] })] }),
    );
    expect(draft.character.cards[0]?.text.summary).toContain('可执行效果：印记：归档。');
    expect(standardizeCharacterDraft(draft).cards[0]?.unresolved).toEqual([]);
  });

  it.each([[undefined], ['好的'], [{ character: { cards: {} }, suggestion: { cards: [] } }]])(
    'finds no cards in %j',
    (input) => {
      // A character whose cards are no array is not made good by the suggestion's list, and the
      // input comes back as the draft.
      expect(standardizeCharacterDraft(input)).toEqual({
        ok: false,
        canApply: false,
        cards: [],
        unresolvedCount: 0,
        errors: [{ path: 'character.cards', code: 'cards-required', message: 'AI 候选缺少卡牌数组' }],
        draft: input,
      });
    },
  );

  it('never throws, whatever a card holds', () => {
    // Lists nested 20,000 deep can overflow a recursive walk.
    const abyss = JSON.parse(`${'['.repeat(20_000)}${']'.repeat(20_000)}`);
    for (const junk of [null, 7, '__proto__', [null], { toString: 1 }, abyss]) {
      // Makes one effect for each of six keys, with junk in that key alone; id and when are added
      // because burn lacks them.
      const effects = Object.keys({ id: 0, when: 0, ...burn }).map((key) => [{ ...burn, [key]: junk }]);
      const cards = [
        junk,
        { id: junk, name: junk, text: { summary: junk }, effects: junk },
        { effects: [{ ...burn, params: { label: junk } }] },
        ...effects.map((list) => ({ effects: list })),
      ];
      // Even a card that is null or a number must get its entry in the result.
      expect(standardizeCharacterDraft({ character: { cards } }).cards).toHaveLength(cards.length);
    }
  });
});
