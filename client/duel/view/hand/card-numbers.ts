// The numbers of a card in few words: the two on its face, and the line that says how they came about.
import { formatNumber } from '../../../../game/base/format.ts';
import { roundTo, sum } from '../../../../game/base/numbers.ts';
import type { DuelCardValueModifierBreakdown } from '../../../../game/duel/cards/numbers/outputs.ts';
import type { DuelCardNumericPreview } from '../../../../game/duel/cards/previews/numeric-preview.ts';
import type { HandCardView } from '../../../../game/duel/hand/cards/view-model.ts';

type Previewed = Pick<HandCardView, 'numericPreview'>;

/** Attack, defence and price as they are read at a glance. The details have them exactly. */
export const formatRoughly = (value: number): string => formatNumber(roundTo(value, 1));

export function getDuelCompactDefenseValue({ numericPreview }: Previewed): number {
  return Math.max(0, numericPreview.finalBlock);
}

export function getDuelCardNumericBrief({
  numericPreview: preview,
  ceCost,
}: Pick<HandCardView, 'numericPreview' | 'ceCost'>): string {
  const breakdown = 'stats' in preview ? preview.valueModifierBreakdown : undefined;
  return [
    `攻 ${formatNumber(preview.finalDamage)}`,
    `防 ${formatNumber(preview.finalBlock)}`,
    `CE消耗 ${formatNumber(ceCost)}`,
    `修正倍率 ${breakdown?.factors.length ? formatDuelCardValueModifierBrief(breakdown) : describeGrowth(preview)}`,
  ].join('｜');
}

function formatDuelCardValueModifierBrief({
  factors,
  totalMultiplier,
}: DuelCardValueModifierBreakdown): string {
  const told = factors.map(({ label, coefficientField, value, coefficient, multiplier }) => {
    const product = `${formatNumber(value)}×${formatNumber(coefficient)}`;
    return `${label}×${coefficientField}(${product})=×${formatNumber(multiplier)}`;
  });
  return `${told.join(' × ')} = 总倍率×${formatNumber(totalMultiplier)}`;
}

/** By how much the printed numbers have grown in this fighter's hand. */
function describeGrowth({ base, finalDamage, finalBlock }: DuelCardNumericPreview): string {
  const ratios = [finalDamage / base.damage, finalBlock / Math.max(base.block, base.shield)].filter(
    (ratio) => ratio > 0 && Number.isFinite(ratio),
  );
  return ratios.length > 0 ? `x${formatNumber(roundTo(sum(ratios) / ratios.length, 2))}` : '特殊效果';
}
