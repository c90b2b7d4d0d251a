// Hands that come from a room: both of them in a reported battle, or the player's own as a server holds it.
import { copyJson, isRecord, recordOf } from '../../base/json.ts';
import { updateDuelActionAvailability } from '../../duel/battle/availability.ts';
import { updateDuelResourceReplayKey } from '../../duel/chance.ts';
import { clearDuelSelectedHandActions } from '../../duel/hand/state/selection.ts';
import type { DuelBattle, DuelSide, HandCard } from '../../duel/types.ts';
import { readDomainHand, readHand } from '../room/read-seats.ts';
import type { OnlinePrivateState, OnlineRoom } from '../types.ts';

/** Only a hand that differs from the last one is installed: it costs the player his picks. */
export function applyOnlinePrivateHandState(
  battle: DuelBattle,
  { privateState, battleApiVersion }: OnlineRoom,
  side: DuelSide = 'left',
): boolean {
  // A room without a private state ends here too, as does one whose state belongs to the other
  // side.
  if (privateState?.side !== side) return false;
  const signature = signPrivateHand(privateState);
  const { onlinePrivateHandSignature: installed = '' } = battle;
  // The answers to quick discards may overtake each other.
  if (signature === installed || revisionIn(signature) < revisionIn(installed)) return false;
  battle.onlinePrivateHandSignature = signature;

  // Copied, so that play on this hand does not write into the room.
  const { handState, domainHandState } = copyJson(privateState);
  battle.handState[side] = handState;
  // A list of its own, so reordering or removing choices leaves the hand's cards alone;
  // handCandidates is this very list, not a second copy.
  battle.actionChoices = [...handState.cards];
  battle.handCandidates = battle.actionChoices;
  if (domainHandState) {
    battle.domainHandState[side] = domainHandState;
    battle.domainHandCandidates = [...domainHandState.cards];
  }
  battle.onlineAuthoritativePrivateHand = battleApiVersion >= 2;
  if (battle.onlineAuthoritativePrivateHand) battle.onlineAuthoritativePrivateHandSide = side;
  else battle.onlineAuthoritativePrivateHandSide = undefined;

  // The picks were made from the hand just replaced. Availability is worked out after they are
  // cleared and the new cards are in.
  clearDuelSelectedHandActions(battle, side, { preserveResolved: true });
  battle.pendingAction = null;
  updateDuelActionAvailability(battle);
  updateDuelResourceReplayKey(battle);
  return true;
}

/**
 * The revision must come first, since revisionIn reads it back. Revision 7 with one pending
 * discard, cards a and b and no domain hand gives 7|1|a|b|0.
 */
export function signPrivateHand({ revision, handState, domainHandState }: OnlinePrivateState): string {
  return [
    revision || handState.handRevision || 0,
    handState.pendingDiscardCount ?? 0,
    ...handState.cards.map(nameCard),
    domainHandState?.round ?? 0,
    ...(domainHandState?.cards.map(nameCard) ?? []),
  ].join('|');
}

/**
 * Both sides or nothing: with one of them missing or no record the answer is undefined, not half a
 * pair.
 */
export function readHands(sent: unknown): DuelBattle['handState'] | undefined {
  const { left, right } = recordOf(sent);
  return isRecord(left) && isRecord(right) ? { left: readHand(left), right: readHand(right) } : undefined;
}

export function readDomainHands(sent: unknown): DuelBattle['domainHandState'] | undefined {
  const { left, right } = recordOf(sent);
  if (!isRecord(left) || !isRecord(right)) return undefined;
  return { left: readDomainHand(left), right: readDomainHand(right) };
}

/**
 * From 7|1|a|b|0 it reads 7. A smaller number than the installed one is turned away, while an
 * equal one with other cards is installed.
 */
const revisionIn = (signature: string): number => Number(signature.split('|')[0]);

const nameCard = ({ cardInstanceId, actionId, id }: HandCard): string => cardInstanceId || actionId || id;
