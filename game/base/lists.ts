// Lists as the game keeps them.

/** The list with one entry more and without its oldest ones. */
export function appendLimited<Entry>(
  list: readonly Entry[] | undefined,
  entry: Entry,
  limit: number,
): Entry[] {
  return [...(list ?? []), entry].slice(-limit);
}
