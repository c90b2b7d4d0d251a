/*
 * Takes hand cards and effects through the editor and back: typed strings go through
 * readCustomDuelHandForm or readCustomDuelAtomicEffectForm, and toHandCardForm or toEffectFields
 * turn the result into strings again. Where a character's ownership matters, the card also passes
 * through build, so both sides of a comparison have the same normalized shape. The remaining
 * groups compile Chinese sentences and check which are understood, which reader a text goes to,
 * and which doubts are listed. Those answers depend on the other effects handed in, so the same
 * sentence can pass in one setting and fail in another.
 */
import { describe, expect, it } from 'vitest';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../../../game/authoring/effects/normalizer.ts';
import {
  BLANK_HAND_CARD_FIELDS,
  type HandCardFields,
  readCustomDuelHandForm,
  toHandCardForm,
} from '../../../../game/authoring/hand-card/card-form.ts';
import { listHandCardTypes } from '../../../../game/authoring/hand-card/card-types.ts';
import { listEffectDoubts } from '../../../../game/authoring/hand-card/effect-doubts.ts';
import {
  readCustomDuelAtomicEffectForm,
  toEffectFields,
} from '../../../../game/authoring/hand-card/effect-form.ts';
import {
  compileEffectLines,
  shouldUseOcSemanticInterpreter,
} from '../../../../game/authoring/hand-card/effect-text.ts';
import { previewEffectChain } from '../../../../game/authoring/hand-card/effect-words.ts';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { type JsonRecord, listOf } from '../../../../game/base/json.ts';
import { normalizeAtomicEffect } from '../../../../game/duel/atomic-effects/protocol.ts';
import type { AtomicEffect } from '../../../../game/duel/types.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';
import { soundEffect } from '../drafts/sound-draft.ts';
import { accepted, build, designedCard, handCard, SWEEP } from '../pool-card/workbench.ts';

/**
 * The changes are spread last, so a case can blank the name or the type again and reach the
 * refusals for them.
 */
const filled = (changes: Partial<HandCardFields>) => ({
  ...BLANK_HAND_CARD_FIELDS,
  name: '试招',
  type: 'attack',
  risk: 'medium',
  ...changes,
});
const read = (changes: Partial<HandCardFields>, effects: AtomicEffect[] = []) =>
  readCustomDuelHandForm({ fields: filled(changes), effects }, 'trial');

