// What many gauntlets come to, and one of them told from its log.
import { add, countOf, describeTally, percent, section, type Tally, totalOf } from '../tally.ts';
import { type Gauntlet, TEAMS } from './gauntlet.ts';

/** All but the last by team and mode. */
export type Census = Record<'played' | 'won' | 'secondLives' | 'rounds' | 'capped' | 'counters', Tally>;

export function createCensus(): Census {
  // A new Map for each name: one shared Map would mix the six counts under the same keys.
  const tally = (): Tally => new Map();
  return {
    played: tally(),
    won: tally(),
    secondLives: tally(),
    rounds: tally(),
    capped: tally(),
    counters: tally(),
  };
}

export function countGauntlet(census: Census, { team, mode, battle, counterRefusals }: Gauntlet): void {
  // describeCensus builds this key again from TEAMS and the two modes. Spelt differently here, a
  // gauntlet would drop out of the rows without an error.
  const key = `${team} ${mode}`;
  add(census.played, key);
  // A sum of rounds, not of gauntlets: two that end in rounds 12 and 15 leave 27, which
  // describeCensus divides by 2 played to get 13.5.
  add(census.rounds, key, battle.endingRound);
  if (battle.winnerSide === 'left') add(census.won, key);
  if (battle.karveltGauntlet.bossLife === 2) add(census.secondLives, key);
  if (battle.endReason === 'safety_cap_reached') add(census.capped, key);
  // One count for each announced attack, whatever the team or mode, so the shares in the report
  // are of attacks and not of gauntlets.
  for (const refusal of counterRefusals) add(census.counters, refusal || 'taken');
}

export function describeCensus(
  census: Census,
  { seconds, cores }: { seconds: number; cores: number },
): string {
  const rows = TEAMS.flatMap((team) => [`${team} wheel`, `${team} raid`]).flatMap((key) => {
    const played = countOf(census.played, key);
    // The empty list makes flatMap drop the row, and the divisions below never meet a zero.
    if (played === 0) return [];
    const share = (tally: Tally) => percent(countOf(tally, key), played);
    const rounds = (countOf(census.rounds, key) / played).toFixed(1).padStart(5);
    return `${key.padEnd(16)} ${String(played).padStart(5)} played, ${share(census.won)} won, ${share(census.secondLives)} met the second life, ${share(census.capped)} ran out of rounds, ${rounds} rounds`;
  });
  return [
    `${totalOf(census.played)} gauntlets in ${seconds.toFixed(1)} s on ${cores} cores`,
    section('By team and mode', rows),
    section('Announced counters', describeTally(census.counters, totalOf(census.counters))),
  ].join('\n');
}

/**
 * The harness looks for the `--with` texts in this whole string, so the mode and the names in its
 * first line can match too.
 */
export function tellGauntlet({ seed, mode, battle }: Gauntlet): string {
  const { p1, p2 } = battle.resourceState;
  return [
    `\nGauntlet ${seed}, ${mode}: ${battle.karveltGauntlet.rosterNames.join('、')}`,
    ...battle.resourceLog.toReversed().map(({ round, title, detail }) => `  R${round} 【${title}】${detail}`),
    `  ${battle.winnerSide === 'left' ? 'Won' : 'Lost'} after ${battle.endingRound} rounds, ${p1.hp} : ${p2.hp} HP`,
  ].join('\n');
}
