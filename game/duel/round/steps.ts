// The steps of which a round is made. `round.ts` puts them in order; a page that replays an online turn takes
// only some of them.
import { maybeResolveDuelBattleAfterHandActions } from '../battle/end-check.ts';
import { duelRandom, updateDuelResourceReplayKey } from '../chance.ts';
import { protectBlimmerathSummoners } from '../damage/proxy.ts';
import { resolveDuelDomainProfileActivations } from '../domain-opening/activation.ts';
import { applyDuelSelectedHandActions } from '../hand/play/execution.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { passThroughScenarios, tellScenarios } from '../scenario.ts';
import { primeDuelLockedDefenseActions } from '../settlement/priming.ts';
import { getDuelSideResources } from '../sides.ts';
import { isUnheard } from '../sub-phases/trial-moves.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelRoundOption,
  type DuelSide,
  type HandBatchResult,
  otherSide,
  type PerSide,
  type RoundCards,
  type RoundResults,
  type SelectedHandEntry,
  type StandingHand,
} from '../types.ts';
import type { RoundBlow } from './deeds.ts';
import { appendDuelHandBatchLog } from './hand-log.ts';
import { resolveDuelInitiativeContest } from './initiative.ts';
import { buildDuelRoundMemo, type MemoSnapshot, tellNewcomers } from './memo.ts';
import { buildDuelRoundOptions, drawWeightedDuelOption } from './options.ts';
import { createDuelPassTurnAction } from './stand-by.ts';

export interface PlayedHands {
  cards: RoundCards;
  results: RoundResults;
  /** A hand has ended the duel or changed a fighter. The round is counted then, and has no event. */
  isCutShort: boolean;
}

/** From here on the log writes of this turn, though its round is counted only at the end. */
export function logChosenCards(battle: DuelBattle, cards: RoundCards): void {
  battle.turnUnderWay = getDuelActionTurnNumber(battle);
  for (const side of DUEL_SIDES) appendDuelHandBatchLog(battle, side, cards[side]);
}

/** From here on, each side's cards can read the other's whole plan. */
export function revealCards(battle: DuelBattle, { left, right }: RoundCards): void {
  battle.selectedHandActions = { left: [...left], right: [...right] };
}

/** A guard is up from the start of the round, also for the side that acts second. It is paid for in its own hand. */
export function raiseGuards(battle: DuelBattle, cards: RoundCards): void {
  for (const side of DUEL_SIDES) {
    const { actor, opponent } = getDuelSideResources(battle, side);
    primeDuelLockedDefenseActions(cards[side], actor, opponent, battle);
  }
}

/** The contest for acting first, and then both hands in its order. Played cards stay in the hand. */
export function playBothHands(battle: DuelBattle, cards: RoundCards, bids?: PerSide<number>): PlayedHands {
  const { firstSide, secondSide } = resolveDuelInitiativeContest(battle, bids);
  const first = playHand(battle, firstSide, cards[firstSide]);
  const isDecidedByFirst = stopsRound(battle, first);
  const answer = isDecidedByFirst
    ? cards[secondSide]
    : dropUnheardCards(battle, secondSide, cards[secondSide]);
  const second = isDecidedByFirst ? cancelHand(secondSide) : playHand(battle, secondSide, answer);
  return {
    cards: { ...cards, [secondSide]: answer },
    results: firstSide === 'left' ? { left: first, right: second } : { left: second, right: first },
    isCutShort: isDecidedByFirst || stopsRound(battle, second),
  };
}

/** The left side chooses anew, after the right one has played. Nobody pays or strikes twice. */
export function playLateHand(
  battle: DuelBattle,
  left: SelectedHandEntry[],
  { cards: right, result }: StandingHand,
): PlayedHands {
  const cards = { left, right };
  appendDuelHandBatchLog(battle, 'left', left);
  revealCards(battle, cards);
  tellScenarios((scenario) => scenario.beforeHands?.(battle, cards));
  const late = playHand(battle, 'left', left);
  return { cards, results: { left: late, right: result }, isCutShort: stopsRound(battle, late) };
}

