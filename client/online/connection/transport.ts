// An operation on a server's room: from the choice of the server to the viewer's copy of the room that it answers.
import { type JsonRecord, listOf } from '../../../game/base/json.ts';
import type { OnlineRequestEnvelope, RoomOperation } from '../../../game/online/protocol.ts';
import { normalizeRoom } from '../../../game/online/room/read-room.ts';
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import { type OnlineSide, readSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import type { OnlineBackendSettings, OperationOptions } from '../requests.ts';
import { canAdoptReturnedRoom, shownRoom, uiState } from '../state.ts';
import {
  buildEnvelope,
  describeRequest,
  exchange,
  loggedFailure,
  type Reply,
  type RoomRequest,
} from './exchange.ts';
import { ensureRemoteServerCompatibility, findServer } from './handshake.ts';
import { remember } from './remembered.ts';
import { getBackendSettings } from './settings.ts';
import { mergeOnlinePrivateState, snapshot } from './viewer-copy.ts';

/** For every operation that answers a room. */
export async function remoteOperation(
  operation: RoomOperation,
  request: RoomRequest = {},
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  const { settings, envelope, reply } = await ask(operation, request, options);
  const namedSide = readSide(reply.side) || readSide(reply.viewerSide);
  const unchanged = operation === 'getRoom' && reply.notModified === true && shownRoom(envelope.roomId);
  if (unchanged) return snapshot(unchanged, namedSide || envelope.side || 'spectator');

  const room = roomOf(reply, envelope);
  // Whoever only looks, and is found nowhere in the room, has been sent out of it.
  const claimedSide = operation === 'getRoom' ? '' : envelope.side;
  const side = getPlayerSide(room, envelope.playerId) || namedSide || room.viewerSide || claimedSide;
  if (side) adopt(room.roomId, side, envelope, settings);
  return snapshot(room, side);
}

/** The rows as the server has sent them. */
export async function listLobbyRooms(
  payload: JsonRecord,
  options: OperationOptions = {},
): Promise<readonly unknown[]> {
  const { reply } = await ask('listLobbyRooms', { payload }, options);
  return listOf(reply.rooms);
}

async function ask(operation: RoomOperation, request: RoomRequest, options: OperationOptions) {
  const settings = getBackendSettings(options);
  const server = await findServer(settings);
  await ensureRemoteServerCompatibility(server);
  const envelope = buildEnvelope(operation, request, options);
  return { settings, envelope, reply: await exchange(envelope, server, options.timeoutMs) };
}

function roomOf(reply: Reply, envelope: OnlineRequestEnvelope): OnlineRoom {
  const room = normalizeRoom(reply.room ?? reply.snapshot, Date.now());
  if (!room) throw loggedFailure(new Error('联机服务器没有返回房间。'), describeRequest(envelope));
  return mergeOnlinePrivateState(room, reply.privateState);
}

function adopt(
  roomId: string,
  side: OnlineSide,
  { operation, playerId }: OnlineRequestEnvelope,
  settings: OnlineBackendSettings,
): void {
  // Remembered anew at every poll, the room would push all else out of the debug log within two minutes.
  const isOldNews = operation === 'getRoom' && uiState.playerId === playerId && uiState.side === side;
  if (roomId && !isOldNews && canAdoptReturnedRoom(operation, roomId))
    remember(roomId, playerId, side, settings);
}
