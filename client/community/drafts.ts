// What somebody has typed in forum, plaza or lobby and not sent: it is there again after a reload, a tap beside the
// dialog or an evening with another login card, until he sends it or takes it back. A form, or whatever else holds
// fields with a `name`, is marked with the place of its words (`data-draft`), the address that they are for.
import { dictionary, record, text } from '../../game/base/shape.ts';
import { hasFormerCard } from '../login-card/session/news.ts';
import { loadedCard } from '../login-card/session/session.ts';
import { tellOfStorage } from '../page/storage-notice.ts';
import { listen } from '../platform/page-events.ts';
import { type KeyValueStore, persistentStore, sessionStore } from '../platform/storage.ts';

/** By the names of their fields. */
export type Texts = Readonly<Record<string, string>>;

interface Draft {
  /** Only what the player has changed. */
  texts: Texts;
  /** All that stood there when he began. */
  before: Texts;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const isDraft = record<Draft>({ texts: dictionary(text), before: dictionary(text) });
const PREFIX = 'vesk-community-draft-v1:';

/** Those of this page come first: the storage may be full, and another tab may write at the same place. */
const typedHere = new Map<string, Draft>();
/** What stands in a form when the player has changed nothing. */
const published = new WeakMap<Element, Texts>();

/** Keeps what is typed in the panel from now on, and shows the next login card its own words instead. */
export function keepDraftsIn(panel: HTMLElement | undefined): void {
  if (!hasFormerCard()) takeOverFromGuest(); // the card may have come before this code
  panel?.addEventListener('input', ({ target }) => {
    const form = target instanceof Element && target.closest<HTMLElement>('[data-draft]');
    if (form) keepForm(form);
  });
  panel?.addEventListener('click', ({ target }) => {
    const form = target instanceof Element && target.closest('[data-discard]')?.closest('[data-draft]');
    if (form instanceof HTMLElement && confirm('放弃你的修改，换回原来的文字吗？')) discard(form);
  });
  listen('vesk-login-card-changed', ({ hadCard }) => {
    if (!hadCard) takeOverFromGuest();
    for (const form of panel?.querySelectorAll<HTMLElement>('[data-draft]') ?? []) refill(form);
  });
}

/** Fills the form with what is published, and with what the player has made of it. Answers whether he has. */
export function showDraft(form: HTMLElement | undefined, place: string, before: Texts = {}): boolean {
  if (!form) return false;
  form.dataset.draft = place;
  published.set(form, before);
  return refill(form);
}

/** What the player has changed at this place. */
export const draftAt = (place: string): Texts => readDraft(keyOf(place))?.texts ?? {};
/** What he had before him when he began. Undefined when he has changed nothing. */
export const draftedFrom = (place: string): Texts | undefined => readDraft(keyOf(place))?.before;

/**
 * All that is to stand where the form's words go: what is published there now, with what the player has changed.
 * Undefined when another device has meanwhile changed the same words, and he does not want to replace them.
 */
export async function mergeForm(
  form: HTMLElement,
  readPublished: () => Promise<Texts>,
): Promise<Texts | undefined> {
  const changed = changesIn(form); // before anything else can be shown in the form
  const before = draftedFrom(form.dataset.draft ?? '') ?? {};
  const now = await readPublished();
  const isOvertaken = Object.entries(changed).some(
    ([name, words]) => (before[name] ?? '') !== (now[name] ?? '') && words.trim() !== now[name],
  );
  const question = '你动笔之后，已发布的文字在别处又改过。用你写的替换它吗？取消的话，你写的仍然留在这里。';
  return isOvertaken && !confirm(question) ? undefined : { ...now, ...changed };
}

/** Where this player has words that are not sent yet. */
export function draftPlaces(): string[] {
  const own = keyOf('');
  const keys = new Set([...typedHere.keys(), ...storeFor(own).keys()]);
  return [...keys].filter((key) => key.startsWith(own)).map((key) => key.slice(own.length));
}

export const dropDraft = (place: string): void => forget(keyOf(place));

/** For words that stand in no form. */
export const keepDraft = (place: string, texts: Texts): void => writeDraft(place, { texts, before: {} });

/** These words have arrived. What was typed meanwhile stays. */
export function noteSent(place: string, sent: Texts): void {
  const later = Object.entries(draftAt(place)).filter(([name, words]) => words.trim() !== sent[name]?.trim());
  writeDraft(place, { texts: Object.fromEntries(later), before: { ...draftedFrom(place), ...sent } });
}

export const textsOf = (form: HTMLElement): Texts =>
  Object.fromEntries(fieldsOf(form).map(({ name, value }) => [name, value]));

const fieldsOf = (form: HTMLElement): Field[] => [...form.querySelectorAll<Field>('[name]')];

const blankOf = (field: Field): string =>
  field instanceof HTMLSelectElement ? (field.options[0]?.value ?? '') : '';

function keepForm(form: HTMLElement): void {
  const { draft: place = '' } = form.dataset;
  const before = { ...published.get(form), ...draftedFrom(place) };
  writeDraft(place, { texts: changesIn(form), before });
  offerDiscard(form);
}

function changesIn(form: HTMLElement): Texts {
  const standing = published.get(form) ?? {};
  const changed = fieldsOf(form).filter((field) => field.value !== (standing[field.name] ?? blankOf(field)));
  return Object.fromEntries(changed.map(({ name, value }) => [name, value]));
}

function refill(form: HTMLElement): boolean {
  const texts = { ...published.get(form), ...draftAt(form.dataset.draft ?? '') };
  for (const field of fieldsOf(form)) {
    const value = texts[field.name] ?? blankOf(field);
    if (field.value !== value) field.value = value; // or the cursor would jump
  }
  return offerDiscard(form);
}

function discard(form: HTMLElement): void {
  dropDraft(form.dataset.draft ?? '');
  refill(form);
  for (const field of fieldsOf(form)) field.dispatchEvent(new Event('input')); // for those who count its letters
}

function offerDiscard(form: HTMLElement): boolean {
  const isChanged = draftedFrom(form.dataset.draft ?? '') !== undefined;
  form.querySelector('[data-discard]')?.toggleAttribute('hidden', !isChanged);
  return isChanged;
}

/** A guest is whoever sits here, so his words stay with the tab; a card's wait in the browser for that card. */
const storeFor = (key: string): KeyValueStore =>
  key.startsWith(`${PREFIX}:`) ? sessionStore : persistentStore;

const keyOf = (place: string): string => `${PREFIX}${loadedCard()?.ownerId ?? ''}:${place}`;

function readDraft(key: string): Draft | undefined {
  const stored = typedHere.get(key) ?? storeFor(key).readJson(key);
  return isDraft(stored) ? stored : undefined;
}

function writeDraft(place: string, draft: Draft): void {
  const key = keyOf(place);
  if (Object.keys(draft.texts).length === 0) {
    forget(key);
    return;
  }
  typedHere.set(key, draft);
  if (!storeFor(key).writeJson(key, draft)) tellOfStorage('words-unsaved');
}

function forget(key: string): void {
  typedHere.delete(key);
  storeFor(key).remove(key);
}

/** What a guest had begun goes on with his card, unless he has begun something else with it there. */
function takeOverFromGuest(): void {
  const guests = `${PREFIX}:`;
  for (const key of new Set([...typedHere.keys(), ...sessionStore.keys()])) {
    const draft = key.startsWith(guests) && loadedCard() ? readDraft(key) : undefined;
    const place = key.slice(guests.length);
    if (!draft || draftedFrom(place)) continue;
    writeDraft(place, draft);
    forget(key);
  }
}
