// The code files that stand at fixed addresses, as the loaders name them. Their shared code has hashed names and a
// place of its own in the build; the page carries the list of it.
//
// Firefox and Safari remember a module that did not arrive, and never ask for it again. So shared code is fetched as
// a plain file first, as often as it takes, and imported only once the browser has it. The files at fixed addresses
// are tiny: after a loss they simply get another address.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord, listOf, parseJson } from '../../../game/base/json.ts';
import { withinTime } from '../../platform/http.ts';
import { breathe } from '../../platform/pause.ts';
import { LostOnTheWay } from './insist.ts';
import { buildOfPage, renewPage } from './renew-page.ts';

/** What is fetched together: for the login gate, for the runtime, for the full application. */
export type CodeGroup = 'login' | 'runtime' | 'application';

/** For one shared file, which is some hundred kilobytes at most. */
const FILE_TIMEOUT_MS = 60_000;

const lostAddresses = new Set<string>();

/** Always resolved against the page: the loaders themselves move when the site is built. */
export function siteFileAddress(name: string, parameters: Readonly<Record<string, string>> = {}): string {
  const address = new URL(`${name}.js`, document.baseURI);
  // With the build, no cache answers with an older file.
  for (const [key, value] of Object.entries({ v: ENTRY_BUILD_VERSION, build: buildOfPage(), ...parameters }))
    if (value) address.searchParams.set(key, value);
  for (let again = 1; lostAddresses.has(address.href); again += 1)
    address.searchParams.set('again', String(again));
  return address.href;
}

/** From now on the file has another address. */
export function noteLostFile(address: string): void {
  lostAddresses.add(address);
}

export const siteModules = {
  /** Loads a module by its fixed address; the caller knows what it exports. */
  async load<Module>(name: string): Promise<Module> {
    const address = siteFileAddress(name);
    try {
      return (await import(/* @vite-ignore */ address)) as Module;
    } catch (error) {
      if (error instanceof SyntaxError) renewPage(address); // half a file, or one that fits no other of this page
      // Each browser words a file that did not arrive in its own way; what a module itself threw passes.
      if (!/import/i.test(messageOf(error))) throw error;
      noteLostFile(address);
      throw new LostOnTheWay(`网络异常，未能载入 ${name}`, { cause: error });
    }
  },
};

/** Runs the group's shared code beforehand, each file in a task of its own, so that the page can answer in between. */
export async function runCode(group: CodeGroup): Promise<void> {
  for (const address of listShared(group).reverse()) {
    await import(/* @vite-ignore */ address).catch(() => {}); // whoever needs it will meet the same failure
    await breathe();
  }
}

const arrivals = new Map<string, Promise<void>>();

/** Brings the group's shared code and these files into the browser without running any of it. */
export async function fetchCode(group: CodeGroup, addresses: readonly string[] = []): Promise<void> {
  const arriving = listShared(group).map((address) => {
    const arrival = arrivals.get(address) ?? fetchFile(address);
    arrivals.set(address, arrival);
    return arrival;
  });
  // A preload brings the file alone. A modulepreload may go on to what the module imports, so that comes later.
  for (const address of addresses)
    link(address, { rel: 'preload', as: 'script', crossOrigin: 'anonymous', fetchPriority: 'low' });
  await Promise.all(arriving);
  addresses.forEach(compile);
}

/** Each file stands before those that it imports. */
function listShared(group: CodeGroup): string[] {
  const lists = parseJson(document.getElementById('veskCodeFiles')?.textContent);
  const files = isRecord(lists) ? listOf(lists[group]).map(String) : [];
  return files.map((file) => new URL(file, document.baseURI).href);
}

async function fetchFile(address: string): Promise<void> {
  try {
    await withinTime(FILE_TIMEOUT_MS, async (signal) => {
      const reply = await fetch(address, { signal });
      if (reply.status === 404) renewPage(address);
      if (!reply.ok) throw new Error(`${address} ${reply.status}`);
      await reply.blob(); // the cheapest way to wait for its end: the page itself never reads it
    });
    compile(address);
  } catch (error) {
    arrivals.delete(address);
    throw new LostOnTheWay('网络异常，网站代码没有载齐', { cause: error });
  }
}

/** From the browser's cache, so that it is ready before it is needed. */
const compile = (address: string): void => link(address, { rel: 'modulepreload' });

function link(href: string, kind: Partial<HTMLLinkElement> & { rel: string }): void {
  if (document.head.querySelector(`link[rel="${kind.rel}"][href="${CSS.escape(href)}"]`)) return;
  const element = Object.assign(document.createElement('link'), kind, { href });
  if (kind.rel === 'modulepreload') element.addEventListener('error', () => noteLostFile(href));
  document.head.append(element);
}
