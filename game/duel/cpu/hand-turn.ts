// A whole turn of both hands in one call, without initiative and round event: the left side plays, then the right.
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { applyDuelSelectedHandActions } from '../hand/play/execution.ts';
import type { CpuDifficulty, DuelBattle, HandExecutionResult } from '../types.ts';
import { pickDuelCpuHandActions } from './pick.ts';

export interface HandTurnOptions {
  /** False: a right side without picks plays nothing. */
  autoPickCpu?: boolean | undefined;
  difficulty?: CpuDifficulty | undefined;
}

export interface HandTurnResult {
  /** Either side settled a card. */
  ok: boolean;
  reason: string;
  left: HandExecutionResult;
  right: HandExecutionResult;
}

export function resolveDuelHandTurn(
  battle: DuelBattle,
  { autoPickCpu = true, difficulty }: HandTurnOptions = {},
): HandTurnResult {
  const { p1, p2 } = battle.resourceState;
  if (autoPickCpu && getDuelSelectedHandActions(battle, 'right').length === 0)
    pickDuelCpuHandActions(p2, p1, battle, { difficulty });
  const left = applyDuelSelectedHandActions(p1, p2, battle);
  const right = applyDuelSelectedHandActions(p2, p1, battle);

  battle.currentActions = left.actions;
  battle.cpuActions = right.actions;
  battle.currentAction = left.actions[0] ?? null;
  battle.cpuAction = right.actions[0] ?? null;
  const ok = left.applied || right.applied;
  return { ok, reason: ok ? '' : left.reason, left, right };
}
