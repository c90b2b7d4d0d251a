// The hands with which a battle begins: empty, and of the sizes that the rules give.
import type { DomainHandState, HandFields, HandState } from '../../types.ts';
import { currentHandRules, type HandRules } from './rules.ts';

/**
 * The rules are read once for both sides, while every list and record is built anew, so no two
 * battles share a pile.
 */
export function newHandFields(): HandFields {
  const rules = currentHandRules();
  return {
    handState: { left: newHand(rules), right: newHand(rules) },
    domainHandState: { left: newDomainHand(rules), right: newDomainHand(rules) },
    actionPoints: {},
    actionChoices: [],
    actionRound: 1,
    handCandidates: [],
    domainHandCandidates: [],
    selectedHandActions: { left: [], right: [] },
    pendingHandActions: {},
    resolvedHandActionIds: { left: [], right: [] },
  };
}

/**
 * The sizes are copied in, so a hand that has been made keeps them if the rule document changes
 * later.
 */
function newHand({ maxHandSize, drawPerTurn }: HandRules): HandState {
  return {
    cards: [],
    discardPile: [],
    round: 0,
    lastDrawn: [],
    lastInjected: [],
    lastDiscarded: [],
    maxHandSize,
    drawPerTurn,
  };
}

/**
 * With the domain hand switched off the record still exists, with no cards and a maximum of 0.
 */
function newDomainHand(rules: HandRules): DomainHandState {
  return { cards: [], round: 0, lastRefreshed: [], maxHandSize: rules.domainHandSize };
}
