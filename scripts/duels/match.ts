// What a seed stands for: who fights whom, and who holds the cards.
import { type Random, randomPick, seededRandom } from '../../game/base/random.ts';
import { DUEL_TACTICS, type DuelTacticId } from '../../game/duel/tactics/tactics.ts';
import { DUEL_SIDES, type DuelCharacterProfile, type DuelSide } from '../../game/duel/types.ts';
import { CPU_DIFFICULTIES } from '../../game/state/settings.ts';
import { findFighters, isMadeUp, listFighters, listRoster } from './fighters.ts';
import type { ReplayStart } from './replay.ts';

export const PLAYERS = ['random', ...CPU_DIFFICULTIES] as const;
/** They go by a fighter's plan, or always play the three strongest cards. */
const PLANNERS = ['plan', 'strongest'] as const;

/** What is left empty is drawn anew for each seed. */
export const ANY_MATCH = {
  left: '',
  right: '',
  fighters: '',
  player: '',
  level: '',
  tactic: '',
  pairs: false,
  plans: false,
};
export type MatchOptions = typeof ANY_MATCH;

export interface Match extends ReplayStart {
  number: number;
  player: (typeof PLAYERS)[number] | (typeof PLANNERS)[number];
  /** The player's. The other side is a CPU's in any case. */
  seat: DuelSide;
  tactic: DuelTacticId;
}

type Pair = readonly [left: DuelCharacterProfile, right: DuelCharacterProfile];

const TACTICS = DUEL_TACTICS.map(({ id }) => id);
const START_TIME = Date.UTC(2026, 0, 1);
/** Among all pairs, a made-up fighter meets one in so many of the roster. */
const SPARRING_STEP = 8;

export function prepareMatches(options: MatchOptions): (seed: number) => Match {
  if (options.plans) return preparePlannedMatches(options);
  const pairs = listPairs(options);
  const usual = options.pairs ? { level: 'normal', tactic: 'balanced' } : { level: '', tactic: '' };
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
      player: choose(PLAYERS, options.player || usual.level, random, PLANNERS),
      seat: 'left',
      tactic: choose(TACTICS, options.tactic || usual.tactic, random),
    };
  };
}

/** How often each plan is tried without `--count`, and as often the three strongest cards, from each seat. */
const TRIALS = 8;

export function countPlannedMatches(options: MatchOptions): number {
  return listPlanned(options).length * TRIALS * listPlanners(options).length * DUEL_SIDES.length;
}

/**
 * Everybody against his equals in turn, by his plan and without one, from the left and from the right. These four duels
 * have the same luck.
 */
function preparePlannedMatches(options: MatchOptions): (seed: number) => Match {
  const fighters = listPlanned(options);
  const planners = listPlanners(options);
  return (seed) => {
    const [turn, place] = divide(seed, fighters.length);
    const [half, seat] = divide(turn, DUEL_SIDES.length);
    const [trial, planner] = divide(half, planners.length);
    const fighter = fighters[place];
    const equals = fighter ? listEquals(fighter) : [];
    const equal = equals[trial % equals.length];
    const side = DUEL_SIDES[seat];
    const player = planners[planner];
    if (!fighter || !equal || !side || !player) throw new Error('These options leave nobody to fight.');
    const [left, right] = side === 'left' ? [fighter, equal] : [equal, fighter];
    return {
      number: seed,
      left: left.id,
      right: right.id,
      seed: `plan-${trial}`,
      startedAt: START_TIME,
      difficulty: choose(CPU_DIFFICULTIES, options.level || 'normal', NO_CHANCE),
      player,
      seat: side,
      tactic: choose(TACTICS, options.tactic || 'balanced', NO_CHANCE),
    };
  };
}

export function isPlanned({ player }: Match): boolean {
  return PLANNERS.some((planner) => planner === player);
}

const NO_CHANCE: Random = () => 0;

function listPlanners({ player }: MatchOptions): readonly (typeof PLANNERS)[number][] {
  return player ? [choose(PLANNERS, player, NO_CHANCE)] : PLANNERS;
}

export function listPlanned({ fighters }: MatchOptions): DuelCharacterProfile[] {
  return fighters ? findFighters(fighters) : listRoster();
}

/** Support staff have no grade, and are held to be as strong as the weakest. */
function listEquals(fighter: DuelCharacterProfile): DuelCharacterProfile[] {
  const grades = fighter.visibleGrade === 'support' ? ['support', 'grade4'] : [fighter.visibleGrade];
  return listRoster().filter((other) => other !== fighter && grades.includes(other.visibleGrade));
}

const divide = (whole: number, by: number) => [Math.floor(whole / by), whole % by] as const;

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
function choose<Word extends string, Other extends string = never>(
  words: readonly Word[],
  wished: string,
  random: Random,
  others: readonly Other[] = [],
): Word | Other {
  const drawn = randomPick(random, words);
  const known = [...words, ...others];
  const word = wished ? known.find((each) => each === wished) : drawn;
  if (!word) throw new Error(`${wished} is none of ${known.join(', ')}.`);
  return word;
}
