/*
 * Posts finished runs to a started server and checks the scores, ranks and lists that come back.
 * Each test makes its own server and login cards, sends runs under the cards' headers and reads
 * the board by category. Both restart the server before their last reads, so what is checked there
 * has outlasted the restart.
 */
import { expect, it, onTestFinished } from 'vitest';
import { makeAccount } from './accounts-fixture.ts';
import { startServer } from './server-fixture.ts';

const PATH = '/api/karvelt-leaderboard';
const WIN = {
  battleId: 'a',
  nickname: '冒名',
  totalCombatPower: 5000,
  totalDamageTaken: 500,
  totalRounds: 20,
  deaths: 1,
};

it('scores a win, names it after its card, counts a run once and keeps all over a restart', async () => {
  let server = await startServer();
  // The callback reads the variable when the test ends, so it stops the restarted server and not
  // the first one.
  onTestFinished(() => server.stop());
  const { headers, cardId } = await makeAccount(server, { nickname: '末班车' });
  const send = async (run: object, sender = headers) =>
    (await server.ask(PATH, { ...WIN, ...run }, { headers: sender })).body;
  const board = async (query: string) => (await server.ask(`${PATH}?${query}`)).body.entries;

  const first = await send({});
  expect(first).toMatchObject({
    category: 'score_custom',
    rank: 1,
    entry: { nickname: '末班车', score: 48_000 },
  });
  expect(JSON.stringify(first)).not.toContain(cardId);
  expect(await send({ totalCombatPower: 1 })).toEqual(first);
  // Header names ignore case but object keys do not, so both spellings are overwritten and no
  // valid token stays beside the wrong one.
  const forged = { ...headers, 'X-VESK-Login-Card-Token': 'wrong', 'x-vesk-login-card-token': 'wrong' };
  expect(await send({ totalCombatPower: 9000 }, forged)).toMatchObject({
    rank: 2,
    entry: { nickname: '未命名登录卡' },
  });
  const rosterIds = Array(5).fill('ketrow_ambrel_corlandis');
  expect(await send({ battleId: 'b', rosterIds })).toMatchObject({
    category: 'score_preset',
    entry: { score: 29_538 },
  });

  // It is cut behind a space.
  const message = `${'长'.repeat(47)} 尾`;
  // Battle c is sent twice and counts once, so three sends make two failures. The higher boss life
  // decides the best one: life 2 with 400 left goes before life 1 with 10 left.
  for (const [battleId, bossLife, bossHpLeft] of [
    ['c', 2, 400],
    ['c', 2, 400],
    ['d', 1, 10],
  ])
    await send({ battleId, bossLife, bossHpLeft, result: 'failure', maxRawDamage: 77, message });
  server = await server.restart();
  expect(await board('category=failures')).toMatchObject([
    { failures: 2, bestBossLife: 2, bestBossHpLeft: 400 },
  ]);
  expect(await board('category=damage')).toMatchObject([{ maxRawDamage: 77 }]);
  expect(await board('category=damage&season=beta1')).toEqual([]);
});

it('forgets no best run and no failure when there are more runs than it remembers', async () => {
  let server = await startServer({ MOST_RUNS: '6' });
  onTestFinished(() => server.stop());
  const cards = [
    await makeAccount(server, { nickname: '甲' }),
    await makeAccount(server, { nickname: '乙' }),
  ];
  // Eight rounds with two results each make 16 runs against a limit of 6. Each card's best run is
  // its first, 20 or 21 rounds and 90 or 89 damage, so the best are also the oldest.
  for (const [nth, { headers }] of [...cards, ...cards, ...cards, ...cards].entries())
    for (const result of ['victory', 'failure']) {
      const run = {
        ...WIN,
        battleId: `${result} ${nth}`,
        result,
        totalRounds: 20 + nth,
        maxRawDamage: 90 - nth,
      };
      expect((await server.ask(PATH, run, { headers })).status).toBe(200);
    }
  server = await server.restart();
  const board = async (category: string) => (await server.ask(`${PATH}?category=${category}`)).body.entries;
  expect(await board('failures')).toMatchObject([{ failures: 4 }, { failures: 4 }]);
  expect(await board('score_custom')).toMatchObject([{ totalRounds: 20 }, { totalRounds: 21 }]);
  expect(await board('damage')).toMatchObject([{ maxRawDamage: 90 }, { maxRawDamage: 89 }]);
});
