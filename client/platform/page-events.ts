// Page events: how subjects hear of each other without an import.

/**
 * What each event carries. Each subject adds the events that it announces:
 *
 *     declare module '../platform/page-events.ts' {
 *       interface PageEvents { 'vesk-runtime-ready': { buildVersion: string } }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: the subjects fill it by declaration merging.
export interface PageEvents {}

/** Tells the page; false when a listener cancelled a cancelable event. */
export function announce<Name extends keyof PageEvents & string>(
  name: Name,
  detail: PageEvents[Name],
  options: { cancelable?: boolean } = {},
): boolean {
  return document.dispatchEvent(new CustomEvent(name, { detail, cancelable: options.cancelable ?? false }));
}

/** Calls the handler at every such event; the returned function ends that. */
export function listen<Name extends keyof PageEvents & string>(
  name: Name,
  handler: (detail: PageEvents[Name], event: Event) => void,
): () => void {
  const listener = (event: Event): void => {
    if (event instanceof CustomEvent) handler(event.detail, event);
  };
  document.addEventListener(name, listener);
  return () => document.removeEventListener(name, listener);
}
