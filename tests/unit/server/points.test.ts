/*
 * Takes login cards through ranked matchmaking, from joining the queue to the booked points,
 * against a server started anew for each test. A queued player polls until a match is offered,
 * accepts it, and then plays or leaves through the room endpoint under the same player id. The
 * points are read back from the leaderboard. Waiting times, deadlines and days are reached by
 * moving a faked date forward, so no test really waits.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecord } from '../../../game/base/json.ts';
import { publicIdOf, readPointsLeaderboard } from '../../../game/online/points/board.ts';
import { QUALIFIER_STRATEGY, readMatchmakingReply } from '../../../game/online/points/match.ts';
import { makeAccount } from './accounts-fixture.ts';
import { OFFICIAL_IDS, playerAt, UNEVEN_IDS } from './rooms-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;

/**
 * Vitest moves the mock below above the imports, so the switch it reads has to be hoisted as well.
 */
const heap = vi.hoisted(() => ({ isFull: false }));
vi.mock(import('node:v8'), async (original) => {
  const v8 = await original();
  const getHeapStatistics = () => {
    const heapNow = v8.getHeapStatistics();
    // Reporting the whole limit as used makes the server believe that its memory has run out. The
    // other figures stay real.
    return heap.isFull ? { ...heapNow, used_heap_size: heapNow.heap_size_limit } : heapNow;
  };
  return { ...v8, getHeapStatistics };
});

beforeEach(async () => {
  // Only Date is faked; timers and network calls go on in real time. The start is 10:00 in the
  // UTC+8 time that the daily lists go by, 14 hours before their next day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-10-31T02:00:00Z') });
  server = await startServer();
});
afterEach(async () => {
  await server.stop();
  vi.useRealTimers();
});

const letPass = (seconds: number): void => void vi.setSystemTime(Date.now() + seconds * 1000);
const readBoard = async (query = '') =>
  readPointsLeaderboard((await server.ask(`/api/points-leaderboard${query}`)).body);

/**
 * Makes a card, joins the queue with it and returns what that player can do next. The join has
 * been answered before this returns, so players queued one after another have a fixed order of
 * arrival.
 */
async function queued(nickname: string, application: JsonRecord = {}, card: { cardId?: string } = {}) {
  const { cardId, token, headers } = await makeAccount(server, { nickname, ...card });
  const playerId = `player_of_${nickname}`;
  // The requests read this variable, so they use the newest ticket after another join. The
  // ticketId in the returned object is a copy and stays the first ticket.
  let ticketId = '';
  async function ask(action: string, fields: JsonRecord = {}, sentToken = token) {
    const { status, body } = await server.ask(
      `/api/ranked-matchmaking/${action}`,
      { ticketId, playerId, ...fields },
      { headers: { 'X-VESK-Login-Card-Token': sentToken } },
    );
    return { ...readMatchmakingReply(body), http: status, wire: JSON.stringify(body) };
  }
  async function join(fields = application, sentToken = token) {
    const reply = await ask(
      'join',
      { identity: { cardId }, player: { characterId: OFFICIAL_IDS[0] }, ...fields },
      sentToken,
    );
    // A refused join brings no ticket, and the player then goes on with the one already held.
    ticketId = reply.ticket?.ticketId || ticketId;
    return reply;
  }
  await join();
  return {
    cardId,
    playerId,
    ticketId,
    ask,
    join,
    register: (group: string) =>
      server.ask('/api/competition-cards/register', { cardId, nickname, group }, { headers }),
    poll: () => ask('poll'),
    accept: () => ask('accept', { decision: 'accept' }),
    inRoom: (roomId = '') => playerAt(server, playerId, headers, roomId),
  };
}

