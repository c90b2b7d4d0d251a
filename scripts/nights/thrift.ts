// How the scripted player fights where there is no boss. The planner knows only one duel, and spends 体势 as if it
// came back afterwards; in the night it does not.
import { pickAmongDealtCards } from '../../game/duel/cpu/pick.ts';
import { getDuelActionHpCost } from '../../game/duel/gates/hp-cost.ts';
import { actionOf } from '../../game/duel/hand-card.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { makeMove } from '../duels/replay.ts';

/** Of its most 体势, for one card. */
const BEARABLE_PRICE = 0.05;

/** It bids nothing for the first move, and keeps the dear cards from the planner. */
export function pickThriftily(battle: VelinBattle): void {
  const { p1, p2 } = battle.resourceState;
  makeMove(battle, { kind: 'bid', hp: 0 });
  const bearable = [...battle.domainHandCandidates, ...battle.actionChoices].filter(
    (card) => getDuelActionHpCost(actionOf(card), p1, battle) <= p1.maxHp * BEARABLE_PRICE,
  );
  pickAmongDealtCards(bearable, p1, p2, battle, { difficulty: 'hard' });
}
