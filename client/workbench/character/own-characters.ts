// What a player does with his own characters: saves, edits, fields and removes them. Whatever changes who can
// fight ends the running battle.
import {
  admitCustomDuelCard,
  buildCustomDuelCard as buildCard,
  createCustomDuelCharacterId,
} from '../../../game/authoring/pool-card/build.ts';
import { readCharacterAsFields } from '../../../game/authoring/pool-card/editing.ts';
import { describeIdleParts } from '../../../game/authoring/pool-card/idle-parts.ts';
import type { CustomDuelCard, CustomDuelForm } from '../../../game/authoring/pool-card/types.ts';
import type { DuelCharacterCard, DuelSide } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { notifyDuelCharacterPoolChanged } from '../../duel/runtime/pool.ts';
import { dropBattle } from '../../duel/view/controls.ts';
import { renderDuelMode } from '../../duel/view/schedule.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { els } from '../../page/elements.ts';
import { giveEditedHandCardTo, reopenEditedHandCard, tellLeftBehind } from '../hand-card/form.ts';
import { updateCustomDuelAccessStatus, warnOfIdleParts } from './edge.ts';
import { isOnLoginCard, store } from './exports.ts';
import { clearPendingParts, readCustomDuelForm, unfoldFilledFields, writeFields } from './fields.ts';
import { renderDuelCustomList } from './list.ts';
import { editBegunFrom, noteFormSettled, savedFromForm } from './unsaved.ts';

/** Without an id it is a new character. */
export function buildCustomDuelCard(form: CustomDuelForm, existingId = ''): CustomDuelCard {
  return buildCard(form, existingId || createCustomDuelCharacterId(Date.now(), ++state.customDuelSeq));
}

export function addCustomDuelCharacter(): void {
  const form = readCustomDuelForm();
  if (!form) return;
  const warning = describeIdleParts(form);
  const saved = findJustSaved();
  if (saved) {
    const what = `${form.name} ${saved.customHandCards?.length ? '和手札' : ''}`;
    const told = `${what}已在角色池里。要修改，请在“我的角色”里点“编辑”。`;
    updateCustomDuelAccessStatus(told + warning + tellLeftBehind(saved.characterId), warning !== '');
    return;
  }
  const admitted = admitCustomDuelCard(buildCustomDuelCard(form, state.customDuelEditId));
  if (admitted.ok) save(admitted.value, warning);
  else updateCustomDuelAccessStatus(admitted.issue.message, true);
}

export function editCustomDuelCharacter(characterId: string): void {
  const card = findOwn(characterId);
  if (!card) return;
  state.customDuelEditId = characterId;
  writeFields(readCharacterAsFields(card));
  reopenEditedHandCard(characterId);
  noteFormSettled();
  renderDuelCustomList();
  els.duelCustomName?.focus();
}

/** The next login card may hold a character of the same id. What stands on the form is a new one's from then on. */
export function endEditOfFormerCard(): void {
  const owner = findOwn(state.customDuelEditId)?.__loginCardOwnerId;
  if (!owner || owner === loadedCard()?.ownerId) return;
  state.customDuelEditId = '';
  renderDuelCustomList();
}

export function useCustomDuelCharacter(characterId: string, side: DuelSide): void {
  const card = findOwn(characterId);
  if (!card) return;
  dropBattle();
  updateCustomDuelAccessStatus(`${card.displayName} ${seat(card, side)}`);
}

export function removeCustomDuelCharacter(characterId: string): void {
  const removed = findOwn(characterId);
  if (!removed) return;
  state.customDuelCards = state.customDuelCards.filter((card) => card !== removed);
  if (state.customDuelEditId === characterId) endEdit();
  showSmallerPool([removed]);
}

export function clearCustomDuelCharacters(): void {
  const removed = state.customDuelCards;
  if (removed.length === 0) return;
  state.customDuelCards = [];
  endEdit();
  showSmallerPool(removed);
}

/**
 * Saving takes the cards off the form and leaves the rest: what is done with the untouched form, if only by the second
 * click of two, is meant for the character that was saved.
 */
export function findJustSaved(): DuelCharacterCard | undefined {
  return findOwn(savedFromForm());
}

/** An edited character keeps its place and its side. Of new ones the first is the player's, and the next meets it. */
function save(card: CustomDuelCard, warning: string): void {
  const own = state.customDuelCards;
  const place = own.findIndex(({ characterId }) => characterId === card.characterId);
  own[place < 0 ? own.length : place] = card;
  giveEditedHandCardTo(card.characterId);
  const begunFrom = editBegunFrom();
  endEdit();
  state.pendingCustomCharacterV3Draft = null;
  noteFormSettled(card.characterId);
  unfoldFilledFields();
  renderDuelCustomList();
  dropBattle();
  const isStored = isOnLoginCard(card.characterId);
  const saved =
    place < 0
      ? `${card.displayName} 已加入角色池，${seat(card, own.length === 1 ? 'left' : 'right')}`
      : `已保存角色：${card.displayName}。${isStored ? '' : '只在角色池里，还没有存入登陆卡。'}`;
  const leftBehind = tellLeftBehind(card.characterId);
  updateCustomDuelAccessStatus(saved + warning + leftBehind, warning !== '');
  notifyDuelCharacterPoolChanged();
  els.duelCustomRoster?.scrollIntoView({ block: 'end' });
  if (isStored) void store(card.characterId, warning + leftBehind, begunFrom);
}

/** Answers in words where the character stands. Nobody meets himself: from the other side he changes places. */
function seat({ characterId }: DuelCharacterCard, side: DuelSide): string {
  const { duelLeftSelect: left, duelRightSelect: right } = els;
  if (!left || !right) return '';
  const [chosen, other] = side === 'left' ? [left, right] : [right, left];
  if (other.value === characterId) other.value = chosen.value;
  chosen.value = characterId;
  renderDuelMode();
  seated = { characterId, told: tellSeat(characterId) };
  return seated.told;
}

/** Whom the foot of the workbench calls the player's own fighter, or his opponent. */
let seated = { characterId: '', told: '' };

function tellSeat(characterId: string): string {
  if (els.duelLeftSelect?.value === characterId) return '现在是单人对战的我方。';
  return els.duelRightSelect?.value === characterId ? '现在是单人对战的对方。' : '';
}

/** The set-up of the duel has changed, and with it what was said here. */
export function retellSeat(): void {
  const card = findOwn(seated.characterId);
  const isShown = els.duelCustomAccessStatus?.textContent?.includes(seated.told);
  const told = tellSeat(seated.characterId);
  if (!card || !isShown || told === seated.told) return;
  seated.told = told;
  updateCustomDuelAccessStatus(told && `${card.displayName} ${told}`);
}

function endEdit(): void {
  state.customDuelEditId = '';
  clearPendingParts();
}

function showSmallerPool(removed: readonly DuelCharacterCard[]): void {
  warnOfIdleParts(tellStillStored(removed));
  renderDuelCustomList();
  dropBattle();
  notifyDuelCharacterPoolChanged();
}

/** The login card brings them back with its next news. */
function tellStillStored(removed: readonly DuelCharacterCard[]): string {
  const [first, ...others] = removed.filter(({ characterId }) => isOnLoginCard(characterId));
  if (!first) return '';
  const who = others.length > 0 ? `${others.length + 1} 个角色` : `${first.displayName} `;
  return `${who}只移出了角色池，还在登陆卡里。要彻底删除，请到“对战设置 > 管理卡面角色”。`;
}

function findOwn(id: string): DuelCharacterCard | undefined {
  return state.customDuelCards.find(({ characterId }) => characterId === id);
}
