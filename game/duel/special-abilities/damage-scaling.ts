// Damage that grows with what has been stored up: a counter, or a status on the fighter.
import { roundTo, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { consumeCounter, readCounter } from '../counters/state.ts';
import { findStatus } from '../statuses.ts';
import type { SpecialEntryContext, SpecialEntryResult, SpecialOp, ValueChange } from './types.ts';
import { actingSide, opposingSide, resolveRuntimeValue } from './values.ts';

export function scaleDamageByCounter(
  op: SpecialOp,
  context: SpecialEntryContext,
  result: SpecialEntryResult,
  source: string,
): void {
  // Anything but 'self', a missing target included, means the opposing side.
  const side = op.target === 'self' ? actingSide(context) : opposingSide(context);
  const namespace = toSafeText(op.namespace || 'default');
  const counterId = toSafeText(op.counterId);
  const stack = readCounter(context.battle, side, namespace, counterId, { initial: 0 });
  const isConsumed = isConsuming(op, op.consumeCounter, context) && stack > 0;
  // The scale is worked out before the counter is consumed, because the properties are evaluated
  // in order. A per-stack value that is looked up at run time therefore still meets the full
  // counter.
  result.damage = {
    ...scale(op, stack, context, result),
    namespace,
    counterId,
    counterValue: stack,
    consumed: isConsumed
      ? consumeCounter(context.battle, side, namespace, counterId, stack, { allowPartial: true, source })
          .consumed
      : 0,
  };
}

export function scaleDamageByStatus(
  op: SpecialOp,
  context: SpecialEntryContext,
  result: SpecialEntryResult,
): void {
  const fighter = op.target === 'self' ? context.actor : context.opponent;
  const statusId = toSafeText(op.statusId);
  // A missing fighter, a missing status and a negative value all count as no stack, which leaves
  // the multiplier at 1.
  const stack = Math.max(0, (fighter && findStatus(fighter, statusId)?.value) ?? 0);
  const isConsumed = isConsuming(op, op.consumeStatus, context) && stack > 0 && statusId !== '';
  result.damage = {
    ...scale(op, stack, context, result),
    statusId,
    statusValue: stack,
    consumed: isConsumed,
  };
  // Consuming takes the whole status away, not a part of its value, and comes after the damage has
  // been worked out.
  if (isConsumed && fighter)
    fighter.statusEffects = fighter.statusEffects.filter(({ id }) => id !== statusId);
}

/** Goes on from what an earlier scaling of the same run left. */
function scale(
  op: SpecialOp,
  stack: number,
  context: SpecialEntryContext,
  result: SpecialEntryResult,
): ValueChange & { multiplier: number } {
  // Scalings compound: 100 raised by 1.5 leaves 150, and a following 1.2 starts from that and
  // leaves 180.
  const before = Math.max(0, result.damage?.after ?? context.damage ?? 0);
  const perStack = toNumber(
    op.perStackFrom ? resolveRuntimeValue({ valueFrom: op.perStackFrom }, context) : op.perStack,
  );
  // A cap of 0 counts as no cap.
  const cap = toNumber(op.maxMultiplier) || Number.POSITIVE_INFINITY;
  // Three stacks at 0.2 each give 1.6, which a cap of 1.5 cuts to 1.5. A per-stack value of 0 or
  // less changes nothing.
  const multiplier = stack > 0 && perStack > 0 ? Math.min(cap, 1 + stack * perStack) : 1;
  const after = Math.max(0, roundTo(before * multiplier, 0));
  // Only the reported multiplier is rounded to four places; the damage came from the unrounded
  // one.
  return { before, after, multiplier: roundTo(multiplier, 4) };
}

/**
 * When a source is named it decides alone, even if it answers false while the written flag is
 * true.
 */
function isConsuming(op: SpecialOp, written: unknown, context: SpecialEntryContext): boolean {
  return Boolean(op.consumeFrom ? resolveRuntimeValue({ valueFrom: op.consumeFrom }, context) : written);
}