describe('the form of a card', () => {
  // Four factors of 0.6 add up to 2.4, exactly the allowed sum. Raising cePool to 0.61 gives 2.41,
  // which fails on the total although the factor itself still passes.
  const evenly = { cePool: '0.6', ceControl: '0.6', physicalPower: '0.6', techniquePower: '0.6' };

  // Two rows carry two faults each and so fix the order of the checks: a blank name is reported
  // before an action cost of 9, and a cost of 4 before a damage of 'x'. Whole numbers are read
  // strictly: '1.5', '+1' and an empty cost are refused, not rounded or taken as 0.
  it.each<[Partial<HandCardFields>, string]>([
    [{ name: ' ', apCost: '9' }, '请先填写手札名称。'],
    [{ type: '' }, '请选择手札类型。'],
    [{ apCost: '4', damage: 'x' }, '行动点消耗必须在 0 到 3 之间。'],
    [{ apCost: '1.5' }, '行动点消耗必须填写整数。'],
    [{ apCost: '+1' }, '行动点消耗必须填写整数。'],
    [{ ceCost: '' }, '咒力消耗必须填写整数。'],
    [{ stability: '101' }, '稳定修正必须在 -100 到 100 之间。'],
    [{ physicalPower: '1.21' }, '体术系数必须在 0 到 1.2 之间。'],
    [{ ...evenly, cePool: '0.61' }, '卡牌面板系数总和不得超过 2.4'],
    [{ risk: 'low', damage: '80' }, '单牌预算 82.5 超过 low 上限 78'],
  ])('refuses %o', (changes, message) => {
    expect(read(changes)).toMatchObject({ ok: false, issue: { message } });
  });

  // Shows what is adjusted instead of refused. '03' reads as 3, and a blank factor counts as 0,
  // unlike a blank cost. Stability typed as -100 is stored as the fraction -1 in an effect.
  // Penetration 0.9 is cut to 0.8, or to 0 when the damage type does not penetrate. Tags split at
  // full-width commas and semicolons, and a repeated tag is kept once.
  it.each<[Partial<HandCardFields>, object]>([
    [
      { ...evenly, apCost: '03', cePool: '' },
      { apCost: 3, panelScaling: { cePool: 0, ceControl: 0.6 } },
    ],
    [{ stability: '-100' }, { effectTools: [{ id: 'stability-adjustment', params: { amount: -1 } }] }],
    [{ damageType: 'penetrate', penetration: '0.9' }, { penetrationRatio: 0.8 }],
    [{ penetration: '0.9' }, { penetrationRatio: 0 }],
    [
      { type: 'technique', damage: '48' },
      { type: 'attack', effects: { weightDeltas: { technique: 0.25, finisher: 1.2 } } },
    ],
    [
      { tags: '火，自定义；火' },
      { tags: ['自定义', '特殊手札', '火'], effectSourceText: '试招：自定义特殊手札。' },
    ],
  ])('accepts %o', (changes, card) => {
    expect(accepted(read(changes))).toMatchObject(card);
  });

  it('comes back as it was written, also by way of the character that owns it', () => {
    // The stability of -7 is stored as an effect, yet the expected effects hold just the one
    // written by hand. The way back must therefore fold generated effects into their fields, or
    // each save would add them a second time.
    const changes = {
      risk: 'high',
      apCost: '0',
      ceCost: '0',
      block: '7',
      stability: '-7',
      domainLoad: '4',
      tags: '火、雨',
      summary: '一句话。',
      effectText: '很长的原文。',
      scope: 'aoe',
      damageType: 'penetrate',
      penetration: '0.3',
    };
    const effects = [normalizeAtomicEffect({ id: 'said', tool: 'emit_battle_event', trigger: 'on-hit' })];
    // The empty default satisfies the type of an indexed element; were the card lost on the way,
    // the comparison below would fail on blank fields.
    const [owned = {}] = build({ customHandCards: [accepted(read(changes, effects))] }).customHandCards;
    expect(toHandCardForm(owned)).toEqual({ fields: filled(changes), effects });
  });

  it('does not double a load that an effect of the card already gives', () => {
    // The form shows the load as a field while the card's own effect also carries it. Saving must
    // not turn the field into a second effect, so the list of tools has to come out identical.
    const card = handCard(SWEEP);
    expect(accepted(readCustomDuelHandForm(toHandCardForm(card), 'sweep')).effectTools).toEqual(
      card.effectTools,
    );
  });

  it('offers the types of the shipped rules too', () => {
    // Must run before the types are listed, since the expected summon, maintenance and unit come
    // from the shipped rules.
    loadShippedDuel();
    const types = listHandCardTypes();
    expect(types[0]).toEqual(['attack', 'attack（攻击）']);
    expect(types.map(([type]) => type)).toEqual(expect.arrayContaining(['summon', 'maintenance', 'unit']));
  });
});

