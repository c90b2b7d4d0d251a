/*
 * Runs the rules of an online room directly on room objects, with no server or network in between.
 * A test takes a room in the state it needs, lets one caller after another act on it, and reads
 * the same object again. The rules change the room in place and refuse by throwing, so the order
 * of calls in a test is the order of play. Callers are known by their playerId; several tests add
 * a wrong side to show that it does not count. What a viewer may see is checked on copies, so the
 * room itself stays whole for the next call.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { copyJson } from '../../../game/base/json.ts';
import { normalizeActionsOrPass } from '../../../game/online/locked-action.ts';
import { buildCompetitionResultPayload } from '../../../game/online/room/read-battle.ts';
import { getOnlineKarveltHumanPlayerCount, getPlayerSide, seatsOf } from '../../../game/online/room/seats.ts';
import { buildKarveltBotPlayers, fillKarveltBots } from '../../../game/online/rules/bots.ts';
import { lockCharacter, selectCharacter } from '../../../game/online/rules/choosing.ts';
import { reportCompetitionResult, startCompetition } from '../../../game/online/rules/competition.ts';
import {
  joinRoom,
  kickPlayer,
  leaveRoom,
  rematch,
  resetToPreparing,
  watchRoom,
} from '../../../game/online/rules/entering.ts';
import { reportTurnState } from '../../../game/online/rules/reports.ts';
import { leaveTurnToPages, lockPlan } from '../../../game/online/rules/turns.ts';
import { hideFromViewer } from '../../../game/online/rules/viewer.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { loadShippedDuel } from '../duel/shipped.ts';
import { character, entrant, fullRoom, GUEST, lockedRoom, NOW, newRoom, OWNER } from './rooms.ts';

// This runs before the first test but after the tables of test.each are built, since those are
// evaluated while the tests are being collected. Making, filling and locking the rooms in them
// must therefore work without it.
beforeAll(loadShippedDuel);

const BOSS = { mode: 'karvelt' };
/**
 * Without a competitionType the owner only watches, and p_2 and p_3 take the two seats.
 */
const FORMAL = { mode: 'competition' };
/**
 * Here the owner plays on the left himself, and a result reported by a page is refused.
 */
const POINTS = { mode: 'competition', competitionType: 'points' };
const plan = (id: string) => normalizeActionsOrPass([{ id }]);
const lastLog = (room: OnlineRoom) => room.logs.at(-1);

/**
 * The identifiers are read from the room at the moment of the call, so a report fits only the turn
 * in which it was built; one kept beyond that turn is stale. Fields in more are spread last and
 * replace the defaults, resourceState included.
 */
function report(room: OnlineRoom, more: object = {}) {
  const { round, battleState, turnState } = room;
  const expected = {
    expectedBattleId: battleState?.battleId,
    expectedTurnId: turnState.turnId,
    expectedRound: round,
  };
  return { turn: round, ...expected, resourceState: { round }, ...more };
}

