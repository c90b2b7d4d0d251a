// How far each settled run has come on its way to the board. The outbox carries the score; the run keeps the note.
import { messageOf } from '../../base/errors.ts';
import { copyJson, ownEntry } from '../../base/json.ts';
import { nowIso } from '../night.ts';
import { nightPorts } from '../ports.ts';
import type { FlushOptions, FlushResult, VelinScoreFlushSummary } from '../scores/outbox.ts';
import { UNREACHABLE } from '../scores/score-server.ts';
import type { VelinScoreSubmission } from '../scores/submission.ts';
import type { VelinLoginIdentity, VelinRankingSync, VelinSettledRun } from '../types.ts';
import { getCardRecord, updateCardRecord } from './card-record.ts';
import { getLoginIdentity } from './identity.ts';
import { updateLoginCardVelinSummary } from './profile.ts';
import { isConfirmed } from './settled-run.ts';
import { nightStep, readStore, writeStore } from './store.ts';

/**
 * Turns settled runs into score submissions, hands them to the outbox and writes what became of
 * them into each run's rankingSync note. queueStoredScoreRecovery enqueues the stored runs that
 * still wait, and flushScoreRecovery uploads and then matches the results to stored runs by card
 * key and run id. Both change the runs that readStore gives and write the store once for the whole
 * batch. afterUpload alone decides which note an upload result leaves.
 */
type Owner = Pick<VelinLoginIdentity, 'cardKey' | 'nickname' | 'cardType'>;

/**
 * A stored run may lack these fields, so gaps become 0, empty text or an empty ledger. An outcome
 * other than 'clear' goes out as 'failed'.
 */
function buildScoreSubmission(owner: Owner, run: VelinSettledRun): VelinScoreSubmission {
  return {
    cardKey: owner.cardKey,
    nickname: owner.nickname,
    cardType: owner.cardType,
    runId: run.runId,
    score: run.score ?? 0,
    outcome: run.outcome === 'clear' ? 'clear' : 'failed',
    route: run.route ?? '',
    endingId: run.endingId ?? '',
    endingTitle: run.endingTitle ?? '',
    stageId: run.stageId ?? '',
    selectedCharacter: run.selectedCharacterName ?? '',
    ledger: run.ledger ?? [],
  };
}

/** There is no key where the outbox would not take the score. */
export function queueScore(owner: Owner, run: VelinSettledRun): { key?: string; sync: VelinRankingSync } {
  try {
    const { key, durable, status, queuedAt, lastError } = nightPorts.outbox.enqueue(
      buildScoreSubmission(owner, run),
    );
    // For a date that cannot be read, toJSON gives null where toISOString would throw. A throw
    // here would report 'local-only' for a score that the outbox has already taken.
    const since = queuedAt ? new Date(queuedAt).toJSON() : null;
    return {
      key,
      sync: {
        status: durable ? status : 'memory-only',
        queuedAt: since ?? nowIso(),
        durableOutbox: durable,
        lastError,
      },
    };
  } catch (error) {
    const lastError = messageOf(error, 'queue failed');
    return { sync: { status: 'local-only', queuedAt: nowIso(), durableOutbox: false, lastError } };
  }
}

/** At every start of the page: whatever the server has not confirmed is queued. Answers how many runs that is. */
export function queueStoredScoreRecovery(): number {
  const store = readStore();
  let count = 0;
  for (const record of Object.values(store.cards))
    for (const run of record.runs.filter(isUnconfirmed)) {
      run.rankingSync = queueScore(record, run).sync;
      count += 1;
    }
  // The write is not awaited, so the count tells how many runs were queued, not that their notes
  // were stored.
  if (count > 0) void nightStep(() => writeStore(store));
  return count;
}

export async function flushScoreRecovery(options?: FlushOptions): Promise<VelinScoreFlushSummary> {
  const summary = await nightPorts.outbox.flush(options);
  // The store is read inside this step, after the upload, so that changes made during the wait are
  // not overwritten by an older copy.
  await nightStep(() => applyScoreFlushResults(summary));
  return summary;
}

/** Answers how many stored runs the results spoke of. */
function applyScoreFlushResults({ results }: Pick<VelinScoreFlushSummary, 'results'>): number {
  if (results.length === 0) return 0;
  const store = readStore();
  let count = 0;
  for (const result of results) {
    const run = ownEntry(store.cards, result.cardKey)?.runs.find(({ runId }) => runId === result.runId);
    if (!run) continue;
    // Of two uploads that overlap, the one that fails may be the last to end.
    if (result.ok || !isConfirmed(run)) run.rankingSync = afterUpload(run.rankingSync, result);
    count += 1;
  }
  if (count === 0) return 0;
  // This comes before getCardRecord, which reads the store anew; otherwise the login card would be
  // given the old status.
  writeStore(store);
  const identity = getLoginIdentity();
  updateLoginCardVelinSummary(identity, getCardRecord(identity, false));
  return count;
}

/**
 * Success replaces the note, so an earlier error and queuedAt vanish. Otherwise the earlier fields
 * stay beneath the new ones. With no result and durableOutbox false, the status is 'memory-only'
 * and the error UNREACHABLE; a conflict outranks both waiting states.
 */
export function afterUpload(
  before: VelinRankingSync | undefined,
  result: FlushResult | undefined,
  durableOutbox = true,
): VelinRankingSync {
  if (result?.ok)
    return {
      status: 'synced',
      syncedAt: nowIso(),
      endpoint: result.endpoint,
      durableOutbox: true,
      lastError: '',
    };
  const waiting = durableOutbox ? 'pending' : 'memory-only';
  return {
    ...before,
    status: result?.conflict ? 'conflict' : waiting,
    lastAttemptAt: nowIso(),
    durableOutbox,
    lastError: result?.error || (result?.conflict ? '服务器拒绝了本次记录。' : UNREACHABLE),
  };
}

export function updateStoredRunRankingSync(
  identity: VelinLoginIdentity,
  runId: string,
  rankingSync: VelinRankingSync,
): void {
  updateCardRecord(identity, ({ runs }) => {
    const run = runs.find((stored) => stored.runId === runId);
    if (run) run.rankingSync = copyJson(rankingSync);
  });
}

/**
 * Without ledger entries a run is not queued, even when it is finished and unconfirmed.
 */
function isUnconfirmed(run: VelinSettledRun): boolean {
  return Boolean(run.runId && run.finishedAt && run.ledger?.length) && !isConfirmed(run);
}
