// Which kind of battle the duel page holds: none, a solo duel (the gauntlet is one) or that of an online room.
import { type DuelViewer, getDuelPerspectiveSideLabel as labelSide } from '../../../game/duel/sides.ts';
import type { DuelBattle, OnlineFields } from '../../../game/duel/types.ts';
import type { BattlePage } from '../../../game/state/duel.ts';
import { state } from '../../../game/state/state.ts';
import { activateBattlePage, isOnlineDuelModeActive, setDuelBattleMode } from '../battle-page/battle-page.ts';

export const isKarveltBattlePageActive = (): boolean => state.duelModeState.activePage === 'karvelt';

function getDuelViewerSide(battle: DuelBattle | null = state.duelBattle): DuelViewer {
  return battle?.onlinePlayerSide || state.duelModeState.playerSide || '';
}

/** As this page's viewer calls that side, also while no battle runs. */
export function getDuelPerspectiveSideLabel(side: unknown, battle = state.duelBattle): string {
  const isOnline = battle?.mode === 'online' || isOnlineDuelModeActive();
  const viewer = isOnline ? getDuelViewerSide(battle) : '';
  return labelSide(side === 'left' || side === 'right' ? side : 'neutral', battle ?? NO_ROOM, viewer);
}

export const getPageOfBattle = ({ mode, karveltGauntlet }: DuelBattle): BattlePage =>
  mode === 'solo' && karveltGauntlet ? 'karvelt' : mode;

/** A plain duel belongs to the two who are seated: whoever changes one of them clears it. */
export const belongsToSeated = (battle: DuelBattle): boolean =>
  getPageOfBattle(battle) === 'solo' && !battle.activityContext;

/** A battle that has the screen also has the battle page. */
export function syncActiveDuelBattlePage(battle: DuelBattle): void {
  if (battle.focusModeDismissed) return;
  const { mode, battleId: activeBattleId } = battle;
  const activePage = getPageOfBattle(battle);
  const shown = state.duelModeState;
  if (shown.mode === mode && shown.activePage === activePage && shown.activeBattleId === activeBattleId)
    return;
  setDuelBattleMode(mode, {
    activeBattleId,
    activePage,
    activeRoomId: battle.onlineRoomId || shown.activeRoomId,
    playerSide: battle.onlinePlayerSide || shown.playerSide,
  });
}

/** The player has sent his turn to the room, and can change nothing until it is settled. */
export function isTurnLockedOnline(battle: DuelBattle): boolean {
  return battle.mode === 'online' && state.duelModeState.localLocked;
}

export function forceOnlineBattleInterface(): void {
  const { playerSide } = state.duelModeState;
  activateBattlePage('online', { primeMode: 'online' });
  setDuelBattleMode('online', { playerSide: playerSide ?? 'left' });
}

const NO_ROOM: OnlineFields = {
  mode: 'solo',
  onlineRoomId: '',
  onlineBattleSeed: '',
  onlinePlayerSide: '',
  onlineSpectator: false,
};
