// Who may hold a card, and how readily it is dealt to him.
import { beforeEach, describe, expect, test } from 'vitest';
import { getDuelDomainProfileForCharacter } from '../../../../game/duel/domains/profiles.ts';
import { buildDuelCharacterCardProfile } from '../../../../game/duel/fighters/card-profile.ts';
import {
  explainDuelCardIneligibility,
  filterDuelHandCandidatesByCharacter,
  getDuelCardEligibilityDecision,
} from '../../../../game/duel/hand/rights/eligibility.ts';
import {
  getDomainHandSpecialtyBonus,
  getDuelTechniqueHandWeightScale,
  getInjectionHandPriorityScore,
  rankDuelHandCandidatesByCharacter,
} from '../../../../game/duel/hand/rights/ranking.ts';
import { getBattleDirectCardSettlement } from '../../../../game/duel/hand/rights/settlement-preview.ts';
import { computeDuelCharacterCardWeight } from '../../../../game/duel/hand/rights/weights.ts';
import { asRetainedCard } from '../../../../game/duel/hand/state/hand.ts';
import { buildDirectBattleCardActions } from '../../../../game/duel/pool/direct-cards.ts';
import { createDuelTrialSubPhase } from '../../../../game/duel/sub-phases/trial-opening.ts';
import type { CharacterCardProfile, DuelStatusEffect, HeldCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { idsOf, newBattle, newResource } from '../battle.ts';
import { fighter, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { cardsOf, dealt } from './cards-at-hand.ts';

beforeEach(loadShippedDuel);

/**
 * The changes replace whole fields of a profile built from a bare fighter, so each test states
 * just what matters to it.
 */
const profileWith = (changes: Partial<CharacterCardProfile> = {}): CharacterCardProfile => ({
  ...buildDuelCharacterCardProfile(newResource('left')),
  ...changes,
});
/**
 * The id 'card' is the default that the denying and forcing archetypes refer to. An empty reason
 * means that the card is allowed.
 */
const refusalOf = (fields: Partial<HeldCard>, changes?: Partial<CharacterCardProfile>) =>
  getDuelCardEligibilityDecision(dealt({ id: 'card', ...fields }), profileWith(changes)).reason;

describe('the checks', () => {
  // 'strict' refuses by tag and card type; the other two name the action id itself, one against it
  // and one for it.
  const archetypes = {
    strict: { denyTags: ['火'], denyCardTypes: ['summon'] },
    denying: { forceDenySourceActionIds: ['card'] },
    forcing: { forceAllowSourceActionIds: ['card'] },
  };
  // This hook runs after the outer one, so these three archetypes replace the loaded rules for the
  // whole group.
  beforeEach(() => {
    state.duelCharacterCardRules = { archetypes };
  });

  // The last column tells what overrules the refusal: a profile that owns the card's family, an
  // archetype that forces the card through, or neither.
  type Row = [
    string,
    Partial<HeldCard>,
    Partial<CharacterCardProfile>,
    liftedBy: 'owning' | 'forcing' | 'nothing',
  ];
  // A required trait list must be met in full, while a single forbidden trait is enough to refuse.
  // The tag ' Red ' binds despite its spaces and capital. An explicit denial is not lifted even by
  // the forcing archetype.
  test.each<Row>([
    [
      '零咒力之躯已从发牌池移除全部咒力与生得术式牌',
      { name: '术式' },
      { specialConstitutions: ['physical_heavenly_restriction'] },
      'nothing',
    ],
    [
      '简易领域与duv简易领域候选互斥显示',
      { tags: ['simple_domain_sword'] },
      { explicitSpecialHandTags: ['simple_domain'] },
      'forcing',
    ],
    ['不符合当前角色特性', {}, { archetypes: ['denying'] }, 'nothing'],
    ['特殊手札缺少 sourceTechniqueFamily，禁止隐式发放', { tags: ['特殊手札'] }, {}, 'owning'],
    ['sourceTechniqueFamily 未精确命中角色 techniqueFamilies', { specialHandTags: ['mine'] }, {}, 'owning'],
    ['需要对应专属术式原型', { tags: [' Red '] }, {}, 'owning'],
    ['需要指定角色专属术式', { exclusiveToCharacters: ['another'] }, {}, 'owning'],
    ['需要对应角色形态', { exclusiveToVariants: ['aged'] }, {}, 'owning'],
    ['需要对应角色原型', { exclusiveToArchetypes: ['other'] }, {}, 'owning'],
    ['当前角色原型禁止此卡', { forbiddenArchetypes: ['strict'] }, { archetypes: ['strict'] }, 'forcing'],
    ['当前角色不能使用该卡牌类型', { cardType: 'summon' }, { archetypes: ['strict'] }, 'owning'],
    ['标签不符合当前角色特性', { tags: ['火'] }, { archetypes: ['strict'] }, 'owning'],
    ['缺少必要角色特质', { requiredTraits: ['a', 'b'] }, { traits: ['a'] }, 'forcing'],
    ['角色特质与此卡冲突', { forbiddenTraits: ['a', 'b'] }, { traits: ['a'] }, 'forcing'],
    ['需要正常咒力流动', { requiresCe: true }, { hasCe: false }, 'owning'],
    ['需要生得术式', { requiresInnateTechnique: true }, { hasInnateTechnique: false }, 'owning'],
    ['需要领域能力', { requiresDomainAccess: true }, { hasDomainAccess: false }, 'owning'],
    ['需要咒具适性或咒具状态', { requiresCursedTool: true }, { usesCursedTools: false }, 'owning'],
    ['仅零咒力个体可用', { requiresZeroCe: true }, { isZeroCe: false }, 'owning'],
  ])('%s', (reason, fields, profile, liftedBy) => {
    // Each card gets the family 'mine', but only the owning profile lists it, so the two
    // judgements differ in nothing else.
    const card = { ...fields, sourceTechniqueFamily: 'mine' };
    const owning = { ...profile, techniqueFamilies: ['mine'] };
    // 'forcing' is added to the row's archetypes instead of replacing them, so that the obstacle
    // of the row stays in place.
    const forcing = { ...profile, archetypes: [...(profile.archetypes ?? []), 'forcing'] };
    expect(refusalOf(card, profile)).toBe(reason);
    expect(refusalOf(card, owning)).toBe(liftedBy === 'owning' ? '' : reason);
    expect(refusalOf(card, forcing)).toBe(liftedBy === 'forcing' ? '' : reason);
  });

  test('only a whole tag binds, and not the card that guards against it', () => {
    // The word contains 'red', which binds as a tag of its own; a search for parts of words would
    // refuse this card.
    expect(refusalOf({ tags: ['sacred'] })).toBe('');
    // The tag is allowed for the archetype that it belongs to. In the next line a plain profile
    // may hold the guard, although it carries the same tag.
    expect(refusalOf({ tags: ['斩击'] }, { archetypes: ['shrine'] })).toBe('');
    expect(refusalOf({ id: 'karvelt_counter_cursed_energy_guard', tags: ['斩击'] })).toBe('');
  });

  test('a card is special by what was written on it, never by the face that is made up for it', () => {
    // The critical risk and the tag are not enough to make this card special, whereas the rarity
    // written on the last card is.
    expect(
      refusalOf({ id: 'execution_sword', risk: 'critical', executionSword: true, tags: ['布拉文'] }),
    ).toBe('');
    expect(refusalOf({ id: 'shikigami_surge', domainSpecific: true })).toBe('');
    expect(refusalOf({ rarity: 'special' })).toMatch('特殊手札缺少');
  });

  test('the same action is judged anew when it comes by a fixed injection', () => {
    const profile = profileWith();
    // Id and profile are the same each time and only the source differs, so a verdict kept for the
    // action alone would give the wrong answer.
    const isAllowed = (handSource: string) =>
      getDuelCardEligibilityDecision(dealt({ id: 'card' }, { handSource }), profile).ok;
    // The third verdict is true again, so the refusal in the middle does not stick to the card
    // either.
    expect(['draw', 'fixed-injection', 'retained'].map(isAllowed)).toEqual([true, false, true]);
  });

  test("the arsenal's loan needs all its marks, and outlasts a refresh", () => {
    const loan: HeldCard = {
      id: 'lent',
      specialHandTags: ['shrine'],
      ysmeerArsenalFreeUse: true,
      handSource: 'ysmeer-arsenal-free-special',
      ysmeerArsenalSourcePendingId: 'draw_1',
      ysmeerArsenalExpiresAfterRound: 2,
      generatedBy: '伊斯蜜武库',
    };
    // The copy lacks nothing but the round of expiry. Without it the loan is not recognised, and
    // the 'shrine' tag counts against the card again.
    const { ysmeerArsenalExpiresAfterRound: _, ...endless } = loan;
    const profile = profileWith();
    // The middle card has gone through the form that a refresh gives to kept cards, and must still
    // be known as a loan.
    const cards = [loan, asRetainedCard(loan), endless];
    expect(cards.map((card) => getDuelCardEligibilityDecision(card, profile).ok)).toEqual([
      true,
      true,
      false,
    ]);
  });

  test('the battle keeps the first forty refusals of the last sifting; rules that are off refuse nothing', () => {
    const battle = newBattle();
    const { p2 } = battle.resourceState;
    // 45 refusals are five more than the battle stores, so the cap shows in the count below.
    const foreign = Array.from({ length: 45 }, (_, place) => ({ id: `card_${place}`, tags: ['copy'] }));
    expect(idsOf(filterDuelHandCandidatesByCharacter([...foreign, { id: 'fist' }], p2, battle))).toEqual([
      'fist',
    ]);
    expect(battle.characterCardFilterDebug?.right).toHaveLength(40);
    // Sifting an empty hand still writes the list, so refusals of an earlier sifting do not
    // linger.
    filterDuelHandCandidatesByCharacter([], p2, battle);
    expect(battle.characterCardFilterDebug).toEqual({ right: [] });

    state.duelCharacterCardRules = null;
    // toBe asks for the same array: with the rules off the input is handed back, not copied.
    expect(filterDuelHandCandidatesByCharacter(foreign, p2, battle)).toBe(foreign);
    expect(getDuelCardEligibilityDecision({ id: 'a', tags: ['copy'] }, profileWith())).toEqual({
      ok: true,
      reason: '',
    });
  });
});

// The owners are functions because this table is built before the beforeEach hook has loaded the
// fighters.
test.each([
  ['the judge', () => fighter('bralvent_oskerrin_frostrend'), 'tahlix_brenvoch_velin'],
  ['a stranger', () => fighter('fenstrow_caldrewe_velin'), 'gorvash_dalvreth_tresholt'],
])('in the court of %s both sides may play all that the trial deals them', (_, owner, accused) => {
  const battle = shippedBattle(owner(), accused);
  const { p1, p2 } = battle.resourceState;
  // The court is the judge's in both rows, so in the second it is held by a fighter who has no
  // such domain of his own.
  const court = getDuelDomainProfileForCharacter(fighter('bralvent_oskerrin_frostrend'));
  if (court) createDuelTrialSubPhase(court, p1, p2, battle);
  for (const actor of [p1, p2]) {
    // The cards are read after the trial has opened, and each is judged for the fighter whose hand
    // holds it.
    const reasons = battle.handState[actor.side].cards.map((card) =>
      explainDuelCardIneligibility(card, actor, battle),
    );
    // Comparing sets also demands at least one card on each side: an empty hand would give an
    // empty set and fail.
    expect(new Set(reasons)).toEqual(new Set(['']));
  }
});

describe('weights and ranks', () => {
  // The domain tag costs a fighter without cursed energy weight: 5 falls to 2.8. A card made for
  // his archetype rises from 3 to 5.5, and a negative weight ends at 0.05, not below zero.
  test.each<[Partial<HeldCard>, number]>([
    [{ tags: ['体术'] }, 5],
    [{ tags: ['体术', '领域'] }, 2.8],
    [{ weight: 3, exclusiveToArchetypes: ['zero_ce_heavenly_restriction'] }, 5.5],
    [{ weight: -4, tags: ['领域'] }, 0.05],
  ])('without cursed energy %j weighs %d', (fields, weight) => {
    const profile = profileWith({ archetypes: ['zero_ce_heavenly_restriction'] });
    expect(computeDuelCharacterCardWeight(dealt({ id: 'card', ...fields }), profile)).toBe(weight);
  });

  test('own techniques lead until a status dims them; fillers are capped; a preferred card beats a free one', () => {
    const battle = shippedBattle('fenstrow_caldrewe_velin', 'burrask_velin');
    const { p1 } = battle.resourceState;
    // The weights run against the expected order on purpose: the own technique has just 3, the
    // filler 500 and the foreign card 900.
    const cards = [
      ...cardsOf('first', 'second').map((card) => dealt(card)),
      dealt({ id: 'preferred' }, { available: false }),
      dealt({ id: 'filler', name: '简易领域', weight: 500 }),
      dealt({ id: 'heavy', weight: 90 }),
      dealt({ id: 'own', tags: ['ratio_technique'], weight: 3 }),
      dealt({ id: 'foreign', tags: ['斩击'], weight: 900 }),
    ];
    // The limit of 8 is more than the seven cards, so the foreign one is missing because it is
    // refused, not because the list was cut.
    const ranked = () => idsOf(rankDuelHandCandidatesByCharacter(cards, cardsOf('preferred'), p1, battle, 8));
    // 'preferred' comes before 'first' and 'second' although it is marked as unavailable, and
    // those two keep the order in which they were given.
    expect(ranked()).toEqual(['own', 'heavy', 'filler', 'preferred', 'first', 'second']);
    // Halving the technique is enough to put 'heavy' in front, but the own card still stays ahead
    // of the filler.
    p1.statusEffects = [{ id: 'dim', techniqueWeightScale: 0.5, rounds: 1 }];
    expect(ranked().slice(0, 3)).toEqual(['heavy', 'own', 'filler']);
    // The filler is recognised by its name and its score cut from 999 to 70; the plain card in the
    // next line keeps its 999.
    expect(getInjectionHandPriorityScore({ id: 'filler', name: '简易领域' }, 999)).toBe(70);
    expect(getInjectionHandPriorityScore({ id: 'fist' }, 999)).toBe(999);
  });

  // Scales multiply and are then bounded: 1.5 three times would be 3.375 and becomes 2, while 0.2
  // by 0.3 would be 0.06 and becomes 0.1. A status that starts in a later turn or has no rounds
  // left counts as 1.
  test.each<[Partial<DuelStatusEffect>[], number]>([
    [[1.5, 1.5, 1.5].map((techniqueWeightScale) => ({ techniqueWeightScale })), 2],
    [[0.2, 0.3].map((techniqueWeightScale) => ({ techniqueWeightScale })), 0.1],
    [[{ techniqueWeightScale: 0.5, triggerRound: 4 }], 0.5],
    [[{ techniqueWeightScale: 0.5, triggerRound: 5 }], 1],
    [[{ techniqueWeightScale: 0.5, rounds: 0 }], 1],
  ])('in turn 4 %j scale techniques by %d', (statuses, scale) => {
    const statusEffects = statuses.map((status) => ({ id: 'dim', rounds: 2, ...status }));
    // The battle counts finished rounds, so round 3 means that turn 4 is being played:
    // triggerRound 4 already acts and 5 does not.
    expect(getDuelTechniqueHandWeightScale({ statusEffects }, { round: 3 })).toBe(scale);
  });

  // The numbers stand for opening, releasing and the simple guard, in that order. An unknown
  // domain text gives a flat 1 for each, and the last fighter gains nothing.
  test.each([
    ['ketrow_ambrel_corlandis', undefined, [3, 2.1, 1]],
    ['ketrow_ambrel_corlandis', '领域展开，名称未知', [1, 1, 1]],
    ['fenstrow_caldrewe_velin', undefined, [0, 0, 0]],
  ])('the domain of %s (%s) adds %j', (id, text, bonuses) => {
    const profile = fighter(id);
    // A given text replaces the fighter's own domain profile; undefined keeps it.
    const actor = newResource('left', {
      characterCardProfile: { ...profile, domainProfile: text ?? profile.domainProfile },
    });
    const cards = cardsOf('domain_expand', 'domain_release', 'simple_domain_guard');
    expect(cards.map((card) => getDomainHandSpecialtyBonus(card, actor))).toEqual(bonuses);
  });

  test('the domain hand is shuffled by the dealing chance, which leaves the rolls alone', () => {
    const draws = [0, 0.9];
    // The ordinary rng fails the test as soon as it is called, which proves that shuffling does
    // not use up the rolls of the fight.
    const battle = newBattle({ dealRng: () => draws.shift() ?? 0, rng: () => expect.unreachable() });
    const options = { domainHand: true, randomize: 1.4 };
    const ranked = rankDuelHandCandidatesByCharacter(
      cardsOf('a', 'b'),
      [],
      battle.resourceState.p1,
      battle,
      3,
      options,
    );
    // Both cards are alike, so the draws alone decide: with 0 and 0.9 the given order is turned
    // round.
    expect(idsOf(ranked)).toEqual(['b', 'a']);
  });

  test('only a battle card has a settlement to look at', () => {
    const battle = shippedBattle('tahlix_brenvoch_velin', 'burrask_velin');
    const { p1, p2 } = battle.resourceState;
    const blow = buildDirectBattleCardActions(p1, battle).find(({ id }) => id === 'ce_burst_strike');
    // If the card were not found, undefined would reach the matcher and fail as well, so the
    // lookup needs no check of its own.
    expect(blow && getBattleDirectCardSettlement(dealt(blow), p1, p2)?.damage).toBeGreaterThan(0);
    // A damage value alone does not make a battle card: the answer is null, not a settlement of
    // zero.
    expect(getBattleDirectCardSettlement({ id: 'fist', damage: 9 }, p1, p2)).toBeNull();
  });
});
