// A fighter's strength as players read it: the score, its unit and its pool, which always change together.
import { distinct } from '../../../base/lists.ts';
import { classifyInstantCombatPool } from '../../../character/mechanism-cards.ts';
import {
  buildCharacterDisruptionUnit,
  buildCombatPowerUnit,
  formatCombatPowerUnit,
  getCombatPowerUnitBand,
} from '../../../character/power-units.ts';
import type { DuelCharacterCard, DuelCharacterProfile, DuelCombatPowerUnit } from '../../types.ts';
import { isDuelLimitless, isDuelSixEyesLimitless, isDuelTrialExecutionOwner } from './renown.ts';
import { clampScore } from './scores.ts';

type CombatPower = Pick<DuelCharacterProfile, 'combatScore' | 'combatPowerUnit' | 'pool'>;

/** Values that were typed in, for trying things out. */
export interface ManualCombatOverride {
  combatScore?: number | undefined;
  combatUnit?: number | undefined;
  source?: string;
}

export function describeCombatScore(score: number): CombatPower {
  const combatScore = clampScore(score);
  return {
    combatScore,
    combatPowerUnit: buildCombatPowerUnit(combatScore),
    pool: classifyInstantCombatPool(combatScore).label,
  };
}

export function describeDisruption(
  score: number,
): Pick<DuelCharacterProfile, 'disruptionScore' | 'disruptionUnit'> {
  return { disruptionScore: clampScore(score), disruptionUnit: buildCharacterDisruptionUnit(score) };
}

/** Who cannot be touched, or may pass a death sentence, is worth more than his stats: in score, and again in unit. */
export function describeCombatPower(score: number, card: DuelCharacterCard, text: string): CombatPower {
  const edges: Edge[] = [];
  if (isDuelSixEyesLimitless(text)) edges.push({ field: 'limitlessPowerScale', bonus: 1.35, scale: 1.75 });
  else if (isDuelLimitless(text)) edges.push({ field: 'limitlessPowerScale', bonus: 0.9, scale: 1.34 });
  if (isDuelTrialExecutionOwner(card, text))
    edges.push({ field: 'trialExecutionPowerScale', bonus: 0.75, scale: 2.8 });
  const power = describeCombatScore(edges.reduce((total, { bonus }) => total + bonus, score));
  return { ...power, combatPowerUnit: edges.reduce(scaleUnit, power.combatPowerUnit) };
}

/** With both values given, the unit shows the one, and score and pool follow the other. */
export function applyDuelManualCombatOverride(
  profile: DuelCharacterProfile,
  { combatScore, combatUnit, source }: ManualCombatOverride,
): DuelCharacterProfile {
  if (combatScore === undefined && combatUnit === undefined) return profile;
  const changed = {
    ...profile,
    ...(combatScore !== undefined && describeCombatScore(combatScore)),
    flags: distinct([...profile.flags, 'debugManualPower']),
    manualCombatSource: source || '调试直填',
  };
  if (combatUnit === undefined) return changed;
  const value = Math.max(1, Math.round(combatUnit) || 1);
  return {
    ...changed,
    combatPowerUnit: withValue(changed.combatPowerUnit, value, 'debug manual combat unit'),
  };
}

interface Edge {
  field: 'limitlessPowerScale' | 'trialExecutionPowerScale';
  bonus: number;
  scale: number;
}

function scaleUnit(unit: DuelCombatPowerUnit, { field, scale }: Edge): DuelCombatPowerUnit {
  return { ...withValue(unit, Math.round(unit.value * scale), `${unit.formula} * ${scale}`), [field]: scale };
}

function withValue(unit: DuelCombatPowerUnit, value: number, formula: string): DuelCombatPowerUnit {
  return {
    ...unit,
    value,
    label: formatCombatPowerUnit(value),
    band: getCombatPowerUnitBand(value),
    formula,
  };
}
