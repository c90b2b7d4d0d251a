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
  const members = Object.entries(value).filter(([, member]) => typeof member !== 'function');
  return Object.fromEntries(members.map(([key, member]) => [key, copyPlain(member)]));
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
