// How much of a blow the target's body takes away.

import { clamp, roundTo } from '../../base/numbers.ts';
import type { DuelAction, DuelFighter } from '../types.ts';
import { type CardScaling, type Coefficients, coefficientsOf } from './coefficients.ts';
import { getBattleStatDelta, panelOf } from './ranks.ts';

/**
 * At least a tenth of the body's resistance remains, whatever ratio a card writes.
 */
const DEFENSE_PENETRATION_CAP = 0.9;
/**
 * The least penetration of a 穿透攻击 card; a higher written ratio replaces it and is not added to it.
 */
const PENETRATING_ATTACK_DEFAULT = 0.25;

/**
 * `damage` is what gets through; the nested record explains it with rounded figures.
 * `bodyResistancePrevented` and `panelPrevented` hold the same number, as the body is the only
 * defence counted here.
 */
export interface BattleTargetMitigation {
  damage: number;
  mitigation: {
    damageBeforeTargetDefense: number;
    targetBodyDelta: number;
    rawBodyResistanceRatio: number;
    bodyResistanceRatio: number;
    defensePenetrationRatio: number;
    bodyResistancePrevented: number;
    panelPrevented: number;
  };
}

export interface MitigationOptions {
  /** Of the card that hits; without it the usual resistance counts. */
  scaling?: CardScaling | undefined;
  /**
   * This ratio goes first, even when it is 0; `blockIgnoreRatio` is read only when this one is
   * missing.
   */
  defensePenetrationRatio?: number | undefined;
  blockIgnoreRatio?: number | undefined;
}

export function calculateBattleTargetMitigation(
  amount: number,
  opponent?: DuelFighter,
  options: MitigationOptions = {},
): BattleTargetMitigation {
  // A negative amount counts as no hit, so mitigation cannot turn it into healing.
  const incoming = Math.max(0, amount);
  const targetBodyDelta = getBattleStatDelta(panelOf(opponent), 'body');
  const penetration = toPenetration(options.defensePenetrationRatio ?? options.blockIgnoreRatio);
  // With the default coefficients, a body delta of 2 gives 0.14 + 2 * 0.07 = 0.28; a penetration
  // of 0.25 leaves 0.21, so of 100 incoming 21 are prevented and 79 get through.
  const hit = resistWithBody(incoming, targetBodyDelta, coefficientsOf(options.scaling), penetration);
  const prevented = roundTo(hit.prevented, 3);
  return {
    damage: hit.damage,
    mitigation: {
      damageBeforeTargetDefense: roundTo(incoming, 3),
      targetBodyDelta: roundTo(targetBodyDelta, 3),
      rawBodyResistanceRatio: roundTo(hit.rawResistance, 3),
      bodyResistanceRatio: roundTo(hit.resistance, 3),
      defensePenetrationRatio: roundTo(penetration, 3),
      bodyResistancePrevented: prevented,
      panelPrevented: prevented,
    },
  };
}

/**
 * `damage` is already rounded, but the other three keep full precision, and callers round them for
 * show.
 */
export interface ResistedHit {
  damage: number;
  prevented: number;
  rawResistance: number;
  resistance: number;
}

/**
 * Expects `penetration` as a share already held within its cap, since it is not clamped again
 * here.
 */
export function resistWithBody(
  incoming: number,
  targetBodyDelta: number,
  coefficients: Coefficients,
  penetration: number,
): ResistedHit {
  const { bodyResistanceBase, bodyResistancePerRank, bodyResistanceMin, bodyResistanceMax } = coefficients;
  const rawResistance = clamp(
    bodyResistanceBase + targetBodyDelta * bodyResistancePerRank,
    bodyResistanceMin,
    bodyResistanceMax,
  );
  // Penetration applies after the clamp and can push resistance below `bodyResistanceMin`: the
  // default minimum of 0.04 with a penetration of 0.9 leaves 0.004.
  const resistance = rawResistance * (1 - penetration);
  const prevented = Math.max(0, incoming * resistance);
  return { damage: roundTo(Math.max(0, incoming - prevented), 3), prevented, rawResistance, resistance };
}

/** The share of the target's resistance that the card passes by. */
export function getBattleCardDefensePenetration(
  card: DuelAction,
  coefficients: Coefficients = coefficientsOf(card.scaling),
): number {
  // The highest of the three sources counts, not their sum: a 穿透攻击 card that writes 0.1 still gets
  // 0.25, and one that writes 0.95 is held at 0.9.
  const written = card.effect?.special?.blockIgnoreRatio ?? 0;
  const least = coefficients.source === '穿透攻击' ? PENETRATING_ATTACK_DEFAULT : 0;
  return toPenetration(Math.max(least, card.blockIgnoreRatio ?? 0, written));
}

function toPenetration(ratio = 0): number {
  return clamp(ratio, 0, DEFENSE_PENETRATION_CAP);
}
