// An endpoint's address, as a player may have typed it.

/** Canonical and without slashes at its end; empty for what is no http or https address. */
export function normalizeEndpoint(value: unknown): string {
  try {
    const { protocol, href } = new URL(String(value ?? '').trim());
    return protocol === 'https:' || protocol === 'http:' ? href.replace(/\/+$/, '') : '';
  } catch {
    return '';
  }
}
