// What each side offers for acting first. An offer is always read against the HP that the side has now.
import { getDuelResourcePair } from '../resources/resource.ts';
import { getDuelControlledSide } from '../sides.ts';
import { normalizeInitiativeInvestment } from '../tactics/initiative.ts';
import type { DuelBattle, DuelSide } from '../types.ts';
import { isOpenToMoves } from './move-result.ts';

export function getDuelInitiativeInvestment(
  battle: DuelBattle,
  side = getDuelControlledSide(battle),
): number {
  const { hp } = getDuelResourcePair(battle, side);
  return normalizeInitiativeInvestment(battle.initiativeInvestmentSelections[side], hp);
}

/** Answers what was stored: 0, and nothing, while the battle takes no moves. */
export function setDuelInitiativeInvestment(battle: DuelBattle, side: DuelSide, wished: number): number {
  if (!isOpenToMoves(battle)) return 0;
  const bid = normalizeInitiativeInvestment(wished, getDuelResourcePair(battle, side).hp);
  battle.initiativeInvestmentSelections[side] = bid;
  return bid;
}
