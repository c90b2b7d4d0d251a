// How the night starts a duel and finds it again. The page has one battle at a time, and so has the night without it.
import type { Random } from '../base/random.ts';
import { updateDuelActionAvailability } from '../duel/battle/availability.ts';
import { createDuelBattle, type DuelStart } from '../duel/battle/start.ts';
import type { DuelBattle } from '../duel/types.ts';

export interface BattlePort {
  /** A solo duel, which becomes the current one. A page that sits in an online room may refuse, and keep its own. */
  startBattle(start: Required<Pick<DuelStart, 'left' | 'right' | 'cpuDifficulty' | 'activityContext'>>): void;
  currentBattle(): DuelBattle | null;
  /** Lays the hand out anew, and draws the battle. */
  refreshBattle(battle: DuelBattle): void;
  /** Turns to the duel and scrolls to its top. */
  showBattle(battle: DuelBattle): void;
  /** Leaves the duel's full screen for the night's page. */
  leaveBattle(): void;
  /** Drops a battle of the night without drawing. Any other duel stays. */
  clearBattle(): void;
}

export function createHeadlessBattles({ now, random }: { now(): number; random: Random }): BattlePort {
  let battle: DuelBattle | null = null;
  return {
    startBattle(start) {
      battle = createDuelBattle({ ...start, cpuComputeMode: 'local', now, seed: `night-${random()}` });
    },
    currentBattle: () => battle,
    refreshBattle: updateDuelActionAvailability,
    showBattle() {},
    leaveBattle() {},
    clearBattle() {
      battle = null;
    },
  };
}
