// Pools, verdicts and choices: what every deal and every plan of the CPU begins with.
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import { getDuelActionAvailability } from '../../game/duel/gates/availability.ts';
import { pickDuelActionChoices } from '../../game/duel/pool/choices.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { inTurn, rateLine } from './measure.ts';

export function measurePools(): string[] {
  loadShippedDuel();
  const fighters = getDuelCharacterCards([]).map((card) => evaluateDuelCharacterCard(card));
  const seats = fighters.map((left, place) => {
    const battle = createDuelBattle({
      left,
      right: inTurn(fighters, place + 1),
      seed: 'benchmark',
      now: () => 0,
      cpuDifficulty: 'normal',
      cpuComputeMode: 'local',
    });
    const { actor, opponent } = getDuelSideResources(battle, 'left');
    return { actor, opponent, battle, pool: buildDuelActionPool(actor, opponent, battle) };
  });
  const cards = seats.flatMap((seat) => seat.pool.map((card) => ({ ...seat, card })));
  return [
    rateLine(`pools of ${Math.round(cards.length / seats.length)} cards`, (turn) => {
      const { actor, opponent, battle } = inTurn(seats, turn);
      buildDuelActionPool(actor, opponent, battle);
    }),
    rateLine('cards gated', (turn) => {
      const { card, actor, opponent, battle } = inTurn(cards, turn);
      getDuelActionAvailability(card, actor, opponent, battle);
    }),
    rateLine('pools ranked', (turn) => {
      const { actor, opponent, battle, pool } = inTurn(seats, turn);
      pickDuelActionChoices(actor, opponent, battle, 8, pool);
    }),
  ];
}
