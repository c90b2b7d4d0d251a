// What thousands of duels have in common, counted. Counts of several workers add up.
import { keysOf, recordFor } from '../../game/base/json.ts';
import { visibleGradeRank } from '../../game/base/visible-grades.ts';
import { isPassAction } from '../../game/duel/actions/kinds.ts';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { getDuelActionEntry } from '../../game/duel/hand-card.ts';
import {
  DUEL_SIDES,
  type DuelAction,
  type DuelActionResult,
  type DuelSide,
  otherSide,
} from '../../game/duel/types.ts';
import { add, type Tally } from '../tally.ts';
import type { Duel } from './duel.ts';
import { isMadeUp } from './fighters.ts';
import { isPlanned } from './match.ts';
import { listSights } from './sights.ts';

/** With what each is counted by. Several keys stand joined by `keyOf`. */
const TALLIES = [
  'rounds', // the number of rounds
  'roundsOfEquals',
  'endReasons',
  'winners', // side
  'meetings', // the left side's player, the right one's level
  'meetingsWon', // the same, and the side that won
  'fought', // fighter, and by how many grades he is the stronger
  'won',
  'foughtFrom', // fighter, side
  'wonFrom',
  'turnsHeld', // fighter, card
  'timesPlayed',
  'damage',
  'duelsOfEqualsPlayedIn',
  'turns', // the kinds of `countTurns`
  'refusals', // the sentence
  'gained', // counter
  'spent',
  'mechanics', // id
  'sights', // its name in sights.ts; once a duel
  'plans', // fighter, opponent, the fighter's player and seat, whether he won, the number of rounds
] as const;

export interface Census {
  tallies: Record<(typeof TALLIES)[number], Tally>;
  /** Of every card that was seen, by id. */
  labels: Map<string, string>;
  /** The seeds of the duels that ran into the limit of rounds. */
  capped: number[];
}

export const keyOf = (...parts: (string | number)[]): string => parts.join(' ');

export function createCensus(): Census {
  return { tallies: recordFor(TALLIES, (): Tally => new Map()), labels: new Map(), capped: [] };
}

export function mergeCensus(total: Census, part: Census): void {
  for (const name of keysOf(part.tallies)) addAll(total.tallies[name], part.tallies[name]);
  for (const [id, label] of part.labels) total.labels.set(id, label);
  total.capped.push(...part.capped);
}

export function countDuel(census: Census, duel: Duel): void {
  const { tallies } = census;
  const { battle, match } = duel;
  add(tallies.rounds, keyOf(battle.endingRound));
  if (gapOf(duel, 'left') === 0) add(tallies.roundsOfEquals, keyOf(battle.endingRound));
  add(tallies.endReasons, battle.endReason);
  if (battle.endingRound >= battle.safetyRoundCap) census.capped.push(match.number);
  add(tallies.winners, battle.winnerSide);
  add(tallies.meetings, keyOf(match.player, match.difficulty));
  add(tallies.meetingsWon, keyOf(match.player, match.difficulty, battle.winnerSide));
  if (isPlanned(match)) {
    const { player, seat } = match;
    const end = battle.winnerSide === seat ? 'won' : 'lost';
    add(tallies.plans, keyOf(match[seat], match[otherSide(seat)], player, seat, end, battle.endingRound));
  }
  addAll(tallies.gained, duel.gained);
  addAll(tallies.spent, duel.spent);
  for (const sight of listSights(duel)) add(tallies.sights, sight);
  for (const { refusal } of duel.turns) if (refusal) add(tallies.refusals, refusal);
  for (const side of DUEL_SIDES) {
    const { id } = battle[side];
    const standing = keyOf(id, gapOf(duel, side) ?? UNGRADED);
    add(tallies.fought, standing);
    add(tallies.foughtFrom, keyOf(id, side));
    if (battle.winnerSide === side) {
      add(tallies.won, standing);
      add(tallies.wonFrom, keyOf(id, side));
    }
    countTurns(tallies.turns, duel, side);
    countCards(census, duel, side);
  }
}

/** Stands for the gap where one of the two is made up or only support staff. */
export const UNGRADED = 'ungraded';

function gapOf({ battle }: Duel, side: DuelSide): number | undefined {
  const [own, other] = [battle[side], battle[otherSide(side)]];
  if ([own, other].some((fighter) => isMadeUp(fighter) || fighter.visibleGrade === 'support'))
    return undefined;
  return visibleGradeRank(own.visibleGrade) - visibleGradeRank(other.visibleGrade);
}

function countTurns(tally: Tally, { turns }: Duel, side: DuelSide): void {
  for (const { sides, hands } of turns) {
    const { isLocked, held, plan, picks } = sides[side];
    const hand = hands.find((each) => each.side === side);
    add(tally, 'all');
    if (isLocked) add(tally, 'locked');
    else if (held.every(({ available }) => available === false))
      add(tally, 'with nothing to play, though not locked');
    else if (plan && picks.every(({ action }) => isPassAction(action)))
      add(tally, 'in which a CPU stood by with a card to play');
    if (hand && !hand.applied) add(tally, `whose whole hand was refused, ${side}`);
    else if (hand?.results.some(({ applied }) => !applied)) add(tally, 'with a card refused among others');
    if (plan) add(tally, `planned as ${plan.strategy}`);
  }
}

function countCards({ tallies, labels }: Census, duel: Duel, side: DuelSide): void {
  const fighter = duel.battle[side].id;
  const played = new Set<string>();
  const note = (action: DuelAction): string => {
    labels.set(action.id, getActionLabel(action));
    return keyOf(fighter, action.id);
  };

  for (const { sides, hands } of duel.turns) {
    for (const key of new Set(sides[side].held.map(getDuelActionEntry).map(note)))
      add(tallies.turnsHeld, key);
    for (const { action, result } of hands.flatMap((hand) => (hand.side === side ? hand.results : []))) {
      if (!result || result.blocked) continue;
      countUnitDamage(tallies.damage, duel, fighter, result);
      if (isPassAction(action)) continue;
      const key = note(action);
      played.add(key);
      add(tallies.timesPlayed, key);
      add(tallies.damage, key, damageOf(result));
      for (const { id } of result.mechanicsApplied) add(tallies.mechanics, id);
    }
  }
  if (gapOf(duel, side) === 0) for (const key of played) add(tallies.duelsOfEqualsPlayedIn, key);
}

/** Reverse output that heals is recorded as applied too. */
function damageOf({ damageApplied = 0, reverseCursedTechniqueOutput: output }: DuelActionResult): number {
  return output && !output.instantKill ? 0 : damageApplied;
}

/** A unit's blows count for the card that summoned it. */
function countUnitDamage(
  damage: Tally,
  { battle }: Duel,
  fighter: string,
  { summonAssist }: DuelActionResult,
): void {
  for (const { unitId, unitName, damageApplied } of summonAssist?.attacks ?? []) {
    const card = battle.battlefieldUnits?.find((unit) => unit.id === unitId)?.spawnedBy;
    add(damage, keyOf(fighter, card || unitName), damageApplied);
  }
}

function addAll(total: Tally, part: Tally): void {
  for (const [key, count] of part) add(total, key, count);
}
