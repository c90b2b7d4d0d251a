// A whole life for the debug mode: every draw with the pool and the odds that it really had.

import type { WheelRecord } from '../life-wheel/result-types.ts';
import {
  getRunProfile,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
} from '../life-wheel/run/run-profile.ts';
import { serializeFlags } from '../life-wheel/snapshots.ts';
import { buildStrengthSnapshot } from '../life-wheel/strength/strength-snapshot.ts';
import type { UsageStats } from '../state/settings.ts';
import { state } from '../state/state.ts';

/**
 * Collects the run's settings, flags, strength and usage statistics into one object for the debug
 * mode. Each record appears twice: as it is in `records`, and flattened by `toChainLink` in
 * `logicChain`. `records` is the live array from `state`, not a copy, so serialise the payload
 * before the run moves on. `strength` may be null early in a life.
 */
export function buildDebugExportPayload(exportedAt: Date, usageStats: UsageStats) {
  return {
    schema: 'vesk-wheel-debug-logic-chain',
    version: 2,
    exportedAt: exportedAt.toISOString(),
    flowVersion: state.flow?.version ?? '',
    playMode: state.playMode,
    strengthDistributionMode: getStrengthDistributionMode(),
    strengthDistributionLabel: getStrengthDistributionModeLabel(),
    aiFreeEnabled: state.aiFreeEnabled,
    runProfile: getRunProfile(),
    note: 'records 包含每一步当时的完整候选池 optionsSnapshot；adjustedWeight/probability 为隐藏权重调整后的实际抽取口径。',
    records: state.records,
    logicChain: state.records.map(toChainLink),
    flags: serializeFlags(state.flags),
    strength: buildStrengthSnapshot(),
    usageStats,
  };
}

/**
 * Lifts the fields of the nested option snapshot to the top level. Skipped nodes stay in the
 * chain, marked by `skipped`.
 */
function toChainLink({ optionsSnapshot: snapshot, ...record }: WheelRecord) {
  // Absent values become an empty string, an empty list, null or false, because JSON would drop an
  // `undefined` key and the links would differ in shape.
  return {
    id: record.id,
    nodeId: record.nodeId ?? '',
    title: record.title,
    stage: record.stage ?? '',
    result: record.result,
    selectionMode: record.selectionMode ?? 'random',
    skipped: record.skipped === true,
    reason: record.why ?? '',
    condition: snapshot?.condition ?? '',
    selectedText: snapshot?.selectedText ?? '',
    selectedIndexes: snapshot?.selectedIndexes ?? [],
    aiFreeAssistTrace: record.aiFreeAssistTrace ?? null,
    aiFreeBridge: record.aiFreeBridge ?? null,
    optionEffects: record.optionEffects ?? null,
    options: snapshot?.options ?? [],
  };
}
