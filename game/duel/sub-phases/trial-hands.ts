// What a trial does to hands: it takes both, gives them back, confiscates cards, and hands over the sword.
import {
  confiscateOwnCards,
  dropSelectedCards,
  forgiveOverflow,
  putCardInFront,
  putOwnCardsAside,
  removeHandCards,
  replaceDomainHand,
  replaceHand,
  returnOwnCards,
} from '../field/hands.ts';
import { getActionId, summarizeCard } from '../hand-card.ts';
import { getDuelControlledSide } from '../sides.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DomainProfile, DuelBattle, DuelSide, HandCard, TrialSubPhase } from '../types.ts';
import {
  buildTrialHandCardsForSide,
  isCursedToolHandCard,
  isTrialSubPhaseCard,
  isVeskRelatedHandCard,
} from './trial-cards.ts';

export function replaceDuelTrialHands(battle: DuelBattle, domain: DomainProfile, trial: TrialSubPhase): void {
  for (const side of [trial.owner, trial.defender]) {
    // Own cards go aside before the deal, because dealing replaces the hand that holds them.
    putOwnCardsAside(battle, side);
    const { length } = dealTrialHand(battle, domain, trial, side);
    // The limit is at least 8 and grows with a larger deal: 5 cards give a limit of 8 and a draw
    // of 5, while 10 cards give 10 and 10.
    Object.assign(battle.handState[side], { maxHandSize: Math.max(8, length), drawPerTurn: length });
  }
  // The list is copied, so adding to or removing from one later leaves the other as it was.
  battle.handCandidates = [...battle.handState[getDuelControlledSide(battle)].cards];
  battle.domainHandCandidates = [];
}

/** The side's hand for this turn of the trial. */
export function dealTrialHand(
  battle: DuelBattle,
  domain: DomainProfile,
  trial: TrialSubPhase,
  side: DuelSide,
): HandCard[] {
  const cards = buildTrialHandCardsForSide(domain, trial, side, getDuelActionTurnNumber(battle));
  replaceHand(battle, side, cards, { source: side === trial.owner ? 'trial' : 'anti-trial' });
  return cards;
}

/** The trial's cards leave both hands and the picks of a side, and its own cards return. */
export function removeTrialCardsFromHandState(battle: DuelBattle, side: DuelSide): void {
  const hand = battle.handState[side];
  // The court's cards must go before the side's own return: isTrialSubPhaseCard also goes by
  // words, so one of the fighter's own cards that mentions 证据 would be discarded with them.
  const removed = removeHandCards(battle, side, isTrialSubPhaseCard);
  hand.lastDiscarded = [
    ...hand.lastDiscarded,
    ...removed.map((card) => ({ ...summarizeCard(card), reason: 'trial-ended' })),
  ];
  returnOwnCards(battle, side);
  forgiveOverflow(hand);

  const { cards, round } = battle.domainHandState[side];
  // The domain hand is filtered rather than emptied, and it keeps its round.
  replaceDomainHand(
    battle,
    side,
    cards.filter((card) => !isTrialSubPhaseCard(card)),
    round,
  );
  dropSelectedCards(battle, side, ({ action }) => isTrialSubPhaseCard(action));
}

/** Every cursed tool; from an accused who holds none, every card of its technique. */
export function confiscateVerdictHandCards(
  battle: DuelBattle,
  side: DuelSide,
): { count: number; targetKind: 'cursed_tool' | 'vesk' } {
  const { preTrialCards, cards } = battle.handState[side];
  // During a trial `cards` holds the court's cards, so the side's own are looked up in
  // `preTrialCards` first. An empty list there still counts and means no tool.
  const holdsTool = (preTrialCards ?? cards).some(isCursedToolHandCard);
  const targetKind = holdsTool ? 'cursed_tool' : 'vesk';
  // With one tool and two techniques, only the tool is taken and the result is a count of 1 for
  // `cursed_tool`. With neither, the count is 0 and the kind is still `vesk`.
  const removed = confiscateOwnCards(battle, side, holdsTool ? isCursedToolHandCard : isVeskRelatedHandCard, {
    reason: `${targetKind}-confiscated`,
  });
  // A confiscated card that was already picked would otherwise stay among the picks. The match is
  // by action id, so it reaches each pick of that action.
  dropSelectedCards(battle, side, (pick) => removed.some(({ actionId }) => actionId === pick.actionId));
  return { count: removed.length, targetKind };
}

/** A judge holds one sword at most. */
export function addExecutionSwordToHand(battle: DuelBattle, side: DuelSide): void {
  const hand = battle.handState[side];
  const sword = buildExecutionSwordHandCard(getDuelActionTurnNumber(battle));
  const isSword = (card: HandCard): boolean => getActionId(card) === sword.id;
  // An older sword goes first, so the one that remains carries the current turn.
  removeHandCards(battle, side, isSword);
  hand.round = getDuelActionTurnNumber(battle);
  hand.lastInjected = [];
  putCardInFront(battle, side, sword, { source: 'death-verdict' });
  forgiveOverflow(hand);
  // `handCandidates` lists the controlled side's hand, so a sword for the other side must not
  // enter it.
  if (side === getDuelControlledSide(battle))
    battle.handCandidates = [sword, ...battle.handCandidates.filter((card) => !isSword(card))];
}

/**
 * The sword's text holds none of the trial words and its id is in neither trial set, so
 * removeTrialCardsFromHandState does not discard it as one of the court's. Adding 审判 to its tags
 * or description would change that.
 */
function buildExecutionSwordHandCard(turn: number): HandCard {
  return {
    id: 'execution_sword',
    actionId: 'execution_sword',
    label: '处刑人之剑',
    name: '处刑人之剑',
    cardType: 'technique',
    apCost: 2,
    costCe: 0,
    ceCost: 0,
    damage: 140,
    effect: { damage: 140 },
    baseStabilityDamage: 80,
    accuracyProfile: 'execution_sword',
    evasionAllowed: true,
    hitRateModifier: 0.12,
    instantKillOnHit: true,
    onMiss: { damageScale: 0, ceDamageScale: 0, stabilityScale: 0, keepCard: true },
    risk: 'critical',
    tags: ['布拉文', '处刑', '处刑人之剑', '术式', '死刑判决'],
    description: '死刑判决后显现的处刑人之剑。若命中判定成立则一击必杀；未命中不会消耗本手札。',
    effectSummary: '死刑判决成立后加入手牌，不会被普通刷新移除；命中即死，未命中保留。',
    effects: { instantKillOnHit: true, outgoingScale: 1.45, weightDeltas: { finisher: 2.4, melee: 1.2 } },
    executionSword: true,
    noRefresh: true,
    retainedPermanent: true,
    retained: true,
    handSource: 'execution-sword-verdict',
    drawnRound: turn,
    source: 'pellisord-verdict',
    status: 'CANDIDATE',
  };
}
