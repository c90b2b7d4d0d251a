// How many calls this device has made today. A call counts when it starts, and nothing is given back.
import { AI_DAILY_LIMIT_MESSAGE, createAiProviderError } from '../../../game/ai/replies/error.ts';
import { recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { dayInChina } from '../../../game/base/time.ts';
import { persistentStore } from '../../platform/storage.ts';
import { AI_DAILY_USAGE_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { AI_DAILY_LIMIT } from '../limits.ts';
import { isAdminForAi } from './identity.ts';

/**
 * Both exported functions work from one stored record of a date and a count. The check reads it
 * and throws once the count has reached AI_DAILY_LIMIT. Recording runs that same check first and
 * then writes the count plus one. Admins pass the check and are not counted.
 */
export function assertAiDailyQuotaAvailable(): void {
  const { count } = readAiDailyUsage();
  if (count < AI_DAILY_LIMIT || isAdminForAi()) return;
  throw createAiProviderError(AI_DAILY_LIMIT_MESSAGE, {
    reasonCode: 'daily-quota-exceeded',
    stage: 'quota',
    dailyLimit: AI_DAILY_LIMIT,
    dailyUsage: count,
    timezone: 'Asia/Shanghai',
  });
}

export function recordAiDailyCall(): void {
  if (isAdminForAi()) return;
  assertAiDailyQuotaAvailable();
  const { date, count } = readAiDailyUsage();
  persistentStore.writeJson(AI_DAILY_USAGE_STORAGE_KEY, { date, count: count + 1 });
}

function readAiDailyUsage(): { date: string; count: number } {
  const date = dayInChina(Date.now());
  const stored = recordOf(persistentStore.readJson(AI_DAILY_USAGE_STORAGE_KEY));
  // A record from another day counts as 0, so the limit renews itself without a reset. A stored -2
  // also reads as 0.
  return { date, count: stored.date === date ? Math.max(0, Math.trunc(toNumber(stored.count))) : 0 };
}
