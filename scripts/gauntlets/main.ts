// Sends thousands of teams against the boss on all cores and reports on them, or tells a few of their gauntlets.
import { keysOf } from '../../game/base/json.ts';
import { simulate } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { add } from '../tally.ts';
import { entryOf, playGauntlet } from './gauntlet.ts';
import { type Census, countGauntlet, createCensus, describeCensus, tellGauntlet } from './report.ts';

const usage = `npm run gauntlets -- --count 2000
  Plays two thousand gauntlets with the hard CPU on both sides, checks each, and reports on them. The seeds take
  turns through both modes and four teams: the five strongest, five middling, the five weakest and any five.
npm run gauntlets -- --read 1 --team strongest --mode raid --with 第二命显现
  Tells one from its log, here one in which that text comes up.

--team   strongest, middling, weakest or random
--mode   wheel or raid`;

/**
 * An empty text means no wish, so entryOf chooses by the seed: seed 7 gives Math.floor(7 / 2) % 6
 * = 3, the random team, and being odd it asks for wheel.
 */
const OPTIONS = { team: '', mode: '' };

await simulate<Census, typeof OPTIONS>(
  {
    usage,
    options: OPTIONS,
    open: loadShippedDuel,
    tell: (seed, options) => tellGauntlet(playGauntlet(entryOf(seed, options))),
    count(seeds, options) {
      // The harness also calls this without seeds, for the total it merges into, so an empty list
      // has to give a census with all its tallies.
      const census = createCensus();
      for (const seed of seeds) countGauntlet(census, playGauntlet(entryOf(seed, options)));
      return census;
    },
    merge(total, part) {
      // Every tally is a plain sum, the rounds too, so the order of the parts does not change the
      // counts.
      for (const name of keysOf(total)) for (const [key, count] of part[name]) add(total[name], key, count);
    },
    describe: describeCensus,
  },
  import.meta.url,
);
