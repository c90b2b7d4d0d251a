// A table's rows in the order of a page, kept up with every change: whoever shows thirty of a hundred thousand reads
// thirty.
import { beforehand, type Table } from './disk.ts';

/** The rows of a group in their order. The list goes on changing with the table, so nobody keeps it. */
export type Listing<Row> = (group?: string) => readonly Readonly<Row>[];

interface Terms<Row> {
  /** Every group has a list of its own. A row without a group stands in none. */
  groupOf?: (row: Readonly<Row>) => string | undefined;
  /** Of two that are level, the one that was written earlier stands first. */
  compare?: (one: Readonly<Row>, other: Readonly<Row>) => number;
}

export function keepListing<Row>(
  table: Table<Row>,
  { groupOf = () => '', compare = () => 0 }: Terms<Row>,
): Listing<Row> {
  let lists: Map<string, Readonly<Row>[]> | undefined;

  function listFor(row: Readonly<Row>, known: Map<string, Readonly<Row>[]>): Readonly<Row>[] {
    const group = groupOf(row);
    if (group === undefined) return [];
    const list = known.get(group) ?? [];
    known.set(group, list);
    return list;
  }
  function drawUp(): Map<string, Readonly<Row>[]> {
    const drawn = new Map<string, Readonly<Row>[]>();
    for (const row of table.all()) listFor(row, drawn).push(row);
    for (const list of drawn.values()) list.sort(compare);
    return drawn;
  }
  const ready = () => {
    lists ??= drawUp();
    return lists;
  };

  beforehand(ready);
  table.watch((before, after) => {
    if (!lists) return;
    if (before) {
      const list = listFor(before, lists);
      const place = list.indexOf(
        before,
        placeIn(list, (other) => compare(other, before) >= 0),
      );
      if (place >= 0) list.splice(place, 1);
    }
    if (after) {
      const list = listFor(after, lists);
      list.splice(
        placeIn(list, (other) => compare(other, after) > 0),
        0,
        after,
      );
    }
  });
  return (group = '') => ready().get(group) ?? [];
}

/** The first place from which on all entries are behind. */
export function placeIn<Entry>(list: readonly Entry[], isBehind: (entry: Entry) => boolean): number {
  let [from, to] = [0, list.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    const entry = list[middle];
    if (entry !== undefined && isBehind(entry)) to = middle;
    else from = middle + 1;
  }
  return from;
}
