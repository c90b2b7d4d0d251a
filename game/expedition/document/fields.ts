// Reading a record field by field, where what is missing or of the wrong kind has a default.
import { isRecord, type JsonRecord, keysOf, recordOf } from '../../base/json.ts';
import { list, number, text } from '../../base/shape.ts';

/** The defaults say which fields there are and of what kind: texts, numbers, switches and lists of texts. */
export function withDefaults<Fields extends object>(written: unknown, defaults: Fields): Fields {
  const given = recordOf(written);
  const kept = Object.entries(defaults).flatMap(([name, usual]) =>
    isOfKind(given[name], usual) ? [[name, given[name]]] : [],
  );
  return Object.assign({}, defaults, Object.fromEntries(kept));
}

/** Those of the fields that hold a number. */
export function numbersIn<Name extends string>(
  written: unknown,
  names: readonly Name[],
): Partial<Record<Name, number>> {
  const numbers: Partial<Record<Name, number>> = {};
  for (const name of names) {
    const value = recordOf(written)[name];
    if (number(value)) numbers[name] = value;
  }
  return numbers;
}

/** A record by id; what is no record itself is left out. */
export function readEach<Entry>(
  written: unknown,
  read: (entry: JsonRecord, id: string) => Entry,
): Record<string, Entry> {
  const entries = Object.entries(recordOf(written));
  return Object.fromEntries(
    entries.flatMap(([id, entry]) => (isRecord(entry) ? [[id, read(entry, id)]] : [])),
  );
}

/** A record by id of those entries that fit. */
export function keepFitting<Entry>(
  written: unknown,
  fits: (value: unknown) => value is Entry,
): Record<string, Entry> {
  const given = recordOf(written);
  return Object.fromEntries(
    keysOf(given).flatMap((id) => {
      const entry = given[id];
      return fits(entry) ? [[id, entry]] : [];
    }),
  );
}

function isOfKind(value: unknown, usual: unknown): boolean {
  if (Array.isArray(usual)) return list(text)(value);
  if (typeof usual === 'number') return number(value);
  return typeof value === typeof usual && value !== '';
}
