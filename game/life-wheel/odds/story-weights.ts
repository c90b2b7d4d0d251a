// The stronger the character, the kinder the story: how strength shifts the odds of every outcome, and when a
// character of this strength is sent against 摩沃恩. Stored consequences of an option go before its words.
import { clamp } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { getStartPeriod } from '../answers.ts';
import { getBattleUnitMultiplierOfStage, getMorvaneEntryStage } from '../story/morvane-entry.ts';
import type { OptionEffectTrace, OptionEffectType } from '../story/option-effect-types.ts';
import {
  getOptionEffectTrace,
  getOptionEffectValues,
  getOptionEffectWeightPolicy,
} from '../story/option-effects.ts';
import type { InstantCombatProfile } from '../strength/combat-profile.ts';
import { buildStrengthSnapshot, type StrengthSnapshot } from '../strength/strength-snapshot.ts';
import type { WheelTask } from '../types.ts';

/**
 * Titles have to match exactly. Tasks whose stage starts with 剧情 are recognised without being
 * listed here.
 */
const STORY_OUTCOME_TITLES: ReadonlySet<string> = new Set([
  '交流会结果',
  '奥斯克维结果（澜塾方）',
  '奥斯克维结果（瓦诺斯伊梅方）',
  '保卫埃莉奎后',
  '守卫奥布拉结果',
  '维林事变后状态',
  '霜裂巡礼结果',
  '参加霜裂结果（弱者专属）',
  '参战摩沃恩后',
  '参战摩沃恩后（特级专属）',
  '二番战战绩',
  '二番战（特级专属）',
  '第三回合（特级专属）',
  '战胜摩沃恩后结果',
  '战胜摩沃恩后（特级专属）',
  '战败结局',
  '68年后外星人到来结果',
]);

export function isStoryOutcomeTask(task: WheelTask | null | undefined): boolean {
  // Without a task both tests fall back to harmless values, so null and undefined answer false.
  return Boolean(task?.stage?.startsWith('剧情')) || STORY_OUTCOME_TITLES.has(task?.title ?? '');
}

/**
 * The three patterns are tried from worst to mildest and the first match decides. The order
 * matters because BAD holds the bare 败: 败退 has to meet GRAVE first, or it would count as 1 instead
 * of 2.
 */
const DEADLY = /当场暴毙|死亡|死了|战死|战至死亡|牺牲|去世|被杀|腰斩|送菜/;
const GRAVE = /重伤|无法参与|不能参加|再起不能|死伤惨重|被rure|被清算|不敌|败退/;
const BAD = /轻伤|跑路|逃窜|没有改变任何事|边缘支援|实力大减|负|败/;

/** 3 may kill, 2 wounds, 1 hurts, 0 does no harm. */
function getStoryOutcomeRisk(
  text: string,
  task?: WheelTask | null,
  trace: OptionEffectTrace | null = getOptionEffectTrace(task, text),
): number {
  // The leading 0 keeps Math.max from returning -Infinity on an empty list. A stored risk of 0
  // settles nothing: the tags are asked next, then the words.
  const explicit = Math.max(0, ...getNumbers(trace, 'storyRisk'));
  if (explicit > 0) return explicit;
  const tags = trace?.resultTags ?? [];
  if (tags.includes('death')) return 3;
  if (tags.includes('severeInjury')) return 2;
  if (tags.includes('negative')) return 1;
  if (DEADLY.test(text)) return 3;
  if (GRAVE.test(text)) return 2;
  return BAD.test(text) ? 1 : 0;
}

/** One point for each kind of good word. */
const GOOD_WORDS = [
  /无伤|状态超好|问题不大|存活|活着/,
  /成功|击败|战胜|胜|压制|终结|解救|拯救|获胜/,
  /速通|唯一胜者|史上最强/,
];

function getStoryOutcomeBenefit(
  text: string,
  task?: WheelTask | null,
  trace: OptionEffectTrace | null = getOptionEffectTrace(task, text),
): number {
  // Unlike a stored risk, a stored benefit of 0 does settle the matter, and neither tags nor words
  // are read. Negative values count as 0.
  const explicit = getNumbers(trace, 'storyBenefit');
  if (explicit.length > 0) return Math.max(0, ...explicit);
  const tags = trace?.resultTags ?? [];
  // The set counts a repeated tag once, so tags bring at most 2 points and words at most 3. 无伤速通
  // without tags scores 2, one for 无伤 and one for 速通.
  const goodTags = tags.filter((tag) => tag === 'positive' || tag === 'hiddenStrengthEligible');
  return new Set(goodTags).size + GOOD_WORDS.filter((words) => words.test(text)).length;
}

function getNumbers(trace: OptionEffectTrace | null, type: OptionEffectType): number[] {
  return getOptionEffectValues(trace, type).map(Number).filter(Number.isFinite);
}

