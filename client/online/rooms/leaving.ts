// After a game: playing again, sending the other player out, or going.
import * as rules from '../../../game/online/rules/entering.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { stopPolling } from '../connection/errands.ts';
import { clearRemembered } from '../connection/remembered.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { readLocalRoom } from '../local-rooms.ts';
import type { OperationOptions } from '../requests.ts';
import { applyLocally, type LocalRule, perform, send } from './backends.ts';

/**
 * Handles what can follow a game. Rematch, reset and kick each pair an operation name with a local
 * rule and leave the choice of place to perform. leaveRoom chooses for itself, because its two
 * paths answer differently and both must end with the remembered room cleared.
 */
export function rematch(roomId: string, options: OperationOptions = {}): Promise<OnlineRoom> {
  return perform(roomId, { name: 'rematch', local: rules.rematch }, options);
}

export function resetToPreparing(roomId: string, options: OperationOptions = {}): Promise<OnlineRoom> {
  return perform(roomId, { name: 'resetToPreparing', local: rules.resetToPreparing }, options);
}

export function kickPlayer(
  roomId: string,
  targetSide: OnlineSide = 'right',
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  const local: LocalRule = (room, caller, now) => rules.kickPlayer(room, caller, targetSide, now);
  return perform(roomId, { name: 'kickPlayer', payload: { targetSide }, local }, options);
}

/** The page forgets the room whether or not the room hears of it. Only a server answers with the room. */
export async function leaveRoom(
  roomId: string,
  options: OperationOptions = {},
): Promise<Partial<OnlineRoom>> {
  try {
    // The await is needed: without it the finally block would run while the request was still
    // under way, and the room would be forgotten before the server had answered.
    if (shouldUseRemote(options)) return await send(roomId, 'leaveRoom', {}, options);
    // A room that is already gone from storage is no error; there is nothing to leave, and the
    // page still forgets it.
    if (readLocalRoom(roomId)) await applyLocally(roomId, rules.leaveRoom, options);
    stopPolling();
    return {};
  } finally {
    clearRemembered();
  }
}
