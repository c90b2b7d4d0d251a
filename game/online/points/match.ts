// What is said in the ranked queue. Times are ISO texts.
import { isRecord, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { finiteOr, readNumber } from '../../base/numbers.ts';
import type { DuelSide } from '../../duel/types.ts';
import { firstText } from '../../login-card/fields.ts';
import { normalizeRoomId } from '../fields.ts';
import { normalizePlayableOnlineSide } from '../sides.ts';

/** Who sends it is matched with people only. */
export const QUALIFIER_STRATEGY = 'frostrend-season-2-qualifier';
/**
 * Also stands in when a reply gives a wait of 0 or one that cannot be read.
 */
export const DEFAULT_HUMAN_WAIT_MS = 30_000;

export type RankedAction = 'join' | 'poll' | 'accept' | 'cancel';

export interface RankedMatch {
  /** Empty until both have accepted. */
  roomId: string;
  /** By player id. */
  seats: Record<string, DuelSide | ''>;
  /**
   * By position, as "0", "1" and so on. The keys they were sent under are dropped, so look for a
   * person by the playerId or ticketId inside.
   */
  participants: Record<string, RankedParticipant>;
  acceptanceDeadline: string;
  /** By ticket id. */
  acceptance: Record<string, 'accepted' | 'pending'>;
  opponentType: 'human' | 'cpu';
}

export interface RankedParticipant {
  playerId: string;
  ticketId: string;
  displayName: string;
  characterSnapshot: { displayName: string };
}

export interface RankedQueueTicket {
  ticketId: string;
  joinedAt: string;
  zoneLabel: string;
}

export interface RankedMatchmakingReply {
  status: 'waiting' | 'requires_acceptance' | 'matched' | 'rejected';
  ticket?: RankedQueueTicket | undefined;
  match?: RankedMatch | undefined;
  humanWaitMs: number;
  cpuFallbackInMs?: number | undefined;
}

/**
 * Makes a full reply of whatever was sent. A status outside the three listed reads as waiting. The
 * ticket is built in any case, with texts that may be empty, so test its ticketId and not the
 * ticket itself. A missing cpuFallbackInMs stays undefined, while a sent 0 stays 0, so the two can
 * be told apart.
 */
export function readMatchmakingReply(value: unknown): RankedMatchmakingReply {
  const { status, ticket, match, humanWaitMs, cpuFallbackInMs } = recordOf(value);
  const { ticketId, joinedAt, zoneLabel } = recordOf(ticket);
  return {
    status: memberOf(['requires_acceptance', 'matched', 'rejected'], status) ?? 'waiting',
    ticket: { ticketId: firstText(ticketId), joinedAt: firstText(joinedAt), zoneLabel: firstText(zoneLabel) },
    match: readRankedMatch(match),
    humanWaitMs: Math.max(0, finiteOr(readNumber(humanWaitMs), 0) || DEFAULT_HUMAN_WAIT_MS),
    cpuFallbackInMs: cpuFallbackInMs == null ? undefined : readSpan(cpuFallbackInMs),
  };
}

/**
 * Undefined unless a record was sent, which is how a reply without a match is known. Inside a
 * match the doubtful values take the cautious reading: a decision other than the exact word
 * accepted is pending, and an opponent not called cpu is human.
 */
export function readRankedMatch(sent: unknown): RankedMatch | undefined {
  if (!isRecord(sent)) return undefined;
  const participants = recordsOf(Object.values(recordOf(sent.participants))).map(readParticipant);
  return {
    roomId: normalizeRoomId(sent.roomId),
    seats: readEach(sent.seats, normalizePlayableOnlineSide),
    participants: Object.fromEntries(participants.entries()),
    acceptanceDeadline: firstText(sent.acceptanceDeadline),
    acceptance: readEach(sent.acceptance, (decision) => (decision === 'accepted' ? 'accepted' : 'pending')),
    opponentType: sent.opponentType === 'cpu' ? 'cpu' : 'human',
  };
}

/**
 * A span in milliseconds that is never below 0: -500 and an unreadable value both give 0.
 */
export const readSpan = (ms: unknown): number => Math.max(0, finiteOr(readNumber(ms), 0));

function readParticipant(value: unknown): RankedParticipant {
  const sent = recordOf(value);
  return {
    playerId: firstText(sent.playerId),
    ticketId: firstText(sent.ticketId),
    displayName: firstText(sent.displayName),
    characterSnapshot: { displayName: firstText(recordOf(sent.characterSnapshot).displayName) },
  };
}

/**
 * Keeps the keys as sent and passes only the values through read, so seats stay under their player
 * ids and acceptance under its ticket ids.
 */
function readEach<Entry>(sent: unknown, read: (value: unknown) => Entry): Record<string, Entry> {
  return Object.fromEntries(Object.entries(recordOf(sent)).map(([key, value]) => [key, read(value)]));
}
