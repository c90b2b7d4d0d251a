// Plays hundreds of whole nights on all cores and reports on them, or tells a few with every dialog.
import { simulate } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { type Census, describeCensus, outcomeOf } from './census.ts';
import { loadShippedNight, type PlayedNight, playNight } from './night.ts';
import { ANY_PLAN, drawPlan, type PlanOptions } from './plan.ts';
import { ROADS } from './roads.ts';
import { tellNight } from './story.ts';

/**
 * Hands the night simulation to the shared harness, which gets the usage text, the options and the
 * callbacks that play, tell and count. Both telling and counting go through `playNights`, which
 * draws a plan from a seed and plays it. Telling keeps every moment for the story, while counting
 * keeps only what `outcomeOf` makes of a night.
 */
const usage = `npm run nights -- --count 200 --seed 7
  Plays two hundred nights with the real duel, checks each after every step, and reports on them. A night that
  fails names its seed: the same options with --read 1 --seed SEED play it again.
npm run nights -- --road all --character strong --count 40
  Walks each of the eight roads to an ending forty times, and says how often it is reached.
npm run nights -- --read 1 --branch N-A --with 闭门
  Tells one night with every dialog, here one in which that text comes up.

--character   weak, middling or strong
--road        all, or one of these; it says branch and lanes
${Object.entries(ROADS)
  .map(([name, { branch, ending }]) => `                ${name.padEnd(10)}${branch} to ${ending}`)
  .join('\n')}
--branch      N-A, N-C, N-D or N-E
--lanes       ordered_advance, relief_detour or fracture_recon; with commas between, one for each stage
--buff        body (unless said), damage, martial or ceControl
--way         how bosses are answered: best (unless said), safe or none
--shift       uses the one change of lanes
--reload      how often the page is closed at a dialog or a round; 0.02 unless said`;

/**
 * A seed gives one night, or one for each road with `all`. They run one after another, because
 * each night connects the same shared ports to a world of its own.
 */
async function playNights(seed: number, options: PlanOptions): Promise<PlayedNight[]> {
  const nights: PlayedNight[] = [];
  for (const road of options.road === 'all' ? Object.keys(ROADS) : [options.road])
    nights.push(await playNight(drawPlan(seed, { ...options, road })));
  return nights;
}

await simulate<Census, PlanOptions>(
  {
    usage,
    options: ANY_PLAN,
    // With `all` a seed stands for eight nights, so 24 seeds make 192 nights, about as many as the
    // 200 of a single plan.
    size: ({ road }) => (road === 'all' ? 24 : 200),
    open() {
      loadShippedDuel();
      loadShippedNight();
    },
    tell: async (seed, options) => (await playNights(seed, options)).map(tellNight).join('\n'),
    async count(seeds, options) {
      const census: Census = [];
      // Nights are reduced seed by seed, so the census does not gather the full list of moments of
      // hundreds of nights.
      for (const seed of seeds) census.push(...(await playNights(seed, options)).map(outcomeOf));
      return census;
    },
    // Appends to `total` in place, so the nights stand in the order in which the parts are merged.
    merge: (total, part) => total.push(...part),
    describe: describeCensus,
  },
  import.meta.url,
);
