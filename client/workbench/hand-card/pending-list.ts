// The cards that wait for their owner: they become the character's when it joins the pool.

import type { ValidationIssue } from '../../../game/authoring/character/types.ts';
import { validateCardV3 } from '../../../game/authoring/character/validation.ts';
import { readCustomDuelHandForm } from '../../../game/authoring/hand-card/card-form.ts';
import { toCanonicalHandCard } from '../../../game/authoring/pool-card/hand-forms.ts';
import { firstText } from '../../../game/authoring/pool-card/written.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { announce } from '../../platform/page-events.ts';
import { markWrongField, unmarkFields } from '../status-line.ts';
import { findHandCardControl, readHandCardControls } from './controls.ts';
import { settleWords } from './effect-text.ts';
import { clearCustomDuelHandForm, followEditedHandCard } from './form.ts';
import { bringIntoSight, updateCustomDuelHandStatus } from './status.ts';

/**
 * Saves the form as a new card, or in place of the one being edited. Nothing is stored until the
 * words are settled and the form has passed its reading; on either refusal the form keeps what was
 * written.
 */
export function addCustomDuelHandCard(): void {
  const form = JSON.stringify(readHandCardControls());
  const cards = state.pendingCustomDuelHandCards;
  // The form still equals the blank one left by the last save, and that very card object is still
  // listed: the earlier answer is repeated instead of refusing an empty form. Once the card has
  // been removed, the same tap goes through the normal checks.
  if (form === lastAdded.blankForm && cards.includes(lastAdded.card)) {
    // A second tap in haste.
    updateCustomDuelHandStatus(...lastAdded.answer);
    return;
  }
  // While no card is being edited the index is -1, which finds nothing, and the card is added as
  // new.
  const edited = cards[state.customDuelHandEditIndex];
  // This may rebuild the effect chain from changed words, so the controls are read again below;
  // the string taken above could hold the old effects.
  const words = settleWords();
  if (!words) {
    updateCustomDuelHandStatus('还没有保存：新的效果描述等着识别。', true);
    return;
  }
  // An edited card keeps its id. The counter moves on just for a card that has none.
  const id = firstText(edited?.id) || nextDraftId();
  const read = readCustomDuelHandForm(readHandCardControls(), id, edited);
  if (!read.ok) {
    showRefusal(read.issue);
    return;
  }
  // The edited card is found by identity and replaced at its place, so the order of the list
  // stays.
  state.pendingCustomDuelHandCards = edited
    ? cards.map((card) => (card === edited ? read.value : card))
    : [...cards, read.value];
  // Clearing first ends the edit, so the redraw finds no open card and the button offers adding
  // again.
  clearCustomDuelHandForm();
  renderPendingCustomDuelHandList();
  const answer = `${edited ? '已保存' : '已加入'}特殊手札：${read.value.name}${words.remark}`;
  // The blank form is read after the clearing, because that is what a second tap will find.
  lastAdded = {
    card: read.value,
    blankForm: JSON.stringify(readHandCardControls()),
    answer: [answer, words.isWarning],
  };
  updateCustomDuelHandStatus(...lastAdded.answer);
  bringIntoSight(els.duelCustomHandStatus);
}

/** What was said, and the form as it was left for the next card. */
let lastAdded: { card: JsonRecord; blankForm: string; answer: [message: string, isError: boolean] } = {
  card: {},
  blankForm: '',
  answer: ['', false],
};

/**
 * The form is not cleared. The redraw looks up the open card anew: with card 2 open, removing card
 * 0 makes it card 1; removing the open card itself gives -1, and saving then adds it as new.
 */
export function removePendingCustomDuelHandCard(index: number): void {
  state.pendingCustomDuelHandCards = state.pendingCustomDuelHandCards.filter(
    (_card, place) => place !== index,
  );
  renderPendingCustomDuelHandList();
  updateCustomDuelHandStatus('已移除特殊手札。');
}

export function clearPendingCustomDuelHandCards(): void {
  state.pendingCustomDuelHandCards = [];
  clearCustomDuelHandForm();
  renderPendingCustomDuelHandList();
  updateCustomDuelHandStatus('已清空待接入特殊手札。');
}

/**
 * The edit index is brought up to date before the event goes out, so listeners find list and index
 * in step.
 */
export function renderPendingCustomDuelHandList(): void {
  const cards = state.pendingCustomDuelHandCards;
  followEditedHandCard();
  show(
    els.duelCustomHandList,
    cards.length > 0 ? html`${cards.map(row)}` : html`<li class="help">暂无待接入特殊手札。</li>`,
  );
  announce('vesk-workbench-hand-changed', undefined);
}

/**
 * The counter is raised before use, so two ids made in the same millisecond still differ: after 3,
 * the next ends in _4.
 */
function nextDraftId(): string {
  state.customDuelHandSeq += 1;
  return `custom_hand_draft_${Date.now().toString(36)}_${state.customDuelHandSeq}`;
}

/**
 * Older marks go before the new one is set. The alert comes last because it halts the script until
 * it is dismissed.
 */
function showRefusal({ path, message }: ValidationIssue): void {
  updateCustomDuelHandStatus(message, true);
  bringIntoSight(els.duelCustomHandStatus);
  unmarkFields(els.duelCustomHandEditor);
  markWrongField(findHandCardControl(path), message);
  window.alert(message);
}

/** The figures are those by which the card is budgeted, wherever it came from. */
function row(played: JsonRecord): Markup {
  // Name, cost and power come from the validated copy, while type and summary prefer what the
  // played card says.
  const { value: card, budget, budgetLimit } = validateCardV3(toCanonicalHandCard(played));
  const { name, cost, power, effects } = card;
  return html`<li>
    <p>
      <b>${name}</b>
      <small>${firstText(played.cardType, played.type, card.cardType)} · CE（咒力） ${cost.ce.value} · 伤害 ${power.attack} · 防御 ${power.defense}</small>
      <small>${firstText(played.effectSummary)}</small>
      ${effects.length > 0 && html`<small>原子效果 ${effects.length} 项 · 预算 ${budget}/${budgetLimit}</small>`}
    </p>
    <span>
      <button type="button" class="link" data-row-action="edit" data-of="${card.id}">编辑</button>
      <button type="button" class="link" data-row-action="remove" data-of="${card.id}">移除</button>
    </span>
  </li>`;
}

/**
 * Merges the event into the shared interface, so that announcing it is type-checked; it carries no
 * data.
 */
declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-workbench-hand-changed': undefined;
  }
}
