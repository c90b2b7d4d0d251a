// The page has two faces, the poster before a run and the ride during one, and on a phone the ride has two panes.
import { els } from '../../page/elements.ts';

let mobilePane: 'map' | 'party' = 'map';

/** Status line, way in, way back and boards exist once, and move to their places on the face that is shown. */
export function showFace(hasRun: boolean): void {
  els.velinPanel?.classList.toggle('has-active-run', hasRun);
  els.velinRunSurface?.toggleAttribute('hidden', !hasRun);
  els.velinAbandonBtn?.toggleAttribute('hidden', !hasRun);
  els.velinNoRunSurface?.toggleAttribute('hidden', hasRun);
  const face = hasRun ? els.velinRunSurface : els.velinNoRunSurface;
  for (const place of face?.querySelectorAll<HTMLElement>('[data-velin-place]') ?? []) {
    const shared = document.getElementById(place.dataset.velinPlace ?? '');
    if (shared && shared.parentElement !== place) place.append(shared);
  }
  setMobilePane(hasRun ? mobilePane : 'map');
}

export function setMobilePane(nextPane = 'map', { focus = false } = {}): void {
  mobilePane = nextPane === 'party' ? 'party' : 'map';
  els.velinPanel?.setAttribute('data-velin-mobile-pane', mobilePane);
  for (const tab of els.velinPaneTabs) {
    const isShown = tab.dataset.velinMobilePane === mobilePane;
    tab.classList.toggle('active', isShown);
    tab.setAttribute('aria-selected', String(isShown));
    tab.tabIndex = isShown ? 0 : -1;
  }
  const pane = mobilePane === 'party' ? els.velinPartyPanel : els.velinEventTreeViewport;
  if (focus) pane?.focus({ preventScroll: true });
}
