// The tabs of the page: one panel is open at a time.
import { els } from './elements.ts';
import { onClick } from './handlers.ts';
import { closeLayers } from './layers.ts';

export function bindTabs(): void {
  for (const tab of els.tabs) onClick(tab, () => openTab(tab));
}

function openTab(tab: HTMLElement): void {
  const name = tab.dataset.tab;
  // A sheet or list left open would still lie over the panel that the tab brings up.
  closeLayers();
  for (const element of [...els.tabs, ...els.panels]) element.classList.remove('active');
  for (const other of els.tabs) other.removeAttribute('aria-current');
  tab.classList.add('active');
  tab.setAttribute('aria-current', 'page');
  // Every panel was cleared above, so a name without a panel leaves none active.
  els.panels.find((panel) => panel.id === name)?.classList.add('active');
}
