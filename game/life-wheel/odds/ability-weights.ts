// How gifted characters draw their abilities: special talents, how many advanced techniques and which, and the
// cursed tools. The questions about techniques that every rule shares stand in answers.ts.
import { anyText, has, is, type TextTest } from '../../base/text-tests.ts';
import { state } from '../../state/state.ts';
import { getBindingAffinityMultiplier } from '../abilities/flavor.ts';
import {
  getNumberFromText,
  getTalentRankValue,
  hasAdvancedTechnique,
  hasDomainExpansionTechnique,
  hasDomainExpansionTechniqueInContext,
  hasReverseCursedTechniqueInContext,
  hasTalentRankAtLeast,
  hasTechniqueNow,
  isDomainExpansionTechniqueText,
  isZeroCursedEnergyHeavenlyRestriction,
  rankValue,
} from '../answers.ts';
import type { DrawContext } from '../ports.ts';
import type { RawScores } from '../strength/score-keys.ts';
import { computeScores } from '../strength/scores.ts';

/**
 * A life without a special talent yields an empty string, so the callers can use includes without
 * a null check, and adjustHasToolWeight can compare with it to learn whether there is a talent.
 */
function getSpecialTalent(): string {
  return state.flags.specialTalent ?? '';
}

/**
 * The talent steps add up before they multiply: a rank of S brings 1.2 + 1.3 = 2.5. With one S+
 * score and no SS+ the factor for 是 becomes 1 + 2.5 + 0.35 = 3.85.
 */
export function adjustSpecialTalentGateWeight(text: string, baseWeight: number): number {
  const isTalented = hasTalentRankAtLeast('A');
  if (text.includes('是')) {
    // Without scores both counts fall back to 0, so the rank bonus still applies on its own.
    const { sPlus, ssPlus } = computeScores()?.highCounts ?? { sPlus: 0, ssPlus: 0 };
    const talentBonus =
      (isTalented ? 1.2 : 0) + (hasTalentRankAtLeast('S') ? 1.3 : 0) + (hasTalentRankAtLeast('SS') ? 1.8 : 0);
    return baseWeight * (1 + talentBonus + 0.35 * sPlus + 0.25 * ssPlus);
  }
  if (text.includes('否')) return baseWeight * (isTalented ? 0.72 : 1.15);
  return baseWeight;
}

/**
 * The tests are independent and their factors multiply, so a text that matches several of them
 * collects them all. For 六眼 one score of 6, in control or in efficiency, is enough for 1.35; with
 * both below 6 the factor is 0.8.
 */
export function adjustSpecialTalentWeight(text: string, baseWeight: number): number {
  const scores = computeScores();
  // No scores means no opinion: the weight stays as it came.
  if (!scores) return baseWeight;
  const { raw, highCounts } = scores;
  let factor = 1;
  if (text.includes('六眼')) factor *= raw.controlScore >= 6 || raw.efficiencyScore >= 6 ? 1.35 : 0.8;
  if (/[两双]面四臂/.test(text)) factor *= raw.martialScore >= 6 ? 1.25 : 0.95;
  if (text.includes('超级受肉体')) factor *= raw.bodyScore >= 5 ? 1.25 : 0.95;
  // Unlike the tests above, this one has no lower factor for a character who misses it.
  if (text.includes('半人半咒') && highCounts.aPlus >= 2) factor *= 1.18;
  return baseWeight * factor;
}

/**
 * Starts from the rarity of the count and then applies the two exceptions. With 六眼 and a count of
 * 2 at rank A the factor is 0.72 * 1.12, about 0.81.
 */
export function adjustAdvancedTechniqueCountWeight(text: string, baseWeight: number): number {
  const count = getNumberFromText(text);
  let factor = getCountFactor(count);
  if (getSpecialTalent().includes('六眼') && count >= 2) factor *= 1.12;
  if (text.includes('不会') && isZeroCursedEnergyHeavenlyRestriction()) factor *= 1.25;
  return baseWeight * factor;
}