// A row holds a part of the expected message, a room of its own and the attempt that must fail.
// toThrow with a string looks for it anywhere in the message, so a fragment is enough.
test.each<[string, OnlineRoom, (room: OnlineRoom) => unknown]>([
  ['room full', fullRoom(), (room) => joinRoom(room, entrant('p_9'), NOW)],
  ['卡维特大陆房间已满。', fullRoom(BOSS), (room) => joinRoom(room, entrant('p_9'), NOW)],
  ['必须选择不同角色', newRoom(BOSS), (room) => joinRoom(room, entrant('p_9', 'of_p_x'), NOW)],
  ['必须选择不同角色', fullRoom(BOSS), (room) => selectCharacter(room, GUEST, character('of_p_x'), NOW)],
  [
    '必须选择不同角色',
    fullRoom(BOSS),
    (room) => lockCharacter(room, GUEST, { character: character('of_p_x') }, NOW),
  ],
  ['当前身份已经是选手', newRoom(), (room) => watchRoom(room, OWNER, NOW)],
  ['观战者不能执行对战操作。', fullRoom(FORMAL), (room) => rematch(room, { ...OWNER, side: 'left' }, NOW)],
  ['当前玩家不在房间内。', fullRoom(), (room) => rematch(room, { playerId: 'p_9', side: 'left' }, NOW)],
  ['当前玩家不在房间内。', newRoom(), (room) => rematch(room, { playerId: '' }, NOW)],
  [
    '当前玩家不在卡维特房间内。',
    lockedRoom(BOSS),
    (room) => reportTurnState(room, { playerId: 'p_9', side: 'karvelt1' }, report(room), NOW),
  ],
  [
    '只有房主可以重回准备阶段。',
    fullRoom(),
    (room) => resetToPreparing(room, { ...GUEST, side: 'left' }, NOW),
  ],
  ['只有房主可以踢出玩家。', fullRoom(), (room) => kickPlayer(room, GUEST, 'left', NOW)],
  ['只有准备阶段或复盘阶段', lockedRoom(), (room) => kickPlayer(room, OWNER, 'right', NOW)],
  ['不能踢出房主。', fullRoom(), (room) => kickPlayer(room, OWNER, 'anything', NOW)],
  ['没有可踢出的玩家', fullRoom(BOSS), (room) => kickPlayer(room, OWNER, 'left', NOW)],
  ['只有准备阶段可以更换角色。', lockedRoom(), (room) => selectCharacter(room, OWNER, character('a'), NOW)],
  [
    '角色不存在。',
    newRoom(),
    (room) => selectCharacter(room, OWNER, { characterId: 'a', characterSnapshot: null }, NOW),
  ],
  [
    '先选择队友角色',
    newRoom({ mode: '2v2' }),
    (room) => lockCharacter(room, OWNER, { ally: { characterId: 'a', characterSnapshot: null } }, NOW),
  ],
  ['当前不能锁定行动。', fullRoom(), (room) => lockPlan(room, OWNER, plan('a'), NOW)],
  ['双方尚未都锁定行动。', lockedRoom(), (room) => leaveTurnToPages(room, NOW)],
  ['只有房主可以填入', fullRoom(BOSS), (room) => fillKarveltBots(room, GUEST, [], NOW)],
  ['不是卡维特大陆模式', newRoom(), (room) => fillKarveltBots(room, OWNER, [], NOW)],
  ['只有房主可以点击开赛。', lockedRoom(FORMAL), (room) => startCompetition(room, GUEST, NOW)],
  ['双方选手尚未锁定。', fullRoom(FORMAL), (room) => startCompetition(room, OWNER, NOW)],
  [
    '只能由服务器权威结算',
    lockedRoom(POINTS),
    (room) => reportCompetitionResult(room, OWNER, buildCompetitionResultPayload({}), NOW),
  ],
  ['缺少战斗与回合标识', lockedRoom(BOSS), (room) => reportTurnState(room, OWNER, { turn: 1 }, NOW)],
])('refused, and nothing is changed: %s', (message, room, attempt) => {
  // The rules write into the room they get, so the state before has to be copied. A rule that
  // changed something before its last check failed would show up as a difference here.
  const before = copyJson(room);
  expect(() => attempt(room)).toThrow(message);
  expect(room).toEqual(before);
});

