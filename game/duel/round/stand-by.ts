// What a side plays when it plays nothing.
import { makeCard } from '../card-record.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelSide, SelectedHandEntry } from '../types.ts';

/**
 * The card is free and has no effect, and its empty `cardInstanceId` ties it to no card in the
 * hand. Callers may pass a label that says why the side is idle, as `dropUnheardCards` does.
 */
export function createDuelPassTurnAction(
  side: DuelSide,
  battle: Pick<DuelBattle, 'round'>,
  label = '本回合待机',
): SelectedHandEntry {
  const id = 'duel_pass_turn';
  return {
    id,
    actionId: id,
    cardInstanceId: '',
    label,
    apCost: 0,
    ceCost: 0,
    source: 'pass_turn',
    status: 'CANDIDATE',
    selectedRound: getDuelActionTurnNumber(battle),
    side,
    action: makeCard({
      id,
      label,
      name: label,
      type: 'pass',
      cardType: 'pass',
      risk: 'low',
      costCe: 0,
      ceCost: 0,
      apCost: 0,
      cost: { ce: 0 },
      effect: {},
      effects: {},
      description: '无法或不选择手札时，保守待机并推进回合。',
    }),
  };
}

export function orStandBy(
  cards: SelectedHandEntry[],
  side: DuelSide,
  battle: DuelBattle,
): SelectedHandEntry[] {
  // Chosen cards are passed on as the same array. An empty choice becomes one pass card, so a hand
  // that went through here has at least one entry.
  return cards.length > 0 ? cards : [createDuelPassTurnAction(side, battle)];
}
