// The door for stored and received records: a shape says whether a value is what its type promises, down to the
// last field. The compiler sees to it that a record's shape names every field of its type.
import { isRecord, recordFor } from './json.ts';

export type Shape<Value> = (value: unknown) => value is Value;
export type ShapeOf<Checked> = Checked extends Shape<infer Value> ? Value : never;

/** One shape a field; a field that may be absent has an `optional` one. */
export type FieldShapes<Fields> = { [Name in keyof Required<Fields>]: Shape<Fields[Name]> };

export const text: Shape<string> = (value) => typeof value === 'string';
export const truth: Shape<boolean> = (value) => typeof value === 'boolean';
export const number: Shape<number> = (value): value is number => Number.isFinite(value);
export const anything: Shape<unknown> = (_value): _value is unknown => true;

export function oneOf<const Value>(...values: readonly Value[]): Shape<Value> {
  return (value): value is Value => values.some((allowed) => allowed === value);
}

export function optional<Value>(shape: Shape<Value>): Shape<Value | undefined> {
  return (value) => value === undefined || shape(value);
}

export function nullable<Value>(shape: Shape<Value>): Shape<Value | null> {
  return (value) => value === null || shape(value);
}

export function list<Entry>(shape: Shape<Entry>): Shape<Entry[]> {
  return (value) => Array.isArray(value) && value.every(shape);
}

/** A record with any keys. */
export function dictionary<Entry>(shape: Shape<Entry>): Shape<Record<string, Entry>> {
  return (value): value is Record<string, Entry> => isRecord(value) && Object.values(value).every(shape);
}

/** Fields that the type does not name are let through: a later build may have written them. */
export function record<Fields>(shapes: FieldShapes<Fields>): Shape<Fields> {
  const fields = Object.entries<Shape<unknown>>(shapes);
  return (value): value is Fields => isRecord(value) && fields.every(([name, fits]) => fits(value[name]));
}

/** A record in which every field may be absent. Its type follows from the shapes. */
export function partial<Fields>(
  shapes: { [Name in keyof Fields]: Shape<Fields[Name]> },
): Shape<Partial<Fields>> {
  const fields = Object.entries<Shape<unknown>>(shapes);
  return (value): value is Partial<Fields> =>
    isRecord(value) && fields.every(([name, fits]) => value[name] === undefined || fits(value[name]));
}

/** The same shape for several fields of a record. */
export function each<const Name extends string, Value>(
  shape: Shape<Value>,
  ...names: Name[]
): Record<Name, Shape<Value>> {
  return recordFor(names, () => shape);
}

export function either<One, Other>(one: Shape<One>, other: Shape<Other>): Shape<One | Other> {
  return (value) => one(value) || other(value);
}
