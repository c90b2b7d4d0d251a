// Whole duels, unchecked, and how long a player waits for the hard CPU.

import { addDuelScenario } from '../../game/duel/scenario.ts';
import { playOut } from '../duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../duels/match.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { median } from '../tally.ts';
import { millisecondLine, rateLine } from './measure.ts';

/**
 * Plays whole duels to find how many fit into a second, then times single moves of the hard CPU.
 * The rates come first, with the running turn number as seed. Only afterwards does a scenario hook
 * into the duels to take the time of each move, so its callbacks do not burden the rates.
 */
const SECONDS = 5;
const HARD_DUELS = 60;

export function measureDuels(): string[] {
  loadShippedDuel();
  const rates = ['normal', 'random'].map((player) => {
    const matchOf = prepareMatches({ ...ANY_MATCH, player });
    return rateLine(`duels with a ${player} player on the left`, (seed) => playOut(matchOf(seed)), SECONDS);
  });
  const moves = timeHardMoves();
  return [
    ...rates,
    millisecondLine('for the hard CPU to be dealt, plan and pick', median(moves)),
    millisecondLine(`for the slowest of its ${moves.length} moves`, Math.max(...moves)),
  ];
}

/** The CPU moves between the two moments at which a scenario may choose for it. */
function timeHardMoves(): number[] {
  const moves: number[] = [];
  let began = 0;
  const stopTiming = addDuelScenario({
    opponentCards: {
      script() {
        // Starts the clock for the move that align ends. One shared variable is enough, since the
        // duels are played one after another.
        began = performance.now();
        return undefined;
      },
      align() {
        moves.push(performance.now() - began);
        // Returning undefined, here as in script, makes no choice for the CPU, so its own move is
        // what gets timed.
        return undefined;
      },
    },
  });
  const matchOf = prepareMatches({ ...ANY_MATCH, player: 'random', level: 'hard' });
  for (let seed = 0; seed < HARD_DUELS; seed += 1) playOut(matchOf(seed));
  // Takes the scenario out again, so that duels played later in the same process are not timed
  // into this list.
  stopTiming();
  return moves;
}
