// The ranked queue: join it, poll with one timer, answer a match, and enter the room that the server has made.
import { messageOf } from '../../../game/base/errors.ts';
import { ownEntry } from '../../../game/base/json.ts';
import { isoTime } from '../../../game/login-card/fields.ts';
import { competitionGroupToZone, SEASON_2_COMPETITION_ID } from '../../../game/login-card/points-terms.ts';
import {
  QUALIFIER_STRATEGY,
  type RankedMatch,
  type RankedMatchmakingReply,
} from '../../../game/online/points/match.ts';
import { isFrostrendSeason2Identity } from '../../../game/online/room/kinds.ts';
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { loginCard } from '../../login-card/port.ts';
import { els } from '../../page/elements.ts';
import { getRankedLoginCardAccessToken } from '../card.ts';
import { resolveSelectedCharacterId } from '../connection/characters.ts';
import { getCompetitionIdentity, getCompetitionPlayerName } from '../connection/competition-identity.ts';
import { getRoomState } from '../connection/get-room.ts';
import { getOrCreatePlayerId } from '../connection/identities.ts';
import { startPolling } from '../connection/polling.ts';
import { remember } from '../connection/remembered.ts';
import { getBackendSettings } from '../connection/settings.ts';
import { onlinePage } from '../page-port.ts';
import type { OperationOptions } from '../requests.ts';
import { shownRoom } from '../state.ts';
import { renderRankedMatchmakingState } from './flow-view.ts';
import { playRankedVersusTransition, setRankedBattlePresentation } from './presentation.ts';
import { isTicketGoneError, rankedMatchmakingRequest } from './requests.ts';
import {
  changeRankedState,
  isQueued,
  NO_TICKET,
  persistRankedMatchmakingState,
  type RankedMatchmakingState,
  rankedMatchmakingState as state,
} from './state.ts';

/** How long until the next poll, by what has just happened. */
export const POLL_AFTER_MS = { joining: 1000, waiting: 1200, offer: 800, accepting: 650, reload: 800 };
/**
 * The floor of a delay, applied in scheduleRankedMatchmakingPoll. LONGEST_WAIT_MS caps only the
 * growing delay after failed polls.
 */
const SHORTEST_WAIT_MS = 500;
const LONGEST_WAIT_MS = 8000;

const LAPSED = '这次匹配已失效，你已不在队列中：可能没有按时确认对战，或服务器刚重启过。重新开始匹配即可。';

export interface RankedOptions extends OperationOptions {
  characterId?: string;
  zoneId?: string;
}

type Outcome = RankedMatchmakingReply | OnlineRoom;

/**
 * The one pending poll. Starting, answering and cancelling clear it first, but a poll whose
 * request is already out cannot be stopped this way; holds() drops its answer instead.
 */
let pollTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Joins the queue and starts the polling. The form is read before the status becomes 'joining', so
 * a refused entry throws without touching the ranked state. Any later failure, including one while
 * entering an immediately matched room, ends in 'error' and is thrown on to the caller.
 */
export async function startRankedMatchmaking(options: RankedOptions = {}): Promise<Outcome> {
  clearTimeout(pollTimer);
  const { cardId, competitionId, nickname, isQualifier, characterId, zoneId } = readEntry(options);
  const playerId = getOrCreatePlayerId();
  show({
    status: 'joining',
    playerId,
    cardId,
    characterId,
    zoneId,
    match: null,
    acceptancePending: false,
    error: '',
  });
  try {
    // A qualifier card joins without this check. For other cards a refusal throws here, before the
    // server has been asked for a ticket.
    if (!isQualifier) await assess(characterId);
    const application = {
      ...(isQualifier && { strategy: QUALIFIER_STRATEGY }),
      identity: { cardId, competitionId: isQualifier ? SEASON_2_COMPETITION_ID : competitionId },
      player: { playerId, displayName: nickname || getCompetitionPlayerName(), characterId },
      playerId,
      zoneId,
    };
    const reply = await rankedMatchmakingRequest('join', application, options);
    // The server may match at once. No ticket has been stored then, and the room is entered
    // straight from this reply.
    if (reply.status === 'matched' && reply.match) return await adoptRankedMatch(reply.match, options);
    // Nothing is held yet, so a reply without a ticket id throws. The chosen zone id stands in for
    // a missing zone label.
    const ticket = ticketOf(reply, { ticketId: '', zoneLabel: zoneId });
    // This must come before the scheduling: the timer is set only while isQueued() holds, which
    // needs both the 'waiting' status and the ticket id.
    keep({ status: 'waiting', ...ticket, cpuFallbackInMs: reply.humanWaitMs, error: '' });
    scheduleRankedMatchmakingPoll(POLL_AFTER_MS.joining, options);
    return reply;
  } catch (error) {
    keep({ status: 'error', error: messageOf(error, '无法开始匹配。') });
    throw error;
  }
}

