// An action as a card of a hand: how it is offered, how it looks, and to which hand it belongs.

import { beforeEach, describe, expect, test } from 'vitest';
import { calculateDuelCardFinalPreview } from '../../../../game/duel/cards/numbers/final-numbers.ts';
import { resolveDuelDomainProfileActivations } from '../../../../game/duel/domain-opening/activation.ts';
import { getDuelDomainProfileForCharacter } from '../../../../game/duel/domains/profiles.ts';
import { toHandCandidate } from '../../../../game/duel/hand/cards/candidate.ts';
import {
  inferFallbackCardType,
  isSupplementalNonTechniqueHandCandidate,
  isTechniquePriorityHandCandidate,
} from '../../../../game/duel/hand/cards/card-types.ts';
import {
  filterDomainCandidatesByPhase,
  isDomainHandCandidate,
} from '../../../../game/duel/hand/cards/domain-cards.ts';
import { hasMeaningfulDuelHandValues } from '../../../../game/duel/hand/cards/meaning.ts';
import { viewHandCard } from '../../../../game/duel/hand/cards/view-model.ts';
import { withZeroCeCostOverride } from '../../../../game/duel/hand/cards/zero-ce.ts';
import {
  filterInactiveRuleSubphaseCards,
  filterStrictRuleSubphaseHandCandidates,
} from '../../../../game/duel/sub-phases/held-cards.ts';
import { createDuelJackpotSubPhase } from '../../../../game/duel/sub-phases/jackpot.ts';
import { createDuelTrialSubPhase } from '../../../../game/duel/sub-phases/trial-opening.ts';
import type { DuelResource, HeldCard } from '../../../../game/duel/types.ts';
import { idsOf, newBattle, newFighter, newResource } from '../battle.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { cardsOf, dealt, pickOf } from './cards-at-hand.ts';

// Follows one action from the gate's verdict to the card a player sees. The first group wraps
// actions with toHandCandidate and checks the offer, the waived price, the test for being worth
// dealing, and the view. The second sorts such cards into the domain hand, techniques and fillers.
// The third runs plain held cards through the phase filters before and after a domain opens,
// changing the battle between calls. The load runs before every test and every table row, while
// the tables themselves are built earlier, when the tests are collected.
beforeEach(loadShippedDuel);

const OPEN = { available: true, reason: '', costCe: 12 };

