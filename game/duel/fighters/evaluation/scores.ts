// From six scores and five impacts to four axes, and from those to one number for the whole fighter.
import { clamp, sum, toNumber } from '../../../base/numbers.ts';
import { type CombatAxis, getMechanismsDocument } from '../../../character/mechanism-cards.ts';
import type { RawScore } from '../../types.ts';
import type { DuelImpact } from './impact.ts';
import { duelScoreFieldToBaseStat } from './mechanisms.ts';

/**
 * Blends ability scores and the bonuses from a character's words, cards and tools into a combat
 * score between 0 and 12. The axes must be weighed first, since their result feeds the combat
 * step, and both steps need the same impacts: the first spends the axis bonuses, the second the
 * score bonuses. The mechanisms' tags and the loadout's disruption also help to open or feed a
 * second way of scoring. The share of each raw score in an axis comes from the mechanisms
 * document.
 */
export type Impacts = Record<'technique' | 'loadout' | 'mechanisms' | 'resources' | 'domain', DuelImpact>;
type Axes = Record<CombatAxis, number>;

export const clampScore = (score: number): number => clamp(score, 0, 12);

/** Each axis hears only some of the sources. The build is made of impacts alone. */
export function weighAxes(raw: Record<RawScore, number>, impacts: Impacts): Axes {
  const { technique, loadout, mechanisms, resources, domain } = impacts;
  const weights = getMechanismsDocument().axisWeights;
  const weigh = (axis: CombatAxis, ...sources: DuelImpact[]): number => {
    // The build ignores raw scores even if the document lists weights for it. An axis without
    // weights starts at 0 and lives on its bonuses.
    const weighted = axis === 'build' ? 0 : weightedDuelScore(raw, weights?.[axis] ?? {});
    // The limit comes after the bonuses, so a weighted 11 with a bonus of 1.8 ends at 12, and the
    // surplus is lost to the combat score.
    return clampScore(sum([weighted, ...sources.map((source) => source.axisBonus[axis])]));
  };
  return {
    vesk: weigh('vesk', mechanisms, technique, resources),
    body: weigh('body', mechanisms, loadout),
    insight: weigh('insight', mechanisms, technique),
    build: weigh('build', technique, loadout, mechanisms, resources, domain),
  };
}

/**
 * A weighted mean, so the weights need not add up to 1. Weights of 3 and 1 on scores of 8 and 4
 * give 28 / 4 = 7.
 */
function weightedDuelScore(
  raw: Record<RawScore, number>,
  weights: Readonly<Record<string, unknown>>,
): number {
  let weighted = 0;
  let total = 0;
  for (const [field, written] of Object.entries(weights)) {
    const weight = toNumber(written);
    // Entries that are not scores, or that carry no positive weight, must stay out of the total as
    // well, or they would thin the mean.
    if (!field.endsWith('Score') || weight <= 0) continue;
    const stat = duelScoreFieldToBaseStat(field);
    weighted += stat ? raw[`${stat}Score`] * weight : 0;
    total += weight;
  }
  // Without usable weights the division would be 0 / 0 and spread NaN through the axis.
  return total > 0 ? weighted / total : 0;
}

/** The usual mix of the axes, unless his body alone or his being good at everything carries him further. */
export function weighCombat(axes: Axes, impacts: Impacts, stage: string): number {
  const { vesk, body, insight, build } = axes;
  const { mechanisms, loadout } = impacts;
  const bonus =
    sum(Object.values(impacts).map((impact) => impact.scoreBonus)) + (STAGE_BONUSES.get(stage) ?? 0);
  // The four shares add up to 1, so the bonuses alone can push the mix past 12 or below 0, and the
  // clamp catches that.
  const ways = [clampScore(0.33 * vesk + 0.29 * body + 0.16 * insight + 0.22 * build + bonus)];
  // For a fighter without vesk the usual mix loses a third of its weight. With body 11, insight 8,
  // build 3 and no bonuses it gives 5.13, while this way gives 8.52, cut to 8.15.
  if (body >= 9 && mechanisms.tags.includes('zeroCE')) {
    const gear = loadout.scoreBonus + mechanisms.scoreBonus + 0.08 * loadout.disruption;
    ways.push(Math.min(0.6 * body + 0.18 * insight + 0.16 * build + gear, PHYSICAL_CEILING));
  }
  // No bonus enters this way. With body, vesk and insight at 8 and build at 4 it gives 7.2 against
  // 7.12 for the usual mix, so a bonus above 0.08 already makes the usual mix win.
  if (body >= 7.2 && vesk >= 6.8 && insight >= 6.6)
    ways.push(0.28 * body + 0.34 * vesk + 0.18 * insight + 0.2 * build);
  // Taking the best means that an extra way can raise the result but not lower it.
  return Math.max(...ways);
}

/**
 * Limits the physical way alone; the usual mix may still carry such a fighter higher.
 */
const PHYSICAL_CEILING = 8.15;

/**
 * A stage that is not listed adds nothing.
 */
const STAGE_BONUSES: ReadonlyMap<string, number> = new Map([
  ['after68', 0.12],
  ['tessavine', 0.04],
  ['corlandis', 0.03],
  ['heianToCorlandis', 0.03],
]);