test('two cards are paired, the first to leave loses, and the points outlast a restart', async () => {
  const [one, other] = [await queued('甲'), await queued('乙')];
  await one.register('奎德斯比');
  // The poll makes the match. It still needs both acceptances, and the room is opened by the
  // second one.
  expect(await one.poll()).toMatchObject({ status: 'requires_acceptance', match: { opponentType: 'human' } });
  expect((await one.accept()).match).toMatchObject({
    roomId: '',
    acceptance: { [one.ticketId]: 'accepted' },
  });
  const { status, match, wire } = await other.accept();
  expect(status).toBe('matched');
  for (const secret of [one.cardId, one.playerId, one.ticketId]) expect(wire).not.toContain(secret);
  expect((await one.accept()).match?.roomId).toBe(match?.roomId);
  expect((await other.inRoom(match?.roomId).ask('getRoom')).side).toBe(match?.seats[other.playerId]);

  // The order decides the result: the first player leaves first and loses. The other's 42 points
  // with a daily gain of 12 show a start of 30, from which the loser drops by 6 to 24.
  for (const player of [one, other]) await player.inRoom(match?.roomId).ask('leaveRoom');
  server = await server.restart();
  expect(await readBoard('?group=奎德斯比')).toMatchObject({
    season: { state: 'permanent' },
    totalEntries: [
      { cardId: publicIdOf(other.cardId), nickname: '乙', score: 42, winCount: 1, battleCount: 1 },
      { nickname: '甲', score: 24, winCount: 0, battleCount: 1 },
    ],
    groupEntries: [{ nickname: '甲' }],
    dailyGainEntries: [{ nickname: '乙', dailyGain: 12, dateEast8: '2026-10-31' }],
  });
  expect((await readBoard('?limit=1')).totalEntries).toHaveLength(1);
  // From 10:00, 14 hours lead exactly to midnight in UTC+8, so the gain belongs to yesterday and
  // leaves the daily list.
  letPass(14 * 3600);
  expect((await readBoard()).dailyGainEntries).toEqual([]);
});

test('a win that the disk refused is booked after a restart, and the next over the same card counts half', async () => {
  // An old card brings its id along, and may be called anything.
  const [winner, friend] = [await queued('甲'), await queued('乙', {}, { cardId: 'constructor' })];
  const winOnce = async () => {
    await winner.poll();
    await winner.accept();
    const { match } = await friend.accept();
    await friend.inRoom(match?.roomId).ask('leaveRoom');
  };
  const scores = async () => (await readBoard()).totalEntries.map(({ score }) => score);
  const folder = join(server.dataFolder, 'competition-cards');
  const said = vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  expect(await scores()).toEqual([]);
  // A file where the table's folder should be makes writes to that table fail. This works because
  // the folder does not exist yet at this point.
  writeFileSync(folder, 'no folder');
  await winOnce();
  expect(await scores()).toEqual([]);
  expect(said).toHaveBeenCalledTimes(2);
  rmSync(folder);
  server = await server.restart();
  expect(await scores()).toEqual([42, 24]);

  for (const player of [winner, friend]) await player.join();
  await winOnce();
  // The second win adds 6 instead of 12, from 42 to 48, while the loss is not halved: the friend
  // drops by 6 again, from 24 to 18.
  expect(await scores()).toEqual([48, 18]);
});

test('the CPU comes after half a minute, never for a qualifier, and counts less each time of a day', async () => {
  const qualifier = await queued('甲', { strategy: QUALIFIER_STRATEGY });
  letPass(31);
  expect((await qualifier.poll()).status).toBe('waiting');
  await qualifier.ask('cancel');

  const player = await queued('乙');
  letPass(12);
  expect(await player.poll()).toMatchObject({ status: 'waiting', cpuFallbackInMs: 18_000 });
  // From 30 points the CPU takes 2.1, then 1.0 for the second loss of the day, and 2.1 again once
  // 86,400 seconds have passed.
  for (const [seconds, score] of [
    [0, 27.9],
    [0, 26.9],
    [86_400, 24.8],
  ] as const) {
    letPass(seconds);
    await player.join();
    letPass(30);
    expect((await player.poll()).match?.opponentType).toBe('cpu');
    await player.inRoom((await player.accept()).match?.roomId).ask('leaveRoom');
    const { totalEntries } = await readBoard();
    expect(totalEntries).toMatchObject([{ nickname: '乙', score }]);
  }
});

