// The door for those who are in a room, and for the hand that one of them is sent.
import { isRecord, type JsonRecord, listOf, recordOf, recordsOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { readFields } from '../../duel/authored.ts';
import { readCard } from '../../duel/facades/door.ts';
import type { DomainHandState, HandCard, HandCardSummary, HandState } from '../../duel/types.ts';
import { firstText, wholeNumber } from '../../login-card/fields.ts';
import { DECLARATION_LIMIT } from '../constants.ts';
import { cutText } from '../fields.ts';
import { redactSecrets } from '../redaction.ts';
import { normalizePlayableOnlineSide, type SeatSide } from '../sides.ts';
import type {
  OnlineCompetitionIdentity,
  OnlinePlayer,
  OnlinePrivateState,
  OnlineSpectator,
} from '../types.ts';
import { readSeatCharacters } from './characters.ts';
import { createEmptyPlayer, makeSpectator } from './seats.ts';

/**
 * The empty seat supplies whatever is not read here, and side comes from the caller, not from the
 * input. A missing connected counts as false. competitionIdentity is tested with 'in' so that a
 * seat sent without the field stays apart from one sent with null.
 */
export function readPlayer(value: unknown, side: SeatSide): OnlinePlayer {
  const sent = recordOf(value);
  return {
    ...createEmptyPlayer(side),
    playerId: cutText(120, sent.playerId),
    displayName: cutText(40, sent.displayName),
    connected: Boolean(sent.connected),
    lastSeenAt: wholeNumber(sent.lastSeenAt),
    ...readSeatCharacters(sent),
    characterLocked: Boolean(sent.characterLocked),
    actionLocked: Boolean(sent.actionLocked),
    ...('competitionIdentity' in sent && {
      competitionIdentity: readCompetitionIdentity(sent.competitionIdentity),
    }),
    ...readFields(sent, ['preBattleDeclaration'], (text) => cutText(DECLARATION_LIMIT, text)),
  };
}

/**
 * Differs from a player in one rule: a spectator counts as connected unless false was sent. A
 * missing or zero lastSeenAt becomes now. An empty playerId is let through; readRoom filters it
 * out.
 */
export function normalizeSpectatorSnapshot(value: unknown, now: number): OnlineSpectator {
  const sent = recordOf(value);
  const spectator = { playerId: cutText(120, sent.playerId), displayName: firstText(sent.displayName) };
  return {
    ...makeSpectator(spectator, wholeNumber(sent.lastSeenAt) || now),
    connected: sent.connected !== false,
  };
}

/**
 * Null means no identity. For a record every field is filled, so readers need not test single
 * ones.
 */
export function readCompetitionIdentity(sent: unknown): OnlineCompetitionIdentity | null {
  if (!isRecord(sent)) return null;
  // The keyof type lets the compiler catch a misspelt field name, and the limit of 200 holds for
  // each text.
  const text = (field: keyof OnlineCompetitionIdentity): string => cutText(200, sent[field]);
  return {
    cardId: text('cardId'),
    competitionId: text('competitionId'),
    seasonId: text('seasonId'),
    competitionName: text('competitionName'),
    serial: toNumber(sent.serial),
    nickname: text('nickname'),
    group: text('group'),
    stage: text('stage'),
    cardType: text('cardType'),
    credential: text('credential'),
    pointsCardType: text('pointsCardType'),
    rosterComplete: Boolean(sent.rosterComplete),
    admin: Boolean(sent.admin),
  };
}

/** Void without one of the two seats and a list of cards. */
export function readPrivateState(value: unknown): OnlinePrivateState | undefined {
  // Redaction comes before any field is picked. Everything below must read from its result and not
  // from value, or unredacted content would get into the room.
  const sent = recordOf(redactSecrets(value));
  const side = normalizePlayableOnlineSide(sent.side);
  const hand = recordOf(sent.handState);
  // An empty array passes, because a player may hold no cards; a missing list does not, because
  // then there is no hand to show.
  if (!side || !Array.isArray(hand.cards)) return undefined;
  return {
    side,
    revision: wholeNumber(sent.revision),
    handState: readHand(hand),
    ...(isRecord(sent.domainHandState) && { domainHandState: readDomainHand(sent.domainHandState) }),
  };
}

/**
 * The three lists about the last change hold short summaries instead of full cards. For chance, an
 * empty string is kept as it is, since turning it into a number would lose the difference between
 * no chance given and a chance of 0. Optional counters are added only through readFields, so their
 * absence stays visible.
 */
export function readHand(sent: Readonly<JsonRecord>): HandState {
  return {
    cards: readHandCards(sent.cards),
    discardPile: readDiscards(sent.discardPile),
    round: wholeNumber(sent.round),
    lastDrawn: recordsOf(sent.lastDrawn).map(readSummary),
    lastInjected: recordsOf(sent.lastInjected).map((entry) => ({
      ...readSummary(entry),
      ...readFields(entry, ['reason', 'source'], firstText),
      ...readFields(entry, ['chance'], (chance) => (chance === '' ? chance : toNumber(chance))),
    })),
    lastDiscarded: readDiscards(sent.lastDiscarded),
    maxHandSize: wholeNumber(sent.maxHandSize),
    drawPerTurn: wholeNumber(sent.drawPerTurn),
    ...readFields(sent, ['pendingDiscardCount', 'preTrialCardsRound', 'handRevision'], wholeNumber),
    ...readFields(sent, ['overflowDiscardRequired'], Boolean),
    ...readFields(sent, ['preTrialCards'], readHandCards),
  };
}

/**
 * Smaller than a normal hand: it has no discard pile and no draw count, and lastRefreshed takes
 * the place of lastDrawn.
 */
export function readDomainHand(sent: Readonly<JsonRecord>): DomainHandState {
  return {
    cards: readHandCards(sent.cards),
    round: wholeNumber(sent.round),
    lastRefreshed: recordsOf(sent.lastRefreshed).map(readSummary),
    maxHandSize: wholeNumber(sent.maxHandSize),
  };
}

/**
 * Entries that are no records are dropped first, since readCard is given records. cardInstanceId
 * is written after the spread, so the value read here wins over one from readCard.
 */
export function readHandCards(sent: unknown): HandCard[] {
  return listOf(sent)
    .filter(isRecord)
    .map((card) => ({ ...readCard(card), cardInstanceId: firstText(card.cardInstanceId) }));
}

/**
 * Used for the pile and for the last discards, so both have the same form. Here reason is a fixed
 * field, while on injected cards it is optional.
 */
function readDiscards(sent: unknown): HandState['discardPile'] {
  return recordsOf(sent).map((entry) => ({
    ...readSummary(entry),
    reason: firstText(entry.reason),
    ...readFields(entry, ['discardedRound'], wholeNumber),
    ...readFields(entry, ['cardInstanceId', 'sourceEffectId'], firstText),
  }));
}

/**
 * Takes only these two fields, so nothing else in a sent entry gets through.
 */
function readSummary({ actionId, label }: Readonly<JsonRecord>): HandCardSummary {
  return { actionId: firstText(actionId), label: firstText(label) };
}
