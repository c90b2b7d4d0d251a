// The character arena: the top-level tab where players design characters and meet those of others. The workbench
// for own characters is a battle page of the duel tab that is moved in here, so the two keep each other in step.

import { memberOf } from '../../../game/base/lists.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { isCompetitionModeActive } from '../../login-card/port.ts';
import { announce, listen } from '../../platform/page-events.ts';
import {
  activateBattlePage,
  competitionPage,
  getBattlePageState,
  setDuelBattleMode,
} from '../battle-page/battle-page.ts';

const VIEWS = ['design', 'lobby'] as const;
type View = (typeof VIEWS)[number];

export interface ArenaState {
  activeView: View;
  /** Whether the workbench has been moved into the arena. */
  mounted: boolean;
  redirected: boolean;
  /** The competition that was shown in place of the design view. */
  redirectTarget?: 'points' | 'online';
}

interface ActivateOptions {
  /** False when the page already stands on the arena's tab. */
  activateTopLevel?: boolean;
  /** Set by the battle page, which has switched to the workbench itself. */
  fromBattleAlias?: boolean;
}

let activeView: View = 'design';
let isMounted = false;
/** The arena presses its own tab; its click handler must not take that for the player. */
let isPressingTab = false;
let lastDuelPage = 'home';

export const getState = (): ArenaState => ({ activeView, mounted: isMounted, redirected: false });

export function activateView(viewId: string, options: ActivateOptions = {}): ArenaState {
  const view = memberOf(VIEWS, viewId) ?? 'design';
  if (view === 'design' && isCompetitionModeActive()) return showCompetition();
  mountWorkbench();
  // Both views scroll in the same place, which would hand one's offset on to the other.
  const root = document.querySelector('[data-character-arena-root]');
  if (root && view !== activeView) root.scrollTop = 0;
  activeView = view;
  if (options.activateTopLevel !== false) ensureTopLevelActive();
  if (view === 'design' && options.fromBattleAlias !== true)
    activateBattlePage('custom', { fromCharacterArena: true });
  showActiveView();
  announce('vesk-character-arena-state', getState());
  return getState();
}

/** A competition card's characters are drafted, not designed: its player is led to the competition. */
function showCompetition(): ArenaState {
  const redirectTarget = competitionPage();
  document.querySelector<HTMLElement>('.tab[data-tab="duel"]')?.click();
  activateBattlePage(redirectTarget, { primeMode: 'online' });
  setDuelBattleMode('online', { activePage: redirectTarget });
  return { ...getState(), redirected: true, redirectTarget };
}

/** Whoever reads a competition card at the workbench would find an empty page behind the gate. */
function leaveDesignToCompetition(): void {
  const isOpen = document.getElementById('characterArena')?.classList.contains('active');
  if (isOpen && activeView === 'design' && isCompetitionModeActive()) showCompetition();
}

/** Brings the arena's tab to the front; true when it stands there now. */
export function ensureTopLevelActive(): boolean {
  const tab = document.querySelector<HTMLElement>('.tab[data-tab="characterArena"]');
  const panel = document.getElementById('characterArena');
  if (!tab || !panel) return false;
  const isActive = (): boolean => [tab, panel].every((element) => element.classList.contains('active'));
  if (!isActive()) {
    isPressingTab = true;
    tab.click(); // its own handler switches the panels, once it is bound
    isPressingTab = false;
  }
  if (!isActive())
    for (const other of document.querySelectorAll('.tab, .tab-panel'))
      other.classList.toggle('active', other === tab || other === panel);
  return isActive();
}

/** Takes the workbench in, and from the first call on follows the arena's tabs. */
export function initialize(): ArenaState {
  mountWorkbench();
  const { dataset } = document.documentElement;
  if (dataset.veskCharacterArenaBound !== 'true') {
    dataset.veskCharacterArenaBound = 'true';
    document.addEventListener('click', followClick);
    listen('vesk-battle-page-state', ({ activePage }) => {
      if (activePage !== 'custom') lastDuelPage = activePage;
    });
    listen('vesk-login-card-auth-changed', leaveDesignToCompetition);
  }
  offerTab();
  showActiveView();
  return getState();
}

function mountWorkbench(): void {
  const mount = document.querySelector('[data-character-design-mount]');
  const workbench = document.querySelector<HTMLElement>('[data-vesk-battle-page-panel="custom"]');
  if (!mount || !workbench) return;
  if (workbench.parentElement !== mount) mount.append(workbench);
  workbench.dataset.characterArenaMounted = 'true';
  isMounted = true;
}

/** Nobody is led to the arena before there is something in it. */
function offerTab(): void {
  const tab = document.querySelector<HTMLElement>('.tab[data-tab="characterArena"]');
  const hasLobby = document.querySelector('[data-character-arena-view="lobby"] > *') !== null;
  if (tab) tab.hidden = !isMounted && !hasLobby;
}

function showActiveView(): void {
  document.documentElement.dataset.veskCharacterArenaView = activeView;
  document
    .querySelector('[data-character-arena-root]')
    ?.setAttribute('data-active-character-arena-view', activeView);
  for (const tab of document.querySelectorAll<HTMLElement>('[data-character-arena-tab]')) {
    const isActive = tab.dataset.characterArenaTab === activeView;
    tab.classList.toggle('active', isActive);
    tab.setAttribute('aria-selected', String(isActive));
  }
  for (const view of document.querySelectorAll<HTMLElement>('[data-character-arena-view]')) {
    const isActive = view.dataset.characterArenaView === activeView;
    view.classList.toggle('active', isActive);
    view.hidden = !isActive;
  }
}

function followClick({ target }: MouseEvent): void {
  if (!(target instanceof Element)) return;
  const viewTab = target.closest<HTMLElement>('[data-character-arena-tab]');
  if (viewTab) activateView(viewTab.dataset.characterArenaTab ?? '');
  else if (target.closest('.tab[data-tab="characterArena"]') && !isPressingTab) {
    const view = activeView === 'design' && isCompetitionModeActive() ? 'lobby' : activeView;
    activateView(view, { activateTopLevel: false });
  } else if (target.closest('.tab[data-tab="duel"]')) leaveWorkbench();
}

/** The workbench's page stands here, so the duel tab would be empty: it goes back to the page that it showed last. */
function leaveWorkbench(): void {
  if (getBattlePageState().activePage === 'custom') activateBattlePage(lastDuelPage, { primeMode: false });
}

export const CharacterArenaModule = {
  namespace: 'VeskCharacterArena',
  version: 'V26.7-r94-character-arena-20260802-r1',
  status: 'LOCAL_CANDIDATE',
  views: VIEWS,
  initialize,
  getState,
  activateView,
  ensureTopLevelActive,
};
publish('VeskCharacterArena', CharacterArenaModule);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskCharacterArena: typeof CharacterArenaModule;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** The arena shows another view, or the same one again. */
    'vesk-character-arena-state': ArenaState;
  }
}
