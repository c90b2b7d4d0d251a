// How cards, domains and scenes reach into a hand. Dealing lies far above them; whatever else changes a hand does
// it through these operations, which keep the hand's records and caches true.

import { withFields } from '../../base/json.ts';
import { copyCard } from '../card-record.ts';
import { getActionId, summarizeCard } from '../hand-card.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelBattle,
  DuelSide,
  HandCard,
  HandDiscardRecord,
  HandInjectionSummary,
  HandLockMessage,
  HandState,
  SelectedHandEntry,
} from '../types.ts';
import { invalidateDuelHandCandidateCache } from './hand-caches.ts';

export type CardTest = (card: HandCard) => boolean;
/** What a discard's record says beside the card's id and label. */
type DiscardNote = Omit<HandDiscardRecord, 'actionId' | 'label'>;

const REMEMBERED_INJECTIONS = 8;

// Cards

export function findHandCard(battle: DuelBattle, side: DuelSide, actionId: string): HandCard | undefined {
  return battle.handState[side].cards.find((card) => getActionId(card) === actionId);
}

/** The hand's limit is not asked: the next count of the overflow sees to that. */
export function putCardInFront(
  battle: DuelBattle,
  side: DuelSide,
  card: HandCard,
  why: Omit<HandInjectionSummary, 'actionId' | 'label'>,
): void {
  const hand = battle.handState[side];
  hand.cards = [card, ...hand.cards];
  noteInjections(hand, [{ ...summarizeCard(card), ...why }]);
  invalidateDuelHandCandidateCache(battle);
}

export function noteInjections(hand: HandState, injections: readonly HandInjectionSummary[]): void {
  if (injections.length === 0) return;
  hand.lastInjected = [...injections, ...hand.lastInjected].slice(0, REMEMBERED_INJECTIONS);
}

/** Answers the cards that left, in the hand's order. They leave no record. */
export function removeHandCards(battle: DuelBattle, side: DuelSide, isMeant: CardTest): HandCard[] {
  const hand = battle.handState[side];
  const removed = hand.cards.filter(isMeant);
  if (removed.length === 0) return removed;
  hand.cards = hand.cards.filter((card) => !removed.includes(card));
  invalidateDuelHandCandidateCache(battle);
  return removed;
}

export function discardHandCards(
  battle: DuelBattle,
  side: DuelSide,
  isMeant: CardTest,
  note: DiscardNote,
): HandDiscardRecord[] {
  return recordDiscards(battle.handState[side], removeHandCards(battle, side, isMeant), note);
}

/** The cards become the hand's last discard, and join its pile. */
function recordDiscards(hand: HandState, cards: readonly HandCard[], note: DiscardNote): HandDiscardRecord[] {
  const records = cards.map((card) => withFields(summarizeCard(card), note));
  hand.lastDiscarded = records;
  hand.discardPile.push(...records);
  return records;
}

// Whole hands

/** These cards are the hand of that turn, so nothing is dealt on top of them. What it held is dropped. */
export function replaceHand(
  battle: DuelBattle,
  side: DuelSide,
  cards: HandCard[],
  { source, turn = getDuelActionTurnNumber(battle) }: { source?: string; turn?: number } = {},
): void {
  const hand = battle.handState[side];
  hand.cards = cards;
  hand.round = turn;
  hand.lastDrawn = cards.map(summarizeCard);
  hand.lastInjected = source ? hand.lastDrawn.map((summary) => ({ ...summary, source })) : [];
  hand.lastDiscarded = [];
  forgiveOverflow(hand);
  invalidateDuelHandCandidateCache(battle);
}

export function replaceDomainHand(
  battle: DuelBattle,
  side: DuelSide,
  cards: HandCard[],
  turn = getDuelActionTurnNumber(battle),
): void {
  const hand = battle.domainHandState[side];
  hand.cards = cards;
  hand.round = turn;
  hand.lastRefreshed = cards.map(summarizeCard);
}

export function emptyHands(battle: DuelBattle, side: DuelSide, turn = getDuelActionTurnNumber(battle)): void {
  replaceHand(battle, side, [], { turn });
  replaceDomainHand(battle, side, [], turn);
}

export function forgiveOverflow(hand: HandState): void {
  hand.pendingDiscardCount = 0;
  hand.overflowDiscardRequired = false;
}

/** Keeps the side's own cards for the end of a trial or a jackpot. What was put aside once is not written over. */
export function putOwnCardsAside(battle: DuelBattle, side: DuelSide): void {
  const hand = battle.handState[side];
  if (hand.preTrialCards) return;
  hand.preTrialCards = hand.cards.filter(
    (card) => card.handSource !== 'trial-replacement' && card.domainClass !== 'rule_trial',
  );
  hand.preTrialCardsRound = getDuelActionTurnNumber(battle);
}

