// The balance and the choice of model, wherever the page has a place for them.
import { CREDIT_MODELS } from '../../../game/ai/credits.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { html, show } from '../../page/markup.ts';
import { getAiCreditModelChoice, storeAiCreditModelChoice } from '../service/model-choice.ts';
import { creditsIdentity, shownCredits } from './account.ts';
import { showEarnMethods } from './earn-methods.ts';
import { syncGuestLabels } from './guest-labels.ts';
import { showCreditStore } from './store.ts';

/** A widget is made once and then only updated, so its controls keep the focus. */
export function renderAiCredits(): void {
  for (const mount of document.querySelectorAll('[data-ai-credits-mount]')) {
    const widget = mount.querySelector('aside') ?? mount.appendChild(createWidget());
    // Without an identity the widget is hidden and not removed, so its listeners are still in
    // place when one appears.
    widget.hidden = !creditsIdentity();
    // Reads the stored choice back into the selects, which keeps widgets in several mounts on the
    // same model.
    for (const select of widget.querySelectorAll('select')) select.value = getAiCreditModelChoice();
  }
  // Has to follow the loop above, because a new widget's figure is empty in its markup and gets
  // its number here. It also reaches figures outside the widgets, such as the balance in an open
  // credit store.
  for (const figure of document.querySelectorAll('[data-ai-credits-figure]'))
    figure.textContent = shownCredits();
  syncGuestLabels();
}

function createWidget(): HTMLElement {
  const widget = document.createElement('aside');
  widget.className = 'ai-credits-widget';
  widget.setAttribute('aria-label', 'AI 生成积分');
  show(
    widget,
    html`<p class="night">AI 积分 <b data-ai-credits-figure></b></p>
      <label class="field">模型<select aria-label="AI 生成模型">
        <option value="flash">Flash模型 ${CREDIT_MODELS.flash.price}分/次</option>
        <option value="pro">Pro模型 ${CREDIT_MODELS.pro.price}分/次</option>
      </select></label>
      <div><button type="button" class="link">获取方式</button><button type="button" class="link">购买积分</button></div>`,
  );
  // Taken by position: the order of the two buttons in the markup decides which one opens what.
  const [earn, buy] = widget.querySelectorAll('button');
  onClick(earn, () => showEarnMethods(earn));
  onClick(buy, () => showCreditStore({ trigger: buy }));
  onChange(widget.querySelector('select') ?? undefined, ({ value }) => {
    // Stored before the redraw, which sets each select from the stored choice and would otherwise
    // bring the old one back.
    storeAiCreditModelChoice(value);
    renderAiCredits();
  });
  return widget;
}
