// Coming into a room, leaving it, being sent out, and beginning again.
import type { DuelSide } from '../../duel/types.ts';
import { MAX_ONLINE_SPECTATORS } from '../constants.ts';
import {
  isFormalCompetitionRoom,
  isKarveltRoom,
  isPointsCompetitionRoom,
  isTurnPhase,
} from '../room/kinds.ts';
import { appendLog } from '../room/log.ts';
import { resetRoomToPreparingForNewGame } from '../room/phases.ts';
import {
  createEmptyPlayer,
  type Entrant,
  findSeat,
  getPlayerSide,
  makePlayer,
  makeSpectator,
  putSeat,
  seatsOf,
} from '../room/seats.ts';
import {
  isKarveltSide,
  normalizePlayableOnlineSide,
  normalizeSide,
  type SeatSide,
  seatName,
} from '../sides.ts';
import type { OnlinePlayer, OnlineRoom } from '../types.ts';
import {
  authorizeSide,
  type Caller,
  changed,
  RoomRefusal,
  type RuleOutcome,
  speaksForOwner,
  unchanged,
} from './caller.ts';
import { assertKarveltCharacterAvailable } from './choosing.ts';
import { forfeit } from './competition.ts';

/** Who holds a seat already gets it back as he left it. */
export function joinRoom(room: OnlineRoom, entrant: Entrant, now: number): RuleOutcome {
  const { playerId } = entrant;
  const held = findSeat(room, playerId);
  // Comes before the search for a free seat, so a player gets back into a full room. The character
  // that he sends along this time is not read.
  if (held) return reconnect(room, held, now);

  const isFormal = isFormalCompetitionRoom(room);
  const named = isFormal ? { ...entrant, displayName: entrant.displayName || '玩家' } : entrant;
  // A seat without a playerId is free, and the first such one in the order of seatsOf is taken.
  // With left held and right empty, the newcomer sits right. A disconnected player still holds his
  // seat.
  const side = seatsOf(room).find((seat) => !seat.playerId)?.side;
  if (!side) {
    if (!isFormal)
      throw new RoomRefusal('ROOM_FULL', isKarveltRoom(room) ? '卡维特大陆房间已满。' : 'room full');
    addSpectator(room, named, now);
    const message = '比赛选手席已满，新连接进入观战席。';
    appendLog(room, { type: 'spectator_joined', message, side: 'spectator', playerId }, now);
    return changed(room, 'spectator', now);
  }
  // Asked before anything is altered, so that a refusal leaves both the spectators and the seats
  // as they were.
  assertKarveltCharacterAvailable(room, entrant.character?.characterId ?? '', side);
  // A spectator who takes a seat stops being one. Otherwise the same id would stand in both
  // places.
  removeSpectator(room, playerId);
  putSeat(room, makePlayer(side, named, now));
  appendLog(room, { type: 'player_joined', message: describeArrival(room, side), side, playerId }, now);
  return changed(room, side, now);
}

export function watchRoom(room: OnlineRoom, entrant: Entrant, now: number): RuleOutcome {
  const { playerId } = entrant;
  // The other half of that rule: an id that holds a seat cannot also watch.
  if (findSeat(room, playerId))
    throw new RoomRefusal('NOT_ALLOWED', '当前身份已经是选手，请用新的观战入口进入观战。');
  addSpectator(room, entrant, now);
  appendLog(room, { type: 'spectator_joined', message: '观战者已进入房间。', playerId }, now);
  return changed(room, 'spectator', now);
}

/** A stranger's leaving changes nothing: he may have been kicked, and the seat that he claims be another's. */
export function leaveRoom(room: OnlineRoom, { playerId }: Caller, now: number): RuleOutcome {
  const seat = findSeat(room, playerId);
  if (!seat) {
    // An empty side means that the id is neither seated nor watching.
    if (!getPlayerSide(room, playerId)) return unchanged('');
    removeSpectator(room, playerId);
    appendLog(room, { type: 'spectator_left', message: '观战者已退出观战。' }, now);
    return changed(room, 'spectator', now);
  }
  // The seat is only marked. Its playerId and character stay, and by that id joinRoom finds it
  // again.
  seat.connected = false;
  // False outside a points room, otherwise the leaver's side.
  const rankedSide = isPointsCompetitionRoom(room) && normalizePlayableOnlineSide(seat.side);
  // In a points room, leaving during a turn phase is a lost battle, and the room goes on to its
  // review. Leaving during the review changes no phase, so the result can still be read. In all
  // other cases, such as a points room that is still preparing, the room ends.
  if (rankedSide && isTurnPhase(room)) forfeit(room, rankedSide, now);
  else if (!rankedSide || room.phase !== 'reviewing') {
    room.phase = 'ended';
    appendLog(room, { type: 'room_ended', message: `${nameLeaver(room, seat.side)}离开，房间结束。` }, now);
  }
  return changed(room, seat.side, now);
}

