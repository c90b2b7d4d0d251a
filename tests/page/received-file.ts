// A file that the page hands to its player.
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';

export interface ReceivedFile {
  name: string;
  buffer: Buffer;
}

/**
 * The act must be what starts the download, such as a click. It is handed over as a function
 * because the listening has to begin before it runs.
 */
export async function receive(page: Page, act: () => Promise<unknown>): Promise<ReceivedFile> {
  if (page.context().browser()?.browserType().name() === 'firefox') return takeFromLink(page, act);
  // Waiting and acting start together; an event that fires during the act would be missed by a
  // wait that began after it.
  const [download] = await Promise.all([page.waitForEvent('download'), act()]);
  return { name: download.suggestedFilename(), buffer: await readFile(await download.path()) };
}

/** The test runner hears of no download in Firefox. */
async function takeFromLink(page: Page, act: () => Promise<unknown>): Promise<ReceivedFile> {
  // The handle keeps the returned object in the page. Its promise is wrapped in an object because
  // a bare promise would be awaited here, before the act that fulfils it.
  const watch = await page.evaluateHandle(catchNextLink);
  await act();
  const { name, bytes } = await watch.evaluate(({ file }) => file);
  // Each character stands for one byte, so latin1 turns codes 0 to 255 back unchanged: the
  // character with code 231 becomes the byte 231.
  return { name, buffer: Buffer.from(bytes, 'latin1') };
}

/** Runs in the page. */
function catchNextLink(): { file: Promise<{ name: string; bytes: string }> } {
  // This function is sent to the page as text, so it can use nothing from the module around it.
  const file = new Promise<{ name: string; bytes: string }>((resolve) => {
    const take = async (event: Event): Promise<void> => {
      const link =
        event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[download]') : null;
      if (!link) return;
      // Keeps the browser from following the link. The listener then removes itself, so later
      // clicks behave as usual.
      event.preventDefault();
      document.removeEventListener('click', take);
      const bytes = new Uint8Array(await (await fetch(link.href)).arrayBuffer());
      resolve({
        name: link.download,
        bytes: Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''),
      });
    };
    document.addEventListener('click', take);
  });
  return { file };
}
