// The night's battles without a page: the real duel, with the CPU's planner holding the player's cards.

import { isVelinBattle } from '../../game/expedition/battle/scene.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { createHeadlessBattles } from '../../game/expedition/battle-port.ts';
import { whenBattleSettled } from '../../game/expedition/encounter/scenario.ts';
import { connectNight, nightPorts } from '../../game/expedition/ports.ts';
import { makeMove } from '../duels/replay.ts';

/** Discards and picks for one turn. */
export type CardPlayer = (battle: VelinBattle) => void;

/** More presses than the duel's own limit of rounds, so only a battle that is stuck reaches it. */
const MOST_PRESSES = 1000;

export function runningBattle(): VelinBattle | null {
  const battle = nightPorts.duel.currentBattle();
  return isVelinBattle(battle) && !battle.resolved ? battle : null;
}

/** Where the round ends the battle, this waits for its settlement too. Another battle may be running afterwards. */
export async function playRound(battle: VelinBattle, pick: CardPlayer = letPlannerPick): Promise<void> {
  pick(battle);
  if (makeMove(battle, { kind: 'press' }) === 'refused') {
    // The planner would pick the same cards again; a player would stand by instead.
    makeMove(battle, { kind: 'clear' });
    makeMove(battle, { kind: 'press' });
  }
  await whenBattleSettled();
}

export async function playBattle(battle: VelinBattle, pick?: CardPlayer): Promise<void> {
  for (let presses = 0; !battle.resolved; presses += 1) {
    if (presses === MOST_PRESSES)
      throw new Error(`The battle is stuck in round ${battle.round}: ${battle.actionUiMessage}`);
    await playRound(battle, pick);
  }
}

function letPlannerPick(battle: VelinBattle): void {
  makeMove(battle, { kind: 'plan', difficulty: 'hard' });
}

/** The duel is gone, and the store stays. */
export function closePage(): void {
  connectNight({
    duel: createHeadlessBattles({ now: () => nightPorts.now(), random: () => nightPorts.random() }),
  });
}
