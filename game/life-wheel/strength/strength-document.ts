// The shipped document behind ranks, grades and odds. Its form is proved by its own test; what it leaves out has
// a value in the rules that read it.

import type { GradeRange, VisibleGradeKey } from '../../base/visible-grades.ts';
import type { StrengthDistributionMode } from '../../state/life-wheel-run.ts';
import type { TechniqueProfile } from '../abilities/technique-profiles.ts';
import type { StrengthDistributionModeConfig } from '../run/run-profile.ts';
import type { ScoreKey } from './score-keys.ts';

type Numbers<Key extends string = string> = Readonly<Partial<Record<Key, number>>>;

export interface StrengthDocument {
  version?: string;
  rankScale?: Numbers;
  baseAttributeWheels?: Readonly<Partial<Record<ScoreKey, BaseAttributeWheel>>>;
  baseAttributeRankWeights?: Numbers;
  strengthDistributionModes?: Readonly<
    Partial<Record<StrengthDistributionMode, StrengthDistributionModeConfig>>
  >;
  deterministicGradeRanges?: { readonly ranges?: readonly GradeRange[] };
  gradeDistributionPrior?: {
    readonly targets?: Numbers<VisibleGradeKey>;
    readonly multipliers?: Numbers<VisibleGradeKey>;
  };
  techniqueSynergy?: Numbers<
    'scale' | 'attributeCap' | 'attributeFloor' | 'domainBonusCap' | 'domainPenaltyFloor'
  >;
  /** By the text of the wheel's option. */
  techniqueProfiles?: Readonly<Record<string, TechniqueProfile>>;
}

/** An attribute's wheel, its options by their numbers. */
export interface BaseAttributeWheel {
  options?: Readonly<Record<string, AttributeOption>>;
}

export interface AttributeOption {
  label?: string;
  rank?: string;
  score?: number;
}
