// What somebody has built upon their attributes: techniques, talents, tools and vows, and how well the innate
// technique fits them. The ability build enters the grade and the strength of a life.
import { clamp, roundTo, sum, toNumber } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import {
  getAnswerText,
  getEffectiveIdentity,
  hasAdvancedTechnique,
  hasDomainExpansionTechnique,
  hasReverseCursedTechniqueInContext,
  hasTechniqueNow,
  isCursedEnergyBoostHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestriction,
  parseRank,
} from '../answers.ts';
import { computeSelectedDomainEffectSynergy } from '../odds/domain-weights.ts';
import { getStrengthDistributionModeConfig } from '../run/run-profile.ts';
import { onceWhileStill } from '../run-memo.ts';
import { NODES_OF_SCORES } from '../strength/score-keys.ts';
import { computeScores, type StrengthDimensions, type StrengthScores } from '../strength/scores.ts';
import { computeCurseAbilityBonus } from './curse-growth.ts';
import { getFlavorBuildBonus } from './flavor.ts';
import {
  computeTechniqueAttributeBonus,
  computeTechniqueDomainAffinity,
  getCurrentTechniqueProfile,
  getCurrentTechniqueText,
  getSynergySetting,
  hasTechniqueTag,
  type TechniqueProfile,
} from './technique-profiles.ts';

export interface AbilityBuildOptions {
  /**
   * Left out, the scores are computed afresh; null means that there are none, and the technique
   * synergy then adds nothing.
   */
  scores?: StrengthScores | null;
  /**
   * Only an explicit false leaves the synergy out.
   */
  includeTechniqueSynergy?: boolean;
}

/**
 * These come on top of the 0.12 that every listed technique earns: a single entry recognised as 黑闪
 * is worth 0.34 in all.
 */
const ADVANCED_TECHNIQUE_BONUSES: readonly (readonly [keyword: string, bonus: number])[] = [
  ['反转术式外放', 0.42],
  ['术式反转', 0.32],
  ['领域展延', 0.28],
  ['极之番', 0.34],
  ['黑闪', 0.22],
  ['简易领域', 0.16],
  ['制作咒具', 0.18],
];

/** Several may apply at once. */
const TALENT_BONUSES: readonly (readonly [words: readonly string[], bonus: number])[] = [
  [['六眼'], 0.95],
  [['双面四臂', '两面四臂'], 0.68],
  [['半人半咒'], 0.38],
];

/** The first row that names the tool counts. */
const TOOL_BONUSES: readonly (readonly [names: readonly string[], bonus: number])[] = [
  [['欧佛林', '德里斯', '敦瓦蒂'], 0.38],
  [['奥菲兰', '奎弗斯', '瑟维恩'], 0.3],
  [['文德博', '格兰铎', '冯德雷'], 0.18],
];

/**
 * Both may stand in the same vow, for 0.46 together.
 */
const VOW_BONUSES: readonly (readonly [words: string, bonus: number])[] = [
  ['增强全属性', 0.28],
  ['自身活着为代价', 0.18],
];

export function computeAbilityBuildBonus(options: AbilityBuildOptions = {}): number {
  const mode = getStrengthDistributionModeConfig();
  const { advancedTechniques = [], specialTalent = '', binding = '', domainEffects = [] } = state.flags;
  const { tools = [], toolCount = 0 } = state.flags;
  const when = (condition: boolean, bonus: number): number => (condition ? bonus : 0);
  // A check with ?? would treat null like a missing value and compute scores that the caller has
  // ruled out.
  const scores = options.scores === undefined ? computeScores() : options.scores;
  // Reverse technique is withheld from somebody without cursed energy, who gets the 0.42 of the
  // restriction below instead.
  const hasTechniques = !isZeroCursedEnergyHeavenlyRestriction();

  // The count of tools stops paying at four (0.36), but the bonus for having one and those for
  // named tools are outside that limit. A tool answer of 是, five tools and one 欧佛林 give 0.18 +
  // 0.36 + 0.38 = 0.92, or 9.2 points of the grade score.
  const total = sum([
    0.12 * advancedTechniques.length,
    when(hasDomainExpansionTechnique(), mode.domainExpansionBuildBonus ?? 0.62),
    when(hasTechniques && hasReverseCursedTechniqueInContext(), 0.28),
    ...ADVANCED_TECHNIQUE_BONUSES.map(([keyword, bonus]) => when(hasAdvancedTechnique(keyword), bonus)),
    ...TALENT_BONUSES.map(([words, bonus]) => when(includesAny(specialTalent, words), bonus)),
    when(isZeroCursedEnergyHeavenlyRestriction(), 0.42),
    when(isCursedEnergyBoostHeavenlyRestriction(), 0.22),
    when(getAnswerText('hasTool') === '是', 0.18),
    Math.min(0.36, 0.09 * toolCount),
    ...tools.map((tool) => TOOL_BONUSES.find(([names]) => includesAny(tool, names))?.[1] ?? 0),
    when(domainEffects.length >= 3, 0.18),
    ...VOW_BONUSES.map(([words, bonus]) => when(binding.includes(words), bonus)),
    computeWealthTechniqueBonus(),
    getEffectiveIdentity() === '咒灵' ? computeCurseAbilityBonus() : 0,
    options.includeTechniqueSynergy === false || !scores
      ? 0
      : computeTechniqueSynergyBreakdown(scores).gradeBonus,
    getFlavorBuildBonus(),
  ]);
  // Only the top is limited, so maluses can leave the total below zero. The default cap of 3 is
  // worth 30 points of the grade score.
  return Math.min(total, mode.abilityBuildBonusCap ?? 3);
}

