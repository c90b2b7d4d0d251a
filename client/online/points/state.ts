// Where this page stands in the ranked queue. A ticket that is still waiting survives a reload of the tab.
import { isRecord, parseJson } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import {
  DEFAULT_HUMAN_WAIT_MS,
  type RankedMatch,
  readRankedMatch,
  readSpan,
} from '../../../game/online/points/match.ts';
import { sessionStore } from '../../platform/storage.ts';
import { RANKED_MATCHMAKING_STORAGE_KEY } from '../../platform/storage-keys.ts';

/**
 * The statuses in which a ticket is polled. They decide what is stored, what may be restored and
 * when a timer may be set.
 */
const QUEUED_STATUSES = ['waiting', 'requires_acceptance'] as const;

export type RankedStatus =
  | 'idle'
  | 'joining'
  | (typeof QUEUED_STATUSES)[number]
  | 'matched'
  | 'versus'
  | 'battling'
  | 'recap'
  | 'cancelled'
  | 'error';

export interface RankedMatchmakingState {
  status: RankedStatus;
  ticketId: string;
  playerId: string;
  cardId: string;
  characterId: string;
  zoneId: string;
  zoneLabel: string;
  joinedAt: string;
  humanWaitMs: number;
  cpuFallbackInMs: number;
  acceptanceDeadline: string;
  /** This player's decision is on its way, or recorded as accepted. */
  acceptancePending: boolean;
  match: RankedMatch | null;
  /** No success resets it. */
  pollFailures: number;
  error: string;
}

/**
 * Replaced as a whole by changeRankedState, never altered in place. Importers see the new object
 * through the live binding, but values destructured before an await stay as they were.
 */
export let rankedMatchmakingState: Readonly<RankedMatchmakingState> = {
  status: 'idle',
  ticketId: '',
  playerId: '',
  cardId: '',
  characterId: '',
  zoneId: '',
  zoneLabel: '',
  joinedAt: '',
  humanWaitMs: DEFAULT_HUMAN_WAIT_MS,
  cpuFallbackInMs: DEFAULT_HUMAN_WAIT_MS,
  acceptanceDeadline: '',
  acceptancePending: false,
  match: null,
  pollFailures: 0,
  error: '',
};

/**
 * Spread into a change to give up the ticket. Player, card, zone and the failure count remain.
 * Anything that sets its own error must do so after the spread.
 */
export const NO_TICKET = {
  ticketId: '',
  match: null,
  acceptanceDeadline: '',
  acceptancePending: false,
  error: '',
};

export function changeRankedState(changes: Partial<RankedMatchmakingState>): void {
  rankedMatchmakingState = { ...rankedMatchmakingState, ...changes };
}

/**
 * Both parts matter: after a failed cancellation the ticket id is still there under 'error', and
 * that does not count as queued.
 */
export function isQueued(): boolean {
  const { status, ticketId } = rankedMatchmakingState;
  return ticketId !== '' && memberOf(QUEUED_STATUSES, status) !== undefined;
}

/**
 * Called after leaving the queue as well, since it is what removes the record then.
 */
export function persistRankedMatchmakingState(): void {
  if (isQueued()) sessionStore.writeJson(RANKED_MATCHMAKING_STORAGE_KEY, rankedMatchmakingState);
  else sessionStore.remove(RANKED_MATCHMAKING_STORAGE_KEY);
}

export function restoreRankedMatchmakingState(): RankedMatchmakingState {
  const stored = parseJson(sessionStore.read(RANKED_MATCHMAKING_STORAGE_KEY));
  // An unusable record that does parse yields no changes, so the current state stands.
  if (stored === undefined) sessionStore.remove(RANKED_MATCHMAKING_STORAGE_KEY);
  else changeRankedState(readStoredTicket(stored));
  return { ...rankedMatchmakingState };
}

/** Nothing of a record that cannot be polled. */
function readStoredTicket(stored: unknown): Partial<RankedMatchmakingState> {
  if (!isRecord(stored)) return {};
  const status = memberOf(QUEUED_STATUSES, stored.status);
  const ids = {
    ticketId: firstText(stored.ticketId),
    cardId: firstText(stored.cardId),
    playerId: firstText(stored.playerId),
  };
  // One missing id discards the whole record: a ticket without its player cannot be polled, and
  // without its card it cannot be compared with the card now in use.
  if (!status || Object.values(ids).includes('')) return {};
  // A decision under way does not outlive the page, so acceptancePending starts as false. The next
  // poll that brings the offer sets it again if the server has recorded the acceptance.
  return {
    status,
    ...ids,
    characterId: firstText(stored.characterId),
    zoneId: firstText(stored.zoneId),
    zoneLabel: firstText(stored.zoneLabel),
    joinedAt: firstText(stored.joinedAt),
    humanWaitMs: readSpan(stored.humanWaitMs),
    cpuFallbackInMs: readSpan(stored.cpuFallbackInMs),
    acceptanceDeadline: firstText(stored.acceptanceDeadline),
    acceptancePending: false,
    match: readRankedMatch(stored.match) ?? null,
    pollFailures: readSpan(stored.pollFailures),
    error: '',
  };
}
