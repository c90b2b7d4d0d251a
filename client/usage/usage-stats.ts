// What the player did on this device, counted for the player alone, beside the site-wide number of visits.
import { messageOf } from '../../game/base/errors.ts';
import { isRecord } from '../../game/base/json.ts';
import { toNumber } from '../../game/base/numbers.ts';
import { toSafeText } from '../../game/base/text.ts';
import type { GlobalUsage, UsageStats } from '../../game/state/settings.ts';
import { state } from '../../game/state/state.ts';
import { persistentStore } from '../platform/storage.ts';
import { USAGE_STATS_KEY } from '../platform/storage-keys.ts';
import {
  fetchGlobalVisitStats,
  GLOBAL_USAGE_COUNTER,
  recordGlobalVisit,
  shouldSyncGlobalUsageCounter,
  type UsageCounts,
} from './site-counter.ts';

/** What the counting needs from the page above it. */
const ports = { renderUsageStats: (): void => {} };

/**
 * Replaces only the ports that are given. Until then drawing does nothing, so counting can begin
 * before the page is connected.
 */
export function connectUsageStats(connected: Partial<typeof ports>): void {
  Object.assign(ports, connected);
}

/**
 * Builds a new object at each call, because the record is later changed in place. A count of null
 * means that no number is known yet, which is not the same as 0.
 */
export function createDefaultUsageStats(): UsageStats {
  return {
    schema: 'vesk-wheel-usage-stats',
    version: 1,
    local: { pageLoads: 0, flowStarts: 0, draws: 0, flowCompletions: 0, debugRunAll: 0, lastUsedAt: '' },
    global: {
      provider: GLOBAL_USAGE_COUNTER.provider,
      domain: GLOBAL_USAGE_COUNTER.domain,
      totalCount: null,
      todayCount: null,
      dashboardUrl: '',
      status: '尚未同步',
      lastSyncAt: '',
      error: '',
    },
  };
}

/** The stored record; whatever it lacks has its initial value. */
export function readUsageStats(): UsageStats {
  const stored = persistentStore.readJson(USAGE_STATS_KEY);
  const initial = createDefaultUsageStats();
  if (!isRecord(stored)) return initial;
  // The order matters: unknown top-level fields of the stored record survive, schema and version
  // come from the initial one, and the two inner parts are merged field by field last.
  return {
    ...stored,
    ...initial,
    local: readLocal(stored.local, initial.local),
    global: readGlobal(stored.global, initial.global),
  };
}

function readLocal(stored: unknown, initial: UsageStats['local']): UsageStats['local'] {
  if (!isRecord(stored)) return initial;
  // `lastUsedAt` is taken out first, since the rest is turned into numbers. Counters with
  // unfamiliar names are kept, and those that are missing keep their 0 from the initial record.
  const { lastUsedAt, ...counters } = stored;
  const counts = Object.entries(counters).map(([key, count]) => [key, toNumber(count)]);
  return { ...initial, ...Object.fromEntries(counts), lastUsedAt: toSafeText(lastUsedAt) };
}

function readGlobal(stored: unknown, initial: GlobalUsage): GlobalUsage {
  if (!isRecord(stored)) return initial;
  const text = (name: keyof GlobalUsage): string => toSafeText(stored[name], initial[name]);
  // A count that cannot be read becomes null, so that it is not shown as a real 0. Unlike the
  // local part, this one keeps only the fields listed here.
  const count = (name: keyof GlobalUsage): number | null =>
    hasUsageNumber(stored[name]) ? Number(stored[name]) : null;
  return {
    provider: text('provider'),
    domain: text('domain'),
    totalCount: count('totalCount'),
    todayCount: count('todayCount'),
    dashboardUrl: text('dashboardUrl'),
    status: text('status'),
    lastSyncAt: text('lastSyncAt'),
    error: text('error'),
  };
}

export function writeUsageStats(): void {
  // Saves the whole record, local and global alike, as it stands in `state` now.
  persistentStore.writeJson(USAGE_STATS_KEY, state.usageStats);
}

