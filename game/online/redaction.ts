// No key of a player's leaves his page by way of a room: whatever is stored, logged or sent passes through here.
import { recordOf } from '../base/json.ts';

const SECRET_KEY = /api.?key|authorization|secret|token|proxy.?endpoint|byok|localstorage|raw.?ai|provider/i;

const isSecretKey = (key: string): boolean => SECRET_KEY.test(key);

/** Players call a counter, and what it acts on, as they like. Such a record repeats its key, and holds a number. */
function isCounter(key: string, member: unknown): boolean {
  const { id, value, modifierId, offset } = recordOf(member);
  return (id === key && typeof value === 'number') || (modifierId === key && typeof offset === 'number');
}

/** A family of counters has a name of its author's too. */
function isCounterFamily(member: unknown): boolean {
  const counters = Object.entries(recordOf(member));
  return counters.length > 0 && counters.every(([key, counter]) => isCounter(key, counter));
}

const mayPass = (key: string, member: unknown): boolean =>
  !isSecretKey(key) || isCounter(key, member) || isCounterFamily(member);

/** A deep copy without the secret keys. What is met twice is copied twice; only a true cycle is left out. */
export function redactSecrets<Value>(value: Value): Value;
export function redactSecrets(value: unknown): unknown {
  const entered: unknown[] = [];
  const leadsOnward = (member: unknown): boolean => !entered.includes(member);
  function copy(member: unknown): unknown {
    if (typeof member !== 'object' || member === null) return member;
    entered.push(member);
    const copied = Array.isArray(member)
      ? member.filter(leadsOnward).map(copy)
      : Object.fromEntries(
          Object.entries(member)
            .filter(([key, inner]) => mayPass(key, inner) && leadsOnward(inner))
            .map(([key, inner]) => [key, copy(inner)]),
        );
    entered.pop();
    return copied;
  }
  return copy(value);
}
