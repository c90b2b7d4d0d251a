// The card manager stands on the duel's settings page, where nobody would look for it: other pages lead there.

export function openCardManager(): void {
  for (const control of ['.tab[data-tab="duel"]', '[data-vesk-battle-tab="settings"]'])
    document.querySelector<HTMLElement>(control)?.click();
}
