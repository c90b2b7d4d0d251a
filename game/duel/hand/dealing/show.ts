// Dealt cards are laid where the page looks for them.
import { buildDuelHandCandidateCache } from '../../field/hand-caches.ts';
import { getDuelControlledSide } from '../../sides.ts';
import type { DuelBattle, DuelSide, HandCard } from '../../types.ts';

/** The battle's lists show the side that is played at this screen, and never the other. */
export function showCards(
  battle: DuelBattle,
  side: DuelSide,
  list: 'handCandidates' | 'domainHandCandidates',
  cards: readonly HandCard[],
): void {
  if (side !== getDuelControlledSide(battle)) return;
  battle[list] = [...cards];
  buildDuelHandCandidateCache(battle);
}
