/*
 * Sends finished runs to the score route of a real server and checks what the leaderboard makes of
 * them. Each test starts its own server, sends its runs through `post` and reads the board back
 * over HTTP. The variable `server` is shared, so a test that restarts must store the new one
 * there, both for `post` and for the stop at the end. The tests cover repeated and unsound runs,
 * ranking, ownership, and a server that remembers fewer runs than it is sent.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { recordsOf } from '../../../game/base/json.ts';
import { submission } from '../expedition/scores/submission-fixture.ts';
import { makeAccount } from './accounts-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;
beforeEach(async () => {
  server = await startServer();
});
afterEach(() => server.stop());

const post = (body: unknown, headers: Record<string, string> = {}) =>
  server.ask('/api/velin-score', body, { headers });

it('counts a run once, also over a restart, and refuses another result under its id', async () => {
  const receipt = await post(submission());
  expect(receipt.body).toMatchObject({
    ok: true,
    run: { runId: 'velin-run-1', submittedAt: expect.any(String) },
  });
  server = await server.restart();
  // The nickname is not part of the result, so the same id brings back the first receipt whole,
  // with its time. Another score under that id is a conflict.
  expect(await post(submission({ nickname: '改了名' }))).toEqual(receipt);
  expect((await post(submission({ score: 5 }))).status).toBe(409);
  expect((await server.ask('/api/velin-leaderboard')).body).toMatchObject({
    runCount: 1,
    highest: [{ bestScore: 1000 }],
  });
});

it.each([
  submission({ cardKey: '' }),
  submission({ runId: '' }),
  submission({ ledger: [] }),
  { ...submission(), score: 1001 },
  { ...submission(), ledger: [null] },
  submission({ score: -5 }),
  submission({ score: 1e300 }),
])('refuses the unsound run %#', async (body) => {
  expect((await post(body)).status).toBe(400);
});

it('ranks cards by their best night and by all of them, and tells a card its own', async () => {
  await post(submission({ runId: 'a', score: 600 }));
  // Read between two runs, so that a board worked out once and not renewed would be caught below.
  await server.ask('/api/velin-leaderboard');
  await post(submission({ runId: 'b', score: 700, outcome: 'clear' }));
  await post(submission({ cardKey: 'login:乙', score: 900 }));
  const { body } = await server.ask('/api/velin-leaderboard?cardKey=login:甲');
  // 甲 has 600 + 700 = 1300 and leads the sum, while 乙 leads the best night with 900 against 700.
  // Each list must have exactly these two entries, one per card.
  expect(body).toMatchObject({
    highest: [{ cardKey: 'login:乙' }, { bestScore: 700 }],
    cumulative: [{ cumulativeScore: 1300 }, { cardKey: 'login:乙' }],
    player: { completedRuns: 1, failedRuns: 1 },
  });
  expect(body.recentRuns).toHaveLength(2);
  expect(JSON.stringify(body)).not.toContain('ledger');
});

it('takes the run of a known account only from that account', async () => {
  const [owner, other] = [await makeAccount(server), await makeAccount(server)];
  const run = submission({ cardKey: `login:${owner.cardId}` });
  const statuses = [];
  // The owner comes last, so that the two refusals meet a run that is not yet stored.
  for (const headers of [{}, other.headers, owner.headers]) statuses.push((await post(run, headers)).status);
  expect(statuses).toEqual([403, 403, 200]);
});

it('lets nobody lose a point when there are more nights than it remembers', async () => {
  // The server from `beforeEach` has no such limit set, so it is stopped and replaced by one that
  // has.
  await server.stop();
  server = await startServer({ MOST_RUNS: '3' });
  const standings = async () => {
    const { runCount, cumulative } = (await server.ask('/api/velin-leaderboard')).body;
    return { runCount, scores: recordsOf(cumulative).map(({ cumulativeScore }) => cumulativeScore) };
  };
  // The nights score 50 to 55 in order: 甲 gets 50 + 52 + 53 = 155, 乙 51 + 54 = 105, 丙 55. All six
  // count, though only three are remembered.
  for (const [night, cardKey] of ['甲', '乙', '甲', '甲', '乙', '丙'].entries())
    expect((await post(submission({ cardKey, runId: `night ${night}`, score: 50 + night }))).status).toBe(
      200,
    );
  const all = { runCount: 6, scores: [155, 105, 55] };
  expect(await standings()).toEqual(all);
  server = await server.restart();
  expect(await standings()).toEqual(all);

  // The page keeps what is refused so, and sends it again later.
  expect((await post(submission({ cardKey: '丁', score: 900 }))).status).toBe(507);
  // A card that is already on the board is still taken when a new one is not: 55 + 900 = 955. The
  // refused 丁 does not appear.
  expect((await post(submission({ cardKey: '丙', score: 900 }))).status).toBe(200);
  expect((await standings()).scores).toEqual([955, 155, 105]);
});