describe('an offer', () => {
  test('it says what the gate said, unless the card is picked already', () => {
    const battle = newBattle();
    const action: HeldCard = { id: 'fist', apCost: 3, ceCost: 20 };
    // The gate's price wins: 12 is offered although the action itself says 20. An empty reason on
    // a refused card becomes a general text, and so do the missing risk and effects. The action
    // points show 3 needed against 2 left, so exhausted is true, yet gating stays false: the
    // shortage is only reported and is not what blocks the card.
    expect(toHandCandidate(action, { ...OPEN, available: false }, battle, 'left')).toMatchObject({
      ceCost: 12,
      unavailableReason: '不可用',
      selectionStatus: 'blocked',
      riskLabel: '风险未知',
      effectText: '调整本回合咒力节奏',
      legacyAp: { cost: 3, current: 2, gating: false, exhausted: true },
    });
    // The pick is matched by the action's id, which pickOf copies. The gate still says available
    // here, so the refusal comes from the pick alone.
    battle.selectedHandActions.left = [pickOf(action)];
    expect(toHandCandidate(action, OPEN, battle, 'left')).toMatchObject({
      available: false,
      unavailableReason: '已选择',
      selectionStatus: 'selected',
    });
    // Picks are kept for each side, so the left side's pick leaves the same action open to the
    // right.
    expect(toHandCandidate(action, OPEN, battle, 'right').selectionStatus).toBe('available');
  });

  // A scale of 1 changes nothing and yields no effect text, so the first row falls back to its
  // description. With no effects and no description the general text is used. Several effects are
  // joined with a slash, and exclusive selection adds its own part. Tags are filtered and
  // extended: 体术 is dropped, while a risk or a domain role is added.
  test.each<[HeldCard, string, string[]]>([
    [{ id: 'a', tags: ['体术'], effects: { outgoingScale: 1 }, description: '一拳' }, '一拳', []],
    [
      { id: 'a', type: 'activity_tactic', tags: ['闪避'], risk: 'low' },
      '调整本回合咒力节奏',
      ['闪避', 'low'],
    ],
    [
      {
        id: 'domain_expand',
        effects: { activateDomain: true, domainLoadDelta: 4 },
        exclusiveHandSelection: true,
      },
      '领域负荷变化 / 展开领域 / 单独使用',
      ['领域'],
    ],
    [
      { id: 'defend', domainSpecific: true, domainRole: 'defense', effects: { evasionBonus: 0.1 } },
      '闪避调整',
      ['defense'],
    ],
  ])('%j reads "%s"', (action, effectText, tags) =>
    expect(dealt(action)).toMatchObject({ effectText, tags }),
  );

  // Built inside the test rather than in the table, so that the fighter is made after the load in
  // beforeEach.
  const zeroCe = () => newResource('left', { characterCardProfile: newFighter('left', { isZeroCe: true }) });
  // The waiver needs the right fighter and the right card together: a fighter without cursed
  // energy still gets no free blast. The arsenal's mark is enough by itself, even for a sorcerer.
  test.each<[string, HeldCard, () => DuelResource, boolean]>([
    ['a tool without cursed energy', { id: 'cursed_tool_combo' }, zeroCe, true],
    ['the same tool of a sorcerer', { id: 'cursed_tool_combo' }, () => newResource('left'), false],
    ['a blast without cursed energy', { id: 'blast' }, zeroCe, false],
    ["the arsenal's card", { id: 'blast', ysmeerArsenalFreeUse: true }, () => newResource('left'), true],
  ])('the price of %s', (_, action, actor, isFree) => {
    // The price stands in two places, ceCost and cost.minCe. A waiver has to clear both, or the
    // card would look free and still demand 9; the action point cost of 1 stays.
    const priced = { ...action, ceCost: 9, cost: { ap: 1, minCe: 9 } };
    const free = { ceCost: 0, costCe: 0, zeroCeCostOverride: true, cost: { ap: 1, minCe: 0 } };
    expect(withZeroCeCostOverride(priced, actor())).toMatchObject(isFree ? free : priced);
  });

  // Neutral values count as nothing: a scale of 1, a delta of 0, an empty map. One value that is
  // not neutral is enough to make the card worth dealing.
  test.each<[Partial<HeldCard>, boolean]>([
    [{ effects: { outgoingScale: 1, stabilityDelta: 0, weightDeltas: {} } }, false],
    [{ effects: { weightDeltas: { guard: 2 } } }, true],
    [{ effects: { selfStatuses: [{ id: 'calm' }] } }, true],
    [{ costCe: 5 }, true],
    [{ damage: 1 }, true],
    [{ baseHealing: 1 }, true],
  ])('%j is worth dealing: %s', (fields, isWorth) =>
    expect(hasMeaningfulDuelHandValues(dealt({ id: 'a', ...fields }))).toBe(isWorth),
  );

  test("the view shows the card's face with the price and the state of this moment", () => {
    const battle = shippedBattle('tahlix_brenvoch_velin', 'burrask_velin');
    const action: HeldCard = { id: 'defensive_frame', label: 'plain', mechanicIds: ['guard'] };
    const held = dealt(action, { cardInstanceId: 'c7' });
    // The held card was dealt at price 0 and free to play, while this offer says 12 and already
    // selected. The view must therefore take price and availability from the offer, and the
    // instance id c7 from the held card, since only that one has it. Being selected also decides
    // the message, although the card is unavailable as well.
    const offer = { ...toHandCandidate(action, OPEN, newBattle(), 'left'), selected: true, available: false };
    const { p1 } = battle.resourceState;
    const view = viewHandCard(held, offer, p1, calculateDuelCardFinalPreview(held, p1));
    expect(view).toMatchObject({
      id: 'defensive_frame',
      cardInstanceId: 'c7',
      cardTypeLabel: '防御',
      ceCost: 12,
      available: false,
      availabilityMessage: '已选择，本回合将执行',
      characterCardProfile: { characterId: 'tahlix_brenvoch_velin' },
      debug: { actionId: 'defensive_frame', cardType: 'defense', mechanicIds: ['guard'] },
    });
    // The label on the action is not what is shown; the face supplies its own.
    expect(view.label).not.toBe('plain');
    expect(view.resolvedEffectLines).toContain('消耗：咒力 12。');
  });
});

describe('classes', () => {
  // Exceptions beat the general marks. A domain-specific card lies in the domain hand, but defend
  // does not, and the arsenal's mark keeps even domain_expand out. The domain context counts only
  // while the normal one is not listed beside it, and the 简易领域 tag alone is not enough.
  test.each<[HeldCard, boolean]>([
    [{ id: 'x', cardId: 'card_domain_expand' }, true],
    [{ id: 'x', domainHand: true }, true],
    [{ id: 'x', domainSpecific: true }, true],
    [{ id: 'defend', domainSpecific: true }, false],
    [{ id: 'domain_expand', ysmeerArsenalFreeUse: true }, false],
    [{ id: 'simple_domain_guard', techniqueFeatureHand: true, normalHandOnly: true }, false],
    [{ id: 'x', cardType: 'domain', contexts: ['domain'] }, true],
    [{ id: 'x', cardType: 'domain', contexts: ['domain', 'normal'] }, false],
    [{ id: 'x', tags: ['简易领域'] }, false],
    [{ id: 'domain_clash_again', tags: ['领域对抗'] }, true],
  ])('%j lies in the domain hand: %s', (action, lies) =>
    expect(isDomainHandCandidate(dealt(action))).toBe(lies),
  );

  // The flags decide what a technique is, not the name: 十划咒法 without a flag is no technique. A
  // flag also beats a filler's name, so the first row is not a filler. Without flags, a filler is
  // recognised by its description or by its id.
  test.each<[HeldCard, boolean, boolean]>([
    [{ id: 'x', techniqueFeatureHand: true, name: '简易领域' }, true, false],
    [{ id: 'x', specialHandCard: true, name: '十划咒法' }, true, false],
    [{ id: 'x', name: '十划咒法' }, false, false],
    [{ id: 'x', description: 'Simple Domain' }, false, true],
    [{ id: 'hollow_wicker_basket_guard' }, false, true],
  ])('%j: technique %s, filler %s', (action, isTechnique, isFiller) => {
    expect(isTechniquePriorityHandCandidate(dealt(action))).toBe(isTechnique);
    expect(isSupplementalNonTechniqueHandCandidate(dealt(action))).toBe(isFiller);
  });

  test("a domain's unknown move is taken for one of a trial", () => {
    // The id speaks of a jackpot, but no domainClass is given, and the fallback still answers
    // rule_trial.
    expect(inferFallbackCardType({ id: 'advance_jackpot_cycle', domainSpecific: true })).toBe('rule_trial');
  });
});

