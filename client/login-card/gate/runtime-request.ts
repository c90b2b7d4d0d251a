// How the gate asks for the game behind it: through whatever holds the application's name at that moment.
import { isRecord } from '../../../game/base/json.ts';
import { lookUpByText } from '../../../game/registry/namespaces.ts';

export type EntryReason = 'login-card-entry' | 'guest-entry' | 'tutorial-entry' | 'restored-entry';

/** Undefined when the page offers no way to start the runtime. */
export function requestRuntime(reason: EntryReason): Promise<unknown> | undefined {
  for (const operation of ['requestRuntimeBootstrap', 'startRuntimeBootstrap'])
    for (const name of ['VeskMain', 'VeskSite']) {
      const owner = lookUpByText(name);
      const start = isRecord(owner) ? owner[operation] : undefined;
      if (typeof start === 'function') return run(() => start.call(owner, { reason }));
    }
  return undefined;
}

async function run(start: () => unknown): Promise<unknown> {
  return start();
}
