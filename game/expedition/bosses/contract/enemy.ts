// The boss's own side: the character whom a scene casts, and the cards with which he carries out an intent.
import { getAvailability } from '../../../duel/hand/cards/offers.ts';
import { toSelectedHandEntry } from '../../../duel/hand/play/picks.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import { getDuelResourcePair } from '../../../duel/resources/resource.ts';
import type { DuelBattle, DuelCharacterCard, HandCard, SelectedHandEntry } from '../../../duel/types.ts';
import { findOfficialCard } from '../../run/members.ts';

/** The pool's card under the built-in one's id and name. What it leaves unsaid is the built-in one's too. */
export function castEnemy(builtIn: DuelCharacterCard, aliases: readonly string[]): DuelCharacterCard {
  const { characterId, name, displayName } = builtIn;
  return { ...builtIn, ...findOfficialCard(aliases, [], characterId), characterId, name, displayName };
}

/**
 * For each name the first fitting card that the boss holds, each card once. One that he cannot play now is passed
 * over: the duel would refuse his whole hand, and he would stand idle.
 */
export function takeEnemyCards(
  battle: DuelBattle,
  names: readonly string[],
  fits: (card: HandCard, name: string) => boolean,
): SelectedHandEntry[] {
  const { p1: player, p2: boss } = battle.resourceState;
  const isPlayable = (card: HandCard) =>
    getAvailability(getDuelActionEntry(card), boss, player, battle).available;
  const taken: HandCard[] = [];
  for (const name of names) {
    const found = battle.handState.right.cards.find(
      (card) => !taken.includes(card) && fits(card, name) && isPlayable(card),
    );
    if (found) taken.push(found);
  }
  return taken.map((card) => toSelectedHandEntry(card, getDuelResourcePair(battle, 'right'), battle));
}

/** A leading "card_" does not count. */
export function hasCardId(card: HandCard, id: string): boolean {
  const bare = (text = '') => text.replace(/^card_/, '');
  return [getDuelActionEntry(card), card].some((holder) =>
    [holder.id, holder.actionId, holder.cardId].map(bare).includes(bare(id)),
  );
}