/**
 * Ranks that are not listed, and assets without a rank, are worth nothing.
 */
const WEALTH_BONUSES: Readonly<Record<string, number>> = { EX: 1.75, SSS: 1.75, SS: 1.45, S: 1.1, A: 0.75 };

/** The contract technique turns money into strength. */
export const computeWealthTechniqueBonus = onceWhileStill((): number => {
  // An empty flag also falls back to the answer, which is why this is || and not ??.
  const bonus = WEALTH_BONUSES[parseRank(state.flags.assets || getAnswerText('assets'))] ?? 0;
  // Wealth alone earns nothing. The amount is tested first, so the search through the answers runs
  // only when there is something to gain.
  return bonus > 0 && hasRecontractTechnique() ? bonus : 0;
});

function hasRecontractTechnique(): boolean {
  const { innateTechnique, innateTechniqueRaw, customTechniqueTypes = [] } = state.flags;
  // The technique may have been drawn directly or put together in nodes whose names begin with
  // custom, so both kinds are searched.
  const techniqueAnswers = Object.keys(state.answers)
    .filter((nodeId) => nodeId === 'innateTechnique' || nodeId.startsWith('custom'))
    .flatMap((nodeId) => {
      // A node can hold several results beside its own text; each of them is looked at.
      const { text, results = [] } = state.answers[nodeId] ?? {};
      return [text, ...results.map((result) => result.text)];
    });
  return [innateTechnique, innateTechniqueRaw, ...customTechniqueTypes, ...techniqueAnswers].some((text) =>
    text?.includes('zav'),
  );
}

/** How the bonus of the innate technique came about, each number with three decimals. */
export interface TechniqueSynergyBreakdown {
  /**
   * Null when there is no profile or the technique cannot be used now; all numbers are then 0.
   */
  profile: TechniqueProfile | null;
  displayName: string;
  baseBonus: number;
  attributeBonus: number;
  classicBonus: number;
  domainBonus: number;
  /**
   * The only number here that enters the ability build. It is not the plain sum of the four above,
   * because scale, penalty and limits are applied to the unrounded parts.
   */
  gradeBonus: number;
  /**
   * Filled in even without a domain, when domainBonus stays 0.
   */
  domainAffinity: number;
  sourceNote: string;
}

export function computeTechniqueSynergyBreakdown(scores: StrengthDimensions): TechniqueSynergyBreakdown {
  const profile = getCurrentTechniqueProfile();
  if (!profile || !hasTechniqueNow()) return NO_SYNERGY;
  // The base never counts against somebody: a negative number in the profile becomes 0.
  const base = clamp(toNumber(profile.baseCombatBonus), 0, 0.9);
  const attribute = computeTechniqueAttributeBonus(profile, scores);
  const classic = computeClassicTechniqueBonus(profile, scores);
  const affinity = computeTechniqueDomainAffinity(profile, scores);
  const domain = hasDomainExpansionTechnique() ? computeDomainBonus(profile, affinity) : 0;
  // The penalty multiplies the whole sum. Parts of 0.5, 0.2, 0.14 and 0.2 make 1.04, and at a
  // scale of 1 a highDisruption technique keeps 0.853 of it.
  const penalty = hasTechniqueTag(profile, 'highDisruption') ? 0.82 : 1;
  const parts = base + attribute + classic + domain;
  return {
    profile,
    displayName: profile.displayName || getCurrentTechniqueText(),
    baseBonus: roundTo(base, 3),
    attributeBonus: roundTo(attribute, 3),
    classicBonus: roundTo(classic, 3),
    domainBonus: roundTo(domain, 3),
    gradeBonus: roundTo(clamp(parts * getSynergySetting('scale', 1) * penalty, -0.4, 1.65), 3),
    domainAffinity: roundTo(affinity, 3),
    sourceNote: profile.sourceNote ?? '',
  };
}