export function recordPlayedHands(battle: DuelBattle, { cards, results }: PlayedHands): void {
  for (const side of DUEL_SIDES) appendDuelHandBatchLog(battle, side, cards[side], results[side]);
  battle.currentActions = results.left.actions;
  battle.cpuActions = results.right.actions;
  battle.currentAction = results.left.actions[0] ?? null;
  battle.cpuAction = results.right.actions[0] ?? null;
}

/** A domain that was played opens against the first card of the other side. Answers what that cost anybody. */
export function openPlayedDomains(battle: DuelBattle, results: RoundResults): RoundBlow[] {
  return DUEL_SIDES.flatMap((side) => {
    const { actor, opponent } = getDuelSideResources(battle, side);
    const [responseAction] = results[otherSide(side)].actions;
    return results[side].actions.flatMap((action) => {
      const { hp, ce } = opponent;
      const pair = { action, actor, opponent, responseAction };
      const [opened] = resolveDuelDomainProfileActivations(battle, [pair]);
      const [lost, drained] = [hp - opponent.hp, ce - opponent.ce];
      return opened && (lost > 0 || drained > 0) ? [{ side, label: opened.domainName, lost, drained }] : [];
    });
  });
}

export function drawRoundEvent(battle: DuelBattle, label = 'roundEvent'): DuelRoundOption | undefined {
  battle.currentOptions = buildDuelRoundOptions(battle);
  return drawWeightedDuelOption(battle.currentOptions, () => duelRandom(battle, label));
}

/** Writes the memo, and puts away what only this round needed. */
export function closeRound(
  battle: DuelBattle,
  before: MemoSnapshot,
  results: RoundResults,
  blows?: readonly RoundBlow[],
): void {
  battle.lastRoundMemo = buildDuelRoundMemo(battle, before, results, blows);
  tellNewcomers(battle, before);
  battle.turnUnderWay = undefined;
  protectBlimmerathSummoners(battle);
  battle.currentOptions = [];
  battle.pendingAction = null;
  updateDuelResourceReplayKey(battle);
}

function playHand(battle: DuelBattle, side: DuelSide, cards: SelectedHandEntry[]): HandBatchResult {
  const play = (): HandBatchResult => {
    const { actor, opponent } = getDuelSideResources(battle, side);
    const result = applyDuelSelectedHandActions(actor, opponent, battle, {
      actions: cards,
      clearAfter: false,
    });
    // A plan that is refused whole still lists its cards. None of them may count as played.
    return result.applied ? result : { ...result, actions: [] };
  };
  const wrapped = passThroughScenarios(
    play,
    (scenario, inner) => () => scenario.aroundHand?.(battle, { side, cards }, inner) ?? inner(),
  );
  return wrapped();
}

/** The first hand may have closed the court in which these were to be played. They cost nothing then. */
function dropUnheardCards(
  battle: DuelBattle,
  side: DuelSide,
  cards: SelectedHandEntry[],
): SelectedHandEntry[] {
  const heard = cards.filter(({ action }) => !isUnheard(action, battle));
  if (heard.length === cards.length) return cards;
  const { actor } = getDuelSideResources(battle, side);
  recordDuelResourceChange(battle, {
    side,
    title: '判决先行宣布',
    detail: `${nameFighter(actor, side)} 还没有开口，庭审已经结束。准备好的手札没有用上，也没有消耗咒力。`,
    type: 'subphase',
    delta: {},
  });
  return heard.length > 0 ? heard : [createDuelPassTurnAction(side, battle, '没来得及开口')];
}

function stopsRound(battle: DuelBattle, { applied }: HandBatchResult): boolean {
  return applied && maybeResolveDuelBattleAfterHandActions(battle);
}

function cancelHand(side: DuelSide): HandBatchResult {
  const reason = '对手已被先手行动击败，本回合后手行动取消';
  return { applied: false, skipped: true, reason, side, actions: [], results: [] };
}
