// The little that the runtime reads of an online room.
import { recordOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import type { DuelSide } from '../../../game/duel/types.ts';
import type { SeatCharacter } from '../../../game/online/types.ts';

export interface RoomSnapshot {
  roomId?: string;
  /** All peers of the room share it. */
  battleSeed?: string;
  players?: Partial<Record<DuelSide, SeatCharacter>>;
}

/** Who settled the room's last turn. */
export function getOnlineAuthoritativeResolverSide(room?: unknown): DuelSide | 'server' {
  const { reviewState, battleState } = recordOf(room);
  const named =
    recordOf(recordOf(reviewState).lastResolvedTurn).authoritativeResolverSide ||
    recordOf(battleState).authoritativeResolverSide;
  const side = toSafeText(named).trim();
  return side === 'server' || side === 'right' ? side : 'left';
}
