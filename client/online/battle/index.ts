// The duel's side of online play: its members of `VeskDuelRuntime`, and what the runtime below asks of a room.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { snapshotOnlineResourceStateForReport } from '../../../game/online/battle/snapshot.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { duelRuntime } from '../../duel/runtime/namespace.ts';
import { admitRoomFighters } from './characters.ts';
import { getSelectedOnlineActionSnapshots } from './picks.ts';
import { reportOnlineTurn } from './reporting.ts';
import { clearOnlineDuelBattle, syncOnlineRoomState, syncOnlineSpectatorActions } from './sync.ts';

export {
  clearOnlineDuelBattle,
  getSelectedOnlineActionSnapshots,
  syncOnlineRoomState,
  syncOnlineSpectatorActions,
};

export const onlineRuntime = {
  getSelectedOnlineActionSnapshots,
  // Without a battle, or with one that has no resource state yet, the answer is null and the
  // imported function is not called.
  snapshotOnlineResourceStateForReport: (battle?: DuelBattle | null) =>
    battle?.resourceState ? snapshotOnlineResourceStateForReport(battle) : null,
  syncOnlineRoomState,
  syncOnlineSpectatorActions,
  clearOnlineDuelBattle,
};

/**
 * Kept apart from `onlineRuntime`, so the publish below does not spread this object; it is reached
 * by importing it.
 */
export const roomNeighbours = { admitRoomFighters, reportOnlineTurn, syncOnlineRoomState };

// Later spreads win: a member of `onlineRuntime` replaces one of the same name in `duelRuntime`,
// and both replace what the namespace already held. Members published earlier under other names
// survive.
publish('VeskDuelRuntime', { ...lookUp('VeskDuelRuntime'), ...duelRuntime, ...onlineRuntime });
