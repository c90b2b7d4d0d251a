// The card manager stands on the duel's settings page, where nobody would look for it: other pages lead there.
import { loginCard } from './port.ts';

/** Whoever has no card yet gets one at the gate first, and finds the page behind it as he left it. */
export function openCardManager(): void {
  if (leadGuestToGate()) return;
  for (const control of ['.tab[data-tab="duel"]', '[data-vesk-battle-tab="settings"]'])
    document.querySelector<HTMLElement>(control)?.click();
}

/** Answers whether it was a guest. */
export function leadGuestToGate(): boolean {
  const { hasLogin, showLoginGate } = loginCard();
  if (!showLoginGate || hasLogin?.()) return false;
  showLoginGate();
  return true;
}
