// The thank-you that shows how to sponsor the server. It records no payment and grants nothing.
import { toNumber } from '../../../game/base/numbers.ts';
import { keepKeyboardIn } from '../../page/focus-trap.ts';
import { setLayerShown } from '../../page/writes.ts';
import { deployment } from '../../platform/deployment.ts';
import { activateModalLayer, deactivateModalLayer, isTopModalLayer } from '../../platform/modal-stack.ts';
import { announce, listen } from '../../platform/page-events.ts';
import { persistentStore } from '../../platform/storage.ts';
import { loadedCard } from '../session/session.ts';
import { byId, onPress } from './controls.ts';

/**
 * Shows and hides the sponsoring dialog, after a button press, a direct call or a recorded login
 * total that equals one of these milestones. All of these end in `openSupportPayment`, which notes
 * the context and the focused element in `opening`. `closeSupportPayment` takes both out again, to
 * repeat the context in its event and to give the focus back. Presses and login totals have an
 * effect once `bindSupportPrompt` has run.
 */
export const SUPPORT_PROMPT_LOGIN_MILESTONES: readonly number[] = [10, 30, 70];
const SUPPORT_PROMPT_SEEN_PREFIX = 'vesk-support-prompt-seen-v1';
const CREDIT_PACKAGES = [10, 25, 60, 150];

export interface SupportContext {
  /** "manual", "login-milestone" or "credit-store". */
  source: string;
  milestone: number;
  selectedCredits: number;
}

interface SupportOptions extends Partial<SupportContext> {
  /** Gets the focus back. */
  trigger?: Element | null;
}

/**
 * Set while the prompt is shown. Opening it again replaces the record, so closing answers for the
 * latest opening.
 */
let opening: { context: SupportContext; trigger: Element | null } | undefined;

export function bindSupportPrompt(): void {
  onPress('globalDonationBtn', () => openSupportPayment({ trigger: byId('globalDonationBtn') }));
  onPress('supportPaymentModal', ({ target }) => {
    if (target instanceof Element && target.closest('[data-support-payment-close]')) closeSupportPayment();
  });
  keepKeyboardIn(byId('supportPaymentModal'));
  listen('vesk-login-recorded', ({ totalLogins }) =>
    showSupportPromptForLoginCount(loadedCard()?.serverAccount?.cardId ?? '', totalLogins),
  );
}

/** False on a page without the prompt. */
export function openSupportPayment(options: SupportOptions = {}): boolean {
  const modal = byId('supportPaymentModal');
  if (!modal) return false;
  // A credit amount has to be one of the packages: 25 stays 25, while 30 or a missing amount
  // becomes 0.
  const context = {
    source: options.source || 'manual',
    milestone: toNumber(options.milestone),
    selectedCredits: CREDIT_PACKAGES.find((credits) => credits === options.selectedCredits) ?? 0,
  };
  // `document.activeElement` must be read before the close button gets the focus below, or closing
  // would send the focus into the hidden dialog.
  opening = { context, trigger: options.trigger ?? document.activeElement };
  showPaymentPicture();
  setVisible(modal, true);
  activateModalLayer(modal);
  announce('vesk-support-payment-opened', context);
  // Runs as a later task, so focus that the opening code itself still sets does not win over the
  // close button.
  setTimeout(() => byId('supportPaymentCloseBtn')?.focus(), 0);
  return true;
}

export function closeSupportPayment(): void {
  const modal = byId('supportPaymentModal');
  // Closing with no prompt open still announces, with an empty context, which is why the closing
  // event carries a `Partial`.
  const { context = {}, trigger } = opening ?? {};
  // Cleared before the event goes out, so a listener that opens the prompt again keeps its new
  // record.
  opening = undefined;
  deactivateModalLayer(modal);
  if (modal) setVisible(modal, false);
  announce('vesk-support-payment-closed', context);
  if (trigger instanceof HTMLElement) trigger.focus();
}

export const isSupportPromptOnTop = (): boolean => isTopModalLayer(byId('supportPaymentModal'));

/** Each milestone of a card prompts once on a device. */
function showSupportPromptForLoginCount(cardId: string, logins: number): void {
  // The total must match exactly: 10 prompts, 11 does not, and a total that jumps from 9 to 11
  // passes that milestone by.
  if (!SUPPORT_PROMPT_LOGIN_MILESTONES.includes(logins)) return;
  // Each run of other characters becomes one underscore, so "a //b" gives "a_b". Ids that differ
  // only there, or after the 120th character, share their markers.
  const card = (cardId || 'unknown-card').replace(/[^\w.-]+/g, '_').slice(0, 120);
  const marker = `${SUPPORT_PROMPT_SEEN_PREFIX}:${card}:${logins}`;
  if (persistentStore.read(marker) === 'shown') return;
  // Written before opening, so the milestone counts as shown even where the page has no prompt and
  // `openSupportPayment` returns false.
  persistentStore.write(marker, 'shown');
  openSupportPayment({ source: 'login-milestone', milestone: logins });
}

function showPaymentPicture(): void {
  const picture = byId('supportPaymentPicture');
  // Without a configured picture the element keeps whatever `hidden` state the page gave it.
  if (!picture || !deployment.paymentPicture) return;
  picture.setAttribute('src', deployment.paymentPicture);
  picture.hidden = false;
}

/**
 * The body class is more than styling: `setGateOpen` reads it to decide whether it may move the
 * focus.
 */
function setVisible(modal: HTMLElement, isVisible: boolean): void {
  setLayerShown(modal, isVisible);
  document.body.classList.toggle('support-modal-open', isVisible);
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-support-payment-opened': SupportContext;
    'vesk-support-payment-closed': Partial<SupportContext>;
  }
}
