// Plain records: telling them apart from everything else, copying them, reading them from text.

export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value when it is a record, else an empty one to read from. */
export function recordOf(value: unknown): Readonly<JsonRecord> {
  return isRecord(value) ? value : nothing;
}

const nothing: Readonly<JsonRecord> = Object.freeze({});

/** The value when it is a list, else an empty one. */
export function listOf<Entry>(value: readonly Entry[] | null | undefined): readonly Entry[];
export function listOf(value: unknown): readonly unknown[];
export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The records in a list; whatever else it holds is left out. */
export function recordsOf(value: unknown): JsonRecord[] {
  return listOf(value).filter(isRecord);
}

/** An empty record to fill, without inherited keys: somebody may call a thing "constructor". */
export function emptyRecord<Entry>(): Record<string, Entry> {
  return Object.create(null);
}

/** The value when it names an entry of the table; what the table only inherits does not count. */
export function readKey<Key extends string>(
  table: Readonly<Record<Key, unknown>>,
  value: unknown,
): Key | undefined {
  const isKey = (name: unknown): name is Key => typeof name === 'string' && Object.hasOwn(table, name);
  return isKey(value) ? value : undefined;
}

/** The entry under a key that anybody may have written: what the record only inherits does not count. */
export function ownEntry<Entry>(record: Readonly<Record<string, Entry>>, key: string): Entry | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}

/** A field can be there and hold nothing. */
export function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null;
}

/** A deep copy of a value that consists of plain JSON data. */
export function copyJson<Value>(value: Value): Value {
  return value === undefined ? value : JSON.parse(JSON.stringify(value));
}

/** A deep copy of records and lists that may hold anything: functions are left out, other values stay. */
export function copyPlain<Value>(value: Value): Value;
export function copyPlain(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyPlain);
  if (!isRecord(value)) return value;
  const copy = { ...value };
  for (const key of Object.keys(copy)) {
    const member = copy[key];
    if (typeof member === 'function') delete copy[key];
    else if (typeof member === 'object') copy[key] = copyPlain(member);
  }
  return copy;
}

/** The parsed text, or undefined when it is no JSON. */
export function parseJson(text: unknown): unknown {
  if (typeof text !== 'string' || text.trim() === '') return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** A record of those of the fields that are there. */
export function pickFields<Source extends object, Key extends keyof Source>(
  source: Source,
  fields: readonly Key[],
): Pick<Source, Key> {
  const picked: Partial<Source> = {};
  for (const field of fields) if (source[field] !== undefined) picked[field] = source[field];
  return picked as Pick<Source, Key>;
}

/**
 * A shallow copy with these fields over it, for the hottest places. Where records of very many shapes pass, it is
 * made and read faster than a spread; where few do, V8 makes a new shape each time a field is added behind a spread.
 * Not for foreign records, whose "__proto__" it would follow.
 */
export function withFields<Source extends object, const Fields extends object>(
  source: Source,
  fields: Fields,
): Source & Fields {
  return Object.assign({}, source, fields);
}

/** The value itself, which nobody can change any more, down to its last leaf. */
export function deepFreeze<Value>(value: Value): Readonly<Value> {
  if (typeof value === 'object' && value !== null)
    for (const member of Object.values(value)) deepFreeze(member);
  return Object.freeze(value);
}

/** The keys of a table that the code itself wrote, and so knows to have no others. */
export function keysOf<Key extends string>(table: Readonly<Record<Key, unknown>>): Key[] {
  return Object.keys(table) as Key[];
}

/** A record with one value for each of the keys. */
export function recordFor<Key extends string, Value>(
  keys: readonly Key[],
  valueFor: (key: Key) => Value,
): Record<Key, Value> {
  return Object.fromEntries(keys.map((key) => [key, valueFor(key)])) as Record<Key, Value>;
}

/** The same data, in whatever order the keys stand. A field that holds nothing is no field. */
export function isSameJson(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other))
    return one.length === other.length && one.every((entry, index) => isSameJson(entry, other[index]));
  if (!isRecord(one) || !isRecord(other)) return one === other;
  return Object.keys({ ...one, ...other }).every((key) => isSameJson(one[key], other[key]));
}

/** A copy that follows the second reading of the record wherever that differs from the first. */
export function followChanges(
  record: Readonly<JsonRecord>,
  before: Readonly<JsonRecord>,
  after: Readonly<JsonRecord>,
): JsonRecord {
  const copy = { ...record };
  for (const key of Object.keys({ ...before, ...after })) {
    const [own, from, to] = [record[key], before[key], after[key]];
    if (isSameJson(from, to)) continue;
    copy[key] = isRecord(own) && isRecord(from) && isRecord(to) ? followChanges(own, from, to) : to;
  }
  return copy;
}
