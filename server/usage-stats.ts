// How often the site was opened, in all and today. The counts last as long as the server runs.
import { dayInChina } from '../game/base/time.ts';
import { Refusal, type Route, textOf } from './http.ts';

const MOST_SITES = 100;

const sites = new Map<string, { total: number; dayKey: string; today: number }>();

export const readUsage: Route = ({ url }) => ({
  body: counts(url.searchParams.get('site') ?? '', url.searchParams.get('dayKey') ?? ''),
});

export const countUsage: Route = async ({ readBody }) => {
  const body = await readBody();
  const site = textOf(body, 'site', 100);
  const dayKey = textOf(body, 'dayKey', 10);
  if (!/^\d{4}-\d\d-\d\d$/.test(dayKey))
    throw new Refusal(400, 'invalid-field', '缺少或无效的字段：dayKey。');
  const known = sites.get(site);
  if (!known && sites.size >= MOST_SITES) throw new Refusal(429, 'too-many-sites', '统计站点过多。');
  const before = known ?? { total: 0, dayKey: '', today: 0 };
  // A client whose clock is wrong counts in all, but can turn the day neither back nor beyond the server's own.
  const isNewDay = dayKey > before.dayKey && dayKey <= dayInChina(Date.now());
  const today = isNewDay ? 1 : before.today + (dayKey === before.dayKey ? 1 : 0);
  sites.set(site, { total: before.total + 1, dayKey: isNewDay ? dayKey : before.dayKey, today });
  return { body: counts(site, dayKey) };
};

function counts(site: string, dayKey: string): { ok: true; totalCount: number; todayCount: number } {
  const known = sites.get(site);
  return {
    ok: true,
    totalCount: known?.total ?? 0,
    todayCount: known && known.dayKey === dayKey ? known.today : 0,
  };
}
