// How a domain is built: its completion and the technique behind it decide which forms and effects come easily.
import { clamp, sum } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import {
  computeTechniqueDomainAffinity,
  getCurrentTechniqueProfile,
  hasTechniqueTag,
  type TechniqueProfile,
  type TechniqueTag,
} from '../abilities/technique-profiles.ts';
import { getNumberFromText } from '../answers.ts';
import { onceWhileStill } from '../run-memo.ts';
import { computeScores } from '../strength/scores.ts';

/**
 * Fitting and strange are shares added to a sum, not factors. A row applies when the text contains
 * one of its words; the tags then choose between the two values, and a strange of 0 means that a
 * poor match costs nothing.
 */
const EFFECT_FITS: readonly {
  words: readonly string[];
  tags: readonly TechniqueTag[];
  fitting: number;
  strange: number;
}[] = [
  { words: ['打击灵魂'], tags: ['soulTargeting'], fitting: 0.55, strange: -0.08 },
  { words: ['规则类'], tags: ['ruleBased'], fitting: 0.55, strange: -0.06 },
  { words: ['强控'], tags: ['hardControl', 'controlHungry'], fitting: 0.35, strange: 0 },
  { words: ['自动攻击', '必中'], tags: ['highLethality', 'domainFriendly'], fitting: 0.22, strange: 0 },
  {
    words: ['增幅玄契'],
    tags: ['copy', 'construction', 'resourceHungry', 'controlHungry'],
    fitting: 0.2,
    strange: 0,
  },
  { words: ['增幅自身'], tags: ['bodyScaling', 'survival'], fitting: 0.2, strange: 0 },
];

/**
 * Sums the rows that the text touches and bounds the result, which adjustDomainEffectWeight uses
 * as a share of the weight. 打击灵魂 without its tag on a gentle technique comes to -0.08 - 0.18 =
 * -0.26 and is held at -0.25, so the weight falls to 75 percent.
 */
function getDomainEffectCompatibility(text: string, profile: TechniqueProfile | null): number {
  let fit = 0;
  for (const { words, tags, fitting, strange } of EFFECT_FITS)
    if (includesAny(text, words)) fit += hasTechniqueTag(profile, ...tags) ? fitting : strange;
  const isGentle = hasTechniqueTag(profile, 'support', 'strategic', 'lowCombat');
  if (isGentle && includesAny(text, ['自动攻击', '打击灵魂'])) fit -= 0.18;
  return clamp(fit, -0.25, 0.65);
}

/** The mean over the domain's effects; 0 without any. */
export function computeSelectedDomainEffectSynergy(profile: TechniqueProfile | null): number {
  const { domainMainEffect = '', domainEffects = [] } = state.flags;
  // The main effect counts as much as a further one. Unset effects are dropped before dividing, so
  // they do not pull the mean towards 0.
  const effects = [domainMainEffect, ...domainEffects].filter((effect) => effect !== '');
  if (effects.length === 0) return 0;
  return sum(effects.map((effect) => getDomainEffectCompatibility(effect, profile))) / effects.length;
}

/**
 * The bonus is added rather than multiplied, so it works even on a base weight of 0. The text must
 * match as a whole.
 */
export function adjustDomainTypeWeight(text: string, baseWeight: number): number {
  if (text !== '自由切换状态') return baseWeight;
  const { domainCompletion } = state.flags;
  if (domainCompletion === '高阶领域应用') return baseWeight + 1.4;
  return domainCompletion === '结界术天才' ? baseWeight + 2.6 : baseWeight;
}

/** What a completion adds to the weight of 0, 1, 2 ... further effects. */
const EFFECT_COUNT_BONUSES: Readonly<Record<string, readonly number[]>> = {
  未完成领域: [5, 4, 3],
  高阶领域应用: [0, 0, 0, 0, 0, 1.5],
  结界术天才: [0, 0, 0, 0, 0, 2.5],
};

/**
 * Again an addition: under 未完成领域 a count of 1 gains 4, while a count of 3 lies past the end of its
 * row and gains nothing. A completion without a row leaves the weights as they are, apart from the
 * lower bound of 0.
 */
export function adjustDomainEffectCountWeight(text: string, baseWeight: number): number {
  const bonuses = EFFECT_COUNT_BONUSES[state.flags.domainCompletion ?? ''];
  return Math.max(0, baseWeight + (bonuses?.[getNumberFromText(text)] ?? 0));
}

/** The main effect is there already and never comes a second time. */
export function adjustDomainEffectWeight(text: string, baseWeight: number): number {
  // This must return before the minimum below, which would lift a 0 to 0.05 and bring the main
  // effect back.
  if (text === state.flags.domainMainEffect) return 0;
  const profile = getCurrentTechniqueProfile();
  // The minimum keeps a badly matching effect drawable. Without a profile there is nothing to
  // compare, and the base weight stands.
  return profile
    ? Math.max(0.05, baseWeight * (1 + getDomainEffectCompatibility(text, profile)))
    : baseWeight;
}

/** From 0 to 10: how good a domain of this character is, or would be. */
export const computeDomainQualityScore = onceWhileStill((): number => {
  const scores = computeScores();
  if (!scores) return 0;
  const profile = getCurrentTechniqueProfile();
  const affinity = profile ? computeTechniqueDomainAffinity(profile, scores) : 0;
  const { resource, control, growth, body } = scores;
  // The four shares sum to 1, so the scores form a weighted mean, and the affinity shifts it
  // before the bounds apply. Resource 8, control 6, growth 5 and body 4 give 6.3; an affinity of
  // 0.5 makes it 6.8.
  return clamp(0.35 * resource + 0.35 * control + 0.2 * growth + 0.1 * body + affinity, 0, 10);
});
