/*
 * Plays whole stretches of a night through the walk helper, from the choice of a lane to the
 * settlement and the upload of the score. The world object scripts what lies outside the game: the
 * player's answers, the server's reply and which storage refuses to write. Tests either tap
 * through the nodes or change the stored run directly to reach a distant state. What they check is
 * read back from storage, the dialogs and the outbox.
 */
import { describe, expect, it } from 'vitest';
import { nightPorts } from '../../../../game/expedition/ports.ts';
import { getCardRecord } from '../../../../game/expedition/records/card-record.ts';
import {
  flushScoreRecovery,
  queueStoredScoreRecovery,
} from '../../../../game/expedition/records/ranking-sync.ts';
import { advanceRoute } from '../../../../game/expedition/road/advance.ts';
import { rollRandomNode } from '../../../../game/expedition/road/queue.ts';
import { applyBattleReward, grantSharedDamageBoost } from '../../../../game/expedition/road/rewards.ts';
import { shiftCurrentExpeditionRoute } from '../../../../game/expedition/road/shift.ts';
import { initializeMemberResources } from '../../../../game/expedition/run/members.ts';
import { completeCurrentNode } from '../../../../game/expedition/run/nodes.ts';
import { abandonCurrentRun } from '../../../../game/expedition/scenes/start.ts';
import { beginWalk, given } from '../scenes/walk.ts';

describe('the road', () => {
  it('changes lanes once, at the same progress, and never goes back in time', async () => {
    const { world, run, node, tap, change, walkTo } = await beginWalk('relief_detour');
    await tap();
    // Two nodes of the lane still wait, ahead of two from the fixed route, which have no kind.
    expect(run().routeQueue.map(({ kind }) => kind)).toEqual([
      'expedition',
      'expedition',
      undefined,
      undefined,
    ]);
    for (let won = 0; won < 2; won += 1) change((on) => advanceRoute(on, given(completeCurrentNode(on))));
    // The clock is put forward to 20:50, so that a change of lane which reset the time to a
    // planned one would show.
    change((late) => Object.assign(late, { timeMinutes: 1250 }));
    world.answers = ['ordered_advance'];
    await shiftCurrentExpeditionRoute();
    // The node that was left stays in the list just before the new one, marked as bypassed. It
    // yields no reward, and no key either, as the empty `causalKeys` show.
    expect(run().nodes.at(-2)).toMatchObject({
      status: 'bypassed',
      detail: '已从「救护迂回」改道，本节点不结算收益。',
    });
    expect([node().action, run().timeMinutes, run().expedition.causalKeys]).toEqual([
      'opening_battle',
      1250,
      {},
    ]);
    await walkTo('stage_rest');
    await tap();
    // The one change is spent for the whole night, so it is refused in a later stage too.
    await shiftCurrentExpeditionRoute();
    expect(world.statuses).toEqual(['本次行动的唯一改道机会已经使用。']);
  });

  it('rolls random nodes by the shipped weights', async () => {
    const run = (await beginWalk()).run();
    const types = Array.from({ length: 4000 }, () => rollRandomNode(run).type);
    for (const [type, share] of Object.entries({ battle: 0.53, emergency: 0.15, rest: 0.13, accident: 0.19 }))
      expect(Math.abs(types.filter((each) => each === type).length / 4000 - share)).toBeLessThan(0.025);
  });

  // The rows set a state, the action just finished, the next action and the route after it. Time
  // decides the first two: at 1282 minutes, which is 21:22, the curtain order comes, and a minute
  // earlier another random node. In the fourth the last random node is used up, so the route moves
  // on to the tail battle.
  it.each([
    [{ route: 'before_curtain', timeMinutes: 1282 }, '', 'curtain_order', 'before_curtain'],
    [{ route: 'before_curtain', timeMinutes: 1281 }, '', /^random_/, 'before_curtain'],
    [{ route: 'inside_random', randomRemaining: 2 }, '', /^random_/, 'inside_random'],
    [{ route: 'tahlix_randoms', randomRemaining: 1 }, '', 'tail_granny_battle', 'tail_battle'],
    [{ route: 'tail_battle' }, 'tail_granny_battle', 'klothwin_battle', 'klothwin_battle'],
  ])('leads an old run in %j along its chain', async (state, action, next, route) => {
    const run = Object.assign((await beginWalk()).run(), state);
    // The action is put over the finished node, since the chain also goes by what has just been
    // completed.
    advanceRoute(run, { ...given(completeCurrentNode(run)), action });
    expect(run.nodes.at(-1)).toMatchObject({ action: expect.stringMatching(next), lane: 'main' });
    expect(run.route).toBe(route);
  });

  it('shares a reward with those who are away, and caps the boost at a half', async () => {
    const walk = await beginWalk();
    await walk.tap();
    const run = walk.run();
    const away = initializeMemberResources(given(run.party[1]));
    // Both values start from 0, so whatever the member has afterwards came from the rewards alone.
    Object.assign(away, { present: false, currentHp: 0, currentCe: 0 });
    expect(applyBattleReward(run, given(run.party[0]), 'battle').affectedMembers).toBe(5);
    applyBattleReward(run, given(run.party[0]), 'emergency');
    // The two rewards together give 10 points and 16% of the maximum, to an absent member as well.
    expect(away.currentHp).toBe(Math.round(10 + away.maxHp * 0.16));
    // Five times 0.12 would be 0.6. The ratio stops at 0.5, while the stacks go on counting to 5.
    for (let rest = 0; rest < 5; rest += 1) grantSharedDamageBoost(run, 0.12);
    expect(away).toMatchObject({ damageBoostRatio: 0.5, damageBoostStacks: 5 });
  });
});

