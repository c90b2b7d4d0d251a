// What the card on the form would cost, at the end of its effect chain. It follows every key that is pressed.
import { MAX_CARD_EFFECTS } from '../../../game/authoring/character/card.ts';
import { checkHandCardForm } from '../../../game/authoring/hand-card/card-form.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { readHandCardControls } from './controls.ts';

/**
 * Reads the form as it stands, has it checked by the authoring rules, and shows either the reason
 * for a refusal or the card's budget against its limit, with hints when the limit is passed or the
 * effect list is full.
 */
export function renderHandCardBudget(): void {
  show(els.duelCustomHandBudget, budgetLine());
}

function budgetLine(): Markup {
  const form = readHandCardControls();
  const checked = checkHandCardForm(form);
  if (!checked.ok)
    return html`<p class="card-budget"><span>预算暂时无法计算：${checked.issue.message}</span></p>`;

  const { budget, budgetLimit, value } = checked.value;
  const isExceeded = budget > budgetLimit;
  // The smaller figure is divided by the larger, so the bar stays within its track: 60 of 80 fills
  // 75%, while 100 against 80 also gives 80%, told apart by the class.
  const share = isExceeded ? budgetLimit / budget : budget / budgetLimit;
  return html`<p class="card-budget ${isExceeded && 'exceeded'}">
    <span>原子效果 ${value.effects.length} 项 · 预算</span><b>${budget}/${budgetLimit}</b>
    <i style="--v: ${Math.round(share * 100)}%"></i>
    ${isExceeded && html`<small>超出预算：请提高风险或消耗，或调低伤害与防御。</small>`}
    ${value.effects.length === MAX_CARD_EFFECTS && html`<small>一张手札最多保存 ${MAX_CARD_EFFECTS} 项效果，再多的不会生效。</small>`}
  </p>`;
}
