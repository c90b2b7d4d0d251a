/*
 * Pins how the repair turns loosely written values, effects, cards and whole envelopes into the
 * present shape, and what it records on the way. The effect and card functions take the item's
 * index, used in ids and paths, and push their entries onto a list that the caller passes in; the
 * envelope function returns its entries in a report. Foreign members are carried along, so that
 * the later check in prepareAiDraft can judge them.
 */
import { expect, test } from 'vitest';
import { prepareAiDraft } from '../../../../game/authoring/drafts/prepare.ts';
import { repairAiCard } from '../../../../game/authoring/drafts/repair/card.ts';
import { repairAiEffectInvocation } from '../../../../game/authoring/drafts/repair/effect.ts';
import { repairAiDraftEnvelope } from '../../../../game/authoring/drafts/repair/envelope.ts';
import {
  normalizeAiGrade,
  parseAiNumericValue,
  rankFromAiValue,
} from '../../../../game/authoring/drafts/repair/values.ts';
import type { AiDraftRepairEntry } from '../../../../game/authoring/drafts/types.ts';
import { SCHEMA, soundDraft } from './sound-draft.ts';

test('numbers, ranks and grades are read as models write them', () => {
  // The first number counts, so 3-5 gives 3, and a comma between digits is skipped. The arrow
  // keeps map's index out of the options parameter.
  expect(['约30点', '3-5', '1,200', '-2.5', '很多', null].map((value) => parseAiNumericValue(value))).toEqual(
    [30, 3, 1200, -2.5, undefined, undefined],
  );
  // The permitted maximum decides what a percentage means: with 1 or 5 it becomes the fraction
  // 0.3, with 999 it stays 30.
  expect([1, 5, 999].map((max) => parseAiNumericValue('30 %', { max }))).toEqual([0.3, 0.3, 30]);
  // Text that is no known rank, such as A+ or a lower-case s, falls back to B, while numbers are
  // graded: 85 gives SS and 100% gives EX.
  expect([85, 'A+', 's', -5, 'EX-', '100%'].map((value) => rankFromAiValue(value))).toEqual([
    'SS',
    'B',
    'B',
    'E-',
    'EX-',
    'EX',
  ]);
  // A bare 4 is not taken as a grade, and constructor must not find an inherited member; both end
  // as the fallback grade2.
  expect(['Grade 4', 'GRADE4', 4, '准特级', 'support', 'constructor'].map(normalizeAiGrade)).toEqual([
    'grade4',
    'grade2',
    'grade2',
    'specialGradeLow',
    'support',
    'grade2',
  ]);
});

test('an effect is renamed, converted and filled in, and each change is written down', () => {
  const repairs: AiDraftRepairEntry[] = [];
  const written = {
    type: 'consume_counter',
    timing: 'before',
    target: 'enemy',
    amount: '2层',
    params: { hideWhenUnavailable: '是', foreign: 1 },
    condition: { source: 'round', operator: '小于', threshold: '第3回合' },
    durationRounds: 150,
  };
  // Index 1 makes the id end in 2; the lone condition becomes a list, and 150 rounds are cut to
  // 99.
  expect(repairAiEffectInvocation(written, 1, repairs)).toMatchObject({
    id: 'consume_counter-2',
    when: [{ source: 'round', operator: '<', threshold: 3 }],
    params: { namespace: 'custom', amount: 2, hideWhenUnavailable: true, foreign: 1, durationRounds: 99 },
  });
  // The order shows the steps: amount is first moved into params as text and then converted to 2,
  // so its path appears twice.
  expect(repairs).toStrictEqual([
    { path: 'effects.1.tool', reason: 'effect-tool-alias', after: 'consume_counter' },
    { path: 'effects.1.trigger', reason: 'normalized-trigger', before: 'before', after: 'post-damage' },
    { path: 'effects.1.target', reason: 'normalized-target', before: 'enemy', after: 'opponent' },
    { path: 'effects.1.params.amount', reason: 'moved-flat-param', after: '2层' },
    { path: 'effects.1.params.amount', reason: 'coerced-param', before: '2层', after: 2 },
    { path: 'effects.1.params.hideWhenUnavailable', reason: 'coerced-param', before: '是', after: true },
  ]);
  // Target words are matched with their case: enemy became opponent above, but Enemy falls back to
  // self.
  expect(
    repairAiEffectInvocation({ tool: 'add_status', phase: 'end', target: 'Enemy' }, 0, []),
  ).toMatchObject({ trigger: 'turn-end', target: 'self' });
  expect(repairAiEffectInvocation({ pipeline: 'win', timing: 'end' }, 0, [])).toEqual({
    tool: 'win',
    timing: 'end',
  });
});

