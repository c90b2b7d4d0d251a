// node scripts/run.mjs card-speed [site folder]
// How many cards one core previews, settles, judges and deals in a second. The CPU asks for all of it while the
// player waits.

import { getBattleCardCandidates } from '../../game/duel/battle-data/ownership.ts';
import { calculateBattleCardSettlement } from '../../game/duel/battle-data/settlement.ts';
import { calculateDuelCardFinalPreview } from '../../game/duel/cards/numbers/final-preview.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import { runBattleSpecialEntry } from '../../game/duel/special-abilities/runtime.ts';
import { state } from '../../game/state/state.ts';
import { newBattle } from '../../tests/unit/duel/battle.ts';
import { enterDuel, loadShippedDuel } from '../shipped-duel.ts';

const SECONDS_EACH = 1;
// This has to come before the constants below, which read `state` once, as the module runs.
loadShippedDuel(process.argv[2]);

const cards = state.battleCards?.cards ?? [];
const abilities = state.specialAbilities?.abilities;
const fighters = getDuelCharacterCards([]).map(enterDuel);
const [player, opponent] = fighters;
// An empty list would make `pick` compute a remainder by zero and hand out undefined, so the run
// ends here instead.
if (!cards[0] || !player) throw new Error('the site holds no cards or no characters to play them');

/**
 * One battle serves every turn of the judging measure; it is not built anew, so its cost stays out
 * of the count.
 */
const battle = newBattle({ left: player.characterCardProfile, round: 3 });
const measured: [what: string, act: (turn: number) => unknown][] = [
  ['cards previewed', (turn) => calculateDuelCardFinalPreview(pick(cards, turn), pick(fighters, turn))],
  [
    'cards settled',
    (turn) => calculateBattleCardSettlement(pick(cards, turn), pick(fighters, turn), opponent),
  ],
  [
    'cards judged by special abilities',
    (turn) => {
      // The copy keeps what is written to the card's own fields away from the shared list. It is
      // shallow, so nested objects are still the shared ones.
      const card = { ...pick(cards, turn) };
      return runBattleSpecialEntry('availability', { abilities, battle, side: 'left', action: card, card });
    },
  ],
  ['offers made', (turn) => getBattleCardCandidates({ cards }, pick(fighters, turn).characterCardProfile)],
];

print(`${cards.length} cards, ${fighters.length} characters, one core`);
for (const [what, act] of measured) {
  // The result of the warm-up is dropped, and the real count starts again from turn 0.
  countWithin(SECONDS_EACH / 4, act); // to warm up
  print(`${Math.round(countWithin(SECONDS_EACH, act) / SECONDS_EACH).toLocaleString('en')} ${what} a second`);
}

function countWithin(seconds: number, act: (turn: number) => unknown): number {
  const end = performance.now() + seconds * 1000;
  let turns = 0;
  // The clock is read once in 200 acts, so that reading it weighs little. The result is therefore
  // a multiple of 200, and the last batch may run past the end.
  while (performance.now() < end) for (let step = 0; step < 200; step += 1) act(turns++);
  return turns;
}

/**
 * Walks round the list: turn 7 in a list of three gives index 1. Cards and fighters advance
 * together, so four cards and six fighters would meet in only 12 of their 24 pairs before the
 * order repeats.
 */
function pick<Entry>(list: readonly Entry[], turn: number): Entry {
  return list[turn % list.length] as Entry; // neither list is empty
}

function print(line: string): void {
  process.stdout.write(`${line}\n`);
}
