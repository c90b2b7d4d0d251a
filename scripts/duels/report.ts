// The census as a page of text.

import { sum } from '../../game/base/numbers.ts';
import { getDuelMechanicTemplateIndex } from '../../game/duel/actions/mechanics.ts';
import { COUNTER_DEFINITIONS } from '../../game/duel/counters/definitions.ts';
import type { DuelCharacterProfile } from '../../game/duel/types.ts';
import { CPU_DIFFICULTIES } from '../../game/state/settings.ts';
import { countOf, describeTally, median, percent, section, type Tally, totalOf } from '../tally.ts';
import { describeBalance, describeWins } from './balance-report.ts';
import { describeCards, describeCardsOf } from './card-report.ts';
import { type Census, keyOf } from './census.ts';
import { PLAYERS } from './match.ts';
import { SIGHTS } from './sights.ts';

/**
 * Turns a finished census into one printable string. Each helper returns lines, `section` puts a
 * heading over a group of them, and the two exported functions join the groups with line breaks.
 * Both begin with the same account of length and speed; one goes on to the whole game, the other
 * to a given list of fighters. The functions here only read the tallies, and most shares are taken
 * of the number of duels, which is the total of the rounds tally.
 */
interface Effort {
  seconds: number;
  cores: number;
}

export function describeCensus(census: Census, effort: Effort): string {
  const { tallies } = census;
  const duels = totalOf(tallies.rounds);
  const turns = countOf(tallies.turns, 'all');
  // The tally keeps the number of turns under 'all' beside the kinds themselves. That entry serves
  // as the whole and is taken out here, or it would be listed as one more kind.
  const kindsOfTurn = new Map([...tallies.turns].filter(([kind]) => kind !== 'all'));
  return [
    ...describeLength(census, effort),
    section('End reasons', describeTally(tallies.endReasons, duels)),
    section('Winners', describeTally(tallies.winners, duels)),
    section(`Wins of the left side against the ${CPU_DIFFICULTIES.join(', ')} CPU`, describeLevels(census)),
    ...describeBalance(census),
    section(`Of ${turns} turns of one side`, describeTally(kindsOfTurn, turns)),
    section(
      'Refused presses, after which the opponent may act again',
      [...tallies.refusals].map(([why, times]) => `${times} times: ${why}`),
    ),
    section('Duels with', listCounts(SIGHTS.map((sight) => [sight, countOf(tallies.sights, sight)]))),
    section('Mechanics applied', describeMechanics(tallies.mechanics)),
    section('Stocks gained / spent', describeStocks(census)),
    ...describeCards(census),
  ].join('\n');
}

/** For whoever writes their cards. */
export function describeFighters(
  census: Census,
  effort: Effort,
  fighters: readonly DuelCharacterProfile[],
): string {
  // The sights come straight from the tally here, not from SIGHTS, so one that was never counted
  // goes unmentioned. The slice cuts the closing "never" line off the stocks for the same reason:
  // a few fighters leave most counters untouched.
  return [
    ...describeLength(census, effort),
    ...fighters.map((fighter) =>
      section(`${fighter.displayName} (${fighter.id})`, [
        ...describeWins(census, fighter),
        ...describeCardsOf(census, fighter),
      ]),
    ),
    section('Duels with, on either side', listCounts([...census.tallies.sights])),
    section('Stocks gained / spent, on either side', describeStocks(census).slice(0, -1)),
  ].join('\n');
}

function describeLength({ tallies, capped }: Census, { seconds, cores }: Effort): string[] {
  const duels = totalOf(tallies.rounds);
  // The rate is duels over seconds for all cores together: 3000 duels in 12 s give 250 a second.
  // Of the duels that ran into the limit all are counted, but at most ten seeds are printed.
  return [
    `${duels} duels in ${seconds.toFixed(1)} s on ${cores} cores: ${Math.round(duels / seconds)} a second, checks and counting included.`,
    section(
      'Rounds (aims: between equal grades a median of 5 to 10, under 5% within two; of all 99% within 30)',
      [
        `all duels     ${describeRounds(tallies.rounds)}`,
        `equal grades  ${describeRounds(tallies.roundsOfEquals)}`,
        `${capped.length} ran into the limit${capped.length > 0 ? `; seeds ${capped.slice(0, 10).join(', ')}` : ''}`,
      ],
    ),
  ];
}

