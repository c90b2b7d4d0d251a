// Who wins how often, by grade.
import { sum } from '../../game/base/numbers.ts';
import { gradeLabel, VISIBLE_GRADE_KEYS } from '../../game/base/visible-grades.ts';
import { DUEL_SIDES, type DuelCharacterProfile, type DuelSide } from '../../game/duel/types.ts';
import { countOf, percent, section, type Tally } from '../tally.ts';
import { type Census, keyOf, UNGRADED } from './census.ts';
import { isMadeUp, listFighters, listRoster } from './fighters.ts';

type Gaps = readonly (number | typeof UNGRADED)[];

/**
 * The gaps from 3 up to the widest that the list of grades allows: with six grades, 3, 4 and 5.
 */
const FAR = VISIBLE_GRADE_KEYS.map((_, gap) => gap).slice(3);
/**
 * Only rows with an aim reach the first section of describeBalance. The others still matter to
 * describeWins and to ANY_GAP, which is built from every row.
 */
const GAPS: readonly (readonly [name: string, gaps: Gaps, aim?: string])[] = [
  ['-3 and less', FAR.map((gap) => -gap)],
  ['-2', [-2]],
  ['-1', [-1]],
  ['0', [0]],
  ['+1', [1], '55 to 80%'],
  ['+2', [2], '70 to 92%'],
  ['+3 and more', FAR, '85% and more, but not all'],
];
/**
 * Duels with a made-up fighter or support staff are tallied under UNGRADED instead of a number, so
 * without it they would drop out of the overall rates.
 */
const ANY_GAP: Gaps = [...GAPS.flatMap(([, gaps]) => gaps), UNGRADED];
const FAIR_AMONG_EQUALS = { least: 0.25, most: 0.75 };
/** By this share of its duels a fighter may win less as the CPU on the right than on the left. */
const FAIR_LOSS_ON_THE_RIGHT = 0.25;

export function describeBalance(census: Census): string[] {
  const roster = listRoster();
  const ofGrade = (grade: string) => roster.filter(({ visibleGrade }) => visibleGrade === grade);
  // Both bounds still count as fair: of 40 duels against equals, 10 and 30 wins pass, 9 and 31 do
  // not. A fighter who met no equal has 0 of 0 and is not listed.
  const isUnfair = (fighter: DuelCharacterProfile): boolean => {
    const { won, fought } = recordOf(census, [fighter], [0]);
    return won < fought * FAIR_AMONG_EQUALS.least || won > fought * FAIR_AMONG_EQUALS.most;
  };
  const tell = (gaps: Gaps) => (fighter: DuelCharacterProfile) =>
    `${rate(census, [fighter], gaps)}  ${fighter.displayName}, ${gradeLabel(fighter.visibleGrade)}`;
  return [
    section(
      'Wins of the stronger, by grades between',
      GAPS.flatMap(([name, gaps, aim]) =>
        aim ? `${rate(census, roster, gaps)}  ${name} (aim: ${aim})` : [],
      ),
    ),
    section(
      'Wins by grade (aim: rising)',
      VISIBLE_GRADE_KEYS.map(
        (grade) =>
          `${rate(census, ofGrade(grade), ANY_GAP)}  ${gradeLabel(grade)}, ${ofGrade(grade).length} fighters`,
      ),
    ),
    section(
      'Wins against equals outside 25 to 75%',
      VISIBLE_GRADE_KEYS.flatMap(ofGrade)
        .filter(isUnfair)
        .map(tell([0])),
    ),
    section(
      'Wins on the left, and as the CPU on the right, where those are fewer by over 25% (aim: none)',
      roster
        .map((fighter) => ({ fighter, seats: DUEL_SIDES.map((side) => winsFrom(census, fighter, side)) }))
        .filter(({ seats: [left = 0, right = 0] }) => left - right > FAIR_LOSS_ON_THE_RIGHT)
        .map(({ fighter }) => `${describeSeats(census, fighter)}  ${fighter.displayName}`),
    ),
    section(
      'Wins of those outside the grades (aim: some)',
      [...ofGrade('support'), ...listFighters().filter(isMadeUp)].map(tell(ANY_GAP)),
    ),
  ];
}

/**
 * Gaps that he never met are left out. A made-up fighter's duels all stand under UNGRADED, which
 * is in no row of GAPS, so he gets just the first two lines.
 */
export function describeWins(census: Census, fighter: DuelCharacterProfile): string[] {
  const met = GAPS.filter(([, gaps]) => recordOf(census, [fighter], gaps).fought > 0);
  return [
    `${gradeLabel(fighter.visibleGrade)}; wins ${rate(census, [fighter], ANY_GAP).trim()}`,
    `${describeSeats(census, fighter)}  on the left, and as the CPU on the right`,
    ...met.map(([name, gaps]) => `${rate(census, [fighter], gaps)}  at a grade gap of ${name}`),
  ];
}

/**
 * A share from 0 to 1. The divisor is at least 1, so a seat he never took gives 0 rather than NaN.
 */
function winsFrom({ tallies }: Census, { id }: DuelCharacterProfile, side: DuelSide): number {
  return (
    countOf(tallies.wonFrom, keyOf(id, side)) / Math.max(1, countOf(tallies.foughtFrom, keyOf(id, side)))
  );
}

function describeSeats(census: Census, fighter: DuelCharacterProfile): string {
  return DUEL_SIDES.map((side) => percent(winsFrom(census, fighter, side), 1)).join(' ');
}

function rate(census: Census, fighters: readonly DuelCharacterProfile[], gaps: Gaps): string {
  const { won, fought } = recordOf(census, fighters, gaps);
  return `${percent(won, fought)} of ${String(fought).padEnd(5)}`;
}

/**
 * Adds up every pairing of fighter and gap. The gap is seen from the fighter, so at +1 only the
 * stronger side of a duel is counted, while a duel of equals enters once from each side: over the
 * whole roster the wins at gap 0 can be no more than half.
 */
function recordOf({ tallies }: Census, fighters: readonly DuelCharacterProfile[], gaps: Gaps) {
  const total = (tally: Tally) =>
    sum(fighters.flatMap(({ id }) => gaps.map((gap) => countOf(tally, keyOf(id, gap)))));
  return { won: total(tallies.won), fought: total(tallies.fought) };
}
