// A card is wrapped, and carries its action, or it is bare. These read both kinds, and picked cards too.
import { copyCard } from './card-record.ts';
import type { HandCard, HandCardSummary, HeldCard, SelectedHandEntry } from './types.ts';

export function getDuelActionEntry(card: HandCard | SelectedHandEntry): HeldCard {
  return card.action ?? card;
}

export function getActionId(card: HandCard | SelectedHandEntry): string {
  return card.actionId || card.id || card.action?.id || '';
}

/** A copy with these fields, on the card and on the action that it wraps. */
export function changeCard(card: HandCard, fields: Partial<HeldCard>): HandCard {
  const changed = copyCard(card, fields);
  return card.action ? copyCard(changed, { action: copyCard(card.action, fields) }) : changed;
}

export function summarizeCard(card: HandCard): HandCardSummary {
  const actionId = getActionId(card);
  return { actionId, label: card.label || card.name || card.action?.label || card.id || actionId };
}
