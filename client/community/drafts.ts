// What somebody has typed in forum, plaza or lobby and not sent: it is there again after a reload, a tap beside the
// dialog or an evening with another login card, until he sends it or takes it back. Its place is the address that it is
// written for. draft-forms.ts shows it.
import { parseJson } from '../../game/base/json.ts';
import { dictionary, record, text } from '../../game/base/shape.ts';
import { loadedCard } from '../login-card/session/session.ts';
import { tellOfStorage } from '../page/storage-notice.ts';
import { type KeyValueStore, persistentStore, sessionStore } from '../platform/storage.ts';

/** By the names of their fields. */
export type Texts = Readonly<Record<string, string>>;

interface Draft {
  /** Only what the player has changed. */
  texts: Texts;
  /** All that stood there when he began. */
  before: Texts;
}

const isDraft = record<Draft>({ texts: dictionary(text), before: dictionary(text) });
const PREFIX = 'vesk-community-draft-v1:';

/** Those of this page come first: the storage may be full, and another tab may write at the same place. */
const typedHere = new Map<string, Draft>();
/** Where another tab has written since. Until this page shows those words, an emptied field does not mean them. */
const writtenElsewhere = new Set<string>();

/** What the player has changed at this place. */
export function draftAt(place: string): Texts {
  const key = keyOf(place);
  if (!typedHere.has(key)) writtenElsewhere.delete(key);
  return readDraft(key)?.texts ?? {};
}

/** What he had before him when he began. Undefined when he has changed nothing. */
export const draftedFrom = (place: string): Texts | undefined => readDraft(keyOf(place))?.before;

/** Where this player has words that are not sent yet. */
export function draftPlaces(): string[] {
  const own = keyOf('');
  const keys = new Set([...typedHere.keys(), ...storeFor(own).keys()]);
  return [...keys].filter((key) => key.startsWith(own)).map((key) => key.slice(own.length));
}

export const keepDraft = (place: string, texts: Texts, before: Texts = {}): void =>
  writeDraft(keyOf(place), { texts, before });

export const dropDraft = (place: string): void => forget(keyOf(place));

/**
 * Sends the words of a place. Once they have arrived they are no draft any more, whichever card is loaded by then. What
 * was typed meanwhile stays, and so does everything when `send` answers undefined: it has failed, and told so.
 */
export async function deliver<Reply>(
  place: string,
  words: Texts,
  send: () => Promise<Reply>,
): Promise<Reply> {
  const key = keyOf(place);
  const reply = await send();
  if (reply === undefined) return reply;
  // Another tab may have written here since. It learns from what is removed what has been sent.
  storeFor(key).writeJson(key, { texts: words, before: {} } satisfies Draft);
  storeFor(key).remove(key);
  writeDraft(key, without(key, words));
  return reply;
}

/** What another tab has sent or thrown away is gone here too; other words stay. Answers whether there was any such. */
export function followOtherTab({ key, oldValue, newValue }: StorageEvent): boolean {
  if (key?.startsWith(PREFIX) && newValue !== null) writtenElsewhere.add(key);
  const gone = key?.startsWith(PREFIX) && newValue === null ? parseJson(oldValue) : undefined;
  if (!key || !isDraft(gone)) return false;
  const others = without(key, gone.texts);
  if (hasWords(others)) writeDraft(key, others);
  else typedHere.delete(key); // the stored words are the other tab's, which may have typed on
  return true;
}

/** What a guest had begun goes on with his card, unless he has begun something else with it there. */
export function takeOverFromGuest(): void {
  const guests = `${PREFIX}:`;
  for (const key of new Set([...typedHere.keys(), ...sessionStore.keys()])) {
    const draft = key.startsWith(guests) && loadedCard() ? readDraft(key) : undefined;
    const place = key.slice(guests.length);
    if (!draft || draftedFrom(place)) continue;
    writeDraft(keyOf(place), draft);
    forget(key);
  }
}

/** A guest is whoever sits here, so his words stay with the tab; a card's wait in the browser for that card. */
const storeFor = (key: string): KeyValueStore =>
  key.startsWith(`${PREFIX}:`) ? sessionStore : persistentStore;

const keyOf = (place: string): string => `${PREFIX}${loadedCard()?.ownerId ?? ''}:${place}`;

function readDraft(key: string): Draft | undefined {
  const stored = typedHere.get(key) ?? storeFor(key).readJson(key);
  return isDraft(stored) ? stored : undefined;
}

function writeDraft(key: string, draft: Draft): void {
  if (!hasWords(draft)) {
    if (writtenElsewhere.has(key)) typedHere.delete(key);
    else forget(key);
    return;
  }
  typedHere.set(key, draft);
  if (storeFor(key).writeJson(key, draft)) writtenElsewhere.delete(key);
  else tellOfStorage('words-unsaved');
}

const hasWords = ({ texts }: Draft): boolean => Object.keys(texts).length > 0;

/** What was typed here, but for these words. */
function without(key: string, gone: Texts): Draft {
  const { texts, before } = typedHere.get(key) ?? { texts: {}, before: {} };
  const others = Object.entries(texts).filter(([name, words]) => words.trim() !== gone[name]?.trim());
  return { texts: Object.fromEntries(others), before: { ...before, ...gone } };
}

function forget(key: string): void {
  typedHere.delete(key);
  storeFor(key).remove(key);
}
