// The texts in which a card is shown: its own copy, and where that is silent, its template and its action.

import { type JsonRecord, recordsOf } from '../../base/json.ts';
import { isFilledList } from '../../base/lists.ts';
import { authoredText } from '../authored.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import { getDuelCardCopyRules } from '../rule-documents.ts';
import type { HandCard } from '../types.ts';
import { distinctTexts } from './reading.ts';
import { getTemplateKey } from './templates.ts';
import type { DuelCardCopy, DuelCardDisplay } from './types.ts';

type Template = Readonly<JsonRecord> | null | undefined;

/**
 * The most tags that normalizeDisplayTags returns.
 */
export const SHOWN_TAGS = 4;

/** The first entry that names the card's action, or the card. */
export function getDuelCardCopyForAction(card: HandCard, template?: Template): JsonRecord | undefined {
  // The card's own key goes first, and the template's id serves only when the card has none.
  const actionId = getTemplateKey(card) || authoredText(template?.actionId);
  const cardId = authoredText(card.cardId || template?.cardId);
  // Both ids are tested on each entry in turn, so an early entry that matches by cardId wins over
  // a later one that matches by actionId. The checks for '' keep a card without an id from
  // matching an entry whose id is blank.
  return recordsOf(getDuelCardCopyRules().copy).find(
    (entry) => (actionId !== '' && entry.actionId === actionId) || (cardId !== '' && entry.cardId === cardId),
  );
}

/**
 * Fills each text from the copy, and where that has none, from the template, then the action, then
 * a fixed text. Subtitle and flavour line have no substitute and stay empty. A missing copy is
 * therefore no special case.
 */
export function normalizeDuelCardCopy(
  copy: Readonly<JsonRecord> | null | undefined,
  card: HandCard,
  template?: Template,
): DuelCardCopy {
  const action = getDuelActionEntry(card);
  // Shared by the short and the long effect, so a card without any copy shows the same sentence in
  // both.
  const effect = template?.effectSummary || action.description || '按当前手法规则结算。';
  return {
    actionId: authoredText(copy?.actionId || template?.actionId || action.id || ''),
    cardId: authoredText(copy?.cardId || template?.cardId || ''),
    displayName: sanitizeDisplayText(
      copy?.displayName,
      template?.name || action.label || action.id || '未命名手札',
    ),
    subtitle: sanitizeDisplayText(copy?.subtitle),
    shortEffect: sanitizeDisplayText(copy?.shortEffect, effect),
    longEffect: sanitizeDisplayText(copy?.longEffect, effect),
    flavorLine: sanitizeDisplayText(copy?.flavorLine),
    uiTags: normalizeDisplayTags(copy?.uiTags, template?.tags || action.tags),
    tone: sanitizeDisplayText(copy?.tone, 'direct'),
    status: authoredText(copy?.status || template?.status || 'CANDIDATE'),
  };
}

export function mergeDuelCardTemplateWithCopy(
  card: HandCard,
  template?: Template,
  copy?: Readonly<JsonRecord> | null,
): DuelCardDisplay {
  const dressed = normalizeDuelCardCopy(copy, card, template);
  const { displayName, subtitle, shortEffect, longEffect, flavorLine, uiTags, status, tone } = dressed;
  const texts = { displayName, subtitle, shortEffect, longEffect, flavorLine, uiTags };
  // The texts are laid over the template's fields, so the order of the arguments matters. The
  // copy's status and tone get names of their own, which leaves the template's status in place. A
  // null template adds nothing.
  return Object.assign({}, template, texts, { copyStatus: status, copyTone: tone });
}

/** A text without blanks at its ends; the fallback when nothing is left of it. */
export function sanitizeDisplayText(value: unknown, fallback: unknown = ''): string {
  // Values that are not texts count as absent, so a number in the copy leads to the fallback. Only
  // the value is trimmed here, not the fallback.
  return (typeof value === 'string' && value.trim()) || authoredText(fallback);
}

export function normalizeDisplayTags(value: unknown, fallback: unknown = []): string[] {
  // The two lists are never mixed: one filled entry in the first is enough to leave the fallback
  // unused.
  const tags: readonly unknown[] = isFilledList(value) ? value : isFilledList(fallback) ? fallback : [];
  // Repetitions go before the cut, so they take up no place: a, a, b, c, d, e gives a, b, c, d.
  return distinctTexts(tags.map((tag) => sanitizeDisplayText(tag))).slice(0, SHOWN_TAGS);
}
