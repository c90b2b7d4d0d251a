// One request to a room that exists, with all that an operation needs to answer it.
import type { JsonRecord } from '../../game/base/json.ts';
import type { Caller } from '../../game/online/rules/caller.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import type { Account } from '../accounts/store.ts';
import type { KeptRoom } from './hall.ts';

export interface RoomRequest {
  kept: KeptRoom;
  room: OnlineRoom;
  caller: Caller;
  /** The login card whose token came with the request. */
  card: Account | undefined;
  payload: Readonly<JsonRecord>;
  now: number;
}

/** It refuses before it has changed anything. */
export type Operation = (request: RoomRequest) => { changed: boolean };
