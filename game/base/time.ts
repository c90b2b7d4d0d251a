// Times as texts. The moment is always handed in.

/** The day in China (UTC+8) of a moment in milliseconds, as YYYY-MM-DD: the day by which quotas and statistics count. */
export function dayInChina(now: number): string {
  return new Date(now + 8 * 3_600_000).toISOString().slice(0, 10);
}

/** 2026-02-03 09:05:07 */
export function formatDateTime(moment: Date): string {
  const [year, month, day, hour, minute, second] = clockFields(moment);
  return `${year}-${month}-${day} ${hour}:${minute}:${second}`;
}

/** 20260203090507 */
export function formatDateForFilename(moment: Date): string {
  return clockFields(moment).join('');
}

/** Year, month, day, hour, minute and second on the device's own clock, padded with zeros. */
function clockFields(moment: Date): [string, string, string, string, string, string] {
  const two = (value: number): string => String(value).padStart(2, '0');
  return [
    String(moment.getFullYear()),
    two(moment.getMonth() + 1),
    two(moment.getDate()),
    two(moment.getHours()),
    two(moment.getMinutes()),
    two(moment.getSeconds()),
  ];
}
