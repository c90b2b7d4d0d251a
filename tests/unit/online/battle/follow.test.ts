/*
 * Checks how a page's battle takes over what an online room says. At a served table a separate
 * server battle settles the turns and the pages copy its state; at a local table the pages play
 * the locked turns themselves and the left page's report becomes the room's record. Tests play
 * some turns, alter the room or a record directly, then show it to a page and compare public
 * facts. The last group hands records straight to the function that restores them, including
 * forged and damaged ones.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { recordOf } from '../../../../game/base/json.ts';
import { sum } from '../../../../game/base/numbers.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { pickCopyableTechniqueCard } from '../../../../game/duel/actions/copyable.ts';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { applySpecialAction } from '../../../../game/duel/constitutions/cards.ts';
import { findDuelCharacterCard } from '../../../../game/duel/fighters/pool/pool.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { applyDuelActionEffect } from '../../../../game/duel/settlement/settle.ts';
import type { DuelTacticId } from '../../../../game/duel/tactics/tactics.ts';
import {
  type DomainScript,
  DUEL_SIDES,
  type DuelBattle,
  type DuelSide,
} from '../../../../game/duel/types.ts';
import { applyOnlineAuthoritativeResourceState } from '../../../../game/online/battle/authoritative.ts';
import { buildOnlineSafeSnapshot } from '../../../../game/online/battle/fighters.ts';
import { followRoom } from '../../../../game/online/battle/follow.ts';
import { pickLockedCards } from '../../../../game/online/battle/locked-cards.ts';
import { buildCompetitionResultReport, takeTurnReport } from '../../../../game/online/battle/reports.ts';
import { applyOnlineResolvedTurnToBattle } from '../../../../game/online/battle/resolved-turn.ts';
import {
  snapshotOnlineResourceStateForReport,
  takeBackResourceState,
} from '../../../../game/online/battle/snapshot.ts';
import { showSpectatorActions } from '../../../../game/online/battle/spectator.ts';
import { normalizeActionsOrPass } from '../../../../game/online/locked-action.ts';
import { applyCompetitionBattleResult } from '../../../../game/online/rules/competition.ts';
import { damageJson } from '../../damage.ts';
import { GAMBLER, HUMAN, JUDGE, openDomain } from '../../duel/domains/opening.ts';
import { fighterIds, loadShippedDuel } from '../../duel/shipped.ts';
import { NOW, OWNER } from '../rooms.ts';
import { choosePlan, copyFor, openLocalTable, openServedTable, publicFacts, SECRET_SEED } from './table.ts';

beforeAll(loadShippedDuel);

/** The same fighter on both sides: neither falls in the first turns. */
const twins = (): string[] => [fighterIds()[0] ?? '', fighterIds()[0] ?? ''];

/**
 * Gives back the table it was given, so a test can open, advance and destructure in one line; with
 * 0 turns the table is as it was opened.
 */
function after<Table extends { playTurn(): void }>(turns: number, table: Table): Table {
  for (let turn = 0; turn < turns; turn += 1) table.playTurn();
  return table;
}
const served = (turns: number) => after(turns, openServedTable(twins(), 1));
const local = (turns: number) => after(turns, openLocalTable(twins(), 1));

