// The developer's console: for what a player need not know and a developer wants to.

export function warn(...values: readonly unknown[]): void {
  // biome-ignore lint/suspicious/noConsole: the one place from which the page writes to it.
  console.warn(...values);
}

export function inform(...values: readonly unknown[]): void {
  // biome-ignore lint/suspicious/noConsole: as above.
  console.info(...values);
}
