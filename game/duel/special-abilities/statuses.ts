// Statuses that abilities put on a fighter or change.
import { isRecord } from '../../base/json.ts';
import { clamp, roundTo, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { findStatus } from '../statuses.ts';
import type { DuelResource, DuelStatusEffect } from '../types.ts';
import type { SpecialOp, ValueChange } from './types.ts';

export function readStatus(op: SpecialOp): DuelStatusEffect {
  // Copied so that changes to the fighter's status do not write into the top level of the
  // ability's data.
  if (isRecord(op.status)) return { ...op.status, id: toSafeText(op.status.id ?? op.statusId) };
  return { id: toSafeText(op.statusId), value: toNumber(op.value, 1), rounds: toNumber(op.rounds, 1) };
}

/** Raises or lowers a status, which begins at 0 when the fighter has none. */
export function changeStatusValue(
  fighter: DuelResource | undefined,
  op: SpecialOp,
): (ValueChange & { statusId: string }) | null {
  const statusId = toSafeText(op.statusId);
  if (!fighter || !statusId) return null;
  const fields = isRecord(op.status) ? op.status : {};
  const rounds = toNumber(op.rounds ?? fields.rounds, 1);
  let status = findStatus(fighter, statusId);
  if (!status) {
    // The 0 comes after the spread fields, so a value written among them does not count as the
    // starting point.
    status = { ...fields, id: statusId, value: 0, rounds };
    fighter.statusEffects.push(status);
  }

  const before = toNumber(status.value);
  // From 2, a delta of 3 under a maximum of 4 gives 4.
  const after = clamp(
    before + toNumber(op.delta),
    toNumber(op.min),
    toNumber(op.max, Number.POSITIVE_INFINITY),
  );
  // The fields go in first so that they cannot overwrite the id or the computed value. The rounds
  // are never shortened: 3 left and 2 written stay 3, since the old number is read before anything
  // is assigned.
  Object.assign(status, fields, {
    id: statusId,
    value: after,
    rounds: Math.max(toNumber(status.rounds), rounds),
  });
  if (op.labelTemplate) status.label = String(op.labelTemplate).replaceAll('{value}', String(after));
  if (isRecord(op.incomingHpScaleFromValue)) {
    const { base, per, max } = op.incomingHpScaleFromValue;
    // Base 1 and -0.1 per point give 0.7 at a value of 3. Only an upper bound applies, and the
    // value used is the one after the change.
    const scale = toNumber(base, 1) + after * toNumber(per);
    status.incomingHpScale = roundTo(Math.min(toNumber(max, Number.POSITIVE_INFINITY), scale), 4);
  }
  return { statusId, before, after };
}