describe('a room that the server settles', () => {
  test.each(['right', 'spectator'] as const)(
    'who comes as %s in turn 4 has the true state at once',
    (viewer) => {
      // The page is opened after three turns and sees the room once, so it has to reach turn 4
      // from a single answer instead of turn by turn.
      const { server, start, show } = served(3);
      const page = start(viewer);
      show(page, viewer);
      expect(publicFacts(page)).toEqual(publicFacts(server));
      expect([page.selectedTactic, page.opponentTactic]).toEqual([
        server.selectedTactic,
        server.opponentTactic,
      ]);
      expect(page.actionUiMessage).toBe('服务器已进入第 4 回合，请选择本回合手札。');
    },
  );

  // The plain room tells the waiting player that he may leave; the points competition tells him
  // that the absent one will be judged the loser.
  test.each([
    ['', '不想等，可以离开房间'],
    ['points', '会判他负'],
  ] as const)(
    'in a room "%s", whoever has locked his turn hears that the other is away',
    (competitionType, word) => {
      const { room, pages, show } = served(1);
      Object.assign(room, { competitionType, competitionRoom: competitionType === 'points' });
      room.turnState.locks.right = true;
      show(pages.right, 'right');
      expect(pages.right.actionUiMessage).toContain('等待对方锁定');
      room.players.left.connected = false;
      // The lost connection is the sole change since the last look, and it has to count as news.
      expect(show(pages.right, 'right')).toBe(true);
      expect(pages.right.actionUiMessage).toContain(word);
      room.players.left.connected = true;
      // The hint about the absent player must give way to the ordinary waiting text once he is
      // back.
      show(pages.right, 'right');
      expect(pages.right.actionUiMessage).toContain('等待对方锁定');
    },
  );

  test('the right seat is offered the server’s cards, and the other’s lock leaves its picks alone', () => {
    const { room, server, pages, show } = served(1);
    const instances = (cards: { cardInstanceId?: string }[]) =>
      cards.map(({ cardInstanceId }) => cardInstanceId);
    expect(instances(pages.right.actionChoices)).toEqual(instances(server.handState.right.cards));
    const plan = choosePlan(pages.right, seededRandom(5));
    // The other's lock is news, hence true, but taking it in must not rebuild the selection. The
    // second look at the same room brings nothing and gives false.
    room.players.left.actionLocked = true;
    expect(show(pages.right, 'right')).toBe(true);
    expect(instances(pages.right.selectedHandActions.right)).toEqual(instances(plan));
    expect(show(pages.right, 'right')).toBe(false);
  });

  test('an answer that was overtaken brings back neither an old hand nor an old record', () => {
    const table = served(1);
    // Fetched before turn 2 is played and delivered after it, as a slow answer would be.
    const late = table.answer('left');
    table.playTurn();
    const { left } = table.pages;
    const hand = left.handState.left;
    followRoom(left, late, 'left');
    // Called directly as well, since the refusal must hold in the function itself and not just on
    // the way through followRoom.
    expect(applyOnlineAuthoritativeResourceState(left, late)).toBe(false);
    // Compares identity: even an equal hand built anew would fail here.
    expect(left.handState.left).toBe(hand);
    expect(publicFacts(left)).toEqual(publicFacts(table.server));
  });

  test('its record betrays neither a hand nor the seed, and no page reports', () => {
    const { pages, answer } = served(2);
    // Searching the whole answer as text finds a secret at whatever depth it sits.
    const seen = JSON.stringify(answer('spectator'));
    for (const secret of [SECRET_SEED, 'discardPile', 'lastRefreshed', 'initiativeTie'])
      expect(seen).not.toContain(secret);
    // Where the server settles, a page has no turn of its own to report.
    expect(takeTurnReport(pages.left, answer('left'))).toBeUndefined();
  });

  test('of a locked card only the instance and the aim are believed', () => {
    const { server, pages } = served(0);
    const [honest] = choosePlan(pages.right, seededRandom(5));
    if (!honest) throw new Error('nothing was picked');
    // The instance stays genuine while cost, action id and damage are false; the picks must show
    // the server's own id and cost for that instance.
    const forged = { ...honest, ceCost: -5, action: { ...honest.action, id: 'another', damage: 99_999 } };
    const picks = pickLockedCards(server, 'right', [forged]);
    expect(picks).toMatchObject({ cards: [{ id: honest.actionId }], plan: [{ ceCost: honest.ceCost }] });
    expect(JSON.stringify(picks)).not.toContain('99999');
    // Both seats play the same fighter, yet a card of the right hand is still refused for the
    // left.
    expect(pickLockedCards(server, 'left', [honest])).toEqual({ refusal: '手札不在当前手牌中' });
    expect(pickLockedCards(server, 'right', [honest, honest])).toEqual({ refusal: '本回合已选择' });
    // Checking a plan leaves no selection behind on the server's battle, whether it was accepted
    // or refused.
    expect(server.selectedHandActions.right).toEqual([]);
  });

  test('a plan is priced under its first tactic, which no refused or later plan changes', () => {
    const { server, pages } = served(0);
    const plan = choosePlan(pages.right, seededRandom(5));
    // Sends the same cards with another tactic stamped on each, so a difference in price can come
    // only from the tactic.
    const under = (tacticId: DuelTacticId, sent = plan) =>
      pickLockedCards(
        server,
        'right',
        sent.map((card) => ({ ...card, tacticId })),
      );
    const priceUnder = (tacticId: DuelTacticId) => {
      const picks = under(tacticId);
      // A refusal has no plan; NaN then makes the comparison of prices fail instead of passing for
      // a price of 0.
      return 'plan' in picks ? sum(picks.plan.map(({ ceCost }) => ceCost)) : Number.NaN;
    };
    const [dear, cheap] = [priceUnder('assault'), priceUnder('balanced')];
    expect(dear).toBeGreaterThan(cheap);

    const { p2 } = server.resourceState;
    // Halfway between the two prices, the energy pays for balanced but not for assault: with
    // prices of 30 and 20 it would be 25.
    p2.ce = (dear + cheap) / 2;
    expect(under('assault')).toEqual({ refusal: '咒力不足' });
    // Balanced was the last tactic accepted, and the refused assault must not replace it.
    expect(server.opponentTactic).toBe('balanced');

    // With a round already played the tactic is settled, so even a pass that asks for assault is
    // planned under balanced.
    server.round = 1;
    expect(under('assault', normalizeActionsOrPass([]))).toMatchObject({ plan: [{ tacticId: 'balanced' }] });
  });

  test('its log calls nobody 你', () => {
    const { server } = served(0);
    const { p1, p2 } = server.resourceState;
    applyDuelActionEffect({ id: 'guard', logTemplate: '你先补足防御。' }, p2, p1, server);
    // The server's log is read from both seats, so the template's 你 has to become a name. The
    // pattern wants some other character right before the rest of the sentence.
    expect(server.resourceLog.map(({ detail }) => detail).join()).toMatch(/[^你]先补足防御/);
  });

  test('its winner ends a battle that is still open here', () => {
    const { room, pages, show } = served(1);
    // Sets the room's verdict by hand while the page's battle is undecided, so the ending can come
    // only from the room.
    room.phase = 'reviewing';
    room.reviewState.winnerSide = 'draw';
    show(pages.left, 'left');
    expect(pages.left).toMatchObject({
      resolved: true,
      winnerSide: 'draw',
      endingRound: 1,
      endReason: 'owner_authoritative_result',
      actionUiMessage: '房主侧已确认胜负，联机对战结束。',
      finalSnapshot: { winner: 'draw' },
    });
    // A comment of 200 characters is cut to 160, and a draw gets the summary of a match without a
    // natural winner.
    const report = buildCompetitionResultReport(pages.left, '好'.repeat(200));
    expect(report.summary).toBe('第 1 回合，比赛结束但未自然分出胜负。');
    expect(report.postBattleComment).toHaveLength(160);
  });

  test('a spectator sees the last turn’s cards until both have locked', () => {
    const { room, pages, answer } = served(1);
    // Asks for a new answer at each call, so it follows the locks set between the calls.
    const shown = () => showSpectatorActions(pages.spectator, answer('spectator')).left?.map(({ id }) => id);
    const played = room.reviewState.lastResolvedTurn?.actions.left.map(({ actionId }) => actionId);
    room.turnState.actions.left = choosePlan(pages.left, seededRandom(7));
    room.players.left.actionLocked = true;
    // With one lock set, showing the new plan would give it away to whoever watches, so the cards
    // of the last turn stay.
    expect(shown()).toEqual(played);
    room.players.right.actionLocked = true;
    expect(shown()).toEqual(room.turnState.actions.left.map(({ actionId }) => actionId));
  });
});

