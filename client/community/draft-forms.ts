// Forms that keep what is typed into them. A form, or whatever else holds fields with a `name`, is marked with the place
// of its words (`data-draft`).
import { hasFormerCard } from '../login-card/session/news.ts';
import { listen } from '../platform/page-events.ts';
import { draftAt, draftedFrom, followOtherTab, keepDraft, type Texts, takeOverFromGuest } from './drafts.ts';

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** What stands in a form when the player has changed nothing. */
const published = new WeakMap<Element, Texts>();
/** What was last sent to each place. Without an answer nobody knows whether it has arrived. */
const lastMerged = new Map<string, Texts>();

/** Keeps what is typed in the panel from now on, and shows the next login card its own words instead. */
export function keepDraftsIn(panel: HTMLElement | undefined): void {
  const refillAll = (): void => {
    for (const form of panel?.querySelectorAll<HTMLElement>('[data-draft]') ?? []) refill(form);
  };
  if (!hasFormerCard()) takeOverFromGuest(); // the card may have come before this code
  panel?.addEventListener('input', ({ target }) => {
    const form = target instanceof Element && target.closest<HTMLElement>('[data-draft]');
    if (form) keepForm(form);
  });
  panel?.addEventListener('click', ({ target }) => {
    const form = target instanceof Element && target.closest('[data-discard]')?.closest('[data-draft]');
    if (form instanceof HTMLElement) discard(form);
  });
  listen('vesk-login-card-changed', ({ hadCard }) => {
    if (!hadCard) takeOverFromGuest();
    refillAll();
  });
  window.addEventListener('storage', (event) => {
    if (followOtherTab(event)) refillAll();
  });
}

/** Fills the form with what is published, and with what the player has made of it. Answers whether he has. */
export function showDraft(form: HTMLElement | undefined, place: string, before: Texts = {}): boolean {
  if (!form) return false;
  form.dataset.draft = place;
  published.set(form, before);
  return refill(form);
}

/**
 * All that is to stand where the form's words go: what is published there now, with what the player has changed. If
 * nothing is any more, what he has before him.
 * Undefined when another device has meanwhile changed the same words, and he does not want to replace them.
 */
export async function mergeForm(
  form: HTMLElement,
  readPublished: () => Promise<Texts>,
): Promise<Texts | undefined> {
  // Before anything else can be shown in the form.
  const [standing, changed] = [published.get(form), changesIn(form)];
  const { draft: place = '' } = form.dataset;
  const now = await readPublished();
  const known = [draftedFrom(place) ?? {}, lastMerged.get(place), changed];
  const isOvertaken = Object.keys(changed).some(
    (name) => name in now && !known.some((texts) => texts && isSame(texts[name], now[name])),
  );
  const question = '你动笔之后，已发布的文字在别处又改过。用你写的替换它吗？取消的话，你写的仍然留在这里。';
  if (isOvertaken && !confirm(question)) return undefined;
  const merged = { ...standing, ...now, ...changed };
  lastMerged.set(place, merged);
  return merged;
}

/** The server trims what it keeps. */
const isSame = (one = '', other = ''): boolean => one.trim() === other.trim();

export const textsOf = (form: HTMLElement): Texts =>
  Object.fromEntries(fieldsOf(form).map(({ name, value }) => [name, value]));

const fieldsOf = (form: HTMLElement): Field[] => [...form.querySelectorAll<Field>('[name]')];

const blankOf = (field: Field): string =>
  field instanceof HTMLSelectElement ? (field.options[0]?.value ?? '') : '';

function keepForm(form: HTMLElement): void {
  const { draft: place = '' } = form.dataset;
  keepDraft(place, changesIn(form), { ...published.get(form), ...draftedFrom(place) });
  offerDiscard(form);
  tellTooLong(form);
}

/** In place of `maxlength`, which cuts off what is pasted and says nothing. */
function tellTooLong(form: HTMLElement): void {
  for (const field of fieldsOf(form)) {
    const { longest } = field.dataset;
    const isTooLong = longest && field.value.length > Number(longest);
    field.setCustomValidity(isTooLong ? `最多 ${longest} 个字符，现在有 ${field.value.length} 个。` : '');
  }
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
  tellTooLong(form);
  return offerDiscard(form);
}

function discard(form: HTMLElement): void {
  const { draft: place = '' } = form.dataset;
  const changed = fieldsOf(form).filter(({ name }) => name in draftAt(place));
  const names = changed.map(({ labels }) => labels?.[0]?.firstChild?.textContent).join('、');
  if (!confirm(`放弃你对${names}的修改，换回原来的文字吗？`)) return;
  keepDraft(place, {});
  refill(form);
  // For those who count letters, or have complained of these words.
  for (const field of fieldsOf(form)) field.dispatchEvent(new Event('input', { bubbles: true }));
}

function offerDiscard(form: HTMLElement): boolean {
  const isChanged = draftedFrom(form.dataset.draft ?? '') !== undefined;
  form.querySelector('[data-discard]')?.toggleAttribute('hidden', !isChanged);
  return isChanged;
}
