// Whether an attack lives from the body or from a technique. Cards say so in numbers; for those that do not,
// their names and tags decide.

import { clamp, roundTo } from '../../base/numbers.ts';
import type { DuelAction } from '../types.ts';
import { type Coefficients, coefficientsOf } from './coefficients.ts';
import { CARD_SOURCES } from './format.ts';

export interface CoreWeights {
  martial: number;
  technique: number;
}

const ATTACK_SOURCES: ReadonlySet<string> = new Set(CARD_SOURCES.filter((source) => source !== '非攻击'));

/** Both are 0 for a card that does not hit for damage. */
export function getBattleCardCoreWeights(card: DuelAction): CoreWeights {
  return coreWeightsOf(card, coefficientsOf(card.scaling));
}

export function coreWeightsOf(card: DuelAction, coefficients: Coefficients): CoreWeights {
  const damage = card.effect?.damage ?? 0;
  if (!ATTACK_SOURCES.has(coefficients.source) || damage <= 0) return { martial: 0, technique: 0 };
  const { martialCoreWeight, techniqueCoreWeight } = coefficients;
  const total = martialCoreWeight + techniqueCoreWeight;
  if (!(total > 0)) return { ...readWeightsFromTexts(card) };
  const share = (weight: number): number => roundTo(clamp(weight / Math.max(total, 0.0001), 0, 1), 4);
  return { martial: share(martialCoreWeight), technique: share(techniqueCoreWeight) };
}

/** First match wins. */
const coreMarkers: readonly (readonly [RegExp, CoreWeights])[] = [
  [/projection[_ -]?sorcery|投射咒法/, { martial: 0.5, technique: 0.5 }],
  [
    /zero[_ -]?ce|零咒力|天与咒缚[（(]?肉体强化型|physical[_ -]?heavenly[_ -]?restriction|cursed[_ -]?tool|咒具|physical[_ -]?strike|体术打击/,
    { martial: 1, technique: 0 },
  ],
];
const techniqueAlone: CoreWeights = { martial: 0, technique: 1 };

function readWeightsFromTexts({ id, name, effect, tags, matchTags }: DuelAction): CoreWeights {
  const text = [id, name, effect?.damageType, tags, matchTags].flat().join(' ').toLowerCase();
  return coreMarkers.find(([marker]) => marker.test(text))?.[1] ?? techniqueAlone;
}
