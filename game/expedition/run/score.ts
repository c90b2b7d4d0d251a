// What a node is worth, and the ledger in which every award stands.
import { atLeastZero, clamp, finiteOr } from '../../base/numbers.ts';
import { nightConfig, nowIso, randomId } from '../night.ts';
import type { ScoreType, VelinRun, VelinRunNode } from '../types.ts';
import { currentNode } from './nodes.ts';

/** By the danger as it was last synchronized. */
export function scoreFor(run: VelinRun, type: ScoreType, { hpRatio = 0, efficiency = 0 } = {}): number {
  const { score } = nightConfig();
  const dangerScale = 1 + atLeastZero(run.crisis - 1) * score.crisisMultiplierPerLevel;
  const hpBonus = share(hpRatio) * score.remainingHpBonusMax;
  const efficiencyBonus = share(efficiency) * score.efficiencyBonusMax;
  return Math.round(score[type] * dangerScale * (1 + hpBonus + efficiencyBonus));
}

/** Answers the points that were added: whole, and never below 0. */
export function addScore(
  run: VelinRun,
  type: ScoreType,
  amount: number,
  node: VelinRunNode | null = currentNode(run),
): number {
  const points = Math.max(0, Math.round(finiteOr(amount, 0)));
  run.score += points;
  run.ledger.push({
    id: randomId('score'),
    nodeId: node?.id ?? '',
    type,
    points,
    crisis: run.crisis,
    at: nowIso(),
  });
  return points;
}

const share = (ratio: number): number => clamp(finiteOr(ratio, 0), 0, 1);
