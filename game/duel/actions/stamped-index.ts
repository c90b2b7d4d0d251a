// An index of a document of templates. It is built when first asked for, and serves until the document names
// another version or holds another number of entries; after any other change it has to be invalidated.
import { type JsonRecord, listOf } from '../../base/json.ts';
import { authoredText } from '../authored.ts';

export interface StampedIndex<Index> {
  get(): Index & { stamp: string };
  /** `now` is in milliseconds since the epoch. */
  invalidate(now: number): void;
  isReady(): boolean;
  /** As ISO 8601; empty until it happens. */
  lastInvalidatedAt(): string;
}

export function createStampedIndex<Index>(
  getRules: () => JsonRecord,
  listName: string,
  build: (rules: JsonRecord) => Index,
): StampedIndex<Index> {
  let kept: { index: Index & { stamp: string }; version: string; count: number } | undefined;
  let invalidatedAt = '';
  return {
    get() {
      const rules = getRules();
      const version = authoredText(rules.version);
      const count = listOf(rules[listName]).length;
      if (kept?.version !== version || kept.count !== count)
        kept = { index: { ...build(rules), stamp: `${version}|${count}` }, version, count };
      return kept.index;
    },
    invalidate(now) {
      kept = undefined;
      invalidatedAt = new Date(now).toISOString();
    },
    isReady: () => kept !== undefined,
    lastInvalidatedAt: () => invalidatedAt,
  };
}

export function addIndexedItem<Item>(
  index: Record<string, Item[]>,
  key: string | undefined,
  item: Item,
): void {
  if (!key) return;
  index[key] ??= [];
  index[key].push(item);
}
