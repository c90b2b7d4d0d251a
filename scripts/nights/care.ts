// How the scripted player spares himself. The duel's planner knows only one duel, and spends 体势 and CE as if they
// came back afterwards; in the night they do not. All that is weighed here stands on the faces of the cards.
import { sum } from '../../game/base/numbers.ts';
import { showKeptCards } from '../../game/duel/battle/availability.ts';
import { autoDiscardDuelCpuOverflow } from '../../game/duel/cpu/pick.ts';
import { getDuelActionHpCost } from '../../game/duel/gates/hp-cost.ts';
import { getDuelHandCardViewModel } from '../../game/duel/hand/cards/offers.ts';
import { getDuelActionEntry } from '../../game/duel/hand-card.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { makeMove } from '../duels/replay.ts';

/** The tactic that takes least, and nothing for the first move: the second takes a tenth less. */
export function takeStance(battle: VelinBattle): void {
  makeMove(battle, { kind: 'tactic', tactic: 'counter' });
  makeMove(battle, { kind: 'bid', hp: 0 });
}

export function discardOverflow(battle: VelinBattle): void {
  makeMove(battle, { kind: 'clear' });
  if (autoDiscardDuelCpuOverflow(battle.resourceState.p1, battle).length > 0) showKeptCards(battle, 'left');
}

/** Strongest first. */
export function listGuards(battle: VelinBattle): string[] {
  return readHand(battle)
    .filter(({ block }) => block > 0)
    .sort((one, other) => other.block - one.block)
    .map(({ actionId }) => actionId);
}

/** Where the enemy has to fall: the cards that deal the most for what gets through, less what their CE is worth. */
export function wishThriftily(battle: VelinBattle): string[] {
  discardOverflow(battle);
  const { ce, maxCe } = battle.resourceState.p1;
  const ceWorth = CE_WORTH * (1 - ce / maxCe / 2);
  const priceOf = (cards: Face[]) => sum(cards.map(({ price }) => price));
  const worthOf = (cards: Face[]) => {
    const dealt = sum(cards.map(({ damage }) => damage)) + ROUND_EVENT_DAMAGE;
    const taken = cards.reduce((share, { block }) => share * Math.max(0.25, 1 - block / FULL_BLOCK), 1);
    return dealt / taken - ceWorth * priceOf(cards);
  };
  const [best = []] = listTurns(readHand(battle).filter(({ damage, block }) => damage + block > 0))
    .filter((cards) => priceOf(cards) <= ce)
    .sort((one, other) => worthOf(other) - worthOf(one));
  return best.toSorted((one, other) => other.damage - one.damage).map(({ actionId }) => actionId);
}

interface Face {
  actionId: string;
  price: number;
  damage: number;
  block: number;
}

const CARDS_A_TURN = 3;
const FULL_BLOCK = 140;
const ROUND_EVENT_DAMAGE = 10;
/** In points of damage, when none is left; half of it with a full pool. */
const CE_WORTH = 0.5;
/** Of his most 体势, for one card. */
const BEARABLE_PRICE = 0.05;
/** A unit is counted on for so many attacks. */
const UNIT_ATTACKS = 2;

function readHand(battle: VelinBattle): Face[] {
  const { p1, p2 } = battle.resourceState;
  return battle.actionChoices.flatMap((card) => {
    const action = getDuelActionEntry(card);
    const { actionId, available, ceCost, numericPreview } = getDuelHandCardViewModel(card, p1, p2, battle);
    if (!available || getDuelActionHpCost(action, p1, battle) > p1.maxHp * BEARABLE_PRICE) return [];
    const damage = numericPreview.finalDamage + UNIT_ATTACKS * (action.unitStats?.damage ?? 0);
    return { actionId, price: ceCost, damage, block: numericPreview.finalBlock };
  });
}

function listTurns(hand: Face[]): Face[][] {
  const turns: Face[][] = [[]];
  for (const card of hand)
    turns.push(...turns.filter(({ length }) => length < CARDS_A_TURN).map((cards) => [...cards, card]));
  return turns;
}
