// Fixed values of the life wheel: timing, colours, the half-custom run and the player's free action.
import type { WheelSettings } from '../state/settings.ts';
import type { PeriodKey } from './types.ts';

export const DEFAULT_WHEEL_SETTINGS: Readonly<WheelSettings> = {
  preDelayMs: 0,
  spinDurationMs: 3400,
  resultHoldMs: 2000,
  choiceDelayMs: 350,
  animationEnabled: true,
  soundEnabled: true,
  speechEnabled: true,
};

export const WHEEL_SETTING_LIMITS = {
  preDelayMs: { min: 0, max: 5000, step: 100 },
  spinDurationMs: { min: 300, max: 10000, step: 100 },
  resultHoldMs: { min: 0, max: 10000, step: 100 },
  choiceDelayMs: { min: 0, max: 5000, step: 50 },
} as const;

/** A slice takes the colour at its index, starting over after the last. */
export const WHEEL_COLORS = [
  '#ff3b30',
  '#3a86ff',
  '#ffbe0b',
  '#8338ec',
  '#06d6a0',
  '#ff006e',
  '#00bbf9',
  '#fb5607',
  '#80ed99',
  '#7c3aed',
  '#f15bb5',
  '#00c2a8',
  '#fee440',
  '#536dfe',
  '#a3e635',
  '#ff7a00',
  '#2dd4bf',
  '#ffd166',
] as const;

/** The most advanced techniques that effort may add to a run. */
export const EFFORT_ADVANCED_TECHNIQUE_CAP = 1;

/** Who draws one of these wheels stands in the showdown against 摩沃恩. */
export const DIRECT_MORVANE_COMBAT_WHEEL_IDS: ReadonlySet<number> = new Set([
  39, 129, 62, 40, 108, 41, 109, 131,
]);

export const LIFE_WHEEL_RUN_DRAFT_SCHEMA = 'vesk-life-wheel-run-draft';

/** What the player of a half-custom run chooses instead of drawing. */
export const HALF_CUSTOM_NODE_IDS = [
  'startTime',
  'location',
  'age',
  'gender',
  'genderIdentity',
  'appearance',
  'occupation',
  'culture',
  'hobby',
  'assets',
  'personality',
  'luck',
] as const;

export const HALF_CUSTOM_NOTES: Readonly<Record<string, string>> = {
  startTime: '会影响从哪段剧情开始。',
  location: '会影响是否能加入澜塾，以及日本相关剧情资格。',
  personality: '会轻微影响隐藏权重，但不直接覆盖强度或胜负。',
};

export const AI_FREE_MAX_TEXT_LENGTH = 280;

export const AI_FREE_BOUNDARY_TEXT = '该行动不会直接改变当前结果，也不会直接改写角色生死、阵营或最终战胜负。';

/** At most this many bridge tasks follow one free action. */
export const AI_FREE_BRIDGE_TASK_LIMIT = 2;

/** What somebody learns and gains; a free action can shift it. */
export const AI_FREE_GROWTH_NODE_IDS: ReadonlySet<string> = new Set([
  'grade',
  'talent',
  'innateTechnique',
  'familyInnateTechnique',
  'advancedTechniqueCount',
  'advancedTechniques',
  'domainEffectCount',
  'domainEffects',
  'hasTool',
  'toolCount',
  'tools',
  'effortLevel',
  'specialTalent',
  'heavenlyRestrictionType',
]);

/** Who somebody is and what they can do never leads to a bridge task. */
export const AI_FREE_BRIDGE_BLOCKED_NODE_IDS: ReadonlySet<string> = new Set([
  'identity',
  ...HALF_CUSTOM_NODE_IDS,
  'cursedEnergy',
  'control',
  'martial',
  'body',
  'efficiency',
  'hasTechnique',
  'domainType',
  ...AI_FREE_GROWTH_NODE_IDS,
]);

export const AI_FREE_PRESETS = [
  { id: 'investigate', label: '调查', text: '先收集情报、观察咒力残秽和各方动向，再决定下一步行动。' },
  { id: 'protect', label: '保护', text: '优先保护同伴和普通人，必要时协助澜塾方面控制局面。' },
  { id: 'train', label: '修炼', text: '把本段经历当成修炼契机，开发术式、反转术式、领域或战斗经验。' },
  { id: 'survive', label: '保命', text: '不恋战，保留情报和体力，必要时撤退、隐藏或等待更好的机会。' },
  { id: 'attack', label: '强攻', text: '主动出击，抢先压制关键敌人，用术式、咒具或束缚争取胜机。' },
] as const;

/** What players call the periods of the story. */
export const PERIOD_LABELS: Readonly<Record<PeriodKey, string>> = {
  ancient: '古代',
  tresholt: '特雷索',
  volume0: '0卷',
  mainStart: '剧情开始',
  velin: '维林',
  frostrendGame: '霜裂巡礼',
  corlandis: '科兰迪决战',
  after68: '68年后',
};

/** What players call a period of the story; any other text stays as it is. */
export function periodLabel(period: string): string {
  return Object.entries(PERIOD_LABELS).find(([key]) => key === period)?.[1] ?? period;
}
