// The round of a player against the CPU, in three steps between which a page may wait: it is opened at the press,
// begun after the cards' animation, and played once the opponent's cards are known.
import { formatNumber } from '../../base/format.ts';
import { showKeptCards, updateDuelActionAvailability } from '../battle/availability.ts';
import { maybeResolveDuelBattle } from '../battle/end-check.ts';
import { pickDuelCpuHandActions } from '../cpu/pick.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { autoDiscardDuelHandOverflow } from '../hand/dealing/discards.ts';
import { clearDuelSelectedHandActions } from '../hand/state/selection.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { askScenarios, passThroughScenarios } from '../scenario.ts';
import { getDuelSideResources } from '../sides.ts';
import type { DuelBattle, SelectedHandEntry } from '../types.ts';
import { appendDuelHandBatchLog } from './hand-log.ts';
import { pickDuelOpponentTactic } from './initiative.ts';
import { buildDuelRoundMemo, type MemoSnapshot, snapshotDuelMemoState } from './memo.ts';
import { finishRound, playCards, type RoundEnd, takeProxyCards } from './round.ts';
import { orStandBy } from './stand-by.ts';
import { closeRound, type PlayedHands, playLateHand } from './steps.ts';

export interface BegunRound {
  outcome: 'begun';
  before: MemoSnapshot;
  left: SelectedHandEntry[];
  /** Null where neither a script nor a proxy decides, and a planner must be asked. */
  right: SelectedHandEntry[] | null;
}

/**
 * "refused": the player's hand was not played, the notice says why, and he chooses anew. "decided": the duel
 * was over before his hand. "replaced": a scenario settled something else in the round's place.
 */
export type SoloRoundOutcome = RoundEnd | 'refused' | 'decided' | 'replaced';

/** All three steps at once, with the local planner. */
export function runDuelRound(battle: DuelBattle): SoloRoundOutcome {
  if (!openDuelRound(battle)) return 'decided';
  const round = beginDuelRound(battle);
  return round.outcome === 'begun' ? playDuelRound(battle, round) : round.outcome;
}

/** Answers whether there is a round to play. */
export function openDuelRound(battle: DuelBattle): boolean {
  maybeResolveDuelBattle(battle);
  if (battle.resolved) return false;
  discardOverflow(battle);
  battle.currentOptions = [];
  return true;
}

export function beginDuelRound(battle: DuelBattle): BegunRound | { outcome: 'decided' | 'replaced' } {
  maybeResolveDuelBattle(battle);
  if (battle.resolved) return { outcome: 'decided' };
  if (askScenarios((scenario) => scenario.replaceRound?.(battle) || undefined)) {
    updateDuelActionAvailability(battle);
    return { outcome: 'replaced' };
  }
  const { standingHand } = battle;
  if (!standingHand) battle.opponentTactic = pickDuelOpponentTactic(battle);
  return {
    outcome: 'begun',
    before: standingHand?.before ?? snapshotDuelMemoState(battle),
    left:
      takeProxyCards(battle, 'left') ?? orStandBy(getDuelSelectedHandActions(battle, 'left'), 'left', battle),
    right:
      standingHand?.cards ??
      askScenarios((scenario) => unlessEmpty(scenario.opponentCards?.script?.(battle))) ??
      takeProxyCards(battle, 'right') ??
      null,
  };
}

/** `planned` is what a planner chose for the right side; without it, the local one is asked where it must be. */
export function playDuelRound(
  battle: DuelBattle,
  round: BegunRound,
  planned?: SelectedHandEntry[],
): Exclude<SoloRoundOutcome, 'replaced'> {
  const { standingHand } = battle;
  const hands = standingHand
    ? playLateHand(battle, round.left, standingHand)
    : playCards(battle, { left: round.left, right: chooseOpponentCards(battle, round, planned) });
  // A fighter who is down while a survival term keeps the duel open has no better hand to try: the round goes on.
  const isDown = !hands.isCutShort && isDuelResourceDefeated(battle.resourceState.p1, battle);
  if (hands.results.left.applied || isDown) return finishRound(battle, round.before, hands);
  return stopAtPlayersHand(battle, round.before, hands);
}

function chooseOpponentCards(
  battle: DuelBattle,
  { right }: BegunRound,
  planned?: SelectedHandEntry[],
): SelectedHandEntry[] {
  return passThroughScenarios(
    orStandBy(right ?? planned ?? planLocally(battle), 'right', battle),
    (scenario, cards) => unlessEmpty(scenario.opponentCards?.align?.(battle, cards)),
  );
}

function planLocally(battle: DuelBattle): SelectedHandEntry[] {
  const { actor, opponent } = getDuelSideResources(battle, 'right');
  return pickDuelCpuHandActions(actor, opponent, battle, { difficulty: battle.cpuDifficulty });
}

/** Who presses with too many cards has the worst ones thrown away, and stands by. Only a room discards for itself. */
function discardOverflow(battle: DuelBattle): void {
  const { actor, actorSide } = getDuelSideResources(battle);
  const isOnlineGauntlet = battle.karveltGauntlet?.online === true;
  if (!battle.handState[actorSide].pendingDiscardCount || (battle.mode === 'online' && !isOnlineGauntlet))
    return;
  const reason = isOnlineGauntlet ? 'onlineKarveltOverflowAutoAdvance' : 'soloOverflowAutoAdvance';
  const { length } = autoDiscardDuelHandOverflow(actor, battle, reason);
  if (length === 0) return;
  battle.actionUiMessage = `已自动弃置 ${formatNumber(length)} 张溢出手牌，并以待机行动继续推进。`;
  clearDuelSelectedHandActions(battle, actorSide);
  battle.pendingAction = null;
  showKeptCards(battle, actorSide);
}

/**
 * No event is drawn. What the opponent's hand has done stays, and he plays no other in this round; but a newcomer, in
 * the place of one who fell before his turn, begins the next.
 */
function stopAtPlayersHand(
  battle: DuelBattle,
  before: MemoSnapshot,
  { cards, results }: PlayedHands,
): 'decided' | 'cutShort' | 'refused' {
  const { skipped, reason } = results.left;
  appendDuelHandBatchLog(battle, 'left', cards.left, results.left);
  if (skipped) appendDuelHandBatchLog(battle, 'right', cards.right, results.right);
  if (skipped || battle.resolved) closeRound(battle, before, results);
  if (battle.resolved) return 'decided';
  if (!skipped && results.right.applied) {
    battle.standingHand = { before, cards: cards.right, result: results.right };
    battle.lastRoundMemo = buildDuelRoundMemo(battle, before, results);
  }
  // Left standing, the same plan would fail at every press.
  clearDuelSelectedHandActions(battle, 'left');
  // The new hand first: it clears the notice whenever the opponent's cards have changed what may be played.
  updateDuelActionAvailability(battle);
  battle.actionUiMessage = reason || '手札无法执行';
  return skipped ? 'cutShort' : 'refused';
}

function unlessEmpty(cards: SelectedHandEntry[] | undefined): SelectedHandEntry[] | undefined {
  return cards?.length ? cards : undefined;
}
