// A page that stayed open, or that a phone took out of its cache, may be older than the site. Then it asks in vain for
// files that are gone, or gets some of another build, and only a fresh page helps.
import { publish } from '../../../game/registry/namespaces.ts';
import { withinTime } from '../../platform/http.ts';
import { sessionStore } from '../../platform/storage.ts';

/** The files and builds for which a page was given up. What the fresh page lacks too is no reason for another. */
const GONE_KEY = 'vesk.gone-files';

const CHECK_TIMEOUT_MS = 5000;

export function renewPage(goneFile: string): void {
  const known = sessionStore.read(GONE_KEY) ?? '';
  if (!known.includes(goneFile) && sessionStore.write(GONE_KEY, `${known} ${goneFile}`))
    window.location.reload();
}

/** For a file whose element does not tell whether it was lost on the way or is gone. */
export async function renewPageIfGone(file: string): Promise<void> {
  const reply = await fetch(file, { method: 'HEAD' }).catch(() => undefined);
  if (reply?.status === 404) renewPage(file);
}

/** Of the page itself. Undefined on the dev server, which builds nothing. */
export const buildOfPage = (): string | undefined => codeFiles()?.dataset.build;

/**
 * What has been fetched at the gate fits the page, also when the site was replaced since then. So the site is asked once
 * more before anything begins. Without an answer nothing is known against it.
 */
export async function requireOwnBuild(): Promise<void> {
  const build = buildOfPage();
  if (!build) return;
  const buildOfSite = await withinTime(CHECK_TIMEOUT_MS, async (signal) => {
    const reply = await fetch('./build.txt', { cache: 'no-store', signal });
    return reply.ok ? reply.text() : build;
  }).catch(() => build);
  if (buildOfSite !== build) giveUpPage();
}

function giveUpPage(): never {
  renewPage(buildOfPage() ?? 'build without a name');
  throw new Error('网站刚刚更新，请刷新页面');
}

const codeFiles = (): HTMLElement | null => document.getElementById('veskCodeFiles');

/** The build has each file at a fixed address call it, before that file begins anything. */
publish('__VESK_JOIN_PAGE__', (build) => {
  if (codeFiles() && build !== buildOfPage()) giveUpPage();
});

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    __VESK_JOIN_PAGE__: (build: string) => void;
  }
}