/**
 * One shared object is handed to every caller without a technique, so its fields must not be
 * changed.
 */
const NO_SYNERGY: TechniqueSynergyBreakdown = {
  profile: null,
  displayName: '',
  baseBonus: 0,
  attributeBonus: 0,
  classicBonus: 0,
  domainBonus: 0,
  gradeBonus: 0,
  domainAffinity: 0,
  sourceNote: '',
};

function computeDomainBonus(profile: TechniqueProfile, affinity: number): number {
  // An affinity of 0.4 and an effect synergy of 0.5 give 0.22 + 0.09 = 0.31, within the default
  // limits. A poor fit can make a domain cost something.
  return clamp(
    0.55 * affinity + 0.18 * computeSelectedDomainEffectSynergy(profile),
    getSynergySetting('domainPenaltyFloor', -0.2),
    getSynergySetting('domainBonusCap', 0.45),
  );
}

/** Combinations that everybody who knows the story expects. */
const CLASSICS: readonly {
  /**
   * Any one of the words in the current technique text is enough.
   */
  technique: readonly string[];
  bonus: (dimensions: StrengthDimensions) => number;
}[] = [
  { technique: ['zov'], bonus: () => (state.flags.specialTalent?.includes('六眼') ? 0.55 : -0.22) },
  { technique: ['duraz'], bonus: ({ control, growth }) => (control >= 6 || growth >= 6 ? 0.14 : 0) },
  { technique: ['duraz'], bonus: () => (state.flags.blimmerathTuned ? 0.28 : 0) },
  { technique: ['投射咒法'], bonus: ({ body, control }) => (body >= 6 && control >= 5 ? 0.22 : 0) },
  { technique: ['vaze'], bonus: ({ resource, growth }) => (resource >= 6 && growth >= 5 ? 0.16 : -0.08) },
  {
    technique: ['模仿', '构筑术式'],
    // Both thresholds must be met; falling short costs nothing here, unlike for zov and vaze.
    bonus: ({ resource, control }) => (resource >= 6 && control >= 5 ? 0.16 : 0),
  },
  { technique: ['zav'], bonus: () => Math.min(0.25, 0.18 * computeWealthTechniqueBonus()) },
];

function computeClassicTechniqueBonus(profile: TechniqueProfile, dimensions: StrengthDimensions): number {
  const text = getCurrentTechniqueText();
  // Every fitting row counts, so the two rows for duraz can add up to 0.42.
  const fitting = CLASSICS.filter(({ technique }) => includesAny(text, technique));
  const bonus = sum(fitting.map((classic) => classic.bonus(dimensions)));
  // For lowCombat only the gain is held at 0.12; a malus passes through to the common limits.
  return clamp(hasTechniqueTag(profile, 'lowCombat') ? Math.min(bonus, 0.12) : bonus, -0.25, 0.65);
}

const BASE_ATTRIBUTE_NODES = Object.values(NODES_OF_SCORES);

export function isBaseAttributeTask(task: { nodeId: string }): boolean {
  return BASE_ATTRIBUTE_NODES.includes(task.nodeId);
}

/** The run's own spread of ranks takes the place of the wheel's weights. */
export function adjustBaseAttributeRankWeight(text: string, baseWeight: number): number {
  const rank = parseRank(text);
  const modeWeights = getStrengthDistributionModeConfig().baseAttributeRankWeights;
  // A 0 set by the mode ends the lookup, so the document's weight is then not consulted.
  const weight = modeWeights?.[rank] ?? state.strength?.baseAttributeRankWeights?.[rank] ?? 0;
  // Zero does not forbid a rank: it means that the wheel's own weight stays.
  return weight > 0 ? weight : baseWeight;
}
