/*
 * Checks how scores wait in the outbox and how they reach one of several servers. Small answer
 * functions play the servers, and linkTo lines them up as numbered origins and notes which
 * endpoints were asked. The outbox tests run the real uploadScore over such a link, with a clock,
 * a storage slot and a server that the test can change between calls. Handing the stored text of
 * one outbox to a new one stands for a reload.
 */
import { describe, expect, it } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import {
  createVelinScoreOutbox,
  VELIN_SCORE_OUTBOX_STORAGE_KEY,
} from '../../../../game/expedition/scores/outbox.ts';
import {
  buildVelinApiOrigins,
  fetchLeaderboard,
  type ScoreLink,
  type ScoreReply,
  uploadScore,
} from '../../../../game/expedition/scores/score-server.ts';
import type { VelinScoreSubmission } from '../../../../game/expedition/scores/submission.ts';
import { damageJson } from '../../damage.ts';
import { submission } from './submission-fixture.ts';

type Answer = (sent?: VelinScoreSubmission) => ScoreReply | Promise<ScoreReply>;

/**
 * Returns the sent run as its receipt, which is what makes an upload count as confirmed.
 */
const confirms: Answer = (run) => ({ status: 200, data: { ok: true, run } });
const answers =
  (status: number, data?: unknown): Answer =>
  () => ({ status, data });
/**
 * Rejects instead of returning a status, as fetch does when there is no connection.
 */
const offline: Answer = () => Promise.reject(new Error('Failed to fetch'));

/** One origin for each answer. */
function linkTo(...servers: Answer[]): ScoreLink & { asked: string[] } {
  const asked: string[] = [];
  const ask = async (endpoint: string, sent?: VelinScoreSubmission) => {
    asked.push(endpoint);
    // The origins are the places 0, 1, 2 and so on, so the first character of an endpoint picks
    // the server: 1/api/velin-score goes to the second. One digit is read, which limits a link to
    // ten servers.
    return (servers[Number(endpoint[0])] ?? offline)(sent);
  };
  return { asked, origins: () => servers.map((_, place) => String(place)), post: ask, get: ask };
}

function openOutbox(server: Answer, stored: string | null = null) {
  const world = { server, stored, time: 1000, isFull: false };
  const outbox = createVelinScoreOutbox({
    now: () => world.time,
    // The link is built for each upload, so a new world.server counts from the next upload on,
    // while one already under way keeps its old server.
    upload: (sent) => uploadScore(linkTo(world.server), sent),
    storage: {
      read: (key) => (key === VELIN_SCORE_OUTBOX_STORAGE_KEY ? world.stored : null),
      // Reports a full storage by returning false and leaves the earlier text in place.
      write(_key, value) {
        if (!world.isFull) world.stored = value;
        return !world.isFull;
      },
    },
  });
  return { outbox, world };
}

