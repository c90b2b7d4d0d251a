/*
 * Checks how score rows from the server and from this device become one board, and how the local
 * boards are built from the card records in the store. The merge is tested on bare rows without a
 * night. The local boards need an opened night first, because they read the store that it
 * connects.
 */
import { expect, test } from 'vitest';
import { localLeaderboardData, mergeLeaderboardRows } from '../../../../game/expedition/records/boards.ts';
import { updateCardRecord } from '../../../../game/expedition/records/card-record.ts';
import { openNight } from '../night-fixture.ts';

const row = (cardKey: string, nickname: string, bestScore: number, cumulativeScore = bestScore) => ({
  cardKey,
  nickname,
  bestScore,
  cumulativeScore,
  completedRuns: 1,
  localPending: false,
});

test('a card that both know has the name from the server, the larger counts and the local mark', () => {
  // The two counts are compared apart: 900 beats 500 for the best score, while 2000 beats 900 for
  // the sum.
  const local = { ...row('a', '旧名', 900, 900), localPending: true };
  expect(
    mergeLeaderboardRows([row('b', '乙', 700), row('a', '甲', 500, 2000)], [local], 'bestScore'),
  ).toEqual([{ ...row('a', '甲', 900, 2000), localPending: true }, row('b', '乙', 700)]);
});

test('equal scores stand in the order of their pinyin, and rows without a key stay apart', () => {
  const rows = mergeLeaderboardRows(
    [row('', '张', 5), row('', '李', 5)],
    [row('', '阿', 5)],
    'cumulativeScore',
  );
  expect(rows.map(({ nickname }) => nickname)).toEqual(['阿', '李', '张']);
});

test('the local boards hold twenty cards each, and mark those with an unconfirmed run', () => {
  const { identity } = openNight();
  // The two scores run against each other, so `login:24` must lead one board and `login:0` the
  // other.
  for (let at = 0; at < 25; at += 1)
    updateCardRecord({ ...identity, cardKey: `login:${at}` }, (record) => {
      record.bestScore = at;
      record.cumulativeScore = 100 - at;
      const status = at === 24 ? 'conflict' : 'synced';
      record.runs = [{ runId: 'run', finishedAt: '2018-10-31T15:00:00.000Z', rankingSync: { status } }];
    });
  const { highest, cumulative } = localLeaderboardData();
  expect([highest.length, highest[0]?.cardKey, cumulative[0]?.cardKey]).toEqual([20, 'login:24', 'login:0']);
  expect(highest.filter(({ localPending }) => localPending)).toEqual([highest[0]]);
});
