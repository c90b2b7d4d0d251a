// What somebody who only watches is shown in place of a hand: the cards that were locked or played last.
import { recordFor } from '../../base/json.ts';
import { normalizeOnlineResolvedActions, type OnlinePlanEntry } from '../../duel/round/online-plan.ts';
import { DUEL_SIDES, type DuelBattle, type PerSide } from '../../duel/types.ts';
import { KARVELT_SLOTS } from '../../gauntlet/challenge.ts';
import { isKarveltRoom } from '../room/kinds.ts';
import type { OnlineRoom, Plans } from '../types.ts';

/**
 * Decides which cards a watcher sees and stores them on the battle as spectatorActions. The source
 * depends on the kind of room: a gauntlet looks among the challengers' and the boss's actions, any
 * other room among the locked or last resolved plans. In a gauntlet the stored value also serves
 * as memory, for it is shown again when the room has no cards to offer.
 */
export function showSpectatorActions(battle: DuelBattle, room: OnlineRoom): PerSide<OnlinePlanEntry[]> {
  battle.onlineSpectator = true;
  battle.actionUiMessage = isGauntletRoom(battle, room)
    ? '观战模式：只读取卡维特挑战者与摩沃恩的实际手札。'
    : '观战模式：只读取双方锁定的实际手札。';
  return showPlayedCards(battle, room);
}

export function showPlayedCards(battle: DuelBattle, room: OnlineRoom): PerSide<OnlinePlanEntry[]> {
  const isGauntlet = isGauntletRoom(battle, room);
  const plans = isGauntlet ? findGauntletCards(battle, room) : findLockedCards(room);
  // Between two reports of a boss room, the last cards stay.
  const kept = isGauntlet && !plans ? battle.spectatorActions : undefined;
  // In an ordinary room nothing is kept, so without plans both sides get empty lists and the
  // former cards disappear.
  battle.spectatorActions =
    kept ??
    recordFor(DUEL_SIDES, (side) => normalizeOnlineResolvedActions(plans?.[side] ?? [], side, battle));
  return battle.spectatorActions;
}

export function isGauntletRoom(battle: DuelBattle, room: OnlineRoom): boolean {
  return battle.karveltGauntlet?.online === true || isKarveltRoom(room);
}

function findGauntletCards(battle: DuelBattle, { turnState, battleState }: OnlineRoom): Plans | undefined {
  const played = [turnState, battleState].map((holder) => holder?.karveltActions ?? {});
  // A challenger who has fallen leaves his last cards in the room.
  const onField = KARVELT_SLOTS[battle.karveltGauntlet?.currentIndex ?? 0] ?? 'karvelt1';
  // The slot now on the field comes first, in the turn state and then in the battle state. Only if
  // both are empty are the cards of all slots joined.
  const left = firstFilled([
    ...played.map((actions) => actions[onField]),
    ...played.map((actions) => Object.values(actions).flat()),
  ]);
  const right = firstFilled([turnState.bossActions, battleState?.bossActions, battleState?.morvaneActions]);
  // Undefined, not two empty lists, tells the caller to keep the last cards. One filled side is
  // enough to replace both.
  return left.length + right.length > 0 ? { left, right } : undefined;
}

function findLockedCards({
  turnState,
  battleState,
  reviewState: { lastResolvedTurn },
}: OnlineRoom): Plans | undefined {
  const frame = battleState?.spectatorFrame ?? lastResolvedTurn?.spectatorFrame;
  // A published frame goes before everything else. Failing that, a plan is shown only once both
  // sides have locked, so neither choice is seen while the other is still open.
  if (frame?.published && frame.actions) return frame.actions;
  if (turnState.locks.left && turnState.locks.right) return turnState.actions;
  return lastResolvedTurn?.turn ? lastResolvedTurn.actions : undefined;
}

/**
 * Empty lists are passed over like absent ones: from [], undefined and [a] comes [a].
 */
function firstFilled<Entry>(lists: (Entry[] | undefined)[]): Entry[] {
  return lists.find((entries) => entries?.length) ?? [];
}
