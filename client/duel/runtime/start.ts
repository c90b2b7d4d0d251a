// The page has at most one battle. A start replaces it and a clear drops it; both take a new token, by which a
// round that is still waiting learns that it is no longer wanted.
import { createDuelBattle, type DuelStart } from '../../../game/duel/battle/start.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import type { BattlePageState } from '../../../game/state/duel.ts';
import { normalizeDuelCpuComputeMode, normalizeDuelCpuDifficulty } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { activateBattlePage, isOnlineDuelModeActive, setDuelBattleMode } from '../battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../battle-page/duel-tab.ts';
import { getSelectedDuelCpuComputeMode, getSelectedDuelCpuDifficulty } from './cpu-settings.ts';
import { forceOnlineBattleInterface } from './mode.ts';
import { neighbours } from './neighbours.ts';
import type { RoomSnapshot } from './online-room.ts';
import { type Fighters, view } from './view-port.ts';

/** The fighters count only when both are given. */
export interface StartOptions
  extends Partial<Fighters>,
    Pick<DuelStart, 'activityContext' | 'karveltGauntlet'> {
  /** Whatever is not "online" starts a solo battle. */
  mode?: string;
  /** A solo battle may start though the player sits in a room. */
  allowOnline?: boolean;
  snapshot?: RoomSnapshot;
  spectator?: boolean;
  /** Without these the page's selects count. */
  cpuDifficulty?: string;
  cpuComputeMode?: string;
}

let isHolding = false;

/** While some of the duel's documents are missing, every battle would be counted wrongly. */
export function holdDuels(isHeld: boolean): void {
  isHolding = isHeld;
}

export const areDuelsHeld = (): boolean => isHolding;

export function startDuelBattle(options: StartOptions = {}): void {
  const mode = options.mode === 'online' ? 'online' : 'solo';
  if (isHolding) {
    window.alert('对战数据还没有载齐，现在开战会算错。正在重新载入，请稍后再开始。');
    return;
  }
  if (mode === 'solo' && isOnlineDuelModeActive() && !options.allowOnline) {
    sendBackToRoom();
    return;
  }
  const fighters = chooseFighters(options);
  if (!fighters) return;

  view.showBattleFromTop();
  const { snapshot, spectator, activityContext, karveltGauntlet } = options;
  if (mode === 'solo' && !karveltGauntlet) openSoloPage();
  const { playerSide } = state.duelModeState;
  // Should the making fail, the old battle stays.
  const battle = createDuelBattle({
    left: fighters.left,
    right: fighters.right,
    mode,
    now: () => Date.now(),
    spinToken: takeSpinToken(),
    cpuDifficulty: normalizeDuelCpuDifficulty(options.cpuDifficulty || getSelectedDuelCpuDifficulty()),
    cpuComputeMode: normalizeDuelCpuComputeMode(options.cpuComputeMode || getSelectedDuelCpuComputeMode()),
    activityContext: activityContext ?? null,
    spectator: Boolean(spectator),
    ...(playerSide && { playerSide }),
    ...(snapshot && { snapshot }),
    ...(karveltGauntlet && { karveltGauntlet }),
  });
  state.duelBattle = battle;
  const place = mode === 'online' ? placeInRoom(battle) : placeAlone(battle);
  setDuelBattleMode(mode, { activeBattleId: battle.battleId, ...place });
  view.render();
}

/** With an activity type, only a battle of that activity goes. The mode keeps the dropped battle's id. */
export function clearCurrentDuelBattle(options: { activityType?: string; render?: boolean } = {}): boolean {
  const battle = state.duelBattle;
  if (!battle || (options.activityType && battle.activityContext?.type !== options.activityType))
    return false;
  takeSpinToken();
  state.duelBattle = null;
  view.leaveBattle();
  if (options.render !== false) view.render();
  return true;
}

/** Whatever waits under an older one is void from now on. */
export function takeSpinToken(): number {
  state.duelSpinToken += 1;
  return state.duelSpinToken;
}

function sendBackToRoom(): void {
  forceOnlineBattleInterface();
  window.alert('当前为联机对战，请在联机战斗界面操作。');
  view.render();
}

/** A room's characters join the pool also when others fight. */
function chooseFighters({ mode, snapshot, left, right }: StartOptions): Fighters | null | undefined {
  const ofRoom =
    mode === 'online' && snapshot?.players ? neighbours().admitRoomFighters(snapshot) : undefined;
  return left && right ? { left, right } : (ofRoom ?? view.getPickedFighters());
}

function openSoloPage(): void {
  ensureLegacyDuelTabActive();
  activateBattlePage('solo', { primeMode: 'solo' });
}

function placeInRoom({ onlineRoomId, onlinePlayerSide }: DuelBattle): Partial<BattlePageState> {
  const { activeRoomId, playerSide } = state.duelModeState;
  return {
    activeRoomId: onlineRoomId || activeRoomId,
    playerSide: onlinePlayerSide || playerSide,
  };
}

function placeAlone({ karveltGauntlet }: DuelBattle): Partial<BattlePageState> {
  return {
    activeRoomId: '',
    playerSide: null,
    localLocked: false,
    activePage: karveltGauntlet ? 'karvelt' : 'solo',
  };
}
