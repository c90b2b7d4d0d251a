// What a seed stands for: who fights whom, and who holds the cards.
import { type Random, randomPick, seededRandom } from '../../game/base/random.ts';
import { DUEL_TACTICS, type DuelTacticId } from '../../game/duel/tactics/tactics.ts';
import type { DuelCharacterProfile } from '../../game/duel/types.ts';
import { CPU_DIFFICULTIES } from '../../game/state/settings.ts';
import { findFighters, isMadeUp, listFighters } from './fighters.ts';
import type { ReplayStart } from './replay.ts';

export const PLAYERS = ['random', ...CPU_DIFFICULTIES] as const;

/** What is left empty is drawn anew for each seed. */
export const ANY_MATCH = {
  left: '',
  right: '',
  fighters: '',
  player: '',
  level: '',
  tactic: '',
  pairs: false,
};
export type MatchOptions = typeof ANY_MATCH;

export interface Match extends ReplayStart {
  number: number;
  /** Of the left side. */
  player: (typeof PLAYERS)[number];
  tactic: DuelTacticId;
}

type Pair = readonly [left: DuelCharacterProfile, right: DuelCharacterProfile];

const START_TIME = Date.UTC(2026, 0, 1);
/** Among all pairs, a made-up fighter meets one in so many of the roster. */
const SPARRING_STEP = 8;

export function prepareMatches(options: MatchOptions): (seed: number) => Match {
  const pairs = listPairs(options);
  const usual = options.pairs ? { level: 'normal', tactic: 'balanced' } : { level: '', tactic: '' };
  const tactics = DUEL_TACTICS.map(({ id }) => id);
  return (seed) => {
    const random = seededRandom(`match ${seed}`);
    const pair = options.pairs ? pairs[seed % pairs.length] : randomPick(random, pairs);
    if (!pair) throw new Error('These options leave nobody to fight.');
    return {
      number: seed,
      left: pair[0].id,
      right: pair[1].id,
      seed: `duel-${seed}`,
      startedAt: START_TIME,
      difficulty: choose(CPU_DIFFICULTIES, options.level || usual.level, random),
      player: choose(PLAYERS, options.player || usual.level, random),
      tactic: choose(tactics, options.tactic || usual.tactic, random),
    };
  };
}

export function listPairs(options: MatchOptions): Pair[] {
  const all = listFighters();
  const orAll = (names: string) => (names ? findFighters(names) : all);
  const [lefts, rights, named] = [orAll(options.left), orAll(options.right), orAll(options.fighters)];
  const pairs = lefts
    .flatMap((left) => rights.map((right): Pair => [left, right]))
    .filter((pair) => pair.some((fighter) => named.includes(fighter)));
  if (!options.pairs) return pairs;

  const spars = (fighter: DuelCharacterProfile) => all.indexOf(fighter) % SPARRING_STEP === 0;
  const isNamed = (fighter: DuelCharacterProfile) => named !== all && named.includes(fighter);
  const isMet = (one: DuelCharacterProfile, other: DuelCharacterProfile) =>
    !isMadeUp(one) || isNamed(one) || spars(other);
  return pairs.filter(([left, right]) => left !== right && isMet(left, right) && isMet(right, left));
}

/** It draws in any case, so that naming one option leaves the others of a seed as they were. */
function choose<Word extends string>(words: readonly Word[], wished: string, random: Random): Word {
  const drawn = randomPick(random, words);
  const word = wished ? words.find((each) => each === wished) : drawn;
  if (!word) throw new Error(`${wished} is none of ${words.join(', ')}.`);
  return word;
}
