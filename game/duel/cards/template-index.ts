// The templates by every key under which they are looked for. One index serves until its document changes.
import { emptyRecord, isRecord, type JsonRecord, listOf } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import { getDuelCardTemplateRules } from '../rule-documents.ts';
import { textsOf } from './reading.ts';

type Card = Readonly<JsonRecord>;

export interface DuelCardTemplateIndex {
  schema: 'vesk-battle-runtime-card-template-index';
  version: string;
  total: number;
  /** The document's own list. */
  cards: readonly unknown[];
  cardById: Readonly<Record<string, Card>>;
  /** Only cards that can be played today. */
  cardByActionId: Readonly<Record<string, Card>>;
  cardsByType: Readonly<Record<string, readonly Card[]>>;
  cardsByTag: Readonly<Record<string, readonly Card[]>>;
  cardsByContext: Readonly<Record<string, readonly Card[]>>;
  cardsByCharacterHint: Readonly<Record<string, readonly Card[]>>;
  stamp: string;
}

const NO_CARDS: readonly unknown[] = [];

let cached: DuelCardTemplateIndex | null = null;
let lastInvalidatedAt = '';

/** Notices another version or number of cards; after any other change call the invalidation. */
export function getDuelCardTemplateIndex(): DuelCardTemplateIndex {
  const rules = getDuelCardTemplateRules();
  if (!cached || !isIndexOf(rules, cached)) cached = buildDuelCardTemplateIndexes(rules);
  return cached;
}

export function warmDuelCardTemplateCache(): DuelCardTemplateIndex {
  return getDuelCardTemplateIndex();
}

export function invalidateDuelCardTemplateCache(now: number = Date.now()): void {
  cached = null;
  lastInvalidatedAt = new Date(now).toISOString();
}

export function getDuelCardTemplateCacheStats(): { cardIndexReady: boolean; lastInvalidatedAt: string } {
  return { cardIndexReady: cached !== null, lastInvalidatedAt };
}

export function getDuelCardTemplateByActionId(actionId: string): Card | undefined {
  return actionId ? getDuelCardTemplateIndex().cardByActionId[actionId] : undefined;
}

/** Of the given document, of a bare list of cards, or of the current document. Nothing is cached. */
export function buildDuelCardTemplateIndexes(
  source: Card | readonly unknown[] = getDuelCardTemplateRules(),
): DuelCardTemplateIndex {
  const rules: Card = isRecord(source) ? source : { cards: source };
  const cards = cardsOf(rules);
  const cardById = emptyRecord<Card>();
  const cardByActionId = emptyRecord<Card>();
  const cardsByType = emptyRecord<Card[]>();
  const cardsByTag = emptyRecord<Card[]>();
  const cardsByContext = emptyRecord<Card[]>();
  const cardsByCharacterHint = emptyRecord<Card[]>();

  for (const card of cards) {
    if (!isRecord(card)) continue;
    const cardId = authoredText(card.cardId);
    const actionId = authoredText(card.actionId);
    if (cardId) cardById[cardId] = card;
    if (actionId && isPlayableTemplate(card)) cardByActionId[actionId] = card;
    fileUnder(cardsByType, card.cardType, card);
    fileUnder(cardsByTag, card.tags, card);
    fileUnder(cardsByContext, card.contexts, card);
    fileUnder(cardsByCharacterHint, card.characterHints || card.characterIds, card);
  }
  return {
    schema: 'vesk-battle-runtime-card-template-index',
    version: authoredText(rules.version || ''),
    total: cards.length,
    cards,
    cardById,
    cardByActionId,
    cardsByType,
    cardsByTag,
    cardsByContext,
    cardsByCharacterHint,
    stamp: stampOf(rules),
  };
}

/** Templates can announce cards that nobody can hold yet. */
export function isPlayableTemplate(card: Card): boolean {
  return card.playableInHandBeta !== false && !card.futureTemplate;
}

function fileUnder(shelves: Record<string, Card[]>, keys: unknown, card: Card): void {
  for (const key of textsOf(keys)) {
    shelves[key] ??= [];
    shelves[key].push(card);
  }
}

/** Asked for every card on the page, so no stamp is written for it. */
function isIndexOf(rules: Card, index: DuelCardTemplateIndex): boolean {
  return cardsOf(rules).length === index.total && authoredText(rules.version) === index.version;
}

function stampOf(rules: Card): string {
  return `${authoredText(rules.version || '')}|${cardsOf(rules).length}`;
}

function cardsOf(rules: Card): readonly unknown[] {
  return listOf(rules.cards ?? NO_CARDS);
}
