// Patterns for texts that anybody may have written.

/**
 * The pattern as it stands, but quick on every text. `A.*B` searches all the rest of a text behind each A, and one of
 * nothing but A stops the server for seconds. Here a search ends where the next A begins one of its own; if B can lie
 * inside an A, the pattern must let B begin with that A's first letters.
 */
export function linear({ source, flags }: RegExp): RegExp {
  return new RegExp(source.replace(/((?:\\.|\(\?:[^()]*\)|[^\\|().])+)\.\*/g, '$1(?:(?!$1).)*'), flags);
}
