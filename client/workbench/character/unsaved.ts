// What stands on the form and is saved nowhere. It outlives a reload, and only the player clears it away for something
// else.
import { stableHash } from '../../../game/authoring/character/stable-json.ts';
import { buildCustomDuelCard } from '../../../game/authoring/pool-card/build.ts';
import { readCharacterAsFields } from '../../../game/authoring/pool-card/editing.ts';
import { readWrittenForm } from '../../../game/authoring/pool-card/form.ts';
import { recordOf } from '../../../game/base/json.ts';
import { normalizeCharacterCard } from '../../../game/login-card/characters.ts';
import { state } from '../../../game/state/state.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { ask } from '../../page/question.ts';
import { listen } from '../../platform/page-events.ts';
import { beforePageGoes } from '../../platform/pause.ts';
import { sessionStore } from '../../platform/storage.ts';
import { readUnfinishedCard, resumeUnfinishedCard } from '../hand-card/form.ts';
import { readFields, writeFields } from './fields.ts';
import { renderDuelCustomList } from './list.ts';

const KEY = 'vesk-workbench-unsaved-v1';
const CARD_KEY = 'vesk-workbench-unsaved-card-v1';

/**
 * The form when it last held nothing that could not be had again: saved, opened or imported. An edit that a reload has
 * interrupted goes on from the character as he was then.
 */
let settled = { fields: '', savedAs: '', resumedFrom: '' };

export function noteFormSettled(savedAs = ''): void {
  settled = { fields: JSON.stringify(readFields()), savedAs, resumedFrom: '' };
}

const hasUnsavedWork = (): boolean => JSON.stringify(readFields()) !== settled.fields;

/** The id of the character that was saved from this very form; empty once it is touched, or filled from elsewhere. */
export const savedFromForm = (): string => (hasUnsavedWork() ? '' : settled.savedAs);

/** Before the form is filled with another character. */
export async function replaceForm(fill: () => void): Promise<void> {
  if (hasUnsavedWork() && !(await mayClearForm())) return;
  fill();
}

async function mayClearForm(): Promise<boolean> {
  const { name, customHandCards } = readFields();
  const cards = customHandCards.length > 0 ? `和 ${customHandCards.length} 张手札` : '';
  const answer = await ask({
    title: '表单里的内容还没有保存',
    text: `${name.trim() ? `「${name.trim()}」` : '正在写的角色'}${cards}还没有进角色池，换上别的角色后就找不回来了。`,
    answers: { clear: '不要了，换上', stay: '先留着' },
  });
  return answer === 'clear';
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
  listen('vesk-login-card-auth-changed', endOvertakenEdit); // a slow server tells only now of another device
}

/** Where another device has changed or deleted the character since, the words on the form are those of a new one. */
function resumeEdit(kept: unknown): void {
  const { editId, editedVersion } = recordOf(kept);
  if (typeof editId !== 'string' || typeof editedVersion !== 'string') return;
  state.customDuelEditId = editId;
  settled.resumedFrom = editedVersion;
  endOvertakenEdit();
}

function endOvertakenEdit(): void {
  const { resumedFrom } = settled;
  if (!resumedFrom || resumedFrom === versionOf(state.customDuelEditId)) return;
  settled.resumedFrom = '';
  state.customDuelEditId = '';
  renderDuelCustomList();
}

/** As this login card has him. Neither the date of sending him counts, nor the tags that any reading adds. */
function versionOf(id: string): string | undefined {
  const { ownerId, characters = [] } = loadedCard() ?? {};
  const stored = characters.find(({ characterId }) => characterId === id);
  return stored && stableHash([ownerId, normalizeCharacterCard(stored.card, id, 0)]);
}

function keep(): void {
  const { customDuelEditId: editId } = state;
  if (hasUnsavedWork())
    sessionStore.writeJson(KEY, { ...readFields(), editId, editedVersion: versionOf(editId) });
  else sessionStore.remove(KEY);
  const card = readUnfinishedCard();
  if (card) sessionStore.writeJson(CARD_KEY, card);
  else sessionStore.remove(CARD_KEY);
}
