// A decided points battle goes onto both cards' records.
import { ownEntry } from '../../game/base/json.ts';
import { roundTo } from '../../game/base/numbers.ts';
import { dictionary, number, optional, record, text } from '../../game/base/shape.ts';
import { dayInChina } from '../../game/base/time.ts';
import { scoreAfter } from '../../game/online/points/scoring.ts';
import { findStanding, newStanding, saveStanding } from '../accounts/standings.ts';
import { openTable } from '../disk.ts';
import { keepListing } from '../listing.ts';

/** As one of its two cards sees it. */
export interface PointsMatch {
  cardId: string;
  /** Empty for the CPU. */
  opponentId: string;
  power: number;
  opponentPower: number;
  outcome: 'win' | 'loss' | 'draw';
  at: number;
}

/** A card's last day of play. */
interface PointsDay {
  /** Absent in a record of an earlier build, whose day is over soon. */
  cardId?: string;
  day: string;
  /** What its wins brought. */
  gain: number;
  cpuMatches: number;
  /** How often it has beaten whom, by card id. */
  wins?: Record<string, number>;
}

const days = openTable(
  'points-days',
  record<PointsDay>({
    cardId: optional(text),
    day: text,
    gain: number,
    cpuMatches: number,
    wins: optional(dictionary(number)),
  }),
);

const gainersByDay = keepListing(days, {
  groupOf: ({ day, gain }) => (gain > 0 ? day : undefined),
  compare: (one, other) => other.gain - one.gain,
});

/** The cards that have won something today, the most first. */
export const gainersOf = (now: number) => gainersByDay(dayInChina(now));

export function todayOf(cardId: string, now: number): Readonly<PointsDay> {
  const [day, kept] = [dayInChina(now), days.get(cardId)];
  return kept?.day === day ? kept : { day, gain: 0, cpuMatches: 0 };
}

/** Answers by how much the score has changed. Like `bookDay`, it writes one record, or throws and has changed nothing. */
export function bookStanding({ cardId, opponentId, at, ...match }: PointsMatch): number {
  const { cpuMatches, wins = {} } = todayOf(cardId, at);
  const before = findStanding(cardId) ?? newStanding(cardId);
  const isCpu = opponentId === '';
  const timesMet = isCpu ? cpuMatches : (ownEntry(wins, opponentId) ?? 0);
  const score = scoreAfter(before.score, { ...match, isCpu, timesMet });
  saveStanding({
    ...before,
    score,
    battleCount: before.battleCount + 1,
    winCount: before.winCount + Number(match.outcome === 'win'),
    lossCount: before.lossCount + Number(match.outcome === 'loss'),
  });
  return roundTo(score - before.score, 1);
}

export function bookDay({ cardId, opponentId, outcome, at }: PointsMatch, change: number): void {
  const { day, gain, cpuMatches, wins = {} } = todayOf(cardId, at);
  const won = opponentId && outcome === 'win' ? { [opponentId]: (ownEntry(wins, opponentId) ?? 0) + 1 } : {};
  days.set(cardId, {
    cardId,
    day,
    gain: roundTo(gain + Math.max(0, change), 1),
    cpuMatches: cpuMatches + Number(opponentId === ''),
    wins: { ...wins, ...won },
  });
}
