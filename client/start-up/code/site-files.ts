// The code files that stand at fixed addresses, as the loaders name them. Their shared code has hashed names
// and a place of its own in the build; the page carries the list of it, so that all of it can be fetched at
// once instead of one import after another.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord, parseJson } from '../../../game/base/json.ts';

/** What is fetched together: for the login gate, for the runtime, for the full application. */
export type CodeGroup = 'login' | 'runtime' | 'application';

/** Always resolved against the page: the loaders themselves move when the site is built. */
export function siteFileAddress(name: string, parameters: Readonly<Record<string, string>> = {}): string {
  const address = new URL(`${name}.js`, document.baseURI);
  for (const [key, value] of Object.entries({ v: ENTRY_BUILD_VERSION, ...parameters }))
    address.searchParams.set(key, value);
  return address.href;
}

export const siteModules = {
  /** Loads a module by its fixed address; the caller knows what it exports. */
  async load<Module>(name: string): Promise<Module> {
    try {
      return (await import(/* @vite-ignore */ siteFileAddress(name))) as Module;
    } catch (error) {
      // Each browser words a file that did not arrive in its own way; what a module itself threw passes.
      if (!/import/i.test(messageOf(error))) throw error;
      throw new Error(`网络异常，未能载入 ${name}`, { cause: error });
    }
  },
};

/** Fetches the group's code and these files without running any of it. */
export function fetchCodeAhead(group: CodeGroup, addresses: readonly string[]): void {
  const lists = parseJson(document.getElementById('veskCodeFiles')?.textContent);
  const shared = isRecord(lists) ? lists[group] : undefined;
  for (const file of [...addresses, ...(Array.isArray(shared) ? shared : [])]) {
    const href = new URL(String(file), document.baseURI).href;
    if (document.head.querySelector(`link[href="${CSS.escape(href)}"]`)) continue;
    const link = document.createElement('link');
    link.rel = 'modulepreload';
    link.href = href;
    document.head.append(link);
  }
}
