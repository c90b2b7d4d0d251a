/*
 * Checks how the words, tags and ids on a duel card decide what kind of card it is, and how one
 * number is scaled on a running copy. The first group compares the joined texts and watches how
 * often wordTest really searches. The long table then feeds small card fragments to the
 * classifiers of both kinds modules through one shared assertion, setting matches next to near
 * misses. The last test follows a number through the card and its effect record.
 */
import { describe, expect, it, vi } from 'vitest';
import * as kinds from '../../../../game/duel/actions/kinds.ts';
import { scaleRuntimeActionEffectNumber } from '../../../../game/duel/actions/numbers.ts';
import * as summons from '../../../../game/duel/actions/summon-kinds.ts';
import {
  collectDuelActionIdentityText,
  collectDuelActionSearchText,
  getDuelActionIdentityText,
  wordTest,
} from '../../../../game/duel/actions/words.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { battleCard } from './cards.ts';

describe('the words of a card', () => {
  const card = { id: 'Cut', name: '解', description: 'Far', tags: ['Slash'], 特殊手札: ['shrine'] };

  it('are joined in three ways', () => {
    expect(collectDuelActionIdentityText(card)).toBe('cut 解 slash');
    // The search text adds the description, "far", which the identity text leaves out; the hand
    // tag "shrine" is in neither.
    expect(collectDuelActionSearchText(card)).toBe('cut 解 far slash');
    // Here the letter case and the gaps survive, so the runs of four and eight spaces are part of
    // the expected value.
    expect(getDuelActionIdentityText(card)).toBe(`Cut    解 Far${' '.repeat(8)}Slash shrine`);
  });

  it('are searched once for all copies, and anew for a copy with other words', () => {
    const search = vi.fn((text: string) => text.includes('fire'));
    const isFire = wordTest(collectDuelActionSearchText, search);
    // A changed number and a deep clone still carry the same words, so one search must answer for
    // all three: the memory goes by text, not by object identity.
    expect([card, { ...card, damage: 3 }, structuredClone(card)].map(isFire)).toEqual([false, false, false]);
    expect(search).toHaveBeenCalledTimes(1);
    // The label is searched as well, and "Fire" is found by a lowercase search because the text
    // arrives in lower case.
    expect([{ ...card, tags: ['fire'] }, card, { ...card, label: 'Fire' }].map(isFire)).toEqual([
      true,
      false,
      true,
    ]);
  });
});

const unit = { summonSpec: { unitCardId: 'unit' } };
const tests = { ...kinds, ...summons };
/**
 * Narrows the table to exports whose names start with "is", so a row that names anything else
 * fails the type check.
 */
type TestName = Extract<keyof typeof tests, `is${string}`>;

// Near misses show where a word counts: ten_shadows marks a special hand card from 特殊手札 but not
// from tags, and 潘柏 needs 极之番 beside it. Some words veto a match, as bralvent_trial_owner does for
// the tag 咒具.
it.each<[TestName, Partial<DuelAction>, boolean]>([
  ['isDirectBattleCard', battleCard(), true],
  ['isDirectBattleCard', { effect: {}, cost: {}, contexts: [] }, false],
  ['isDirectBattleCardDefinition', { effect: {}, cost: {}, contexts: [] }, true],
  ['isCommonDuelBattleCardDefinition', { matchTags: [' PUBLIC_BASELINE'] }, true],
  ['isCursedToolDuelAction', { matchTags: ['Curse-Tool'] }, true],
  ['isCursedToolDuelAction', { effect: { special: { kind: '咒具' } } }, true],
  ['isCursedToolDuelAction', { tags: ['cursed_tool_user'] }, false],
  ['isCursedToolDuelAction', { tags: ['咒具'], matchTags: ['bralvent_trial_owner'] }, false],
  ['isOphirantDuelAction', { description: '奥菲兰' }, false],
  ['isVondrecolDuelAction', { description: '冯德雷' }, true],
  ['isReverseCursedTechniqueAction', { name: '治疗' }, true],
  ['isReverseCursedTechniqueAction', { name: '咒灵再生', description: '反转术式' }, false],
  ['isReverseCursedTechniqueAction', { name: '咒灵再生', rctHealing: true }, true],
  [
    'isReverseCursedTechniqueAction',
    { name: '正能量外壳', effect: { special: { specialConstitutionEffect: 'curse_positive_energy_shell' } } },
    false,
  ],
  ['isReverseCursedTechniqueOutputAction', { tags: ['RCT_output'] }, true],
  ['isReverseCursedTechniqueOutputAction', { tags: ['rct_output'], cardType: 'summon' }, false],
  ['isReverseCursedTechniqueOutputAction', battleCard({}, { tags: ['rct_output'] }), false],
  ['isReverseCursedTechniqueOutputAction', battleCard({}, { effects: { rctOutputExternal: true } }), true],
  ['isTenShadowsSpecialHandAction', { 特殊手札: ['Ten_Shadows'] }, true],
  ['isTenShadowsSpecialHandAction', { tags: ['ten_shadows'] }, false],
  ['isTenShadowsSpecialHandAction', { cardId: 'card_unit_blimmerath' }, true],
  ['isTenShadowsUniqueShikigamiAction', { ...unit, tags: ['ten_shadows'] }, true],
  ['isTenShadowsUniqueShikigamiAction', { ...unit, tags: ['ten_shadows', 'rabbit'] }, false],
  ['isCurseSpiritManipulationUniqueSummonAction', { name: '奥洛佩' }, false],
  ['isBlimmerathTuningRitualAction', { name: '调幅仪式' }, false],
  ['isBlimmerathTuningRitualAction', { name: '调幅仪式', effectSummary: '召来布丽默拉' }, true],
  ['isMaximumPomberlyAction', { name: '潘柏' }, false],
  ['isMaximumPomberlyAction', { name: '潘柏', description: '极之番' }, true],
  [
    'isCalvenneYsmeerFullManifestationAction',
    { summonSpec: { unitCardId: 'calvenne_ysmeer_manifestation' } },
    true,
  ],
  ['isCalvenneYsmeerFullManifestationAction', { description: '奎隆伊斯蜜完全显现' }, false],
  ['isCalvenneTruePureLoveCannonAction', { name: '真纯爱大炮' }, true],
])('%s of %j is %s', (name, card, expected) => {
  // The row is spread last, so a row that brings its own id replaces x.
  expect(tests[name]({ id: 'x', ...card })).toBe(expected);
});

it('scales the number that holds, in both places, and leaves the shared effect alone', () => {
  const copy: DuelAction = { ...battleCard({ damage: 25, block: 0 }), damage: 99, block: 7 };
  scaleRuntimeActionEffectNumber(copy, 'damage', 1.1);
  scaleRuntimeActionEffectNumber(copy, 'block', 2);
  // The effect's 25 is scaled, not the card's 99: 25 × 1.1 = 27.5, rounded to 28 and written in
  // both places. A zero in the effect holds too, so the card's block stays at 7.
  expect(copy).toMatchObject({ damage: 28, block: 7, effect: { damage: 28, block: 0 } });
});