describe('a room without a server', () => {
  test('a turn is played once, in its order, and reported once', () => {
    const { room, pages, start } = local(2);
    const facts = publicFacts(pages.left);
    // A turn that the page has already played counts as applied, but must not be settled a second
    // time.
    expect(applyOnlineResolvedTurnToBattle(pages.left, room, 'left')).toBe(true);
    expect(publicFacts(pages.left)).toEqual(facts);
    // A new page has not played turn 1, so turn 2 cannot be played on it and is turned down.
    expect(applyOnlineResolvedTurnToBattle(start('left'), room, 'left')).toBe(false);
    expect(pages.left.resourceLog.filter(({ title }) => title === '服务器结算摘要 R2')).toHaveLength(1);
    expect(room.battleState?.authoritativeTurn).toBe(2);
    expect(takeTurnReport(pages.left, room, 2)).toBeUndefined();
  });

  test('each page’s log calls its own player 你', () => {
    const { pages } = local(1);
    // The pages settle the same turn, but the entry worded with 你 must belong to the side whose
    // page it is.
    for (const side of DUEL_SIDES)
      expect(pages[side].resourceLog.find(({ title }) => title === '你执行术式手札')?.side).toBe(side);
  });

  test('a page that reloads before the owner has reported takes his last record and plays the rest', () => {
    const { pages, start, show, lockBoth } = local(3);
    // Turn 4 is locked but not yet played by the owner, so the room's record still stands at turn
    // 3. The reloaded page has to take that record and play turn 4 itself, before the left page
    // does.
    lockBoth();
    const reloaded = start('right');
    show(reloaded, 'right');
    show(pages.left, 'left');
    expect(publicFacts(reloaded)).toEqual(publicFacts(pages.left));
    // Equal public facts are not enough to play on: the page must also have cards to choose from.
    expect(listCardsOnOffer(reloaded, 'right').length).toBeGreaterThan(0);
  });

  test('a competition’s result that arrives with its last turn is told after that turn', () => {
    const { room, pages, start, show, lockBoth } = openLocalTable(['morvane_velin', twins()[0] ?? ''], 1);
    const watching = start('spectator');
    const follow = (page: DuelBattle, viewer: DuelSide | 'spectator') =>
      followRoom(page, copyFor(room, viewer), viewer);
    room.competitionRoom = true;
    for (;;) {
      lockBoth();
      follow(pages.left, 'left');
      // Leaves before the other two pages see the deciding turn. The result is written into the
      // room next, so they receive turn and result in one answer.
      if (pages.left.resolved) break;
      follow(pages.right, 'right');
      follow(watching, 'spectator');
    }
    applyCompetitionBattleResult(room, buildCompetitionResultReport(pages.left, ''), OWNER, NOW);
    for (const [viewer, page] of [
      ['right', pages.right],
      ['spectator', watching],
    ] as const) {
      show(page, viewer);
      expect(publicFacts(page)).toEqual(publicFacts(pages.left));
      // The facts show that the last turn was played and not skipped; the reason shows that the
      // room's summary still had the last word.
      expect(page.resolutionReason).toBe(room.reviewState.summary);
    }
  });

  test('a copied card is the same on both pages, though their battle ids differ', () => {
    const { pages } = local(0);
    // Three tokens are tried on each page, always for the left side, so a choice that hung on the
    // battle id would be likely to show.
    const copies = DUEL_SIDES.map((side) =>
      ['a', 'b', 'c'].map((token) => pickCopyableTechniqueCard(pages[side], 'left', token)?.id),
    );
    expect(pages.left.battleId).not.toBe(pages.right.battleId);
    expect(copies[1]).toEqual(copies[0]);
  });
});

