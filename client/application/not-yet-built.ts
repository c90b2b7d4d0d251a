// Everything that the start-up asks for and the game cannot do yet, and nothing else. Whoever builds one of
// these lets its callers import the real thing and deletes its line here.

/** What the duel asks of the online room. */
export const duelNeighbours = {
  ...quiet('reportOnlineTurn', 'syncOnlineRoomState'),
  admitRoomFighters: () => undefined,
};

/**
 * Modules that the application registers by name. They are not published: who looks for them finds nothing
 * and copes, as always when a module is absent.
 */
export const modules = {
  online: { namespace: 'VeskOnline' },
  tutorialSystem: { namespace: 'VeskTutorialSystem' },
};

function quiet<const Name extends string>(...names: Name[]): Record<Name, (...values: unknown[]) => void> {
  return Object.fromEntries(names.map((name) => [name, () => {}])) as Record<Name, () => void>;
}
