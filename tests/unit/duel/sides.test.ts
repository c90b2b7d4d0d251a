/*
 * Checks how the same battle is shown from different seats: whose resources count as one's own,
 * which labels the sides get, how a told sentence is turned round, and when a hand lock is
 * announced.
 */
import { expect, test } from 'vitest';
import {
  getActiveDuelHandLockMessage,
  getDuelPerspectiveSideLabel,
  getDuelSideResources,
  retellForViewer,
} from '../../../game/duel/sides.ts';
import { newBattle } from './battle.ts';

// In solo play the seat is ignored and one plays left. A spectator also gets the left fighter, but
// with neutral side names.
test.each([
  ['solo', 'right', '岚', ['我方', '对方', '战场']],
  ['online', 'left', '岚', ['我方', '对方', '战场']],
  ['online', 'right', '霜', ['对方', '我方', '战场']],
  ['online', 'spectator', '岚', ['左方', '右方', '战场']],
] as const)('%s, from the seat %s, one plays %s', (mode, onlinePlayerSide, name, labels) => {
  const battle = newBattle({ mode, onlinePlayerSide });
  expect(getDuelSideResources(battle).actor.name).toBe(name);
  const sides = ['left', 'right', 'neutral'] as const;
  expect(sides.map((side) => getDuelPerspectiveSideLabel(side, battle))).toEqual(labels);
});

// The sentence is written from its owner's view, so it stays as it is only when owner and viewer
// share a side.
test.each([
  ['solo', '', 'left', '你盯住对方，式神站在我方一侧。'],
  ['solo', '', 'right', '盯住我方，式神站在对方一侧。'],
  ['online', 'right', 'left', '盯住我方，式神站在对方一侧。'],
  ['online', 'right', 'right', '你盯住对方，式神站在我方一侧。'],
  ['online', 'spectator', 'right', '盯住左方，式神站在右方一侧。'],
] as const)('%s, the seat %s hears what the %s side does', (mode, onlinePlayerSide, owner, told) => {
  const battle = newBattle({ mode, onlinePlayerSide, onlineSpectator: onlinePlayerSide === 'spectator' });
  expect(retellForViewer('你盯住对方，式神站在我方一侧。', owner, battle)).toBe(told);
});

test('a lock speaks only to its side and in its turn', () => {
  const battle = newBattle({
    handLockMessages: { right: { round: 2, message: '无法行动', sourceDomainName: '' } },
  });
  // The lock is stamped round 2 but speaks while `battle.round` is 1.
  const messages = [0, 1, 2].map((round) => getActiveDuelHandLockMessage({ ...battle, round }, 'right'));
  expect(messages).toEqual(['', '无法行动', '']);
  expect(getActiveDuelHandLockMessage({ ...battle, round: 1 })).toBe('');
});
