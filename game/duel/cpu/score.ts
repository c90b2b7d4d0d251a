// What a card is worth to the CPU in this turn: its numbers as the strategy weighs them, its role, its place in the
// plan and its synergy.
import { roundTo, sum } from '../../base/numbers.ts';
import { getCeCost } from '../hand/cards/offers.ts';
import { RELIABLE_HIT_RATE } from '../hand/worth/estimate.ts';
import { pointsIf } from '../techniques/planning.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';
import { STRATEGY_WEIGHTS } from './strategy.ts';
import { prepareSynergy } from './synergy.ts';

/** `usedCe` is what the cards before it have taken. */
export type CardScore = (before: Sequence, usedCe: number) => number;

const SUPPORTING_TYPES = /support|resource|defense|counter/;

/** What does not depend on the card's place is worked out here, once. */
export function prepareScore(card: JudgedCard, now: Situation): CardScore {
  const { actor, battle } = now;
  const { ceUse, conserve } = STRATEGY_WEIGHTS[now.strategy];
  const cost = Math.max(0, getCeCost(card.action, actor, battle));
  // Falls back to the energy at hand when there is no maximum, and never drops below 1, so the
  // divisions below cannot be by zero.
  const ceScale = Math.max(1, actor.maxCe || actor.ce);
  const anywhere =
    sum([...attackTerms(card, now), ...guardTerms(card, now), ...roleTerms(card, now)]) +
    (cost / ceScale) * 30 * ceUse;
  const synergy = prepareSynergy(card, now);
  // Only saved energy, order and the synergy's `behind` part vary with the place. With 120 of 200
  // energy, 30 used and a cost of 40, 50 remain: 0.25 * 18 * 0.62 gives 2.79 points under VALUE,
  // but -0.81 under KILL, whose `conserve` is negative.
  return (before, usedCe) => {
    const saved = (Math.max(0, actor.ce - usedCe - cost) / ceScale) * 18 * conserve;
    return roundTo(anywhere + saved + scoreOrder(card, before, now) + synergy(before), 4);
  };
}

function attackTerms(card: JudgedCard, { strategy, other }: Situation): number[] {
  const { damage, hitRate, expectedDamage } = card;
  const isForKill = strategy === 'KILL';
  // The third term only ever subtracts: a hit rate 0.1 below the reliable one with 200 damage
  // costs 31 points, or 21 under KILL. The `aim` synergy charges for the same shortfall again, so
  // the two should be tuned together. An exclusive card loses 8 because it fills the turn alone,
  // unless it would finish the opponent.
  return [
    expectedDamage * STRATEGY_WEIGHTS[strategy].damage,
    Math.min(damage, 300) * 0.055 * Math.max(0.25, hitRate),
    Math.min(0, hitRate - RELIABLE_HIT_RATE) * Math.min(damage, 720) * (isForKill ? 1.05 : 1.55),
    pointsIf(damage > 0 && hitRate >= 0.8, 12 + Math.min(damage, 260) * 0.05),
    pointsIf(other.hp > 0 && expectedDamage >= other.hp, isForKill ? 180 : 60),
    pointsIf(card.isExclusive && !isForKill && expectedDamage < other.hp, -8),
  ];
}

function guardTerms({ block, healing }: JudgedCard, { strategy, own }: Situation): number[] {
  const missingHp = own.maxHp > 0 ? Math.max(0, own.maxHp - own.hp) / own.maxHp : 0;
  // The two thresholds look alike but differ: the block bonus needs less than 32% of hp left, the
  // healing bonus more than 32% lost. At 25 of 100 hp, healing 40 earns 40 * 1.4375 + 35 = 92.5.
  return [
    block * STRATEGY_WEIGHTS[strategy].block,
    pointsIf(block > 0 && own.hp < 0.32 * own.maxHp, 35),
    healing * (0.35 + missingHp * 1.45),
    pointsIf(healing > 0 && missingHp > 0.32, 35),
  ];
}

function roleTerms(card: JudgedCard, { strategy, own, other, battle }: Situation): number[] {
  const { action, type } = card;
  const { domain, support, risk } = STRATEGY_WEIGHTS[strategy];
  // The risk weights are negative outside KILL, so a critical card gains 0.9 there but loses 6.3
  // under DEFENSE. The points for an expansion are not weighted by strategy, and its synergy adds
  // more on top.
  return [
    pointsIf(type.includes('domain') || action.effects?.activateDomain, 45 * domain),
    pointsIf(card.isExpansion, other.domainAccess && !own.domainActive ? 420 : 75),
    pointsIf(SUPPORTING_TYPES.test(type), 12 * support),
    pointsIf(card.isFunctional, 18 * support),
    pointsIf(action.risk === 'critical', 18 * risk),
    pointsIf(action.risk === 'high', 10 * risk),
    pointsIf(battle.domainSubPhase && /trial|rule/.test(`${type} ${action.id}`), 12),
  ];
}

/** First set up, then strike. */
function scoreOrder({ isAttack, isSetup }: JudgedCard, before: Sequence, { strategy }: Situation): number {
  const isPrepared = before.some((earlier) => earlier.isSetup);
  const hasStruck = before.some((earlier) => earlier.isAttack);
  const isDefending = strategy === 'DEFENSE';
  // Under BALANCE, a setup followed by an attack earns 3.5 + 6, while the reverse order earns 0 -
  // 4. Under DEFENSE a setup after a strike neither gains nor loses. A card that is both can
  // collect both kinds of points.
  return (
    pointsIf(isAttack && isPrepared, strategy === 'KILL' ? 10 : 6) +
    pointsIf(isSetup && !hasStruck, isDefending ? 7 : 3.5) +
    pointsIf(isSetup && hasStruck && !isDefending, -4)
  );
}
