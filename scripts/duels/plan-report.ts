// Whether a plan beats its equals, and whether it beats having none.
import { distinct } from '../../game/base/lists.ts';
import { sum } from '../../game/base/numbers.ts';
import { gradeLabel } from '../../game/base/visible-grades.ts';
import type { DuelCharacterProfile } from '../../game/duel/types.ts';
import { median, section } from '../tally.ts';
import type { Census } from './census.ts';
import { listRoster } from './fighters.ts';

/**
 * Turns the tally of planned duels into two text tables. describePlans unpacks the tally's keys
 * into trials, parts those by plan from those by the strongest cards, and sets them side by side
 * for each fighter; listShortPairings then picks out the pairings that end too fast. Shares are
 * weighted by times, because one trial can stand for many duels.
 */
const AIMS = { wins: 1 / 3, shortPairings: 1 / 5, short: 2 };
/** Fewer duels say nothing of a pairing. */
const FEWEST = 5;

/**
 * All duels that agree in everything but their seed, counted in times. Fighter and opponent are
 * ids, not the names shown.
 */
interface Trial {
  fighter: string;
  opponent: string;
  player: string;
  seat: string;
  won: boolean;
  rounds: number;
  times: number;
}

export function describePlans({ tallies }: Census, fighters: readonly DuelCharacterProfile[]): string {
  const trials = [...tallies.plans].map(([key, times]): Trial => {
    // The order of the words is that of the tally's key, and none of them may contain a space. Any
    // end other than "won" counts as not won.
    const [fighter = '', opponent = '', player = '', seat = '', end, rounds] = key.split(' ');
    return { fighter, opponent, player, seat, won: end === 'won', rounds: Number(rounds), times };
  });
  const planned = trials.filter(({ player }) => player === 'plan');
  const strongest = trials.filter(({ player }) => player === 'strongest');
  const rows = fighters.map((fighter) => {
    const ofHim = (all: readonly Trial[]) => all.filter((trial) => trial.fighter === fighter.id);
    const [own, other] = [ofHim(planned), ofHim(strongest)];
    // A tie with the strongest cards is no weakness. Of 16 duels by plan, 5 wins (31%) are under a
    // third; 6 (38%) are enough unless the strongest cards won more. Without any duel by plan the
    // share is 0, which also earns the mark.
    const isWeak = winsOf(own) < AIMS.wins || winsOf(own) < winsOf(other);
    return `${describeRow(own, other)} ${isWeak ? '!' : ' '} ${fighter.displayName}, ${gradeLabel(fighter.visibleGrade)}`;
  });
  return [
    section(
      `Wins against equals (! under a third, or less than the three strongest cards); ${count(planned)} duels by plan`,
      [
        'by plan: left  right   all | strongest: left  right   all | rounds  within 2',
        ...rows,
        `${describeRow(planned, strongest)}   all`,
      ],
    ),
    section('Pairings that a plan or its opponent ends within two rounds more often than one in five', [
      ...listShortPairings(planned),
    ]),
  ].join('\n');
}

function describeRow(planned: readonly Trial[], strongest: readonly Trial[]): string {
  const wins = (trials: readonly Trial[]) =>
    [trials.filter(({ seat }) => seat === 'left'), trials.filter(({ seat }) => seat === 'right'), trials]
      .map((some) => inPercent(winsOf(some)).padStart(6))
      .join(' ');
  // Each length is repeated as often as it occurred, so that the median is one of duels: 2 rounds
  // three times and 7 once give 2, 2, 2, 7.
  const lengths = planned.flatMap(({ rounds, times }) => Array<number>(times).fill(rounds));
  return `${wins(planned).padStart(27)} | ${wins(strongest).padStart(30)} | ${String(median(lengths)).padStart(6)}  ${inPercent(shareOf(planned, isShort)).padStart(8)}`;
}

function listShortPairings(planned: readonly Trial[]): string[] {
  const nameOf = new Map(listRoster().map(({ id, displayName }) => [id, displayName]));
  // Sorted, so that A against B and B against A are one pairing.
  const pairingOf = ({ fighter, opponent }: Trial) => [fighter, opponent].sort().join(' ');
  return distinct(planned.map(pairingOf)).flatMap((pairing) => {
    const trials = planned.filter((trial) => pairingOf(trial) === pairing);
    const share = shareOf(trials, isShort);
    // The limit itself still passes: 1 short duel of 5 is not listed, 2 of 5 are, as 40%.
    if (count(trials) < FEWEST || share <= AIMS.shortPairings) return [];
    const names = pairing.split(' ').map((id) => nameOf.get(id));
    return [`${inPercent(share).padStart(4)} of ${count(trials)}  ${names.join(' and ')}`];
  });
}

const count = (trials: readonly Trial[]): number => sum(trials.map(({ times }) => times));
const isShort = ({ rounds }: Trial): boolean => rounds <= AIMS.short;
const winsOf = (trials: readonly Trial[]): number => shareOf(trials, ({ won }) => won);
const shareOf = (trials: readonly Trial[], isMeant: (trial: Trial) => boolean): number =>
  count(trials) > 0 ? count(trials.filter(isMeant)) / count(trials) : 0;
/**
 * For show only; comparisons use the unrounded share, so 21 of 64 reads 33% and is still under a
 * third.
 */
const inPercent = (share: number): string => `${Math.round(100 * share)}%`;
