// The editor of one hand card: where its controls meet their handlers.
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { renderHandCardBudget } from './budget.ts';
import { copyEffect, moveEffect, removeEffect } from './chain.ts';
import {
  addCustomDuelAtomicEffect,
  editCustomDuelAtomicEffect,
  followTypedName,
  renderCustomDuelAtomicEffectFields,
  tellIdleOptions,
} from './effect-editor.ts';
import { adoptRewrite, fillCustomDuelEffectSyntaxExample } from './effect-examples.ts';
import { importCustomDuelEffectDsl, normalizeCustomDuelEffectText } from './effect-text.ts';
import { editPendingCustomDuelHandCard, replaceHandCard } from './form.ts';
import {
  addCustomDuelHandCard,
  clearPendingCustomDuelHandCards,
  removePendingCustomDuelHandCard,
} from './pending-list.ts';

export { populateDuelCustomHandTypeSelect } from './form.ts';

/**
 * The effect list gets two click handlers, one for offered rewrites and one for row actions. Each
 * looks for its own data attribute at or above the pressed element and ignores a press that finds
 * none.
 */
export function bindHandCardEditor(): void {
  onChange(els.duelCustomEffectTool, () => renderCustomDuelAtomicEffectFields());
  els.duelCustomEffectFields?.addEventListener('input', followTypedName);
  els.duelCustomEffectFields?.addEventListener('input', tellIdleOptions);
  onChange(els.duelCustomEffectTarget, tellIdleOptions);
  onClick(els.duelCustomEffectAddBtn, addCustomDuelAtomicEffect);
  onClick(els.duelCustomEffectNormalizeBtn, normalizeCustomDuelEffectText);
  onClick(els.duelCustomEffectDslImportBtn, importCustomDuelEffectDsl);
  for (const button of [...els.customEffectSyntaxExampleButtons, ...els.customEffectGuideSentences])
    onClick(button, () => fillCustomDuelEffectSyntaxExample(button));
  // Bound to the list, not to its buttons, so it survives each redraw of the entries. The target
  // may be an element inside the button, hence the search upwards.
  onClick(els.duelCustomEffectList, ({ target }) => {
    const button = target instanceof Element ? target.closest<HTMLElement>('[data-rewrite]') : null;
    if (button) adoptRewrite(button.dataset);
  });
  onRowAction(els.duelCustomEffectList, {
    up: (index) => moveEffect(index, -1),
    down: (index) => moveEffect(index, 1),
    copy: copyEffect,
    edit: editCustomDuelAtomicEffect,
    remove: removeEffect,
  });

  els.duelCustomHandEditor?.addEventListener('input', renderHandCardBudget);
  onClick(els.duelCustomHandAddBtn, addCustomDuelHandCard);
  onClick(els.duelCustomHandClearBtn, clearPendingCustomDuelHandCards);
  onRowAction(els.duelCustomHandList, {
    // The form is filled at once when nothing on it is unsaved; otherwise the player is asked
    // first, and a refusal leaves the form as it is.
    edit: (index) => void replaceHandCard(() => editPendingCustomDuelHandCard(index)),
    remove: removePendingCustomDuelHandCard,
  });
}

/** The list is drawn anew under the pressed button; the keyboard goes on at its successor, or else at the list. */
function onRowAction(list: HTMLElement | undefined, actions: Record<string, (index: number) => void>): void {
  onClick(list, ({ target }) => {
    const button = target instanceof Element ? target.closest<HTMLElement>('[data-row-action]') : null;
    const row = button?.closest('li');
    if (!list || !button || !row) return;
    // The row's place among the list's children is the index handed on, so the third row gives 2;
    // rows must therefore stand in the order of the array behind them. The index is taken before
    // the action runs, since that may redraw the list. An unknown action name does nothing.
    actions[button.dataset.rowAction ?? '']?.([...list.children].indexOf(row));
    // Focus falls back to the body when the focused button is taken out of the page. If the action
    // has put it elsewhere, as editing does with the name field, it stays there.
    if (document.activeElement !== document.body) return;
    // Action and owner must both match. After a removal no button has that owner any more, so the
    // list itself takes the focus.
    const successor = [...list.querySelectorAll<HTMLElement>('[data-row-action]')].find(
      ({ dataset }) => dataset.rowAction === button.dataset.rowAction && dataset.of === button.dataset.of,
    );
    (successor ?? list).focus({ preventScroll: true });
  });
}
