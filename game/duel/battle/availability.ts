// The cards among which a side chooses in the coming turn. Those of the viewer's side are laid out on the battle.
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { pickDuelHandCandidates } from '../hand/dealing/deal.ts';
import { pickDuelDomainHandCandidates } from '../hand/dealing/domain-hand.ts';
import { resetDuelApForTurn } from '../hand/state/action-points.ts';
import { isOnlineAuthoritativePrivateHandSide } from '../hand/state/hand.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { tellScenarios } from '../scenario.ts';
import {
  getDuelControlledSide,
  getDuelSideResources,
  isBlimmerathProxyActive,
  PROXY_NOTICE,
} from '../sides.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../sub-phases/lifecycle.ts';
import { cleanupExpiredDuelBattlefieldUnits } from '../summons/upkeep.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelSide, HandCard } from '../types.ts';
import { lockBlimmerathHandForTurn } from './proxy-hand.ts';

/** Answers the normal hand. While a proxy fights for the viewer every call draws, so nobody calls it just to look. */
export function updateDuelActionAvailability(battle: DuelBattle): HandCard[] {
  if (battle.resolved) return [];
  syncDuelTrialSubPhaseLifecycle(battle);
  const side = getDuelControlledSide(battle);
  if (battle.actionRound !== getDuelActionTurnNumber(battle)) {
    // Before the deal, or a card would be offered for a unit that has left by the time it is played.
    cleanupExpiredDuelBattlefieldUnits(battle);
    resetDuelApForTurn(battle, side);
    battle.actionUiMessage = '';
  }

  if (lockBlimmerathHandForTurn(battle, side)) {
    layOut(battle, NO_CARDS);
    battle.actionUiMessage = PROXY_NOTICE;
  } else {
    layOut(battle, dealHands(battle, side));
    if (side === 'left' && !isOnlineAuthoritativePrivateHandSide(battle, side))
      tellScenarios((scenario) => scenario.prepareTurn?.(battle));
  }
  battle.actionRound = getDuelActionTurnNumber(battle);

  const picked = getDuelSelectedHandActions(battle, side)[0]?.action;
  const isVisible = picked && listLaidOutCards(battle).some((card) => answersTo(card, picked.id));
  battle.pendingAction = isVisible ? picked : null;
  return battle.actionChoices;
}

/** The normal hand and then the domain hand of either side, dealt first where this turn's are still missing. */
export function listCardsOnOffer(battle: DuelBattle, side: DuelSide): HandCard[] {
  if (side === getDuelControlledSide(battle)) {
    if (battle.actionChoices.length === 0 || battle.actionRound !== getDuelActionTurnNumber(battle))
      updateDuelActionAvailability(battle);
    return listLaidOutCards(battle);
  }
  if (isBlimmerathProxyActive(battle, side)) return [];
  // Once a turn, as for the viewer: a second deal would bring back what the side has just discarded.
  if (battle.otherSideActionRound !== getDuelActionTurnNumber(battle)) {
    dealHands(battle, side);
    battle.otherSideActionRound = getDuelActionTurnNumber(battle);
  }
  return listHeldCards(battle, side);
}

/** The same as they stand: looking deals nothing. */
export function listHeldCards(battle: DuelBattle, side: DuelSide): HandCard[] {
  if (side === getDuelControlledSide(battle)) return listLaidOutCards(battle);
  return [...battle.handState[side].cards, ...battle.domainHandState[side].cards];
}

export function answersTo({ id, actionId }: HandCard, wanted: string): boolean {
  return id === wanted || actionId === wanted;
}

/** After a discard the viewer sees what the hand still holds, with no new deal. */
export function showKeptCards(battle: DuelBattle, side: DuelSide): void {
  if (side === getDuelControlledSide(battle)) battle.actionChoices = [...battle.handState[side].cards];
}

interface Hands {
  normal: readonly HandCard[];
  domain: readonly HandCard[];
}

const NO_CARDS: Hands = { normal: [], domain: [] };

function dealHands(battle: DuelBattle, side: DuelSide): Hands {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const { maxHandSize, domainHandSize } = currentHandRules();
  return {
    normal: pickDuelHandCandidates(actor, opponent, battle, maxHandSize),
    domain: domainHandSize > 0 ? pickDuelDomainHandCandidates(actor, opponent, battle, domainHandSize) : [],
  };
}

/** As lists of their own: a scenario adds to what is shown without adding to what is held. */
function layOut(battle: DuelBattle, { normal, domain }: Hands): void {
  battle.actionChoices = [...normal];
  battle.handCandidates = battle.actionChoices;
  battle.domainHandCandidates = [...domain];
}

function listLaidOutCards({ actionChoices, domainHandCandidates }: DuelBattle): HandCard[] {
  return [...actionChoices, ...domainHandCandidates];
}
