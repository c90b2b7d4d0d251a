// Both sides lock their plans at the same moment, but play them one after the other. So that a guard also counts
// against the side that acts first, the defence of every locked card joins its side's context before any card is
// played, provided that the card can still be paid when its turn comes. That is tried out on a shadow of the battle.

import { roundStored } from '../../base/numbers.ts';
import { isHpCostLethal, isPassAction } from '../actions/kinds.ts';
import { collectDuelMechanicsForAction, mergeDuelMechanicEffects } from '../actions/mechanics.ts';
import { describePlace, orderDuelPlan } from '../actions/plan-order.ts';
import { getActionLabel, withSameWords } from '../actions/words.ts';
import { TOLERANCE } from '../field/atomic-conditions.ts';
import { getDuelBlockIncomingHpScale, guardsByBlock } from '../field/card-block.ts';
import { getActiveTemporaryTechniqueGrants } from '../field/grants.ts';
import { getDuelActionAvailability } from '../gates/availability.ts';
import { calculateActionNumericPreview } from '../gates/holder-numbers.ts';
import { getDuelActionHpCost } from '../gates/hp-cost.ts';
import { getDuelDefensePrimeRuntimeAction, prepareForPlay } from '../gates/patch-chain.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import { ensureDuelActionContext } from '../resources/action-context.ts';
import { getDuelSideResources } from '../sides.ts';
import { getDuelTacticActionModifiers } from '../tactics/modifiers.ts';
import { reserveDuelDefensePrimeSpecialResources } from '../techniques/orders.ts';
import type {
  DefensePriming,
  DuelAction,
  DuelBattle,
  DuelEffects,
  DuelResource,
  DuelSide,
  PrimedCard,
  SelectedHandEntry,
} from '../types.ts';
import {
  ensureDuelDefensePrimeState,
  foldDefence,
  getReductionCap,
  hasDefence,
  leaveDefenseMarker,
} from './defence.ts';
import { castShadow } from './shadow.ts';

/** Nothing is paid. A side is primed once a turn: a second call gets the first one's answer, whatever it brings. */
export function primeDuelLockedDefenseActions(
  entries: readonly SelectedHandEntry[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DefensePriming {
  const { side } = actor;
  const { sides } = ensureDuelDefensePrimeState(battle);
  if (sides[side]) return sides[side];

  // A borrowed technique leaves the hand when it is found to be over. That must not happen in a shadow.
  for (const fighter of [actor, opponent]) getActiveTemporaryTechniqueGrants(fighter, battle);
  const plan = normalizeDuelLockedDefensePlan(entries);
  battle.selectedHandActions[side] = plan;
  const context = ensureDuelActionContext(battle)[side];

  const actions: PrimedCard[] = [];
  let budget = battle;
  for (const [place, entry] of plan.entries()) {
    if (isPassAction(entry.action)) continue;
    const shadow = castShadow(budget);
    shadow.pendingHandActions = { ...battle.pendingHandActions, [side]: plan.slice(place) };
    const action = tryToPay(entry.action, side, shadow);
    if (!action) continue;
    budget = shadow;

    const { effects, blockScale } = readDefence(action, side, shadow);
    if (!hasDefence(effects, blockScale)) continue;
    foldDefence(context, effects, blockScale);
    leaveDefenseMarker(battle, side, action);
    actions.push({
      actionId: action.id,
      label: getActionLabel(action),
      blockScale,
      incomingHpScale: roundStored(effects.incomingHpScale ?? 1, 4),
      reductionCap: roundStored(getReductionCap(effects), 1),
    });
  }
  sides[side] = { applied: actions.length > 0, primed: true, side, actions };
  return sides[side];
}

/** Copies, in the order in which they will be played, each knowing its place. */
function normalizeDuelLockedDefensePlan(entries: readonly SelectedHandEntry[]): SelectedHandEntry[] {
  return orderDuelPlan(entries, getDuelActionEntry).map((entry, place) => ({
    ...entry,
    action: withSameWords(entry.action, describePlace(place, entries.length)),
  }));
}

/**
 * Answers the card as it will be played, with its costs taken from the shadow. The shadow never gets what a card
 * gives: a plan cannot count on its own healing or gains.
 */
function tryToPay(card: DuelAction, side: DuelSide, shadow: DuelBattle): DuelAction | undefined {
  const { actor, opponent } = getDuelSideResources(shadow, side);
  const prepared = prepareForPlay(card, actor, shadow);
  const action = getDuelDefensePrimeRuntimeAction(prepared, actor, opponent, shadow);
  const { available, costCe } = getDuelActionAvailability(action, actor, opponent, shadow);
  const hpCost = getDuelActionHpCost(action, actor, shadow);
  const canPay = available && costCe <= actor.ce + TOLERANCE && hpCost <= actor.hp + TOLERANCE;
  if (!canPay || !reserveDuelDefensePrimeSpecialResources(action, actor, shadow)) return undefined;

  actor.ce = roundStored(Math.max(0, actor.ce - costCe), 3);
  actor.hp = roundStored(Math.max(isHpCostLethal(action) ? 0 : 1, actor.hp - hpCost), 1);
  return action;
}

function readDefence(
  action: DuelAction,
  side: DuelSide,
  shadow: DuelBattle,
): { effects: DuelEffects; blockScale: number } {
  const { actor, opponent } = getDuelSideResources(shadow, side);
  const effects = mergeDuelMechanicEffects(action.effects, collectDuelMechanicsForAction(action));
  if (!guardsByBlock(action, effects)) return { effects, blockScale: 1 };
  const preview = calculateActionNumericPreview(action, actor, shadow);
  const tactic = getDuelTacticActionModifiers(action, actor, opponent, shadow);
  return { effects, blockScale: getDuelBlockIncomingHpScale(action, preview, effects, tactic) };
}
