// The turn that the room has finished comes into the battle, once: as the server's record of it, or played out here
// from both plans with the draws that every page works out alike.
import { copyJson, recordFor } from '../../base/json.ts';
import {
  maybeResolveDuelBattle,
  maybeResolveDuelBattleAfterHandActions,
} from '../../duel/battle/end-check.ts';
import { setDuelTactic } from '../../duel/battle/moves.ts';
import { updateDuelResourceReplayKey } from '../../duel/chance.ts';
import { consumeDuelResolvedHandActions } from '../../duel/hand/play/execution.ts';
import { recordDuelResourceChange } from '../../duel/resources/log.ts';
import { snapshotDuelMemoState } from '../../duel/round/memo.ts';
import {
  normalizeOnlineLockedActionPlan,
  normalizeOnlineResolvedActions,
} from '../../duel/round/online-plan.ts';
import { applyDuelRoundResult } from '../../duel/round/round-result.ts';
import {
  closeRound,
  drawRoundEvent,
  logChosenCards,
  openPlayedDomains,
  playBothHands,
  recordPlayedHands,
  revealCards,
} from '../../duel/round/steps.ts';
import { getVirtualMass } from '../../duel/stocks/virtual-mass.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type RoundCards } from '../../duel/types.ts';
import type { OnlineResolvedTurn, OnlineRoom } from '../types.ts';
import {
  applyOnlineAuthoritativeResourceState,
  isSettledByServer,
  isTurnApplied,
  noteTurnApplied,
  turnKeyOf,
} from './authoritative.ts';
import { ordersOfPlans } from './locked-cards.ts';

/** `report` hears of a turn that was played out here. False for a turn that is not the battle's next. */
export function applyOnlineResolvedTurnToBattle(
  battle: DuelBattle,
  room: OnlineRoom,
  side: DuelSide,
  report?: (turn: number) => void,
): boolean {
  const resolved = room.reviewState.lastResolvedTurn;
  if (!resolved?.turn) return false;
  if (isTurnApplied(battle, room, resolved.turn)) return true;
  if (resolved.turn !== getDuelActionTurnNumber(battle)) return false;

  adoptTactics(battle, resolved);
  if (isSettledByServer(room)) return takeServersTurn(battle, room, resolved, side);
  if (battle.resolved || !replayTurn(battle, room, resolved)) return false;
  noteTurnApplied(battle, room, resolved.turn);
  report?.(resolved.turn);
  return true;
}

/** Each side fights under its own. Every plan repeats it, so a page that comes late learns it too. */
export function adoptTactics(battle: DuelBattle, { actions }: OnlineResolvedTurn): void {
  const { tactics } = ordersOfPlans(actions);
  for (const side of DUEL_SIDES) {
    const tactic = tactics[side];
    if (tactic) setDuelTactic(battle, side, tactic);
  }
}

function takeServersTurn(
  battle: DuelBattle,
  room: OnlineRoom,
  resolved: OnlineResolvedTurn,
  side: DuelSide,
): boolean {
  if (!applyOnlineAuthoritativeResourceState(battle, room)) return false;
  const { turn, actions, result, spectatorFrame: frame } = resolved;
  const plans = recordFor(DUEL_SIDES, (of) =>
    normalizeOnlineResolvedActions(
      actions[of].length > 0 ? actions[of] : (frame?.actions?.[of] ?? []),
      of,
      battle,
    ),
  );

  // An older server keeps no hands.
  const key = turnKeyOf(room, turn);
  const consumed = battle.onlineHandConsumption ?? [];
  if (room.battleApiVersion < 2 && !consumed.includes(key)) {
    consumeDuelResolvedHandActions(battle, side, plans[side]);
    battle.onlineHandConsumption = [...consumed, key].slice(-30);
  }

  battle.currentActions = plans.left.map(({ action }) => action);
  battle.cpuActions = plans.right.map(({ action }) => action);
  battle.currentAction = battle.currentActions[0] ?? null;
  battle.cpuAction = battle.cpuActions[0] ?? null;
  battle.initiativeState = copyJson(result.initiative ?? frame?.initiative ?? battle.initiativeState);
  battle.currentOptions = [];
  battle.pendingAction = null;
  return true;
}

/** Fewer steps than a solo round has: no guard is raised beforehand, and no scenario has a say in the cards. */
function replayTurn(battle: DuelBattle, room: OnlineRoom, resolved: OnlineResolvedTurn): boolean {
  forgetWhosePageItIs(battle);
  const before = snapshotDuelMemoState(battle);
  const cards = recordFor(DUEL_SIDES, (side) =>
    normalizeOnlineLockedActionPlan(copyJson(resolved.actions[side]), side, battle),
  );
  const { bids } = ordersOfPlans(resolved.actions);
  revealCards(battle, cards);
  logChosenCards(battle, cards);
  Object.assign(battle.initiativeInvestmentSelections, bids);
  const hands = playBothHands(battle, cards, bids);
  recordPlayedHands(battle, hands);
  if (hands.isCutShort || maybeResolveDuelBattleAfterHandActions(battle)) {
    closeRound(battle, before, hands.results);
    return true;
  }

  const blows = openPlayedDomains(battle, hands.results);
  const event = drawRoundEvent(battle, 'onlineRoundEvent');
  if (!event) return false;
  battle.operations.push(
    `online:${room.roomId}:turn:${resolved.turn}:${nameCards(cards)}:event:${event.index}`,
  );
  blows.push(...applyDuelRoundResult(battle, event));
  logSummary(battle, resolved);
  closeRound(battle, before, hands.results, blows);
  maybeResolveDuelBattle(battle);
  updateDuelResourceReplayKey(battle);
  return true;
}

/** Only this player's own pick is announced here, and his virtual mass grows from the first look at it. */
function forgetWhosePageItIs(battle: DuelBattle): void {
  battle.pendingAction = null;
  for (const side of DUEL_SIDES) getVirtualMass(battle, side);
}

function nameCards(cards: RoundCards): string {
  return DUEL_SIDES.map((side) => `${side}:${cards[side].map(({ actionId }) => actionId).join('+')}`).join(
    ':',
  );
}

function logSummary(battle: DuelBattle, { turn, source, result }: OnlineResolvedTurn): void {
  const { summary, winnerHint, leftEffect = '', rightEffect = '' } = result;
  if (!summary) return;
  recordDuelResourceChange(battle, {
    side: winnerHint ?? 'neutral',
    title: `服务器结算摘要 R${turn}`,
    detail: summary,
    type: 'system',
    delta: { aiSource: source || result.source || '', leftEffect, rightEffect },
  });
}
