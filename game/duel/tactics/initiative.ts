// Before the hands of a round are played, both sides may pay HP to act first. What is paid is gone.

import { roundStored } from '../../base/numbers.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelResource, DuelSide, InitiativeState } from '../types.ts';
import { otherSide } from '../types.ts';
import {
  FIRST_CE_COST_SCALE,
  getTacticIdForSide,
  getTacticOfSide,
  highestHp,
  isFinishWindow,
  SECOND_INCOMING_DAMAGE_SCALE,
} from './modifiers.ts';
import type { DuelTacticId } from './tactics.ts';

/**
 * Must stay in ascending order, because normalizeInitiativeInvestment takes the last step that
 * fits as the largest.
 */
export const INITIATIVE_INVESTMENTS: readonly number[] = Object.freeze([0, 5, 10, 15]);
const HISTORY_LENGTH = 30;

/** What will really be paid: a step that leaves the side alive. */
export function normalizeInitiativeInvestment(wished: number, hp: number): number {
  // A wish that is not a listed step counts as nothing and is not rounded down: 12 pays 0.
  if (!INITIATIVE_INVESTMENTS.includes(wished)) return 0;
  const health = Math.max(1, hp);
  // The step must be strictly below the HP. A wish of 15 at 12 HP pays 10, and a wish of 10 at
  // exactly 10 HP pays 5.
  return INITIATIVE_INVESTMENTS.findLast((step) => step <= wished && step < health) ?? 0;
}

/**
 * Each wish has to be one of INITIATIVE_INVESTMENTS, or normalizing would turn it into 0.
 */
const CPU_WISHES: Readonly<Record<DuelTacticId, number>> = {
  balanced: 5,
  assault: 15,
  technique: 5,
  domain: 10,
  counter: 5,
  delay: 0,
  finish: 5,
};

export function pickCpuInitiativeInvestment(battle: DuelBattle, side: DuelSide): number {
  const actor = getDuelResourcePair(battle, side);
  const opponent = getDuelResourcePair(battle, otherSide(side));
  const id = getTacticIdForSide(battle, side);
  const wish = id === 'finish' && isFinishWindow(battle, opponent) ? 15 : CPU_WISHES[id];
  const isNearlyDown = actor.hp <= highestHp(actor) * 0.2;
  // At a fifth of the highest HP or less, the wish is capped at 5. With 20 of 100 HP, a wish of 15
  // becomes 5 and leaves 15.
  return normalizeInitiativeInvestment(isNearlyDown ? Math.min(5, wish) : wish, actor.hp);
}

/** Insight, and how much the tactic leans towards going first. */
export function getInitiativeTieScore(battle: DuelBattle, side: DuelSide): number {
  const { insight } = battle[side].axes;
  return roundStored(insight + getTacticOfSide(battle, side).initiative, 4);
}

export function resolveInitiativeContest(
  battle: DuelBattle,
  leftInvestment: number,
  rightInvestment: number,
  tieRoll?: number,
): InitiativeState {
  const { p1, p2 } = battle.resourceState;
  // The sides are compared by what they paid, not by what they wished. If one wishes 15 at 12 HP
  // and the other pays 10, both have paid 10 and the tie scores decide.
  const left = pay(p1, leftInvestment);
  const right = pay(p2, rightInvestment);
  const leftTieScore = getInitiativeTieScore(battle, 'left');
  const rightTieScore = getInitiativeTieScore(battle, 'right');

  // The roll counts only when payments and tie scores are both equal. Below 0.5 the left side goes
  // first, and so it does when no roll is given.
  const { isLeftFirst, reason } =
    left !== right
      ? { isLeftFirst: left > right, reason: '投入较高' }
      : leftTieScore !== rightTieScore
        ? { isLeftFirst: leftTieScore > rightTieScore, reason: '同档时比较洞察与倾向先手值' }
        : { isLeftFirst: (tieRoll ?? 0) < 0.5, reason: '同档且先手值相同时使用战局种子判定' };
  const state: InitiativeState = {
    round: getDuelActionTurnNumber(battle),
    firstSide: isLeftFirst ? 'left' : 'right',
    secondSide: isLeftFirst ? 'right' : 'left',
    leftInvestment: left,
    rightInvestment: right,
    leftTieScore,
    rightTieScore,
    reason,
    firstCeCostScale: FIRST_CE_COST_SCALE,
    secondIncomingDamageScale: SECOND_INCOMING_DAMAGE_SCALE,
  };
  battle.initiativeState = state;
  // The newest entry stands first and the oldest fall off the end. The history takes a copy, so
  // later changes to the fields of the current state do not reach it.
  battle.initiativeHistory = [{ ...state }, ...battle.initiativeHistory].slice(0, HISTORY_LENGTH);
  return state;
}

/** Also lifts whoever stands below one point back to it. */
function pay(resource: DuelResource, investment: number): number {
  const paid = normalizeInitiativeInvestment(investment, resource.hp);
  // At 5.5 HP a step of 5 is allowed and would leave 0.5, so the HP is set to 1 while the full 5
  // is still recorded as paid.
  resource.hp = roundStored(Math.max(1, resource.hp - paid), 1);
  return paid;
}
