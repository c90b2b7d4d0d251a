// What an innate technique is like, and how well it suits somebody. The strength document describes every
// technique under the text of its wheel option.
import { clamp, toNumber } from '../../base/numbers.ts';
import { getTechniqueProfileByText } from '../../character/hand-tags/technique-hand-tags.ts';
import { state } from '../../state/state.ts';
import { isZeroCursedEnergyHeavenlyRestriction } from '../answers.ts';
import type { StrengthDimensions } from '../strength/scores.ts';
import type { StrengthDocument } from '../strength/strength-document.ts';

/** The tags that rules look for; the documents know more of them. */
export type TechniqueTag =
  | 'antiTechnique'
  | 'bodyScaling'
  | 'construction'
  | 'controlHungry'
  | 'copy'
  | 'curseSpiritTechnique'
  | 'domainFriendly'
  | 'hardControl'
  | 'highDisruption'
  | 'highLethality'
  | 'lowCombat'
  | 'naturalFear'
  | 'precision'
  | 'realityWarp'
  | 'resourceHungry'
  | 'ruleBased'
  | 'selfDestructive'
  | 'soulTargeting'
  | 'speed'
  | 'strategic'
  | 'support'
  | 'survival'
  | 'talentScaling';

export interface TechniqueProfile {
  displayName: string;
  baseCombatBonus: number;
  tags: readonly string[];
  sourceNote?: string;
  specialHandTags?: readonly string[];
  /** Other spellings of `specialHandTags`. */
  特殊手札?: string | readonly string[];
  specialHandTag?: string | readonly string[];
  specialTag?: string | readonly string[];
  /** How much of the technique counts in a fight, 0 to 1. */
  combatRealization?: number;
  owner?: string;
  domainName?: string;
}

export function getCurrentTechniqueText(): string {
  if (isZeroCursedEnergyHeavenlyRestriction()) return '';
  return state.flags.innateTechniqueRaw || state.flags.innateTechnique || '';
}

export function getCurrentTechniqueProfile(): TechniqueProfile | null {
  if (isZeroCursedEnergyHeavenlyRestriction()) return null;
  const { innateTechniqueRaw = '', innateTechnique = '' } = state.flags;
  return getTechniqueProfileByText(innateTechniqueRaw) ?? getTechniqueProfileByText(innateTechnique);
}

/** Whether the technique has any of the tags. */
export function hasTechniqueTag(profile: TechniqueProfile | null, ...tags: TechniqueTag[]): boolean {
  return profile !== null && tags.some((tag) => profile.tags.includes(tag));
}

function fitDimension(value: number | undefined, target: number, scale: number): number {
  return clamp((toNumber(value) - target) * scale, -0.18, 0.25);
}

const ATTRIBUTE_DEMANDS: readonly {
  tags: readonly TechniqueTag[];
  suits: (dimensions: StrengthDimensions) => number;
}[] = [
  { tags: ['resourceHungry'], suits: ({ resource }) => fitDimension(resource, 5.4, 0.12) },
  { tags: ['controlHungry', 'precision'], suits: ({ control }) => fitDimension(control, 5.5, 0.13) },
  { tags: ['bodyScaling', 'speed'], suits: ({ body }) => fitDimension(body, 5.2, 0.12) },
  { tags: ['talentScaling', 'copy', 'construction'], suits: ({ growth }) => fitDimension(growth, 5.1, 0.1) },
  {
    tags: ['ruleBased', 'soulTargeting'],
    suits: ({ control, growth }) => fitDimension((control + growth) / 2, 5.3, 0.12),
  },
];

/** Whether the attributes give the technique what it needs. */
export function computeTechniqueAttributeBonus(
  profile: TechniqueProfile,
  dimensions: StrengthDimensions,
): number {
  let bonus = 0;
  for (const { tags, suits } of ATTRIBUTE_DEMANDS)
    if (hasTechniqueTag(profile, ...tags)) bonus += suits(dimensions);
  if (hasTechniqueTag(profile, 'support', 'strategic')) bonus *= 0.65;
  if (hasTechniqueTag(profile, 'lowCombat')) bonus = Math.min(bonus, 0.08);
  if (hasTechniqueTag(profile, 'selfDestructive') && dimensions.resource < 5) bonus -= 0.08;
  return clamp(bonus, getSynergySetting('attributeFloor', -0.35), getSynergySetting('attributeCap', 0.55));
}

const DOMAIN_AFFINITIES: readonly (readonly [affinity: number, ...tags: TechniqueTag[]])[] = [
  [0.2, 'domainFriendly'],
  [0.18, 'ruleBased'],
  [0.16, 'soulTargeting'],
  [0.12, 'hardControl'],
  [0.1, 'highLethality'],
  [-0.04, 'support', 'strategic'],
];

/** How well the technique unfolds as a domain. */
export function computeTechniqueDomainAffinity(
  profile: TechniqueProfile,
  { control, resource, growth }: StrengthDimensions,
): number {
  let affinity = fitDimension((control + resource + growth) / 3, 5.7, 0.08);
  for (const [amount, ...tags] of DOMAIN_AFFINITIES)
    if (hasTechniqueTag(profile, ...tags)) affinity += amount;
  return clamp(affinity, -0.2, 0.45);
}

/** A number of the document's synergy settings, else the rules' own. */
export function getSynergySetting(
  name: keyof NonNullable<StrengthDocument['techniqueSynergy']>,
  fallback: number,
): number {
  return state.strength?.techniqueSynergy?.[name] ?? fallback;
}
