// How much of a blow the target's body takes away.
import { isRecord } from '../../base/json.ts';
import { clamp, roundTo, toNumber } from '../../base/numbers.ts';
import { type Coefficients, coefficientsOf } from './coefficients.ts';
import { type FighterRecord, getBattleStatDelta, panelOf } from './ranks.ts';
import type { CardRecord } from './types.ts';

/**
 * Works out what share of a hit the target's body resists and how much of that share penetration
 * cancels. calculateBattleTargetMitigation reads loose input and reports each step, and
 * resistWithBody does the arithmetic on settled numbers. Penetration, whether from options or from
 * a card, passes through the same clamp and stays between 0 and this cap.
 */
const DEFENSE_PENETRATION_CAP = 0.9;
const PENETRATING_ATTACK_DEFAULT = 0.25;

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
  scaling?: unknown;
  defensePenetrationRatio?: unknown;
  blockIgnoreRatio?: unknown;
}

export function calculateBattleTargetMitigation(
  amount: unknown,
  opponent?: FighterRecord | null,
  options: MitigationOptions | null = {},
): BattleTargetMitigation {
  const incoming = Math.max(0, toNumber(amount));
  const targetBodyDelta = getBattleStatDelta(panelOf(opponent), 'body');
  // The second name counts only when the first is null or undefined; a written 0 is an answer and
  // hides it.
  const penetration = toPenetration(options?.defensePenetrationRatio ?? options?.blockIgnoreRatio);
  const hit = resistWithBody(incoming, targetBodyDelta, coefficientsOf(options?.scaling), penetration);
  // Rounded for the report only; the damage was worked out from the unrounded amount.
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

export interface ResistedHit {
  damage: number;
  prevented: number;
  rawResistance: number;
  resistance: number;
}

/**
 * Expects a penetration that is already clamped. Say the base is 0.1, each step adds 0.05 and the
 * delta is 2: the raw resistance is 0.2 if the bounds allow it. A penetration of 0.25 leaves 0.15,
 * so 100 incoming loses 15 and 85 gets through.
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
  const resistance = rawResistance * (1 - penetration);
  // A negative resistance, possible if the lower bound is below 0, prevents nothing but does not
  // add to the damage either.
  const prevented = Math.max(0, incoming * resistance);
  return { damage: roundTo(Math.max(0, incoming - prevented), 3), prevented, rawResistance, resistance };
}

/** The share of the target's resistance that the card passes by. */
export function getBattleCardDefensePenetration(
  card: CardRecord,
  coefficients: Coefficients = coefficientsOf(card.scaling),
): number {
  const special = isRecord(card.effect) ? card.effect.special : undefined;
  const written = isRecord(special) ? toNumber(special.blockIgnoreRatio) : 0;
  const least = coefficients.source === '穿透攻击' ? PENETRATING_ATTACK_DEFAULT : 0;
  // The largest of the three counts, not their sum: 0.1 on the card, 0.4 in its special part and
  // the 0.25 of a 穿透攻击 source give 0.4.
  return toPenetration(Math.max(least, toNumber(card.blockIgnoreRatio), written));
}

function toPenetration(ratio: unknown): number {
  return clamp(toNumber(ratio), 0, DEFENSE_PENETRATION_CAP);
}
