// The foot of the workbench, which is always in view: the save button, what the character costs, and the last answer.
import { buildCustomDuelCard } from '../../../game/authoring/pool-card/build.ts';
import { readWrittenForm } from '../../../game/authoring/pool-card/form.ts';
import { describeIdleParts } from '../../../game/authoring/pool-card/idle-parts.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { setText } from '../../page/writes.ts';
import { readFields } from './fields.ts';

export function updateCustomDuelAccessStatus(message = '', isError = false): void {
  writeStatus(els.duelCustomAccessStatus, message, isError);
}

/** Beside the save button, for as long as a card on the form would never be played. */
export function warnOfIdleParts(after = ''): void {
  const warning = describeIdleParts(readWrittenForm(readFields()));
  updateCustomDuelAccessStatus(after + warning, warning !== '');
}

export function syncCustomDuelEditMode(): void {
  setText(els.duelCustomAddBtn, state.customDuelEditId ? '保存角色' : '加入角色池');
}

/** Of the card that saving would build, so the figure is the one that decides. */
export function renderBudget(): void {
  const form = readWrittenForm(readFields());
  const { budget, budgetLimit } = buildCustomDuelCard(form, 'draft').canonicalValidation;
  const caption = budget.total > budgetLimit ? '超出总预算' : '总预算';
  show(els.duelCustomBudget, html`${caption}<br />${budget.total} / ${budgetLimit}`);
}
