// What the runtime asks of the other wings: the AI and the online room.

import type { JsonRecord } from '../../../game/base/json.ts';
import type { BattleAssistRequest } from '../../../game/duel/reports/battle-assist.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import type { RoomSnapshot } from './online-room.ts';
import type { Fighters } from './view-port.ts';

export interface DuelNeighbours {
  saveAiProviderSettings(): void;
  getAiProviderMode(): string;
  /** Without `requireRemote` it may answer with a text that was put together on this device. */
  requestDuelAiAssistWithFallback(
    request: BattleAssistRequest,
    options: { requireRemote: boolean },
  ): Promise<JsonRecord>;
  buildDuelAiFailureMessage(error: unknown, options: { taskLabel: string }): string;

  /** Lends the players' own characters to the pool, and answers both fighters where the room names both. */
  admitRoomFighters(snapshot: RoomSnapshot): Fighters | undefined;
  /** Tells the room of a round of an online gauntlet, which this device has settled. */
  reportOnlineTurn(battle: DuelBattle): void;
  /** Brings the battle in line with the room as that seat sees it, and draws it. */
  syncOnlineRoomState(room: OnlineRoom, seat: OnlineSide): void;
}

let connected: DuelNeighbours | undefined;

export function connectDuelNeighbours(all: DuelNeighbours): void {
  connected = all;
}

export function neighbours(): DuelNeighbours {
  if (!connected) throw new Error('The duel runtime is not connected yet.');
  return connected;
}
