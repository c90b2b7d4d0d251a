// The payment code serves the store and the sponsors alike. Its texts say that a gift buys no credits.

import type { SupportContext } from '../../login-card/gate/support-prompt.ts';
import { loginCard } from '../../login-card/port.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listen } from '../../platform/page-events.ts';

export function showDonationDialog(
  options: { source?: string; trigger?: Element | null; selectedCredits?: number } = {},
): boolean {
  const { source, trigger = null, selectedCredits = 0 } = options;
  return loginCard().openSupportPayment?.({ source: source || 'manual', trigger, selectedCredits }) ?? false;
}

export function followSupportPayment(): void {
  describePayment({});
  listen('vesk-support-payment-opened', describePayment);
  listen('vesk-support-payment-closed', () => describePayment({}));
}

/** The prompt lets only the store's four amounts through; the stack of layers makes the store inert under it. */
function describePayment({ source, selectedCredits }: Partial<SupportContext>): void {
  const isFromStore = source === 'credit-store';
  const byId = (id: string) => document.getElementById(id) ?? undefined;
  document.querySelector('.is-credit-store')?.setAttribute('aria-hidden', String(isFromStore));
  writeStatus(byId('supportPaymentDismissBtn'), isFromStore ? '返回积分选择' : '暂不赞助');
  writeStatus(
    byId('supportDonationStatus'),
    isFromStore
      ? `已选择 ${selectedCredits || 10} AI 积分；付款后请返回积分商店，粘贴微信支付订单号认领。`
      : '扫码赞助不会自动发放 AI 积分；购买积分请从积分商店付款并粘贴微信支付订单号认领。',
  );
}
