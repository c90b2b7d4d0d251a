// The CPU at a bare table: two plain fighters, and the cards that a test gives it.
import { surveySituation } from '../../../../game/duel/cpu/situation.ts';
import type { DuelResource, HeldCard } from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';

export function situationOf(
  cards: readonly HeldCard[],
  own: Partial<DuelResource> = {},
  other: Partial<DuelResource> = {},
) {
  const battle = newBattle();
  const { p1, p2 } = battle.resourceState;
  Object.assign(p2, own);
  Object.assign(p1, { hp: 1000, maxHp: 1000 }, other);
  return surveySituation(p2, p1, battle, cards);
}

/** It always hits, so its damage is what the CPU expects of it. */
export function blow(id: string, damage: number, changes: Partial<HeldCard> = {}): HeldCard {
  return { id, damage, evasionAllowed: false, ceCost: 0, ...changes };
}
