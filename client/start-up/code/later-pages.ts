// The pages behind the gate: the build keeps their markup and styles out of the first picture. They take their places
// while the player reads the gate, and before anything of the runtime runs.
import { withinTime } from '../../platform/http.ts';
import { once } from '../once.ts';
import { LostOnTheWay } from './insist.ts';

const TIMEOUT_MS = 60_000;

export const placePages = once(async (): Promise<void> => {
  const places = [...document.querySelectorAll<HTMLTemplateElement>('template[data-later]')];
  const { pages, styles } = places[0]?.dataset ?? {};
  if (!pages || !styles) return; // the dev server leaves everything in the page
  try {
    const markup = await withinTime(TIMEOUT_MS, async (signal) => {
      const [reply] = await Promise.all([fetch(pages, { signal }), loadStyles(styles, signal)]);
      if (!reply.ok) throw new Error(`${pages} ${reply.status}`);
      return reply.text();
    });
    for (const [index, region] of markup.split('<!-- later -->').entries())
      places[index]?.replaceWith(document.createRange().createContextualFragment(region));
  } catch (cause) {
    throw new LostOnTheWay('网络异常，页面没有载齐', { cause });
  }
});

function loadStyles(href: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href });
    const fail = (): void => {
      link.remove(); // the next attempt brings its own
      reject(new Error(href));
    };
    link.addEventListener('load', () => resolve());
    link.addEventListener('error', fail);
    signal.addEventListener('abort', fail);
    document.head.append(link);
  });
}
