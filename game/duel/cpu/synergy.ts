// Which cards the CPU likes to play when, and in which order: what holds for everybody's cards, one row a kind. What it
// knows of a technique stands with the technique.
import { sum } from '../../base/numbers.ts';
import { getSpecialEffectId } from '../constitutions/actions.ts';
import { shellLayers } from '../constitutions/marks.ts';
import { RELIABLE_HIT_RATE } from '../hand/worth/estimate.ts';
import { TECHNIQUE_SYNERGIES } from '../techniques/orders.ts';
import { isSummon, opening, pointsIf, type Synergy } from '../techniques/planning.ts';
import { hasReverseCursedTechniqueOutputAccess } from '../techniques/reverse-technique.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';

const COMMON_SYNERGIES: Readonly<Record<string, Synergy>> = {
  expansion: {
    has: (card) => card.isExpansion,
    points: (_card, { own, other }) => [other.domainAccess ? 520 : 110, pointsIf(own.domainActive, -220)],
    behind: (before, _card, { other }) =>
      other.domainAccess ? opening(before, 260, -260) : opening(before, 36, -30),
  },

  functional: {
    has: (card) => card.isFunctional,
    points: ({ block, healing }, now) => [
      pointsIf(now.strategy === 'DEFENSE' && block > 0, 18 + block * 0.12),
      pointsIf(healing > 0, now.hpShare < 0.62 ? 28 + healing * 0.5 : healing * 0.18),
    ],
    behind: (before) => opening(before, 18, 8),
  },

  shell: {
    has: ({ action }) => getSpecialEffectId(action) === 'curse_positive_energy_shell',
    // Whoever puts out the reverse technique ends a bare spirit with one card.
    points: (_card, { actor, opponent, battle }) => [
      pointsIf(hasReverseCursedTechniqueOutputAccess(opponent, battle), shellLayers(actor) > 0 ? 60 : 600),
    ],
  },

  summon: {
    has: isSummon,
    behind: (before) => opening(before, 20, 8),
  },

  resource: {
    has: ({ action, type }) => action.resourceSpec !== undefined || type.includes('resource'),
    points: (_card, now) => [now.ceShare < 0.5 ? 20 : 10],
  },

  aim: {
    has: (card) => card.damage > 0,
    points: ({ damage, hitRate }, { strategy }) => [
      Math.min(0, hitRate - RELIABLE_HIT_RATE) * Math.min(damage, 640) * (strategy === 'KILL' ? 0.75 : 1.05),
      pointsIf(hitRate >= 0.82, 8 + Math.min(damage, 260) * 0.06),
    ],
  },
};

const SYNERGIES = [...Object.values(COMMON_SYNERGIES), ...TECHNIQUE_SYNERGIES];

/** The card's synergy behind any sequence. What does not depend on the sequence is worked out here, once. */
export function prepareSynergy(card: JudgedCard, now: Situation): (before: Sequence) => number {
  const own = SYNERGIES.filter((synergy) => synergy.has(card, now));
  const anywhere = sum(own.flatMap((synergy) => synergy.points?.(card, now) ?? []));
  return (before) => anywhere + sum(own.map((synergy) => synergy.behind?.(before, card, now) ?? 0));
}
