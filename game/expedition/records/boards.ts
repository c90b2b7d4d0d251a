// The rows of the two boards. A score that this device holds is shown before the server has heard of it.
import { peekRecord } from './card-record.ts';
import { getLoginIdentity } from './identity.ts';
import { isConfirmed } from './settled-run.ts';
import { peekStore } from './store.ts';

export interface VelinLeaderboardRow extends Standing {
  /** The card has a finished run that the server has not confirmed. */
  localPending: boolean;
}

interface Standing {
  cardKey: string;
  nickname: string;
  bestScore: number;
  cumulativeScore: number;
  completedRuns: number;
}

export type BoardField = 'bestScore' | 'cumulativeScore';

export const SHOWN_ROWS = 20;
const MERGED_ROWS = 100;

export function localLeaderboardData(): Record<'highest' | 'cumulative', VelinLeaderboardRow[]> {
  const identity = getLoginIdentity();
  const own = identity && peekRecord(identity);
  const rows = Object.values({ ...peekStore().cards, ...(own && { [own.cardKey]: own }) }).map(
    ({ cardKey, nickname, bestScore, cumulativeScore, completedRuns, runs }) => ({
      cardKey,
      nickname,
      bestScore,
      cumulativeScore,
      completedRuns,
      localPending: runs.some((run) => run.finishedAt && !isConfirmed(run)),
    }),
  );
  const topBy = (field: BoardField) => [...rows].sort((a, b) => b[field] - a[field]).slice(0, SHOWN_ROWS);
  return { highest: topBy('bestScore'), cumulative: topBy('cumulativeScore') };
}

/** A card that both know has one row, with the larger of each count. */
export function mergeLeaderboardRows(
  serverRows: readonly Standing[],
  localRows: readonly VelinLeaderboardRow[],
  field: BoardField,
): VelinLeaderboardRow[] {
  const rows = new Map<string, VelinLeaderboardRow>();
  const keyOf = (row: Standing, source: string) => row.cardKey || `${source}:${row.nickname || rows.size}`;
  for (const row of serverRows) rows.set(keyOf(row, 'server'), { ...row, localPending: false });
  for (const local of localRows) {
    const key = keyOf(local, 'local');
    const known = rows.get(key) ?? local;
    rows.set(key, {
      ...known,
      bestScore: Math.max(known.bestScore, local.bestScore),
      cumulativeScore: Math.max(known.cumulativeScore, local.cumulativeScore),
      completedRuns: Math.max(known.completedRuns, local.completedRuns),
      localPending: local.localPending,
    });
  }
  return [...rows.values()]
    .sort((a, b) => b[field] - a[field] || a.nickname.localeCompare(b.nickname, 'zh-Hans-CN'))
    .slice(0, MERGED_ROWS);
}
