// The three signs that come down over a battle for a few seconds.
import type { GauntletNews } from '../../game/gauntlet/page-port.ts';
import { html, show } from '../page/markup.ts';

interface Popup {
  id: string;
  className: string;
  title: string;
  shownForMs: number;
  isUrgent?: true;
  /** A new message gets the full time; otherwise it goes when the first one's time is over. */
  restarts?: true;
}

const POPUPS: Readonly<Record<GauntletNews, Popup>> = {
  swap: { id: 'karveltSwapPopup', className: '', title: '挑战者更替', shownForMs: 3600, restarts: true },
  broadcast: {
    id: 'karveltDamageBroadcastPopup',
    className: 'karvelt-damage-popup',
    title: '伤害播报',
    shownForMs: 3200,
  },
  telegraph: {
    id: 'karveltMorvaneTelegraphPopup',
    className: 'karvelt-morvane-telegraph-popup',
    title: '摩沃恩的术式预兆',
    shownForMs: 4200,
    isUrgent: true,
    restarts: true,
  },
};

/**
 * Holds the latest removal timer of each kind. Entries stay after their timer has fired, since
 * clearing a spent timer does nothing.
 */
const timers = new Map<GauntletNews, number>();

/**
 * Without restarts, the first timer still decides. A second broadcast 2000 ms after the first
 * reuses its element and is gone 1200 ms later, at 3200 ms. Its own timer then removes an element
 * already detached, which has no effect, even if a newer popup has the same id by then.
 */
export function showKarveltPopup(news: GauntletNews, text: string): void {
  const popup = POPUPS[news];
  const element = document.getElementById(popup.id) ?? createPopup(popup);
  show(element, html`<strong>${popup.title}</strong><span>${text}</span>`);
  element.classList.add('is-visible');
  // Must come before the new timer is stored, because the map keeps one timer for each kind and
  // the old one would be lost.
  if (popup.restarts) window.clearTimeout(timers.get(news));
  timers.set(
    news,
    window.setTimeout(() => element.remove(), popup.shownForMs),
  );
}

function createPopup({ id, className, isUrgent }: Popup): HTMLElement {
  const element = Object.assign(document.createElement('div'), {
    id,
    className: `karvelt-swap-popup ${className}`,
  });
  element.setAttribute('role', isUrgent ? 'alert' : 'status');
  element.setAttribute('aria-live', isUrgent ? 'assertive' : 'polite');
  // The element is attached empty and filled afterwards by the caller, so the live region is in
  // the document before its text changes.
  return document.body.appendChild(element);
}
