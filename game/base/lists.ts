// Lists as the game keeps them.

/** Each entry once, where it first stood. */
export function distinct<Entry>(list: readonly Entry[]): Entry[] {
  return [...new Set(list)];
}

export function isFilledList(value: unknown): value is readonly unknown[] {
  return Array.isArray(value) && value.length > 0;
}

/** The list with one entry more and without its oldest ones. */
export function appendLimited<Entry>(
  list: readonly Entry[] | undefined,
  entry: Entry,
  limit: number,
): Entry[] {
  return [...(list ?? []), entry].slice(-limit);
}