test.each([
  { humanWait: '30000', choosyFor: 10 },
  { humanWait: '4000', choosyFor: 4 },
])(
  'who has just come meets nobody far stronger or weaker for $choosyFor s',
  async ({ humanWait, choosyFor }) => {
    await server.stop();
    server = await startServer({ RANKED_HUMAN_WAIT_MS: humanWait });
    const [strong, weak] = UNEVEN_IDS.map((characterId) => ({ player: { characterId } }));
    const [one, other] = [await queued('甲', strong), await queued('乙', weak)];
    // One second before the choosy time ends the uneven pair must still wait. A newcomer of equal
    // strength is matched at once; its cancelling sets 乙 free again, so the last second can bring
    // the uneven pair together.
    letPass(choosyFor - 1);
    for (const { poll } of [one, other]) expect((await poll()).status).toBe('waiting');
    const equal = await queued('丙', weak);
    expect((await equal.poll()).wire).toContain('"乙"');
    await equal.ask('cancel');
    letPass(1);
    expect((await one.poll()).wire).toContain('"乙"');
  },
);

test('who has waited long still meets somebody of similar power rather than whoever came first', async () => {
  const [strong, weak] = UNEVEN_IDS.map((characterId) => ({ player: { characterId } }));
  const one = await queued('甲', weak);
  // Twelve seconds are past the ten in which strength limits the choice, so the stronger 乙 would
  // be allowed too, and came earlier than 丙.
  letPass(12);
  await queued('乙', strong);
  await queued('丙', weak);
  expect((await one.poll()).wire).toContain('"丙"');
});

test.each(['rejects', 'cancels', 'lets the time pass'])('when one %s, the other waits again', async (how) => {
  const [one, other] = [await queued('甲'), await queued('乙')];
  await one.poll();
  await one.accept();
  if (how === 'rejects') expect((await other.ask('accept', { decision: 'reject' })).status).toBe('rejected');
  else if (how === 'cancels') await other.ask('cancel');
  else letPass(21);
  // The player who had accepted keeps the place in the queue. The one who let the match go holds a
  // dead ticket, whichever of the three ways it was.
  expect(await one.poll()).toMatchObject({ http: 200, status: 'waiting', match: undefined });
  expect((await other.accept()).http).toBe(410);
});

test('who waits while the server has no memory for a battle is still there for the next', async () => {
  const [one, other] = [await queued('甲'), await queued('乙')];
  heap.isFull = true;
  // After 35 seconds even the CPU would be due, so the 503 comes from the full memory alone. The
  // second player's poll also keeps that player present for the pairing below.
  letPass(35);
  for (const { poll } of [one, other]) expect((await poll()).http).toBe(503);
  heap.isFull = false;
  expect((await one.poll()).match?.opponentType).toBe('human');
});

test('nobody is paired with the absent or with himself, and a ticket is its holder’s alone', async () => {
  await queued('甲');
  // Sixteen seconds without a poll make 甲 count as absent. The second join of 乙 then checks that
  // the player is not paired with the own earlier ticket, which is answered with 410.
  letPass(16);
  const player = await queued('乙');
  await player.join();
  expect((await player.poll()).status).toBe('waiting');
  expect((await player.ask('poll', { ticketId: player.ticketId })).http).toBe(410);

  expect((await player.ask('poll', {}, 'forged')).http).toBe(410);
  // The cancel is answered with 200 but has no effect, as the last poll shows: the ticket is still
  // good after all these requests.
  expect((await player.ask('cancel', {}, 'forged')).http).toBe(200);
  expect((await player.join({}, 'forged')).http).toBe(401);
  expect((await player.join({ playerId: 'bot_1' })).http).toBe(400);
  expect((await player.join({ player: { characterId: 'not-stored' } })).http).toBe(422);
  expect((await player.poll()).http).toBe(200);
});

test('the season counts the cards that were taken for it', async () => {
  // Two cards are created and one of them is for the season, so the count of entrants must be 1.
  for (const competitionId of ['frostrend-season-2', 'points-permanent'])
    await server.ask('/api/competition-cards/create', { competitionId, group: '德拉文' });
  expect((await server.ask('/api/frostrend-season-2/state')).body).toEqual({
    ok: true,
    phase: 'registration_qualifier',
    stats: { entrants: 1, completedBuilds: 0, completedMatches: 0 },
  });
});
