// The addresses of ranked play. Of the opponent a player learns two names; his ids are the keys to his seat.
import { recordOf } from '../../game/base/json.ts';
import { isoTime } from '../../game/login-card/fields.ts';
import { POINTS_COMPETITION_GROUP_ZONES } from '../../game/login-card/points-terms.ts';
import { cutText } from '../../game/online/fields.ts';
import {
  QUALIFIER_STRATEGY,
  type RankedMatch,
  type RankedMatchmakingReply,
  type RankedParticipant,
} from '../../game/online/points/match.ts';
import { findSeat } from '../../game/online/room/seats.ts';
import { isBotId, normalizePlayableOnlineSide } from '../../game/online/sides.ts';
import { askingCard, requireCard } from '../accounts/asking.ts';
import { takeTurn } from '../capacity.ts';
import { ensureDuelDocuments } from '../duel-documents.ts';
import { type Answer, type Body, type Call, Refusal, type Route, requireMemory, textOf } from '../http.ts';
import { admitRankedCharacter } from '../rooms/characters.ts';
import { followTime } from '../rooms/course.ts';
import { openRankedRoom } from '../rooms/ranked.ts';
import { payDebts } from '../rooms/rewards.ts';
import { hall } from '../rooms/route.ts';
import type { Routes } from '../router.ts';
import { settings } from '../settings.ts';
import { readPointsBoards, readSeasonState } from './boards.ts';
import {
  acceptMatch,
  cpuFallbackIn,
  findTicket,
  joinQueue,
  leaveQueue,
  lookForMatch,
  type Match,
  type RankedEntrant,
  type Ticket,
} from './queue.ts';

const LONGEST_PLAYER_ID = 120;

export const pointsRoutes: Routes = {
  '/api/ranked-matchmaking/join': { POST: join },
  '/api/ranked-matchmaking/poll': { POST: poll },
  '/api/ranked-matchmaking/accept': { POST: accept },
  '/api/ranked-matchmaking/cancel': { POST: cancel },
  '/api/points-leaderboard': { GET: afterForfeits(readPointsBoards) },
  '/api/frostrend-season-2/state': { GET: afterForfeits(readSeasonState) },
};

async function join(call: Call): Promise<Answer> {
  const body = await call.readBody();
  const cardId = cutText(400, recordOf(body.identity).cardId);
  // The card is checked before the wait as well, so a call without one is refused before it takes
  // a turn.
  await takeTurn(requireCard(call, cardId).cardId);
  const account = requireCard(call, cardId); // it may have been saved anew meanwhile
  const playerId = textOf(body, 'playerId', LONGEST_PLAYER_ID);
  // Rooms let the server play for a bot id and never count it as absent, so no person may carry
  // one.
  if (isBotId(playerId)) throw new Refusal(400, 'invalid-field', '缺少或无效的字段：playerId。');
  // Must come before the character is admitted and the queue weighs it, since both may evaluate a
  // fighter.
  ensureDuelDocuments();
  const application = {
    playerId,
    cardId: account.cardId,
    displayName: account.nickname,
    character: admitRankedCharacter(textOf(recordOf(body.player), 'characterId'), account, hall.now()),
    zoneLabel: POINTS_COMPETITION_GROUP_ZONES.find(({ id }) => id === body.zoneId)?.label ?? '',
    wantsPeopleOnly: body.strategy === QUALIFIER_STRATEGY,
  };
  // A new ticket has no match yet, so this answers "waiting"; only a poll looks for an opponent.
  return answerWith(joinQueue(application, hall.now()));
}

async function poll(call: Call): Promise<Answer> {
  const ticket = ownTicket(call, await call.readBody()) ?? refuseAsExpired();
  // Set before memory is checked, so even a refused poll keeps the ticket present. After 15
  // seconds without a poll others are no longer paired with it, and after 600 it is dropped.
  ticket.calledAt = hall.now();
  // A match is a battle more. The page keeps its place and asks again.
  if (!ticket.match) requireMemory();
  lookForMatch(ticket, hall.now());
  return answerWith(ticket);
}

