// The small shapes of which those of a battle's records are made.
import {
  dictionary,
  list,
  number,
  oneOf,
  optional,
  partial,
  type Shape,
  text,
  truth,
} from '../../../base/shape.ts';
import { DUEL_SIDES, type PerSide } from '../../../duel/types.ts';

export const side = oneOf(...DUEL_SIDES);
export const texts = list(text);
export const numbers = dictionary(number);

export const maybeText = optional(text);
export const maybeNumber = optional(number);
export const maybeTruth = optional(truth);

export function perSide<Value>(shape: Shape<Value>): Shape<PerSide<Value>> {
  return partial({ left: shape, right: shape });
}
