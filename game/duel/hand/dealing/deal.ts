// Which cards a fighter holds this turn. It is asked at every refresh of the page, and deals only the first time.
import { forgiveOverflow, putOwnCardsAside, removeHandCards, replaceHand } from '../../field/hands.ts';
import { buildDuelEffectiveCharacterCardProfile } from '../../fighters/card-profile.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { pickDuelActionChoices } from '../../pool/choices.ts';
import {
  getActiveJackpotSubPhaseForActor,
  getActiveTrialSubPhaseForActor,
} from '../../sub-phases/held-cards.ts';
import { dealTrialHand } from '../../sub-phases/trial-hands.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandCandidate, HandCard, TrialSubPhase } from '../../types.ts';
import { isDomainHandCandidate } from '../cards/domain-cards.ts';
import { type OpenPool, openActionPool } from '../cards/offers.ts';
import { filterDuelHandCandidatesByCharacter } from '../rights/eligibility.ts';
import { rankDuelHandCandidatesByCharacter } from '../rights/ranking.ts';
import { applyDuelCharacterCardWeights, type Weighted } from '../rights/weights.ts';
import { getPersistentHandState, isOnlineAuthoritativePrivateHandSide } from '../state/hand.ts';
import { consumeDomainScriptNoCard } from '../state/lock.ts';
import { currentHandRules, getChoiceCount } from '../state/rules.ts';
import { reconcilePersistentHandCards, updatePersistentDuelHand } from './draw.ts';
import { filterHandCards, type Seat } from './filters.ts';
import { markDealt } from './marks.ts';
import { showCards } from './show.ts';

/** `count` is how many cards the pool may recommend; the size of the hand is the rules' matter. */
export function pickDuelHandCandidates(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  count?: number,
): HandCard[] {
  const cards = dealHand({ actor, opponent, battle }, getChoiceCount(currentHandRules(), count));
  showCards(battle, actor.side, 'handCandidates', cards);
  return cards;
}

/** Every card that could come into the fighter's hand now, weighted, in the pool's order. Nothing is drawn. */
export function buildDuelHandCandidates(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): Weighted<HandCandidate>[] {
  if (consumeDomainScriptNoCard(actor, battle)) return [];
  const offers = offerNormalCards('list', openActionPool(actor, opponent, battle), {
    actor,
    opponent,
    battle,
  });
  return applyDuelCharacterCardWeights(
    filterDuelHandCandidatesByCharacter(offers, actor, battle),
    buildDuelEffectiveCharacterCardProfile(actor, battle),
  );
}

/** The first that has a claim to the hand fills it: the room, a trial, a lock, a jackpot, the draw. */
function dealHand(seat: Seat, choiceCount: number): HandCard[] {
  const { actor, opponent, battle } = seat;
  if (isOnlineAuthoritativePrivateHandSide(battle, actor.side)) return battle.handState[actor.side].cards;
  const trial = getActiveTrialSubPhaseForActor(actor, battle);
  if (trial) return getTrialHand(trial, seat);
  if (consumeDomainScriptNoCard(actor, battle)) return dropLockedHand(seat);

  const pool = openActionPool(actor, opponent, battle);
  const offers = offerNormalCards('deal', pool, seat);
  const rank = (preferred: readonly HandCard[]) =>
    rankDuelHandCandidatesByCharacter(offers, preferred, actor, battle, choiceCount);
  if (getActiveJackpotSubPhaseForActor(actor, battle))
    return dealJackpotHand(rank(offers.slice(0, choiceCount)), seat);

  const recommended = pickDuelActionChoices(actor, opponent, battle, choiceCount, pool.actions);
  const ranked = rank(recommended.filter((action) => !isDomainHandCandidate(action)));
  return updatePersistentDuelHand(ranked, offers, seat);
}

function offerNormalCards(user: 'list' | 'deal', { actions, offer }: OpenPool, seat: Seat): HandCandidate[] {
  const normal = actions.filter((action) => !isDomainHandCandidate(action));
  return filterHandCards(user, normal, seat).map(getDuelActionEntry).map(offer);
}

/** Dealt anew each turn from the lists of the judge's domain. */
function getTrialHand(trial: TrialSubPhase, { actor: { side }, battle }: Seat): HandCard[] {
  const { round, cards } = getPersistentHandState(battle, side);
  const dealt = round === getDuelActionTurnNumber(battle) ? cards.filter(isTrialReplacement) : [];
  if (dealt.length > 0) return dealt;

  const latest = battle.domainProfileState;
  const court =
    battle.domainProfileStates[trial.owner] ?? (latest?.ownerSide === trial.owner ? latest : null);
  if (!court) return [];
  putOwnCardsAside(battle, side);
  return dealTrialHand(battle, court.profile, trial, side);
}

function isTrialReplacement({ handSource, domainClass, domainSpecific }: HandCard): boolean {
  return handSource === 'trial-replacement' && (domainClass === 'rule_trial' || Boolean(domainSpecific));
}

/** The cards are lost, not discarded, and the next free turn deals into an empty hand. */
function dropLockedHand({ actor: { side }, battle }: Seat): HandCard[] {
  const hand = getPersistentHandState(battle, side);
  removeHandCards(battle, side, () => true);
  hand.lastDrawn = [];
  hand.round = getDuelActionTurnNumber(battle);
  forgiveOverflow(hand);
  return [];
}

function dealJackpotHand(ranked: readonly HandCard[], seat: Seat): HandCard[] {
  const { actor, battle } = seat;
  const hand = getPersistentHandState(battle, actor.side);
  reconcilePersistentHandCards(hand, ranked, seat);
  putOwnCardsAside(battle, actor.side);
  const cards = ranked.slice(0, hand.maxHandSize).map((card) => markDealt(card, 'trial-replacement', battle));
  replaceHand(battle, actor.side, cards);
  return cards;
}
