// A decided points battle goes onto both cards' records.
import { roundTo } from '../../game/base/numbers.ts';
import { number, record, text } from '../../game/base/shape.ts';
import { dayInChina } from '../../game/base/time.ts';
import { DUEL_SIDES } from '../../game/duel/types.ts';
import { type ScoredBattle, scoreAfter } from '../../game/online/points/scoring.ts';
import { otherSide } from '../../game/online/sides.ts';
import type { BothSides, WinnerSide } from '../../game/online/types.ts';
import { findStanding, newStanding, saveStanding } from '../accounts/standings.ts';
import { openTable } from '../disk.ts';

export interface Contender {
  /** Empty for the CPU. */
  cardId: string;
  power: number;
}

/** A card's last day of play. */
interface PointsDay {
  day: string;
  /** What its wins brought. */
  gain: number;
  cpuMatches: number;
}

const days = openTable('points-days', record<PointsDay>({ day: text, gain: number, cpuMatches: number }));

/** It changes one record, or throws and has changed nothing, so it may be tried again. */
export type Write = () => unknown;

/** For each card, the writes that book the match. */
export function bookingsOf(
  { sides, winnerSide }: { sides: BothSides<Contender>; winnerSide: WinnerSide },
  now: number,
): Write[][] {
  const isDraw = winnerSide === 'draw' || winnerSide === '';
  return DUEL_SIDES.filter((side) => sides[side].cardId).map((side) => {
    const decided = winnerSide === side ? 'win' : 'loss';
    return bookingOf(sides[side], sides[otherSide(side)], isDraw ? 'draw' : decided, now);
  });
}

export function todayOf(cardId: string, now: number): Readonly<PointsDay> {
  const [day, kept] = [dayInChina(now), days.get(cardId)];
  return kept?.day === day ? kept : { day, gain: 0, cpuMatches: 0 };
}

function bookingOf(
  { cardId, power }: Contender,
  opponent: Contender,
  outcome: ScoredBattle['outcome'],
  now: number,
): Write[] {
  const isCpu = opponent.cardId === '';
  let gained = 0;
  function writeStanding(): void {
    const before = findStanding(cardId) ?? newStanding(cardId);
    const score = scoreAfter(before.score, {
      outcome,
      power,
      opponentPower: opponent.power,
      earlierCpuMatches: isCpu ? todayOf(cardId, now).cpuMatches : undefined,
    });
    gained = Math.max(0, score - before.score);
    saveStanding({
      ...before,
      score,
      battleCount: before.battleCount + 1,
      winCount: before.winCount + Number(outcome === 'win'),
      lossCount: before.lossCount + Number(outcome === 'loss'),
    });
  }
  function writeDay(): void {
    const { day, gain, cpuMatches } = todayOf(cardId, now);
    days.set(cardId, { day, gain: roundTo(gain + gained, 1), cpuMatches: cpuMatches + Number(isCpu) });
  }
  return [writeStanding, writeDay];
}
