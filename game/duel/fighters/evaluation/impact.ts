// What one source adds to a fighter: his mechanisms, his tools, his technique, his resources or his domain.
import { recordFor } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import { clamp, sum } from '../../../base/numbers.ts';
import type { CombatAxis, CombatImpact } from '../../../character/mechanism-cards.ts';

export interface DuelImpact {
  axisBonus: Record<CombatAxis, number>;
  scoreBonus: number;
  disruption: number;
  tags: string[];
}

const AXES: readonly CombatAxis[] = ['vesk', 'body', 'insight', 'build'];

/** The limits hold for each source by itself, before the sources are added up. */
export function sumDuelImpacts(parts: readonly CombatImpact[]): DuelImpact {
  const total = (read: (part: CombatImpact) => number | undefined): number =>
    sum(parts.map((part) => read(part) ?? 0));
  return {
    axisBonus: recordFor(AXES, (axis) =>
      clamp(
        total((part) => part.axisBonus?.[axis]),
        -2,
        4,
      ),
    ),
    scoreBonus: clamp(
      total((part) => part.scoreBonus),
      -1,
      2.4,
    ),
    disruption: clamp(
      total((part) => part.disruption),
      0,
      12,
    ),
    tags: distinct(parts.flatMap((part) => part.tags ?? [])),
  };
}
