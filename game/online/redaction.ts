// No key of a player's leaves his page by way of a room: whatever is stored, logged or sent passes through here.

const SECRET_KEY = /api.?key|authorization|secret|token|proxy.?endpoint|byok|localstorage|raw.?ai|provider/i;

const isSecretKey = (key: string): boolean => SECRET_KEY.test(key);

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
            .filter(([key, inner]) => !isSecretKey(key) && leadsOnward(inner))
            .map(([key, inner]) => [key, copy(inner)]),
        );
    entered.pop();
    return copied;
  }
  return copy(value);
}
