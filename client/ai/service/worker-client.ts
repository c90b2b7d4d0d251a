// `VeskAiWorkerClient`: JSON requests to an AI endpoint that has a global and a mainland address.
import { describeError } from '../../../game/base/errors.ts';
import { type JsonRecord, listOf, recordOf } from '../../../game/base/json.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';
import { createDependencyRing } from '../../../game/registry/facade.ts';
import { readJsonRecord } from '../../platform/http.ts';
import { normalizeEndpoint } from './endpoint-address.ts';

/**
 * Sends JSON to one address, or tries several in turn until one answers. The candidates come from
 * the options, and the caller's factory makes the request for each. A refused request throws an
 * error that carries its status, and that status decides whether the next candidate gets a try.
 * Functions registered on the client take the place of the platform's fetch and timers.
 */
export interface EndpointCandidate {
  id: 'global' | 'cn';
  label: string;
  endpoint: string;
}

export interface EndpointFailure {
  candidate: EndpointCandidate;
  message: string;
  status: number | null;
}

type CandidateOptions = Partial<
  Record<'mode' | 'globalEndpoint' | 'cnEndpoint' | 'globalLabel' | 'cnLabel', string>
>;

interface RequestOptions extends Pick<RequestInit, 'method' | 'body' | 'cache'> {
  httpRequest?: typeof fetch;
  /** Covers the reply's head, not its body. */
  timeoutMs?: number;
  headers?: Record<string, string>;
}

const namespace = 'VeskAiWorkerClient';
const expectedDependencies = Object.freeze(['httpRequest', 'setTimer', 'clearTimer']);
/**
 * Shared by the dependency ring, which is given it as its values, and by lent, which looks a
 * function up at each use. A replaced entry therefore takes effect with the next request.
 */
const registered = new Map<string, unknown>();

export const aiWorkerClient = Object.assign(
  createSubmodule(
    namespace,
    {
      layer: 'api-ai-worker-client',
      behavior: 'worker-request-wrapper',
      mutatesCombat: false,
      decidesWinner: false,
    },
    {
      normalizeEndpoint,
      buildEndpointCandidates,
      requestJson,
      postJson,
      getJson,
      requestWithFallback,
      shouldTryNextEndpoint,
    },
  ),
  { expectedDependencies },
  createDependencyRing({
    namespace,
    expectedDependencyNames: expectedDependencies,
    // A function rather than the object, because aiWorkerClient has no value yet while its own
    // initializer runs.
    self: (): unknown => aiWorkerClient,
    values: registered,
    refuse: (name) => `${namespace}: unexpected dependency '${name}'`,
  }),
);

function buildEndpointCandidates(options: CandidateOptions = {}): EndpointCandidate[] {
  const both: EndpointCandidate[] = [
    {
      id: 'global',
      label: options.globalLabel || 'global',
      endpoint: normalizeEndpoint(options.globalEndpoint),
    },
    { id: 'cn', label: options.cnLabel || 'cn', endpoint: normalizeEndpoint(options.cnEndpoint) },
  ];
  // A missing or unknown mode finds nothing and keeps both, with global first.
  const chosen = both.find(({ id }) => id === options.mode);
  // Drops empty addresses and repeats of an earlier one. If both options lead to the same address,
  // only the global candidate stays, and a failure there is not tried again under another label.
  return (chosen ? [chosen] : both).filter(
    ({ endpoint }, place, all) => endpoint && all.findIndex((other) => other.endpoint === endpoint) === place,
  );
}

async function requestJson(
  endpoint: string,
  route = '',
  options: RequestOptions = {},
): Promise<Readonly<JsonRecord>> {
  const base = normalizeEndpoint(endpoint);
  if (!base) throw new Error(`${namespace}: valid endpoint is required`);
  // Adds a slash only where a route lacks one: 'v1/ping' becomes '/v1/ping', and '/v1/ping' stays
  // as it is. An empty route adds nothing, since the pattern needs a character to follow.
  const response = await send(base + route.trim().replace(/^(?=[^/])/, '/'), options);
  const data = await readJsonRecord(response);
  if (response.ok) return data;
  const {
    error,
    reasonCode = '',
    provider = '',
    model = '',
    retryAfterMs = 0,
    promptTokens,
    promptTokenLimit,
  } = data;
  const { status } = response;
  const told = { status, data, reasonCode, provider, model, retryAfterMs, promptTokens, promptTokenLimit };
  // The status goes onto the error because shouldTryNextEndpoint reads it there. An error field
  // that is not a string is passed over for the HTTP status, but remains in data.
  throw Object.assign(new Error((typeof error === 'string' && error) || `HTTP ${status}`), told);
}

