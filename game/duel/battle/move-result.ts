// What every move between two rounds has in common: when it is taken at all, and how it answers.
import { updateDuelResourceReplayKey } from '../chance.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { getDuelControlledSide } from '../sides.ts';
import type { DuelBattle, DuelSide } from '../types.ts';

export interface DuelMoveResult {
  /** "asking": a picker waits for more. "ignored": nothing has changed, not even the notice. */
  outcome: 'done' | 'refused' | 'asking' | 'ignored';
  /** For the player who moved; it may be empty. */
  message: string;
}

export const IGNORED: Readonly<DuelMoveResult> = Object.freeze({ outcome: 'ignored', message: '' });

export function isOpenToMoves({ autoRunning, resolved }: DuelBattle): boolean {
  return !autoRunning && !resolved;
}

/** The battle's notice and its pending action belong to the viewer, so the other side's moves leave them alone. */
export function finishMove(
  battle: DuelBattle,
  side: DuelSide,
  outcome: DuelMoveResult['outcome'],
  message = '',
): DuelMoveResult {
  if (side === getDuelControlledSide(battle)) {
    battle.actionUiMessage = message;
    battle.pendingAction = getDuelSelectedHandActions(battle, side)[0]?.action ?? null;
  }
  updateDuelResourceReplayKey(battle);
  return { outcome, message };
}