describe('the settlement', () => {
  const conflict = { status: 409, data: { error: '重复' } };
  // Without a scripted reply the server accepts the score. A 503 leaves it pending and a 409 makes
  // it a conflict. If the outbox cannot be written either, the unanswered score exists in memory
  // only, and the dialog has to say so.
  it.each([
    [undefined, 'nothing', 'synced', '成绩已上传维林事变排行榜'],
    [{ status: 503, data: null }, 'nothing', 'pending', '（待上传 1 条）'],
    [conflict, 'nothing', 'conflict', '待恢复队列中；服务器返回：重复'],
    [conflict, 'outbox', 'conflict', '待上传箱未能持久化；服务器返回：重复'],
    [{ status: 503, data: null }, 'outbox', 'memory-only', '无法保证自动补传。原因：HTTP 503'],
  ])(
    'with the reply %j and storage refusing %s is %s, and arrives after a reload',
    async (reply, refuses, status, told) => {
      const { world, identity, tap, walkTo, openOutbox } = await beginWalk('stay');
      await walkTo('outside_ending');
      Object.assign(world, { reply, refuses });
      await tap();
      const record = given(getCardRecord(identity));
      // The night is settled in the record whatever became of the upload: the run under way is
      // gone and the completed count is up by one.
      expect(record).toMatchObject({
        activeRun: null,
        completedRuns: 1,
        runs: [{ rankingSync: { status } }],
      });
      expect(record.runs[0]?.ledger?.at(-1)).toMatchObject({ type: 'clearBonus', points: 8000, nodeId: '' });
      expect(world.dialogs.at(-1)?.title).toBe('维林事变结算 · 闭门');
      expect(world.dialogs.at(-1)?.paragraphs.at(-1)).toContain(told);

      world.reply = undefined;
      // A fresh outbox stands for the reload. What is still to be sent must then be found again
      // from the stored record, even where the old outbox had refused to keep it.
      openOutbox();
      expect(queueStoredScoreRecovery()).toBe(status === 'synced' ? 0 : 1);
      expect((await flushScoreRecovery({ force: true })).remaining).toBe(0);
      expect(getCardRecord(identity)?.runs[0]?.rankingSync?.status).toBe('synced');
    },
  );

  it('counts a night given up before its first point as failed, and has nothing to send', async () => {
    const { world, identity } = await beginWalk('settle');
    // Nothing was scored, so the night is filed as failed and the recovery queue stays empty.
    await abandonCurrentRun();
    expect(getCardRecord(identity)).toMatchObject({
      failedRuns: 1,
      runs: [{ endingId: 'action_failed' }],
    });
    expect(world.dialogs.at(-1)?.paragraphs.at(-1)).toBe('本次行动还没有得分，没有成绩需要上传。');
    expect(queueStoredScoreRecovery()).toBe(0);
  });

  it('says so when storage refuses it, sends nothing, and can be tried again', async () => {
    const { world, identity, node, tap, walkTo } = await beginWalk('stay');
    await walkTo('outside_ending');
    world.refuses = 'progress';
    await tap();
    expect(world.statuses).toEqual([expect.stringContaining('进度未能保存')]);
    // The player is still on the ending node and the outbox is empty, so nothing is sent before
    // the progress has been saved. This is what makes a second try possible without counting the
    // night twice.
    expect([node().action, nightPorts.outbox.list()]).toEqual(['outside_ending', []]);
    world.refuses = 'nothing';
    await tap();
    expect(getCardRecord(identity)).toMatchObject({
      completedRuns: 1,
      runs: [{ rankingSync: { status: 'synced' } }],
    });
  });
});
