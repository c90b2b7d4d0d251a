// Everything that the start-up asks for and the game cannot do yet, and nothing else. Whoever builds one of
// these lets its callers import the real thing and deletes its line here.

/**
 * Modules that the application registers by name. They are not published: who looks for them finds nothing
 * and copes, as always when a module is absent.
 */
export const modules = {
  tutorialSystem: { namespace: 'VeskTutorialSystem' },
};
