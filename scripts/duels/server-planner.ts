// Duels in which the game server's planner chooses for the right side, asked and obeyed as the page does it.
import { autoDiscardDuelCpuOverflow, dealToCpu, listCpuCandidates } from '../../game/duel/cpu/pick.ts';
import { getDuelSelectedHandActions } from '../../game/duel/field/hands.ts';
import { selectRepliedCards } from '../../game/duel/reports/cpu-plan-reply.ts';
import { buildCpuPlanRequest, type CpuPlanRequest } from '../../game/duel/reports/cpu-plan-request.ts';
import { addDuelScenario } from '../../game/duel/scenario.ts';
import { isBlimmerathProxyActive } from '../../game/duel/sides.ts';
import type { DuelBattle, SelectedHandEntry } from '../../game/duel/types.ts';
import { planTurn } from '../../server/duel-cpu-plan.ts';
import { type Duel, playDuel } from './duel.ts';
import type { Match } from './match.ts';

/**
 * Plays a match with the right side's cards chosen by a planner that gets a request and answers
 * with action ids. The planner is hooked in as a scenario for the length of one duel, and each
 * time it is asked, the hand is dealt, trimmed and listed before the request is built. A caller
 * can pass a planner of its own.
 */
type Planner = (request: CpuPlanRequest) => { id: string }[];

export function playDuelAgainstServer(match: Match, plan: Planner = planTurn): Duel {
  const stopAsking = addDuelScenario({ opponentCards: { script: (battle) => askServer(battle, plan) } });
  // Scenarios are registered outside the duel, so this one must be removed even when the duel
  // throws, or it would choose cards in the next.
  try {
    return playDuel(match);
  } finally {
    stopAsking();
  }
}

/** Without an answer, the local planner is asked. */
function askServer(battle: DuelBattle, plan: Planner): SelectedHandEntry[] | undefined {
  if (isBlimmerathProxyActive(battle, 'right')) return undefined;
  const { p1, p2 } = battle.resourceState;
  const dealt = dealToCpu(p2, p1, battle);
  autoDiscardDuelCpuOverflow(p2, battle);
  const candidates = listCpuCandidates(dealt, p2, p1, battle);
  const actionIds = plan(buildCpuPlanRequest(candidates, p2, p1, battle)).map(({ id }) => id);
  if (actionIds.length === 0) return undefined;
  // The ids are matched against the same candidates that the request was built from. The selection
  // lands in the battle, from where the next line reads it.
  selectRepliedCards({ actionIds, log: {} }, candidates, p2, p1, battle);
  return getDuelSelectedHandActions(battle, 'right');
}
