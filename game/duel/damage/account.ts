// The account of a blow: which defence took how much of it, and the entry that tells the player.
import { roundStored } from '../../base/numbers.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import type { DamageApplication, DamageMitigation, DuelAction, DuelBattle, TargetReport } from '../types.ts';

/** What became of a packet before it reached its target. */
export interface PacketCourse {
  /**
   * The prevented amounts are taken as given and not derived from `incoming` and `afterScale`, so
   * the caller has to keep the four consistent.
   */
  incoming: number;
  afterScale: number;
  panelPrevented: number;
  scalePrevented: number;
}

/** The inverse curve's part is read from the application. */
export function accountForDamage(
  { side, type, id, name }: Pick<TargetReport, 'side' | 'type' | 'id' | 'name'>,
  { blocked = 0, reduced = 0, shieldAbsorbed = 0, inverseDamageCurve }: DamageApplication,
  { incoming, afterScale, panelPrevented, scalePrevented }: PacketCourse,
): DamageMitigation {
  const inversePrevented = inverseDamageCurve?.prevented ?? 0;
  // Only what the target itself stopped; the panel, the scale and the curve are added in the
  // total.
  const targetPrevented = blocked + reduced + shieldAbsorbed;
  // The totals are rounded once, from unrounded parts, so they may differ from the sum of the
  // rounded fields: 1.04 and 1.04 are stored as 1.0 each but total 2.1. `inverseAmplified` stays
  // out of the total, because it adds damage instead of preventing it.
  return {
    targetSide: side,
    targetType: type,
    targetId: id,
    targetName: name,
    incomingBeforeDefense: roundStored(incoming, 1),
    afterScaleDefense: roundStored(afterScale, 1),
    panelDefensePrevented: roundStored(panelPrevented, 1),
    scalePrevented: roundStored(scalePrevented, 1),
    inversePrevented,
    inverseAmplified: inverseDamageCurve?.amplified ?? 0,
    blocked,
    reduced,
    shieldAbsorbed,
    targetPrevented: roundStored(targetPrevented, 1),
    totalPrevented: roundStored(panelPrevented + scalePrevented + inversePrevented + targetPrevented, 1),
  };
}

/** In the order in which the log names them. */
const DEFENCES = [
  ['panelDefensePrevented', '面板抗性 '],
  ['scalePrevented', '减伤 '],
  ['inversePrevented', '反比例反转 '],
  ['inverseAmplified', '反比例放大 +'],
  ['blocked', '格挡 '],
  ['reduced', '单位减伤 '],
  ['shieldAbsorbed', '护盾 '],
] as const;

/** A packet of which nothing was prevented leaves no entry. */
export function recordDuelStandardDamageMitigation(
  battle: DuelBattle,
  mitigation: DamageMitigation,
  applied: number,
  { action, sourceKind, sourceLabel }: { action: DuelAction; sourceKind: string; sourceLabel?: string },
): void {
  const { targetSide, targetName, totalPrevented } = mitigation;
  // The total is already rounded to one decimal, so a trace such as 0.04 counts as nothing. A
  // packet that was only amplified leaves no entry either.
  if (totalPrevented <= 0) return;
  const source = sourceLabel || action.label || action.name || '本次伤害';
  // Defences that did nothing are left out, and the rest keep the order of `DEFENCES`. With 4
  // blocked and 2.5 absorbed by the shield, the text lists 4.0 and 2.5 beside a total of 6.5. An
  // amplification is listed too, with a plus sign, though the total does not contain it.
  const parts = DEFENCES.filter(([part]) => mitigation[part] > 0).map(
    ([part, label]) => `${label}${mitigation[part].toFixed(1)}`,
  );
  // Without any part to list, the brackets vanish as well.
  const listed = parts.length > 0 ? `（${parts.join('、')}）` : '';
  // The sentence shows figures to one decimal, while `delta` carries the numbers themselves, with
  // `applied` just as the caller passed it. A defence added to the account needs its place in
  // `DEFENCES` for the text and in `delta` for the data.
  recordDuelResourceChange(battle, {
    side: targetSide,
    title: '防御结算',
    detail: `${targetName || '目标'}面对「${source}」时抵消 ${totalPrevented.toFixed(1)} 点伤害${listed}，实际承受 ${applied.toFixed(1)} 点。`,
    type: 'resource',
    delta: {
      sourceKind,
      incomingDamage: mitigation.incomingBeforeDefense,
      panelPrevented: mitigation.panelDefensePrevented,
      scalePrevented: mitigation.scalePrevented,
      inversePrevented: mitigation.inversePrevented,
      inverseAmplified: mitigation.inverseAmplified,
      blocked: mitigation.blocked,
      reduced: mitigation.reduced,
      shieldAbsorbed: mitigation.shieldAbsorbed,
      totalPrevented,
      appliedDamage: applied,
    },
  });
}
