// The page's tabs while nobody has bound them: the full application can load before the runtime, and then a click on
// a tab still shows its panel. Only a whole click counts, so that a swipe along the rail of tabs changes nothing.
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
