// Duels between shipped fighters, and cards made up for one round.
import { createDuelBattle, type DuelStart } from '../../../../game/duel/battle/start.ts';
import { toSelectedHandEntry } from '../../../../game/duel/hand/play/picks.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import type { DuelBattle, DuelSide, HeldCard, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { HUMAN } from '../domains/opening.ts';
import { fighter } from '../shipped.ts';

/**
 * Both sides are the same fighter unless a test says otherwise, and seed and clock are fixed. The
 * given options are spread last, so they replace these defaults.
 */
export function startDuel(start: Partial<DuelStart> = {}): DuelBattle {
  return createDuelBattle({
    left: fighter(HUMAN),
    right: fighter(HUMAN),
    now: () => 1000,
    seed: 'seed',
    ...start,
  });
}

/** It costs nothing and cannot be evaded. */
export function blow(damage: number, changes: Partial<HeldCard> = {}): HeldCard {
  // Damage and cost are each written in two places, and both must agree. Damage given through the
  // changes would replace only the outer number, not the one in the effect.
  const numbers = { damage, effect: { damage }, ceCost: 0, costCe: 0 };
  return { id: 'blow', label: '一击', type: 'attack', evasionAllowed: false, ...numbers, ...changes };
}

/**
 * Picks are made from the side's resources as they stand at this call.
 */
export function plan(battle: DuelBattle, side: DuelSide, ...cards: HeldCard[]): SelectedHandEntry[] {
  return cards.map((card) => toSelectedHandEntry(card, getDuelResourcePair(battle, side), battle));
}
