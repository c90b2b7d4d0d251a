// The entry queue: only so many players may start up at the same time. The others poll with their ticket and
// move forward as those before them report that they are in, leave, or take too long.
import { randomUUID } from 'node:crypto';
import { Refusal, type Route, textOf } from './http.ts';
import { settings } from './settings.ts';

/** A start-up that never reports back frees its place after this time. */
const STARTING_FOR_AT_MOST_MS = 90_000;
/** Who stops polling has left the line. */
const SILENT_FOR_AT_MOST_MS = 15_000;
const MOST_WAITING = 10_000;

const starting = new Map<string, { groupId: string; until: number }>();
/** Tickets in the order of their arrival, with the time at which each was last heard. */
const waiting = new Map<string, number>();
let group = { id: randomUUID(), size: 0 };

export const askForAdmission: Route = ({ url }) => {
  const ticket = readTicket(url.searchParams.get('ticket'));
  const now = Date.now();
  forgetTheGone(now);
  const own = starting.get(ticket);
  if (own) return { body: { ok: true, admitted: true, ticket, groupId: own.groupId } };
  if (!waiting.has(ticket) && waiting.size >= MOST_WAITING)
    throw new Refusal(503, 'admission-full', '当前访问人数过多，请稍候重试。');
  waiting.set(ticket, now);
  const ahead = [...waiting.keys()].indexOf(ticket);
  if (ahead < settings.admitAtOnce - starting.size) {
    waiting.delete(ticket);
    const groupId = nextGroupId();
    starting.set(ticket, { groupId, until: now + STARTING_FOR_AT_MOST_MS });
    return { body: { ok: true, admitted: true, ticket, groupId } };
  }
  return {
    status: 202,
    body: {
      ok: true,
      admitted: false,
      ticket,
      queuePosition: ahead + 1,
      pollAfterMs: Math.min(5000, 800 + ahead * 40),
    },
  };
};

export const completeAdmission: Route = async ({ readBody }) => {
  const body = await readBody();
  const ticket = readTicket(textOf(body, 'ticket'));
  if (body.complete !== true) throw new Refusal(400, 'invalid-field', '缺少或无效的字段：complete。');
  return { body: { ok: true, completed: starting.delete(ticket) } };
};

function readTicket(ticket: string | null): string {
  if (ticket && /^[\w-]{8,100}$/.test(ticket)) return ticket;
  throw new Refusal(400, 'invalid-ticket', '入口凭据无效，请刷新页面。');
}

function forgetTheGone(now: number): void {
  for (const [ticket, { until }] of starting) if (until < now) starting.delete(ticket);
  for (const [ticket, heard] of waiting) if (heard + SILENT_FOR_AT_MOST_MS < now) waiting.delete(ticket);
}

/** Players are let in by groups of as many as may start at once. */
function nextGroupId(): string {
  if (group.size >= settings.admitAtOnce) group = { id: randomUUID(), size: 0 };
  group.size += 1;
  return group.id;
}