const HARD_POOL_TITLE =
  /战斗|战绩|战败|战胜|摩沃恩|二番战|第三回合|车轮战|保卫|守卫|参战|奥斯克维结果|霜裂巡礼结果/;

/** In a fight strength counts fully, anywhere else only a little. */
function getOutcomePoolWeightPolicy(task: WheelTask): 'hard' | 'light' {
  return HARD_POOL_TITLE.test(task.title ?? '') ? 'hard' : 'light';
}

// The tables below give one factor for each band of the combat unit: from 5200, from 2100, from 850, from 420,
// and below that.
const BAND_EDGES = [5200, 2100, 850, 420] as const;
type BandFactors = readonly [number, number, number, number, number];

function pickFactor(factors: BandFactors | undefined, unit: number): number {
  // Below every edge the index is -1: the last factor.
  const band = BAND_EDGES.findIndex((edge) => unit >= edge);
  // A missing row leaves the weight alone with 1, which is how risk 0 passes through. A unit of
  // 900 misses the first two edges and takes the third factor.
  return factors?.at(band) ?? 1;
}

const RISK_FACTORS: Readonly<Record<number, BandFactors>> = {
  3: [0.08, 0.22, 0.62, 1.45, 1.45],
  2: [0.18, 0.38, 0.72, 1.35, 1.35],
  1: [0.48, 0.72, 1, 1, 1.18],
};

/**
 * Handing back the base weight unchanged carries meaning: adjustStoryWeight reads an equal weight
 * as no answer and lets the node's own adjuster decide. The strength snapshot is built only once
 * the outcome is known to do some harm or good.
 */
export function adjustStoryOutcomeWeight(task: WheelTask, text: string, baseWeight: number): number {
  if (!isStoryOutcomeTask(task)) return baseWeight;
  const trace = getOptionEffectTrace(task, text);
  const risk = getStoryOutcomeRisk(text, task, trace);
  const benefit = getStoryOutcomeBenefit(text, task, trace);
  if (risk === 0 && benefit === 0) return baseWeight;
  const strength = buildStrengthSnapshot();
  if (!strength) return baseWeight;

  const profile = strength.instantCombatProfile;
  const context = getMorvaneBattleContextMultiplier(task, profile, strength);
  const unit = Math.round(profile.combatPowerUnit.value * context);
  // Under this policy the sizes of risk and benefit no longer matter, but one of them must be
  // above 0 to get this far.
  if (getOptionEffectWeightPolicy(trace) === 'factionContributionOnly')
    return adjustFactionContributionOutcomeWeight(baseWeight, unit, trace);

  // Stored risks above 3 share the row for 3. At unit 6000, risk 0 and benefit 2 give 1.8 + 0.56 =
  // 2.36. A hard pool turns a base of 10 into 23.6, while a light one caps the gain at 0.45 and
  // gives 14.5.
  const factor = pickFactor(RISK_FACTORS[Math.min(risk, 3)], unit) * getBenefitFactor(benefit, unit);
  const isLight = getOutcomePoolWeightPolicy(task) === 'light';
  return Math.max(0.05, baseWeight * (isLight ? 1 + clamp(factor - 1, -0.35, 0.45) : factor));
}

function getBenefitFactor(benefit: number, unit: number): number {
  if (benefit <= 0) return 1;
  // The amount of benefit matters only from unit 2100 up. Below 420 any benefit gives the same
  // 0.78.
  return pickFactor([1.8 + 0.28 * benefit, 1.35 + 0.16 * benefit, 1, 1, 0.78], unit);
}

const CONTRIBUTION_FACTORS: Readonly<Record<string, BandFactors>> = {
  positive: [1.72, 1.34, 1, 1, 0.72],
  costlyPositive: [1.45, 1.2, 1, 1, 0.82],
  negative: [0.35, 0.58, 1, 1, 1.35],
  contextual: [1.18, 1, 1, 1, 0.9],
};

/** On a side's wheel only what the character contributed counts, not whether the side wins. */
function adjustFactionContributionOutcomeWeight(
  baseWeight: number,
  unit: number,
  trace: OptionEffectTrace | null,
): number {
  const contributions = getOptionEffectValues(trace, 'playerContribution');
  if (contributions.length === 0) return baseWeight;
  // Several contributions multiply, and unknown values count as 1. Two positive ones at unit 6000
  // make 1.72 × 1.72 = 2.96, which the clamp below holds at 2.1.
  const factor = contributions.reduce<number>(
    (product, value) => product * pickFactor(CONTRIBUTION_FACTORS[String(value)], unit),
    1,
  );
  return Math.max(0.05, baseWeight * clamp(factor, 0.18, 2.1));
}

// Against 摩沃恩

function isDirectMorvaneBattleTask(task: WheelTask): boolean {
  const title = task.title ?? '';
  // The name alone would also match titles about the time after his defeat, when the wear of the
  // fight no longer applies. 参战摩沃恩后 still counts as the fight.
  return /摩沃恩|二番战|第三回合/.test(title) && !title.includes('战胜摩沃恩后');
}

