// The cards on offer are worked out once a turn. Whatever changes what may be played asks for new ones.
import type { DuelBattle } from './types.ts';

export function invalidateDuelActionChoices(battle: DuelBattle): void {
  battle.actionChoices = [];
  battle.actionRound = 0;
  battle.otherSideActionRound = undefined;
}
