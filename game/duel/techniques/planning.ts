// What the CPU's planner knows of a technique: which of its cards to play when, and behind which others.
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import type { JudgedCard, Sequence, Situation } from '../cpu/situation.ts';

/** A card gets the points of every synergy that has it. */
export interface Synergy {
  has(card: JudgedCard, now: Situation): boolean;
  /** The points of the card wherever it stands ... */
  points?(card: JudgedCard, now: Situation): number[];
  /** ... and those of its place behind these cards. */
  behind?(before: Sequence, card: JudgedCard, now: Situation): number;
}

export function pointsIf(holds: unknown, points: number): number {
  return holds ? points : 0;
}

export function says(words: RegExp): (card: JudgedCard) => boolean {
  const isSaid = wordTest(collectDuelActionSearchText, words);
  return ({ action }) => isSaid(action);
}

export function opening(before: Sequence, asFirstCard: number, later: number): number {
  return before.length === 0 ? asFirstCard : later;
}

export function isPressed({ strategy, hpShare }: Situation, below: number): boolean {
  return strategy === 'DEFENSE' || hpShare < below;
}

/** For a kill any price is paid. */
export function isTooHurtToPay({ strategy, hpShare }: Situation, below: number): boolean {
  return strategy !== 'KILL' && hpShare < below;
}

export function isSummon({ action, type }: JudgedCard): boolean {
  return action.summonSpec !== undefined || type.includes('summon');
}
