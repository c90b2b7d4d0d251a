// Which battle page is shown and which battle runs: `state.duelModeState`, written here alone. The page carries it in
// its attributes, and a page event tells of every change.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { BATTLE_PAGES, type BattlePage, type BattlePageState } from '../../../game/state/duel.ts';
import { state } from '../../../game/state/state.ts';
import { isCompetitionModeActive, loginCard } from '../../login-card/port.ts';
import { announce } from '../../platform/page-events.ts';
import type {} from '../arena/character-arena.ts'; // declares `VeskCharacterArena`
import { ensureLegacyDuelTabActive, isDuelTabActive } from './duel-tab.ts';
import { writePageMarks } from './page-marks.ts';

export type { BattlePageState };

const BATTLE_MODES = ['none', 'solo', 'online'] as const;
const PLAYER_SIDES = ['left', 'right', 'spectator'] as const;

type BattleMode = BattlePageState['mode'];

/**
 * Takes values from attributes and callers as they come: ' solo ' is trimmed to 'solo', while null
 * or an unknown name ends at 'home'. The mode below falls back to 'none' in the same way.
 */
const readPage = (value: unknown): BattlePage => oneOf(BATTLE_PAGES, value) ?? 'home';
const readMode = (value: unknown): BattleMode => oneOf(BATTLE_MODES, value) ?? 'none';

function oneOf<Known extends string>(known: readonly Known[], value: unknown): Known | undefined {
  const text = String(value ?? '').trim();
  return memberOf(known, text);
}

/** A competition card's characters are drafted, not designed: it is shown its competition instead. */
function allowedPage(page: BattlePage): BattlePage {
  return page === 'custom' && isCompetitionModeActive() ? competitionPage() : page;
}

/**
 * When the login card offers no such question, the optional call yields undefined and the answer
 * is 'online'.
 */
export const competitionPage = (): 'points' | 'online' =>
  loginCard().isPointsCompetitionCard?.() ? 'points' : 'online';

/**
 * Hands out a copy, so a caller cannot change the state through it. setDuelBattleMode relies on
 * this for its picture of the state before the change.
 */
export const getBattlePageState = (): BattlePageState => ({ ...state.duelModeState });
export const getDuelBattleMode = (): BattleMode => state.duelModeState.mode;

/**
 * The mode alone is not enough: 'online' is also set when the page merely opens, before there is a
 * room.
 */
export function isOnlineDuelModeActive(): boolean {
  const { mode, activeRoomId } = state.duelModeState;
  return mode === 'online' && activeRoomId !== '';
}

export function isSoloDuelModeActive(): boolean {
  const { mode, activeBattleId } = state.duelModeState;
  return mode === 'solo' && activeBattleId !== '';
}

export const isVelinFocusActive = (): boolean =>
  state.duelModeState.activePage === 'velin' && isDuelTabActive();

/** Whether a running battle fills the screen. */
export function isBattleFocusActive(): boolean {
  // Depends on the page as well as the state: the body's class and the open tab count too. A
  // change of tab therefore needs the marks written again, though no field has changed.
  const { mode, activeBattleId, activePage } = state.duelModeState;
  return (
    mode !== 'none' &&
    activeBattleId !== '' &&
    activePage !== 'velin' &&
    document.body.classList.contains('battle-focus-mode') &&
    isDuelTabActive()
  );
}

interface ActivateOptions {
  /** A mode to begin with; false leaves the mode as it is. */
  primeMode?: string | false | undefined;
  /** Set by the character arena when it opens its design view itself. */
  fromCharacterArena?: boolean;
}

/**
 * Tells of the change even when the page was already shown, unlike setDuelBattleMode. An unknown
 * page opens 'home', and 'custom' becomes the competition for a competition card.
 */
export function activateBattlePage(pageId: string, options: ActivateOptions = {}): BattlePageState {
  const { primeMode, fromCharacterArena } = options;
  const page = allowedPage(readPage(pageId));
  if (page === 'velin') ensureLegacyDuelTabActive();
  const shown = state.duelModeState;
  shown.activePage = page;
  // Only an idle mode is primed, so a mode already set is not overwritten. From 'none', opening
  // 'solo' sets 'solo'; with primeMode false it stays 'none'.
  if ((page === 'solo' || page === 'karvelt') && shown.mode === 'none' && primeMode !== false)
    shown.mode = 'solo';
  // The online pages change the mode only when asked to by name; opening them otherwise leaves it
  // alone.
  if ((page === 'online' || page === 'points') && primeMode === 'online') shown.mode = 'online';
  tellChange();
  // The workbench stands in the arena, so the arena must open with it. Each side calls the other,
  // and the two flags end the circle: fromCharacterArena stops the call here, fromBattleAlias the
  // one back.
  if (page === 'custom' && fromCharacterArena !== true)
    lookUp('VeskCharacterArena')?.activateView('design', { fromBattleAlias: true });
  return getBattlePageState();
}

export interface BattlePatch {
  activeBattleId?: unknown;
  activeRoomId?: unknown;
  playerSide?: unknown;
  localLocked?: unknown;
  activePage?: string;
}

