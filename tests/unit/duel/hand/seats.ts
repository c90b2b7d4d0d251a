// Two shipped fighters at the table, dealt to through the real pool.

import { pickDuelHandCandidates } from '../../../../game/duel/hand/dealing/deal.ts';
import { pickDuelDomainHandCandidates } from '../../../../game/duel/hand/dealing/domain-hand.ts';
import { selectDuelHandCandidate } from '../../../../game/duel/hand/play/picking.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../../../../game/duel/sub-phases/lifecycle.ts';
import type { DuelBattle, DuelSide, HandCard } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';

export function seatAt(battle: DuelBattle, side: DuelSide = 'left') {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const hand = battle.handState[side];
  return {
    battle,
    actor,
    opponent,
    hand,
    /** Both hands, as a refresh of the page asks for them. */
    look() {
      syncDuelTrialSubPhaseLifecycle(battle);
      const cards = idsOf(pickDuelHandCandidates(actor, opponent, battle));
      return { cards, domain: idsOf(pickDuelDomainHandCandidates(actor, opponent, battle)) };
    },
    nextTurn() {
      battle.round += 1;
      return this.look();
    },
    /** These cards are the hand of this turn. */
    hold(...cards: HandCard[]) {
      Object.assign(hand, { cards, round: battle.round + 1 });
    },
    /** Answers the refusal; empty when the card was picked. */
    pick: (card: HandCard | string) => selectDuelHandCandidate(card, actor, opponent, battle).reason,
    picked: () => idsOf(battle.selectedHandActions[side]),
    card: (id: string) => hand.cards.find((card) => card.id === id),
  };
}

/** A plain blow that anybody may hold. */
export function blow(id: string, changes: Partial<HandCard> = {}): HandCard {
  return { id, label: id, cardType: 'basic', ceCost: 0, damage: 10, evasionAllowed: false, ...changes };
}
