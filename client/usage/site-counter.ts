// How often the whole site was opened: asked of the game server, and of a public hit counter when it is silent.
import { messageOf } from '../../game/base/errors.ts';
import { recordOf } from '../../game/base/json.ts';
import { dayInChina } from '../../game/base/time.ts';
import { deployment } from '../platform/deployment.ts';
import { fetchWithin, jsonPost } from '../platform/http.ts';

/**
 * Obtains two numbers, the openings of the whole site and those of today, from one of two
 * counters. Each request goes first to the official origin's own endpoint; a timeout, a bad status
 * or an unreadable reply there sends it on to the public hit counter. Whatever form the answer
 * has, JSON or an HTML title, it ends as the same record of counts, marked when the second counter
 * supplied it. Only when both fail does the caller get an error. Nothing is stored here, and
 * whether to ask at all is a separate question for the caller.
 */
export const GLOBAL_USAGE_COUNTER = {
  provider: 'vesk-life-ai-worker',
  domain: deployment.siteId,
  canonicalUrl: `${deployment.officialOrigin}/`,
  endpoint: '/api/usage-stats',
  httpsProxyOrigin: deployment.officialOrigin,
  fallbackProvider: deployment.hitCounter.provider,
  fallbackEndpoint: deployment.hitCounter.url,
  requestTimeoutMs: 12_000,
  allowedHosts: deployment.officialHosts,
  timezone: 'Asia/Shanghai',
  utcOffsetMinutes: 480,
  label: 'open',
} as const;

const UNAVAILABLE = '统计接口不可用';

export interface UsageCounts {
  totalCount: number;
  todayCount: number;
  provider?: string;
  dashboardUrl?: string;
  fallbackUsed?: true;
  fallbackReason?: string;
}

/**
 * Sent with each request to the game server, so that the day does not depend on the visitor's own
 * time zone.
 */
export interface UsageTimeMeta {
  timezone: string;
  utcOffsetMinutes: number;
  /** The day on which an opening counts, as YYYY-MM-DD. */
  dayKey: string;
}

/** Only the official site counts its visitors; a local preview asks nobody. */
export function shouldSyncGlobalUsageCounter(): boolean {
  // `hostname` has no port, so entries in the list must be bare host names.
  return GLOBAL_USAGE_COUNTER.allowedHosts.includes(window.location.hostname);
}

/**
 * An offset of 480 minutes is eight hours: at 17:00 UTC it is already 01:00 of the next day there.
 */
export function buildUsageCounterTimeMeta(now = new Date()): UsageTimeMeta {
  const { timezone, utcOffsetMinutes } = GLOBAL_USAGE_COUNTER;
  return { timezone, utcOffsetMinutes, dayKey: dayInChina(now.getTime()) };
}

function buildWorkerUsageStatsUrl(): string {
  const { endpoint, httpsProxyOrigin, domain } = GLOBAL_USAGE_COUNTER;
  // The address is absolute, so it does not depend on where the page is served. A plain read has
  // no body, which is why site and day stand in the query.
  return withQuery(new URL(endpoint, httpsProxyOrigin), { site: domain, ...buildUsageCounterTimeMeta() });
}

/** Counts one opening of the site. */
export const recordGlobalVisit = (): Promise<UsageCounts> => askCounters(true);

/** Reads the counts without counting. */
export const fetchGlobalVisitStats = (): Promise<UsageCounts> => askCounters(false);

function askCounters(increment: boolean): Promise<UsageCounts> {
  // The first function is async, so even an error thrown while the address is built arrives here
  // as a rejection.
  return requestWorkerUsageStats({ increment }).catch(requestFallbackUsageStats);
}

/** Asks the game server's own counter. */
async function requestWorkerUsageStats({ increment = false } = {}): Promise<UsageCounts> {
  const { domain, canonicalUrl, label } = GLOBAL_USAGE_COUNTER;
  // `increment` can be fixed to true because this body is sent only when a visit is to be counted.
  // Otherwise the spread below adds nothing and the request stays a GET.
  const body = { site: domain, url: canonicalUrl, label, ...buildUsageCounterTimeMeta(), increment: true };
  const response = await fetchUsageStatsWithTimeout(buildWorkerUsageStatsUrl(), {
    cache: 'no-store',
    ...(increment && jsonPost(body)),
  });
  // `fetch` resolves on an error status too; without this throw the second counter would not be
  // asked.
  if (!response.ok) throw new Error(`Worker HTTP ${response.status}`);
  return readCounts(await response.json(), 'Worker 统计接口返回格式异常');
}

