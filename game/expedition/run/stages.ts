// The stages of the night. Its stage alone says how hard a battle is: victories never raise the danger.
import { clamp } from '../../base/numbers.ts';
import type { DangerField, Stage, StageDangerSnapshot, VelinIncidentConfig } from '../types.ts';

export const UNNAMED_PLACE = '维林行动区';

export function getExpeditionStage(config: VelinIncidentConfig, stageId: string): Stage | null {
  return config.expeditionDesign.stages.find(({ id }) => id === stageId) ?? null;
}

export function getExpeditionStageForRoute(config: VelinIncidentConfig, routeId: string): Stage | null {
  return config.expeditionDesign.stages.find(({ routeIds }) => routeIds.includes(routeId)) ?? null;
}

/** A stage's own value wins over the document's list, and the list over the formula. An unknown stage has danger 1. */
export function getStageDangerSnapshot(config: VelinIncidentConfig, stageId: string): StageDangerSnapshot {
  const stage = getExpeditionStage(config, stageId);
  const danger = whole(stage?.danger ?? 1);
  const read = (field: DangerField): number => {
    const [first, step] = DANGER_FORMULAS[field];
    const listed = config.expeditionDesign.stageDangerDefaults[field][danger - 1];
    return stage?.[field] ?? listed ?? first + (danger - 1) * step;
  };
  return {
    stageId: stageId || 'unknown',
    stageOrder: whole(stage?.order ?? danger),
    label: stage?.label || '未标记阶段',
    location: stage?.location || UNNAMED_PLACE,
    danger,
    enemyBaseHp: whole(read('enemyBaseHp')),
    enemyBaseCe: whole(read('enemyBaseCe')),
    hpMultiplier: scale(read('enemyHpMultiplier')),
    ceMultiplier: scale(read('enemyCeMultiplier')),
    enemyOutgoingScale: scale(read('enemyOutgoingScale')),
    techniqueChance: clamp(read('techniqueChance'), 0, 1),
    mainlineFloorHp: whole(read('mainlineFloorHp')),
    mainlineFloorCe: whole(read('mainlineFloorCe')),
    customCapHp: whole(read('customCapHp')),
    customCapCe: whole(read('customCapCe')),
  };
}

export interface ActivityResources {
  maxHp: number;
  maxCe: number;
  /** What the stage has made of the raw maxima. */
  hpScale: number;
  ceScale: number;
  outgoingNormalizationScale: number;
  mainlineAssistance: boolean;
  customOvercap: boolean;
}

/** The story's people are lifted to the stage's floor. The player's character is cut to its cap, and hits softer for it. */
export function normalizeActivityResources(member: {
  maxHp: number;
  maxCe: number;
  role: string;
  danger: StageDangerSnapshot;
}): ActivityResources {
  const { danger } = member;
  const rawHp = Math.max(1, member.maxHp);
  const rawCe = Math.max(1, member.maxCe);
  const isMainline = member.role !== 'player';
  const hp = isMainline ? Math.max(rawHp, danger.mainlineFloorHp) : Math.min(rawHp, danger.customCapHp);
  const ce = isMainline ? Math.max(rawCe, danger.mainlineFloorCe) : Math.min(rawCe, danger.customCapCe);
  const overcap = Math.max(rawHp / hp, rawCe / ce);
  return {
    maxHp: Math.round(hp),
    maxCe: Math.round(ce),
    hpScale: hp / rawHp,
    ceScale: ce / rawCe,
    outgoingNormalizationScale: isMainline ? 1.12 : clamp(1 / overcap ** 0.32, 0.58, 1),
    mainlineAssistance: isMainline,
    customOvercap: overcap > 1.001,
  };
}

const DANGER_FORMULAS: Record<DangerField, readonly [atDangerOne: number, perStep: number]> = {
  enemyBaseHp: [260, 100],
  enemyBaseCe: [180, 55],
  enemyHpMultiplier: [1, 0.32],
  enemyCeMultiplier: [1, 0.24],
  enemyOutgoingScale: [1.08, 0.12],
  techniqueChance: [0.32, 0.1],
  mainlineFloorHp: [150, 22],
  mainlineFloorCe: [110, 16],
  customCapHp: [250, 35],
  customCapCe: [190, 28],
};

const whole = (value: number): number => Math.max(1, Math.round(value));
const scale = (value: number): number => Math.max(0.25, value);
