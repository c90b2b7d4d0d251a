// How heavily two fighters strike each other with what they hold. Their combat power does not tell: it also counts what
// somebody gains by a court, a stock or a helper.
import { sum } from '../../base/numbers.ts';
import { buildDuelActionPool } from '../pool/pool.ts';
import { forecastCard } from '../settlement/forecast.ts';
import { getDuelSideResources } from '../sides.ts';
import type { DuelBattle, DuelCharacterProfile, DuelSide } from '../types.ts';
import { openDuelBattle } from './start.ts';

/** A hand has room for about so many blows. */
const BLOWS = 4;

/** The share of the other's HP that the left side's best blows take, for each share that he takes. */
export function compareHands(left: DuelCharacterProfile, right: DuelCharacterProfile): number {
  const battle = openDuelBattle({
    left,
    right,
    seed: 'hand-weight',
    now: () => 0,
    cpuDifficulty: 'normal',
    cpuComputeMode: 'local',
  });
  return weighHand(battle, 'left') / weighHand(battle, 'right');
}

function weighHand(battle: DuelBattle, side: DuelSide): number {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const blows = buildDuelActionPool(actor, opponent, battle)
    .filter(({ available }) => available)
    .map((card) => forecastCard(card, side, battle).finalDamage)
    .sort((one, other) => other - one);
  // One point for whoever holds no blow at all.
  return (1 + sum(blows.slice(0, BLOWS)) / BLOWS) / opponent.hp;
}
