// Which kind of battle the duel page holds: none, a solo duel (the gauntlet is one) or that of an online room.
import { type DuelViewer, getDuelPerspectiveSideLabel as labelSide } from '../../../game/duel/sides.ts';
import type { DuelBattle, OnlineFields } from '../../../game/duel/types.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import type { BattlePage, BattlePageState, DuelSlice } from '../../../game/state/duel.ts';
import { state } from '../../../game/state/state.ts';
import type { BattlePageModule } from '../battle-page/battle-page.ts';
import { view } from './view-port.ts';

export type DuelModeState = DuelSlice['duelModeState'];

export const getBattlePageModule = (): typeof BattlePageModule | undefined => lookUp('VeskBattlePage');

const getDuelBattleMode = (): DuelModeState['mode'] => state.duelModeState.mode;

export function isOnlineDuelModeActive(): boolean {
  return getDuelBattleMode() === 'online' && state.duelModeState.activeRoomId !== '';
}

export function isSoloDuelModeActive(): boolean {
  return getDuelBattleMode() === 'solo' && state.duelModeState.activeBattleId !== '';
}

export function getActiveBattlePage(): BattlePage | undefined {
  return getBattlePageModule()?.getBattlePageState().activePage ?? state.duelModeState.activePage;
}

export const isKarveltBattlePageActive = (): boolean => getActiveBattlePage() === 'karvelt';

function getDuelViewerSide(battle: DuelBattle | null = state.duelBattle): DuelViewer {
  return battle?.onlinePlayerSide || state.duelModeState.playerSide || '';
}

/** As this page's viewer calls that side, also while no battle runs. */
export function getDuelPerspectiveSideLabel(side: unknown, battle = state.duelBattle): string {
  const isOnline = battle?.mode === 'online' || isOnlineDuelModeActive();
  const viewer = isOnline ? getDuelViewerSide(battle) : '';
  return labelSide(side === 'left' || side === 'right' ? side : 'neutral', battle ?? NO_ROOM, viewer);
}

/** The battle page hears of it at once, so the duel page may have been rendered again before this returns. */
export function setDuelBattleMode(mode: string, patch: Partial<BattlePageState> = {}): DuelModeState {
  const known = mode === 'solo' || mode === 'online' ? mode : 'none';
  state.duelModeState = { ...state.duelModeState, mode: known, ...patch };
  const { activeBattleId, activeRoomId, playerSide, localLocked } = state.duelModeState;
  getBattlePageModule()?.setBattleMode(known, {
    activeBattleId,
    activeRoomId,
    playerSide,
    localLocked,
    ...(patch.activePage && { activePage: patch.activePage }),
  });
  view.syncModeIsolation();
  return state.duelModeState;
}

export const getPageOfBattle = ({ mode, karveltGauntlet }: DuelBattle): BattlePage =>
  mode === 'solo' && karveltGauntlet ? 'karvelt' : mode;

/** A battle that has the screen also has the battle page. True when that had to be changed. */
export function syncActiveDuelBattlePage(battle: DuelBattle): boolean {
  if (battle.focusModeDismissed) return false;
  const { mode, battleId: activeBattleId } = battle;
  const activePage = getPageOfBattle(battle);
  const shown = getBattlePageModule()?.getBattlePageState();
  if (shown?.mode === mode && shown.activePage === activePage && shown.activeBattleId === activeBattleId)
    return false;
  setDuelBattleMode(mode, {
    activeBattleId,
    activePage,
    activeRoomId: battle.onlineRoomId || state.duelModeState.activeRoomId,
    playerSide: battle.onlinePlayerSide || state.duelModeState.playerSide,
  });
  return true;
}

/** The player has sent his turn to the room, and can change nothing until it is settled. */
export function isTurnLockedOnline(battle: DuelBattle): boolean {
  return battle.mode === 'online' && state.duelModeState.localLocked;
}

export function forceOnlineBattleInterface(side: unknown = state.duelModeState.playerSide): DuelModeState {
  const playerSide = side === 'spectator' || side === 'right' ? side : 'left';
  getBattlePageModule()?.activateBattlePage('online', { primeMode: 'online' });
  const { activeRoomId } = state.duelModeState;
  return setDuelBattleMode('online', { activeRoomId, playerSide, activePage: 'online' });
}

const NO_ROOM: OnlineFields = {
  mode: 'solo',
  onlineRoomId: '',
  onlineBattleSeed: '',
  onlinePlayerSide: '',
  onlineSpectator: false,
};
