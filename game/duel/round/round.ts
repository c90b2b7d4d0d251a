// One round, from both sides' cards to the next hand. Nothing here waits, and nobody is asked for anything.
import { recordFor } from '../../base/json.ts';
import { updateDuelActionAvailability } from '../battle/availability.ts';
import { maybeResolveDuelBattle, maybeResolveDuelBattleAfterHandActions } from '../battle/end-check.ts';
import { setDuelTactic } from '../battle/moves.ts';
import { lockBlimmerathHandForTurn, processBlimmerathProxyAfterHandResult } from '../battle/proxy-hand.ts';
import { toSelectedHandEntry } from '../hand/play/picks.ts';
import { removeCardsFromPersistentHand } from '../hand/state/hand.ts';
import { getActionId } from '../hand-card.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { passThroughScenarios, tellScenarios } from '../scenario.ts';
import { getActiveDuelHandLockMessage } from '../sides.ts';
import type { DuelTacticId } from '../tactics/tactics.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelSide,
  type HandBatchResult,
  type PerSide,
  type RoundCards,
  type RoundResults,
  type SelectedHandEntry,
} from '../types.ts';
import { type MemoSnapshot, snapshotDuelMemoState, tellNewcomers } from './memo.ts';
import { applyDuelRoundResult } from './round-result.ts';
import { orStandBy } from './stand-by.ts';
import {
  closeRound,
  drawRoundEvent,
  logChosenCards,
  openPlayedDomains,
  type PlayedHands,
  playBothHands,
  raiseGuards,
  recordPlayedHands,
  revealCards,
} from './steps.ts';

/** With its event; ended by a hand or a change of scene; or without an event to draw. */
export type RoundEnd = 'played' | 'cutShort' | 'noEvent';

export interface RoundOrders {
  /** A side without cards stands by, and a proxy makes its own attack whatever stands here. */
  cards: RoundCards;
  /** Without them, the viewer's standing bid meets the CPU's. */
  bids?: PerSide<number>;
  /** A side that names none keeps the one it has. */
  tactics?: PerSide<DuelTacticId>;
  /** Played cards leave both hands before the next deal. In a solo round they stay. */
  spendsCards?: boolean;
}

/** The round between two players: a hand that is refused is lost, and the round goes on. */
export function settleDuelRound(
  battle: DuelBattle,
  { cards, bids, tactics = {}, spendsCards }: RoundOrders,
): RoundEnd | 'decided' {
  if (battle.resolved) return 'decided';
  for (const side of DUEL_SIDES) {
    const tactic = tactics[side];
    if (tactic) setDuelTactic(battle, side, tactic);
  }
  const before = snapshotDuelMemoState(battle);
  const plans = recordFor(
    DUEL_SIDES,
    (side) => takeProxyCards(battle, side) ?? orStandBy(cards[side], side, battle),
  );
  const hands = playCards(battle, plans, bids);
  if (spendsCards)
    for (const side of DUEL_SIDES)
      removeCardsFromPersistentHand(battle, side, hands.results[side].actions.map(getActionId));
  return finishRound(battle, before, hands);
}

/** The attack of the proxy that fights for this side, if one does. */
export function takeProxyCards(battle: DuelBattle, side: DuelSide): SelectedHandEntry[] | undefined {
  const attack = lockBlimmerathHandForTurn(battle, side);
  return attack && [toSelectedHandEntry(attack, getDuelResourcePair(battle, side), battle)];
}

/** The first half: the cards are laid open, the guards go up, and both hands are played. */
export function playCards(battle: DuelBattle, chosen: RoundCards, bids?: PerSide<number>): PlayedHands {
  logChosenCards(battle, chosen);
  // Only this round's cards shall lean on its event. A turn that is played anew raises its guards anew.
  battle.actionContext = null;
  battle.defensePrimeState = undefined;
  const cards = passThroughScenarios(chosen, (scenario, planned) => {
    const right = scenario.opponentCards?.answer?.(battle, planned);
    return right?.length ? { ...planned, right } : planned;
  });
  revealCards(battle, cards);
  raiseGuards(battle, cards);
  tellScenarios((scenario) => scenario.beforeHands?.(battle, cards));
  return playBothHands(battle, cards, bids);
}

/** The second half: what the hands have set off, the event, the end check and the next hand. */
export function finishRound(battle: DuelBattle, before: MemoSnapshot, hands: PlayedHands): RoundEnd {
  const { cards, results } = hands;
  battle.standingHand = undefined;
  let isNewScene = false;
  tellScenarios((scenario) => {
    if (scenario.afterHands?.(battle, cards, results)) isNewScene = true;
  });
  for (const side of DUEL_SIDES) processBlimmerathProxyAfterHandResult(battle, results[side]);
  recordPlayedHands(battle, hands);
  if (isNewScene) enterNewScene(battle);
  if (hands.isCutShort || isNewScene || maybeResolveDuelBattleAfterHandActions(battle)) {
    closeRound(battle, before, results);
    return 'cutShort';
  }

  const blows = openPlayedDomains(battle, results);
  const event = drawRoundEvent(battle);
  if (!event) return 'noEvent';
  battle.operations.push(markRound(battle, results, event.index));
  blows.push(...applyDuelRoundResult(battle, event));
  closeRound(battle, before, results, blows);
  battle.actionUiMessage = getActiveDuelHandLockMessage(battle);
  maybeResolveDuelBattle(battle);
  tellNewcomers(battle, before);
  updateDuelActionAvailability(battle);
  return 'played';
}

/** The notice of the change outlasts the new hand. */
function enterNewScene(battle: DuelBattle): void {
  const notice = battle.actionUiMessage;
  battle.currentActions = [];
  battle.cpuActions = [];
  battle.currentAction = null;
  battle.cpuAction = null;
  updateDuelActionAvailability(battle);
  battle.actionUiMessage = notice;
}

function markRound(battle: DuelBattle, { left, right }: RoundResults, eventIndex: number): string {
  const idsOf = ({ actions }: HandBatchResult): string => actions.map(({ id }) => id).join('+') || 'none';
  const cards = `action:${idsOf(left)}:cpuAction:${idsOf(right)}`;
  return `round:${getDuelActionTurnNumber(battle)}:${cards}:opponent:${battle.opponentTactic}:event:${eventIndex}`;
}
