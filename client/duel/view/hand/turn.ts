// Where the viewer stands in the coming turn. Hand, tray and edge all speak of this one reading.
import { sum } from '../../../../game/base/numbers.ts';
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { getDuelSelectedResourcePreview } from '../../../../game/duel/hand/play/forecast.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import type { DuelBattle, DuelResource, DuelSide, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { isOnlineDuelModeActive } from '../../battle-page/battle-page.ts';

export interface Turn {
  side: DuelSide;
  actor: DuelResource;
  picks: readonly SelectedHandEntry[];
  /** What the picks will cost, and what will be left. */
  pickedCe: number;
  ceLeft: number;
  /** So many cards must go before any can be picked. */
  toDiscard: number;
  /** The turn ends by being locked in a room. A gauntlet is played here even when a room looks on. */
  endsByLock: boolean;
  isLocked: boolean;
}

export function readTurn(battle: DuelBattle): Turn {
  const { actor, actorSide: side } = getDuelSideResources(battle);
  const picks = getDuelSelectedHandActions(battle, side);
  const pickedCe = sum(picks.map(({ ceCost }) => ceCost));
  const endsByLock = isOnlineDuelModeActive() && !battle.karveltGauntlet?.online;
  return {
    side,
    actor,
    picks,
    pickedCe,
    ceLeft: getDuelSelectedResourcePreview(actor, battle)?.ce ?? Math.max(0, actor.ce - pickedCe),
    toDiscard: Math.max(0, battle.handState[side].pendingDiscardCount ?? 0),
    endsByLock,
    isLocked: endsByLock && state.duelModeState.localLocked,
  };
}