/** Sets the mode and whatever the patch names; tells the page only when something has changed. */
export function setDuelBattleMode(mode: string, patch: BattlePatch = {}): BattlePageState {
  const before = getBattlePageState();
  // This is the live state, not a copy; the assignments below take effect at once, and before
  // keeps the old values for the comparison.
  const after = state.duelModeState;
  after.mode = readMode(mode);
  // A key that is present counts even when its value is empty: { activeRoomId: null } clears the
  // room to '', while a patch without the key keeps it. The page further down differs: an empty
  // one is passed over.
  if ('activeBattleId' in patch) after.activeBattleId = String(patch.activeBattleId || '');
  if ('activeRoomId' in patch) after.activeRoomId = String(patch.activeRoomId || '');
  // Anything but the three known sides becomes null, no side at all.
  if ('playerSide' in patch) after.playerSide = oneOf(PLAYER_SIDES, patch.playerSide) ?? null;
  if ('localLocked' in patch) after.localLocked = Boolean(patch.localLocked);
  if (patch.activePage) after.activePage = allowedPage(readPage(patch.activePage));
  const fields = Object.keys(after) as (keyof BattlePageState)[];
  // Setting the same values again announces nothing, so a listener may call this in answer to the
  // event without starting an endless round.
  if (fields.some((field) => after[field] !== before[field])) tellChange();
  return getBattlePageState();
}

/** Ends the battle for the page: no battle, room, side or lock. The page shown stays. */
export function clearBattleMode(mode = 'none'): BattlePageState {
  const noBattle = { activeBattleId: '', activeRoomId: '', playerSide: null, localLocked: false };
  Object.assign(state.duelModeState, noBattle, { mode: readMode(mode) });
  tellChange();
  return getBattlePageState();
}

/**
 * The marks are written first, so that listeners already find the page's attributes in step with
 * the state they are told.
 */
function tellChange(): void {
  syncPageMarks();
  announce('vesk-battle-page-state', getBattlePageState());
}

function syncPageMarks(): void {
  const focus = { battle: isBattleFocusActive(), expedition: isVelinFocusActive() };
  writePageMarks(state.duelModeState, focus, isOnlineDuelModeActive());
}

/** Brings the page in line, and from the first call on follows the battle tabs and the home page's cards. */
export function initialize(): BattlePageState {
  const root = document.documentElement;
  // The mark sits on the root element and keeps the click listener single, however often this is
  // called; the marks of the page are brought in line each time.
  if (root.getAttribute('data-vesk-battle-page-bound') !== 'true') {
    root.setAttribute('data-vesk-battle-page-bound', 'true');
    document.addEventListener('click', followClick);
  }
  syncPageMarks();
  return getBattlePageState();
}

function followClick(event: MouseEvent): void {
  if (!(event.target instanceof Element)) return;
  // The tab's own handler switches the panels first.
  if (event.target.closest('.tab[data-tab]')) setTimeout(syncPageMarks, 0);

  const tab = event.target.closest('[data-vesk-battle-tab]');
  const card = event.target.closest('[data-vesk-battle-open]');
  // A battle tab goes before a card around it. A click on neither would read as 'home', so the
  // return below must come before the page is used.
  const page = readPage(
    tab?.getAttribute('data-vesk-battle-tab') ?? card?.getAttribute('data-vesk-battle-open'),
  );
  if (!tab && !card) return;
  // The page stays 'custom' here; activateBattlePage turns it into the competition. This only
  // stops the browser's own action and sees that the mode becomes 'online'.
  const isRedirected = page === 'custom' && isCompetitionModeActive();
  if (isRedirected) event.preventDefault();
  if (tab) {
    activateBattlePage(page, isRedirected ? { primeMode: 'online' } : {});
    return;
  }
  // A card without a mode gives undefined, not false, so the page may still prime its own mode.
  const mode = isRedirected ? 'online' : card?.getAttribute('data-vesk-battle-mode');
  activateBattlePage(page, { primeMode: mode ?? undefined });
  // Priming alone would not always reach the card's mode: when 'online' is set and the card says
  // 'solo', activateBattlePage leaves 'online', and only this call changes it.
  if (mode) setDuelBattleMode(mode, { activePage: page });
}

export const BattlePageModule = {
  namespace: 'VeskBattlePage',
  version: PLATFORM_BUILD_VERSION,
  status: 'CANDIDATE',
  pages: BATTLE_PAGES,
  modes: BATTLE_MODES,
  initialize,
  getBattlePageState,
  getBattleMode: getDuelBattleMode,
  setBattleMode: setDuelBattleMode,
  clearBattleMode,
  activateBattlePage,
  isOnlineBattleActive: isOnlineDuelModeActive,
  isSoloBattleActive: isSoloDuelModeActive,
  isBattleFocusActive,
  isVelinFocusActive,
  ensureLegacyDuelTabActive,
};
publish('VeskBattlePage', BattlePageModule);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskBattlePage: typeof BattlePageModule;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-battle-page-state': BattlePageState;
  }
}
