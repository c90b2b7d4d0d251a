// The pages behind the gate: the build keeps their markup and styles out of the first picture. They take their places
// while the player reads the gate, and before anything of the runtime runs.
import { withinTime } from '../../platform/http.ts';
import { once } from '../once.ts';
import { LostOnTheWay } from './insist.ts';
import { renewPage, renewPageIfGone } from './renew-page.ts';

const TIMEOUT_MS = 60_000;

export const placePages = once(async (): Promise<void> => {
  const places = [...document.querySelectorAll<HTMLTemplateElement>('template[data-later]')];
  const { pages, styles } = places[0]?.dataset ?? {};
  if (!pages || !styles) return; // the dev server leaves everything in the page
  try {
    const markup = await withinTime(TIMEOUT_MS, async (signal) => {
      const [reply] = await Promise.all([fetch(pages, { signal }), loadStyles(styles, signal)]);
      if (reply.status === 404) renewPage(pages);
      if (!reply.ok) throw new Error(`${pages} ${reply.status}`);
      return reply.text();
    });
    for (const [index, region] of markup.split('<!-- later -->').entries())
      places[index]?.replaceWith(document.createRange().createContextualFragment(region));
  } catch (cause) {
    throw new LostOnTheWay('网络异常，页面没有载齐', { cause });
  }
});

async function loadStyles(href: string, signal: AbortSignal): Promise<void> {
  await replaceLostStyles(signal);
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href });
  const arrival = arrivalOf(link, signal);
  document.head.append(link);
  await arrival.catch((error: unknown) => {
    link.remove(); // the next attempt brings its own
    throw error;
  });
}

/** Without the page's first styles, what should be hidden would lie over the gate. */
async function replaceLostStyles(signal: AbortSignal): Promise<void> {
  for (const lost of document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')) {
    if (hasRules(lost)) continue;
    const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: lost.href });
    const arrival = arrivalOf(link, signal);
    lost.replaceWith(link);
    await arrival;
  }
}

/** A browser may keep an empty sheet for a file that did not arrive, or one that it refuses to read. */
function hasRules({ sheet }: HTMLLinkElement): boolean {
  try {
    return Boolean(sheet?.cssRules.length);
  } catch {
    return false;
  }
}

function arrivalOf(link: HTMLLinkElement, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = (): void => {
      void renewPageIfGone(link.href);
      reject(new Error(link.href));
    };
    link.addEventListener('load', () => resolve());
    link.addEventListener('error', fail);
    signal.addEventListener('abort', fail);
  });
}
