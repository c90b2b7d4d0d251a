// Scores on their way to the leaderboard. One leaves the outbox only when the server has confirmed it.
import { copyJson, listOf, parseJson, recordOf } from '../../base/json.ts';
import { appendLimited } from '../../base/lists.ts';
import { atLeastZero, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { LONGEST_ERROR, UNREACHABLE, type VelinScoreUploadResult } from './score-server.ts';
import { describeFixedResult, readScoreSubmission, type VelinScoreSubmission } from './submission.ts';

/**
 * Keeps finished scores in storage until the server has confirmed them. enqueue checks a
 * submission, files it under card key and run id and writes the queue; flush uploads the items
 * that are due, one after another, then writes once and sums up. A failed upload stays queued with
 * a growing wait, and a conflict stays until a forced flush. submit joins the two for a single
 * score. All of them share one map, read from storage on first use.
 */
export const VELIN_SCORE_OUTBOX_STORAGE_KEY = 'vesk-velin-score-outbox-v1';
/**
 * readItems accepts only this exact schema. With another value a stored queue reads as empty, and
 * the next write replaces it.
 */
const VELIN_SCORE_OUTBOX_SCHEMA = 'vesk.velin.score-outbox.v1';

export interface VelinScoreOutboxItem {
  key: string;
  payload: VelinScoreSubmission;
  /**
   * A pending item is tried again by itself once its wait is over. A conflict is sent only by a
   * forced flush.
   */
  status: 'pending' | 'conflict';
  queuedAt: number;
  updatedAt: number;
  /**
   * Sets the length of the next wait, and survives a reload with the rest of the item.
   */
  attemptCount: number;
  lastAttemptAt: number;
  /** Before this moment only a forced flush tries again. */
  nextRetryAt: number;
  lastError: string;
  lastHttpStatus: number;
  /** Other results that came under the same key, the oldest first. */
  conflictingPayloads: VelinScoreSubmission[];
}

export interface QueuedScore extends VelinScoreOutboxItem {
  /** False when storage refused: the score then lives only as long as the page. */
  durable: boolean;
}

export interface FlushOptions {
  /** Also what was refused, and what is not due yet. */
  force?: boolean;
  onlyKey?: string;
}

export interface FlushResult extends VelinScoreUploadResult {
  key: string;
  cardKey: string;
  runId: string;
}

export interface VelinScoreFlushSummary {
  ok: boolean;
  attempted: number;
  synced: number;
  pending: number;
  conflicts: number;
  remaining: number;
  results: FlushResult[];
}

export interface VelinScoreOutbox {
  /** Throws where the record is incomplete. */
  enqueue(submission: VelinScoreSubmission): QueuedScore;
  flush(options?: FlushOptions): Promise<VelinScoreFlushSummary>;
  /** Queues the score and uploads it at once. */
  submit(submission: VelinScoreSubmission): Promise<{
    queued: QueuedScore;
    summary: VelinScoreFlushSummary;
    result: FlushResult | undefined;
    remaining: number;
  }>;
  list(): VelinScoreOutboxItem[];
}

export interface OutboxPorts {
  /**
   * write answers whether the value was stored; enqueue passes that answer on as durable.
   */
  storage: { read(key: string): string | null; write(key: string, value: string): boolean };
  now(): number;
  upload(submission: VelinScoreSubmission): Promise<VelinScoreUploadResult>;
}

const MAX_CONFLICT_PAYLOADS = 3;
const FIRST_RETRY_MS = 3000;
/**
 * Caps the wait at 3000 × 2^6 = 192000 ms, reached with the seventh failed attempt.
 */
const MOST_DOUBLINGS = 6;

export function createVelinScoreOutbox({ storage, now, upload }: OutboxPorts): VelinScoreOutbox {
  // Every operation works on this one map, by key, so flushes that overlap neither lose a score nor bring one back.
  let loaded: Map<string, VelinScoreOutboxItem> | undefined;
  const items = () => {
    // Storage is read once. From then on the map is what counts, and each write stores the whole
    // of it.
    loaded ??= readItems(storage.read(VELIN_SCORE_OUTBOX_STORAGE_KEY));
    return loaded;
  };
  const write = () =>
    storage.write(
      VELIN_SCORE_OUTBOX_STORAGE_KEY,
      JSON.stringify({
        schema: VELIN_SCORE_OUTBOX_SCHEMA,
        version: 1,
        items: [...items().values()],
        updatedAt: now(),
      }),
    );

  function enqueue(submission: VelinScoreSubmission): QueuedScore {
    // The checked and shortened copy is what gets queued, so the key and later comparisons rest on
    // the same form that readItems produces after a reload.
    const payload = readScoreSubmission(submission);
    if (!payload) throw new Error('维林事变排行榜记录不完整，无法进入待上传队列。');
    // A known key keeps its first payload, its attempts and its status. Submitting the same result
    // twice therefore adds no second item and does not reset the wait.
    const item = items().get(keyOf(payload)) ?? createItem(payload, { queuedAt: now() });
    // A new item is compared with its own payload and matches. For a known key, a changed nickname
    // is no conflict, but a different score, outcome, ending or ledger is.
    if (describeFixedResult(item.payload) !== describeFixedResult(payload)) noteConflict(item, payload);
    item.updatedAt = now();
    items().set(item.key, item);
    // The caller gets a copy, so changing it does not touch the queue.
    return { ...copyJson(item), durable: write() };
  }

  async function attempt(item: VelinScoreOutboxItem): Promise<FlushResult> {
    // Counted before the upload, so noteFailure already sees 1 after the first failure and sets
    // the shortest wait.
    item.attemptCount += 1;
    item.lastAttemptAt = now();
    const result = await upload(item.payload);
    if (result.ok) items().delete(item.key);
    else noteFailure(item, result, now());
    return { key: item.key, cardKey: item.payload.cardKey, runId: item.payload.runId, ...result };
  }

  async function flush({ force = false, onlyKey }: FlushOptions = {}): Promise<VelinScoreFlushSummary> {
    const results: FlushResult[] = [];
    // The keys are copied before the first await, so items added or removed during an upload do
    // not disturb the loop.
    for (const key of onlyKey ? [onlyKey] : [...items().keys()]) {
      // Looked up again for each key, because an overlapping flush may have delivered and deleted
      // the item in the meantime.
      const item = items().get(key);
      if (item && (force || isDue(item, now()))) results.push(await attempt(item));
    }
    // Written even when nothing was due, and only after the last upload. A page closed before this
    // keeps the older stored state, so a delivered score may be sent again.
    write();
    return summarize(results, items().size);
  }

  return {
    enqueue,
    flush,
    async submit(submission) {
      const queued = enqueue(submission);
      // Forced, so neither a running wait nor an earlier conflict holds the upload back. The key
      // keeps other queued scores out of it.
      const summary = await flush({ force: true, onlyKey: queued.key });
      return { queued, summary, result: summary.results[0], remaining: summary.remaining };
    },
    list: () => copyJson([...items().values()]),
  };
}

function keyOf({ cardKey, runId }: VelinScoreSubmission): string {
  return `${cardKey}:${runId}`;
}

function isDue({ status, nextRetryAt }: VelinScoreOutboxItem, now: number): boolean {
  return status === 'pending' && nextRetryAt <= now;
}

function noteConflict(item: VelinScoreOutboxItem, other: VelinScoreSubmission): void {
  // The first payload stays the one that is uploaded. The differing one is only kept beside it,
  // within the limit of three.
  item.status = 'conflict';
  item.lastError = '同一行动编号出现了不同的结算内容，已保留双方数据等待恢复。';
  item.conflictingPayloads = appendLimited(item.conflictingPayloads, other, MAX_CONFLICT_PAYLOADS);
}

function noteFailure(item: VelinScoreOutboxItem, result: VelinScoreUploadResult, now: number): void {
  item.status = result.conflict ? 'conflict' : 'pending';
  item.lastError = result.error || UNREACHABLE;
  item.lastHttpStatus = result.status;
  item.updatedAt = now;
  // The wait doubles with each failure: 3 s after the first attempt, 6 s after the second, 12 s
  // after the third. Conflicts get a time as well, but isDue passes them over whatever it says.
  item.nextRetryAt = now + FIRST_RETRY_MS * 2 ** Math.min(MOST_DOUBLINGS, item.attemptCount - 1);
}

function summarize(results: FlushResult[], remaining: number): VelinScoreFlushSummary {
  const attempted = results.length;
  const synced = results.filter(({ ok }) => ok).length;
  const conflicts = results.filter(({ conflict }) => conflict).length;
  // Counts only items tried in this flush that are neither confirmed nor refused. Items that were
  // not due appear in remaining alone.
  const pending = attempted - synced - conflicts;
  // A flush with nothing to send is ok, since 0 of 0 were synced.
  return { ok: synced === attempted, attempted, synced, pending, conflicts, remaining, results };
}

function readItems(stored: string | null): Map<string, VelinScoreOutboxItem> {
  const { schema, items } = recordOf(parseJson(stored));
  const found = new Map<string, VelinScoreOutboxItem>();
  for (const entry of schema === VELIN_SCORE_OUTBOX_SCHEMA ? listOf(items).map(recordOf) : []) {
    const payload = readScoreSubmission(entry.payload);
    // The key is worked out from the payload again and the stored one ignored. Of two entries with
    // the same key the first is kept; an entry with an unreadable payload is dropped.
    if (payload && !found.has(keyOf(payload))) found.set(keyOf(payload), createItem(payload, entry));
  }
  return found;
}

function createItem(
  payload: VelinScoreSubmission,
  known: Partial<Record<keyof VelinScoreOutboxItem, unknown>>,
): VelinScoreOutboxItem {
  // Serves new and stored items alike. A new one gives only queuedAt, and its missing numbers take
  // the same path as damaged ones from storage.
  const amount = (value: unknown) => atLeastZero(toNumber(value));
  return {
    key: keyOf(payload),
    payload,
    status: known.status === 'conflict' ? 'conflict' : 'pending',
    queuedAt: amount(known.queuedAt),
    updatedAt: amount(known.updatedAt),
    attemptCount: amount(known.attemptCount),
    lastAttemptAt: amount(known.lastAttemptAt),
    nextRetryAt: amount(known.nextRetryAt),
    lastError: toSafeText(known.lastError).slice(0, LONGEST_ERROR),
    lastHttpStatus: amount(known.lastHttpStatus),
    conflictingPayloads: listOf(known.conflictingPayloads)
      .flatMap((other) => readScoreSubmission(other) ?? [])
      .slice(-MAX_CONFLICT_PAYLOADS),
  };
}
