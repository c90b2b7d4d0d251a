// The search for a turn's cards. It grows a few plans card by card, and after each step keeps the best of them.
import { clamp, roundTo } from '../../base/numbers.ts';
import { pointsIf } from '../techniques/planning.ts';
import type { CpuLevel } from './difficulty.ts';
import { type CardScore, prepareScore } from './score.ts';
import { askGateBehind, isDuelCpuSequenceCompatible } from './sequence.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';

export interface SearchLimits {
  level: CpuLevel;
  width: number;
  /** The number of cards that the CPU would like to play, and the number that it may. */
  target: number;
  most: number;
  /** Beyond this number a plan may only be one of stocked curses. */
  mostMixed: number;
}

export interface SearchResult {
  sequence: Sequence;
  score: number;
  mistakeApplied: boolean;
}

interface Beam {
  sequence: Sequence;
  score: number;
  usedCe: number;
}

/** A plan that the gate has not seen yet: its cost lacks that of the card that was `added` to it. */
interface Proposal extends Beam {
  added?: JudgedCard;
}

interface Search extends SearchLimits {
  now: Situation;
  options: readonly { card: JudgedCard; score: CardScore }[];
}

/** Without a card that could open a plan, `fallback` is the plan. */
export function searchBeams(now: Situation, limits: SearchLimits, fallback: Sequence): SearchResult {
  const options = now.cards.map((card) => ({ card, score: prepareScore(card, now) }));
  const search = { now, options, ...limits };
  let beams: Beam[] = [{ sequence: [], score: 0, usedCe: 0 }];
  for (let step = 0; step < Math.min(limits.most, options.length); step += 1)
    beams = keepBest(
      beams.flatMap((beam) => [...carryOn(beam, search), ...growChildren(beam, search)]),
      search,
    );

  const place = drawPlace(beams.length, search);
  const chosen = beams[place] ?? { sequence: fallback, score: 0, usedCe: 0 };
  return {
    sequence: chosen.sequence,
    score: scoreDuelCpuBeamFinal(chosen, limits),
    mistakeApplied: place > 0,
  };
}

/** The gate costs far more than the score, so it is asked from the best plan down, until enough have passed. */
function keepBest(proposals: readonly Proposal[], search: Search): Beam[] {
  const ranked = proposals
    .map((proposal) => ({ proposal, score: scoreDuelCpuBeamFinal(proposal, search) }))
    .sort((one, other) => other.score - one.score);
  const best: Beam[] = [];
  for (const { proposal } of ranked) {
    if (best.length === search.width) break;
    const beam = passGate(proposal, search.now);
    if (beam) best.push(beam);
  }
  return best;
}

function passGate({ sequence, score, usedCe, added }: Proposal, now: Situation): Beam | undefined {
  if (!added) return { sequence, score, usedCe };
  const { available, costCe } = askGateBehind(sequence.slice(0, -1), now, (gate) => gate(added));
  return available && usedCe + costCe <= now.actor.ce
    ? { sequence, score, usedCe: usedCe + costCe }
    : undefined;
}

function scoreDuelCpuBeamFinal({ sequence: { length }, score }: Beam, { target }: SearchLimits): number {
  return roundTo(score + 9 * length + (length < target ? -28 * (target - length) : 10), 4);
}

/** A plan may stop short, but loses at every step for each card that it lacks. */
function carryOn(beam: Beam, { target }: Search): Beam[] {
  const { length } = beam.sequence;
  return length === 0 ? [] : [{ ...beam, score: beam.score - Math.max(0, target - length) * 6 }];
}

function growChildren({ sequence, score, usedCe }: Beam, search: Search): Proposal[] {
  const { now, options, level } = search;
  return options.flatMap(({ card, score: scoreCard }) => {
    if (!mayFollow(card, sequence, search)) return [];
    const proposal = { sequence: [...sequence, card], score, usedCe, added: card };
    // Misjudging draws from the battle's chance, and only for a card that can be played.
    const child = level.scoreNoise ? passGate(proposal, now) : proposal;
    if (!child) return [];
    const worth = misjudge(scoreCard(sequence, usedCe) + rewardLength(sequence.length + 1, search), search);
    return { ...child, score: score + worth - sequence.length * 1.5 };
  });
}

function mayFollow(card: JudgedCard, before: Sequence, { mostMixed }: Search): boolean {
  const plan = [...before, card];
  if (before.includes(card)) return false;
  if (plan.length > 1 && plan.some(({ action }) => action.risk === 'critical')) return false;
  if (plan.length > mostMixed && !plan.every(({ isPlacement }) => isPlacement)) return false;
  return isDuelCpuSequenceCompatible(card, before);
}

function rewardLength(length: number, { target, now }: Search): number {
  return (
    8 +
    pointsIf(length <= target, 16) +
    pointsIf(length === 3 && target >= 3, 12) +
    pointsIf(length < target && now.strategy !== 'VALUE', 4)
  );
}

// A level that neither misjudges nor errs draws nothing, and leaves the battle's rolls as they would have been.

function misjudge(worth: number, { level, now }: Search): number {
  if (!level.scoreNoise) return worth;
  return worth + (Math.abs(worth) || 1) * (2 * now.battle.rng() - 1) * level.scoreNoise;
}

/** The best plan is at place 0. */
function drawPlace(plans: number, { level, now: { battle } }: Search): number {
  if (!level.mistakeRate || plans < 2 || battle.rng() >= level.mistakeRate) return 0;
  const pool = clamp(level.mistakePool, 2, plans);
  return 1 + Math.floor(battle.rng() * (pool - 1));
}