/** Each technique more is rarer than the one before; talent lifts the higher numbers. */
function getCountFactor(count: number): number {
  // Rank A turns the low counts around: below it, none (1.35) outweighs one (1.1); from it on, one
  // (1.15) outweighs none (0.62).
  const isTalented = hasTalentRankAtLeast('A');
  if (count === 0) return isTalented ? 0.62 : 1.35;
  if (count === 1) return isTalented ? 1.15 : 1.1;
  // The lift grows by 0.12 for each point of rank value above A. Ranks below A are held at 0, so
  // they do not push the factor under its start of 0.72.
  const lift = 0.12 * Math.max(0, getTalentRankValue() - rankValue('A'));
  // The two cuts stack: from six techniques on, both apply and leave 0.62 * 0.36, about 0.22.
  const rarity = (count >= 4 ? 0.62 : 1) * (count >= 6 ? 0.36 : 1);
  // The power starts at 1 for a count of 2. For four techniques at rank A this gives 0.72 * 0.74
  // ** 2 * 0.62, about 0.24.
  return (0.72 + lift) * 0.74 ** (count - 2) * rarity;
}

// Advanced techniques

/** The character as an advanced technique asks for it. */
interface Candidate extends RawScores {
  /**
   * Kept beside the scores because several demands and factors relax or change their thresholds
   * for it.
   */
  hasSixEyes: boolean;
  /** Texts drawn earlier in the same draw, which count as known. */
  selected: readonly string[];
}

/**
 * The zeros come first and raw is spread last, so known scores replace them and a missing score
 * counts as 0, which fails the minimum scores in the tables below. Reversing that order would wipe
 * out the real scores.
 */
function createCandidate(raw: Partial<RawScores> | undefined, context: DrawContext): Candidate {
  return {
    hasSixEyes: getSpecialTalent().includes('六眼'),
    selected: context.selectedAdvancedTechniques ?? [],
    cursedEnergyScore: 0,
    controlScore: 0,
    martialScore: 0,
    bodyScore: 0,
    efficiencyScore: 0,
    talentScore: 0,
    ...raw,
  };
}

export type AdvancedTechniqueGateReason =
  | 'zeroCursedEnergyHeavenlyRestriction'
  | 'requiresDomainExpansion'
  | 'requiresReverseCursedTechnique'
  | 'requiresInnateTechnique'
  | 'domainAmplificationStatGate'
  | 'reverseCursedTechniqueStatGate'
  | 'maximumTechniqueStatGate'
  | 'tahlixLevelBlackFlashGate';

/**
 * The reason is the empty string exactly when the technique is allowed.
 */
export interface AdvancedTechniqueGateVerdict {
  allowed: boolean;
  reason: AdvancedTechniqueGateReason | '';
}

/**
 * Shared by one row of the demands: both kinds of technique build on a technique of the
 * character's own.
 */
const needsOwnTechnique: TextTest = (text) => isDomainExpansionTechniqueText(text) || text === '极之番';

/** What a technique asks for. The first demand that is not met refuses it. */
const TECHNIQUE_DEMANDS: readonly [
  technique: TextTest,
  isMet: (candidate: Candidate) => boolean,
  reason: AdvancedTechniqueGateReason,
][] = [
  [anyText, () => !isZeroCursedEnergyHeavenlyRestriction(), 'zeroCursedEnergyHeavenlyRestriction'],
  [
    has('领域展延'),
    ({ selected }) => hasDomainExpansionTechniqueInContext(selected),
    'requiresDomainExpansion',
  ],
  [is('反转术式外放'), knowsReverseTechnique, 'requiresReverseCursedTechnique'],
  [is('术式反转'), hasTechniqueNow, 'requiresInnateTechnique'],
  [is('术式反转'), knowsReverseTechnique, 'requiresReverseCursedTechnique'],
  [needsOwnTechnique, hasTechniqueNow, 'requiresInnateTechnique'],
  [
    is('领域展延'),
    ({ hasSixEyes, controlScore, efficiencyScore }) =>
      hasSixEyes ? controlScore >= 6 : controlScore >= 7 && efficiencyScore >= 5,
    'domainAmplificationStatGate',
  ],
  [
    is('反转术式'),
    ({ hasSixEyes, controlScore, efficiencyScore, talentScore }) =>
      controlScore >= 5 && (hasSixEyes || efficiencyScore >= 5 || talentScore >= 6),
    'reverseCursedTechniqueStatGate',
  ],
  [
    is('极之番'),
    ({ cursedEnergyScore, controlScore }) => cursedEnergyScore >= 5 && controlScore >= 5,
    'maximumTechniqueStatGate',
  ],
  [
    has('黑闪（洛瓦凯水平）'),
    ({ martialScore, controlScore, talentScore }) =>
      martialScore >= 7 && controlScore >= 6 && talentScore >= 6,
    'tahlixLevelBlackFlashGate',
  ],
];

