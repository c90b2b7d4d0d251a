// What the document and the stored runs have in common.
import { dictionary, number, oneOf, record, text, truth } from '../../base/shape.ts';
import { NODE_TYPES } from '../types/run.ts';
import type { BossPreparationBuff } from '../types.ts';

/**
 * Builds the guards that tell at run time whether an unknown value is a known node type or a
 * complete boss preparation buff.
 */
export const nodeTypeShape = oneOf(...NODE_TYPES);

/**
 * Looks at kinds, not ranges: raising negative ratios to 0 is left to
 * normalizeBossPreparationBuff.
 */
export const bossPreparationBuffShape = record<BossPreparationBuff>({
  id: text,
  label: text,
  description: text,
  rankDeltas: dictionary(number),
  outgoingDamageRatio: number,
  maxHpRatio: number,
  maxCeRatio: number,
  ceRegenRatio: number,
  requiresCe: truth,
});
