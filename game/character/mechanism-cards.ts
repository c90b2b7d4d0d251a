// The mechanism cards: what traits, techniques and cursed tools mean for strength. A life and a duel's fighter are
// weighed by different rules, but from this one document.
import { toNumber } from '../base/numbers.ts';
import { state } from '../state/state.ts';
import { parseCharacterRank, shiftRank } from './ranks.ts';

export type CombatAxis = 'vesk' | 'body' | 'insight' | 'build';
export type AxisValues = Record<CombatAxis, number>;

export interface CombatImpact {
  axisBonus?: Readonly<Partial<AxisValues>>;
  scoreBonus?: number;
  disruption?: number;
  tags?: readonly string[];
}

/** An attribute is named by its score key, or shorter by its stat. */
export interface AttributeName {
  field?: string;
  stat?: string;
}

export interface MechanismCard {
  id: string;
  displayName?: string;
  match?: readonly string[];
  /** A card of named characters; no life ever carries it. */
  exclusiveCharacterIds?: readonly string[];
  rankAdjustments?: readonly (AttributeName & { delta?: number; deltaRank?: number })[];
  scoreAdjustments?: readonly (AttributeName & { delta?: number; label?: string })[];
  locks?: readonly { field: string; minScore: number }[];
  instantCombatImpact?: CombatImpact;
}

export interface CursedToolCard {
  id: string;
  displayName?: string;
  match?: readonly string[];
  loadoutTier?: string;
  instantCombatImpact?: CombatImpact;
}

/** A shipped document: its form is proved by its own test, and every missing member has a meaning. */
export interface MechanismsDocument {
  version?: string;
  rankScale?: Readonly<Record<string, number>>;
  rankGrowthModel?: { readonly numericCurve?: Readonly<Record<string, number>> };
  axisWeights?: Readonly<Partial<Record<CombatAxis, Readonly<Record<string, unknown>>>>>;
  poolThresholds?: Readonly<Record<string, { instantScoreMax?: number } | undefined>>;
  mechanisms?: readonly MechanismCard[];
  cursedTools?: readonly CursedToolCard[];
}

export function getMechanismsDocument(): MechanismsDocument {
  return state.mechanisms ?? {};
}

/** The card "sixEyes" acts only where a character's own traits say this. */
export const SIX_EYES = /六眼|six[_\s-]?eyes/i;

/** SS + 5 is EX, D - 9 is E-; a text without a rank stays as it is. */
export function stepCombatRank(rank: string, delta: number): string {
  const known = parseCharacterRank(rank);
  return known ? shiftRank(known, Math.trunc(toNumber(delta))) : rank;
}

export interface CombatPool {
  key: 'weak' | 'normal' | 'strong' | 'special';
  label: string;
  /** Fights against stronger or weaker people are decided before they begin. */
  hardOutcome: boolean;
}

const POOLS: readonly (CombatPool & { below: number })[] = [
  { key: 'weak', label: 'weak / 弱者池', hardOutcome: true, below: 3.2 },
  { key: 'normal', label: 'normal / 常规池', hardOutcome: false, below: 5.8 },
  { key: 'strong', label: 'strong / 强者池', hardOutcome: false, below: 7.8 },
];

export function classifyInstantCombatPool(score: number): CombatPool {
  const thresholds = getMechanismsDocument().poolThresholds;
  const found = POOLS.find(({ key, below }) => score < toNumber(thresholds?.[key]?.instantScoreMax, below));
  if (!found) return { key: 'special', label: 'special / 特级或天灾池', hardOutcome: true };
  const { key, label, hardOutcome } = found;
  return { key, label, hardOutcome };
}
