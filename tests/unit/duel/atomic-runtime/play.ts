// The steps of a settlement that concern authored effects, in their order, without a price or a blow.
import {
  applyCustomAtomicPostRuntime,
  settleCustomAtomicTimers,
  settleCustomAtomicTurnEndEffects,
} from '../../../../game/duel/atomic-runtime/aftermath.ts';
import { prepareCustomAtomicRuntime } from '../../../../game/duel/atomic-runtime/compile.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import { applyDuelSummonAction } from '../../../../game/duel/summons/summoning.ts';
import type { DuelBattle, DuelSide, PlayedCard } from '../../../../game/duel/types.ts';

/**
 * `rest` lands beside `tool` and `params`, which is where trigger, target and id belong.
 */
export const use = (tool: string, params: object = {}, rest: object = {}) => ({ tool, params, ...rest });

export const cardWith = (effectTools: unknown[], rest: Partial<PlayedCard> = {}): PlayedCard => ({
  id: 'written',
  effectTools,
  ...rest,
});

/**
 * Timers settle before the card is compiled, so a due timer can change what the card meets. The
 * summon comes before the post effects, and turn-end effects come last.
 */
export function play(
  battle: DuelBattle,
  card: PlayedCard | unknown[],
  { side = 'left', missed = false }: { side?: DuelSide; missed?: boolean } = {},
) {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const timers = settleCustomAtomicTimers(actor, opponent, battle);
  const compiled = prepareCustomAtomicRuntime(
    Array.isArray(card) ? cardWith(card) : card,
    {},
    actor,
    opponent,
    battle,
  );
  const { action, runtime } = compiled;
  // A blocked card summons nothing and runs no later effects, but timers settled above stay
  // settled.
  if (runtime.blocked) return { ...compiled, timers, results: [] };
  applyDuelSummonAction(action, actor, battle);
  const post = applyCustomAtomicPostRuntime(runtime, actor, opponent, battle, { missed, action });
  // Only an explicit false holds turn-end effects back; a card without the flag counts as its
  // side's last.
  if (action.selectedLast !== false) settleCustomAtomicTurnEndEffects(actor, opponent, battle);
  return {
    ...compiled,
    timers,
    results: post.map((report) => ('result' in report ? report.result : report)),
  };
}

/**
 * Replaces the side's whole selection. The entries cost nothing and are marked for the coming
 * round, `battle.round + 1`.
 */
export function pick(battle: DuelBattle, side: DuelSide, ...cards: PlayedCard[]): void {
  battle.selectedHandActions[side] = cards.map((action) => ({
    id: action.id,
    actionId: action.id,
    cardInstanceId: '',
    label: action.id,
    action,
    apCost: 0,
    ceCost: 0,
    source: 'existing-action-pool',
    status: '',
    selectedRound: battle.round + 1,
    side,
  }));
}