describe('coming and going', () => {
  test('a seated id gets its seat back, lock and all', () => {
    const room = lockedRoom();
    // The returning player brings the character "other", but his seat keeps of_p_2 and its lock:
    // joining again does not choose again.
    expect(joinRoom(room, entrant('p_2', 'other'), NOW).side).toBe('right');
    expect(room.players.right).toMatchObject({ characterId: 'of_p_2', characterLocked: true });
  });

  test('a spectator who joins leaves the spectators; the thirteenth pushes out the oldest', () => {
    const room = newRoom();
    // The list holds twelve. When s13 comes, s1 drops out; when s13 then takes a seat, s2 to s12
    // remain, eleven in all.
    for (let number = 1; number <= 13; number += 1) watchRoom(room, { playerId: `s${number}` }, NOW);
    joinRoom(room, entrant('s13'), NOW);
    expect(room.spectators.map(({ playerId }) => playerId).join()).toBe(
      's2,s3,s4,s5,s6,s7,s8,s9,s10,s11,s12',
    );
  });

  test('each of two players who are kicked from one seat finds himself in the log', () => {
    // Under this id the owner sits on the right, so the left seat is the guest's and can be
    // emptied twice.
    const room = fullRoom({}, { playerId: 'p_y' });
    kickPlayer(room, { playerId: 'p_y' }, 'left', NOW);
    joinRoom(room, entrant('p_3'), NOW);
    kickPlayer(room, { playerId: 'p_y' }, 'left', NOW);
    // Log entries without a target give an empty array, which flatMap drops, so just the kicked
    // ids are left, in order.
    expect(room.logs.flatMap(({ targetPlayerId }) => targetPlayerId ?? [])).toEqual(['p_2', 'p_3']);
    expect(lastLog(room)?.message).toBe('左方玩家已被房主移出房间。');
  });

  // The first four leavers hold a seat, and the room ends without them, even a boss room where
  // four others remain. In the last row p_9 claims the right seat without being in the room, so
  // neither the phase nor the last log entry changes.
  test.each([
    [{}, OWNER, 'ended', '房主离开，房间结束。'],
    [{}, GUEST, 'ended', '加入者离开，房间结束。'],
    [BOSS, OWNER, 'ended', '卡维特房主 离开，房间结束。'],
    [BOSS, GUEST, 'ended', '卡维特挑战者 2 离开，房间结束。'],
    [{}, { playerId: 'p_9', side: 'right' as const }, 'turn_selecting', '双方角色已锁定，进入对战阶段。'],
  ])('leaving %j as %j', (wishes, leaver, phase, message) => {
    const room = lockedRoom(wishes);
    leaveRoom(room, leaver, NOW);
    expect([room.phase, lastLog(room)?.message]).toEqual([phase, message]);
  });

  test.each([
    [OWNER, GUEST, 'right'],
    [GUEST, OWNER, 'left'],
  ])('who leaves a points battle loses; the winner then goes in peace', (loser, winner, winnerSide) => {
    const room = lockedRoom(POINTS);
    // Leaving a running points battle counts as a forfeit: the room goes to reviewing instead of
    // ended, and the side that stayed is entered as the winner.
    leaveRoom(room, loser, NOW);
    const { logs } = room;
    // The result is already set, so this second departure must neither end the room nor hand the
    // win to the one who left first.
    leaveRoom(room, winner, NOW);
    expect(room).toMatchObject({ phase: 'reviewing', logs });
    expect(room.reviewState.competitionResult).toMatchObject({
      winnerSide,
      matchId: 'season:ABC234:forfeit',
    });
  });
});

