// A card's standing travels: from the board into the store, and from the store into the login card.
import { raiseWinnings } from '../../login-card/payload.ts';
import { nowIso } from '../night.ts';
import { nightPorts } from '../ports.ts';
import type { VelinLeaderboard } from '../scores/leaderboard.ts';
import type { VelinCardRecord, VelinLoginIdentity, VelinRankingSync, VelinSettledRun } from '../types.ts';
import { updateCardRecord } from './card-record.ts';
import { isCardLoaded, UNNAMED_CARD } from './identity.ts';

export const MOST_KEPT_RUNS = 30;

type ServerProfile = Pick<VelinLeaderboard, 'player' | 'recentRuns' | 'updatedAt'>;

/** Answers whether the reply spoke of this card. */
export function syncServerPlayerProfile(identity: VelinLoginIdentity | null, reply: ServerProfile): boolean {
  if (!identity || !reply.player) return false;
  let isMerged = false;
  const record = updateCardRecord(identity, (stored) => {
    isMerged = mergeServerPlayerProfile(stored, reply);
  });
  if (isMerged) updateLoginCardVelinSummary(identity, record);
  return isMerged;
}

/** The server can raise a counter, and never lower one. */
function mergeServerPlayerProfile(record: VelinCardRecord, reply: ServerProfile): boolean {
  const { player } = reply;
  if (player?.cardKey !== record.cardKey) return false;
  record.nickname = player.nickname || record.nickname || UNNAMED_CARD;
  if (player.cardType === 'login' || player.cardType === 'competition') record.cardType = player.cardType;
  Object.assign(record, raiseWinnings(record, player));
  record.cloudSyncedAt = reply.updatedAt || player.updatedAt || nowIso();
  record.runs = mergeRuns(record, reply).sort(newestFirst).slice(0, MOST_KEPT_RUNS);
  return true;
}

/** Answers whether the login card took the summary. */
export function updateLoginCardVelinSummary(
  identity: VelinLoginIdentity | null,
  record: VelinCardRecord | null,
): boolean {
  // Whoever calls has waited for the server, and another card may have been read meanwhile.
  if (!record || identity?.cardKey !== record.cardKey || !isCardLoaded(identity)) return false;
  const { cardKey, bestScore, cumulativeScore, completedRuns, failedRuns, cloudSyncedAt } = record;
  const [latest] = record.runs;
  const latestScored = record.runs.find(({ ledger }) => ledger?.length !== 0);
  return nightPorts.loginCard.setVelinActivitySummary({
    cardKey,
    bestScore,
    cumulativeScore,
    completedRuns,
    failedRuns,
    latestRunId: latest?.runId ?? '',
    latestEndingId: latest?.endingId ?? '',
    latestEndingTitle: latest?.endingTitle ?? '',
    cloudStatus: latestScored?.rankingSync?.status ?? (cloudSyncedAt ? 'synced' : 'local'),
    syncedAt: cloudSyncedAt || latest?.rankingSync?.syncedAt || record.updatedAt || nowIso(),
  });
}

/** A run that both know stays as it is here, and is marked as arrived. */
function mergeRuns(record: VelinCardRecord, reply: ServerProfile): VelinSettledRun[] {
  const runs = new Map(record.runs.map((run) => [run.runId, run]));
  for (const told of reply.recentRuns) {
    if (!told.runId || told.cardKey !== record.cardKey) continue;
    const syncedAt = told.submittedAt || reply.updatedAt || nowIso();
    const rankingSync: VelinRankingSync = {
      status: 'synced',
      syncedAt,
      endpoint: '/api/velin-leaderboard',
      durableOutbox: true,
      lastError: '',
    };
    const summary = { schema: 'vesk.velin.run.server-summary.v1', ...told, finishedAt: syncedAt };
    runs.set(told.runId, { ...(runs.get(told.runId) ?? summary), rankingSync });
  }
  return [...runs.values()];
}

function newestFirst(one: VelinSettledRun, other: VelinSettledRun): number {
  const endOf = (run: VelinSettledRun) => run.finishedAt || run.submittedAt || '';
  return Number(endOf(one) < endOf(other)) - Number(endOf(one) > endOf(other));
}