function describeRounds(tally: Tally): string {
  // The tally maps a number of rounds to how many duels took it, so an entry of 4 with 3 becomes
  // 4, 4, 4. The sort must compare numbers, since as text 10 would come before 9, and the last
  // element is read as the longest duel.
  const lengths = [...tally]
    .flatMap(([rounds, times]) => Array<number>(times).fill(Number(rounds)))
    .sort((one, other) => one - other);
  // Without this the mean would be 0 / 0 and the longest undefined.
  if (lengths.length === 0) return 'none';
  // The limit itself counts as within: of 2, 3, 30 and 31 rounds, 25% are within 2 and 75% within
  // 30.
  const within = (rounds: number) =>
    `${percent(lengths.filter((length) => length <= rounds).length, lengths.length).trim()} within ${rounds}`;
  const mean = (sum(lengths) / lengths.length).toFixed(1);
  return `median ${median(lengths)}, mean ${mean}, longest ${lengths.at(-1)}; ${within(2)}, ${within(30)}`;
}

function describeLevels({ tallies: { meetings, meetingsWon } }: Census): string[] {
  return PLAYERS.filter((player) => CPU_DIFFICULTIES.some((level) => meetings.has(keyOf(player, level)))).map(
    (player) => {
      // Wins are filed under a key with the winning side added, meetings under the plain one. The
      // columns follow the order of CPU_DIFFICULTIES, as the heading does.
      const rates = CPU_DIFFICULTIES.map((level) =>
        percent(countOf(meetingsWon, keyOf(player, level, 'left')), countOf(meetings, keyOf(player, level))),
      );
      return `${player.padEnd(7)} ${rates.join('  ')}`;
    },
  );
}

function describeMechanics(applied: Tally): string[] {
  // Starts from the index of mechanics instead of the tally, so that those never applied arrive
  // with a count of 0 and end up in the "never" line.
  const mechanics = Object.values(getDuelMechanicTemplateIndex().mechanicById);
  return listCounts(mechanics.map(({ id, label = '' }) => [`${id} ${label}`, countOf(applied, id)]));
}

/** The last line names those that never moved. */
function describeStocks({ tallies: { gained, spent } }: Census): string[] {
  const shipped = Object.entries(COUNTER_DEFINITIONS).flatMap(([address, { visible }]) =>
    visible ? address : [],
  );
  // The set lists a counter once even if it was both gained and spent. Hidden counters drop out,
  // but an address without a definition stays.
  const moved = [...new Set([...gained.keys(), ...spent.keys()])].filter(
    (address) => COUNTER_DEFINITIONS[address]?.visible !== false,
  );
  // Rounded to whole numbers: a total of 0.3 reads as 0, yet its counter still counts as moved.
  const amount = (tally: Tally, address: string) => countOf(tally, address).toFixed(0).padStart(7);
  return [
    ...moved.sort().map((address) => `${amount(gained, address)} /${amount(spent, address)}  ${address}`),
    `never: ${shipped.filter((address) => !moved.includes(address)).join(', ')}`,
  ];
}

function listCounts(counts: readonly (readonly [what: string, times: number])[]): string[] {
  const never = counts.flatMap(([what, times]) => (times === 0 ? what : []));
  return [
    ...counts.flatMap(([what, times]) => (times > 0 ? `${String(times).padStart(7)}  ${what}` : [])),
    ...(never.length > 0 ? [`never: ${never.join(', ')}`] : []),
  ];
}
