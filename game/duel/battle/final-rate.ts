// How the left side's chances stood when the duel ended. The figure is reported, and never decides a winner.
import { clamp, shareOf } from '../../base/numbers.ts';
import type { DuelBattle, DuelResource } from '../types.ts';

export function computeDuelBattleFinalRate(battle: DuelBattle): number {
  const { baseRate, leftScore, rightScore, momentum } = battle;
  const ofEvents = 0.052 * (leftScore - rightScore) + 0.018 * momentum;
  return clamp((baseRate || 0.5) + ofEvents + computeDuelResourceWinRateDelta(battle), 0.03, 0.97);
}

function computeDuelResourceWinRateDelta({ resourceState: { p1, p2 } }: DuelBattle): number {
  return clamp(weighReserves(p1) - weighReserves(p2), -0.22, 0.22);
}

function weighReserves({ hp, maxHp, ce, maxCe, domain }: DuelResource): number {
  return (
    0.22 * shareOf(hp, maxHp) + 0.08 * shareOf(ce, maxCe) - 0.06 * (domain.active ? domain.meltdownRisk : 0)
  );
}