/** Sixty-eight years on, the best have grown into somebody who can meet him at his height. */
function hasAfter68ExAnchorMorvaneCounter(
  profile: Pick<InstantCombatProfile, 'stage' | 'tags'>,
  strength: Pick<StrengthSnapshot, 'raw'>,
): boolean {
  const { cursedEnergyScore, efficiencyScore, bodyScore, martialScore, controlScore, talentScore } =
    strength.raw;
  const isAfter68 =
    profile.stage.period === 'after68' || state.flags.aliveAfter68 === true || getStartPeriod() === 'after68';
  // All four basic scores must reach 8, so one weak side spoils the counter, whereas a single one
  // of the three listed tags is enough.
  return (
    isAfter68 &&
    (profile.tags.includes('exAnchor') || controlScore >= 10 || talentScore >= 10) &&
    Math.min(cursedEnergyScore, efficiencyScore, bodyScore, martialScore) >= 8 &&
    ['blackFlashAtWill', 'curseObjectSedimentation', 'curseHybrid'].some((tag) => profile.tags.includes(tag))
  );
}

/** How much more a character's strength counts the further 摩沃恩 is worn down. */
export function getMorvaneBattleContextMultiplier(
  task: WheelTask,
  profile: Pick<InstantCombatProfile, 'stage' | 'tags'>,
  strength: Pick<StrengthSnapshot, 'raw'>,
): number {
  const { faction, morvaneEntryStage: stage, morvaneBattleUnitMultiplier: configured } = state.flags;
  if (!isDirectMorvaneBattleTask(task) || faction === '摩沃恩方') return 1;
  const isCountered =
    stage !== undefined && stage >= 5 && hasAfter68ExAnchorMorvaneCounter(profile, strength);
  // A configured multiplier above 0 goes before the stage. With 0.4 configured, a countering
  // character gets 1.9 and anyone else 0.55; with 3 configured, both get 3.
  if (configured !== undefined && configured > 0)
    return isCountered ? Math.max(configured, 1.9) : clamp(configured, 0.55, 5);
  if (stage === undefined) return 1;
  return isCountered ? 1.9 : getBattleUnitMultiplierOfStage(stage);
}

/** From this unit on, a character belongs into this stage of the fight. */
const RECOMMENDED_STAGES: readonly [unit: number, stage: number][] = [
  [10000, 5],
  [5600, 4],
  [3600, 3],
  [2100, 2],
  [700, 1],
];

export function getRecommendedMorvaneEntryStage(
  unit: number,
  profile: Pick<InstantCombatProfile, 'tags' | 'disruptionUnit'>,
): { stage: number } {
  if (profile.tags.includes('exAnchor')) return { stage: 5 };
  // Each point of disruption adds 1.8 percent, up to 18 percent from score 10 on. A unit of 3200
  // then counts as 3776 and moves from stage 2 to stage 3.
  const effectiveUnit = unit * (1 + Math.min(0.18, 0.018 * profile.disruptionUnit.score));
  // The search takes the first row reached, so the table must stay sorted from the highest unit
  // down. Below 700 the answer is 0.5.
  return { stage: RECOMMENDED_STAGES.find(([from]) => effectiveUnit >= from)?.[1] ?? 0.5 };
}

/** Draws the character towards the stage that suits their strength. */
export function adjustMorvaneEntryOrderWeight(task: WheelTask, text: string, baseWeight: number): number {
  const profile = buildStrengthSnapshot()?.instantCombatProfile;
  const option = getMorvaneEntryStage(text);
  if (!profile || !option) return baseWeight;
  const unit = profile.combatPowerUnit.value;
  const desired = getRecommendedMorvaneEntryStage(unit, profile).stage;
  const isForTheStrong = task.title?.includes('特级') ?? false;

  // A bell curve around the desired stage: an exact match gives 4.92, one stage away about 2.88,
  // two stages about 0.64. The 0.12 keeps distant stages possible.
  let factor = 0.12 + 4.8 * Math.exp(-((option.stage - desired) ** 2) / (2 * 0.95 ** 2));
  if (text.includes('柯特罗前')) factor *= desired < 5 ? 0.08 : 1.45;
  if (text.includes('负责收菜')) {
    // Both conditions can hold at once, since exAnchor sets the desired stage to 5 whatever the
    // unit. Below 700 such a character gets 0.18 × 18 = 3.24.
    if (desired >= 4) factor *= 0.18;
    if (unit < 700) factor *= 18;
    else if (unit < 850) factor *= 4;
  }
  if (text.includes('打一坨')) factor *= 0.06;
  if (isForTheStrong && option.stage < 2) factor *= 0.45;
  // This compares the plain unit, without the disruption bonus that went into the desired stage.
  if (!isForTheStrong && option.stage > 3 && unit < 5200) factor *= 0.25;
  return Math.max(0.02, baseWeight * factor);
}
