// Who holds a side's cards: a CPU, somebody who presses whatever the page offers, or somebody with a plan.
import { type Random, randomPick, randomSample, seededRandom } from '../../game/base/random.ts';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { getDuelSelectedHandActions } from '../../game/duel/field/hands.ts';
import { getActionId } from '../../game/duel/hand-card.ts';
import { INITIATIVE_INVESTMENTS, pickCpuInitiativeInvestment } from '../../game/duel/tactics/initiative.ts';
import type { CpuDifficulty, DuelBattle } from '../../game/duel/types.ts';
import type { Match } from './match.ts';
import { NO_PLAN, playByPlan } from './plan-player.ts';
import { planOf } from './plans.ts';
import type { Move } from './replay.ts';

/** The moves of one turn, up to the press. Each is made before the next is asked for. */
export type Player = (battle: DuelBattle) => Iterable<Move>;

export function createPlayer({ player, seed, seat, difficulty }: Match): Player {
  if (player === 'plan' || player === 'strongest')
    return function* (battle) {
      if (seat === 'right') yield* plan(battle, difficulty);
      else yield { kind: 'bid', hp: pickCpuInitiativeInvestment(battle, 'left') };
      yield* playByPlan(battle, seat, player === 'plan' ? planOf(battle[seat]) : NO_PLAN);
      // In court and at the machine nothing strikes. The right side's CPU steps in by itself.
      if (seat === 'left' && getDuelSelectedHandActions(battle, seat).length === 0)
        yield { kind: 'plan', difficulty };
    };
  const random = seededRandom(`player ${seed}`);
  return (battle) => (player === 'random' ? pressAround(battle, random) : plan(battle, player));
}

function* plan(battle: DuelBattle, difficulty: CpuDifficulty): Generator<Move> {
  yield { kind: 'plan', difficulty };
  yield { kind: 'bid', hp: pickCpuInitiativeInvestment(battle, 'left') };
}

const CHANCES = { pressesWithFullHand: 0.03, bids: 0.2, undoes: 0.08, clears: 0.03, sparesACurse: 0.3 };
/** More than a turn takes, so that refusals are met too. */
const MOST_CARDS_PRESSED = 5;

function* pressAround(battle: DuelBattle, random: Random): Generator<Move> {
  if (random() < CHANCES.bids) yield { kind: 'bid', hp: randomPick(random, INITIATIVE_INVESTMENTS) ?? 0 };
  if (random() < CHANCES.pressesWithFullHand) return;
  for (const card of randomSample(random, battle.handState.left.cards, Number.POSITIVE_INFINITY)) {
    if (!battle.handState.left.pendingDiscardCount) break;
    yield { kind: 'discard', actionId: getActionId(card) };
  }
  if (battle.handState.left.pendingDiscardCount)
    throw new Error('No discard brings the hand down to its limit.');

  const count = 1 + Math.floor(random() * MOST_CARDS_PRESSED);
  for (const card of randomSample(random, listHeldCards(battle, 'left'), count)) {
    yield { kind: 'select', actionId: getActionId(card) };
    yield* answerPicker(battle, random);
    if (random() < CHANCES.undoes) yield { kind: 'undo' };
    if (random() < CHANCES.clears) yield { kind: 'clear' };
  }
}

function* answerPicker({ maximumPomberlySelection: picker }: DuelBattle, random: Random): Generator<Move> {
  if (!picker) return;
  for (const unitId of picker.selectedUnitIds)
    if (random() < CHANCES.sparesACurse) yield { kind: 'toggleCurse', unitId };
  yield { kind: 'confirmCurses' };
}