describe('a designed card on the form', () => {
  // Attack, block, a tag and a domain load together, so a save that drops or doubles one of them
  // shows up in the comparisons below.
  const PUNCH = {
    tags: ['夜班'],
    text: { summary: '出拳，同时格挡。' },
    power: { attack: 30, defense: 12 },
    effects: [soundEffect('adjust_resource', { resource: 'domainLoad', amount: 3 })],
  };
  // Passes the original card as the third argument, so the reader can keep what the form has no
  // field for. Changes go over the fields the card itself produced, not over blank ones.
  const save = (card: JsonRecord, changes: Partial<HandCardFields> = {}) => {
    const form = toHandCardForm(card);
    const fields = { ...form.fields, ...changes };
    return accepted(readCustomDuelHandForm({ ...form, fields }, String(card.id), card));
  };
  // Runs a card through build, so that a saved card is compared in the shape a character holds it
  // in.
  const own = (card: JsonRecord): JsonRecord => build({ customHandCards: [card] }).customHandCards[0] ?? {};

  it.each(['attack', 'support', 'defense', 'domain'])('is the same when saved untouched: %s', (cardType) => {
    const card = own(designedCard({ ...PUNCH, cardType }));
    expect(own(save(card))).toEqual(card);
    // Renaming and renaming back must leave no trace, which fails if a text derived from the name
    // is stored as though someone had written it.
    expect(own(save(save(card, { name: '新名' }), { name: String(card.name) }))).toEqual(card);
  });

  // The profile follows the edited type and damage, not the values the card began with. An attack
  // stays melee at damage 0 but can no longer be evaded; a support card is a technique_projectile
  // at damage 40 or 30, and has no profile at 0.
  it.each<[cardType: string, attack: number, Partial<HandCardFields>, profile: string, canBeEvaded: boolean]>(
    [
      ['attack', 30, { damage: '40' }, 'melee', true],
      ['attack', 0, { damage: '40' }, 'melee', true],
      ['attack', 30, { damage: '0' }, 'melee', false],
      ['support', 0, { damage: '40' }, 'technique_projectile', true],
      ['attack', 30, { type: 'support' }, 'technique_projectile', true],
      ['attack', 30, { type: 'support', damage: '0' }, 'none', false],
    ],
  )(
    'hits by its type and its damage: %s of %d with %j',
    (cardType, attack, changes, profile, evasionAllowed) => {
      const card = own(designedCard({ ...PUNCH, cardType, power: { attack, defense: 12 } }));
      const edited = own(save(card, changes));
      expect(edited.accuracy).toMatchObject({ profile, evasionAllowed });
      // A second save has to be a fixed point: whatever the first one derived must not be derived
      // differently from its own result.
      expect(own(save(edited))).toEqual(edited);
    },
  );

  it('shows the tag by which its block counts, and nothing brings that back once it is off', () => {
    const card = own(designedCard(PUNCH));
    expect(toHandCardForm(card).fields.tags).toBe('防御、夜班');
    // The card still blocks for 12 after this edit, so the tag could be derived again; the
    // author's removal has to win, on this save and on the next.
    const edited = own(save(card, { tags: '夜班' }));
    expect(edited.tags).toEqual(listOf(card.tags).filter((tag) => tag !== '防御'));
    expect(own(save(edited))).toEqual(edited);
  });
});

