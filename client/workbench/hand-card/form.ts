// The card's form as a whole: prepared, filled with a card of the list, or made blank for the next one.
import { normalizeEffects } from '../../../game/authoring/character/card.ts';
import {
  BLANK_HAND_CARD_FIELDS,
  type HandCardFields,
  toHandCardForm,
} from '../../../game/authoring/hand-card/card-form.ts';
import { listHandCardTypes } from '../../../game/authoring/hand-card/card-types.ts';
import { isSameChain } from '../../../game/authoring/hand-card/effect-text.ts';
import { firstLine } from '../../../game/authoring/pool-card/written.ts';
import { isSameJson, type JsonRecord, keysOf, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { authoredText } from '../../../game/duel/authored.ts';
import type { AtomicEffect } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { mayReplace } from '../replacing.ts';
import { unmarkFields } from '../status-line.ts';
import { setEffectChain } from './chain.ts';
import { options, readHandCardControls, writeHandCardControls } from './controls.ts';
import { populateCustomDuelAtomicEffectTools, resetEffectEditor } from './effect-editor.ts';
import { abandonEffectText, lastReadText } from './effect-text.ts';
import { updateCustomDuelHandStatus } from './status.ts';

export function populateDuelCustomHandTypeSelect(): void {
  const choices = options(listHandCardTypes());
  if (!els.duelCustomHandType || choices.text === offeredTypes) return;
  offeredTypes = choices.text;
  show(els.duelCustomHandType, choices);
  populateCustomDuelAtomicEffectTools();
}

export function clearCustomDuelHandForm(): void {
  writeHandCardControls(BLANK_HAND_CARD_FIELDS);
  turnTo(undefined, []);
}

export function editPendingCustomDuelHandCard(index: number): void {
  const card = state.pendingCustomDuelHandCards[index];
  if (!card) return;
  const { fields, effects } = toHandCardForm(card);
  writeHandCardControls(fields);
  turnTo(card, effects);
  updateCustomDuelHandStatus(`正在编辑特殊手札：${fields.name}`);
  els.duelCustomHandName?.focus();
}

/** Before the form is filled with a card of the list. */
export async function replaceHandCard(fill: () => void): Promise<void> {
  if (hasUnsavedHandCard() && !(await mayReplace(describeUnsaved()))) return;
  fill();
}

function describeUnsaved(): string {
  if (loadedCard) return `对手札“${nameLoadedCard()}”的修改还没有保存`;
  const name = els.duelCustomHandName?.value.trim();
  return `${name ? `手札“${name}”` : '正在写的手札'}还没有加入`;
}

/** What of the card on the form a character does not have who was just saved. */
export function tellLeftBehind(characterId: string): string {
  if (loadedCard && ownerId === characterId)
    return hasUnsavedHandCard() ? `手札“${nameLoadedCard()}”没保存的修改不在其中。` : '';
  const name = els.duelCustomHandName?.value.trim();
  return name ? `正在编辑的手札“${name}”不在其中。` : '';
}

const nameLoadedCard = (): string => firstLine(loadedCard?.name, loadedCard?.label);

/** Whoever has only looked at a card of the list has written nothing. */
function hasUnsavedHandCard(): boolean {
  const { fields, effects } = readHandCardControls();
  const before = recordOf(opened);
  const isAsOpened =
    isSameJson(fields, before.fields) && isSameChain(effects, normalizeEffects(before.effects));
  return !isAsOpened && readUnfinishedCard() !== undefined;
}

/** What stands on the form and may not be among the cards. */
export function readUnfinishedCard(): JsonRecord | undefined {
  const form = readHandCardControls();
  const isBlank = keysOf(BLANK_HAND_CARD_FIELDS).every(
    (field) => form.fields[field] === BLANK_HAND_CARD_FIELDS[field],
  );
  if (isBlank && form.effects.length === 0) return undefined;
  const place = state.customDuelHandEditIndex;
  const { id } = state.pendingCustomDuelHandCards[place] ?? {};
  return { ...form, place, id, readText: lastReadText(), opened };
}

/** After a reload. The cards must be back already, since it may be one of them. */
export function resumeUnfinishedCard(kept: unknown): void {
  const { fields, effects, place, id = '', readText, opened: before } = recordOf(kept);
  const { effectText, ...others } = readTexts(fields);
  const cards = state.pendingCustomDuelHandCards;
  // Not every card of the list comes back, and the others move up.
  const card = id ? cards.find((each) => each.id === id) : cards[toNumber(place, -1)];
  writeHandCardControls({ ...others, effectText: authoredText(readText) });
  turnTo(card, normalizeEffects(effects));
  writeHandCardControls({ effectText: effectText ?? '' });
  // An earlier build has not noted it.
  opened = before ?? (card && toHandCardForm(card));
}

/** A damaged field stays as the form has it. */
function readTexts(fields: unknown): Partial<HandCardFields> {
  const texts = Object.entries(recordOf(fields)).filter(([, text]) => typeof text === 'string');
  return Object.fromEntries(texts);
}

/** An open edit follows its card through every change of the list; without the card, saving adds a new one. */
export function followEditedHandCard(): void {
  state.customDuelHandEditIndex = loadedCard ? state.pendingCustomDuelHandCards.indexOf(loadedCard) : -1;
  show(
    els.duelCustomHandAddBtn,
    html`${state.customDuelHandEditIndex < 0 ? '加入特殊手札' : '保存特殊手札'}`,
  );
}

/** A character is saved while one of its cards is open, or one that was taken out of it. */
export function giveEditedHandCardTo(characterId: string): void {
  if (state.customDuelHandEditIndex >= 0) ownerId = characterId;
  else if (ownerId === characterId) ownerId = '';
}

/** A character is opened again, and an edit of its card goes on. Other characters may have cards of the same id. */
export function reopenEditedHandCard(characterId: string): void {
  const edited = loadedCard;
  if (!edited?.id || characterId !== ownerId) return;
  loadedCard = state.pendingCustomDuelHandCards.find(({ id }) => id === edited.id) ?? edited;
  followEditedHandCard();
}

let offeredTypes = '';
let loadedCard: JsonRecord | undefined;
/** Of the character whose card it is; empty while that is saved nowhere. */
let ownerId = '';
/** The form when it last held nothing but that card, or was blank. */
let opened: unknown;

function turnTo(card: JsonRecord | undefined, effects: AtomicEffect[]): void {
  loadedCard = card;
  ownerId = state.customDuelEditId;
  followEditedHandCard();
  abandonEffectText();
  resetEffectEditor();
  unmarkFields(els.duelCustomHandEditor);
  setEffectChain(effects);
  opened = readHandCardControls();
}
