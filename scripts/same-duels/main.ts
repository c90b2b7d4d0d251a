// Whether everything is still played as it was before a change that was to change no duel.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { keysOf } from '../../game/base/json.ts';
import { playOut } from '../duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../duels/match.ts';
import { simulate } from '../harness.ts';
import { loadShippedNight } from '../nights/night.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { accountOf } from './account.ts';
import { OTHER_FIGHTS } from './other-fights.ts';

/**
 * The path is relative to the working directory, so both runs have to start from the same place.
 * The file holds one JSON object from the name of each fight to its hash.
 */
const KEPT = 'dist/same-duels.json';

const usage = `npm run same-duels -- --keep
  Before a change that is to change no duel: plays three hundred, and among them written characters, both kinds of
  gauntlet, every boss, a night and rooms. Keeps a hash of each in ${KEPT}.
npm run same-duels
  After it: plays them again, and names the first that went otherwise.
npm run same-duels -- --read 1 --seed 17
  Tells all that the hash of seed 17 covers, so that two builds can be held side by side.`;

const OPTIONS = { keep: false };

/** By the name of what was played. */
type Accounts = Record<string, string>;

// Both `tell` and `count` go through `play` and differ only in what they do with an account: one
// leaves it whole, the other hashes it. What is told for a seed is therefore the very text behind
// its hash.
await simulate<Accounts, typeof OPTIONS>(
  {
    usage,
    options: OPTIONS,
    // Every tenth seed also plays one of `OTHER_FIGHTS`, so seeds 1 to 300 reach its first thirty
    // places. A longer list needs more seeds.
    size: () => 300,
    open() {
      loadShippedDuel();
      loadShippedNight();
    },
    tell: async (seed) =>
      Object.entries(await play([seed], (account) => account))
        .flat()
        .join('\n'),
    count: (seeds) => play(seeds, hash),
    // Each name contains its seed, so parts with different seeds cannot overwrite one another.
    merge: (total, part) => Object.assign(total, part),
    describe: (total, { seconds }, { keep }) =>
      `${hash(JSON.stringify(total))} in ${seconds.toFixed(1)} s. ${compareWithKept(total, keep)}`,
  },
  import.meta.url,
);

/** A duel for each seed, and after every tenth something else. */
async function play(seeds: readonly number[], read: (account: string) => string): Promise<Accounts> {
  const matchOf = prepareMatches(ANY_MATCH);
  const accounts: Accounts = {};
  for (const seed of seeds) {
    const match = matchOf(seed);
    accounts[`duel ${seed}`] = read(await accountOf(() => playOut(match).replay.moves));
    // Seed 10 takes place 0, seed 20 place 1. Seed 0 and seeds past the end of the list find
    // `undefined`, and then only the duel is played.
    const other = seed % 10 === 0 ? OTHER_FIGHTS[seed / 10 - 1] : undefined;
    if (other) accounts[`seed ${seed}: ${other.name}`] = read(await accountOf(() => other.play(match)));
  }
  return accounts;
}

function compareWithKept(now: Accounts, keeps: boolean): string {
  if (keeps) {
    writeFileSync(KEPT, JSON.stringify(now, null, 1));
    return `Kept in ${KEPT}.`;
  }
  if (!existsSync(KEPT)) return 'Nothing is kept to compare it with: --keep does that.';
  const kept: Accounts = JSON.parse(readFileSync(KEPT, 'utf8'));
  // Only names found on both sides are compared. A run over fewer or other seeds is judged by what
  // it shares with the kept one.
  const different = keysOf(now).filter((name) => name in kept && kept[name] !== now[name]);
  if (different.length === 0) return 'All went as before.';
  // Setting the code instead of exiting lets the sentence below still be returned and told.
  process.exitCode = 1;
  return `${different.length} went otherwise, the first being ${different[0]}.`;
}

function hash(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 16);
}
