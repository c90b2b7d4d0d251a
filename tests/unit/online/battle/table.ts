// A room with its pages, without a wire: what a page hears has been through JSON, the redactor and the room's door.
import { copyJson, recordFor } from '../../../../game/base/json.ts';
import { type Random, randomPick, seededRandom } from '../../../../game/base/random.ts';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { confirmMaximumPomberlySelection } from '../../../../game/duel/battle/curse-release.ts';
import { bidForInitiative, chooseDuelTactic, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { findDuelCharacterCard } from '../../../../game/duel/fighters/pool/pool.ts';
import { autoDiscardDuelHandOverflow } from '../../../../game/duel/hand/dealing/discards.ts';
import { consumeDuelResolvedHandActions } from '../../../../game/duel/hand/play/execution.ts';
import { settleDuelRound } from '../../../../game/duel/round/round.ts';
import { getDuelControlledSide, getDuelSideResources } from '../../../../game/duel/sides.ts';
import { DUEL_TACTICS } from '../../../../game/duel/tactics/tactics.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide } from '../../../../game/duel/types.ts';
import { fighterOfSeat } from '../../../../game/online/battle/fighters.ts';
import { followRoom } from '../../../../game/online/battle/follow.ts';
import {
  ordersOfPlans,
  pickLockedCards,
  toLockedAction,
} from '../../../../game/online/battle/locked-cards.ts';
import { expectTurnOf, takeTurnReport } from '../../../../game/online/battle/reports.ts';
import { snapshotForSeats } from '../../../../game/online/battle/snapshot.ts';
import { normalizeActionsOrPass, type OnlineLockedAction } from '../../../../game/online/locked-action.ts';
import { redactSecrets } from '../../../../game/online/redaction.ts';
import { seatCharacterOf } from '../../../../game/online/room/characters.ts';
import { openTurn } from '../../../../game/online/room/phases.ts';
import { normalizeRoom } from '../../../../game/online/room/read-room.ts';
import { reportTurnState } from '../../../../game/online/rules/reports.ts';
import { leaveTurnToPages, lockPlan } from '../../../../game/online/rules/turns.ts';
import { hideFromViewer } from '../../../../game/online/rules/viewer.ts';
import type { OnlineSide } from '../../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../../game/online/types.ts';
import { lockedRoom, NOW, OWNER } from '../rooms.ts';

/**
 * Who a battle page can be opened for. DuelSide covers the two seats; the extra value makes start
 * build a page that only watches.
 */
type Viewer = DuelSide | 'spectator';

/**
 * Goes into the seed of the server's battle in openServedTable, while the pages get a seed that
 * begins with public-. If this text turns up on a page, the server's seed has leaked to it.
 */
export const SECRET_SEED = 'nobody-may-know';

/**
 * Makes the room one viewer would receive. The spread puts viewerSide on a new object, so the
 * shared room is not marked with a viewer. The order matters: secrets go before the JSON copy, the
 * copy is read back through normalizeRoom, and hideFromViewer works last, on the normalized room.
 */
export function copyFor(room: OnlineRoom, viewerSide: OnlineSide): OnlineRoom {
  const copy = normalizeRoom(copyJson(redactSecrets({ ...room, viewerSide })), NOW);
  // A room that normalizeRoom rejects ends the test here, instead of reaching a page as an empty
  // value.
  if (!copy) throw new Error('the room was turned away at the door');
  return hideFromViewer(copy, viewerSide);
}

/**
 * Carries a page's result of a turn back into the shared room, in the owner's name. The battle may
 * have nothing to report, and then the room stays as it is.
 */
export function sendReport(battle: DuelBattle, room: OnlineRoom, turn = 0): void {
  const report = takeTurnReport(battle, room, turn);
  // The fields of expectTurnOf are spread last, so they win over fields of the same name in the
  // report.
  if (report)
    reportTurnState(room, OWNER, copyJson(redactSecrets({ ...report, ...expectTurnOf(room) })), NOW);
}

/** What all who look at one battle must agree on. */
export function publicFacts({
  round,
  resourceState: { p1, p2 },
  battlefieldUnits = [],
  winnerSide,
}: DuelBattle) {
  // The character card profile is taken out before the comparison, so two pages may hold different
  // profiles and still agree on everything else about their fighters.
  const fighters = [p1, p2].map(({ characterCardProfile: _profile, ...gauges }) => gauges);
  return copyJson({ round, fighters, battlefieldUnits, winnerSide });
}

/** Up to three cards by chance, with a bid and, in the first turn, a tactic. */
export function choosePlan(page: DuelBattle, random: Random): OnlineLockedAction[] {
  // The plan is made by playing moves on the page itself and then reading back what is selected,
  // so the page is changed too. Every choice draws from the one generator passed in; adding or
  // removing a draw shifts all plans that follow.
  const side = getDuelControlledSide(page);
  chooseDuelTactic(page, randomPick(random, DUEL_TACTICS)?.id ?? 'balanced');
  // With 0 listed twice, an even pick bids 10 about once in three.
  bidForInitiative(page, randomPick(random, [0, 0, 10]) ?? 0);
  for (let tries = 0; tries < 4; tries += 1) {
    // The offer is read again on each try, because the card selected before may have changed what
    // can still be chosen.
    const card = randomPick(random, listCardsOnOffer(page, side));
    if (card) selectDuelCard(page, { actionId: card.id });
    // A pick can leave this selection open on the page. It is confirmed at once, so the next try
    // does not start with it pending.
    if (page.maximumPomberlySelection) confirmMaximumPomberlySelection(page);
  }
  // Selected cards are turned into the form that is locked in the room, which is what lockPlan and
  // pickLockedCards work with later.
  const picks = getDuelSelectedHandActions(page, side).map((entry) => toLockedAction(entry, page));
  // The page keeps the two tactics in separate fields by side, so the right side's choice has to
  // be read from opponentTactic.
  const tacticId = side === 'left' ? page.selectedTactic : page.opponentTactic;
  // The bid is read from the first picked card. With no card picked it is 0, even if 10 was bid
  // above.
  return normalizeActionsOrPass(copyJson(picks), {
    initiativeInvestment: picks[0]?.initiativeInvestment ?? 0,
    tacticId,
  });
}

/**
 * Common start of both tables: seats the two characters in a locked room and hands out a function
 * that opens battles on it. The ids are matched to the seats in the order of DUEL_SIDES.
 */
function seatFighters(ids: readonly string[], seed: number) {
  const room = lockedRoom();
  for (const [place, side] of DUEL_SIDES.entries())
    Object.assign(room.players[side], seatCharacterOf(findDuelCharacterCard(ids[place] ?? '', [])));
  // One clock for all battles of the table. It moves on by one with each reading, so no two
  // readings are equal.
  let clock = NOW;
  // Pages that take the default seed share it, which lets them reach the same battle separately.
  // Only a caller that passes battleSeed gets a different one.
  const start = (viewer: Viewer, battleSeed = `public-${seed}`): DuelBattle => {
    const [left, right] = DUEL_SIDES.map((side) => fighterOfSeat(room, side));
    if (!left || !right) throw new Error('a seat has no fighter');
    const snapshot = { roomId: room.roomId, battleSeed };
    // Each page begins at another time, and so has another battle id.
    return createDuelBattle({
      left,
      right,
      mode: 'online',
      snapshot,
      playerSide: viewer,
      spectator: viewer === 'spectator',
      now: () => ++clock,
    });
  };
  // Plans are drawn from a separate generator. For seed 7 the battles run on public-7 and the
  // choices on seededRandom(8).
  return { room, start, random: seededRandom(seed + 1) };
}

/** A room without a server: each page plays out both plans, and the owner's reports. */
export function openLocalTable(ids: readonly string[], seed: number) {
  const { room, start, random } = seatFighters(ids, seed);
  const pages = recordFor(DUEL_SIDES, (side) => start(side));
  // Only the left page sends reports. Its copy of the room is made before followRoom runs, so a
  // report sent along the way changes the shared room but not the copy being followed; it shows in
  // the next copy made.
  const show = (page: DuelBattle, viewer: Viewer) =>
    followRoom(
      page,
      copyFor(room, viewer),
      viewer,
      (turn) => viewer === 'left' && sendReport(page, room, turn),
    );
  function lockBoth(): void {
    for (const side of DUEL_SIDES) {
      // Overflowing cards go before the plan is chosen, so the plan cannot name a card that is
      // discarded right afterwards.
      autoDiscardDuelHandOverflow(getDuelSideResources(pages[side], side).actor, pages[side], 'test');
      lockPlan(room, room.players[side], choosePlan(pages[side], random), NOW);
    }
    // Comes after the loop because both plans must be locked before the pages may play the turn
    // out.
    leaveTurnToPages(room, NOW);
  }
  function playTurn(): void {
    lockBoth();
    // Each page follows the room once a turn, from a fresh copy.
    for (const side of DUEL_SIDES) show(pages[side], side);
  }
  return { room, pages, start, show, lockBoth, playTurn };
}

/** A room whose turns a third battle settles, on a seed of its own. */
export function openServedTable(ids: readonly string[], seed: number) {
  const { room, start, random } = seatFighters(ids, seed);
  // This battle is the authority. It has the same fighters as the pages but another seed, so a
  // page cannot work out its draws and depends on what answer sends.
  const server = start('spectator', `${SECRET_SEED}-${seed}`);
  const pages = recordFor(['left', 'right', 'spectator'], (viewer: Viewer) => start(viewer));
  // Refused plans are collected instead of thrown, so a game plays on and the test can look at the
  // list at the end.
  const refusals: string[] = [];
  // Counts across all deals and both sides, so an instance id is not given out twice at one table.
  let instances = 0;

  // Readies the server's hands for the next turn. It has to run before the pages are shown the
  // room, since answer sends these hands.
  function deal(): void {
    for (const side of DUEL_SIDES) {
      listCardsOnOffer(server, side);
      autoDiscardDuelHandOverflow(getDuelSideResources(server, side).actor, server, 'test');
      // Only cards without an instance id get one, such as card_1. A card kept from an earlier
      // turn keeps its id, so plans can still refer to it.
      for (const hand of [server.handState[side], server.domainHandState[side]])
        hand.cards = hand.cards.map((card) => ({
          ...card,
          cardInstanceId: card.cardInstanceId || `card_${++instances}`,
        }));
    }
    // Copied after the ids are given out. The mapping above replaces the hand arrays, so lists
    // taken earlier would still hold cards without ids.
    server.actionChoices = [...server.handState.left.cards];
    server.domainHandCandidates = [...server.domainHandState.left.cards];
  }
  // A spectator gets the room alone. A seat also gets its own two hands as private state and
  // nothing of the other side's, with a revision one above the server's round.
  function answer(viewer: Viewer): OnlineRoom {
    if (viewer === 'spectator') return copyFor(room, viewer);
    const hands = { handState: server.handState[viewer], domainHandState: server.domainHandState[viewer] };
    return copyFor({ ...room, privateState: { side: viewer, revision: server.round + 1, ...hands } }, viewer);
  }
  // Unlike the local table, no report callback is passed: these pages follow the server's result
  // and send none back.
  const show = (page: DuelBattle, viewer: Viewer) => followRoom(page, answer(viewer), viewer);
  function showAll(): void {
    for (const viewer of [...DUEL_SIDES, 'spectator'] as const) show(pages[viewer], viewer);
  }
  function playTurn(): void {
    const actions = recordFor(DUEL_SIDES, (side) => choosePlan(pages[side], random));
    // The plans come from the pages but are matched against the server's own hands. A refused plan
    // is noted and leaves that side with no cards for the turn.
    const cards = recordFor(DUEL_SIDES, (side) => {
      const picks = pickLockedCards(server, side, actions[side]);
      if ('refusal' in picks) refusals.push(picks.refusal);
      return 'cards' in picks ? picks.cards : [];
    });
    // Kept before openTurn moves the room on, because the result below belongs to the turn just
    // played.
    const turn = room.round;
    // The round is settled first, then the played cards are used up, and only then are new hands
    // dealt.
    settleDuelRound(server, { cards, ...ordersOfPlans(actions) });
    for (const side of DUEL_SIDES) consumeDuelResolvedHandActions(server, side, cards[side]);
    if (server.resolved) {
      room.phase = 'reviewing';
      room.reviewState.winnerSide = server.winnerSide;
    } else {
      openTurn(room, turn + 1);
      deal();
    }
    // Taken after the deal, so the snapshot shows the server as the next turn begins, while
    // authoritativeTurn still names the turn just settled. A room without a battle state is left
    // unchanged, since the values go into a throwaway object.
    Object.assign(room.battleState ?? {}, {
      resourceState: snapshotForSeats(server),
      authoritativeTurn: turn,
    });
    room.reviewState.lastResolvedTurn = { turn, source: 'server', actions, result: { summary: '' } };
    showAll();
  }

  // The room names the server as its resolver before any page sees it. The first deal and showing
  // follow, so callers get pages that already hold their opening hands.
  Object.assign(room.battleState ?? {}, { authoritativeResolverSide: 'server' });
  deal();
  showAll();
  return { room, server, pages, refusals, start, answer, show, playTurn };
}