describe('the door', () => {
  test('counters of another schema are refused, and the rest is taken', () => {
    const { room, start, pages } = local(1);
    const page = start('right');
    // A real record in which the counters alone are exchanged for a schema the page does not know.
    const record = {
      ...copyFor(room, 'right').battleState?.resourceState,
      counterState: { schema: 'other' },
    };
    // Without one of the fighters the record is refused as a whole, whereas foreign counters cost
    // only the counters and leave a message.
    expect(takeBackResourceState(page, { ...record, p2: null })).toBe(false);
    expect(takeBackResourceState(page, record)).toBe(true);
    expect(page.onlineCounterStateError).toBe('counter snapshot schema mismatch');
    expect(page.resourceState.p1.hp).toBe(pages.left.resourceState.p1.hp);
  });

  test('a technique that a fighter has borrowed comes with him', () => {
    const { pages } = local(0);
    const { p1 } = pages.left.resourceState;
    applySpecialAction(
      { id: 'appeal', specialConstitutionEffect: 'super_vessel_morvane_appeal' },
      p1,
      pages.left,
    );
    // The right page did not see the appeal; it learns of the new profile from the record alone.
    takeBackResourceState(pages.right, snapshotOnlineResourceStateForReport(pages.left));
    expect(pages.right.resourceState.p1.characterCardProfile).toEqual(p1.characterCardProfile);
    // The tag must also reach the battle's left fighter, and not just the profile in the resource
    // state.
    expect(pages.right.left.specialHandTags).toContain('shrine');
  });

  // Turns HUMAN into a player-made character with a domain; a null script gives a domain that has
  // no sub-phase.
  const own = (domainScript: DomainScript | null) => ({
    customDuel: true,
    domainProfile: '领域展开：镜海',
    domainScript,
    flags: [], // HUMAN's say that he has none
  });
  // The last column is the sub-phase expected on the other page, undefined where the domain opens
  // without one.
  test.each([
    ['the judge', JUDGE, {}, 'trial'],
    ['the gambler', GAMBLER, {}, 'jackpot'],
    ['an own character without a script', HUMAN, own(null), undefined],
    ['an own judge', HUMAN, own({ scriptType: 'rule_trial_execution' }), 'trial'],
    ['an own gambler', HUMAN, own({ scriptType: 'jackpot_rule' }), 'jackpot'],
  ])('the domain of %s comes whole', (_who, id, changes, type) => {
    const { pages } = openLocalTable([id, HUMAN], 1);
    // Only the left page gets the changes. The right page still holds the plain HUMAN, so what it
    // knows of the domain must have come with the record.
    Object.assign(pages.left.left, changes);
    openDomain(pages.left);
    const told = snapshotOnlineResourceStateForReport(pages.left);
    takeBackResourceState(pages.right, told);
    expect(pages.right.domainProfileStates.left).toBeDefined();
    expect(pages.right.domainSubPhase?.type).toBe(type);
    const { domainProfileStates, domainSubPhase, domainTrialContext, counterState } = told;
    // Taking a snapshot again on the receiving page shows that nothing of the domain was lost on
    // the way.
    expect(snapshotOnlineResourceStateForReport(pages.right)).toMatchObject({
      domainProfileStates,
      domainSubPhase,
      domainTrialContext,
      counterState,
    });
  });

  test('a battle can be played on after any damaged record', () => {
    const { pages, start } = local(3);
    const whole = JSON.stringify(snapshotOnlineResourceStateForReport(pages.left));
    const random = seededRandom(1);
    // The seeded source makes the 80 damages the same on each run, and the description in how
    // names the one that failed.
    for (let trial = 0; trial < 80; trial += 1) {
      const { json, how } = damageJson(whole, random);
      const page = start('left');
      // Whether the record is taken or refused does not matter here; either way the page must be
      // able to play the next round.
      takeBackResourceState(page, recordOf(JSON.parse(json)));
      // Set by hand after the record, so that each trial plays on from round 3.
      page.round = 3;
      expect(() => runDuelRound(page), how).not.toThrow();
      // The sum is NaN as soon as one side's hp is, so one check covers both fighters.
      expect(page.resourceState.p1.hp + page.resourceState.p2.hp, how).not.toBeNaN();
    }
  });

  test('a room changes the gauges of a shipped character, and nothing else', () => {
    const [characterId = ''] = fighterIds();
    const shipped = findDuelCharacterCard(characterId, []);
    const characterSnapshot = {
      characterId,
      name: '假',
      displayName: '假',
      baseStats: { body: 'EX' },
      hp: 9999,
    };
    // Of the fields sent, hp alone survives; the name, display name and stats come from the
    // shipped card.
    expect(buildOnlineSafeSnapshot({ characterId, characterSnapshot }, [])).toEqual({ ...shipped, hp: 9999 });
  });
});
