// What happened on the page lately: events, errors and requests, each list with room for so many.
import { cleanText, cleanValue } from './redaction.ts';

export interface EventEntry {
  at: string;
  kind: string;
  detail: unknown;
}

export interface RequestEntry {
  at: string;
  path: string;
  method: string;
  status: number | 'network-error';
  ok: boolean;
  /** From the reply's head; a request that failed has its reason instead. */
  requestId?: string;
  errorText?: string;
  durationMs: number;
}

export const events: EventEntry[] = [];
export const errors: EventEntry[] = [];
export const requests: RequestEntry[] = [];

export const recordEvent = (kind: string, detail: unknown = {}): EventEntry =>
  append(events, 500, entryOf(kind, detail));

export const recordError = (kind: string, detail: unknown): EventEntry =>
  append(errors, 100, entryOf(kind, detail));

export const recordRequest = (request: Omit<RequestEntry, 'at'>): RequestEntry =>
  append(requests, 200, { at: new Date().toISOString(), ...request });

function entryOf(kind: string, detail: unknown): EventEntry {
  return { at: new Date().toISOString(), kind: cleanText(kind, 80), detail: cleanValue(detail) };
}

function append<Entry>(buffer: Entry[], room: number, entry: Entry): Entry {
  buffer.push(entry);
  if (buffer.length > room) buffer.splice(0, buffer.length - room);
  return entry;
}
