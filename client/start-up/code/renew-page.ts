// A page that stayed open, or that a phone took out of its cache, may be older than the site. Then it asks in vain for
// files that are gone, and only a fresh page helps.
import { sessionStore } from '../../platform/storage.ts';

/** The files for which a page was given up. One that the fresh page lacks too is no reason for another. */
const GONE_KEY = 'vesk.gone-files';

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
