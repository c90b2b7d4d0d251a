// A decided points battle goes onto both cards' records.
import { roundTo } from '../../game/base/numbers.ts';
import { number, record, text } from '../../game/base/shape.ts';
import { dayInChina } from '../../game/base/time.ts';
import { DUEL_SIDES } from '../../game/duel/types.ts';
import { type ScoredBattle, scoreAfter } from '../../game/online/points/scoring.ts';
import { otherSide } from '../../game/online/sides.ts';
import type { BothSides, WinnerSide } from '../../game/online/types.ts';
import { findStanding, newStanding, saveStanding } from '../competition/store.ts';
import { openTable } from '../disk.ts';

/**
 * One side of a battle as the booking needs it.
 */
export interface Contender {
  /** Empty for the CPU. */
  cardId: string;
  power: number;
}

/** A card's last day of play. */
interface PointsDay {
  /**
   * The day in China, as dayInChina writes it.
   */
  day: string;
  /** What its wins brought. */
  gain: number;
  cpuMatches: number;
}

/**
 * One row a card, overwritten by each booking, so earlier days are not kept.
 */
const days = openTable('points-days', record<PointsDay>({ day: text, gain: number, cpuMatches: number }));

/**
 * Each side is booked from the powers handed in, so the first booking does not change what the
 * second one reckons with. An empty winner counts as a draw, and the CPU gets no record.
 */
export function bookMatch(
  { sides, winnerSide }: { sides: BothSides<Contender>; winnerSide: WinnerSide },
  now: number,
): void {
  for (const side of DUEL_SIDES) {
    const decided = winnerSide === side ? 'win' : 'loss';
    const isDraw = winnerSide === 'draw' || winnerSide === '';
    if (sides[side].cardId) book(sides[side], sides[otherSide(side)], isDraw ? 'draw' : decided, now);
  }
}

/**
 * A row from another day reads as a fresh day with zeros; nothing is written until the next
 * booking.
 */
export function todayOf(cardId: string, now: number): Readonly<PointsDay> {
  const [day, kept] = [dayInChina(now), days.get(cardId)];
  return kept?.day === day ? kept : { day, gain: 0, cpuMatches: 0 };
}

function book(
  { cardId, power }: Contender,
  opponent: Contender,
  outcome: ScoredBattle['outcome'],
  now: number,
): void {
  const before = findStanding(cardId) ?? newStanding(cardId);
  const today = todayOf(cardId, now);
  const isCpu = opponent.cardId === '';
  // The CPU matches passed on are those before this one, and undefined against another card.
  const score = scoreAfter(before.score, {
    outcome,
    power,
    opponentPower: opponent.power,
    earlierCpuMatches: isCpu ? today.cpuMatches : undefined,
  });
  // A draw raises only the battle count, so wins and losses need not add up to it.
  saveStanding({
    ...before,
    score,
    battleCount: before.battleCount + 1,
    winCount: before.winCount + Number(outcome === 'win'),
    lossCount: before.lossCount + Number(outcome === 'loss'),
  });
  // Only rises count towards the gain: a rise of 12 and then a fall of 8 leave it at 12.
  days.set(cardId, {
    day: today.day,
    gain: roundTo(today.gain + Math.max(0, score - before.score), 1),
    cpuMatches: today.cpuMatches + Number(isCpu),
  });
}
