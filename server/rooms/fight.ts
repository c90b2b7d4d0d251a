// The battle of a room with two seats, as the server holds it: it deals both hands, takes each side's discards and
// picks, and plays the round. It looks on as a spectator, so its log is true for everybody.
import { copyJson, recordFor } from '../../game/base/json.ts';
import { listCardsOnOffer } from '../../game/duel/battle/availability.ts';
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { createDuelDealRng } from '../../game/duel/chance.ts';
import { pickAmongDealtCards } from '../../game/duel/cpu/pick.ts';
import {
  autoDiscardDuelHandOverflow,
  discardDuelHandCandidate,
} from '../../game/duel/hand/dealing/discards.ts';
import { cardsHeldBy } from '../../game/duel/hand/play/holdings.ts';
import { resetDuelApForTurn } from '../../game/duel/hand/state/action-points.ts';
import { isPermanentHandCard } from '../../game/duel/hand/state/card-kinds.ts';
import { clearDuelSelectedHandActions } from '../../game/duel/hand/state/selection.ts';
import { settleDuelRound } from '../../game/duel/round/round.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { pickCpuInitiativeInvestment } from '../../game/duel/tactics/initiative.ts';
import { getDuelActionTurnNumber } from '../../game/duel/turns.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type RoundCards } from '../../game/duel/types.ts';
import { fighterOfSeat } from '../../game/online/battle/fighters.ts';
import { ordersOfPlans, pickLockedCards, toLockedAction } from '../../game/online/battle/locked-cards.ts';
import {
  createPassTurnAction,
  isPassAction,
  normalizeActionsOrPass,
  type OnlineLockedAction,
} from '../../game/online/locked-action.ts';
import { seatName } from '../../game/online/sides.ts';
import type { BothSides, OnlinePrivateState, OnlineRoom, Plans } from '../../game/online/types.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { digestOf } from '../accounts/store.ts';
import { Refusal } from '../http.ts';

publish('VeskDuelPerspectiveSideLabel', (side) =>
  side === 'left' || side === 'right' ? seatName(side) : '战场',
);

export interface Fight {
  battle: DuelBattle;
  /** Each hand as its holder was last told it. */
  hands: BothSides<OnlinePrivateState>;
  /** They wait outside the battle, where no rule can read them while the other side still chooses. */
  picks: RoundCards;
}

/** Hands and rolls follow from the seed, so it is never sent. */
export function startFight(room: OnlineRoom, battleSeed: string, now: () => number): Fight {
  const [left, right] = DUEL_SIDES.map((side) => fighterOfSeat(room, side));
  if (!left || !right) throw new Error('A seat has no character.');
  const snapshot = { roomId: room.roomId, battleSeed };
  const battle = createDuelBattle({
    left,
    right,
    now,
    mode: 'online',
    spectator: true,
    snapshot,
    cpuDifficulty: 'hard',
    cpuComputeMode: 'local',
  });
  dealTurn(battle);
  return {
    battle,
    // The room's revision has risen with every change of a hand, so those of a rematch go on counting upwards.
    hands: recordFor(DUEL_SIDES, (side) => copyHands(battle, side, room.revision + 1)),
    picks: { left: [], right: [] },
  };
}

/** Answers whether a card went. One that is gone already is skipped, and none goes once the hand fits. */
export function discardCards(fight: Fight, side: DuelSide, instanceIds: readonly string[]): boolean {
  const { battle } = fight;
  const hand = battle.handState[side];
  const named = instanceIds.flatMap((id) => hand.cards.filter((card) => card.cardInstanceId === id));
  if (!hand.pendingDiscardCount || named.length === 0) return false;
  if (named.some(isPermanentHandCard))
    throw new Refusal(422, 'CARD_REFUSED', '该手札为锁定常驻手札，不能弃置');
  const { actor } = getDuelSideResources(battle, side);
  for (const card of named) if (hand.pendingDiscardCount) discardDuelHandCandidate(card, actor, battle);
  tellHands(fight, side);
  return true;
}