describe('the form of an effect', () => {
  const counted = { source: 'counter', namespace: 'custom', counterId: 'a', operator: '>', threshold: 1 };
  const late = { source: 'round', operator: '>=', threshold: 3 };
  // Both conditions are needed here, because a form that kept just one, or changed their order,
  // would fail the untouched save below.
  const steadied = normalizeAtomicEffect({
    id: 'steady',
    tool: 'adjust_resource',
    trigger: 'on-hit',
    when: [late, counted],
    params: { resource: 'stability', amount: 0.07, basis: 'flat', ratio: 0 },
  });

  it('shows stability in percent, and loses nothing of an entry that is saved untouched', () => {
    // 0.07 times 100 is 7.000000000000001 in floating point, so the shown '7' also demands
    // rounding.
    const fields = toEffectFields(steadied);
    expect(fields.params.amount).toBe('7');
    // The earlier effect is the third argument, and its id must survive although 'new' is offered
    // as an id.
    expect(accepted(readCustomDuelAtomicEffectForm(fields, 'new', steadied))).toEqual(steadied);
  });

  const gain = (counterId: string, label: string, others = {}) =>
    normalizeAtomicEffect({
      tool: 'adjust_counter',
      params: { namespace: 'custom', counterId, label, amount: 1, ...others },
    });

  it('leaves an older effect with its partner, and gives it no cap', () => {
    const older = gain('剑意', '剑意');
    // The older counter uses its label as its id. Giving it a freshly derived id on save would
    // part it from the cards that spend the same counter, so id and parameters must stay as they
    // are.
    const saved = readCustomDuelAtomicEffectForm(toEffectFields(older), 'new', older, [older]);
    expect(accepted(saved)).toEqual(older);
  });

  it('lets new cards meet what older ones have under another id', () => {
    const known = [gain('counter_2', '雷印2'), gain('剑意', '剑意')];
    const { graph } = normalizeChineseEffectText('消耗1层雷印2。剑意达到3层时，伤害翻倍。', { known });
    // The lookbehind pulls out each counterId in the order of the nodes. The label 雷印2 has to
    // resolve to the known id counter_2, while 剑意 keeps the id that equals its label.
    expect(JSON.stringify(graph.nodes).match(/(?<="counterId":")[^"]+/g)).toEqual(['counter_2', '剑意']);
    const line = '伤害后｜己方｜增加计数〔计数器ID=雷印2〕\n伤害后｜己方｜增加计数〔计数器ID=剑意〕';
    expect(accepted(compileEffectLines(line, known)).map(({ params }) => params.counterId)).toEqual([
      'counter_2',
      '剑意',
    ]);
  });

  const THEIRS = '使敌方获得1层霜。';
  const MINE = '获得1层霜。';
  const WEAKENS = '每层霜使敌方命中率降低5%。';
  const STRENGTHENS = '每层霜使伤害提高10%。';
  // The weakening sentence needs layers on the enemy, the strengthening one needs them on oneself.
  // With no source at all both are accepted, otherwise just those whose side has layers. Layers
  // laid by the card itself outrank the rest: in the last row the others lay frost on the enemy,
  // yet only the strengthening sentence is understood.
  it.each([
    ['nobody yet', '', '', [WEAKENS, STRENGTHENS]],
    ['the other cards', THEIRS, '', [WEAKENS]],
    ['the other cards, on both sides', THEIRS + MINE, '', [WEAKENS, STRENGTHENS]],
    ['this card, whatever the others do', THEIRS, MINE, [STRENGTHENS]],
  ])('knows who has the layers from %s', (_, others, own, understood) => {
    const say = (text: string) => compileUnderstoodEffects(normalizeChineseEffectText(text));
    const laid = say(own);
    const built = laid.map((effect) => ({ ...effect, id: 'custom_effect_1' }));
    // Own effects go in twice, as part of what is known and separately as own, so that the
    // normalizer can tell this card from the others. The last check passes effects whose sentence
    // is no longer in the text, and the answer then follows the other cards alone: false wherever
    // they lay layers just on the enemy.
    const isUnderstood = (text: string, effects: AtomicEffect[]) =>
      !normalizeChineseEffectText(text, { known: [...say(others), ...effects], own: effects }).aiRequired;
    const sentences = [WEAKENS, STRENGTHENS];
    expect(sentences.filter((text) => isUnderstood(own + text, []))).toEqual(understood);
    expect(sentences.filter((text) => isUnderstood(text, built))).toEqual(understood);
    // What its words gave before is gone.
    expect(isUnderstood(STRENGTHENS, say(THEIRS))).toBe(others !== THEIRS);
  });

  it('takes a counter line without a namespace, also as the page shows it', () => {
    // The line says to reduce by 2, so the sign comes from the tool's wording and the stored
    // amount is -2.
    const [effect] = accepted(compileEffectLines('回合结束｜己方｜减少计数〔计数器ID=charge；变化量=2〕'));
    expect(effect).toMatchObject({ params: { counterId: 'charge', amount: -2 } });
    // Leaves just counterId in the parameters, so the preview works from what normalizing fills
    // in, and its text must still compile.
    const shown = previewEffectChain(
      [normalizeAtomicEffect({ ...effect, params: { counterId: 'charge' } })],
      [],
    );
    expect(compileEffectLines(shown)).toMatchObject({ ok: true });
    expect(accepted(read({}, effect ? [effect] : []))).toMatchObject({ effectTools: [effect] });
  });

  it('brings numbers within their bounds, and refuses what is none', () => {
    // Borrows the remaining fields from another effect and replaces tool and parameters, so the
    // amount is the one parameter typed in.
    const timer = (amount: string) =>
      readCustomDuelAtomicEffectForm(
        { ...toEffectFields(steadied), tool: 'advance_timer', params: { amount } },
        'a',
      );
    // An empty amount becomes 1 and 99 is cut to 20. By contrast 1e999 overflows to Infinity,
    // which is refused and not cut to the upper bound.
    expect(['', '99'].map((amount) => accepted(timer(amount)).params.amount)).toEqual([1, 20]);
    expect(timer('1e999')).toMatchObject({ issue: { message: '推进回合必须是有效数字。' } });
  });
});

describe('a text that the local rules leave open', () => {
  const [known, unknown] = ['获得1层火。', '下雨。'];

  // Each limit is tested at its edge: 400 characters, six sentences and half of them unknown still
  // stay with the small reader, while 401, seven, or three of five go to the whole-text one. The
  // padding has no full stop, so it lengthens the first sentence without adding another. A lone
  // unknown sentence is wholly open and still stays small.
  it.each([
    ['one unknown sentence', unknown, false],
    ['400 characters, half of six unknown', (unknown + known).repeat(3).padStart(400, '雨'), false],
    ['401 characters', unknown.padStart(401, '雨'), true],
    ['seven sentences', known.repeat(6) + unknown, true],
    ['three of five unknown', known.repeat(2) + unknown.repeat(3), true],
  ])('goes to the fitting reader: %s', (_, text, isWhole) => {
    expect(
      shouldUseOcSemanticInterpreter(text, buildOcSourceDocument(text), normalizeChineseEffectText(text)),
    ).toBe(isWhole);
  });
});

