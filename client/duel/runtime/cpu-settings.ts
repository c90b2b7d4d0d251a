// How the CPU shall play the next battle. What stands in a select counts before it is saved.
import {
  DUEL_CPU_COMPUTE_MODE_LABELS,
  DUEL_CPU_DIFFICULTY_LABELS,
} from '../../../game/duel/battle/cpu-labels.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { normalizeDuelCpuComputeMode, normalizeDuelCpuDifficulty } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';

/**
 * Reads the CPU's difficulty and compute mode for a new battle and turns such values into labels.
 * A select that is missing or empty yields to the value in `state`, and either way the result is
 * normalized before a caller gets it.
 */
export function getSelectedDuelCpuDifficulty(): DuelBattle['cpuDifficulty'] {
  return normalizeDuelCpuDifficulty(els.duelCpuDifficultySelect?.value || state.duelCpuDifficulty);
}

export function getSelectedDuelCpuComputeMode(): DuelBattle['cpuComputeMode'] {
  return normalizeDuelCpuComputeMode(els.duelCpuComputeModeSelect?.value || state.duelCpuComputeMode);
}

/**
 * The value is normalized before the lookup, so a caller may pass a raw setting.
 */
export function getDuelCpuDifficultyLabel(value: unknown): string {
  return DUEL_CPU_DIFFICULTY_LABELS[normalizeDuelCpuDifficulty(value)];
}

export function getDuelCpuComputeModeLabel(value: unknown): string {
  return DUEL_CPU_COMPUTE_MODE_LABELS[normalizeDuelCpuComputeMode(value)];
}
