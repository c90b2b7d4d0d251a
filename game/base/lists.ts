// Lists as the game keeps them.

/** Each entry once, where it first stood. */
export function distinct<Entry>(list: readonly Entry[]): Entry[] {
  return [...new Set(list)];
}

/** The entries of all these lists, each once and in the order of first appearance. A missing list has none. */
export function unite<Entry>(...lists: readonly (readonly Entry[] | undefined)[]): Entry[] {
  return distinct(lists.flatMap((list) => list ?? []));
}

/** The value when it is one of the known ones, and then with their type. */
export function memberOf<const Member>(known: readonly Member[], value: unknown): Member | undefined {
  return known.find((member) => member === value);
}

/** Like `Array.isArray`, but what the list holds stays unknown. */
export function isList(value: unknown): value is readonly unknown[] {
  return Array.isArray(value);
}

export function isFilledList(value: unknown): value is readonly unknown[] {
  return isList(value) && value.length > 0;
}

/** The list with one entry more and without its oldest ones. */
export function appendLimited<Entry>(
  list: readonly Entry[] | undefined,
  entry: Entry,
  limit: number,
): Entry[] {
  return [...(list ?? []), entry].slice(-limit);
}

/** The same entries in the same order. Lists inside are compared likewise, everything else by identity. */
export function isSameList(one: readonly unknown[], other: readonly unknown[]): boolean {
  return (
    one.length === other.length &&
    one.every((entry, place) => {
      const twin = other[place];
      return entry === twin || (isList(entry) && isList(twin) && isSameList(entry, twin));
    })
  );
}
