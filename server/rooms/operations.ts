// What can be asked at the room endpoint. Most of it is a rule of the room as the page has it too; here stands only
// what a server must add. Every request is answered in one synchronous step, so none sees another half done.
import { recordFor, recordOf } from '../../game/base/json.ts';
import {
  ONE_GAME_ONLY,
  ONLINE_PROTOCOL,
  REQUIRED_SERVER_BUILD_VERSION,
} from '../../game/online/constants.ts';
import { cutText } from '../../game/online/fields.ts';
import {
  type LobbyRoomEntry,
  type OnlineRequestEnvelope,
  type OnlineRoomReply,
  type OnlineServerPing,
  RANKED_CAPABILITIES,
  REQUIRED_CAPABILITIES,
  type RoomOperation,
} from '../../game/online/protocol.ts';
import { isKarveltRoom, isPointsCompetitionRoom, isTurnPhase } from '../../game/online/room/kinds.ts';
import { resetRoomToPreparingForNewGame } from '../../game/online/room/phases.ts';
import { buildCompetitionResultPayload } from '../../game/online/room/read-battle.ts';
import { getPlayerSide } from '../../game/online/room/seats.ts';
import { authorizeSide, RoomRefusal } from '../../game/online/rules/caller.ts';
import { addPostBattleComment, startCompetition } from '../../game/online/rules/competition.ts';
import {
  kickPlayer,
  leaveRoom,
  rematch,
  resetToPreparing,
  watchRoom,
} from '../../game/online/rules/entering.ts';
import { reportTurnState } from '../../game/online/rules/reports.ts';
import { isBotId } from '../../game/online/sides.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import type { Account } from '../accounts/store.ts';
import { ensureDuelDocuments } from '../duel-documents.ts';
import { Refusal, requireMemory } from '../http.ts';
import { battleCommand } from './commands.ts';
import { followChange, followTime, noteCall } from './course.ts';
import { type Hall, requireRoom } from './hall.ts';
import { listLobbyRooms, publishRoomToLobby } from './lobby.ts';
import type { Operation, RoomRequest } from './request.ts';
import { createRoom, fillBots, join, lock, select } from './seating.ts';
import { viewRoom } from './view.ts';

export type RoomAnswer =
  | OnlineRoomReply
  | OnlineServerPing
  | { ok: true; rooms: LobbyRoomEntry[] }
  | typeof NOT_MODIFIED
  | typeof AS_TOLD;

/** The caller is to hear once more what he has heard of this revision. */
export const AS_TOLD = Symbol('as told');

/**
 * Throws a `Refusal` or a `RoomRefusal`, and has changed nothing then. `toldRevision` is that of an answer which can
 * be given again.
 */
export function operate(
  hall: Hall,
  envelope: OnlineRequestEnvelope,
  card?: Account,
  toldRevision?: number,
): RoomAnswer {
  const { operation, roomId, playerId, side, payload } = envelope;
  if (operation === 'ping') return PING;
  followTime(hall);
  if (operation === 'listLobbyRooms') return { ok: true, rooms: listLobbyRooms(hall) };
  if (isBotId(playerId) || (!playerId && operation !== 'getRoom'))
    throw new RoomRefusal('INVALID_REQUEST', '玩家身份无效。');
  ensureDuelDocuments();
  if (operation === 'createRoom') {
    requireMemory();
    return viewRoom(createRoom(hall, playerId, card, recordOf(payload.room)), playerId);
  }

  const kept = requireRoom(hall, roomId);
  const { room } = kept;
  const now = hall.now();
  kept.askedAt = now;
  noteCall(kept, playerId, now);
  if (isUpToDateSpectator(room, envelope)) return NOT_MODIFIED;
  if (operation === 'getRoom' && toldRevision === room.revision) return AS_TOLD;
  // A duel under way is to end, and whoever does not fight can still look and leave.
  if (!isTurnPhase(room) && operation !== 'getRoom' && operation !== 'leaveRoom') requireMemory();
  const { changed } = OPERATIONS[operation]({ kept, room, caller: { playerId, side }, card, payload, now });
  if (changed) followChange(hall, kept);
  return viewRoom(kept, playerId);
}

const NOT_MODIFIED = { ok: true, notModified: true, side: 'spectator' } as const;

