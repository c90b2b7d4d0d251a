// One row of the table of a battle's controls.
import type { DuelMoveResult } from '../../../../game/duel/battle/move-result.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { requestDuelInteractionRender } from '../schedule.ts';

export interface BattleControl {
  selector: string;
  /** A control outlives many renders, so this reads its attributes only now. */
  press(battle: DuelBattle, control: HTMLElement): unknown;
  /** A phone scrolls to whatever has the focus when the page changes. A keyboard gets it back afterwards. */
  dropsFocus?: true;
}

/** A control that hands a move to the rules. Its anchor, by default the hand, keeps its place on the screen. */
export function move(
  selector: string,
  make: (battle: DuelBattle, control: HTMLElement) => DuelMoveResult,
  anchor?: string,
): BattleControl {
  return {
    selector,
    dropsFocus: true,
    press(battle, control) {
      if (make(battle, control).outcome !== 'ignored') requestDuelInteractionRender(anchor);
    },
  };
}