async function accept(call: Call): Promise<Answer> {
  const body = await call.readBody();
  const ticket = ownTicket(call, body) ?? refuseAsExpired();
  // The room opens once both have accepted, and a repeated acceptance finds the same room. The CPU
  // has accepted beforehand, so against it one call is enough.
  if (body.decision === 'accept') acceptMatch(ticket, (match) => openRankedRoom(hall, match));
  else if (!ticket.match?.room) {
    // Any other decision gives up the ticket, and a human opponent waits again. Once the room
    // exists it is too late for that, and the answer below shows the room instead.
    leaveQueue(ticket);
    return { body: { ok: true, status: 'rejected' } };
  }
  return answerWith(ticket);
}

/**
 * An unknown ticket is answered like a cancelled one, so a repeated cancel does no harm.
 */
async function cancel(call: Call): Promise<Answer> {
  const ticket = ownTicket(call, await call.readBody());
  if (ticket) leaveQueue(ticket);
  return { body: { ok: true } };
}

/** Who has fallen silent in a battle has lost it by the time a board is read. */
function afterForfeits(route: Route): Route {
  // Both steps come before the board is read, because a forfeit found here can still change
  // scores.
  return (call) => {
    payDebts();
    followTime(hall);
    return route(call);
  };
}

/** Another's ticket is as unknown as none. */
function ownTicket(call: Call, body: Body): Ticket | undefined {
  // The search settles time first, so a ticket whose acceptance ran out is already gone here.
  const ticket = findTicket(cutText(400, body.ticketId), hall.now());
  return ticket && ticket.playerId === body.playerId && askingCard(call, ticket.cardId) ? ticket : undefined;
}

/**
 * Returning never lets the callers write it after ?? and go on with a ticket that is surely there.
 */
function refuseAsExpired(): never {
  throw new Refusal(410, 'ticket-expired', '匹配已失效，请取消后重新匹配。');
}

function answerWith(ticket: Ticket): Answer {
  const { ticketId, joinedAt, zoneLabel, match } = ticket;
  // Without a match the status is "waiting", with one "requires_acceptance", and with its room
  // "matched".
  const found = match?.room ? 'matched' : 'requires_acceptance';
  const reply: RankedMatchmakingReply = {
    status: match ? found : 'waiting',
    ticket: { ticketId, joinedAt: isoTime(joinedAt), zoneLabel },
    match: match && viewMatch(match, ticket),
    humanWaitMs: settings.rankedHumanWaitMs,
    cpuFallbackInMs: cpuFallbackIn(ticket, hall.now()),
  };
  return { body: { ok: true, ...reply } };
}

/**
 * Entrants and acceptances are compared by identity: the match holds the ticket object itself, so
 * a copied ticket would be shown as its own opponent and as pending.
 */
function viewMatch(
  { entrants: [one, other], accepted, deadline, opponentType, room }: Match,
  own: Ticket,
): RankedMatch {
  const { playerId, ticketId } = own;
  // Until the room is open its id is empty and no seat is listed. Afterwards only the asking
  // player's side is given.
  return {
    roomId: room?.roomId ?? '',
    seats: room ? { [playerId]: normalizePlayableOnlineSide(findSeat(room, playerId)?.side) } : {},
    participants: {
      self: { playerId, ticketId, ...namesOf(own) },
      opponent: { playerId: '', ticketId: '', ...namesOf(one === own ? other : one) },
    },
    acceptanceDeadline: isoTime(deadline),
    acceptance: { [ticketId]: accepted.has(own) ? 'accepted' : 'pending' },
    opponentType,
  };
}

function namesOf({
  displayName,
  character,
}: RankedEntrant): Omit<RankedParticipant, 'playerId' | 'ticketId'> {
  // Fields are picked one by one, so the card id and the rest of the character stay out of the
  // reply.
  return { displayName, characterSnapshot: { displayName: character.characterSnapshot?.displayName ?? '' } };
}
