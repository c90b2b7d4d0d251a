// The chance that one fighter beats another: their grades set the odds, their units correct them, and a few
// match-ups overrule both.

import { clamp, toNumber } from '../../base/numbers.ts';
import { getWinRateGradeCategory, getWinRateGradeValue } from '../../character/grade-distances.ts';

/** A duel profile, an instant combat profile, or any record with some of these fields. */
export interface Fighter {
  combatPowerUnit?: { value?: number } | null;
  value?: number;
  disruptionUnit?: { score?: number } | null;
  disruptionScore?: number;
  visibleGrade?: string;
  tags?: readonly string[];
  flags?: readonly string[];
  matchupTags?: readonly string[];
  axes?: { body?: number } | null;
  tier?: string;
  powerTier?: string;
}

export interface WinRateOptions {
  attackerMatchupBonus?: number;
  defenderMatchupBonus?: number;
  /** The attacker holds all ten shadows, the known answer to somebody anchored at EX. */
  fullTenShadowsExCounter?: boolean;
}

/** The attacker's chance, never surer than 0.02 to 0.98. */
export function estimateWinRateByCombatUnit(
  attacker: Fighter,
  defender: Fighter,
  options: WinRateOptions = {},
): number {
  const attackUnit = unitOf(attacker);
  const defenseUnit = unitOf(defender);
  if (attackUnit <= 0 || defenseUnit <= 0) return 0.5;
  const base = getVisibleGradeBaseWinRate(attacker, defender, attackUnit, defenseUnit);
  let rate = Number.isNaN(base)
    ? attackUnit / (attackUnit + defenseUnit)
    : base + getCombatUnitWinRateCorrection(attackUnit, defenseUnit, attacker, defender);
  rate += clamp(0.012 * (disruptionOf(attacker) - disruptionOf(defender)), -0.08, 0.08);
  rate += getAutomaticCombatMatchupDelta(attacker, defender);
  rate += toNumber(options.attackerMatchupBonus) - toNumber(options.defenderMatchupBonus);
  rate = applySameSpecialGradeUnitGapPressure(rate, attacker, defender, attackUnit, defenseUnit);
  rate = applySorcererVsCurseMatchup(rate, attacker, defender);
  return clamp(applyExWinRateStability(rate, attacker, defender, options), 0.02, 0.98);
}

function unitOf(fighter: Fighter): number {
  return toNumber(fighter.combatPowerUnit?.value ?? fighter.value);
}

function disruptionOf(fighter: Fighter): number {
  return toNumber(fighter.disruptionUnit?.score ?? fighter.disruptionScore);
}

/** A 咒灵 leads a human by one category less than its own. Not a number when that is not the question. */
function getCurseHumanPressureDiff(attacker: Fighter, defender: Fighter): number {
  if (isCurse(attacker) === isCurse(defender)) return Number.NaN;
  const lead = categoryLead(attacker, defender);
  if (isCurse(attacker)) return lead > 0 ? Math.max(0, lead - 1) : Number.NaN;
  return lead < 0 ? -Math.max(0, -lead - 1) : Number.NaN;
}

const GRADE_GAP_RATES: readonly (readonly [gap: number, rate: number])[] = [
  [3.5, 0.96],
  [2.5, 0.91],
  [1.5, 0.82],
  [0.75, 0.66],
  [0.25, 0.58],
];

/** Not a number when one of the two has no grade. */
function getVisibleGradeBaseWinRate(
  attacker: Fighter,
  defender: Fighter,
  attackUnit: number,
  defenseUnit: number,
): number {
  const gradeGap = getWinRateGradeValue(attacker.visibleGrade) - getWinRateGradeValue(defender.visibleGrade);
  if (Number.isNaN(gradeGap)) return Number.NaN;
  const pressure = getCurseHumanPressureDiff(attacker, defender);
  const gap = Number.isNaN(pressure) ? gradeGap : pressure;
  if (Number.isNaN(pressure) && shouldFlattenEliteVisibleGradeGap(gap, attackUnit, defenseUnit)) return 0.5;
  const rate = GRADE_GAP_RATES.find(([least]) => Math.abs(gap) >= least)?.[1] ?? 0.5;
  return gap >= 0 ? rate : 1 - rate;
}

/** Two elite fighters with close units start even despite a gap of up to two grades. */
function shouldFlattenEliteVisibleGradeGap(gap: number, attackUnit: number, defenseUnit: number): boolean {
  const magnitude = Math.abs(gap);
  const weaker = Math.min(attackUnit, defenseUnit);
  const stronger = Math.max(attackUnit, defenseUnit);
  return magnitude >= 1.5 && magnitude <= 2.25 && weaker >= 2200 && stronger <= 1.45 * weaker;
}

/** A unit twice as large is worth 0.085; the wider the grades are apart, the less it can say. */
function getCombatUnitWinRateCorrection(
  attackUnit: number,
  defenseUnit: number,
  attacker: Fighter,
  defender: Fighter,
): number {
  const gap = getEffectiveVisibleGradeGapMagnitude(attacker, defender);
  let limit = 0.16;
  if (gap >= 0.75) limit = 0.11;
  if (gap >= 1.5) limit = 0.08;
  return clamp(Math.log2(Math.max(0.01, attackUnit / defenseUnit)) * 0.085, -limit, limit);
}

