// The page's top-level tab that holds all battle pages.

const activePanel = (): Element | null => document.querySelector('.tab-panel.active');

/** A page without the duel panel, or with no panel shown yet, counts as standing on the duel. */
export function isDuelTabActive(): boolean {
  const panel = document.getElementById('duel');
  const active = activePanel();
  return !panel || !active || active === panel;
}

/** Brings the duel tab to the front; true when it stands there now. */
export function ensureLegacyDuelTabActive(): boolean {
  if (isDuelTabActive()) return true;
  const tab = document.querySelector<HTMLElement>('.tab[data-tab="duel"]');
  const panel = document.getElementById('duel');
  if (!tab || !panel) return false;
  tab.click(); // its own handler switches the panels, once it is bound
  if (!isDuelTabActive()) {
    for (const other of document.querySelectorAll('.tab')) other.classList.toggle('active', other === tab);
    for (const other of document.querySelectorAll('.tab-panel'))
      other.classList.toggle('active', other === panel);
  }
  return isDuelTabActive();
}