/** A poll that fails on its way never leaves the queue: it waits longer and asks again. */
export async function pollRankedMatchmaking(options: OperationOptions = {}): Promise<Outcome | null> {
  // Another card has been read, also over a reload. The server soon stops matching a ticket that nobody polls.
  if (isQueued() && state.cardId !== getCompetitionIdentity().cardId) keep({ status: 'idle', ...NO_TICKET });
  if (!isQueued()) return null;
  // Taken before the request, because the state may move on during the await. The answer is used
  // only if this same ticket is still the queued one.
  const { ticketId, playerId } = state;
  try {
    const reply = await rankedMatchmakingRequest('poll', { ticketId, playerId }, options);
    if (!holds(ticketId)) return null;
    const { status, match, cpuFallbackInMs = state.cpuFallbackInMs } = reply;
    if (status === 'matched' && match) return await adoptRankedMatch(match, options);
    const isOffer = status === 'requires_acceptance' && match;
    // A reply that is neither a match nor an offer puts the player back to 'waiting' and clears
    // the match, so an offer shown earlier disappears when the server no longer makes it.
    keep(isOffer ? offerOf(reply, match) : { status: 'waiting', cpuFallbackInMs, match: null, error: '' });
    scheduleRankedMatchmakingPoll(isOffer ? POLL_AFTER_MS.offer : POLL_AFTER_MS.waiting, options);
    return reply;
  } catch (error) {
    // If entering the room failed, adoptRankedMatch has already put the queued status back.
    // Without that the status would still be 'versus', this test would fail, and the polling would
    // stop for good.
    if (!holds(ticketId)) return null;
    if (isTicketGoneError(error)) return leaveLapsedQueue();
    const pollFailures = state.pollFailures + 1;
    keep({ status: 'waiting', pollFailures, match: null, error: messageOf(error, '匹配轮询失败。') });
    // The delay grows by 1200 ms with each failure: 2400 after the first, 3600 after the second,
    // 7200 after the fifth. The sixth would give 8400 and is cut to 8000.
    scheduleRankedMatchmakingPoll(
      Math.min(LONGEST_WAIT_MS, POLL_AFTER_MS.waiting * (pollFailures + 1)),
      options,
    );
    return null;
  }
}

/**
 * Replaces the pending poll, so two timers never run side by side. Outside the queue it only
 * clears the old one, which is why callers store the new status first.
 */
export function scheduleRankedMatchmakingPoll(delayMs: number, options: OperationOptions = {}): void {
  clearTimeout(pollTimer);
  if (isQueued())
    pollTimer = setTimeout(() => pollRankedMatchmaking(options), Math.max(SHORTEST_WAIT_MS, delayMs));
}

export async function respondRankedMatchAcceptance(
  accepted: boolean,
  options: OperationOptions = {},
): Promise<Outcome | null> {
  const { status, ticketId, playerId } = state;
  if (status !== 'requires_acceptance' || !ticketId) return null;
  // The next poll would otherwise run beside the answer. Each path that stays in the queue must
  // therefore schedule a new one.
  clearTimeout(pollTimer);
  show({ acceptancePending: true, error: '' });
  try {
    const decision = accepted ? 'accept' : 'reject';
    const reply = await rankedMatchmakingRequest('accept', { ticketId, playerId, decision }, options);
    if (!holds(ticketId)) return null;
    if (reply.status === 'matched' && reply.match) return await adoptRankedMatch(reply.match, options);
    // Either side's refusal gives up the ticket, and no further poll is scheduled.
    if (!accepted || reply.status === 'rejected') keep({ status: 'cancelled', ...NO_TICKET });
    else {
      // The reply to an acceptance may carry no match. The offer already on show and its deadline
      // are then kept while polling for the opponent's decision.
      const match = reply.match ?? state.match;
      keep({
        match,
        acceptancePending: true,
        acceptanceDeadline: match?.acceptanceDeadline || state.acceptanceDeadline,
      });
      scheduleRankedMatchmakingPoll(POLL_AFTER_MS.accepting, options);
    }
    return reply;
  } catch (error) {
    if (!holds(ticketId)) return null;
    if (isTicketGoneError(error)) return leaveLapsedQueue();
    // The status stays 'requires_acceptance', so the player can answer again, and the polling
    // stopped above resumes.
    show({ acceptancePending: false, error: messageOf(error, '对战确认失败。') });
    scheduleRankedMatchmakingPoll(POLL_AFTER_MS.waiting, options);
    throw error;
  }
}

export async function cancelRankedMatchmaking(
  options: OperationOptions = {},
): Promise<RankedMatchmakingReply | null> {
  clearTimeout(pollTimer);
  const { ticketId, playerId } = state;
  if (!ticketId) return null;
  try {
    const reply = await rankedMatchmakingRequest('cancel', { ticketId, playerId }, options);
    // Dropping the ticket also makes holds() fail for a poll still under way, so its late answer
    // cannot bring the player back into the queue.
    keep({ status: 'cancelled', ...NO_TICKET });
    return reply;
  } catch (error) {
    // The ticket id is left in the state, so the cancellation can be tried again, while the
    // 'error' status ends the polling.
    show({ status: 'error', error: messageOf(error, '取消匹配失败。') });
    throw error;
  }
}

