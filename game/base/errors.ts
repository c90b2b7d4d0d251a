// What a caught value says. Anything can be thrown, also a text or nothing at all.

/** The failure's message; the fallback when it has none. */
export function messageOf(error: unknown, fallback = ''): string {
  const message =
    typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' && message !== '' ? message : fallback;
}

/** The failure's message, else the failure itself as text, else the fallback. */
export function describeError(error: unknown, fallback = ''): string {
  return messageOf(error) || (error === undefined || error === null ? '' : String(error)) || fallback;
}