/** Answers the plan with the server's own cards in it. Whoever stands by with too many loses the worst ones. */
export function pickPlan(fight: Fight, side: DuelSide, sent: OnlineLockedAction[]): OnlineLockedAction[] {
  const { battle } = fight;
  const picked = pickLockedCards(battle, side, sent.length > 0 ? sent : normalizeActionsOrPass([]));
  if ('refusal' in picked) throw new Refusal(422, 'CARD_REFUSED', picked.refusal);
  fight.picks[side] = picked.cards;
  clearDuelSelectedHandActions(battle, side, { preserveResolved: true });
  if (battle.handState[side].pendingDiscardCount) {
    const { actor } = getDuelSideResources(battle, side);
    autoDiscardDuelHandOverflow(actor, battle, 'onlineOverflowAutoDiscard');
    tellHands(fight, side);
  }
  const { action, displayName } = createPassTurnAction();
  return picked.plan.map((entry) => (isPassAction(entry) ? { ...entry, action, displayName } : entry));
}

export function pickCpuPlan(fight: Fight, side: DuelSide): OnlineLockedAction[] {
  const { battle } = fight;
  const { actor, opponent } = getDuelSideResources(battle, side);
  const dealt = [...battle.domainHandState[side].cards, ...battle.handState[side].cards];
  const picks = dealt.length > 0 ? pickAmongDealtCards(dealt, actor, opponent, battle, CPU) : [];
  const plan = picks.map((pick) => toLockedAction(pick, battle));
  fight.picks[side] = picks;
  clearDuelSelectedHandActions(battle, side, { preserveResolved: true });
  const initiativeInvestment = pickCpuInitiativeInvestment(battle, side);
  return normalizeActionsOrPass(plan, { initiativeInvestment, tacticId: 'balanced' });
}

/** Plays the round, and deals the next turn unless the battle is decided. */
export function playTurn(fight: Fight, plans: Plans): void {
  const { battle, picks: cards } = fight;
  const turn = getDuelActionTurnNumber(battle);
  const { bids, tactics } = ordersOfPlans(plans);
  renewChance(battle);
  settleDuelRound(battle, { cards, bids, ...(turn === 1 && { tactics }), spendsCards: true });
  fight.picks = { left: [], right: [] };
  if (battle.resolved) return;
  if (getDuelActionTurnNumber(battle) !== turn + 1) throw new Error(`Turn ${turn} came to no end.`);
  dealTurn(battle);
  for (const side of DUEL_SIDES) tellHands(fight, side);
}

const CPU = { difficulty: 'hard' } as const;

/**
 * The duel's chance has 32 bits of state, and a hand, or three of the rolls that the log shows, give them away. So each
 * round and each side's deal gets its own, which cannot be worked out from another.
 */
function renewChance(battle: DuelBattle): void {
  battle.onlineBattleSeed = digestOf(battle.onlineBattleSeed);
  battle.seed = digestOf(battle.seed + battle.onlineBattleSeed);
  battle.dealRng = createDuelDealRng(battle.onlineBattleSeed);
}

function dealTurn(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) {
    renewChance(battle);
    resetDuelApForTurn(battle, side);
    listCardsOnOffer(battle, side);
    for (const [place, card] of cardsHeldBy(battle, side).entries())
      card.cardInstanceId ||= `card_${side}_${getDuelActionTurnNumber(battle)}_${place + 1}`;
  }
}

function tellHands(fight: Fight, side: DuelSide): void {
  fight.hands[side] = copyHands(fight.battle, side, fight.hands[side].revision + 1);
}

function copyHands(battle: DuelBattle, side: DuelSide, revision: number): OnlinePrivateState {
  const [handState, domainHandState] = [battle.handState[side], battle.domainHandState[side]];
  return copyJson({ side, revision, handState, domainHandState });
}
