// The few readers from which the door for players' cards is made. Each answers a value of its kind, or nothing.
import { isGiven, isRecord, type JsonRecord, recordFor } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { toNumber } from '../../../base/numbers.ts';
import { beginningOf } from '../../../base/text.ts';
import { withinReason } from '../../atomic-effects/parameters.ts';
import { authoredText, CARD_NAME_LENGTH, copyAuthoredRecord, isSafeKey, readFields } from '../../authored.ts';

export type Reader<Value> = (value: unknown) => Value | undefined;

const LIMITS = { depth: 10, entries: 64, keys: 128 };

export const text: Reader<string> = (value) => authoredText(value) || undefined;
/** A stranger's may have thousands of letters. */
export const name: Reader<string> = (value) => text(beginningOf(authoredText(value), CARD_NAME_LENGTH));
export const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
export const number: Reader<number> = (value) => {
  const read = toNumber(authoredText(value), Number.NaN);
  return Number.isNaN(read) ? undefined : withinReason(read);
};
export const texts = list(text);
/** Plain data for a rule that reads it with care of its own. */
export const data: Reader<JsonRecord> = (value) =>
  isRecord(value) ? copyAuthoredRecord(value, LIMITS) : undefined;
export const numbersByName: Reader<Record<string, number>> = (value) =>
  isRecord(value)
    ? (readFields(value, Object.keys(value).filter(isSafeKey), number) as Record<string, number>)
    : undefined;

export function oneOf<const Value>(values: readonly Value[]): Reader<Value> {
  return (value) => memberOf(values, value);
}

/** A single entry is a list of one. */
export function list<Entry>(read: Reader<Entry>): Reader<Entry[]> {
  return (value) =>
    [value]
      .flat()
      .slice(0, LIMITS.entries)
      .map(read)
      .filter((entry) => entry !== undefined);
}

/** A record of the named fields and no others. One that is null or of the wrong kind is absent. */
export function fields<Fields>(
  readers: { [Name in keyof Fields]: Reader<Fields[Name]> },
): Reader<Partial<Fields>> {
  const named = Object.entries<Reader<unknown>>(readers);
  return (value) => {
    if (!isRecord(value)) return undefined;
    const entries = named.map(([name, read]) => [name, isGiven(value[name]) ? read(value[name]) : undefined]);
    return Object.fromEntries(entries.filter(([, entry]) => entry !== undefined));
  };
}

/** The same for a record that has to be whole: the blank one fills its gaps. */
export function whole<Whole>(blank: Whole, read: Reader<NoInfer<Partial<Whole>>>): Reader<Whole> {
  return (value) => {
    const written = read(value);
    return written && { ...blank, ...written };
  };
}

/** Several fields of one kind, to be spread into `fields`. */
export function all<Value, const Name extends string>(
  read: Reader<Value>,
  names: readonly Name[],
): Record<Name, Reader<Value>> {
  return recordFor(names, () => read);
}