describe('the outbox', () => {
  it('holds a run once, and keeps the last three results that contradict it', () => {
    const { outbox } = openOutbox(offline);
    outbox.enqueue(submission());
    // Another nickname for the same run is no contradiction, so the entry stays pending.
    expect(outbox.enqueue(submission({ nickname: '改了名' }))).toMatchObject({
      status: 'pending',
      durable: true,
    });
    // Each score differs from the first 1000. The first payload stays the entry's own, and of the
    // four rivals the oldest, 1, is dropped.
    for (const score of [1, 2, 3, 4]) outbox.enqueue(submission({ score }));
    expect(outbox.list()).toMatchObject([
      {
        status: 'conflict',
        payload: submission(),
        conflictingPayloads: [{ score: 2 }, { score: 3 }, { score: 4 }],
      },
    ]);
  });

  it.each([{ ledger: [] }, { cardKey: '' }, { runId: '' }])('refuses a record with %j', (gap) => {
    const { outbox, world } = openOutbox(offline);
    expect(() => outbox.enqueue(submission(gap))).toThrow('维林事变排行榜记录不完整，无法进入待上传队列。');
    expect(world.stored).toBeNull();
  });

  it('waits twice as long after each failure, and delivers after a reload', async () => {
    const { outbox, world } = openOutbox(offline);
    outbox.enqueue(submission());
    // The wait doubles from 3 seconds and stops growing at 192. After the first failure at 1000
    // ms, a flush at 3999 must attempt nothing, and the one at 4000 tries again.
    for (const seconds of [3, 6, 12, 24, 48, 96, 192, 192]) {
      expect(await outbox.flush()).toMatchObject({ ok: false, pending: 1, remaining: 1 });
      world.time += seconds * 1000 - 1;
      expect((await outbox.flush()).attempted).toBe(0);
      world.time += 1;
    }
    const reloaded = openOutbox(confirms, world.stored);
    // The new outbox starts with its clock back at 1000, long before the stored time of the next
    // attempt, so it has to be forced.
    expect(await reloaded.outbox.flush({ force: true })).toMatchObject({ ok: true, synced: 1, remaining: 0 });
    expect(openOutbox(confirms, reloaded.world.stored).outbox.list()).toEqual([]);
  });

  it('tries a refused run again only when forced', async () => {
    const { outbox, world } = openOutbox(answers(409, { error: '重复' }));
    expect((await outbox.submit(submission())).result).toMatchObject({ conflict: true, error: '重复' });
    // Even far beyond the longest wait the refused run is left alone. The forced attempt then
    // fails on the network, which turns the entry from a conflict back into a pending one.
    Object.assign(world, { server: offline, time: 1e9 });
    expect((await outbox.flush()).attempted).toBe(0);
    await outbox.flush({ force: true });
    expect(outbox.list()).toMatchObject([{ status: 'pending', lastHttpStatus: 0, attemptCount: 2 }]);
  });

  it('keeps in memory what storage refuses', async () => {
    const { outbox, world } = openOutbox(confirms);
    world.isFull = true;
    // The entry is not durable, yet the same outbox can still deliver it from memory.
    expect(outbox.enqueue(submission()).durable).toBe(false);
    expect((await outbox.flush()).synced).toBe(1);
  });

  it('neither loses a score nor brings one back while a slow flush waits', async () => {
    let giveUp = () => {};
    // Keeps the reject function, so the test chooses when the hanging upload fails.
    const hangs: Answer = () => new Promise((_, reject) => (giveUp = reject));
    const { outbox, world } = openOutbox(hangs);
    outbox.enqueue(submission());
    const slow = outbox.flush();
    world.server = confirms;
    // Delivers the first run while the slow flush still waits on it. When that flush fails at
    // last, it must neither put the delivered run back nor write over the one queued in the
    // meantime.
    await outbox.flush();
    outbox.enqueue(submission({ runId: 'later' }));
    giveUp();
    await slow;
    expect(openOutbox(offline, world.stored).outbox.list()).toMatchObject([{ key: 'login:甲:later' }]);
  });

  it('reads a damaged outbox, and can send what is left of it', async () => {
    const { outbox, world } = openOutbox(offline);
    // Leaves two entries, the first of them with a conflicting payload, so that the damage can
    // strike either kind.
    for (const change of [{}, { score: 1 }, { runId: 'second' }]) outbox.enqueue(submission(change));
    for (let seed = 0; seed < 400; seed += 1) {
      const { json, how } = damageJson(world.stored ?? '', seededRandom(seed));
      const damaged = openOutbox(confirms, json).outbox;
      // Damage below a single entry may cost that entry at most, never the whole list. The
      // description of the damage is passed as the message, so a failure tells what was broken.
      if (/^items\.\d\./.test(how)) expect(damaged.list(), how).not.toEqual([]);
      expect(await damaged.flush({ force: true }), how).toMatchObject({ ok: true, remaining: 0 });
    }
  });
});

describe('the way to the server', () => {
  // The number is how many origins were asked. The second one always confirms, so 2 means that the
  // first answer was passed over and 1 that it was final.
  it.each<[string, Answer, asked: number, object]>([
    ['a refusal ends it', answers(403), 1, { conflict: true, retryable: false, error: 'HTTP 403' }],
    ['a server error goes on', answers(500), 2, { ok: true, endpoint: '1/api/velin-score' }],
    ['a dead network goes on', offline, 2, { ok: true }],
    ['a receipt for another run is none', () => confirms(submission({ runId: 'other' })), 2, { ok: true }],
  ])('uploads: %s', async (_case, first, asked, result) => {
    const link = linkTo(first, confirms);
    expect(await uploadScore(link, submission())).toMatchObject(result);
    expect(link.asked).toHaveLength(asked);
  });

  it('reads the board from the first origin that has one', async () => {
    const board = answers(200, { ok: true, highest: [{ nickname: '甲', bestScore: '7' }], cumulative: [] });
    // A board without its cumulative list is no board, and the search goes on to the next origin.
    const halfBoard = answers(200, { ok: true, highest: [] });
    // Index 3 is the fourth origin, after half a board, a 404 and a dead network. The card key is
    // trimmed before it is encoded, the score given as text becomes a number, and a missing player
    // becomes null.
    expect(await fetchLeaderboard(linkTo(halfBoard, answers(404), offline, board), ' a&b ')).toMatchObject({
      endpoint: '3/api/velin-leaderboard?cardKey=a%26b',
      data: { highest: [{ bestScore: 7 }], player: null },
    });
    // A 403 ends the search although a good board stands behind it.
    await expect(fetchLeaderboard(linkTo(answers(403, { error: '不许' }), board))).rejects.toThrow('不许');
    await expect(fetchLeaderboard(linkTo(halfBoard))).rejects.toThrow('排行榜服务器返回了无效数据。');
  });

  it.each([
    [{ loopbackOrigin: '', isPlainHttp: false, nativeApp: false }, ['https://s']],
    [{ loopbackOrigin: 'https://localhost', isPlainHttp: false, nativeApp: true }, ['https://s', 'http://s']],
    [
      { loopbackOrigin: 'http://localhost', isPlainHttp: true, nativeApp: false },
      ['http://localhost', 'https://s', 'http://s'],
    ],
  ])('from %j asks %j', (page, origins) => {
    expect(buildVelinApiOrigins(page, { secure: ' https://s/ ', plain: 'http://s' })).toEqual(origins);
  });
});