it.each([
  ['使敌方获得眩晕，持续2回合。', '只挂上名称，不改变任何数值'],
  ['获得狂暴，持续1回合，造成伤害提高30%。', /^打出之后才挂上/],
  ['本回合敌方伤害降低40%。', /^敌方若已先出手/],
  ['下回合伤害提高50%。', /^还没生效时再次打出/],
  ['敌方获得2层流血。', '敌方身上的层数只是显示，不会改变对战'],
  ['解除自己的灼烧。', '只能解除手札写出的状态，还没有手札写到它'],
  ['消耗2层剑意。', '还没有手札增加它要用的计数'],
  ['每层剑意使伤害提高10%。', '还没有手札增加它要用的计数'],
  ['敌方有灼烧时，伤害提高50%。', '还没有手札挂上它要求的状态'],
])('warns of an effect that may not do what its author expects: %s', (sentence, doubt) => {
  const say = (text: string) => compileUnderstoodEffects(normalizeChineseEffectText(text));
  const [effect] = say(sentence);
  // The judged effect is itself in the list, as it would be among a character's effects, and must
  // not count as its own supplier.
  const doubts = (others: string) => effect && listEffectDoubts(effect, [effect, ...say(others)]);
  expect(doubts('')).toEqual([expect.stringMatching(doubt)]);
  // Doubts about a missing supplier have to vanish once another card lays the counter or the
  // status; the others lie in the effect itself and are not tried again.
  if (/还没有/.test(String(doubt)))
    expect(doubts('获得1层剑意。使敌方获得灼烧，持续2回合，受到伤害提高20%。')).toEqual([]);
});

// A counter of the right name is not enough, it must lie on the side that the sentence reads.
// Spending 3 marks of one's own is not helped by a card that lays marks on the opponent.
it.each([
  ['消耗3层印记。', '命中后给对手叠1层印记。', '还没有手札给自己增加它要用的计数'],
  ['印记达到3层时，伤害翻倍。', '命中后给对手叠1层印记。', '还没有手札给自己增加它要用的计数'],
  ['每层印记使敌方命中率降低5%。', '获得1层印记。', '还没有手札给敌方增加它要用的计数'],
  ['给对手叠1层印记。', '每层印记使自己闪避提高10%。', '敌方身上的层数只是显示，不会改变对战'],
])('warns of layers that lie on the other side: %s %s', (sentence, other, doubt) => {
  // The first effect of the first sentence is judged; what remains, from both sentences, is its
  // surroundings.
  const [effect, ...others] = [sentence, other].flatMap((text) =>
    compileUnderstoodEffects(normalizeChineseEffectText(text)),
  );
  expect(effect && listEffectDoubts(effect, [effect, ...others])).toEqual([doubt]);
});

it('warns of two statuses of one name, of which the later would wipe out the figures of the first', () => {
  const say = (text: string) => compileUnderstoodEffects(normalizeChineseEffectText(text));
  const [burn] = say('使敌方获得灼烧，持续2回合，受到伤害提高20%。');
  // The same name with other figures raises the doubt. The same 20% for 4 rounds instead of 2
  // raises none, so a different duration alone does not count as a conflict.
  const doubts = (other: string) => burn && listEffectDoubts(burn, [burn, ...say(other)]);
  expect(doubts('使敌方灼烧，每回合失去5点体力，持续3回合。')).toEqual([expect.stringContaining('盖过')]);
  expect(doubts('使敌方获得灼烧，持续4回合，受到伤害提高20%。')).toEqual([]);
});

it('shows the sentence of its writer, and names itself anew only when there is none', () => {
  // The first save happens under the name 试招. If the sentence generated from it came back as
  // written text, the empty case would keep the old name after the change.
  const rename = (effectText: string) => {
    const { fields, effects } = toHandCardForm(accepted(read({ effectText })));
    return accepted(read({ ...fields, name: '新名' }, effects)).effectSummary;
  };
  expect(['恢复10点体力。', ''].map(rename)).toEqual(['恢复10点体力。', '新名：自定义特殊手札。']);
});
