// What a boss adds to a round: the same press of the edge, in an ordinary battle of the night and in each boss's.
import { keysOf } from '../../game/base/json.ts';
import { whenBattleSettled } from '../../game/expedition/encounter/scenario.ts';
import { makeMove } from '../duels/replay.ts';
import { BOSS_PLAYERS, playerOf } from '../nights/answers.ts';
import { openBossFight } from '../nights/boss-fight.ts';
import { loadShippedNight } from '../nights/night.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { median } from '../tally.ts';
import { millisecondLine } from './measure.ts';

const ORDINARY = 'transfigured_swarm';
const FIGHTS = 6;

export async function measureBossRounds(): Promise<string[]> {
  loadShippedDuel();
  loadShippedNight();
  await timeRounds(ORDINARY); // to warm up
  const lines = [millisecondLine('for an ordinary round', median(await timeRounds(ORDINARY)))];
  for (const boss of keysOf(BOSS_PLAYERS))
    lines.push(millisecondLine(`for a round of ${boss}`, median(await timeRounds(boss))));
  return lines;
}

/** Neither the player's own thinking counts, nor a last round, which sets off the settlement. */
async function timeRounds(encounterId: string): Promise<number[]> {
  const rounds: number[] = [];
  for (let seed = 1; seed <= FIGHTS; seed += 1) {
    const battle = (await openBossFight(encounterId, { seed })).battle();
    for (let outcome = ''; !battle.resolved && outcome !== 'refused'; ) {
      playerOf('best')(battle);
      const began = performance.now();
      outcome = makeMove(battle, { kind: 'press' });
      if (!battle.resolved && outcome !== 'refused') rounds.push(performance.now() - began);
    }
    await whenBattleSettled();
  }
  return rounds;
}