/**
 * The demands above name this function before its line is reached. That works because function
 * declarations are hoisted; as a const arrow function it would throw while the module loads.
 */
function knowsReverseTechnique({ selected }: Candidate): boolean {
  return hasReverseCursedTechniqueInContext(selected);
}

/** Whether the character may learn this technique now, and what is missing. */
export function getAdvancedTechniqueGate(
  text: string,
  scores: { raw?: Partial<RawScores> } | null,
  context: DrawContext = {},
): AdvancedTechniqueGateVerdict {
  // With null scores the candidate has zeros throughout, so demands on scores refuse, while
  // demands on known techniques are still judged by the state and the context.
  return judgeTechnique(text, createCandidate(scores?.raw, context));
}

/**
 * Table order decides which reason is reported, not whether the technique is refused. 术式反转 without
 * an own technique and without the reverse technique reports requiresInnateTechnique, because that
 * row stands first.
 */
function judgeTechnique(text: string, candidate: Candidate): AdvancedTechniqueGateVerdict {
  const unmet = TECHNIQUE_DEMANDS.find(([technique, isMet]) => technique(text) && !isMet(candidate));
  return { allowed: !unmet, reason: unmet?.[2] ?? '' };
}

/** How well a technique suits its student. Every row that fits counts. */
const TECHNIQUE_FACTORS: readonly [technique: TextTest, factor: (candidate: Candidate) => number][] = [
  [is('反转术式'), ({ controlScore, hasSixEyes }) => (controlScore >= 6 || hasSixEyes ? 1.25 : 0.78)],
  [
    isDomainExpansionTechniqueText,
    ({ controlScore, efficiencyScore }) => (controlScore >= 7 && efficiencyScore >= 6 ? 1.5 : 0.78),
  ],
  [
    has('反转术式外放', '术式反转'),
    ({ controlScore, hasSixEyes }) => (controlScore >= 7 || hasSixEyes ? 1.32 : 0.74),
  ],
  [is('反转术式外放'), (candidate) => getReverseOutputStatMultiplier(candidate, getSpecialTalent())],
  [is('术式反转'), (candidate) => getTechniqueReversalStatMultiplier(candidate, getSpecialTalent())],
  [has('领域展延'), ({ controlScore }) => (controlScore >= 7 ? 1.18 : 0.7)],
  [has('黑闪'), ({ martialScore }) => (martialScore >= 6 ? 0.75 : 0.28)],
  [has('简易领域'), ({ controlScore }) => (controlScore >= 4 ? 1.1 : 0.72)],
  [has('极之番'), ({ cursedEnergyScore }) => (cursedEnergyScore >= 6 ? 1.18 : 0.66)],
  [has('制作咒具'), ({ talentScore }) => (talentScore >= 5 ? 1.18 : 0.82)],
  [has('无敌贷款王'), ({ talentScore }) => (talentScore >= 6 ? 1.12 : 0.82) * getBindingAffinityMultiplier()],
  [has('领域', '反转', '奎德斯比'), ({ hasSixEyes }) => (hasSixEyes ? 1.16 : 1)],
];

/**
 * Runs in three stages: exclusions give 0, missing scores leave the weight alone, and then the
 * fitting factors multiply. The context carries the picks of the current draw, so an earlier pick
 * can open a technique that was refused before.
 */
export function adjustAdvancedTechniqueWeight(
  text: string,
  baseWeight: number,
  context: DrawContext = {},
): number {
  // Tested ahead of the scores although the demands repeat it: otherwise a life without scores
  // would get the base weight back here.
  if (isZeroCursedEnergyHeavenlyRestriction()) return 0;
  const scores = computeScores();
  // The demands are not asked in this case, whereas getAdvancedTechniqueGate judges missing scores
  // as zeros.
  if (!scores) return baseWeight;
  const candidate = createCandidate(scores.raw, context);
  if (!judgeTechnique(text, candidate).allowed) return 0;
  // Rows overlap on purpose of the table's rule that every fit counts. 反转术式外放 with control 7,
  // efficiency 6, cursed energy 5 and no 六眼 takes 1.32, then 1.1, then 1, so its weight grows by
  // 1.452.
  return TECHNIQUE_FACTORS.reduce(
    (weight, [technique, factor]) => (technique(text) ? weight * factor(candidate) : weight),
    baseWeight,
  );
}

