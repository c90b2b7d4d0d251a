// The coefficients in a card's `scaling`: how its numbers follow the ranks of the fighters. Each card brings its
// own; what one leaves out is read here, once for each card.

import { keysOf } from '../../base/json.ts';
import { roundTo, toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import type { BattleCardScaling } from './types.ts';

/** In file order, each with the value that serves when a card is silent. */
const defaults = {
  /** Shares of body and technique in an attack; without them the card's texts decide. */
  martialCoreWeight: Number.NaN,
  techniqueCoreWeight: Number.NaN,
  baseDamageMultiplier: 1,
  martialDamagePerRank: 0.1,
  bodyDamagePerRank: 0,
  /** That of `martialDamagePerRank`. */
  techniqueDamagePerRank: Number.NaN,
  cursedEnergyDamagePerRank: 0,
  sourceDamageMin: 0,
  sourceDamageMax: 10,
  controlAccuracyBase: 1,
  controlAccuracyPerRank: 0,
  martialEvasionPerRank: 0,
  accuracyMin: 0,
  accuracyMax: 10,
  talentDamagePerRank: 0,
  /** Share of the CE that must be left after paying. */
  highCeThreshold: 1,
  highCeDamageMultiplier: 1,
  efficiencyCostPerRank: 0.08,
  efficiencyCostMin: 0.35,
  efficiencyCostMax: 1.55,
  efficiencyRecoveryPerRank: 0,
  bodyResistanceBase: 0.14,
  bodyResistancePerRank: 0.07,
  bodyResistanceMin: 0.04,
  bodyResistanceMax: 0.62,
  talentBlockPerRank: 0,
  talentHealingPerRank: 0,
  ceDamageMultiplier: 0,
  ceDamageControlPerRank: 0,
  stabilityDamageMultiplier: 0,
  stabilityDamageControlPerRank: 0,
  domainLoadMultiplier: 0,
  domainLoadEfficiencyPerRank: 0,
  domainPressureMultiplier: 0,
  domainPressureControlPerRank: 0,
};

export type ScalingCoefficient = keyof typeof defaults;
export const SCALING_COEFFICIENTS = keysOf(defaults);

export type Coefficients = Readonly<Record<ScalingCoefficient, number>> & { readonly source: string };

/** A player's card may leave coefficients out, and name a source of its own. */
export type CardScaling = Partial<Omit<BattleCardScaling, 'source'>> & { source?: string };

const readOnce = oncePerRecord(readCoefficients);
const silent = readCoefficients({});

/** A card's coefficients with every gap filled. A scaling record is read once and must not change afterwards. */
export function coefficientsOf(scaling: CardScaling | undefined): Coefficients {
  return scaling ? readOnce(scaling) : silent;
}

function readCoefficients(scaling: CardScaling): Coefficients {
  const read = { ...defaults, source: scaling.source ?? '' };
  for (const name of SCALING_COEFFICIENTS) read[name] = toNumber(scaling[name], defaults[name]);
  if (Number.isNaN(read.techniqueDamagePerRank)) read.techniqueDamagePerRank = read.martialDamagePerRank;
  // An author may make efficiency matter more than usual, never less.
  read.efficiencyCostPerRank = roundTo(
    Math.max(defaults.efficiencyCostPerRank, read.efficiencyCostPerRank),
    3,
  );
  read.efficiencyCostMin = Math.min(defaults.efficiencyCostMin, read.efficiencyCostMin);
  read.efficiencyCostMax = Math.max(defaults.efficiencyCostMax, read.efficiencyCostMax);
  return read;
}
