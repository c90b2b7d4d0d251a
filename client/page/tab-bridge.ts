// A click on a tab shows its panel, also where the full application was loaded by itself and nobody has bound the tabs.
// On the page `tabs.ts` has bound them long before, and does more. Only a whole click counts, so that a swipe along the
// rail of tabs changes nothing.
import { lookUp, publish } from '../../game/registry/namespaces.ts';

export function installLegacyTabBridge(): void {
  if (lookUp('__VESK_SITE_LEGACY_TAB_BRIDGE_INSTALLED__')) return;
  publish('__VESK_SITE_LEGACY_TAB_BRIDGE_INSTALLED__', true);
  document.documentElement.dataset.veskTabBridge = 'installed';
  document.addEventListener(
    'click',
    ({ target }) => {
      const clicked =
        target instanceof Element ? target : target instanceof Node ? target.parentElement : null;
      const tab = clicked?.closest<HTMLElement>('.tab[data-tab]');
      if (tab && document.body.contains(tab)) activateLegacyTab(tab);
    },
    { capture: true },
  );
}

function activateLegacyTab(tab: HTMLElement): void {
  const panel = document.getElementById(tab.dataset.tab ?? '');
  if (!panel?.classList.contains('tab-panel')) return;
  for (const other of document.querySelectorAll('.tab, .tab-panel'))
    other.classList.toggle('active', other === tab || other === panel);
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    __VESK_SITE_LEGACY_TAB_BRIDGE_INSTALLED__: boolean;
  }
}