function leaveLapsedQueue(): null {
  // The message has to follow the spread, since NO_TICKET carries an empty error that would erase
  // it.
  keep({ status: 'error', ...NO_TICKET, error: LAPSED });
  return null;
}

async function adoptRankedMatch(match: RankedMatch, options: OperationOptions): Promise<OnlineRoom> {
  const { roomId } = match;
  if (!roomId) throw new Error('匹配成功但服务器没有返回有效房间码。');
  // Read before the transition below sets 'versus', so that a failed entry can return to
  // 'waiting', 'requires_acceptance' or 'joining'.
  const statusBefore = state.status;
  const playerId = state.playerId || getOrCreatePlayerId();
  const seat = ownEntry(match.seats, playerId) ?? '';
  const settings = getBackendSettings(options);
  remember(roomId, playerId, seat, settings);
  // The room is fetched while the names are on screen, and both must finish before it is drawn. If
  // the fetch fails early, the rejection does not wait for the overlay, which still hides itself
  // when its time is up.
  const [room] = await Promise.all([
    getRoomState(roomId, { ...settings, playerId, side: seat }),
    playRankedVersusTransition(match),
  ]).catch((error: unknown) => {
    // The server goes on answering with the match, so the next poll tries the room again.
    changeRankedState({ status: statusBefore });
    throw error;
  });
  // The seat found in the fetched room outranks the one named by the match, and is remembered in
  // its place.
  const side = getPlayerSide(room, playerId) || seat;
  remember(roomId, playerId, side, settings);
  // 'matched' is no queued status, so this also removes the stored ticket: a reload will not poll
  // for a match that has been used.
  keep({ status: 'matched', match, error: '' });
  onlinePage().render(room);
  startPolling(roomId, side);
  document.querySelector<HTMLElement>('[data-vesk-battle-tab="online"]')?.click();
  // Needed for the call below: given no room, it resets to 'idle' and drops the ticket only from
  // 'battling' or 'recap'. From 'matched' it would return without doing anything.
  changeRankedState({ status: 'battling' });
  // A room that had already ended was not drawn: the player may queue again.
  setRankedBattlePresentation(shownRoom(roomId) ?? null);
  return room;
}

/** Who enters with what; refuses before anything has changed. */
function readEntry(options: RankedOptions) {
  const identity = getCompetitionIdentity();
  const isQualifier = isFrostrendSeason2Identity(identity);
  const characterId = (
    options.characterId || resolveSelectedCharacterId(els.pointsMatchCharacterSelect, 4)
  ).trim();
  // A qualifier's zone follows from the group on the card; a zone passed in or selected on the
  // page is ignored.
  const zoneId = isQualifier
    ? competitionGroupToZone(identity.group).id
    : (options.zoneId || els.pointsMatchZoneSelect?.value || '').trim();
  if (!identity.cardId || !getRankedLoginCardAccessToken())
    throw new Error('请先用已同步到服务器的登录卡登录。');
  if (!characterId)
    throw new Error(
      isQualifier ? '请选择参赛角色。比赛卡只能派自己抽到的角色，名单里还没有。' : '请选择参赛角色。',
    );
  if (!zoneId) throw new Error(isQualifier ? '请先完成比赛卡所属属群登记。' : '请选择参赛战区。');
  return { ...identity, isQualifier, characterId, zoneId };
}

async function assess(characterId: string): Promise<void> {
  // Where the port does not offer the assessment, the answer is undefined and counts as a refusal.
  const answer = await loginCard().ensureRankedCharacterAssessment?.(characterId);
  if (!answer?.ok) throw new Error(answer?.message || '所选角色未通过服务器实战战力评估。');
}

function ticketOf(
  { ticket, humanWaitMs }: RankedMatchmakingReply,
  held: { ticketId: string; zoneLabel: string },
) {
  const ticketId = ticket?.ticketId || held.ticketId;
  if (!ticketId) throw new Error('匹配服务器未返回队列凭据。');
  return {
    ticketId,
    joinedAt: ticket?.joinedAt || isoTime(Date.now()),
    zoneLabel: ticket?.zoneLabel || held.zoneLabel,
    humanWaitMs,
  };
}

function offerOf(reply: RankedMatchmakingReply, match: RankedMatch): Partial<RankedMatchmakingState> {
  // The state serves as the held ticket, so an offer that repeats no ticket id still belongs to
  // the one being polled.
  const ticket = ticketOf(reply, state);
  return {
    status: 'requires_acceptance',
    ...ticket,
    match,
    acceptanceDeadline: match.acceptanceDeadline,
    acceptancePending: ownEntry(match.acceptance, ticket.ticketId) === 'accepted',
    error: '',
  };
}

/** An answer that comes when its ticket has been given up, replaced or used is dropped. */
const holds = (ticketId: string): boolean => isQueued() && state.ticketId === ticketId;

/**
 * Changes and draws without touching the stored record; keep() also brings that record into line.
 */
function show(changes: Partial<RankedMatchmakingState>): void {
  changeRankedState(changes);
  renderRankedMatchmakingState();
}

function keep(changes: Partial<RankedMatchmakingState>): void {
  show(changes);
  persistRankedMatchmakingState();
}
