// The four axes that a built card stores and exports. Panels show those of the evaluated fighter instead.
import { roundTo } from '../../base/numbers.ts';
import { applyStatContract } from '../../character/constitutions.ts';
import { readBaseStats } from '../../duel/fighters/character-card.ts';
import {
  applyDuelMechanismRankAdjustments,
  getDuelActiveMechanisms,
} from '../../duel/fighters/evaluation/mechanisms.ts';
import { duelRankValue } from '../../duel/rank-values.ts';
import type { BaseStat, DuelBaseStats, DuelCharacterCard } from '../../duel/types.ts';

/**
 * Three axes are weighted sums of the adjusted ranks; the fourth never looks at the stats, only at
 * technique power, domain, loadout and traits.
 */
export function buildCustomDuelCardAxes(
  stats: DuelBaseStats,
  techniquePower = 'B',
  domain = '',
  loadout: readonly string[] = [],
  traits: string[] = [],
  specialConstitutionStatsApplied = false,
): NonNullable<DuelCharacterCard['四轴']> {
  // With the id and names blank, only the traits can bring in a mechanism.
  const bearer = { characterId: '', name: '', displayName: '', innateTraits: traits };
  // Mechanisms shift the ranks first, and the stat contract then works on the shifted ones.
  const adjusted = applyDuelMechanismRankAdjustments(stats, getDuelActiveMechanisms(bearer));
  const ranks = readBaseStats(
    applyStatContract(adjusted, { traits, innateTraits: traits, specialConstitutionStatsApplied }),
  );
  const score = (stat: BaseStat): number => duelRankValue(ranks[stat]);
  // A domain, three tools and two traits add 0.22 + 0.135 + 0.036 = 0.391 to the technique's
  // share. Both caps are reached at the fifth entry.
  const build =
    0.38 * duelRankValue(techniquePower) +
    (domain ? 0.22 : 0) +
    Math.min(1.2, 0.25 * loadout.length) * 0.18 +
    Math.min(0.8, 0.18 * traits.length) * 0.1;
  // The weights of each of the first three axes add up to 1, so equal ranks give that same rank
  // value.
  return {
    玄契: roundTo(0.5 * score('cursedEnergy') + 0.27 * score('control') + 0.23 * score('efficiency'), 2),
    肉体: roundTo(0.54 * score('body') + 0.46 * score('martial'), 2),
    悟性: roundTo(0.72 * score('talent') + 0.16 * score('control') + 0.12 * score('martial'), 2),
    构筑: roundTo(Math.min(12, build), 2),
  };
}
