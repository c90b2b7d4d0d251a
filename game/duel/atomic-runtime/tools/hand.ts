// The tools that give a side cards and take cards from it.
import { getDuelCardTemplateByCardId } from '../../actions/card-templates.ts';
import { textParam } from '../../atomic-effects/parameters.ts';
import { discardHandCards, removeHandCards } from '../../field/hands.ts';
import { getActionId } from '../../hand-card.ts';
import { injectDuelGeneratedHandCard } from '../../summons/generated-cards.ts';
import type { AtomicOutcome } from '../../types.ts';
import type { ToolUse } from '../play.ts';

/**
 * Puts cards into the target's hand and takes them out. Granting, removing and transforming share
 * two steps: `exchange` takes out the cards that answer to an id, and `give` looks up a template
 * and injects a generated card. Discarding goes its own way, because it means one particular card
 * in the hand and hands over a record of the round, the reason and the effect behind it.
 */
export function grantCard(use: ToolUse): AtomicOutcome {
  const cardId = textParam(use.params.cardId);
  return { cardId, granted: give(cardId, use) };
}

export function discardCard({ effect, params, target, battle }: ToolUse): AtomicOutcome {
  const cardInstanceId = textParam(params.cardInstanceId);
  if (!cardInstanceId) return { discarded: false, reason: 'cardInstanceId-required' };
  const card = battle.handState[target.side].cards.find((held) => held.cardInstanceId === cardInstanceId);
  if (!card) return { discarded: false, reason: 'cardInstanceId-not-in-hand', cardInstanceId };
  // A permanently retained card stays in the hand; the outcome names the reason and nothing is
  // changed.
  if (card.retainedPermanent) return { discarded: false, reason: 'permanent-card', cardInstanceId };
  // Compares the object itself and not an id, so exactly the card that passed the checks above
  // goes.
  discardHandCards(battle, target.side, (held) => held === card, {
    cardInstanceId,
    discardedRound: battle.round,
    reason: 'atomic-discard-card',
    sourceEffectId: effect.id,
  });
  return { discarded: true, cardInstanceId, actionId: getActionId(card) };
}

/**
 * A transformation into nothing: `give` finds no template for an empty id and adds no card.
 */
export function removeCard(use: ToolUse): AtomicOutcome {
  return exchange(use, '');
}

export function transformCard(use: ToolUse): AtomicOutcome {
  return exchange(use, textParam(use.params.replacementCardId));
}

/** `removed` is by how much the hand has shrunk. */
function exchange(use: ToolUse, replacementId: string): AtomicOutcome {
  const { params, target, battle } = use;
  const cardId = textParam(params.cardId);
  const hand = battle.handState[target.side];
  const sizeBefore = hand.cards.length;
  // Without an id nothing is taken out; otherwise an empty text could match cards that have one of
  // these ids empty.
  if (cardId)
    removeHandCards(battle, target.side, (card) => [card.id, card.actionId, card.cardId].includes(cardId));
  // Comes after the removal, or a replacement that answers to the same id would be taken out
  // again. In a hand of 5 with two matches, 5 becomes 3 and then 4, so `removed` is 1.
  give(replacementId, use);
  return { cardId, removed: sizeBefore - hand.cards.length };
}

function give(cardId: string, { target, battle }: ToolUse): boolean {
  const card = cardId ? getDuelCardTemplateByCardId(cardId) : undefined;
  return card ? injectDuelGeneratedHandCard(battle, target.side, card) !== null : false;
}
