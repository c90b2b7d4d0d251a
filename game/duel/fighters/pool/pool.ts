// The fighters that can be put on a side: the player's own characters, then the official roster. His own are always
// handed in, because one process may serve many players.
import { type JsonRecord, recordOf, recordsOf } from '../../../base/json.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import { sortCharacterCardsByName } from '../../../character/lookups.ts';
import { state } from '../../../state/state.ts';
import type { DuelCharacterCard } from '../../types.ts';
import { readDuelCharacterCard } from '../character-card.ts';

/** His own in the order in which they came, the official ones by their names' pinyin. The cards are not copies. */
export function getDuelCharacterCards(own: readonly DuelCharacterCard[]): DuelCharacterCard[] {
  return [...own, ...(state.characterCards ? readRoster(state.characterCards) : [])];
}

/** A card that was handed over may keep an id of its own beside the one in the pool. */
export function findDuelCharacterCard(
  id: string,
  own: readonly DuelCharacterCard[],
): DuelCharacterCard | undefined {
  if (!id) return undefined; // many cards have no second id either
  return getDuelCharacterCards(own).find((card) => card.characterId === id || recordOf(card).id === id);
}

export function getDuelCardOptionLabel({ customDuel, displayName }: DuelCharacterCard): string {
  return customDuel ? `自定义 · ${displayName}` : displayName;
}

const readRoster = oncePerRecord((document: JsonRecord) =>
  sortCharacterCardsByName(
    recordsOf(document.cards)
      .map(readDuelCharacterCard)
      .filter((card) => !card.battleUnavailable),
  ),
);
