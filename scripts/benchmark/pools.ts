// Pools, verdicts and choices: what every deal and every plan of the CPU begins with.
import { getDuelActionAvailability } from '../../game/duel/gates/availability.ts';
import { pickDuelActionChoices } from '../../game/duel/pool/choices.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import { askTechniqueGates, patchByTechniques } from '../../game/duel/techniques/orders.ts';
import { inTurn, rateLine } from './measure.ts';
import { seatRoster } from './seats.ts';

export function measurePools(): string[] {
  // The pools are built once before any clock runs. The later measurements then use finished
  // cards, and only the first one pays for building.
  const seats = seatRoster('left').map((seat) => ({
    ...seat,
    pool: buildDuelActionPool(seat.actor, seat.opponent, seat.battle),
  }));
  // Every card carries its own seat along, so it is judged in the battle from which it came. A
  // fighter with a larger pool takes more of the turns.
  const cards = seats.flatMap((seat) => seat.pool.map((card) => ({ ...seat, card })));
  return [
    rateLine(`pools of ${Math.round(cards.length / seats.length)} cards`, (turn) => {
      // The turn number picks the seat, which spreads the calls over the roster instead of
      // repeating one fighter.
      const { actor, opponent, battle } = inTurn(seats, turn);
      buildDuelActionPool(actor, opponent, battle);
    }),
    rateLine('cards gated', (turn) => {
      const { card, actor, opponent, battle } = inTurn(cards, turn);
      getDuelActionAvailability(card, actor, opponent, battle);
    }),
    rateLine("cards judged by the techniques' gates", (turn) => {
      const { card, actor, battle } = inTurn(cards, turn);
      // One counted card stands for both questions, the early and the late one.
      askTechniqueGates('early', card, actor, battle);
      askTechniqueGates('late', card, actor, battle);
    }),
    rateLine('cards patched by the techniques', (turn) => {
      const { card, actor, opponent, battle } = inTurn(cards, turn);
      patchByTechniques('play', card, actor, opponent, battle);
    }),
    rateLine('pools ranked', (turn) => {
      const { actor, opponent, battle, pool } = inTurn(seats, turn);
      // The finished pool is passed in, which keeps the building of it out of this number.
      pickDuelActionChoices(actor, opponent, battle, 8, pool);
    }),
  ];
}
