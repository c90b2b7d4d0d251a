// The credit store: what the server offers, and the field in which a paid order is claimed.
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { recordsOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { askCreditsServer, shownCredits } from './account.ts';
import { claimOrder, formatFen } from './claims.ts';
import { showDonationDialog } from './donation.ts';
import { openOverlay } from './overlay.ts';

/**
 * Opens an overlay with the balance, the priced tiers and a field for the order number. The
 * overlay appears at once with a loading row, which gives way to the tiers when the server's reply
 * has been turned into plain records. One click listener on the overlay reads data attributes to
 * tell a tier button from the claim button, so tier buttons drawn later need no binding of their
 * own. Openings on the same page share one loaded list. Amounts stay in fen until they are drawn.
 */
interface Tier {
  paidAmountFen: number;
  credits: number;
  collectionItem: string;
}

/**
 * Holds the promise, not the list, so a second opening while the first request is still under way
 * joins it.
 */
let tiers: Promise<Tier[]> | undefined;

export function showCreditStore({ trigger }: { trigger?: Element | null | undefined } = {}): HTMLElement {
  const overlay = openOverlay(storeMarkup(), trigger);
  overlay.classList.add('is-credit-store');
  document.body.classList.add('ai-credits-store-open');
  // The order field is the first input in the markup; another one placed before it would be read
  // in its place.
  const order = overlay.querySelector('input');
  const line = overlay.querySelector<HTMLElement>('[role="status"]');
  overlay.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    // The attribute is a string, so a tier with 0 credits still passes as "0" and opens the dialog
    // with 0 selected.
    if (button?.dataset.credits)
      showDonationDialog({
        source: 'credit-store',
        selectedCredits: Number(button.dataset.credits),
        trigger: button,
      });
    if (button?.hasAttribute('data-claims') && order && line) void claimOrder(order.value.trim(), line);
  });
  // A rejected request arrives here as an empty list, so the loading row is replaced by the notice
  // and does not stay.
  void loadTiers().then((offered) => show(overlay.querySelector('.ai-credits-tiers'), tiersMarkup(offered)));
  return overlay;
}

/** Once a page; a load that failed is tried again at the next opening. */
function loadTiers(): Promise<Tier[]> {
  // A successful reply without tiers is kept like any other; a rejected request resets the
  // variable.
  tiers ??= askCreditsServer('/collection-tiers').then(
    (reply) =>
      recordsOf(reply.tiers).map((tier) => ({
        paidAmountFen: toNumber(tier.paidAmountFen),
        credits: toNumber(tier.credits),
        collectionItem: firstWords(tier.collectionItem, '请选择对应收款项目'),
      })),
    () => {
      tiers = undefined;
      return [];
    },
  );
  return tiers;
}

function storeMarkup(): Markup {
  return html`<header>
      <p>AI 积分</p>
      <h2 id="aiCreditsTitle">个人收款码购买积分</h2>
      <button type="button" aria-label="关闭" data-closes-credits>×</button>
    </header>
    <div class="ai-credits-balance night">当前余额 <b data-ai-credits-figure>${shownCredits()}</b></div>
    <ul class="ai-credits-tiers rows"><li>正在加载商品…</li></ul>
    <div class="form one">
      <p>付款完成后，请在微信支付账单详情复制32位订单号。</p>
      <label class="field">微信支付订单号<input inputmode="numeric" autocomplete="off" aria-label="微信支付32位订单号" placeholder="粘贴小票单中的32位订单号" data-first-focus></label>
      <p role="status"></p>
      <p class="help">请勿提交支付截图、付款昵称或备注；仅订单号可用于核验。提交后由管理员核对微信账单并手动入账。</p>
    </div>
    <footer>
      <button type="button" class="plate" data-claims>粘贴并验证</button>
      <button type="button" class="link" data-closes-credits>返回</button>
    </footer>`;
}

function tiersMarkup(offered: readonly Tier[]): Markup {
  if (offered.length === 0) return html`<li>积分档位暂未配置，请稍后再试。</li>`;
  return html`${offered.map(
    ({ paidAmountFen, credits, collectionItem }) => html`<li>
      <span><b>${formatFen(paidAmountFen)}</b> ${credits} AI 积分<small>${collectionItem}</small></span>
      <button type="button" class="plate" data-credits="${credits}">打开个人收款码</button>
    </li>`,
  )}`;
}