describe('phases', () => {
  test('the domain hand follows the two domains', () => {
    const battle = shippedBattle('ketrow_ambrel_corlandis', 'tahlix_brenvoch_velin');
    const { p1, p2 } = battle.resourceState;
    const domain = domainOf(p1);
    // A domain's own cards are known by profile id or by domain name. Another profile's card and
    // one that names no domain stay out in all three states below. So does shikigami_surge,
    // although it carries the right profile id.
    const cards: HeldCard[] = [
      ...cardsOf('domain_expand', 'simple_domain_guard', 'domain_clash', 'domain_release'),
      { id: 'own', domainSpecific: true, domainProfileId: domain.id },
      { id: 'own_by_name', domainSpecific: true, domainName: domain.domainName },
      { id: 'foreign', domainSpecific: true, domainProfileId: 'another' },
      { id: 'nameless', domainSpecific: true },
      { id: 'shikigami_surge', domainSpecific: true, domainProfileId: domain.id },
    ];
    // A function, because the same cards are filtered again after each change to the domains.
    const held = () => idsOf(filterDomainCandidatesByPhase(cards, p1, p2, battle));
    expect(held()).toEqual(['domain_expand', 'simple_domain_guard']);

    p1.domain.active = true;
    // Beyond the active flag, the opening is also passed to the activation step as an action that
    // was played. After both, expanding and the simple guard give way to the release and the
    // domain's own cards.
    const action = { id: 'domain_expand', effects: { activateDomain: true } };
    resolveDuelDomainProfileActivations(battle, [{ action, actor: p1, opponent: p2 }]);
    expect(held()).toEqual(['domain_release', 'own', 'own_by_name']);
    p2.domain.active = true;
    // With both domains open the guard returns and the clash appears, while expanding stays out.
    expect(held()).toEqual(['simple_domain_guard', 'domain_clash', 'domain_release', 'own', 'own_by_name']);
  });

  // The first two are ordinary moves with telling words. A trial mentioned in a description does
  // not bind fist to a trial, but the label of odds is enough to hold it back while no such phase
  // runs.
  const moves: HeldCard[] = [
    { id: 'fist', description: '像一场审判' },
    { id: 'odds', label: '稳定概率' },
    { id: 'press_charge', domainSpecific: true, domainClass: 'rule_trial' },
    { id: 'defend', domainSpecific: true, domainClass: 'rule_trial' },
    { id: 'risk_spin', domainSpecific: true, domainClass: 'jackpot_rule' },
  ];

  // A trial binds both sides: the owner gets the charge, the other one the defence. A jackpot
  // binds only its owner, so the other side keeps fist.
  test.each([
    ['bralvent_oskerrin_frostrend', createDuelTrialSubPhase, ['press_charge'], ['defend']],
    ['dromvell_ystrane_jackpot', createDuelJackpotSubPhase, ['risk_spin'], ['fist']],
  ])('the domain of %s leaves each side its own moves', (owner, open, ofOwner, ofOther) => {
    const battle = shippedBattle(owner, 'tahlix_brenvoch_velin');
    const { p1, p2 } = battle.resourceState;
    // The filters are chained, the second seeing only what the first let through. It is called for
    // the owner before and after the opening, so the change comes from the phase and not from the
    // list.
    const held = (actor: DuelResource) =>
      idsOf(
        filterStrictRuleSubphaseHandCandidates(
          filterInactiveRuleSubphaseCards(moves, actor, battle),
          actor,
          battle,
        ),
      );
    expect(held(p1)).toEqual(['fist']);
    open(domainOf(p1), p1, p2, battle);
    expect([held(p1), held(p2)]).toEqual([ofOwner, ofOther]);
  });
});

function domainOf({ characterCardProfile }: DuelResource) {
  const domain = getDuelDomainProfileForCharacter(characterCardProfile);
  // Stops with the fighter's id, so that a wrong choice of fighter shows here and not as an
  // undefined domain further on. It also lets callers use the result without a check.
  if (!domain) throw new Error(`${characterCardProfile.id} has no domain`);
  return domain;
}
