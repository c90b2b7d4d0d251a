// An operation goes to the server, or is carried out on the room in this browser's storage by the rules that the
// server has too.
import type { JsonRecord } from '../../../game/base/json.ts';
import type { RoomOperation } from '../../../game/online/protocol.ts';
import type { Caller, RuleOutcome } from '../../../game/online/rules/caller.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { getOrCreatePlayerId } from '../connection/identities.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { remoteOperation } from '../connection/transport.ts';
import { snapshot } from '../connection/viewer-copy.ts';
import { requireLocalRoom, withRoomToItself, writeLocalRoom } from '../local-rooms.ts';
import type { OperationOptions } from '../requests.ts';
import { uiState } from '../state.ts';

/**
 * Carries out a room operation in one of two places. perform asks shouldUseRemote, then either
 * sends the operation's name and payload or runs its local rule on the stored room, so a single
 * call uses one half of an Operation and not the other. Locally, callerOf settles who is acting,
 * and the rule gets that caller together with the current time.
 */
export type LocalRule = (room: OnlineRoom, caller: Caller, now: number) => RuleOutcome;

export interface Operation {
  name: RoomOperation;
  payload?: JsonRecord;
  local: LocalRule;
}

export async function perform(
  roomId: string,
  { name, payload, local }: Operation,
  options: OperationOptions,
): Promise<OnlineRoom> {
  return shouldUseRemote(options)
    ? send(roomId, name, payload, options)
    : applyLocally(roomId, local, options);
}

export function send(
  roomId: string,
  name: RoomOperation,
  payload: JsonRecord | undefined,
  options: OperationOptions,
): Promise<OnlineRoom> {
  return remoteOperation(name, { roomId, payload: payload ?? {} }, options);
}

/** Nothing is awaited between reading and writing, so no two operations cross. */
export function applyLocally(
  roomId: string,
  rule: LocalRule,
  options: OperationOptions,
): Promise<OnlineRoom> {
  const caller = callerOf(options);
  return withRoomToItself(roomId, () => {
    const room = requireLocalRoom(roomId);
    // The rule works on the room object itself and says whether it changed it: an unchanged room
    // is not written, and a rule that throws skips the write altogether. The side it returns is
    // the one the snapshot is made for.
    const { side, changed } = rule(room, caller, Date.now());
    return snapshot(changed ? writeLocalRoom(room) : room, side);
  });
}

export function callerOf({ playerId, side }: OperationOptions): Caller {
  return { playerId: playerId || uiState.playerId || getOrCreatePlayerId(), side: side || uiState.side };
}