/** The record in `state`, read from storage at the first question. */
function currentStats(): UsageStats {
  // Callers get the shared object itself, not a copy, so their changes are what the next write
  // saves.
  state.usageStats ??= readUsageStats();
  return state.usageStats;
}

/** Counts one more of this kind. With `global`, the visit also counts for the whole site, in the background. */
export function incrementUsageStat(key: string, { global = false } = {}): void {
  const { local } = currentStats();
  local[key] = toNumber(local[key]) + 1;
  local.lastUsedAt = new Date().toISOString();
  // The local count is saved before the network is involved, so a failing sync cannot lose it.
  writeUsageStats();
  // Not awaited: the sync runs on its own and draws again when its answer arrives.
  if (global) void syncGlobalUsageCounter({ increment: true });
  ports.renderUsageStats();
}

/** Brings the site-wide numbers up to date. It never fails: the record says what went wrong. */
export async function syncGlobalUsageCounter({ increment = false } = {}): Promise<void> {
  const stats = currentStats();
  if (!shouldSyncGlobalUsageCounter()) {
    // Earlier numbers stay in the record; only status, error and time change.
    keepGlobal({ ...stats.global, status: '本地预览不写入全站统计', error: '' });
    return;
  }
  // This passing status is drawn but not written here; `keepGlobal` writes once the outcome is
  // known.
  stats.global = { ...stats.global, status: '同步中', error: '' };
  ports.renderUsageStats();
  try {
    // A visit is counted only with `increment`; both ways return the same kind of record.
    updateGlobalUsageStats(await (increment ? recordGlobalVisit() : fetchGlobalVisitStats()));
  } catch (error) {
    markGlobalUsageStatsUnavailable(error);
  }
}

export function updateGlobalUsageStats(counts: UsageCounts): void {
  // Replaces every field, so an error from an earlier sync disappears. With the second counter the
  // sync counts as done, yet `error` still tells why the first one failed.
  keepGlobal({
    provider: counts.provider || GLOBAL_USAGE_COUNTER.provider,
    domain: GLOBAL_USAGE_COUNTER.domain,
    totalCount: counts.totalCount,
    todayCount: counts.todayCount,
    dashboardUrl: counts.dashboardUrl ?? '',
    status: counts.fallbackUsed ? '已同步（备用统计）' : '已同步',
    error: counts.fallbackUsed ? `Worker 统计不可用，已显示备用统计：${counts.fallbackReason}` : '',
  });
}

/** The numbers of an earlier sync stay on show. */
export function markGlobalUsageStatsUnavailable(error: unknown): void {
  const { global } = currentStats();
  // The spread carries over the counts and the dashboard address. The status speaks of cached
  // numbers only if a total is already there.
  keepGlobal({
    ...global,
    provider: global.provider || GLOBAL_USAGE_COUNTER.provider,
    domain: GLOBAL_USAGE_COUNTER.domain,
    status: hasUsageNumber(global.totalCount)
      ? '外部统计暂不可用（显示上次缓存）'
      : '全站统计暂不可用（不影响抽取）',
    error: normalizeUsageStatsError(error),
  });
}

function keepGlobal(global: Omit<GlobalUsage, 'lastSyncAt'>): void {
  // The time is set after a failure or in a preview as well, so it dates the last outcome, not the
  // last success. The record is fetched anew, since a request may have run in between.
  currentStats().global = { ...global, lastSyncAt: new Date().toISOString() };
  writeUsageStats();
  ports.renderUsageStats();
}

export function hasUsageNumber(value: unknown): boolean {
  // NaN is handed over as the fallback, so that an unreadable value can be told from a genuine 0.
  return !Number.isNaN(toNumber(value, Number.NaN));
}

export function normalizeUsageStatsError(error: unknown): string {
  // The trim comes after the choice: a message of blanks alone is still chosen, becomes empty and
  // ends as the general text.
  return (messageOf(error) || toSafeText(error)).trim() || '同步失败';
}
