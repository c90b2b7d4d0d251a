// The two choices a player makes before a life begins: how it is drawn, and by which table strength is spread.

import type { GradeRange } from '../../base/visible-grades.ts';
import type { StrengthDistributionMode } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import type { WheelRecord } from '../result-types.ts';

export interface RunProfile {
  type: 'random' | 'semi';
  publicLabel: string;
  shortLabel: string;
  exportTitle: string;
  disclosure: string;
  modeHint: string;
  filenamePrefix: string;
}

const RUN_PROFILES = {
  random: createProfiles('random', '随机模式', '随机', '自动跳转'),
  semi: createProfiles('semi', '半自定义模式', '半自定义', '关键人设可自选'),
} as const;

function createProfiles(type: RunProfile['type'], publicLabel: string, shortLabel: string, modeHint: string) {
  const plain: RunProfile = {
    type,
    publicLabel,
    shortLabel,
    exportTitle: '玄契转盘抽取记录',
    disclosure: '',
    modeHint,
    filenamePrefix: 'vesk-wheel-result',
  };
  const assisted: RunProfile = {
    ...plain,
    publicLabel: `${publicLabel} + AI自由辅助`,
    shortLabel: `${shortLabel}+AI`,
    disclosure: '本记录启用了 AI自由辅助：主线结果仍锚定网站前端合法节点，自由行动会转化为后续权重影响。',
    modeHint: `${modeHint}，AI自由辅助影响后续权重`,
  };
  return { plain, assisted };
}

/** The names of a mode: that of a record, or that of the life being drawn. */
export function getRunProfile(record?: WheelRecord | null): Readonly<RunProfile> {
  const { plain, assisted } =
    RUN_PROFILES[(record?.runType || state.playMode) === 'semi' ? 'semi' : 'random'];
  return (record ? record.aiFreeEnabled : state.aiFreeEnabled) ? assisted : plain;
}

/** One tuning of the strength document. What is missing falls back to the rules' own values. */
export interface StrengthDistributionModeConfig {
  label?: string;
  allowsCombatPowerExport?: boolean;
  baseAttributeRankWeights?: Readonly<Record<string, number>>;
  deterministicGradeRanges?: readonly GradeRange[];
  gradeEffectiveFormula?: Readonly<
    Partial<Record<'basePowerScore' | 'top1Raw' | 'top2Raw' | 'top3Raw', number>>
  >;
  highCountBonus?: Readonly<Partial<Record<'aPlus' | 'sPlus' | 'ssPlus' | 'sssPlus', number>>>;
  physicalCarryMinimums?: readonly {
    martialScoreAtLeast: number;
    bodyScoreAtLeast: number;
    minEffectiveScore: number;
  }[];
  floorPolicy?: string;
  specialExceptionPolicy?: string;
  specialExceptionMinimumScore?: number;
  upperSpecialExceptionMinimumScore?: number;
  abilityBuildBonusCap?: number;
  domainExpansionBuildBonus?: number;
}

export function getStrengthDistributionMode(record?: WheelRecord | null): StrengthDistributionMode {
  return toStrengthDistributionMode(record?.strengthDistributionMode || state.strengthDistributionMode);
}

export function toStrengthDistributionMode(value: unknown): StrengthDistributionMode {
  return value === 'legacy' ? 'legacy' : 'modern';
}

export function getStrengthDistributionModeConfig(
  mode = getStrengthDistributionMode(),
): StrengthDistributionModeConfig {
  return state.strength?.strengthDistributionModes?.[mode] ?? {};
}

export function getStrengthDistributionModeLabel(mode = getStrengthDistributionMode()): string {
  return getStrengthDistributionModeConfig(mode).label || (mode === 'legacy' ? '转盘(旧)' : '新转盘');
}

export function isCombatPowerExportAllowedForCurrentMode(): boolean {
  return getStrengthDistributionModeConfig().allowsCombatPowerExport === true;
}

function hasVisibleRunRecords(): boolean {
  return state.records.some((record) => !record.skipped);
}

/** The table is fixed from the first visible result to the end of the life. */
export function canChangeStrengthDistributionMode(): boolean {
  return !hasVisibleRunRecords() && !state.isSpinning && state.spinModeSnapshot === null;
}
