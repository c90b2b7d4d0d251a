// The cards of a batch are numbered in Chinese.

const DIGITS = '零一二三四五六七八九';

/** From 1 to 999. */
export function formatChineseOrdinal(position: number): string {
  const [hundreds, tens, units] = [100, 10, 1].map((place) => Math.floor(position / place) % 10);
  const unit = units ? DIGITS.charAt(units) : '';
  if (!hundreds && tens === 1) return `十${unit}`;
  const ten = tens ? `${DIGITS.charAt(tens)}十` : '';
  if (!hundreds) return ten + unit;
  return `${DIGITS.charAt(hundreds)}百${unit && !ten ? '零' : ten}${unit}`;
}
