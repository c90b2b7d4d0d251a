// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { getRoomState } from '../../../../client/online/connection/get-room.ts';
import { clearRemembered } from '../../../../client/online/connection/remembered.ts';
import { remoteOperation } from '../../../../client/online/connection/transport.ts';
import { uiState } from '../../../../client/online/state.ts';
import { DEBUG_LOG_STORAGE_KEY } from '../../../../client/platform/storage-keys.ts';
import { fullRoom, GUEST } from '../rooms.ts';
import { GOOD_PING, refusal, serve, sitIn, useQuietPage } from './line.ts';

useQuietPage();

const room = fullRoom();
const { roomId } = room;
/**
 * A log that was never written reads as a string too, so the text matchers below work without a
 * null check.
 */
const debugLog = (): string => sessionStorage.getItem(DEBUG_LOG_STORAGE_KEY) ?? '';

test("the card's token is the only secret that travels, and the log holds neither it nor a whole id", async () => {
  const requests = serve(() => ({ ok: true, room, side: 'left' }));
  // The token has spaces around it and a key lies inside the player. The request must carry the
  // trimmed 'mine' and the name, and drop `apiKey` although it is nested.
  const payload = { loginCardToken: ' mine ', player: { apiKey: 'sk-1', name: '甲' } };
  const playerId = 'p_abcdefghij_x';
  await remoteOperation('joinRoom', { roomId: 'abc-234 ', payload }, { playerId });
  expect(requests[0]).toMatchObject({ roomId, playerId });
  expect(requests[0]?.payload).toEqual({ loginCardToken: 'mine', player: { name: '甲' } });
  // The id is logged as its first and last four characters. This check also proves that something
  // was logged, without which the negative one after it would pass on an empty log.
  expect(debugLog()).toContain('p_ab...ij_x');
  expect(debugLog()).not.toMatch(/mine|sk-1|p_abcdefghij_x/);
});

test('the seat that holds the id outweighs what the answer says, and a room that was left is not taken up again', async () => {
  serve(() => ({ room, side: 'left' }));
  expect((await remoteOperation('joinRoom', { roomId }, GUEST)).viewerSide).toBe('right');
  expect(uiState).toMatchObject({ roomId, side: 'right', ...GUEST });
  // The call is left unawaited, so the page forgets the room before the answer can arrive. The
  // caller still gets his room, but `uiState` must stay empty.
  const late = remoteOperation('rematch', { roomId });
  clearRemembered();
  expect((await late).roomId).toBe(roomId);
  expect(uiState.roomId).toBe('');
});

test('a player who was sent out has no side in the room that he polls', async () => {
  // No seat in the room holds 'p_kicked', so the side remembered by the page must not stand in for
  // the empty one in the answer.
  sitIn(room, 'right', 'p_kicked');
  serve(() => ({ room, side: '' }));
  expect((await getRoomState(roomId)).viewerSide).toBe('');
});

test('a spectator is spared the room that he has, and polls leave the log alone', async () => {
  sitIn(room, 'spectator', 'spectator_1');
  // `earlier` counts the requests before this one, so the third gets `notModified` and the first
  // two get the whole room.
  const requests = serve((_request, earlier) =>
    earlier === 2 ? { notModified: true } : { room, side: 'spectator' },
  );
  await getRoomState(roomId);
  const before = debugLog();
  // The page holds the spectator's view, so a poll for 'left' must not send its known revision:
  // the payload stays `{}`. The third poll keeps its own side, sends revision 4 and gets back the
  // room that the page already has.
  await getRoomState(roomId, { side: 'left', knownRevision: 4 });
  expect(await getRoomState(roomId, { knownRevision: 4 })).toMatchObject({ roomId, viewerSide: 'spectator' });
  expect(requests.map(({ payload }) => payload)).toEqual([{}, {}, { knownRevision: 4 }]);
  expect(debugLog()).toBe(before);
});

test('a server is asked what it can do once a minute, and one that cannot is never sent a room', async () => {
  serve(() => ({ room }));
  // The polls fall at 0, 59 and 60 seconds. The first and the last need a fresh ping, which makes
  // three polls and two pings.
  for (const pause of [0, 59_000, 1000]) {
    vi.advanceTimersByTime(pause);
    await getRoomState(roomId);
  }
  expect(fetch).toHaveBeenCalledTimes(3 + 2);

  // Another minute outdates the last ping, so the new capabilities are read. The string 'true'
  // does not count as the boolean, and the list of requests, which leaves pings out, stays empty.
  vi.advanceTimersByTime(60_000);
  const capabilities = { ...GOOD_PING.capabilities, seedCommitReveal: 'true' };
  const requests = serve(() => ({ room }), { ...GOOD_PING, capabilities });
  await expect(getRoomState(roomId)).rejects.toThrow(
    /^联机服务器版本不兼容（当前 未知构建，.*：http.*online-room。$/,
  );
  expect(requests).toEqual([]);
});

test.each([
  [refusal(409, '回合已过期。', 'STALE_TURN'), '回合已过期。', { status: 409, serverCode: 'STALE_TURN' }],
  [{ ok: false, error: '不行。' }, '不行。', { status: 200 }],
  [new Response('<html>', { status: 502 }), '联机服务器请求失败：502', { status: 502 }],
  [new Error('offline'), '联机请求发送失败：offline', { timedOut: false }],
  ['silence' as const, '联机请求超时（3 秒）：rematch', { timedOut: true, timeoutMs: 3000 }],
  [{ ok: true }, '联机服务器没有返回房间。', { operation: 'rematch' }],
])('failure %#: $1', async (answer, message, debugDetail) => {
  serve(() => answer);
  // The catch is attached before the clock moves, so the rejection is never unhandled. The 1000 ms
  // asked for are raised to 3000, as the timeout row shows.
  const failure = remoteOperation('rematch', { roomId }, { timeoutMs: 1000 }).catch(
    (error: unknown) => error,
  );
  await vi.advanceTimersByTimeAsync(3000);
  expect(await failure).toMatchObject({ message, debugDetail });
  expect(JSON.parse(debugLog())[0]).toMatchObject({ level: 'error', message });
});
