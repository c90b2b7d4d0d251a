// The two selects that say how the CPU plays. A choice is kept for the next visit and reaches a running solo battle.
// Each select changes its own setting only: a gauntlet or an encounter may have fixed the battle's difficulty.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { setValue } from '../../page/writes.ts';
import { saveDuelCpuComputeMode, saveDuelCpuDifficulty } from './duel-settings.ts';

export function syncDuelCpuDifficultyControls(): void {
  setValue(els.duelCpuDifficultySelect, state.duelCpuDifficulty);
  setValue(els.duelCpuComputeModeSelect, state.duelCpuComputeMode);
}

export function chooseDuelCpuDifficulty(select: HTMLSelectElement): void {
  const difficulty = saveDuelCpuDifficulty(select.value);
  const battle = runningSoloBattle();
  if (!battle) return;
  battle.cpuDifficulty = difficulty;
  battle.cpuDifficultyLabel = chosenText(select);
}

export function chooseDuelCpuComputeMode(select: HTMLSelectElement): void {
  const computeMode = saveDuelCpuComputeMode(select.value);
  const battle = runningSoloBattle();
  if (!battle) return;
  battle.cpuComputeMode = computeMode;
  battle.cpuComputeModeLabel = chosenText(select);
}

function runningSoloBattle(): DuelBattle | null {
  const battle = state.duelBattle;
  return battle?.mode === 'solo' && !battle.resolved ? battle : null;
}

const chosenText = (select: HTMLSelectElement): string => select.options[select.selectedIndex]?.text ?? '';
