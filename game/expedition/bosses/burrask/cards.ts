// What a card counts as in the challenge, by its ids, names, summary and tags.
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { HandCard, SelectedHandEntry } from '../../../duel/types.ts';
import type { FireUsed } from './mechanic.ts';

type Card = HandCard | SelectedHandEntry;

/**
 * The separators are optional, so the id may be written with an underscore, a hyphen, a space or
 * nothing between its words.
 */
const FLAME = /disaster[_\s-]?flames|火砾虫|掌心火山|熔岩地表|极之番陨|火山热积/i;
/**
 * Two of these names also stand in FLAME, so such a card sets both the flame and the heat flag.
 */
const HEAT = /burrask[_\s-]?heat[_\s-]?accumulation|burrask[_\s-]?lava[_\s-]?field|火山热积|熔岩地表/i;
const METEOR = /disaster[_\s-]?flames[_\s-]?059|极之番陨|maximum.*meteor/i;
const EXPANSION = /domain[_\s-]?expand|领域展开|領域展開/i;
const FURNACE = /shrine[_\s-]?furnace[_\s-]?open|灶·开|不明火焰/i;

/**
 * All cards are read as one text, so two flame cards set the flag just as one does. The patterns
 * have no global flag, so testing them leaves no position behind for the next call.
 */
export function readFire(cards: readonly Card[]): FireUsed {
  const text = cards.map(getMorvaneBurraskSelectionText).join(' ');
  return {
    usedFlameAction: FLAME.test(text),
    usedHeatAction: HEAT.test(text),
    usedMaximumMeteor: METEOR.test(text),
  };
}

export const isExpansion = (card: Card): boolean => EXPANSION.test(getMorvaneBurraskSelectionText(card));
export const isFurnace = (card: Card): boolean => FURNACE.test(getMorvaneBurraskSelectionText(card));

/**
 * Ids are taken from the card and from its action entry, since either may hold the one that a
 * pattern looks for.
 */
function getMorvaneBurraskSelectionText(card: Card): string {
  const { id, actionId, cardId, label, name, effectSummary, summary, tags } = getDuelActionEntry(card);
  const ids = [card.id, card.actionId, id, actionId, cardId];
  return [...ids, label, name, effectSummary, summary, ...(tags ?? [])].filter(Boolean).join(' ');
}
