// The stored consequences of wheel options: the document that lists them and what a life keeps of them.
import type { PeriodKey } from '../types.ts';

export const OPTION_RESULT_TAGS = [
  'positive',
  'negative',
  'death',
  'severeInjury',
  'skipFlow',
  'factionOutcome',
  'neutralRecord',
  'hiddenStrengthEligible',
  'needsEvidence',
] as const;
export type OptionResultTag = (typeof OPTION_RESULT_TAGS)[number];

export type OptionEffect =
  /** Sets the flag `target`; the value 未定 opens the battle again. */
  | { type: 'battleResult'; target: string; value: string }
  | { type: 'deathOutcome'; method?: string; value?: string }
  | { type: 'factionOutcome'; value: string; perspective?: string }
  /** A deed that proves hidden strength. */
  | { type: 'hiddenStrengthEligibility'; value?: string }
  | { type: 'playerContribution'; value?: string; mode?: string }
  | { type: 'setFlag'; flag: string; value: unknown }
  | { type: 'skipPeriod'; value: PeriodKey }
  | { type: 'storyBenefit'; value: number }
  | { type: 'storyRisk'; value: number }
  | { type: 'weightPolicy'; value: 'factionContributionOnly' };
export type OptionEffectType = OptionEffect['type'];

export interface OptionEffectRecord {
  wheelId: string;
  /** Tells records apart when one option text belongs to several wheels. */
  wheelTitle?: string;
  optionText: string;
  resultTags?: readonly OptionResultTag[];
  effects?: readonly OptionEffect[];
  evidenceStatus?: string;
  activationStatus?: string;
}

export interface OptionEffectsDocument {
  allowedResultTags?: readonly string[];
  allowedEffectTypes?: readonly string[];
  records?: readonly OptionEffectRecord[];
}

/** What travels with an answer: its record with every gap filled. */
export interface OptionEffectTrace {
  wheelId: string;
  wheelTitle: string;
  optionText: string;
  resultTags: readonly OptionResultTag[];
  effects: readonly OptionEffect[];
  evidenceStatus: string;
  activationStatus: string;
}

/** Records by wheel and text (one each), and by text alone (all that share it). */
export type OptionEffectIndex = Map<string, readonly OptionEffectTrace[]>;
