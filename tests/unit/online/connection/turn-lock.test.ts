// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { getBattlePageState } from '../../../../client/duel/battle-page/battle-page.ts';
import { handleRoomGone } from '../../../../client/online/connection/letting-go.ts';
import { pendingTurnLocks } from '../../../../client/online/pending-locks.ts';
import { uiState } from '../../../../client/online/state.ts';
import { discardHandCards } from '../../../../client/online/turn/discard.ts';
import { lockSelectedTurnFromBattle } from '../../../../client/online/turn/lock.ts';
import { createPassTurnAction } from '../../../../game/online/locked-action.ts';
import { openTurn } from '../../../../game/online/room/phases.ts';
import { lockPlan } from '../../../../game/online/rules/turns.ts';
import { lockedRoom, NOW, OWNER } from '../rooms.ts';
import { page, refusal, serve, sitIn, useQuietPage } from './line.ts';

useQuietPage();

/**
 * The three rooms are stages of one battle, told apart by revision: 5 is open, 6 has the owner's
 * lock, 7 is the next turn. The later ones are deep copies, because `lockPlan` and `openTurn`
 * change the room they are given.
 */
const open = { ...lockedRoom(), battleApiVersion: 2, revision: 5 };
const locked = { ...structuredClone(open), revision: 6 };
lockPlan(locked, OWNER, [createPassTurnAction()], NOW);
const next = { ...structuredClone(open), revision: 7 };
openTurn(next, 2);

const stale = () => refusal(409, '回合已过期。', 'STALE_TURN');
const conflict = () => refusal(409, '再试一次。', 'BATTLE_REVISION_CONFLICT');
const TIMED_OUT = expect.stringContaining('联机请求超时');
const SILENCE = 'silence' as const;

beforeEach(() => sitIn(open));

/**
 * Gives the revision on success and the message on failure, so that one table column can hold
 * either. Both handlers are attached before the clock jumps 58 seconds, a span that covers the
 * timeouts and the rereading of the room in the longest row.
 */
async function press(): Promise<number | string> {
  const outcome = lockSelectedTurnFromBattle().then(
    ({ revision }) => revision,
    (error: Error) => error.message,
  );
  await vi.advanceTimersByTimeAsync(58_000);
  return outcome;
}

// What the server answers, one after the other; how many request ids the locks have; the room or the error at the end.
test.each([
  ['arrives', [{ room: locked }], 1, 6],
  ['arrives, and its answer is lost', [SILENCE, { room: locked }], 1, 6],
  ['settles the turn, and its answer is lost', [SILENCE, { room: next }], 1, 7],
  ['is lost on its way there', [SILENCE, { room: open }, { room: locked }], 1, 6],
  ['is lost twice', [SILENCE, { room: open }, SILENCE], 1, TIMED_OUT],
  ['is lost, and the room cannot be read', [SILENCE, new Error('offline')], 1, TIMED_OUT],
  ['comes too late for its turn', [stale(), { room: next }], 1, 7],
  ['is called stale for no reason', [stale(), { room: open }], 1, '回合已过期。'],
  ['meets another revision of the battle', [conflict(), { room: open }, { room: locked }], 2, 6],
  ['meets another revision twice', [conflict(), { room: open }, conflict()], 2, '再试一次。'],
  ['breaks the server', [refusal(500, 'stale turn')], 1, 'stale turn'],
])('a lock that %s', async (_name, answers, requestIds, outcome) => {
  // A request beyond the end of the list gets an error, and the length check below then fails as
  // well.
  const requests = serve((_request, earlier) => answers[earlier] ?? new Error('asked once too often'));
  expect(await press()).toEqual(outcome);
  expect(requests).toHaveLength(answers.length);
  const locks = requests.filter(({ operation }) => operation === 'battleCommand');
  // A lock repeated after silence keeps its request id, while one repeated after a revision
  // conflict gets a new one. 'Is lost on its way there' sends two locks with one id; 'meets
  // another revision of the battle' sends two with two.
  expect(new Set(locks.map(({ requestId }) => requestId)).size).toBe(requestIds);
  // No lock may slip into a later turn: even the repeated ones name 'turn_1' and carry the plan
  // that was on the page at the press.
  for (const { payload } of locks)
    expect(payload.command).toMatchObject({ turnId: 'turn_1', actions: [{ actionId: 'online_pass_turn' }] });

  // The page stays locked only when the outcome is revision 6. At 7 the next turn is open, and
  // after an error the player must be able to press again, so both the flag and the pending entry
  // have to be gone.
  const holds = outcome === locked.revision;
  expect([getBattlePageState().localLocked, pendingTurnLocks.size]).toEqual([holds, Number(holds)]);
  expect(page.showError).toHaveBeenCalledTimes(typeof outcome === 'number' ? 0 : 1);
});

test('an answer that a poll has overtaken does not lock the next turn', async () => {
  serve(() => {
    // This plays the poll: revision 7 reaches the page while the answer with revision 6 is still
    // on its way. The older room must not replace the newer one.
    uiState.currentRoom = { ...next, viewerSide: 'left' };
    return { room: locked };
  });
  expect([await press(), getBattlePageState().localLocked]).toEqual([next.revision, false]);
});

test('an answer for a room that the player has left does not draw him back', async () => {
  serve(() => {
    // The room goes while the lock is under way. Its one render with null must remain the last;
    // drawing the late answer would add a second call.
    handleRoomGone();
    return { room: locked };
  });
  await press();
  expect(getBattlePageState()).toMatchObject({ mode: 'none', activePage: 'home' });
  expect(page.render.mock.calls).toEqual([[null]]);
});

test('a boss room locks no turn', async () => {
  const requests = serve(() => ({}));
  // This replaces the seat taken in `beforeEach`. The refusal has to come before anything is sent,
  // hence the empty list of requests.
  sitIn(lockedRoom({ mode: 'karvelt' }), 'karvelt1');
  expect([await press(), requests]).toEqual([expect.stringContaining('不走双方行动锁定'), []]);
});

test('a discard names each card once, and goes only to a server that holds the hand', async () => {
  const requests = serve(() => ({ room: open }));
  const discard = (ids?: string | string[], options = {}) =>
    discardHandCards(open.roomId, 'left', ids, options);
  // Empty ids and repeats fall out and the order stays, so this sends 'a' and 'b'. A single
  // string, as in the next call, counts as a list of one.
  await discard(['a', '', 'b', 'a']);
  await discard('c');
  await expect(discard()).rejects.toThrow('请选择需要弃置的手牌。');
  // A list that is empty after the cleaning is refused just like a missing one.
  await expect(discard([''])).rejects.toThrow('请选择需要弃置的手牌。');
  await expect(discard(['a'], { currentRoom: { ...open, battleApiVersion: 1 } })).rejects.toThrow('不支持');
  await expect(discard(['a'], { backendMode: 'local_mock_backend' })).rejects.toThrow('本地模拟房间');
  // Matching an array also compares its length, so this proves that the four refused discards sent
  // nothing.
  expect(requests).toMatchObject([
    { payload: { command: { type: 'discard_cards', cardInstanceIds: ['a', 'b'] } } },
    { payload: { command: { type: 'discard_cards', cardInstanceIds: ['c'] } } },
  ]);
});
