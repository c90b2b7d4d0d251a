// What a viewer must not see yet.
import { DUEL_SIDES } from '../../duel/types.ts';
import { isKarveltRoom } from '../room/kinds.ts';
import { hasBothLockedActions } from '../room/phases.ts';
import { type OnlineSide, otherSide } from '../sides.ts';
import type { OnlineRoom } from '../types.ts';

/** Blanks it in place, so give it a copy. */
export function hideFromViewer(copy: OnlineRoom, viewer: OnlineSide | ''): OnlineRoom {
  if (copy.phase === 'turn_selecting' && !hasBothLockedActions(copy))
    for (const side of DUEL_SIDES)
      if (viewer === 'spectator' || side === otherSide(viewer)) copy.turnState.actions[side] = [];
  if (isKarveltRoom(copy) && viewer !== 'karvelt1')
    delete copy.battleState?.resourceState?.karveltPrivateRuntimeState;
  return copy;
}
