// May this card be picked now, and why not? The one answer for the player and the CPU.
import { getDuelSelectedHandActions, isCandidateSelected } from '../../field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { isDuelResourceDefeated } from '../../resources/battlefield.ts';
import { isBlackHole, NOTHING_BESIDE_BLACK_HOLE } from '../../techniques/star-rage.ts';
import type {
  ActionPointState,
  DuelAction,
  DuelBattle,
  DuelResource,
  HandCard,
  LegacyAp,
} from '../../types.ts';
import { getAvailability } from '../cards/offers.ts';
import { explainDuelCardIneligibility } from '../rights/eligibility.ts';
import { HAND_SCENES, isWithheldByScene } from '../scenes/scenes.ts';
import { describeApCost, getDuelActionApCost, getDuelApState } from '../state/action-points.ts';
import { initializeDuelHandState } from '../state/hand.ts';
import { getDuelSelectionMaxForActions, ignoresDuelHandSelectionLimit } from '../state/selection.ts';
import { mergeSafeSelectionOverrides } from './aim.ts';
import { findAuthoritativeSelectionCandidate, findCandidateById } from './holdings.ts';
import {
  canPayBesidePicks,
  findExclusiveRefusal,
  MUST_DISCARD_FIRST,
  NO_SUCH_CARD,
  NOT_AVAILABLE,
  NOT_ENOUGH_CE,
  PICKED_ALREADY,
  TOO_MANY_PICKS,
} from './picks.ts';

/**
 * Test `ok` first: it tells the two shapes apart, and only the allowed one is sure to carry the
 * candidate and the prices.
 */
export type SelectionCheck = SelectionAllowed | SelectionRefused;

export interface SelectionAllowed {
  ok: true;
  reason: '';
  /** The hand's own card and its action, aimed as the caller wished. */
  candidate: HandCard;
  action: DuelAction;
  apCost: number;
  ceCost: number;
  /** The picks so far that count towards the limit. */
  selectedCount: number;
  /**
   * Worked out with the candidate already among the picks, so it belongs to this choice and may
   * differ for another card.
   */
  maxSelections: number;
  ap: ActionPointState;
  legacyAp: LegacyAp;
}

/** It tells as much as was known when it was refused. */
export interface SelectionRefused
  extends Partial<Pick<SelectionAllowed, 'action' | 'maxSelections' | 'apCost' | 'ceCost'>> {
  ok: false;
  reason: string;
}

/**
 * Goes from the cheapest question to the dearest, and the first refusal is the one told. A refusal
 * is returned, not thrown. Nothing is picked here; the caller gets the aimed card back.
 */
export function canSelectDuelHandCandidate(
  cardOrId: HandCard | string,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SelectionCheck {
  const { side } = actor;
  // Must come first, since the steps below read the side's hand state.
  initializeDuelHandState(battle);
  if (isDuelResourceDefeated(actor, battle)) return refuse('体势已归零，无法选择手札');
  // A card object is taken as it comes, but it only serves to name the card and its aim; what is
  // judged later is the hand's own copy.
  const wished = typeof cardOrId === 'string' ? findCandidateById(cardOrId, battle, side) : cardOrId;
  if (!wished || !getDuelActionEntry(wished).id) return refuse(NO_SUCH_CARD);

  const action = getDuelActionEntry(wished);
  const held = findAuthoritativeSelectionCandidate(getActionId(wished), battle, side);
  // Asked before a missing card is refused. A card that the scene has kept out of the hand thus
  // gets the scene's reason, not the plain one that it is not on the list.
  if (isWithheldByScene(HAND_SCENES.bareHandedTower, held ?? wished, actor, battle))
    return refuse('塔顶降灵出的戈瓦什当前只使用徒手追击，不能使用咒具牌', { action });
  if (!held) return refuse('该手札不在当前可选列表', { action });
  return checkHeldCard(mergeSafeSelectionOverrides(held, action, battle, side), actor, opponent, battle);
}

function checkHeldCard(
  candidate: HandCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SelectionCheck {
  const action = getDuelActionEntry(candidate);
  const hindrance = findHindrance(candidate, actor, battle);
  if (hindrance) return refuse(hindrance, { action });

  const picks = getDuelSelectedHandActions(battle, actor.side);
  // This stands before the limit is looked at, so even a card that ignores the limit is refused
  // beside it.
  if (picks.map(getDuelActionEntry).some(isBlackHole)) return refuse(NOTHING_BESIDE_BLACK_HOLE, { action });
  // With three picks of which one ignores the limit, two are counted and the candidate makes
  // three: a maximum of 3 lets it in, a maximum of 2 refuses it.
  const counted = picks.filter((pick) => !ignoresDuelHandSelectionLimit(pick));
  const together = [...counted, candidate];
  const maxSelections = getDuelSelectionMaxForActions(actor, together);
  // A candidate that ignores the limit skips the exclusion test as well as the count, but still
  // has to pass the gate and the price below.
  if (!ignoresDuelHandSelectionLimit(candidate)) {
    const exclusion = findExclusiveRefusal(together);
    if (exclusion) return refuse(exclusion, { action });
    if (together.length > maxSelections) return refuse(TOO_MANY_PICKS, { action, maxSelections });
  }

  const { available, reason, costCe: ceCost } = getAvailability(action, actor, opponent, battle);
  // Both refusals below carry these prices, so a caller can show the cost of a card that cannot be
  // picked.
  const priced = { action, apCost: getDuelActionApCost(action), ceCost };
  if (!available) return refuse(reason || NOT_AVAILABLE, priced);
  if (!canPayBesidePicks(priced, actor, battle)) return refuse(NOT_ENOUGH_CE, priced);

  // Nothing is refused from here on; the action points are only reported along with the answer.
  const ap = getDuelApState(battle, actor.side);
  const legacyAp = describeApCost(priced.apCost, ap);
  return {
    ok: true,
    reason: '',
    candidate,
    ...priced,
    selectedCount: counted.length,
    maxSelections,
    ap,
    legacyAp,
  };
}

/** Empty when the card is his, his hand is not too full, and he has not picked it yet. */
function findHindrance(card: HandCard, actor: DuelResource, battle: DuelBattle): string {
  const { side } = actor;
  // The action is judged, as it was when it was dealt: the way by which it came into the hand makes it no rarer.
  const ineligibility = explainDuelCardIneligibility(getDuelActionEntry(card), actor, battle);
  // Eligibility comes before the overfull hand, so a card he may not hold is refused for that
  // reason even while a discard is due. Any count other than zero blocks every pick of that side.
  if (ineligibility) return ineligibility;
  if (battle.handState[side].pendingDiscardCount) return MUST_DISCARD_FIRST;
  return isCandidateSelected(battle, side, getActionId(card)) ? PICKED_ALREADY : '';
}

/**
 * `known` is spread last, but its type leaves out `ok` and `reason`, so it cannot turn a refusal
 * into something else.
 */
function refuse(reason: string, known: Omit<SelectionRefused, 'ok' | 'reason'> = {}): SelectionRefused {
  return { ok: false, reason, ...known };
}
