// An online battle is an ordinary one that follows a room. Rooms may come in any order and any number of times: an
// older one changes nothing, and neither does an unchanged one.

import { updateDuelActionAvailability } from '../../duel/battle/availability.ts';
import { setDuelRound } from '../../duel/battle/end-check.ts';
import { clearDuelSelectedHandActions } from '../../duel/hand/state/selection.ts';
import { getActiveDuelHandLockMessage, watchesRaid } from '../../duel/sides.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide } from '../../duel/types.ts';
import { isKarveltRoom, isTurnPhase } from '../room/kinds.ts';
import { isSeatAway, seatOf, tellOpponentIsAway } from '../room/seats.ts';
import type { OnlineSide, SeatSide } from '../sides.ts';
import type { OnlineRoom } from '../types.ts';
import {
  applyOnlineAuthoritativeResourceState,
  applyOnlineOwnerFinalState,
  isOver,
  OWNER_HAS_DECIDED,
} from './authoritative.ts';
import { applyOnlinePrivateHandState } from './hands.ts';
import { adoptTactics, applyOnlineResolvedTurnToBattle } from './resolved-turn.ts';
import { isGauntletRoom, showPlayedCards } from './spectator.ts';
import { buildOnlineRoomRuntimeSyncKey } from './sync-key.ts';

/** `report` hears of a turn that was played out here. Answers whether there is anything new to show. */
export function followRoom(battle: DuelBattle, room: OnlineRoom, seat: OnlineSide, report?: Report): boolean {
  const side = sideOfSeat(seat);
  battle.onlineRoomId = room.roomId;
  battle.onlinePlayerSide = viewerOfSeat(seat);
  if (isGauntletRoom(battle, room)) battle.onlineWaitsForOwner = seat !== room.ownerSide && !isOver(room);
  const hasPresenceChanged = notePresence(battle, room);
  const isLocked = isSeatLocked(battle, room, seat);
  if (isLocked && hasPresenceChanged) battle.actionUiMessage = tellWait(battle, room);
  const key = buildOnlineRoomRuntimeSyncKey(room, seat);
  if (key === battle.onlineLastRoomRuntimeSyncKey) {
    const isStale = !isLocked && room.phase === 'turn_selecting' && isSending(battle);
    if (isStale) battle.actionUiMessage = IN_STEP;
    return isStale || hasPresenceChanged;
  }
  battle.onlineLastRoomRuntimeSyncKey = key;

  const roundBefore = battle.round;
  const isRestored = isGauntletRoom(battle, room) && applyOnlineAuthoritativeResourceState(battle, room);
  const isBehind = room.round - 1 > battle.round;
  if (isBehind) catchUp(battle, room, side, report);
  // Last: it ends the battle, and the turn that led there may have come with it.
  const isFinal = applyOnlineOwnerFinalState(battle, room);
  if (seat !== 'spectator') applyOnlinePrivateHandState(battle, room, side);
  // After the room's hand, or the page would deal one of its own for the moment between.
  if (isBehind || isRestored) updateDuelActionAvailability(battle);
  if (watchesRaid(battle)) showPlayedCards(battle, room);

  const lockText = getActiveDuelHandLockMessage(battle, side);
  const notices: [holds: boolean, notice: string][] = [
    [isBehind && !isFinal, lockText || `服务器已进入第 ${room.round} 回合，请选择本回合手札。`],
    [isFinal, battle.resolutionReason || OWNER_HAS_DECIDED],
    [
      isRestored && room.phase === 'turn_selecting',
      lockText || `服务器已恢复第 ${room.round} 回合的卡维特权威战局。`,
    ],
    [room.phase === 'turn_resolving', '双方已锁定，服务器正在同步结算。'],
    [isLocked, tellWait(battle, room)],
    [isSending(battle), battle.round === roundBefore ? IN_STEP : ''],
  ];
  battle.actionUiMessage = notices.find(([holds]) => holds)?.[1] ?? battle.actionUiMessage;
  return true;
}

/** A boss room's sides are no player's own, and wait for its owner alone. Answers whether somebody has gone or come back. */
function notePresence(battle: DuelBattle, room: OnlineRoom): boolean {
  const { onlineAbsentSides: before = [], onlineOwnerIsAway: wasAway = false } = battle;
  const isAway = (side: SeatSide): boolean => isSeatAway(seatOf(room, side));
  const isBossRoom = isKarveltRoom(room);
  const absent = isBossRoom ? [] : DUEL_SIDES.filter(isAway);
  battle.onlineAbsentSides = absent;
  battle.onlineOwnerIsAway = isBossRoom && isAway(room.ownerSide);
  return absent.join() !== before.join() || battle.onlineOwnerIsAway !== wasAway;
}

/** What is said to whoever has locked his turn. */
const tellWait = ({ onlineAbsentSides }: DuelBattle, room: OnlineRoom): string =>
  onlineAbsentSides?.length ? tellOpponentIsAway(room) : '行动已锁定，等待对方锁定或服务器结算。';

export const viewerOfSeat = (seat: OnlineSide): DuelSide | 'spectator' =>
  seat === 'spectator' ? seat : sideOfSeat(seat);

/** A boss room has no locks. */
export function isSeatLocked(battle: DuelBattle, room: OnlineRoom, seat: OnlineSide): boolean {
  if (isGauntletRoom(battle, room) || !isTurnPhase(room)) return false;
  return room.turnState.locks[sideOfSeat(seat)] || room.localPendingLock === true;
}

type Report = (turn: number) => void;

const IN_STEP = '服务器已同步，请选择或锁定本回合手札。';

const sideOfSeat = (seat: OnlineSide): DuelSide => (seat === 'right' ? 'right' : 'left');

const isSending = ({ actionUiMessage }: DuelBattle): boolean =>
  /正在(?:提交|发送)联机行动/.test(actionUiMessage);

function catchUp(battle: DuelBattle, room: OnlineRoom, side: DuelSide, report?: Report): void {
  if (!applyOnlineResolvedTurnToBattle(battle, room, side, report))
    makeUpMissedTurns(battle, room, side, report);
  setDuelRound(battle, Math.max(battle.round, room.round - 1));
  if (battle.onlinePlayerSide !== 'spectator') clearDuelSelectedHandActions(battle, side);
  battle.pendingAction = null;
  battle.currentAction = null;
  battle.cpuAction = null;
  battle.currentActions = [];
  battle.cpuActions = [];
  battle.actionChoices = [];
  battle.handCandidates = [];
}

/** After a reload, or for whoever comes late. Where the owner reports, his record may still lack the last turn. */
function makeUpMissedTurns(battle: DuelBattle, room: OnlineRoom, side: DuelSide, report?: Report): void {
  const { lastResolvedTurn } = room.reviewState;
  if (lastResolvedTurn) adoptTactics(battle, lastResolvedTurn);
  const isNewer = (room.battleState?.authoritativeTurn ?? 0) > battle.round;
  if (isNewer && applyOnlineAuthoritativeResourceState(battle, room))
    applyOnlineResolvedTurnToBattle(battle, room, side, report);
}
