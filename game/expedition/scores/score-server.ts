// What is said to the leaderboard's server and what its replies mean. The origins are asked one after another.
import { messageOf } from '../../base/errors.ts';
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { toSafeText } from '../../base/text.ts';
import { readLeaderboard, type VelinLeaderboard } from './leaderboard.ts';
import type { VelinScoreSubmission } from './submission.ts';

/**
 * Uploads scores and fetches the leaderboard over a link that the caller supplies. Both go through
 * the origins in order and stop at the first good answer or at a reply that settles the matter.
 * uploadScore turns rejected requests into results, while fetchLeaderboard throws its last
 * failure. judgeUpload decides what a reply means for a score: confirmed, refused, or worth
 * another attempt.
 */
export const UNREACHABLE = '排行榜服务暂时不可达。';
export const LONGEST_ERROR = 500;

/** The way to the server. Its requests reject where the network fails or time runs out. */
export interface ScoreLink {
  origins(): string[];
  post(endpoint: string, submission: VelinScoreSubmission): Promise<ScoreReply>;
  get(endpoint: string): Promise<ScoreReply>;
}

export interface ScoreReply {
  status: number;
  data: unknown;
}

export interface VelinScoreUploadResult {
  /** Only when the server has confirmed this very run. */
  ok: boolean;
  retryable: boolean;
  /** The server has refused the run; asking again unchanged will not help. */
  conflict: boolean;
  /** 0 when no reply came. */
  status: number;
  endpoint: string;
  error: string;
  data?: unknown;
}

/**
 * Built while the module loads. failure is hoisted, but it reads LONGEST_ERROR, so that constant
 * has to stay above this line.
 */
export const NO_NETWORK = failure('', 0, '当前环境不支持网络请求。');

export interface PageWhereabouts {
  /** Empty unless the page is served from this very machine. */
  loopbackOrigin: string;
  isPlainHttp: boolean;
  nativeApp: boolean;
}

export function buildVelinApiOrigins(
  { loopbackOrigin, isPlainHttp, nativeApp }: PageWhereabouts,
  server: { secure: string; plain: string },
): string[] {
  // The order is the order of asking: this machine first, then the secure server, then the plain
  // one. A native app skips the first and always gets the plain one as a last resort; a page
  // served over https never gets it, as browsers block such requests.
  const origins = [
    nativeApp ? '' : loopbackOrigin,
    server.secure,
    nativeApp || isPlainHttp ? server.plain : '',
  ];
  // Trailing slashes go, so that appending /api gives a single slash and two spellings of one
  // origin count as the same. Origins left empty drop out.
  return distinct(origins.map((origin) => origin.trim().replace(/\/+$/, '')).filter(Boolean));
}

export async function uploadScore(
  link: ScoreLink,
  submission: VelinScoreSubmission,
): Promise<VelinScoreUploadResult> {
  // This is the answer when there are no origins at all.
  let result = failure('', 0, UNREACHABLE);
  for (const endpoint of link.origins().map((origin) => `${origin}/api/velin-score`)) {
    result = await link.post(endpoint, submission).then(
      (reply) => ({ ...judgeUpload(endpoint, reply, submission), data: reply.data }),
      (error) => failure(endpoint, 0, messageOf(error, 'network error')),
    );
    // A refusal ends the round like a success does. After any other failure the next origin is
    // asked, and the result of the last one asked is returned.
    if (result.ok || result.conflict) break;
  }
  return result;
}

/** Rejects with the last failure when no origin gives a board. */
export async function fetchLeaderboard(
  link: ScoreLink,
  cardKey = '',
): Promise<{ ok: true; endpoint: string; data: VelinLeaderboard }> {
  // A blank key gives an empty string, so the address carries no query.
  const query = cardKey.trim() && `?cardKey=${encodeURIComponent(cardKey.trim())}`;
  let lastFailure: unknown = new Error(UNREACHABLE);
  for (const endpoint of link.origins().map((origin) => `${origin}/api/velin-leaderboard${query}`)) {
    try {
      const reply = await link.get(endpoint);
      const data = isSuccess(reply) ? readLeaderboard(reply.data) : undefined;
      if (data) return { ok: true, endpoint, data };
      lastFailure = new Error(isSuccess(reply) ? '排行榜服务器返回了无效数据。' : errorOf(reply));
      // A 2xx reply with unreadable data, a 404 or a 503 leads to the next origin. A 401 ends the
      // search, and its error is the one thrown.
      if (!mayDoBetterElsewhere(reply)) break;
    } catch (error) {
      lastFailure = error;
    }
  }
  throw lastFailure;
}

const REFUSALS: readonly number[] = [400, 401, 403, 409, 422];
const NOT_HERE_OR_NOT_NOW: readonly number[] = [404, 405, 429];

function judgeUpload(
  endpoint: string,
  reply: ScoreReply,
  sent: VelinScoreSubmission,
): VelinScoreUploadResult {
  const { status } = reply;
  // The listed statuses put the score in conflict, which takes it out of the automatic retries.
  // Others, such as 404, 429 or 500, leave it pending.
  if (REFUSALS.includes(status))
    return { ...failure(endpoint, status, errorOf(reply)), retryable: false, conflict: true };
  if (!isSuccess(reply)) return failure(endpoint, status, errorOf(reply));
  // A 2xx status alone does not confirm a score. Without this check the outbox would delete a
  // score for a reply that names another run or none.
  if (!isReceiptFor(sent, recordOf(reply.data)))
    return failure(endpoint, status, '排行榜服务器回执不完整，成绩仍保留在待上传队列。');
  return { ok: true, retryable: true, conflict: false, status, endpoint, error: '' };
}

function isReceiptFor(sent: VelinScoreSubmission, { ok, run }: Readonly<JsonRecord>): boolean {
  const { runId, cardKey } = recordOf(run);
  // Both ids have to match, since the outbox also tells its items apart by card key and run id
  // together.
  return ok === true && toSafeText(runId) === sent.runId && toSafeText(cardKey) === sent.cardKey;
}

function failure(endpoint: string, status: number, error: string): VelinScoreUploadResult {
  return {
    ok: false,
    retryable: true,
    conflict: false,
    status,
    endpoint,
    error: error.slice(0, LONGEST_ERROR),
  };
}

function isSuccess({ status }: ScoreReply): boolean {
  return status >= 200 && status < 300;
}

function mayDoBetterElsewhere(reply: ScoreReply): boolean {
  return isSuccess(reply) || reply.status >= 500 || NOT_HERE_OR_NOT_NOW.includes(reply.status);
}

function errorOf({ status, data }: ScoreReply): string {
  // Falls back to the bare status, such as HTTP 502, when the reply carries no error text.
  return toSafeText(recordOf(data).error) || `HTTP ${status}`;
}
