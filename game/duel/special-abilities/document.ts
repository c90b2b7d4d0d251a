// The strict check of the special-abilities document; it names the ability and the first fault.
import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { isFilledList } from '../../base/lists.ts';
import { isRegisteredCounter } from '../counters/definitions.ts';
import { SPECIAL_CONDITION_KEYS } from './conditions.ts';
import { assertScopedCounterOperation, COUNTER_OPS, ownerTagsOf } from './counter-ops.ts';
import { SPECIAL_OP_KINDS } from './operations.ts';
import { SPECIAL_ENTRY_POINTS } from './types.ts';

/**
 * Throws at the first fault and otherwise answers true, changing nothing in the document. The
 * runtime passes over list members that are not records, so this is where they are reported.
 */
export function validateSpecialAbilityData(document: unknown): true {
  if (!isRecord(document)) throw new Error('special abilities document must be an object');
  if (document.schema !== 'vesk-battle-special-abilities-v1')
    throw new Error('special abilities schema mismatch');
  if (!Array.isArray(document.abilities)) throw new Error('special abilities document requires abilities[]');
  // Ids are compared as they stand, without conversion: the number 1 and the text '1' count as two
  // ids.
  const ids = new Set<unknown>();
  for (const ability of document.abilities) {
    if (!isRecord(ability) || !ability.id) throw new Error('special ability missing id');
    if (ids.has(ability.id)) throw new Error(`duplicate special ability id ${ability.id}`);
    ids.add(ability.id);
    if (!isFilledList(ability.entries)) throw new Error(`${ability.id}: entries[] required`);
    for (const entry of ability.entries) checkEntry(recordOf(entry), ability);
  }
  return true;
}

function checkEntry(entry: JsonRecord, ability: JsonRecord): void {
  const { entry: name, when, ops } = entry;
  if (!SPECIAL_ENTRY_POINTS.some((point) => point === name))
    throw new Error(`${ability.id}: invalid entry ${name}`);
  // The list must be there but may be empty, and an entry without conditions then applies whenever
  // its moment is asked. An empty list of operations, by contrast, is refused.
  if (!Array.isArray(when)) throw new Error(`${ability.id}: ${name} requires when[]`);
  if (!isFilledList(ops)) throw new Error(`${ability.id}: ${name} requires ops[]`);
  for (const condition of when) if (isRecord(condition)) checkCondition(condition, ability);
  for (const op of ops) {
    // The kind is read before the check so that the error can name it; for an op that is no record
    // it stays undefined.
    const kind = isRecord(op) ? op.op : undefined;
    if (!isRecord(op) || !SPECIAL_OP_KINDS.has(String(kind)))
      throw new Error(`${ability.id}: unknown special op ${kind}`);
    // The same check runs again before the operation is carried out, so a wrong counter address
    // already shows here and not first in the middle of a duel.
    if (COUNTER_OPS.has(kind)) assertScopedCounterOperation(op, ability);
  }
}

/** Conditions that read a counter, with the counter that they mean when they name none. */
const counterConditions = {
  counterAtLeast: '',
  counterAtMost: '',
  counterLockUntilAtLeast: 'projectionFrameLockUntil',
};

function checkCondition(condition: JsonRecord, ability: JsonRecord): void {
  // One unknown key is enough to refuse the condition, and the error names the first one found.
  const unknown = Object.keys(condition).find((key) => !SPECIAL_CONDITION_KEYS.has(key));
  if (unknown !== undefined) throw new Error(`${ability.id}: unknown special condition ${unknown}`);
  for (const [key, usualCounter] of Object.entries(counterConditions)) {
    const asked = condition[key];
    if (!asked) continue;
    const { namespace, counterId } = recordOf(asked);
    // Here the fallback is a fixed namespace, not the ability's id as in the scope check of
    // operations. An empty record under counterLockUntilAtLeast therefore means
    // projection_sorcery:projectionFrameLockUntil, while a condition on any other namespace must
    // write it out.
    const family = namespace || 'projection_sorcery';
    const counter = counterId || usualCounter;
    if (ownerTagsOf(ability).length === 0)
      throw new Error(`${ability.id}: counter condition requires ownerTags`);
    if (!counter || !isRegisteredCounter(family, counter))
      throw new Error(`${ability.id}: unregistered counter condition ${family}:${counter}`);
  }
}
