// How the page shows the battle page's state: attributes for styles and other modules, the active tab and
// panel, and which controls an online battle locks.
import type { BattlePageState } from '../../../game/state/duel.ts';

export interface Focus {
  /** A running battle fills the screen. */
  battle: boolean;
  /** The expedition is shown. */
  expedition: boolean;
}

export function writePageMarks(state: BattlePageState, focus: Focus, isOnlineBattle: boolean): void {
  setAttributes(document.querySelector('[data-vesk-battle-root]'), {
    'data-active-battle-page': state.activePage,
    'data-battle-mode': state.mode,
    'data-active-room-id': state.activeRoomId,
    'data-player-side': state.playerSide ?? '',
    'data-local-locked': state.localLocked,
    'data-battle-focus': focus.battle,
  });
  setAttributes(document.documentElement, {
    'data-vesk-battle-mode': state.mode,
    'data-vesk-battle-page': state.activePage,
    'data-vesk-battle-focus': focus.battle,
    'data-vesk-velin-focus': focus.expedition,
  });
  if ((focus.battle || focus.expedition) && isPhoneInterface()) resetPhoneScroll();

  for (const tab of document.querySelectorAll('[data-vesk-battle-tab]')) {
    const isActive = tab.getAttribute('data-vesk-battle-tab') === state.activePage;
    tab.classList.toggle('active', isActive);
    tab.setAttribute('aria-selected', String(isActive));
  }
  for (const panel of document.querySelectorAll('[data-vesk-battle-page-panel]')) {
    const isActive = panel.getAttribute('data-vesk-battle-page-panel') === state.activePage;
    panel.classList.toggle('active', isActive);
    panel.toggleAttribute('hidden', !isActive);
  }
  for (const control of document.querySelectorAll('[data-solo-disabled-when-online]')) {
    control.toggleAttribute('disabled', isOnlineBattle);
    control.setAttribute('aria-disabled', String(isOnlineBattle));
  }
  const startButton = document.getElementById('duelStartBtn');
  // The duel writes gauntlet labels of its own into this button; they name the continent.
  if (!isOnlineBattle && state.activePage === 'karvelt' && startButton && !isGauntletLabel(startButton))
    startButton.textContent = '开始挑战摩沃恩';
}

const isGauntletLabel = (button: Element): boolean => (button.textContent ?? '').includes('卡维特');

function setAttributes(element: Element | null, values: Readonly<Record<string, string | boolean>>): void {
  for (const [name, value] of Object.entries(values)) element?.setAttribute(name, String(value));
}

function isPhoneInterface(): boolean {
  const root = document.documentElement;
  const runtime =
    root.getAttribute('data-vesk-app-runtime') || root.getAttribute('data-vesk-app-runtime-hint');
  return (
    root.getAttribute('data-vesk-app-ui') === 'mobile' ||
    root.getAttribute('data-vesk-phone-layout') === 'true' ||
    runtime === 'capacitor'
  );
}

/** Back to the top, and twice more, since the new page still moves while it is laid out. */
function resetPhoneScroll(): void {
  scrollToOrigin();
  requestAnimationFrame(scrollToOrigin);
  setTimeout(scrollToOrigin, 120);
}

function scrollToOrigin(): void {
  try {
    window.scrollTo({ left: 0, top: 0, behavior: 'instant' });
  } catch {
    window.scrollTo(0, 0);
  }
  const page = document.scrollingElement;
  if (!page) return;
  page.scrollLeft = 0;
  page.scrollTop = 0;
}