function postJson(endpoint: string, route?: string, payload?: unknown, options: RequestOptions = {}) {
  // The caller's headers come last, so one spelled the same way replaces the content type.
  const headers = { 'content-type': 'application/json', ...options.headers };
  return requestJson(endpoint, route, {
    ...options,
    method: 'POST',
    headers,
    body: JSON.stringify(payload ?? {}),
  });
}

function getJson(endpoint: string, route?: string, options: RequestOptions = {}) {
  return requestJson(endpoint, route, { ...options, method: 'GET' });
}

function shouldTryNextEndpoint(error: unknown): boolean {
  const status = statusOf(error);
  // No status means that no reply was refused, as after a network failure or a timeout. So 503 and
  // 429 move on to the next address, while 400 and 404 do not.
  return !status || status >= 500 || [401, 403, 408, 429].includes(status);
}

/**
 * Asks one candidate at a time, in the order given. On success, failures holds those that were
 * tried before; if none succeeds, the thrown error carries the same list.
 */
async function requestWithFallback<Data>(
  candidates: readonly EndpointCandidate[],
  requestFactory: (candidate: EndpointCandidate, index: number) => Promise<Data>,
  { stopOnNonRetryable = true } = {},
): Promise<{ data: Data; candidate: EndpointCandidate; failures: EndpointFailure[] }> {
  if (typeof requestFactory !== 'function')
    throw new Error(`${namespace}: requestFactory must be a function`);
  const failures: EndpointFailure[] = [];
  for (const [index, candidate] of listOf(candidates).entries()) {
    try {
      return { data: await requestFactory(candidate, index), candidate, failures };
    } catch (error) {
      failures.push({ candidate, message: describeError(error, 'request failed'), status: statusOf(error) });
      // Leaves the loop for the common throw below, so an early stop and an exhausted list fail in
      // the same form. With stopOnNonRetryable off, each candidate gets its turn whatever the
      // error.
      if (stopOnNonRetryable && !shouldTryNextEndpoint(error)) break;
    }
  }
  // Two refusals may read 'global: HTTP 503; cn: HTTP 429'. With no candidates the joined text is
  // empty, and the general message is used.
  const told = failures.map(
    ({ candidate: { label, id }, message }) => `${label || id || 'endpoint'}: ${message}`,
  );
  throw Object.assign(new Error(told.join('; ') || 'AI worker request failed'), { failures });
}

async function send(url: string, options: RequestOptions): Promise<Response> {
  const { httpRequest = lent('httpRequest', globalThis.fetch), timeoutMs = 0, ...request } = options;
  if (!httpRequest) throw new Error(`${namespace}: fetch is unavailable`);
  const limit = new AbortController();
  // A limit of 0, the default, sets no timer, and the request may then wait as long as the
  // platform lets it.
  const timer = timeoutMs > 0 ? lent('setTimer', setTimeout)(() => limit.abort(), timeoutMs) : undefined;
  try {
    // The order matters: a given method replaces GET, but nothing in the options can replace the
    // signal that the timer depends on.
    return await httpRequest(url, { method: 'GET', ...request, signal: limit.signal });
  } catch (error) {
    // Only the timer aborts this controller, so an aborted signal means that the time ran out. The
    // flag lets a caller tell this from other failures.
    throw limit.signal.aborted && error instanceof Error ? Object.assign(error, { timeout: true }) : error;
  } finally {
    // Must run once the head has arrived, because the signal still governs the body and a late
    // abort would break off its reading.
    if (timer !== undefined) lent('clearTimer', clearTimeout)(timer);
  }
}

/** Whoever registers a function promises that it does what the platform's does. */
function lent<Work>(name: string, platforms: Work): Work {
  const work = registered.get(name);
  return typeof work === 'function' ? (work as Work) : platforms;
}

function statusOf(error: unknown): number | null {
  // Anything can be thrown, so the status counts only if it is a number; otherwise the failure is
  // treated as one without a reply.
  const { status } = recordOf(error);
  return typeof status === 'number' ? status : null;
}
