// The foot of the workbench, which is always in view: the save button, what the character costs, and the last answer.
import { buildCustomDuelCard } from '../../../game/authoring/pool-card/build.ts';
import { readCustomDuelForm } from '../../../game/authoring/pool-card/form.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { readFields } from './fields.ts';

export function updateCustomDuelAccessStatus(message = '', isError = false): void {
  writeStatus(els.duelCustomAccessStatus, message, isError);
}

export function syncCustomDuelEditMode(): void {
  if (els.duelCustomAddBtn)
    els.duelCustomAddBtn.textContent = state.customDuelEditId ? '保存角色' : '加入角色池';
}

/** Of the card that saving would build, so the figure is the one that decides. */
export function renderBudget(): void {
  const form = readCustomDuelForm({ ...readFields(), name: '新角色' });
  if (!form.ok) return;
  const { budget, budgetLimit } = buildCustomDuelCard(form.value, 'draft').canonicalValidation;
  const caption = budget.total > budgetLimit ? '超出总预算' : '总预算';
  show(els.duelCustomBudget, html`${caption}<br />${budget.total} / ${budgetLimit}`);
}
