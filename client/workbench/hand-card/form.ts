// The card's form as a whole: prepared, filled with a card of the list, or made blank for the next one.
import { BLANK_HAND_CARD_FIELDS, toHandCardForm } from '../../../game/authoring/hand-card/card-form.ts';
import { listHandCardTypes } from '../../../game/authoring/hand-card/card-types.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import type { AtomicEffect } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { unmarkFields } from '../status-line.ts';
import { setEffectChain } from './chain.ts';
import { options, writeHandCardControls } from './controls.ts';
import { populateCustomDuelAtomicEffectTools, resetEffectEditor } from './effect-editor.ts';
import { abandonEffectText } from './effect-text.ts';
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

/** An open edit follows its card through every change of the list; without the card, saving adds a new one. */
export function followEditedHandCard(): void {
  state.customDuelHandEditIndex = loadedCard ? state.pendingCustomDuelHandCards.indexOf(loadedCard) : -1;
  show(
    els.duelCustomHandAddBtn,
    html`${state.customDuelHandEditIndex < 0 ? '加入特殊手札' : '保存特殊手札'}`,
  );
}

let offeredTypes = '';
let loadedCard: JsonRecord | undefined;

function turnTo(card: JsonRecord | undefined, effects: AtomicEffect[]): void {
  loadedCard = card;
  followEditedHandCard();
  abandonEffectText();
  resetEffectEditor();
  unmarkFields(els.duelCustomHandEditor);
  setEffectChain(effects);
}
