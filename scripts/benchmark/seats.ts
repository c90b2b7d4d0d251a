// Everybody on the roster in a fresh battle against his neighbour.
import type { Seat } from '../../game/duel/hand/dealing/filters.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import type { DuelSide } from '../../game/duel/types.ts';
import { listRoster } from '../duels/fighters.ts';
import { startBattle } from '../duels/replay.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { inTurn } from './measure.ts';

export function seatRoster(side: DuelSide): Seat[] {
  loadShippedDuel();
  const ids = listRoster().map(({ id }) => id);
  // The last fighter meets the first: a roster of a, b and c gives a against b, b against c and c
  // against a.
  return ids.map((left, place) => {
    const right = inTurn(ids, place + 1);
    // The fixed seed and starting time give every call the same battles, though each call makes
    // them anew.
    const battle = startBattle({ left, right, difficulty: 'normal', seed: 'benchmark', startedAt: 0 });
    // The side decides which of the two acts.
    const { actor, opponent } = getDuelSideResources(battle, side);
    return { actor, opponent, battle };
  });
}
