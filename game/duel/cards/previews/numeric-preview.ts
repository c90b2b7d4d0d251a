// The final numbers of a card with the lines that explain them to the player.

import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, DuelFighter, HandCard, HeldCard } from '../../types.ts';
import {
  calculateDuelCardFinalPreview,
  type DirectFinalPreview,
  type DuelCardFinalPreview,
  type PreviewOptions,
  type StandardFinalPreview,
} from '../numbers/final-numbers.ts';
import type { DuelValueModifierFactor } from '../numbers/value-modifier.ts';
import { buildDirectCardCoefficientPreview } from './coefficient-lines.ts';
import { cleanPreviewLines, formatPlainNumber as plain, signOf } from './preview-text.ts';

/**
 * Adds to the final numbers of a card the sentences that explain them. The numbers are calculated
 * here or handed in finished; then come the lines the action brings from its blood runtime, those
 * shared by both kinds of card, and those of its own kind, which is known by whether the preview
 * has stats. A line without a number to tell is made as an empty text and removed at the end,
 * together with repeats.
 */
export type DuelCardNumericPreview = DuelCardFinalPreview & { lines: string[] };

export function buildDuelCardNumericPreview(
  card: HandCard,
  fighter?: DuelFighter,
  options?: PreviewOptions,
): DuelCardNumericPreview {
  return explainNumbers(getDuelActionEntry(card), calculateDuelCardFinalPreview(card, fighter, options));
}

/** The page knows the row of the price by its first words, and leaves it out: `view/hand/readable.ts`. */
export function explainNumbers(action: HeldCard, preview: DuelCardFinalPreview): DuelCardNumericPreview {
  const lines = [
    ...(action.bloodRuntime?.previewLines ?? []),
    ...linesOfBothKinds(action, preview),
    ...('stats' in preview ? linesOfStandardCard(preview) : linesOfDirectCard(action, preview)),
  ];
  // The lines are set on the preview that was passed in, and that same object is returned. A
  // second call replaces the lines and does not append to them.
  return Object.assign(preview, { lines: cleanPreviewLines(lines) });
}

/** An empty line is dropped when the lines are cleaned. */
const when = (condition: unknown, line: string): string => (condition ? line : '');

function linesOfBothKinds(action: DuelAction, preview: DuelCardFinalPreview): string[] {
  const { base, finalDamage, finalBlock, finalHealing, finalDomainPressure } = preview;
  // The two kinds of base name these fields differently. The key is tested, not the value, so a
  // baseHealing of 0 remains the answer.
  const healing = 'baseHealing' in base ? base.baseHealing : base.healing;
  const pressure = 'baseDomainPressure' in base ? base.baseDomainPressure : base.domainPressure;
  // Then the damage is that of the summoned unit, which has a line of its own.
  const hitsOnEntry = !action.summonEntryDamageDisabled && !action.summonSpec?.entryDamageDisabled;
  // The base value decides whether a line appears, not the final one. Block and shield are not
  // added: 8 and 12 read as a base defence of 12.
  return [
    when(base.damage && hitsOnEntry, `基础伤害：${plain(base.damage)}，最终预估：${plain(finalDamage)}。`),
    when(
      base.block || base.shield,
      `基础防御：${plain(Math.max(base.block, base.shield))}，最终防御：${plain(finalBlock)}。`,
    ),
    when(healing, `基础治疗：${plain(healing)}，最终恢复：${plain(finalHealing)}。`),
    when(pressure, `基础领域压制：${plain(pressure)}，最终领域压制：${plain(finalDomainPressure)}。`),
  ];
}

function linesOfStandardCard(preview: StandardFinalPreview): string[] {
  const { base, stats, cost, valueModifierBreakdown: modifier } = preview;
  // Without factors the joined text is empty, which also removes the line of the total multiplier.
  const factors = modifier.factors.map(describeFactor).join(' × ');
  return [
    when(
      base.baseEvidencePressure,
      `证据压力：${plain(base.baseEvidencePressure)} → ${plain(preview.finalEvidencePressure)}。`,
    ),
    when(
      base.baseJackpotGauge,
      `jackpot 期待度：${plain(base.baseJackpotGauge)} → ${plain(preview.finalJackpotGauge)}。`,
    ),
    when(base.baseStabilityDamage, `稳定冲击：${plain(base.baseStabilityDamage)}。`),
    when(base.baseStabilityRestore, `稳定恢复：${plain(base.baseStabilityRestore)}。`),
    when(base.baseDomainLoadDelta, `领域负荷变化：${signed(base.baseDomainLoadDelta)}。`),
    when(factors, `修正倍率：${factors} = 总倍率×${plain(modifier.totalMultiplier)}。`),
    cost.baseCost === undefined
      ? `咒力消耗：${plain(cost.finalCost)}。`
      : `基础咒力消耗：${plain(cost.baseCost)}，效率修正后：${plain(cost.finalCost)}。`,
    `属性修正：咒力总量 ${stats.cePool} / 咒力操控 ${stats.ceControl} / 体术 ${stats.physicalPower}。`,
  ];
}

function linesOfDirectCard(action: DuelAction, preview: DirectFinalPreview): string[] {
  const { base, cost, domainActionLoadDelta, finalDomainLoad } = preview;
  const byAction = when(domainActionLoadDelta, `，领域动作 ${signed(domainActionLoadDelta)}`);
  // Any one of the three numbers keeps the line, so loads that cancel out are still explained: +3
  // on the card and -3 by the action show a net change of 0.
  return [
    when(
      base.domainLoad || domainActionLoadDelta || finalDomainLoad,
      `领域负荷：牌面 ${signed(base.domainLoad)}${byAction}，系数结算后净变化 ${signed(finalDomainLoad)}。`,
    ),
    `咒力消耗：${plain(cost.finalCost)}。`,
    ...buildDirectCardCoefficientPreview(action),
  ];
}

function describeFactor({
  label,
  coefficientField,
  value,
  coefficient,
  multiplier,
}: DuelValueModifierFactor) {
  // The bracket shows the inputs, not a product: a value of 1.2 with weight 0.5 gives 1 + 0.2 ×
  // 0.5, so the text ends in ×1.1, not ×0.6.
  return `${label}×${coefficientField}(${plain(value)}×${plain(coefficient)})=×${plain(multiplier)}`;
}

/**
 * Zero stays bare, 3 becomes +3, and -2 keeps the minus it has.
 */
function signed(value: number): string {
  return signOf(value) + plain(value);
}