function getEffectiveVisibleGradeGapMagnitude(attacker: Fighter, defender: Fighter): number {
  const pressure = getCurseHumanPressureDiff(attacker, defender);
  if (!Number.isNaN(pressure)) return Math.abs(pressure);
  const value = (fighter: Fighter): number => getWinRateGradeValue(fighter.visibleGrade) || 0;
  return Math.abs(value(attacker) - value(defender));
}

/** A domain's certain hit finds nothing in a body without cursed energy. */
function getAutomaticCombatMatchupDelta(attacker: Fighter, defender: Fighter): number {
  const evades = (one: Fighter, other: Fighter): boolean =>
    hasMatchupTag(one, 'domainSureHitInvalid') && hasMatchupTag(other, 'sureHit');
  return (evades(attacker, defender) ? 0.22 : 0) - (evades(defender, attacker) ? 0.22 : 0);
}

const PRESSURES: readonly (readonly [ratio: number, atLeast: number])[] = [
  [16, 0.9],
  [8, 0.86],
  [4, 0.8],
  [2.5, 0.72],
];

/** Among standard special grades the unit decides more than the grade. */
function applySameSpecialGradeUnitGapPressure(
  rate: number,
  attacker: Fighter,
  defender: Fighter,
  attackUnit: number,
  defenseUnit: number,
): number {
  if (!isStandardSpecialOrAbove(attacker.visibleGrade) || !isStandardSpecialOrAbove(defender.visibleGrade))
    return rate;
  const pressureOf = (ratio: number): number | undefined => PRESSURES.find(([least]) => ratio >= least)?.[1];
  const lift = pressureOf(attackUnit / defenseUnit);
  if (lift !== undefined) return Math.max(rate, lift);
  const press = pressureOf(defenseUnit / attackUnit);
  return press === undefined ? rate : Math.min(rate, 1 - press);
}

/** Sorcerers are made to exorcise: among equals the 咒灵 is at a loss. */
function applySorcererVsCurseMatchup(rate: number, attacker: Fighter, defender: Fighter): number {
  if (isCurse(defender)) {
    let least = 0;
    if (!isCurse(attacker) && categoryLead(attacker, defender) === 0) least = 0.62;
    if (isSpecialSorcerer(attacker)) least = 0.82;
    if (hasPositiveEnergyOutput(attacker) && hasNoSevereBodyGap(attacker, defender)) least = 0.88;
    rate = Math.max(rate, least);
  }
  if (isCurse(attacker)) {
    let most = 1;
    if (!isCurse(defender) && categoryLead(attacker, defender) === 0) most = 0.38;
    if (isSpecialSorcerer(defender)) most = 0.18;
    if (hasPositiveEnergyOutput(defender) && hasNoSevereBodyGap(defender, attacker)) most = 0.12;
    rate = Math.min(rate, most);
  }
  return rate;
}

/** Somebody anchored at EX loses only to the answer that was made for them. */
function applyExWinRateStability(
  rate: number,
  attacker: Fighter,
  defender: Fighter,
  options: WinRateOptions = {},
): number {
  const hasAnchor = hasExWinRateAnchor(attacker);
  if (hasAnchor === hasExWinRateAnchor(defender)) return rate;
  if (!hasAnchor) return Math.min(rate, 0.36);
  const lead = getWinRateGradeValue(attacker.visibleGrade) - getWinRateGradeValue(defender.visibleGrade);
  let least = lead > 0 ? 0.82 : 0.64;
  if (lead >= 1.5) least = 0.9;
  if (options.fullTenShadowsExCounter || hasMatchupTag(attacker, 'fullTenShadowsExCounter')) least = 0.72;
  return Math.max(rate, least);
}

function hasMatchupTag(fighter: Fighter, tag: string): boolean {
  return [fighter.tags, fighter.flags, fighter.matchupTags].some((tags) => tags?.includes(tag));
}

function hasExWinRateAnchor(fighter: Fighter): boolean {
  const tier = fighter.tier || fighter.powerTier || '';
  return hasMatchupTag(fighter, 'exAnchor') || tier.includes('postCanonException');
}

function isStandardSpecialOrAbove(grade: string | undefined): boolean {
  return grade === 'specialGrade' || grade === 'specialGradeHigh';
}

function hasNoSevereBodyGap(attacker: Fighter, defender: Fighter): boolean {
  return toNumber(defender.axes?.body) <= toNumber(attacker.axes?.body) + 2;
}

function isCurse(fighter: Fighter): boolean {
  return hasMatchupTag(fighter, 'curseBody') || hasMatchupTag(fighter, 'positiveEnergyWeakness');
}

function isSpecialSorcerer(fighter: Fighter): boolean {
  return isStandardSpecialOrAbove(fighter.visibleGrade) && !isCurse(fighter);
}

function hasPositiveEnergyOutput(fighter: Fighter): boolean {
  return hasMatchupTag(fighter, 'positiveEnergyOutput') || hasMatchupTag(fighter, 'antiCurse');
}

function categoryLead(attacker: Fighter, defender: Fighter): number {
  return getWinRateGradeCategory(attacker.visibleGrade) - getWinRateGradeCategory(defender.visibleGrade);
}
