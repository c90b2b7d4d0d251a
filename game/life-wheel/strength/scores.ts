// The hidden strength of a life: its six attributes as numbers, and the four dimensions made of them.
import { clamp, toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { applyEffortScoreEffects } from '../abilities/effort.ts';
import { type FlavorModifiers, getFlavorScoreModifiers } from '../abilities/flavor.ts';
import {
  isCursedEnergyBoostHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestriction,
  parseRank,
  rankValue,
} from '../answers.ts';
import type { WheelDrawResult } from '../result-types.ts';
import { onceWhileStill } from '../run-memo.ts';
import {
  applyCombatMechanismRankAdjustments,
  applyCombatMechanismScoreAdjustments,
  getActiveCombatMechanisms,
} from './mechanisms.ts';
import { NODES_OF_SCORES, type RawScores, SCORE_KEYS, type ScoreKey } from './score-keys.ts';
import type { AttributeOption, BaseAttributeWheel } from './strength-document.ts';

export type RawRanks = Record<ScoreKey, string>;

/** From 0 to 10 each. */
export interface StrengthDimensions {
  resource: number;
  control: number;
  body: number;
  growth: number;
}

export interface StrengthScores extends StrengthDimensions {
  raw: RawScores;
  /** The attributes before effort raised them. */
  rawBase: RawScores;
  rawRanks: RawRanks;
  /** How many of the six ranks are exactly that, and how many are any of the three. */
  rankCounts: { ex: number; sss: number; ss: number; ssPlus: number };
  /** How many scores reach 5, 6, 7 and 8. */
  highCounts: { aPlus: number; sPlus: number; ssPlus: number; sssPlus: number };
  /** The mean of the four dimensions. */
  basePowerScore: number;
  flavor: FlavorModifiers;
}

/** Null until all six attributes are drawn. */
export const computeScores = onceWhileStill((): StrengthScores | null => {
  const attributes = readAttributes();
  if (!attributes) return null;
  const { raw, rawRanks } = attributes;
  const mechanisms = getActiveCombatMechanisms();
  applyCombatMechanismRankAdjustments(raw, rawRanks, mechanisms);
  applyCombatMechanismScoreAdjustments(raw, mechanisms);
  applyHeavenlyRestrictionScoreEffects(raw, rawRanks);
  const rankCounts = countRawRanks(rawRanks);
  const rawBase = { ...raw };
  applyEffortScoreEffects(raw);

  const flavor = getFlavorScoreModifiers();
  const dimension = (value: number): number => clamp(value, 0, 10);
  const resource = dimension(0.6 * raw.cursedEnergyScore + 0.4 * raw.efficiencyScore + flavor.resource);
  const control = dimension(0.7 * raw.controlScore + 0.3 * raw.efficiencyScore + flavor.control);
  const body = dimension(0.55 * raw.martialScore + 0.45 * raw.bodyScore + flavor.body);
  const growth = dimension(raw.talentScore + flavor.growth);
  const reaching = (score: number): number => SCORE_KEYS.filter((key) => raw[key] >= score).length;
  return {
    raw,
    rawBase,
    rawRanks,
    rankCounts,
    highCounts: { aPlus: reaching(5), sPlus: reaching(6), ssPlus: reaching(7), sssPlus: reaching(8) },
    resource,
    control,
    body,
    growth,
    basePowerScore: 0.25 * (resource + control + body + growth),
    flavor,
  };
});

function readAttributes(): { raw: RawScores; rawRanks: RawRanks } | null {
  const raw: Partial<RawScores> = {};
  const rawRanks: Partial<RawRanks> = {};
  const wheels = state.strength?.baseAttributeWheels;
  for (const key of SCORE_KEYS) {
    const drawn = state.answers[NODES_OF_SCORES[key]];
    if (!drawn) return null;
    // What a constitution made of an attribute counts, not what was drawn.
    const answer = drawn.specialConstitutionAdjusted ? { text: drawn.text } : drawn;
    const option = resolveBaseAttributeOptionConfig(wheels?.[key], answer);
    const rank = option.rank || parseRank(answer.rawText || answer.text);
    raw[key] = toNumber(option.score, Math.max(0, rankValue(rank)));
    rawRanks[key] = rank;
  }
  return { raw: raw as RawScores, rawRanks: rawRanks as RawRanks };
}

/** The document's option for an answer: the one with its text, else the one with its rank. */
function resolveBaseAttributeOptionConfig(
  wheel: BaseAttributeWheel | undefined,
  answer: Pick<WheelDrawResult, 'text' | 'rawText'>,
): AttributeOption {
  const options = wheel ? readAttributeOptions(wheel) : [];
  const text = withoutSpace(answer.rawText || answer.text);
  const rank = parseRank(answer.text);
  return (
    options.find(({ label }) => label === text) ??
    options.find((option) => rank !== '' && option.rank === rank) ??
    {}
  );
}

/** With labels as they are compared: without blanks. */
const readAttributeOptions = oncePerRecord(({ options = {} }: BaseAttributeWheel): AttributeOption[] =>
  Object.values(options).map((option) => ({ ...option, label: withoutSpace(option.label ?? '') })),
);

function withoutSpace(text: string): string {
  return text.replace(/\s/g, '');
}

/** A restriction takes one side of a body away and raises the other. */
function applyHeavenlyRestrictionScoreEffects(raw: RawScores, rawRanks: RawRanks): void {
  const lock = (key: ScoreKey): void => setScoreRank(raw, rawRanks, key, 0, 'E-');
  const atLeast = (key: ScoreKey, score: number, rank: string): void => {
    if (raw[key] < score) setScoreRank(raw, rawRanks, key, score, rank);
  };
  if (isCursedEnergyBoostHeavenlyRestriction()) {
    lock('bodyScore');
    atLeast('cursedEnergyScore', 8, 'SSS');
  }
  if (isZeroCursedEnergyHeavenlyRestriction()) {
    lock('cursedEnergyScore');
    lock('controlScore');
    lock('efficiencyScore');
    atLeast('bodyScore', 6, 'S');
    atLeast('martialScore', 6, 'S');
  }
}

function setScoreRank(raw: RawScores, rawRanks: RawRanks, key: ScoreKey, score: number, rank: string): void {
  raw[key] = score;
  rawRanks[key] = rank;
}

function countRawRanks(rawRanks: Readonly<RawRanks>): StrengthScores['rankCounts'] {
  const ranks = Object.values(rawRanks);
  const count = (...wanted: string[]): number => ranks.filter((rank) => wanted.includes(rank)).length;
  return { ex: count('EX'), sss: count('SSS'), ss: count('SS'), ssPlus: count('EX', 'SSS', 'SS') };
}
