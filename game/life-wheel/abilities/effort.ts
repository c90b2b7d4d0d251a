// What a life gains from its effort. The rewards are decided once, when the effort is drawn; some of them raise
// the six attributes, others add techniques, tools or the certainty of a domain.
import { type Random, randomInt, randomPick, randomSample } from '../../base/random.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import type { EffortEffects } from '../../state/story-flags.ts';
import { EFFORT_ADVANCED_TECHNIQUE_CAP } from '../constants.ts';
import { type RawScores, SCORE_KEYS } from '../strength/score-keys.ts';

/**
 * Rewards write into the effects they are given, so a later one sees what earlier ones did.
 */
type Reward = (effects: EffortEffects) => void;

/**
 * The keys are the numbers that `LEVELS` refers to. Entries written as calls build their reward
 * once, on loading; what changes from life to life stays in the effects.
 */
const REWARDS: Readonly<Record<number, Reward>> = {
  1: weakBoost('一个弱项 +1', 1, 1),
  2: raiseDomainChance,
  3: addAdvancedTechniques(1, 0.12),
  4: weakBoost('一个弱项 +2', 1, 2),
  5: weakBoost('三处弱项 +1', 3, 1),
  6: weakBoost('两处弱项 +2', 2, 2),
  7: addAdvancedTechniques(2, 0.22),
  8: (effects) => {
    // A maximum, not a sum: gaining this again would not raise the panel further.
    effects.allPanelBoost = Math.max(effects.allPanelBoost, 1);
    effects.labels.push('全战力面板 +1（最高至 SSS）');
  },
  9: (effects) => {
    // Rewards applied after this one stop raising the chance of a domain, while chance gained
    // before it stays. The order of the picks therefore shows in the result.
    effects.forceDomainExpansion = true;
    effects.minAdvancedTechniqueCount = Math.max(effects.minAdvancedTechniqueCount, 1);
    effects.labels.push('掌握咒力核心：必定获取领域展开');
  },
  10: (effects) => {
    effects.peakBoost = Math.max(effects.peakBoost, 2);
    effects.labels.push('最高项 +2（可到 EX）');
  },
};

const GREAT_REWARDS = [5, 6, 7, 8, 9, 10] as const;

/** The rewards of each level: the certain ones first, then picks without repeats. */
const LEVELS: readonly {
  /**
   * The first level that matches is taken. 一般 must be the whole text, the others need only occur
   * in it.
   */
  isLevel: (text: string) => boolean;
  certain: readonly number[];
  /**
   * Each pick draws on its own, so a reward stays unique only while these lists share no number
   * with each other or with `certain`.
   */
  picks: readonly (readonly [count: number, from: readonly number[]])[];
}[] = [
  { isLevel: (text) => text === '一般', certain: [1], picks: [[1, [2, 3]]] },
  { isLevel: (text) => text.includes('比较勤奋'), certain: [1, 2], picks: [[1, [3, 4]]] },
  {
    isLevel: (text) => text.includes('非常勤奋'),
    certain: [1, 2],
    picks: [
      [1, [3, 4]],
      [1, [5, 6, 7, 8, 9]],
    ],
  },
  { isLevel: (text) => text.includes('水滴石穿'), certain: [1, 2, 3, 4], picks: [[2, GREAT_REWARDS]] },
  { isLevel: (text) => text.includes('持之以恒'), certain: [1, 3, 4], picks: [[3, GREAT_REWARDS]] },
];

/**
 * A text that fits no level leaves the effects untouched and without labels, which
 * `describeEffortEffects` then reads as 无修正.
 */
export function createEffortEffects(text: string, random: Random): EffortEffects {
  const effects: EffortEffects = {
    level: text,
    advancedTechniqueDelta: 0,
    minAdvancedTechniqueCount: 0,
    domainExpansionChanceBonus: 0,
    forceDomainExpansion: false,
    toolCountDelta: 0,
    buildBonus: 0,
    weakBoosts: [],
    allPanelBoost: 0,
    peakBoost: 0,
    labels: [],
  };
  if (text.includes('彻底摆烂')) loseSomething(effects, random);
  else if (includesAny(text, ['懒惰', '不太想动'])) effects.labels.push('无加强');
  else {
    const level = LEVELS.find(({ isLevel }) => isLevel(text));
    const drawn = level?.picks.flatMap(([count, from]) => randomSample(random, from, count)) ?? [];
    // With 非常勤奋 and the picks 3 and 7, the chance of a domain grows by 0.14 + 0.12 + 0.22 = 0.48,
    // provided the technique cap leaves room for both.
    for (const reward of [...(level?.certain ?? []), ...drawn]) REWARDS[reward]?.(effects);
  }
  return effects;
}

