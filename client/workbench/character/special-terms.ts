// The debug panel of special terms. A term acts on every fighter whose texts name it, so each change ends the battle.
import { readDuelSpecialTermForm } from '../../../game/authoring/pool-card/special-terms.ts';
import { keysOf, readKey, recordFor } from '../../../game/base/json.ts';
import { formatDuelSpecialTermLabel } from '../../../game/duel/fighters/evaluation/special-terms.ts';
import type { DuelSpecialTerm } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { dropBattle } from '../../duel/view/controls.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { markWrongField } from '../status-line.ts';

/**
 * Keeps the special terms in state.duelSpecialTerms and shows them as a list. Adding passes
 * through the form reader, while deleting one and clearing all share keepTerms; both ways end in
 * showChangedTerms, which redraws and drops the battle. The map below ties the form's fields to
 * their elements and serves to read them, to empty them and to find the wrong one.
 */
const CONTROLS = {
  name: 'duelSpecialTermName',
  rounds: 'duelSpecialTermRounds',
  definition: 'duelSpecialTermDefinition',
} as const;

export function bindSpecialTerms(): void {
  onClick(els.duelSpecialTermAddBtn, addDuelSpecialTerm);
  onClick(els.duelSpecialTermClearBtn, () => keepTerms([]));
  // One listener on the list serves all entries, so redrawing them needs no new binding.
  onClick(els.duelSpecialTermList, ({ target }) => {
    const button = target instanceof Element ? target.closest('[data-duel-special-delete]') : null;
    // A click beside the buttons leaves this without an id. The filter then keeps every term, and
    // keepTerms sees that nothing has changed.
    const deleted = button?.getAttribute('data-duel-special-delete');
    keepTerms(state.duelSpecialTerms.filter(({ id }) => id !== deleted));
  });
}

export function renderDuelSpecialTermList(): void {
  const terms = state.duelSpecialTerms;
  show(els.duelSpecialTermCount, html`${terms.length} 条；在角色特质/说明中写入词条名即可触发。`);
  show(
    els.duelSpecialTermList,
    terms.length > 0 ? html`${terms.map(renderTerm)}` : html`<li class="help">暂无特殊词条。</li>`,
  );
}

/**
 * To be called after state.duelSpecialTerms has changed, as the list is drawn from there.
 */
export function showChangedTerms(): void {
  renderDuelSpecialTermList();
  dropBattle();
}

function addDuelSpecialTerm(): void {
  const read = readDuelSpecialTermForm(recordFor(keysOf(CONTROLS), (field) => els[CONTROLS[field]]?.value));
  if (!read.ok) {
    window.alert(read.issue.message);
    // An issue whose path matches none of the three fields is marked at the name.
    markWrongField(els[CONTROLS[readKey(CONTROLS, read.issue.path) ?? 'name']], read.issue.message);
    return;
  }
  // The counter keeps ids apart even within one millisecond: with the counter at 0, two terms
  // added at once end in _1 and _2.
  const id = `duel_special_${Date.now().toString(36)}_${++state.duelSpecialTermSeq}`;
  state.duelSpecialTerms.push({ id, ...read.value });
  // Reached only after a successful read, so rejected input stays on the form to be corrected.
  for (const name of Object.values(CONTROLS)) {
    const control = els[name];
    if (control) control.value = '';
  }
  showChangedTerms();
}

function keepTerms(kept: DuelSpecialTerm[]): void {
  // Callers pass either an empty list or a filtered one, so equal length means that nothing was
  // removed. Clearing an already empty list thus leaves the battle running.
  if (kept.length === state.duelSpecialTerms.length) return;
  state.duelSpecialTerms = kept;
  showChangedTerms();
}

function renderTerm(term: DuelSpecialTerm): Markup {
  return html`<li>
    <p><b>${formatDuelSpecialTermLabel(term)}</b><small>${term.definition} · ${term.tags?.join('、') || '无'}</small></p>
    <button type="button" class="link danger" data-duel-special-delete="${term.id}">删除</button>
  </li>`;
}
