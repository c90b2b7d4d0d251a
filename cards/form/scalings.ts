// How the numbers of a card follow the ranks of whoever plays it. There are three ways, and no card has its own.
import type { ScalingCoefficient } from '../../game/duel/battle-cards/coefficients.ts';

type Coefficients = Record<Exclude<ScalingCoefficient, 'martialCoreWeight' | 'techniqueCoreWeight'>, number>;

const raw: Coefficients = {
  baseDamageMultiplier: 1.1848,
  martialDamagePerRank: 0.118,
  bodyDamagePerRank: 0.0744,
  techniqueDamagePerRank: 0.104,
  cursedEnergyDamagePerRank: 0.0606,
  sourceDamageMin: 0.32,
  sourceDamageMax: 2.45,
  controlAccuracyBase: 1,
  controlAccuracyPerRank: 0.06,
  martialEvasionPerRank: 0.052,
  accuracyMin: 0.55,
  accuracyMax: 1.32,
  talentDamagePerRank: 0.0602,
  highCeThreshold: 0.5,
  highCeDamageMultiplier: 1.1,
  efficiencyCostPerRank: 0.0628,
  efficiencyCostMin: 0.55,
  efficiencyCostMax: 1.55,
  efficiencyRecoveryPerRank: 0.06,
  bodyResistanceBase: 0.14,
  bodyResistancePerRank: 0.07,
  bodyResistanceMin: 0.04,
  bodyResistanceMax: 0.62,
  talentBlockPerRank: 0.05,
  talentHealingPerRank: 0.05,
  ceDamageMultiplier: 1,
  ceDamageControlPerRank: 0.06,
  stabilityDamageMultiplier: 1,
  stabilityDamageControlPerRank: 0.06,
  domainLoadMultiplier: 1,
  domainLoadEfficiencyPerRank: 0.05,
  domainPressureMultiplier: 1,
  domainPressureControlPerRank: 0.07,
};

export const SCALINGS = {
  /** A technique at full force: the strong do far more with it than the weak. */
  raw,
  /** A blow of the body or of a weapon. */
  fist: {
    ...raw,
    accuracyMin: 0.48,
    accuracyMax: 1.28,
    efficiencyCostPerRank: 0.08,
    efficiencyCostMin: 0.35,
  },
  /** Careful work, which depends less on who does it. The weak fight best with it. */
  careful: {
    ...raw,
    martialDamagePerRank: 0.07,
    bodyDamagePerRank: 0.04,
    techniqueDamagePerRank: 0.06,
    cursedEnergyDamagePerRank: 0.03,
    controlAccuracyPerRank: 0.035,
    talentDamagePerRank: 0.035,
  },
} satisfies Record<string, Coefficients>;

export type ScalingName = keyof typeof SCALINGS;
