// A pool card shows its numbers as the stocks bend them now. By the time it is played the stocks and the turn's
// plan have changed, and no patch may count twice: so it keeps its own numbers beside the shown ones, and is
// patched anew from those.
import { pickFields } from '../../base/json.ts';
import { copyCard, restoreFields } from '../card-record.ts';
import type { DuelAction } from '../types.ts';

/** All that those patches of the pool write which count anew when the card is played, markers included. */
const PATCHED_FIELDS = [
  'effect',
  'effects',
  'damage',
  'block',
  'healing',
  'ceDamage',
  'stabilityDamage',
  'domainPressure',
  'hitRateModifier',
  'blockIgnoreRatio',
  'blackBirdRuntime',
  'projectionRuntime',
] as const;

export type PatchedField = (typeof PATCHED_FIELDS)[number];

/** The patched card, with the numbers of the one that it was made from. */
export function keepOwnNumbers(patched: DuelAction, own: DuelAction): DuelAction {
  return patched === own ? own : copyCard(patched, { unpatched: pickFields(own, PATCHED_FIELDS) });
}

/** The card without the pool's patches. What the hand has added since, such as a target, stays. */
export function withOwnNumbers(action: DuelAction): DuelAction {
  return action.unpatched
    ? restoreFields(action, [...PATCHED_FIELDS, 'unpatched'], action.unpatched)
    : action;
}
