// What a card costs its holder in cursed energy, now. The hand shows this price and the settlement charges it.

import { roundTo } from '../../base/numbers.ts';
import { isCursedToolDuelAction, isDirectBattleCardDefinition, isFreeFromArsenal } from '../actions/kinds.ts';
import { type BattleCardSettlement, settleScaledCard } from '../battle-cards/settlement.ts';
import { copyCard } from '../card-record.ts';
import { factsOf } from '../cards/card-facts.ts';
import { priceCard } from '../cards/numbers/ce-cost.ts';
import { getDuelCharacterCombatStats } from '../cards/numbers/combat-stats.ts';
import { getCostOverride } from '../constitutions/hooks.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import {
  getCeCostScale,
  getDuelTacticActionModifiers,
  type TacticActionModifiers,
} from '../tactics/modifiers.ts';
import type { DirectBattleCard, DuelAction, DuelBattle, DuelResource } from '../types.ts';

/** Of a card that was fitted to its holder: the discount of the six eyes is on the card, not in here. */
export function getDuelActionCost(action: DuelAction, actor: DuelResource, battle: DuelBattle): number {
  const byConstitution = getCostOverride(action, actor);
  if (byConstitution !== null) return byConstitution;
  if (isFreeFromArsenal(action)) return 0;
  return roundTo(getCostBeforeTactics(action, actor) * getCeCostScale(battle, actor.side), 3);
}

/** A card in the form of a battle card costs what it prints. Efficiency and risk change only the others. */
function getCostBeforeTactics(action: DuelAction, actor: DuelResource): number {
  if (isCursedToolDuelAction(action)) return 0;
  if (isDirectBattleCardDefinition(action)) return Math.max(0, action.cost.ce ?? 0);
  return priceCard(action, factsOf(action), actor, () => statsOf(actor.characterCardProfile)).finalCost;
}

const statsOf = oncePerFighter(getDuelCharacterCombatStats);

export interface SettlementWithTactics extends BattleCardSettlement {
  tacticModifiers: TacticActionModifiers;
}

/** The price in it is never charged: it decides whether the fighter has enough left to hit harder. */
export function calculateDirectBattleCardSettlementWithTactics(
  action: DirectBattleCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SettlementWithTactics {
  const tacticModifiers = getDuelTacticActionModifiers(action, actor, opponent, battle);
  const ce = roundTo(Math.max(0, action.cost.ce ?? 0) * tacticModifiers.ceCostScale, 3);
  const priced = copyCard(action, { cost: { ...action.cost, ce, flatCe: ce } });
  return Object.assign(settleScaledCard(priced, actor, opponent), { tacticModifiers });
}
