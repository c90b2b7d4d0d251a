// Lives thousands of lives on all cores and reports on them, or tells a few of them whole.
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import type { WheelsDocument } from '../../game/life-wheel/types.ts';
import { simulate } from '../harness.ts';
import { type Census, countLife, createCensus, mergeCensus } from './census.ts';
import { type Life, liveLife, openDocuments, readDocument } from './life.ts';
import { describeCensus, tellLife } from './report.ts';

const usage = `npm run lives -- --count 10000 --seed 7
  Lives ten thousand lives and reports on them; a life that breaks off names its seed.
npm run lives -- --read 5 --with 咒灵 --with 科兰迪决战时期
  Tells five lives whole, here five in which both texts come up.`;

/** An audit takes three times as long as the life itself: one life in so many keeps it, and is compared with the last. */
const SAMPLED = 20;

await simulate(
  {
    usage,
    open: openDocuments,
    tell: (seed) => tellLife(liveLife(seed)),
    count: countLives,
    merge: mergeCensus,
    describe: (total, { seconds, cores }) =>
      describeCensus(total, readDocument<WheelsDocument>('wheels.json'), seconds, cores),
  },
  import.meta.url,
);

function countLives(seeds: readonly number[]): Census {
  const census = createCensus();
  let previous: Life | undefined;
  for (const seed of seeds) {
    const isSampled = seed % SAMPLED === 0;
    connectLifeWheel({ keepsAudits: isSampled });
    const life = liveLife(seed);
    countLife(census, life, isSampled ? previous : undefined);
    previous = life;
  }
  return census;
}
