// The ranked queue. It lives in memory and has no timer: each request first settles what time has brought.
import { randomUUID } from 'node:crypto';
import type { OnlineRoom, SeatCharacter } from '../../game/online/types.ts';
import { settings } from '../settings.ts';
import { cpuOpponentFor, powerOfSeat } from './cpu-opponent.ts';

/** Who has not called for longer is not offered to anybody. */
const PRESENT_MS = 15_000;
const ACCEPTANCE_MS = 20_000;
const FORGOTTEN_MS = 600_000;
/** So long only an opponent of similar power suits him. */
const CHOOSY_MS = 10_000;
const MOST_TIMES_AS_STRONG = 3;

export interface RankedEntrant {
  playerId: string;
  displayName: string;
  /** Empty for the CPU. */
  cardId: string;
  character: SeatCharacter;
}

export interface Application extends RankedEntrant {
  zoneLabel: string;
  wantsPeopleOnly: boolean;
}

export interface Ticket extends Application {
  power: number;
  ticketId: string;
  joinedAt: number;
  calledAt: number;
  match?: Match | undefined;
}

export interface Match {
  matchId: string;
  opponentType: 'human' | 'cpu';
  entrants: [RankedEntrant, RankedEntrant];
  accepted: Set<RankedEntrant>;
  deadline: number;
  /** Made when both have accepted. */
  room?: OnlineRoom;
}

/** In the order of their joining. */
const tickets = new Map<string, Ticket>();

export function joinQueue(application: Application, now: number): Ticket {
  settleTime(now);
  for (const earlier of tickets.values()) if (earlier.cardId === application.cardId) leaveQueue(earlier);
  const power = powerOfSeat(application.character);
  const ticket = { ...application, power, ticketId: `ticket_${randomUUID()}`, joinedAt: now, calledAt: now };
  tickets.set(ticket.ticketId, ticket);
  return ticket;
}

export function findTicket(ticketId: string, now: number): Ticket | undefined {
  settleTime(now);
  return tickets.get(ticketId);
}

export function lookForMatch(ticket: Ticket, now: number): void {
  if (ticket.match) return;
  // Where the CPU comes sooner, any person still comes before it.
  const isChoosy = now - ticket.joinedAt < Math.min(CHOOSY_MS, settings.rankedHumanWaitMs);
  const waiting = [...tickets.values()].filter(
    ({ match, cardId, playerId, calledAt }) =>
      !match && cardId !== ticket.cardId && playerId !== ticket.playerId && now - calledAt <= PRESENT_MS,
  );
  const similar = waiting.find(({ power }) => isSimilar(power, ticket.power));
  const other = similar ?? (isChoosy ? undefined : waiting[0]);
  if (other) {
    ticket.match = propose(other, ticket, 'human', now);
    other.match = ticket.match;
  } else if (!ticket.wantsPeopleOnly && cpuFallbackIn(ticket, now) === 0) {
    const cpu = cpuOpponentFor(ticket);
    ticket.match = propose(ticket, cpu, 'cpu', now);
    ticket.match.accepted.add(cpu);
  }
}

const isSimilar = (one: number, other: number): boolean =>
  Math.max(one, other) <= MOST_TIMES_AS_STRONG * Math.min(one, other);

export const cpuFallbackIn = ({ joinedAt }: Ticket, now: number): number =>
  Math.max(0, joinedAt + settings.rankedHumanWaitMs - now);

export function acceptMatch(ticket: Ticket, openRoom: (match: Match) => OnlineRoom): void {
  const { match } = ticket;
  if (!match) return;
  match.accepted.add(ticket);
  if (match.accepted.size === match.entrants.length) match.room ??= openRoom(match);
}

/** Whoever was to meet him waits again, in his old place. A battle that has begun is the room's affair. */
export function leaveQueue({ ticketId, match }: Ticket): void {
  tickets.delete(ticketId);
  if (!match || match.room) return;
  for (const other of tickets.values()) if (other.match === match) other.match = undefined;
}

function settleTime(now: number): void {
  const isOver = (ticket: Ticket): boolean => {
    const { match, calledAt } = ticket;
    const isLate = match && !match.accepted.has(ticket) && now > match.deadline;
    return isLate || now - calledAt > FORGOTTEN_MS;
  };
  for (const ticket of [...tickets.values()].filter(isOver)) leaveQueue(ticket);
}

function propose(
  one: RankedEntrant,
  other: RankedEntrant,
  opponentType: Match['opponentType'],
  now: number,
): Match {
  return {
    matchId: `match_${randomUUID().slice(0, 8)}`,
    opponentType,
    entrants: [one, other],
    accepted: new Set(),
    deadline: now + ACCEPTANCE_MS,
  };
}
