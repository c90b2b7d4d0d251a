// Numbers and values as the game writes them in logs, panels and exports.
import { toNumber } from './numbers.ts';

/** Up to four decimals, without zeros at the end. */
export function formatNumber(value: unknown): string {
  return trimFraction(toNumber(value), 4);
}

/** 12,345.6. The browser's own formatter costs a slow phone 50 ms before it writes its first number. */
export function groupThousands(value: number): string {
  const [whole = '', fraction] = trimFraction(value, 3).split('.');
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  return fraction ? `${grouped}.${fraction}` : grouped;
}

/** A ratio in percent with up to two decimals; it may exceed 100%. */
export function formatPercent(ratio: unknown): string {
  return `${trimFraction(toNumber(ratio) * 100, 2)}%`;
}

/** Text that a Markdown reader shows as it stands: neither a mark nor an element comes of it. */
export function markdownInline(value: unknown): string {
  return value === null || value === undefined ? '' : String(value).replace(/[\\`*_[\]<]/g, '\\$&');
}

export function markdownTableCell(value: unknown): string {
  return markdownInline(value).replace(/\|/g, '\\|').replace(/\r?\n/g, '<br>');
}

/** With that many decimals at most: zeros at the end, and a point with nothing behind it, go. */
export function trimFraction(value: number, decimals: number): string {
  const text = value.toFixed(decimals);
  return text.includes('.') ? text.replace(/0+$/, '').replace(/\.$/, '') : text;
}