/** Only a spectator's page says which room it has. */
function isUpToDateSpectator(
  room: OnlineRoom,
  { operation, playerId, payload }: OnlineRequestEnvelope,
): boolean {
  const isCurrent = operation === 'getRoom' && payload.knownRevision === room.revision;
  return isCurrent && getPlayerSide(room, playerId) === 'spectator';
}

/** The page connects only to a server that names all of these. It checks nothing behind them. */
const PING: OnlineServerPing = {
  ok: true,
  protocol: ONLINE_PROTOCOL,
  workerBuildVersion: REQUIRED_SERVER_BUILD_VERSION,
  capabilities: recordFor(
    [...REQUIRED_CAPABILITIES, 'localProcessSerialization', ...RANKED_CAPABILITIES],
    () => true,
  ),
};

const OPERATIONS: Readonly<
  Record<Exclude<RoomOperation, 'ping' | 'listLobbyRooms' | 'createRoom'>, Operation>
> = {
  getRoom: () => ({ changed: false }),
  joinRoom: join,
  watchRoom: ({ room, caller: { playerId }, payload, now }) =>
    watchRoom(room, { playerId, displayName: cutText(40, recordOf(payload.spectator).displayName) }, now),
  selectCharacter: select,
  lockCharacter: lock,
  fillKarveltBots: fillBots,
  startCompetitionRoom: ({ room, caller, now }) => startCompetition(room, caller, now),
  battleCommand,
  reportTurnState: reportBossTurn,
  reportCompetitionBattleResult: comment,
  rematch: ({ room, caller, now }) => rematch(mayBeginAgain(room), caller, now),
  resetToPreparing: ({ room, caller, now }) => resetToPreparing(mayBeginAgain(room), caller, now),
  kickPlayer: kick,
  leaveRoom: ({ room, caller, now }) => leaveRoom(room, caller, now),
  publishRoomToLobby,
  lockTurn: refuseOlderProtocol,
  unlockTurn: refuseOlderProtocol,
  unlockCharacter: refuseOlderProtocol,
  resolveTurnIfReady: refuseOlderProtocol,
};

/** In characters of JSON. The room repeats it to each of its players with every change; a long raid comes to half. */
const LARGEST_REPORT = 2_000_000;

function reportBossTurn({ room, caller, payload, now }: RoomRequest) {
  if (!isKarveltRoom(room)) throw new RoomRefusal('NOT_ALLOWED', '本房间的回合由服务器结算，不接受上报。');
  if (JSON.stringify(payload).length > LARGEST_REPORT)
    throw new Refusal(413, 'REPORT_TOO_LARGE', '上报的战况过大，房间无法保存。');
  const { round } = room;
  const outcome = reportTurnState(room, caller, payload, now);
  if (room.round !== round) room.battleRevision += 1;
  return outcome;
}

/** Of a page's word on the result, only the player's comment counts. */
function comment({ room, caller, payload, now }: RoomRequest) {
  const { side, playerId } = authorizeSide(room, caller);
  if (room.phase !== 'reviewing') throw new RoomRefusal('WRONG_PHASE', '比赛尚未结束，胜负由服务器判定。');
  const text = buildCompetitionResultPayload(payload).postBattleComment;
  addPostBattleComment(room, { side, playerId, text }, now);
  return { changed: text !== '' };
}

function kick({ room, caller, payload, now }: RoomRequest) {
  const wasReviewing = room.phase === 'reviewing';
  const outcome = kickPlayer(wasReviewing ? mayBeginAgain(room) : room, caller, payload.targetSide, now);
  if (wasReviewing) resetRoomToPreparingForNewGame(room);
  return outcome;
}

/** Else whoever is losing starts again. */
function mayBeginAgain(room: OnlineRoom): OnlineRoom {
  if (room.competitionRoom && isTurnPhase(room))
    throw new RoomRefusal('WRONG_PHASE', '比赛进行中，不能重新开始。');
  // Once all have left, only the result remains.
  const hasPlayed = room.battleState ?? room.reviewState.competitionResult;
  if (isPointsCompetitionRoom(room) && hasPlayed) throw new RoomRefusal('NOT_ALLOWED', ONE_GAME_ONLY);
  return room;
}

function refuseOlderProtocol(): never {
  throw new RoomRefusal('INVALID_REQUEST', '本房间不支持该操作，锁定后不能撤回。');
}