test('two seats play a turn, keep their plans to themselves until then, and begin again', () => {
  const room = lockedRoom();
  lockPlan(room, OWNER, plan('first'), NOW);
  // A locked plan is final for the turn. The second call does not throw but reports no change, and
  // "first" is what gets resolved below.
  expect(lockPlan(room, OWNER, plan('second'), NOW).changed).toBe(false);
  // Counts the left seat's actions as one viewer gets them. Each call works on a new copy, so
  // hiding for one viewer cannot affect the next.
  const seenBy = (side: 'left' | 'right' | 'spectator') =>
    hideFromViewer(copyJson(room), side).turnState.actions.left.length;
  expect([seenBy('left'), seenBy('right'), seenBy('spectator')]).toEqual([1, 0, 0]);

  // The guest claims the left seat but sits on the right, and his plan lands on the right. His
  // empty list is turned into the single action online_pass_turn, so passing is also a lock.
  lockPlan(room, { ...GUEST, side: 'left' }, normalizeActionsOrPass([]), NOW);
  // With both plans locked there is nothing left to keep secret, so the right side now sees the
  // left one's action.
  expect([room.phase, seenBy('right')]).toEqual(['turn_resolving', 1]);
  // Opens the next turn with free locks and moves the plans of the finished one into
  // lastResolvedTurn, where the pages can still find them.
  leaveTurnToPages(room, NOW);
  expect(room).toMatchObject({
    phase: 'turn_selecting',
    round: 2,
    turnState: { turnId: 'turn_2', locks: { left: false, right: false } },
  });
  expect(room.reviewState.lastResolvedTurn).toMatchObject({
    turn: 1,
    actions: { left: [{ actionId: 'first' }], right: [{ actionId: 'online_pass_turn' }] },
  });

  // The room is already in round 2 when the figures for turn 1 arrive. The guest's report for the
  // same turn does not replace the owner's.
  reportTurnState(room, OWNER, { turn: 1, resourceState: { by: 'owner' } }, NOW);
  reportTurnState(room, { ...GUEST, side: 'left' }, { turn: 1, resourceState: { by: 'guest' } }, NOW);
  expect(room.battleState).toMatchObject({ authoritativeTurn: 1, resourceState: { by: 'owner' } });

  rematch(room, GUEST, NOW);
  // The rematch has removed the battle, so this report has nowhere to go. It is dropped without an
  // error and must not bring a battle state back.
  reportTurnState(room, OWNER, { turn: 1, resourceState: { late: true } }, NOW);
  expect(room).toMatchObject({
    phase: 'preparing',
    round: 1,
    battleState: null,
    readyState: { leftCharacterLocked: false },
  });
});

test('a formal room waits for its watching owner, and keeps its first result', () => {
  const room = lockedRoom(FORMAL);
  // Both seats are taken by p_2 and p_3. Whoever joins now becomes a spectator, where an ordinary
  // room would refuse him as full.
  for (let number = 1; number <= 12; number += 1)
    expect(joinRoom(room, entrant(`s${number}`), NOW).side).toBe('spectator');
  // Twelve newcomers fill the list of spectators, and the owner must still count as one of them,
  // since he alone can start the battle.
  expect(getPlayerSide(room, OWNER.playerId)).toBe('spectator');
  // Both players are locked, yet there is no battle state until the owner starts it.
  expect([room.phase, room.battleState]).toEqual(['battle_starting', null]);
  startCompetition(room, OWNER, NOW);
  // The seed is made of the room code and the starting time in base 36, so the fixed clock gives a
  // fixed seed.
  expect(room.battleState?.battleSeed).toBe(`online-ABC234-${NOW.toString(36)}`);

  const tell = (playerId: string, result: object) =>
    reportCompetitionResult(room, { playerId }, buildCompetitionResultPayload(result), NOW);
  // The right player's word moves the room to reviewing but leaves the result open. The left
  // player's report after it settles the winner.
  tell('p_3', { winnerSide: 'right' });
  expect([room.phase, room.reviewState.competitionResult]).toEqual(['reviewing', null]);
  tell('p_2', { winnerSide: 'left' });
  // This contradicts the settled result, so the winner stays left, while the comment sent along is
  // still stored under the right side.
  tell('p_3', { winnerSide: 'right', postBattleComment: '不服' });
  // Starting again from the review does not throw and does nothing: the phase stays, and no log
  // entry follows the two checked below.
  startCompetition(room, OWNER, NOW);
  expect(room.phase).toBe('reviewing');
  expect(room.reviewState).toMatchObject({
    winnerSide: 'left',
    postBattleComments: { right: { text: '不服' } },
  });
  // Both entries come from the last report, the ignored conflict first and then the comment.
  expect(room.logs.slice(-2).map(({ type }) => type)).toEqual([
    'competition_result_conflict_ignored',
    'competition_post_comment',
  ]);
});

