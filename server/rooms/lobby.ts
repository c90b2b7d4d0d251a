// The lobby of this server's hall.
import type { LobbyRoomEntry } from '../../game/online/protocol.ts';
import { listLobby, publishRoom } from '../../game/online/rules/lobby.ts';
import type { Hall } from './hall.ts';
import type { Operation } from './request.ts';

/**
 * Anything but the boolean true, such as 1 or a missing field, goes on as false.
 */
export const publishRoomToLobby: Operation = ({ room, caller, payload, now }) =>
  publishRoom(room, caller, payload.published === true, now);

/**
 * Of each KeptRoom the room alone goes on, without its card ids or salt.
 */
export const listLobbyRooms = ({ rooms }: Hall): LobbyRoomEntry[] =>
  listLobby([...rooms.values()].map(({ room }) => room));
