// A member of a record that travels: what a battle writes into it, and how a battle takes it back. What is damaged
// leaves the battle as it is.
import { copyJson, type JsonRecord, keysOf, recordFor } from '../../base/json.ts';
import type { Shape } from '../../base/shape.ts';
import type { DuelBattle } from '../../duel/types.ts';

export interface Member {
  write(battle: DuelBattle): unknown;
  /** Absent where the member is only told. */
  takeBack?(battle: DuelBattle, sent: unknown): void;
}

/** Nothing for what cannot be read. */
export type Reader<Value> = (sent: unknown) => Value | undefined;

export function writeMembers<Name extends string>(
  table: Readonly<Record<Name, Member>>,
  battle: DuelBattle,
): Record<Name, unknown> {
  return copyJson(recordFor(keysOf(table), (name) => table[name].write(battle)));
}

/** In the table's order. The battle keeps what it takes, so give it a copy. */
export function takeBackMembers(
  table: Readonly<Record<string, Member>>,
  battle: DuelBattle,
  sent: Readonly<JsonRecord>,
): void {
  for (const [name, { takeBack }] of Object.entries(table)) takeBack?.(battle, sent[name]);
}

/** One field of the battle, whole. `blank` is written while the battle has none. */
export function field<Name extends keyof DuelBattle>(
  name: Name,
  read: Reader<DuelBattle[Name]>,
  blank: unknown = {},
): Member {
  return {
    write: (battle) => battle[name] ?? blank,
    takeBack(battle, sent) {
      const value = read(sent);
      if (value !== undefined) battle[name] = value;
    },
  };
}

type ListName = {
  [Name in keyof DuelBattle]-?: NonNullable<DuelBattle[Name]> extends unknown[] ? Name : never;
}[keyof DuelBattle];

/** How much of a list travels. */
export type Cap = <Entry>(entries: readonly Entry[]) => Entry[];

export const first =
  (count: number): Cap =>
  (entries) =>
    entries.slice(0, count);
export const last =
  (count: number): Cap =>
  (entries) =>
    entries.slice(-count);

/** One list of the battle, capped on its way out and on its way in. */
export function cappedList<Name extends ListName>(
  name: Name,
  cap: Cap,
  read: Reader<DuelBattle[Name]>,
): Member {
  return {
    ...field(name, (sent) => (Array.isArray(sent) ? read(cap(sent)) : undefined)),
    write: (battle) => cap<unknown>(battle[name] ?? []),
  };
}

export function whole<Value>(shape: Shape<Value>): Reader<Value> {
  return (sent) => (shape(sent) ? sent : undefined);
}

/** A damaged entry does not cost a list its others. */
export function entries<Entry>(shape: Shape<Entry>): Reader<Entry[]> {
  return (sent) => (Array.isArray(sent) ? sent.filter(shape) : undefined);
}