describe('the boss room', () => {
  // The first two ids must not go to a bot here: of_p_x is the owner's own character, and
  // morvane_full is passed over as well.
  const pool = ['morvane_full', 'of_p_x', 'a', 'b', 'c', 'd'].flatMap(
    (id) => character(id).characterSnapshot ?? [],
  );

  test('bots fill what is still free, start the battle, and make room again at a rematch', () => {
    const room = newRoom(BOSS);
    // The bots are built while four seats are free, so a to d are meant for seats 2 to 5. Then p_2
    // takes seat 2, and a is dropped while b, c and d keep seats 3 to 5.
    const bots = buildKarveltBotPlayers(room, pool, NOW);
    joinRoom(room, entrant('p_2'), NOW);
    // Only the two humans lock. Filling the remaining seats with bots completes the room, and the
    // battle starts without a further call.
    for (const caller of [OWNER, GUEST]) lockCharacter(room, caller, {}, NOW);
    fillKarveltBots(room, OWNER, bots, NOW);
    expect(room.battleState?.karveltRoster?.map(({ characterId }) => characterId)).toEqual([
      'of_p_x',
      'of_p_2',
      'b',
      'c',
      'd',
    ]);
    // The array counts from 0 and the seat names from 1, so index 3 is karvelt4.
    expect(room.karveltPlayers[3]).toMatchObject({
      playerId: 'bot_ABC234_karvelt4',
      displayName: '人机挑战者 4',
    });
    expect(getOnlineKarveltHumanPlayerCount(room)).toBe(2);
    rematch(room, OWNER, NOW);
    // The rematch empties the bots' seats and keeps both humans in theirs.
    expect(seatsOf(room).map(({ playerId }) => playerId)).toEqual(['p_x', 'p_2', '', '', '']);
  });

  test("only the owner's report ends a turn, under whichever seat, and only once", () => {
    const room = lockedRoom(BOSS);
    // A guest can report only the plan of his own seat. The one for karvelt3 is left out, his
    // resource state is not stored, and the round stays at 1.
    reportTurnState(
      room,
      GUEST,
      report(room, { karveltActions: { karvelt2: plan('own'), karvelt3: plan('forged') } }),
      NOW,
    );
    expect([room.round, room.battleState?.resourceState, Object.keys(room.turnState.karveltActions)]).toEqual(
      [1, undefined, ['karvelt2']],
    );

    // Built while turn 1 is open and sent twice: the first time it ends the turn, the second time
    // its identifiers are out of date.
    const first = report(room, {
      resourceState: { karveltPrivateRuntimeState: {} },
      bossActions: plan('cleave'),
    });
    // The owner is recognised by his id although he names another seat, so the turn ends and the
    // boss's actions are carried into turn 2.
    reportTurnState(room, { ...OWNER, side: 'karvelt3' }, first, NOW);
    expect(room).toMatchObject({
      round: 2,
      turnState: { turnId: 'turn_2', bossActions: [{ actionId: 'cleave' }] },
    });
    expect(() => reportTurnState(room, OWNER, first, NOW)).toThrow('卡维特联机资源上报已过期：turn_1/R1。');
    // The private runtime state reaches the owner's seat karvelt1 only; karvelt2 gets the resource
    // state without that key.
    expect(hideFromViewer(copyJson(room), 'karvelt2').battleState?.resourceState).toEqual({});
    expect(hideFromViewer(copyJson(room), 'karvelt1').battleState?.resourceState).toEqual({
      karveltPrivateRuntimeState: {},
    });

    // A new report is built here because it must name turn 2. With resolved set it ends the battle
    // instead of opening a third round.
    reportTurnState(room, OWNER, report(room, { resolved: true, winnerSide: 'right', summary: '全灭' }), NOW);
    expect(room).toMatchObject({ phase: 'reviewing', reviewState: { winnerSide: 'right', summary: '全灭' } });
  });

  test('a late report does not open a room that has ended', () => {
    const room = lockedRoom(BOSS);
    leaveRoom(room, GUEST, NOW);
    // The report takes its identifiers from the ended room itself and is refused all the same.
    // Otherwise resolved would move the room on to reviewing.
    expect(() => reportTurnState(room, OWNER, report(room, { resolved: true }), NOW)).toThrow('已过期');
  });
});