/**
 * The steps run from the strictest to the loosest, and the first that holds wins. Control 7,
 * efficiency 5 and cursed energy 5 miss the first step on efficiency and land on 0.48.
 */
function getReverseOutputStatMultiplier(raw: RawScores, specialTalent: string): number {
  const { controlScore, efficiencyScore, cursedEnergyScore } = raw;
  // With 六眼 control alone decides; efficiency and cursed energy are not consulted.
  if (specialTalent.includes('六眼')) return controlScore >= 6 ? 1.12 : 0.42;
  if (controlScore >= 6 && efficiencyScore >= 6 && cursedEnergyScore >= 5) return 1.1;
  if (controlScore >= 5 && efficiencyScore >= 5 && cursedEnergyScore >= 4) return 0.48;
  return 0.28;
}

/**
 * Built like getReverseOutputStatMultiplier, but cursed energy plays no part and efficiency may be
 * one lower at both steps. Control 6 with efficiency 4 gives 0.52.
 */
function getTechniqueReversalStatMultiplier(raw: RawScores, specialTalent: string): number {
  const { controlScore, efficiencyScore } = raw;
  if (specialTalent.includes('六眼')) return controlScore >= 6 ? 1.1 : 0.45;
  if (controlScore >= 6 && efficiencyScore >= 5) return 1.08;
  if (controlScore >= 5 && efficiencyScore >= 4) return 0.52;
  return 0.32;
}

// Cursed tools

export function adjustHasToolWeight(text: string, baseWeight: number): number {
  // Knowing 制作咒具 moves both answers apart: from equal base weights, 20 against 0.2 makes 是 about
  // 99 percent likely even before the bonus for gifts.
  const craftsTools = hasAdvancedTechnique('制作咒具');
  if (text.includes('是')) {
    const isGifted =
      getSpecialTalent() !== '' || hasDomainExpansionTechnique() || hasAdvancedTechnique('反转术式外放');
    // The gifts do not add up: one or all three of them give the same 1.25, so the highest factor
    // is 20 * 1.25 = 25.
    return baseWeight * (craftsTools ? 20 : 1) * (isGifted ? 1.25 : 1);
  }
  if (text.includes('否')) return baseWeight * (craftsTools ? 0.2 : 0.9);
  return baseWeight;
}

/** For one tool or none, two, three, and any number above. */
const CRAFTED_TOOL_COUNT_FACTORS = [0.65, 1.1, 1.35, 1.6] as const;

/**
 * The count matters only to a character who knows 制作咒具; for others the wheel keeps its own
 * weights.
 */
export function adjustToolCountWeight(text: string, baseWeight: number): number {
  if (!hasAdvancedTechnique('制作咒具')) return baseWeight;
  // The count is held between 1 and the length of the table, then shifted by one to an index. A
  // count of 0 reads 0.65, and a count of 7 becomes 4 and reads 1.6.
  const count = Math.min(Math.max(getNumberFromText(text), 1), CRAFTED_TOOL_COUNT_FACTORS.length);
  return baseWeight * (CRAFTED_TOOL_COUNT_FACTORS[count - 1] ?? 1);
}

/**
 * Needs no scores. The factors multiply, so 奥菲兰 under the heavenly restriction without cursed
 * energy gets 0.9 * 1.35 = 1.215, and 1.18 times that with 制作咒具.
 */
export function adjustToolWeight(text: string, baseWeight: number): number {
  let factor = 1;
  if (/欧佛林|德里斯|敦瓦蒂/.test(text)) factor *= 0.72;
  if (/奥菲兰|奎弗斯|瑟维恩/.test(text)) factor *= 0.9;
  // 敦瓦蒂 is left out of this bonus and so keeps its 0.72.
  if (!text.includes('敦瓦蒂') && hasAdvancedTechnique('制作咒具')) factor *= 1.18;
  if (/文德博|奥菲兰/.test(text) && isZeroCursedEnergyHeavenlyRestriction()) factor *= 1.35;
  return baseWeight * factor;
}
