// Requests with a time limit.

export interface TimedRequest extends RequestInit {
  timeoutMs: number;
  /** What the request is aborted with when its time is over. */
  timeoutReason?: unknown;
}

/** Fetches, and gives up when the time limit has passed. The limit covers the reply's head, not its body. */
export async function fetchWithin(address: string | URL, request: TimedRequest): Promise<Response> {
  const { timeoutMs, timeoutReason, ...rest } = request;
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(timeoutReason), timeoutMs);
  try {
    return await fetch(address, { ...rest, signal: controller.signal });
  } finally {
    clearTimeout(timer);
  }
}

/** The reply's JSON; a body that is none reads as undefined. */
export async function readJsonBody(response: Response): Promise<unknown> {
  try {
    return await response.json();
  } catch {
    return undefined;
  }
}
