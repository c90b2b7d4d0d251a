// The left side of a battle, with the questions that the gates and the pool answer for it.
import { deepFreeze } from '../../../../game/base/json.ts';
import { getDuelActionAvailability } from '../../../../game/duel/gates/availability.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import type { DuelBattle, DuelSide, HeldCard } from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';

export function seat(battle: DuelBattle = newBattle(), side: DuelSide = 'left') {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const pool = () => buildDuelActionPool(actor, opponent, battle);
  return {
    battle,
    actor,
    opponent,
    pool,
    ask: (card: Partial<HeldCard>) =>
      getDuelActionAvailability(deepFreeze({ id: 'card', ...card }), actor, opponent, battle),
    offered(id: string) {
      const card = pool().find((action) => action.id === id);
      if (!card) throw new Error(`${actor.name} is not offered ${id}`);
      return card;
    },
  };
}

export type Seat = ReturnType<typeof seat>;

/** In the form of a battle card, so it costs what it prints. */
export function priced(ce: number, more: Partial<HeldCard> = {}): HeldCard {
  return { id: 'card', effect: {}, cost: { ce }, contexts: ['normal'], ...more };
}
