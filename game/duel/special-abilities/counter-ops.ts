// Which counters an ability may touch. Only what belongs to its owners, and never beyond the counter's own maximum.
import { listOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { getCounterDefinition, isRegisteredCounter } from '../counters/definitions.ts';
import type { SpecialAbility, SpecialOp } from './types.ts';

/**
 * The scope check runs for each kind named here, once when the document is checked and again
 * before the operation is carried out. An ability holding one of them is also matched by the
 * fighter's tags alone, not by those of the card in play.
 */
export const COUNTER_OPS: ReadonlySet<unknown> = new Set([
  'addCounter',
  'modifyCounter',
  'adjustCounter',
  'consumeCounter',
  'setCounter',
  'resetCounter',
  'scaleDamageByCounter',
  'upsertSpecialCounter',
]);

/** In small letters. */
export function ownerTagsOf(ability: Partial<SpecialAbility>): string[] {
  return listOf(ability.ownerTags)
    .filter(Boolean)
    .map((tag) => String(tag).toLowerCase());
}

/**
 * 'rage' gives 'rageLockUntil'. The lock is written under a name built here too, so the name that
 * is checked is the name that is stored.
 */
export function lockCounterId(counterId: unknown): string {
  return `${toSafeText(counterId)}LockUntil`;
}

export function assertScopedCounterOperation(op: SpecialOp, ability: Partial<SpecialAbility>): void {
  const owners = ownerTagsOf(ability);
  const name = ability.id || 'unknown ability';
  if (owners.length === 0) throw new Error(`${name}: counter operation requires ownerTags`);

  const namespace = op.namespace || ability.id || 'special';
  const counterId = toSafeText(op.counterId);
  const address = `${namespace}:${counterId || '(empty)'}`;
  if (!counterId || !isRegisteredCounter(namespace, counterId))
    throw new Error(`${name}: unregistered counter address ${address}`);

  // A counter that lists no owners is open to every ability that has tags of its own; otherwise
  // one shared tag is enough.
  const { ownerTags, max } = getCounterDefinition(namespace, counterId);
  if (ownerTags.length > 0 && !ownerTags.some((tag) => owners.includes(tag.toLowerCase())))
    throw new Error(`${name}: ownerTags do not own counter ${address}`);

  // With a registered maximum of 5, a written 5 passes and 6 throws. The comparison is negated so
  // that NaN is refused as well.
  const wanted = op.max ?? op.clampMax;
  if (wanted !== undefined && wanted !== null && !(toNumber(wanted, Number.POSITIVE_INFINITY) <= max))
    throw new Error(`${name}: counter maximum exceeds registry for ${address}`);
  if (op.lockUntilFrom && !isRegisteredCounter(namespace, lockCounterId(counterId)))
    throw new Error(`${name}: unregistered lock counter ${namespace}:${lockCounterId(counterId)}`);
}
