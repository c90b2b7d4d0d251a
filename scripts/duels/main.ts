// Fights thousands of duels on all cores and reports on them, or tells a few of them turn by turn.
import { simulate } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { type Census, countDuel, createCensus, mergeCensus } from './census.ts';
import { playDuel } from './duel.ts';
import { findFighters } from './fighters.ts';
import { ANY_MATCH, countPlannedMatches, listPairs, listPlanned, prepareMatches } from './match.ts';
import { describePlans } from './plan-report.ts';
import { describeCensus, describeFighters } from './report.ts';
import { playDuelAgainstServer } from './server-planner.ts';
import { tellDuel } from './story.ts';

/**
 * Gives the shared runner what it needs for a simulation whose totals are Census objects. A seed
 * becomes a match in prepareMatches and a duel in playDuel or its server twin, and then goes into
 * a census or, when it is to be told, into a story or a JSON record. Both ways derive the match
 * from the seed and the options alone, so a seed named by a failure brings back the same match.
 */
const usage = `npm run duels -- --count 10000 --seed 7
  Fights ten thousand duels of any fighters, levels and tactics, checks each, and reports on them. A duel that
  fails names its seed: the same options with --read 1 --seed SEED play it again.
npm run duels -- --pairs
  Everybody against everybody, from both sides, with the normal CPU on both.
npm run duels -- --pairs --fighters 布雷齐,tahlix
  Only their duels, and a report on them and their cards. A larger --count goes through the pairs again.
npm run duels -- --plans
  Every fighter against his equals, played by his plan (plans.ts) and by the three strongest cards: whether his way to
  win is one. The same seeds are the same duels in another build; --fighters and a larger --count look closer.
npm run duels -- --read 3 --left 布雷齐 --with 幻兽琥珀
  Tells three duels turn by turn, here three in which that text comes up. --log adds the log that players read;
  --replay prints each as a record that can be played again, in place of the story.

--left, --right, --fighters   ids or names, or a part of one, with commas between
--player                      of the left side: random, easy, normal, hard, plan or strongest
--level                       of the right side: easy, normal or hard
--tactic                      of the left side
--server                      the game server's planner chooses for the right side`;

/**
 * prepareMatches reads none of the three added here, so switching one on leaves the match of a
 * seed as it was.
 */
const OPTIONS = { ...ANY_MATCH, server: false, log: false, replay: false };

await simulate<Census, typeof OPTIONS>(
  {
    usage,
    options: OPTIONS,
    open: loadShippedDuel,
    // As many duels as go once through everything: three named fighters with --plans make 3 × 8
    // trials × 2 planners × 2 seats = 96, or 48 if --player names one planner. Plans are asked for
    // first, as in prepareMatches, so that both agree when --pairs is given as well.
    size(options) {
      if (options.plans) return countPlannedMatches(options);
      return options.pairs ? listPairs(options).length : undefined;
    },
    tell(seed, options) {
      const duel = playerOf(options)(prepareMatches(options)(seed));
      return options.replay ? JSON.stringify(duel.replay) : tellDuel(duel, options.log);
    },
    count: countDuels,
    merge: mergeCensus,
    describe(total, effort, options) {
      if (options.plans) return describePlans(total, listPlanned(options));
      const { fighters } = options;
      return fighters
        ? describeFighters(total, effort, findFighters(fighters))
        : describeCensus(total, effort);
    },
  },
  import.meta.url,
);

function playerOf({ server }: typeof OPTIONS): typeof playDuel {
  return server ? playDuelAgainstServer : playDuel;
}

/**
 * Adds every duel to one census in place. The match and player functions are made before the loop,
 * since preparing matches lists all pairs or fighters anew.
 */
function countDuels(seeds: readonly number[], options: typeof OPTIONS): Census {
  const census = createCensus();
  const matchOf = prepareMatches(options);
  const play = playerOf(options);
  for (const seed of seeds) countDuel(census, play(matchOf(seed)));
  return census;
}
