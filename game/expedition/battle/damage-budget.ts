// No boss is burst down. One blow and one turn may take only a share of its HP; what is cut away builds pressure,
// pressure buys openings, and an opening lets a later blow bite deeper.
import { atLeastZero, roundTo } from '../../base/numbers.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import type { DamageLimit, DuelBattle, DuelResource, DuelSide } from '../../duel/types.ts';
import { nightConfig } from '../night.ts';
import { wear } from './resources.ts';
import { isVelinBattle } from './scene.ts';
import type { BossDamageBudgetState, VelinBattle } from './types.ts';

export interface BossDamageBudgetResult extends Required<DamageLimit> {
  /**
   * What is left after openings were bought, in HP like the threshold that it is measured against.
   */
  pressure: number;
  threshold: number;
  usedOpening: boolean;
}

/**
 * Slack in HP. A blow must pass the plain cap by more than this to spend an opening, so rounding
 * noise in the fractions costs none. A full store also keeps its pressure this far below the
 * threshold.
 */
const HAIR = 0.01;

/** Every other blow than one at a boss of the night lands as it is. */
export function applyVelinBossDamageBudget(
  asked: number,
  target: Partial<Pick<DuelResource, 'side' | 'maxHp'>>,
  battle: DuelBattle,
  { targetSide }: { targetSide?: DuelSide } = {},
): BossDamageBudgetResult | DamageLimit {
  // A blow of zero leaves by the exit below, so it neither creates the budget nor starts a new
  // turn in it.
  const amount = atLeastZero(asked);
  if (
    !isVelinBattle(battle) ||
    !battle.activityContext.bossMechanicId ||
    (target.side || targetSide) !== 'right' ||
    amount === 0
  )
    return { applied: false, damage: amount, overflow: 0, preventInstantKill: false };
  const rules = nightConfig().expeditionDesign.bossDamageBudget;
  const maxHp = Math.max(1, target.maxHp || battle.activityContext.initialEnemyHp);
  // Comes before the caps, because it clears `dealtThisRound` when the turn has changed.
  const budget = budgetOfTurn(battle);

  // The smaller of the blow's share and what is left of the turn's. With 1000 HP, shares of 0.2
  // and 0.3 and no openings, a first blow of 500 deals 200 and a second one 100.
  const plainCap = Math.min(
    maxHp * rules.singleHitRatio,
    Math.max(0, maxHp * rules.perRoundRatio - budget.dealtThisRound),
  );
  // Lies on top of both caps, so an opening still lets damage through when the turn's share is
  // used up. One blow gets one bonus, however many openings are stored.
  const bonus = budget.openings > 0 ? maxHp * rules.openingBonusRatio : 0;
  const damage = Math.min(amount, plainCap + bonus);
  const usedOpening = damage > plainCap + HAIR;
  if (usedOpening) budget.openings -= 1;
  // Bonus damage counts too, which can push the sum past the turn's share; the cap above then
  // stops at 0.
  budget.dealtThisRound += damage;

  const overflow = amount - damage;
  const threshold = maxHp * rules.overflowOpeningRatio;
  // Buying follows spending: a blow cannot use an opening that its own overflow buys, and the one
  // it spent has already made room in the store.
  const gainedOpenings = buyOpenings(budget, overflow, threshold, rules.maxStoredOpenings);
  showOpenings(battle.resourceState.p1, budget, threshold);
  return {
    applied: overflow > 0 || usedOpening,
    damage: roundTo(damage, 1),
    requestedDamage: roundTo(amount, 1),
    overflow: roundTo(overflow, 1),
    gainedOpenings,
    openings: budget.openings,
    pressure: roundTo(budget.overflowPressure, 1),
    threshold: roundTo(threshold, 1),
    usedOpening,
    preventInstantKill: true,
    reason: reasonOf(overflow, usedOpening),
  };
}

function budgetOfTurn(battle: VelinBattle): BossDamageBudgetState {
  const round = getDuelActionTurnNumber(battle);
  const context = battle.activityContext;
  context.bossDamageBudgetState ??= {
    round,
    dealtThisRound: 0,
    overflowPressure: 0,
    openings: 0,
    totalOverflow: 0,
  };
  const budget = context.bossDamageBudgetState;
  // A new turn clears only what was dealt. Pressure and openings stay, also when the state was
  // carried over from an earlier battle.
  if (budget.round !== round) Object.assign(budget, { round, dealtThisRound: 0 });
  return budget;
}

/** Answers how many were bought. With a full store, the pressure stays just short of the next. */
function buyOpenings(
  budget: BossDamageBudgetState,
  overflow: number,
  threshold: number,
  most: number,
): number {
  const before = budget.openings;
  budget.totalOverflow += overflow;
  budget.overflowPressure += overflow;
  // With a threshold of 100 and an empty store, a pressure of 250 buys two openings and leaves 50.
  // If the store holds only one, 150 is left and is cut to 99.99 below.
  while (budget.overflowPressure >= threshold && budget.openings < most) {
    budget.overflowPressure -= threshold;
    budget.openings += 1;
  }
  if (budget.openings >= most) budget.overflowPressure = Math.min(budget.overflowPressure, threshold - HAIR);
  return budget.openings - before;
}

function showOpenings(
  player: DuelResource,
  { openings, overflowPressure }: BossDamageBudgetState,
  threshold: number,
): void {
  const label = `Boss压制（破绽${openings}层·积累${Math.round(overflowPressure)}/${Math.round(threshold)}）`;
  const isShown = openings > 0 || overflowPressure > 0;
  wear(player, 'velinBossOpening', isShown ? { label, category: '场景目标', value: openings } : undefined);
}

function reasonOf(overflow: number, usedOpening: boolean): string {
  // Overflow names the reason even if the blow also spent an opening. The empty string goes with
  // `applied: false`.
  if (overflow > 0) return 'velin_boss_damage_budget';
  return usedOpening ? 'velin_boss_opening_spent' : '';
}