test('a flat card takes the present shape; what is foreign stays for the check', () => {
  const flat = {
    label: '穿云',
    type: 'technique',
    cost: 90,
    apCost: 2,
    damage: 70,
    block: 5,
    damageType: '穿透',
    penetrationRatio: '30%',
    targetMode: '群体',
    scaleWith: { body: '50%', ce: 9 },
    description: '一箭',
    mood: 1,
  };
  // A bare cost of 90 is the ce price and leaves ap at 1 despite apCost; in the second card, whose
  // cost is a record, apCost counts. The scale factor 9 is cut to 1.2.
  expect(repairAiCard(flat, 2, [])).toEqual({
    schema: 'vesk.card.v3',
    id: 'ai-card-3',
    name: '穿云',
    family: 'custom-ai',
    locked: true,
    cardType: 'attack',
    cost: { ap: 1, ce: { mode: 'flat', value: 90 } },
    tags: [],
    text: { summary: '一箭' },
    power: { attack: 70, defense: 5 },
    damage: { scope: 'aoe', type: 'penetrate', penetrationRatio: 0.3 },
    scaleWith: { cePool: 1.2, ceControl: 0, physicalPower: 0.5, techniquePower: 0 },
    effects: [],
    risk: 'high',
    mood: 1,
  });
  expect(repairAiCard({ cost: {}, apCost: 2, attack: 85 }, 0, [])).toMatchObject({
    cost: { ap: 2 },
    risk: 'critical',
  });
});

test('a full summary makes room for the names that it leaves out', () => {
  const repairs: AiDraftRepairEntry[] = [];
  const card = repairAiCard(
    { text: '长'.repeat(360), effect: { tool: 'add_status', params: { label: '灼烧' } } },
    0,
    repairs,
  );
  // The 350 characters kept, a space and the nine of the added sentence make 360, so the summary
  // stays at the length it had.
  expect(card).toHaveProperty('text.summary', `${'长'.repeat(350)} 可执行效果：灼烧。`);
  expect(repairs.slice(-2).map(({ reason }) => reason)).toEqual([
    'synced-visible-effect-label',
    'normalized-card-shape',
  ]);
});

test("the form's own names become a suggestion", () => {
  const { envelope, report } = repairAiDraftEnvelope({
    analysis: 'goes with the missing schema',
    suggestion: {
      name: '灰羽',
      grade: '一级',
      stats: { body: 90 },
      techniques: { name: '烟术' },
      techniqueName: '火、冰，火',
      librarySelection: { techniques: ['冰', '雷'], tools: '刀' },
      domain: ' NONE ',
      specialHands: Array(7).fill(null),
    },
  });
  // Techniques are joined in order, first the form's own, then techniqueName, then the library,
  // and a repeated 火 or 冰 is dropped. Of seven hands six remain, though the report counts seven.
  expect(envelope).toEqual({
    schema: SCHEMA,
    suggestion: {
      displayName: '灰羽',
      visibleGrade: 'grade1',
      stage: 'custom',
      techniquePower: 'B',
      baseStats: { cursedEnergy: 'B', control: 'B', efficiency: 'B', body: 'SSS', martial: 'B', talent: 'B' },
      techniques: [{ name: '烟术' }, '火', '冰', '雷'],
      domain: null,
      loadout: ['刀'],
      innateTraits: [],
      resources: [],
      cards: Array(6).fill(null),
      summons: [],
      notes: '',
    },
    warnings: ['接收器完成 6 项可追踪格式修复，请在编辑器中复核。'],
  });
  expect(report.repairs.at(-1)?.after).toEqual({ migratedTo: 'suggestion.cards', count: 7 });
});

test('a sound draft needs no repair; of very many, eighty are listed', () => {
  expect(repairAiDraftEnvelope(soundDraft()).report).toMatchObject({ changed: false, repairs: [] });
  const cards = Array(6).fill({ effects: Array(7).fill({ tool: 'end_delegation' }) });
  const warnings = Array.from({ length: 32 }, (_, index) => `注意${index}`);
  const { envelope, report } = repairAiDraftEnvelope(soundDraft({ cards }, { warnings }));
  // The count covers all 90 repairs although 80 are listed, and a list that already has 32
  // warnings gets no notice added.
  expect([report.repairCount, report.repairs.length, envelope.warnings]).toEqual([90, 80, warnings]);
});

test('a list written where a text belongs keeps its entries', () => {
  // This parameter holds its ids as one text, so the list is joined with commas.
  const effect = { tool: 'set_combat_range', params: { clearStatusIds: ['burn', 'frost'] } };
  const reply = { notes: ['甲', '乙'], cards: [{ summary: ['获得净', '解除灼烧'], effect }] };
  expect(repairAiDraftEnvelope(reply).envelope.suggestion).toMatchObject({
    notes: '甲,乙',
    cards: [
      { text: { summary: '获得净,解除灼烧' }, effects: [{ params: { clearStatusIds: 'burn,frost' } }] },
    ],
  });
});

test('an effect that is only prose is refused, not dropped', () => {
  const card = { name: '烟', attack: 30 };
  expect(prepareAiDraft({ cards: [card] }).canSave).toBe(true);
  // The prose is moved into the effects list as it stands, so the check finds a text where an
  // object belongs and can name its place.
  expect(prepareAiDraft({ cards: [{ ...card, effect: '灼烧两回合' }] }).validation.errors).toContainEqual({
    path: 'suggestion.cards.0.effects.0',
    code: 'type',
    message: 'effect 必须是对象',
  });
});
