// What stands on the form and is saved nowhere. It outlives a reload, and only the player clears it away for something
// else.
import { buildCustomDuelCard } from '../../../game/authoring/pool-card/build.ts';
import { readCharacterAsFields } from '../../../game/authoring/pool-card/editing.ts';
import { readWrittenForm } from '../../../game/authoring/pool-card/form.ts';
import { recordOf } from '../../../game/base/json.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { catchUp, versionOf } from '../../../game/login-card/versions.ts';
import { state } from '../../../game/state/state.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { beforePageGoes } from '../../platform/pause.ts';
import { sessionStore } from '../../platform/storage.ts';
import { readUnfinishedCard, resumeUnfinishedCard } from '../hand-card/form.ts';
import { mayReplace } from '../replacing.ts';
import { readFields, writeFields } from './fields.ts';

const KEY = 'vesk-workbench-unsaved-v1';
const CARD_KEY = 'vesk-workbench-unsaved-card-v1';

/** The form when it last held nothing that could not be had again: saved, opened or imported. */
let settled = { fields: '', savedAs: '' };
/** The login card's version of the character from which his edit began. */
let begunFrom = '';
/** The card may be read again meanwhile. Only this reading of it knows what the page has saved upon that version. */
let begunOn = loadedCard();

export function noteFormSettled(savedAs = ''): void {
  settled = { fields: JSON.stringify(readFields()), savedAs };
  begunOn = loadedCard();
  begunFrom = versionOf(begunOn, state.customDuelEditId);
}

export const editBegunFrom = (): string =>
  begunOn ? catchUp(begunOn, state.customDuelEditId, begunFrom) : begunFrom;

const hasUnsavedWork = (): boolean => JSON.stringify(readFields()) !== settled.fields;

/** The id of the character that was saved from this very form; empty once it is touched, or filled from elsewhere. */
export const savedFromForm = (): string => (hasUnsavedWork() ? '' : settled.savedAs);

/** Before the form is filled with another character. */
export async function replaceForm(fill: () => void): Promise<void> {
  if (hasUnsavedWork() && !(await mayReplace(describeUnsaved()))) return;
  fill();
}

/** Saving leaves the form as it was, so whoever goes on with it under the same name means the character that he saved. */
function describeUnsaved(): string {
  const { name: written, customHandCards } = readFields();
  const name = written.trim();
  const { customDuelEditId: editId, customDuelCards: pool } = state;
  const known = pool.find(({ characterId }) => characterId === (editId || settled.savedAs))?.displayName;
  if (known && (editId || known === name)) return `对「${known}」的修改还没有保存`;
  const cards = customHandCards.length > 0 ? `和 ${customHandCards.length} 张手札` : '';
  return `${name ? `「${name}」` : '正在写的角色'}${cards}还没有进角色池`;
}

/** Once the form's lists are filled: what a closed page left on it comes back, and the next one will be kept. */
export function keepUnsavedForm(): void {
  noteFormSettled();
  const kept = sessionStore.readJson(KEY);
  if (kept) writeFields(readCharacterAsFields(buildCustomDuelCard(readWrittenForm(kept), 'draft')));
  resumeEdit(kept);
  const card = sessionStore.readJson(CARD_KEY);
  if (card) resumeUnfinishedCard(card);
  beforePageGoes(keep);
}

/**
 * For as long as he is on the same login card. Otherwise the words on the form are those of a new character. An earlier
 * build has noted neither that card nor the beginning.
 */
function resumeEdit(kept: unknown): void {
  const card = loadedCard();
  const { editId, editedOn = card?.ownerId, editBegunFrom, savedAs } = recordOf(kept);
  settled.savedAs = firstText(savedAs);
  const id = firstText(editId);
  const present = versionOf(card, id);
  if (!present || editedOn !== card?.ownerId) return;
  state.customDuelEditId = id;
  begunFrom = firstText(editBegunFrom, present);
}

function keep(): void {
  const { savedAs } = settled;
  if (hasUnsavedWork()) sessionStore.writeJson(KEY, { ...readFields(), ...describeEdit(), savedAs });
  else sessionStore.remove(KEY);
  const card = readUnfinishedCard();
  if (card) sessionStore.writeJson(CARD_KEY, card);
  else sessionStore.remove(CARD_KEY);
}

function describeEdit() {
  const card = loadedCard();
  const { customDuelEditId: editId } = state;
  return card && editId ? { editId, editedOn: card.ownerId, editBegunFrom: editBegunFrom() } : {};
}
