// The clock of a battle: `round` counts the rounds played, and the turn is the one that is being played.
import type { DuelBattle } from './types.ts';

export function getDuelActionTurnNumber({ round }: Pick<DuelBattle, 'round'>): number {
  return round + 1;
}