/** The public hit counter's answer, marked as such; fails with both reasons when it is silent too. */
async function requestFallbackUsageStats(serverError: unknown): Promise<UsageCounts> {
  try {
    // The await inside the `try` lets the catch below see a failure. The marks follow the spread,
    // so they win over a provider named in the reply.
    return {
      ...(await requestHitsCounterUsageStats()),
      provider: GLOBAL_USAGE_COUNTER.fallbackProvider,
      fallbackUsed: true,
      fallbackReason: messageOf(serverError, 'Worker 统计接口不可用'),
    };
  } catch (error) {
    throw new Error(
      `Worker: ${messageOf(serverError, UNAVAILABLE)}；备用统计: ${messageOf(error, UNAVAILABLE)}`,
    );
  }
}

async function requestHitsCounterUsageStats(): Promise<UsageCounts> {
  const { fallbackEndpoint, canonicalUrl, label } = GLOBAL_USAGE_COUNTER;
  // Without an address the second counter counts as failed, and the caller joins this reason to
  // the first.
  if (!fallbackEndpoint) throw new Error(UNAVAILABLE);
  const address = withQuery(new URL(fallbackEndpoint), { url: canonicalUrl, label });
  const options: RequestInit = { cache: 'no-store', referrerPolicy: 'no-referrer' };
  return parseHitsCounterUsageResponse(await fetchUsageStatsWithTimeout(address, options));
}

/** Reads JSON, or a page whose title says "open: today / total". */
export async function parseHitsCounterUsageResponse(response: Response): Promise<UsageCounts> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const problem = '统计接口返回格式异常';
  // The header may carry more than the type, such as a charset, so it is searched and not
  // compared.
  if (response.headers.get('content-type')?.includes('application/json'))
    return readCounts(await response.json(), problem);
  // Today comes first: `<title>open: 12 / 3,456</title>` gives 12 for today and 3456 in total.
  // Backslashes are doubled because the pattern is built from a string.
  const title = new RegExp(
    `<title[^>]*>\\s*${GLOBAL_USAGE_COUNTER.label}\\s*:\\s*([\\d,]+)\\s*/\\s*([\\d,]+)\\s*</title>`,
    'i',
  ).exec(await response.text());
  if (!title) throw new Error(problem);
  return {
    todayCount: parseUsageNumber(title[1]),
    totalCount: parseUsageNumber(title[2]),
    dashboardUrl: new URL('/', GLOBAL_USAGE_COUNTER.fallbackEndpoint || window.location.href).href,
  };
}

function fetchUsageStatsWithTimeout(address: string, options: RequestInit): Promise<Response> {
  // The limit follows the spread, so no caller can override it. Each request has its own 12,000
  // ms, and asking both counters can take twice that.
  return fetchWithin(address, {
    ...options,
    timeoutMs: Math.max(1000, GLOBAL_USAGE_COUNTER.requestTimeoutMs),
    timeoutReason: new Error('统计请求超时'),
  });
}

function readCounts(reply: unknown, problem: string): UsageCounts {
  const counts = recordOf(reply);
  const { totalCount, todayCount, provider, dashboardUrl } = counts;
  // The total must be a real number; a missing one or the string "12" is refused. Today's count is
  // less strict: "5" becomes 5, and what is no number becomes 0.
  if (!Number.isFinite(totalCount)) throw new Error(problem);
  return {
    totalCount: Number(totalCount),
    todayCount: Number(todayCount) || 0,
    ...(typeof provider === 'string' && { provider }),
    ...(typeof dashboardUrl === 'string' && { dashboardUrl }),
  };
}

/** The number that the text's digits form; "1,234" is 1234, a text without digits 0. */
const parseUsageNumber = (value: unknown): number => Number(String(value ?? '').replace(/\D/g, ''));

function withQuery(address: URL, query: object): string {
  // `set` replaces a parameter of the same name already in the address, and it encodes the value.
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, String(value));
  return address.href;
}