export function rematch(room: OnlineRoom, caller: Caller, now: number): RuleOutcome {
  // Either player may ask for a rematch; there is no owner test here as there is in
  // resetToPreparing.
  const { side } = authorizeSide(room, caller);
  resetRoomToPreparingForNewGame(room);
  appendLog(
    room,
    { type: 'rematch', message: '已清空上一局状态，回到准备阶段，请双方重新选人。', side },
    now,
  );
  return changed(room, side, now);
}

export function resetToPreparing(room: OnlineRoom, caller: Caller, now: number): RuleOutcome {
  const seat = authorizeSide(room, caller);
  if (!speaksForOwner(room, seat)) throw new RoomRefusal('NOT_ALLOWED', '只有房主可以重回准备阶段。');
  resetRoomToPreparingForNewGame(room);
  appendLog(
    room,
    { type: 'reset_prepare', message: '房主已清空上一局状态，回到准备阶段，请双方重新选人。' },
    now,
  );
  return changed(room, seat.side, now);
}

/** Only the two seats can be emptied. Round, battle and review stay as they are. */
export function kickPlayer(room: OnlineRoom, caller: Caller, target: unknown, now: number): RuleOutcome {
  const seat = authorizeSide(room, caller);
  if (!speaksForOwner(room, seat)) throw new RoomRefusal('NOT_ALLOWED', '只有房主可以踢出玩家。');
  if (room.phase !== 'preparing' && room.phase !== 'reviewing')
    throw new RoomRefusal('WRONG_PHASE', '只有准备阶段或复盘阶段可以踢出玩家。');
  const named = normalizeSide(target);
  if (named === room.ownerSide) throw new RoomRefusal('NOT_ALLOWED', '不能踢出房主。');
  // A boss room gives no side at all, since its left player is only a mirror of the owner's seat.
  // A spectator as target becomes empty here too, and both are refused below.
  const targetSide: DuelSide | '' = isKarveltRoom(room) ? '' : normalizePlayableOnlineSide(named);
  // Read before the seat is emptied, because the log entry needs the id afterwards.
  const targetPlayerId = targetSide && room.players[targetSide].playerId;
  if (!targetSide || !targetPlayerId)
    throw new RoomRefusal('INVALID_REQUEST', '该位置当前没有可踢出的玩家。');

  putSeat(room, createEmptyPlayer(targetSide));
  // The plan lies in the turn state and not in the seat, so a new seat alone would leave it to the
  // next player.
  room.turnState.actions[targetSide] = [];
  // After a kick during the review the room waits for a new opponent.
  room.phase = 'preparing';
  const message = `${seatName(targetSide)}玩家已被房主移出房间。`;
  appendLog(room, { type: 'player_kicked', message, targetSide, targetPlayerId }, now);
  return changed(room, seat.side, now);
}

function reconnect(room: OnlineRoom, seat: OnlinePlayer, now: number): RuleOutcome {
  // Character and locks are not touched, nor is the phase: a player returns to the turn as it
  // stands now.
  const { side, playerId } = seat;
  seat.connected = true;
  seat.lastSeenAt = now;
  appendLog(
    room,
    { type: 'player_reconnected', message: `${seatName(side)}玩家已重新连接。`, side, playerId },
    now,
  );
  return changed(room, side, now);
}

/** The newest pushes out the oldest, but never the owner: a formal competition waits for him to start it. */
function addSpectator(room: OnlineRoom, entrant: Entrant, now: number): void {
  // Whoever comes again is first taken out, so he counts once and moves to the end as the newest.
  removeSpectator(room, entrant.playerId);
  const all = [...room.spectators, makeSpectator(entrant, now)];
  // If three were the limit, then owner, A and B with C arriving would make four, and A would go,
  // though the owner has been there longer. One removal is enough, because each call adds only
  // one.
  const oldest = all.find(({ playerId }) => playerId !== room.ownerPlayerId);
  room.spectators = all.length > MAX_ONLINE_SPECTATORS ? all.filter((each) => each !== oldest) : all;
}

function removeSpectator(room: OnlineRoom, playerId: string): void {
  room.spectators = room.spectators.filter((spectator) => spectator.playerId !== playerId);
}

function describeArrival(room: OnlineRoom, side: SeatSide): string {
  if (isKarveltSide(side)) return `${seatName(side)}已进入房间。`;
  return isFormalCompetitionRoom(room) ? `比赛${seatName(side)}选手已进入房间。` : 'joiner entered room';
}

function nameLeaver(room: OnlineRoom, side: SeatSide): string {
  // The blank at the end matches the one that seatName puts after a number, as the same message is
  // built on both.
  if (isKarveltSide(side)) return side === 'karvelt1' ? '卡维特房主 ' : seatName(side);
  return side === room.ownerSide ? '房主' : '加入者';
}