function loseSomething(effects: EffortEffects, random: Random): void {
  if (randomPick(random, ['technique', 'tools']) === 'technique') {
    effects.advancedTechniqueDelta = -1;
    effects.labels.push('高级技巧数量 -1');
  } else {
    const lost = randomInt(random, 1, 3);
    effects.toolCountDelta = -lost;
    effects.labels.push(`咒具数量 -${lost}`);
  }
  // Charged whichever of the two was lost; other levels keep a build bonus of 0.
  effects.buildBonus = -0.18;
}

function weakBoost(label: string, count: number, amount: number): Reward {
  return (effects) => {
    // Only noted here. Which attributes are weak is settled in `applyEffortScoreEffects`, from the
    // scores of that moment.
    effects.weakBoosts.push({ count, amount });
    effects.labels.push(label);
  };
}

function raiseDomainChance(effects: EffortEffects): void {
  const label = '高级技巧中领域倾向上升';
  if (effects.forceDomainExpansion) {
    effects.labels.push(`${label}（已由咒力核心保证领域）`);
    return;
  }
  effects.domainExpansionChanceBonus += 0.14;
  effects.labels.push(`${label}：提高领域获取权重`);
}

function addAdvancedTechniques(amount: number, domainBonus: number): Reward {
  return (effects) => {
    // With room for one more, a reward of two adds one, yet still brings its full domain bonus.
    // With no room it brings neither.
    const added = Math.min(amount, EFFORT_ADVANCED_TECHNIQUE_CAP - effects.advancedTechniqueDelta);
    if (added <= 0) {
      effects.labels.push('高级技巧数量（高级技巧数量已达努力上限）');
      return;
    }
    effects.advancedTechniqueDelta += added;
    if (!effects.forceDomainExpansion) effects.domainExpansionChanceBonus += domainBonus;
    const consequence = effects.forceDomainExpansion
      ? '领域已由咒力核心保证，转而扩充其他技巧'
      : '提高领域获取权重';
    effects.labels.push(`高级技巧数量 +${added}，${consequence}`);
  };
}

export function describeEffortEffects(effects: EffortEffects | undefined): string {
  // `||` rather than `??`, since joining an empty list of labels gives an empty text, not
  // undefined.
  return effects?.labels.join('；') || '无修正';
}

export function getEffortBuildBonus(): number {
  return state.flags.effortEffects?.buildBonus ?? 0;
}

/** Raises the attributes in place. Only the peak may pass SSS, and no score ever falls. */
export function applyEffortScoreEffects(raw: RawScores): void {
  // The scores are raised from what they are now, so a second call on the same `raw` would raise
  // them again.
  const effects = state.flags.effortEffects;
  if (!effects) return;
  const raise = (key: keyof RawScores, amount: number, cap: number): void => {
    // The outer maximum protects a score already above the cap: 9 with a cap of 8 stays 9 instead
    // of dropping to 8.
    raw[key] = Math.max(raw[key], Math.min(cap, raw[key] + amount));
  };
  // Sorting keeps the order of equal scores: the earlier attribute is the weaker one, and the stronger one.
  const weakestFirst = (): (keyof RawScores)[] =>
    [...SCORE_KEYS].sort((left, right) => raw[left] - raw[right]);
  const strongestFirst = (): (keyof RawScores)[] =>
    [...SCORE_KEYS].sort((left, right) => raw[right] - raw[left]);

  // The order counts: the whole panel first, then the weak spots, and the peak last, so that it is
  // chosen among the raised scores.
  if (effects.allPanelBoost) for (const key of SCORE_KEYS) raise(key, effects.allPanelBoost, 8);
  // The ranking is taken anew for each boost but holds within one. If the weakest is 2 and the
  // next 3, a +1 makes them equal, and a following +2 goes to whichever comes first in
  // `SCORE_KEYS`.
  for (const { count, amount } of effects.weakBoosts)
    for (const key of weakestFirst().slice(0, count)) raise(key, amount, 8);
  // One attribute only, even when several share the top: 7 becomes 9, while 11 stops at 12.
  if (effects.peakBoost) for (const key of strongestFirst().slice(0, 1)) raise(key, effects.peakBoost, 12);
}
