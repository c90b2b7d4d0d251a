// How often the game is played: on the whole site, and in the debug mode on this device too.
import { groupThousands } from '../../../../game/base/format.ts';
import { toSafeText } from '../../../../game/base/text.ts';
import { formatDateTime } from '../../../../game/base/time.ts';
import type { GlobalUsage } from '../../../../game/state/settings.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { show } from '../../../page/markup.ts';
import { GLOBAL_USAGE_COUNTER } from '../../../usage/site-counter.ts';
import { hasUsageNumber, readUsageStats } from '../../../usage/usage-stats.ts';
import { type Fact, renderFacts } from './facts.ts';

/** The counters of this device. */
const LOCAL_COUNTERS: readonly (readonly [label: string, counter: string])[] = [
  ['本地页面打开', 'pageLoads'],
  ['本地流程启动', 'flowStarts'],
  ['本地抽取/选择', 'draws'],
  ['本地流程完成', 'flowCompletions'],
  ['调试一键跑', 'debugRunAll'],
];

/**
 * Without its element on the page nothing is read at all. Statistics already in the state are
 * preferred; those from readUsageStats serve this rendering and are not put into the state here.
 */
export function renderUsageStats(): void {
  if (!els.usageStats) return;
  const { global, local } = state.usageStats ?? readUsageStats();
  const syncTime = formatUsageSyncTime(global.lastSyncAt);
  const error = formatUsageErrorForDisplay(global.error);
  const facts: Fact[] = [
    ['全站累计打开', formatUsageNumber(global.totalCount)],
    ['今日打开', formatUsageNumber(global.todayCount)],
    ['同步状态', global.status || '未知'],
    ['统计服务', formatUsageProvider(global)],
  ];
  // Added between the site's figures and the time of the last sync, and only in debug mode. The
  // rows keep the order of LOCAL_COUNTERS.
  if (state.debugMode)
    for (const [label, counter] of LOCAL_COUNTERS) facts.push([label, formatUsageNumber(local[counter])]);
  if (syncTime) facts.push(['上次同步', syncTime]);
  // The label follows the text: debug mode shows the raw message as an error, while players get
  // the plain wording under a milder heading. An empty message adds no row.
  if (error) facts.push([state.debugMode ? '错误' : '降级说明', error]);
  show(els.usageStats, renderFacts(facts));
}

/**
 * The check has to come before the conversion, because Number turns null and an empty string into
 * 0, and a count that was never fetched would look like a real zero.
 */
export function formatUsageNumber(value: unknown): string {
  return hasUsageNumber(value) ? groupThousands(Number(value)) : '未同步';
}

export function formatUsageProvider({ provider }: Pick<GlobalUsage, 'provider'>): string {
  if (!provider) return '未配置';
  return provider === GLOBAL_USAGE_COUNTER.fallbackProvider ? `${provider}（备用）` : provider;
}

/**
 * An empty or unreadable time becomes an empty string, for which renderUsageStats leaves the row
 * out. An invalid Date does not throw when it is built; its time is NaN, which the finite check
 * catches.
 */
function formatUsageSyncTime(value: string): string {
  const time = new Date(value);
  return value && Number.isFinite(time.getTime()) ? formatDateTime(time) : '';
}

/** What players need to know of a failure; the first that fits. */
const PLAIN_ERRORS: readonly (readonly [fits: RegExp, text: string])[] = [
  [/worker.*备用统计|备用统计.*worker/is, '主统计线路暂不可用，当前显示备用统计。'],
  [/worker/i, '主统计线路暂不可用，已尝试备用统计。'],
  [/HTTP\s*\d+|统计请求超时|Failed to fetch|NetworkError/i, '外部统计暂时连接失败，抽取流程不受影响。'],
];

/**
 * Players get the first wording in PLAIN_ERRORS that fits, so the order there matters: a message
 * with both worker and HTTP 500 is told as a worker failure, not as a failed connection. A message
 * that fits none is shown unchanged.
 */
export function formatUsageErrorForDisplay(message: unknown): string {
  const text = toSafeText(message).trim();
  if (state.debugMode) return text;
  return PLAIN_ERRORS.find(([fits]) => fits.test(text))?.[1] ?? text;
}
