// Small things that colour a build: personality, the nature and colour of cursed energy, and what somebody
// thinks of binding vows.
import { clamp } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { hasAdvancedTechnique } from '../answers.ts';
import { getEffortBuildBonus } from './effort.ts';

export interface FlavorModifiers {
  resource: number;
  control: number;
  body: number;
  growth: number;
}

/**
 * The first row whose words stand in the answer wins, so an answer that names two steps counts
 * only the one listed earlier. The modifiers run from -0.42 to 0.52 and are scaled down by both
 * callers before they take effect.
 */
const PERSONALITY_MODIFIERS: readonly (readonly [words: string, modifier: number])[] = [
  ['至最高', 0.52],
  ['加四级', 0.42],
  ['加三级', 0.32],
  ['加二级', 0.22],
  ['加一级', 0.14],
  ['减四级', -0.42],
  ['减三级', -0.32],
  ['减二级', -0.22],
  ['减一级', -0.14],
];

export function getPersonalityTechniqueModifier(personality: string): number {
  // A blank answer, or one that names no step, is neutral: it gives 0.
  return PERSONALITY_MODIFIERS.find(([words]) => personality.includes(words))?.[1] ?? 0;
}

/** Every row whose words all stand in the answer adds up. */
const NATURE_MODIFIERS: readonly (readonly [words: readonly string[], Partial<FlavorModifiers>])[] = [
  [['粗糙'], { resource: 0.12, control: -0.08 }],
  [['具有属性'], { resource: 0.1, control: 0.06 }],
  [['细腻'], { control: 0.16 }],
  [['随', '心'], { resource: 0.14, control: 0.22 }],
];
const COLOR_MODIFIERS: typeof NATURE_MODIFIERS = [
  [['红色'], { resource: 0.14, control: -0.06 }],
  [['纯黑色'], { resource: 0.24 }],
  [['黑红色'], { control: 0.08, body: 0.1 }],
  [['紫色'], { control: 0.06 }],
];

/** What the four dimensions of strength gain or lose. */
export function getFlavorScoreModifiers(): FlavorModifiers {
  const { personality = '', cursedEnergyNature = '', cursedEnergyColor = '' } = state.flags;
  const modifier = getPersonalityTechniqueModifier(personality);
  // Personality weighs most on control and never touches the body. With 至最高 (0.52), resource
  // starts at 0.114, control at 0.208 and growth at 0.094.
  const total: FlavorModifiers = {
    resource: 0.22 * modifier,
    control: 0.4 * modifier,
    body: 0,
    growth: 0.18 * modifier,
  };
  // Matching is by substring, so rows can overlap: 黑红色 also contains 红色, and together they give
  // resource 0.14, control 0.02 and body 0.1.
  const matching = [
    ...NATURE_MODIFIERS.filter(([words]) => words.every((word) => cursedEnergyNature.includes(word))),
    ...COLOR_MODIFIERS.filter(([words]) => words.every((word) => cursedEnergyColor.includes(word))),
  ];
  // Growth is not taken from these rows; it comes from personality alone.
  for (const [, { resource = 0, control = 0, body = 0 }] of matching) {
    total.resource += resource;
    total.control += control;
    total.body += body;
  }
  // The limit applies to the finished sum of each dimension, so a bonus and a malus offset each
  // other in full before anything is cut.
  const limit = (value: number): number => clamp(value, -0.35, 0.35);
  return {
    resource: limit(total.resource),
    control: limit(total.control),
    body: limit(total.body),
    growth: limit(total.growth),
  };
}

/** How somebody thinks of binding vows, and what that is worth to a 无敌贷款王. */
const VOW_PHILOSOPHIES: readonly { words: readonly string[]; buildBonus: number; affinity: number }[] = [
  { words: ['天生理解束缚', '柯特罗安贝级'], buildBonus: 0.1, affinity: 1.15 },
  { words: ['狂热'], buildBonus: 0.08, affinity: 1.1 },
  { words: ['善用束缚', '喜爱'], buildBonus: 0.04, affinity: 1.04 },
  { words: ['排斥束缚', '讨厌'], buildBonus: -0.04, affinity: 0.95 },
];

function getVowPhilosophy(): { buildBonus: number; affinity: number } {
  const { sweetPreference = '' } = state.flags;
  // The first fitting row wins here, unlike nature and colour, where rows add up.
  const found = VOW_PHILOSOPHIES.find(({ words }) => includesAny(sweetPreference, words));
  return found ?? { buildBonus: 0, affinity: 1 };
}

export function getFlavorBuildBonus(): number {
  const { personality = '', bindingCount = 0 } = state.flags;
  // The present table stays inside these limits: 0.32 * 0.52 is 0.166 and 0.32 * -0.42 is -0.134.
  const fromPersonality = clamp(0.32 * getPersonalityTechniqueModifier(personality), -0.18, 0.35);
  // Five vows give 0.2; from the sixth on the bonus stays at 0.22.
  const fromVows = Math.min(0.22, 0.04 * bindingCount);
  const fromPhilosophy = hasAdvancedTechnique('无敌贷款王') ? getVowPhilosophy().buildBonus : 0;
  return clamp(fromPersonality + fromVows + fromPhilosophy + getEffortBuildBonus(), -0.25, 0.55);
}

/** How readily somebody becomes a 无敌贷款王; never without vows. */
export function getBindingAffinityMultiplier(): number {
  const { bindingProfileGate, hasBindingProfile, bindingCount = 0 } = state.flags;
  // This must return before the clamp below, whose lower limit of 0.9 would turn the zero into a
  // real chance.
  if (bindingProfileGate === '否' || hasBindingProfile === false) return 0;
  // Ten vows and an affinity of 1.15 give 1.75 * 1.15 = 2.01, cut to 1.9. No counted vows and an
  // affinity of 0.95 give 0.95.
  return clamp((1 + Math.min(0.75, 0.1 * bindingCount)) * getVowPhilosophy().affinity, 0.9, 1.9);
}