/** What was put aside returns behind the cards that the hand holds. */
export function returnOwnCards(battle: DuelBattle, side: DuelSide): void {
  const hand = battle.handState[side];
  for (const card of hand.preTrialCards ?? []) {
    if (findHandCard(battle, side, getActionId(card))) continue;
    hand.cards = [
      ...hand.cards,
      copyCard(card, { retained: true, handSource: card.handSource || 'trial-restored' }),
    ];
  }
  dropOwnCards(battle, side);
  invalidateDuelHandCandidateCache(battle);
}

/** What was put aside does not come back. */
export function dropOwnCards(battle: DuelBattle, side: DuelSide): void {
  delete battle.handState[side].preTrialCards;
  delete battle.handState[side].preTrialCardsRound;
}

/** From what was put aside, where something was; else from the hand. */
export function confiscateOwnCards(
  battle: DuelBattle,
  side: DuelSide,
  isMeant: CardTest,
  note: DiscardNote,
): HandDiscardRecord[] {
  const hand = battle.handState[side];
  const own = hand.preTrialCards;
  if (!own) return discardHandCards(battle, side, isMeant, note);
  hand.preTrialCards = own.filter((card) => !isMeant(card));
  return recordDiscards(hand, own.filter(isMeant), note);
}

// Locks

/** A domain takes both hands and all picks of a side, and bars it from cards in the turn that the lock names. */
export function lockHands(battle: DuelBattle, side: DuelSide, lock: HandLockMessage): void {
  const hand = battle.handState[side];
  const taken = hand.cards;
  markHandLocked(battle, side, lock);
  dropSelectedCards(battle, side, () => true);
  emptyHands(battle, side, lock.round);
  recordDiscards(hand, taken, { discardedRound: lock.round, reason: 'domainNoCardLock' });
  if (!isViewerSide(battle, side)) return;
  battle.handCandidates = [];
  battle.domainHandCandidates = [];
}

export function markHandLocked(battle: DuelBattle, side: DuelSide, lock: HandLockMessage): void {
  battle.domainScriptNoCardLocks = { ...battle.domainScriptNoCardLocks, [side]: lock.round };
  setHandLockMessage(battle, side, lock);
  if (isViewerSide(battle, side)) battle.actionUiMessage = lock.message;
}

export function setHandLockMessage(battle: DuelBattle, side: DuelSide, lock: HandLockMessage): void {
  battle.handLockMessages = { ...battle.handLockMessages, [side]: lock };
}

export function isDomainScriptNoCardLocked(battle: DuelBattle, side: DuelSide): boolean {
  return battle.domainScriptNoCardLocks?.[side] === getDuelActionTurnNumber(battle);
}

/** Whether the side is that of the person at this screen. A spectator has none. */
export function isViewerSide(battle: DuelBattle, side: DuelSide): boolean {
  return side === ((battle.mode === 'online' && battle.onlinePlayerSide) || 'left');
}

// Picks

/** The side's picks of this turn, as a new list; while they are played, the whole plan. */
export function getDuelSelectedHandActions(battle: DuelBattle, side: DuelSide): SelectedHandEntry[] {
  const turn = getDuelActionTurnNumber(battle);
  return battle.selectedHandActions[side].filter((entry) => entry.selectedRound === turn);
}

/** The picks that have yet to settle, for which a stock must be kept back. The settling card is among them. */
export function getUnsettledHandActions(battle: DuelBattle, side: DuelSide): readonly SelectedHandEntry[] {
  return battle.pendingHandActions[side] ?? getDuelSelectedHandActions(battle, side);
}

export function isCandidateSelected(battle: DuelBattle, side: DuelSide, actionId: string): boolean {
  const turn = getDuelActionTurnNumber(battle);
  return battle.selectedHandActions[side].some(
    (entry) => entry.actionId === actionId && entry.selectedRound === turn,
  );
}

/** From the picks, and from those that wait to settle. */
export function dropSelectedCards(
  battle: DuelBattle,
  side: DuelSide,
  isMeant: (entry: SelectedHandEntry) => boolean,
): void {
  const stays = (entry: SelectedHandEntry) => !isMeant(entry);
  const pending = battle.pendingHandActions[side];
  battle.selectedHandActions[side] = battle.selectedHandActions[side].filter(stays);
  if (pending) battle.pendingHandActions[side] = pending.filter(stays);
}
