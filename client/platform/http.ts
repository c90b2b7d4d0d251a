// What the page's requests share: a time limit, JSON there and JSON back. Each client words its own refusals.
import { type JsonRecord, recordOf } from '../../game/base/json.ts';

/** Does the work, and aborts it through its signal when the time limit has passed. */
export async function withinTime<Result>(
  timeoutMs: number,
  work: (signal: AbortSignal) => Promise<Result>,
  timeoutReason?: unknown,
): Promise<Result> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(timeoutReason), timeoutMs);
  try {
    return await work(controller.signal);
  } finally {
    clearTimeout(timer);
  }
}

export interface TimedRequest extends RequestInit {
  timeoutMs: number;
  /** What the request is aborted with when its time is over. */
  timeoutReason?: unknown;
}

/** Fetches, and gives up when the time limit has passed. The limit covers the reply's head, not its body. */
export function fetchWithin(address: string | URL, request: TimedRequest): Promise<Response> {
  const { timeoutMs, timeoutReason, ...rest } = request;
  return withinTime(timeoutMs, (signal) => fetch(address, { ...rest, signal }), timeoutReason);
}

/** The part of a request that posts the body as JSON. */
export function jsonPost(body: unknown, headers: Readonly<Record<string, string>> = {}): RequestInit {
  return {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
  };
}

/** The reply's fields; a body that is no JSON record has none. */
export async function readJsonRecord(response: Response): Promise<Readonly<JsonRecord>> {
  return recordOf(await readJsonBody(response));
}

/** The reply's JSON; a body that is none reads as undefined. */
export async function readJsonBody(response: Response): Promise<unknown> {
  try {
    return await response.json();
  } catch {
    return undefined;
  }
}
