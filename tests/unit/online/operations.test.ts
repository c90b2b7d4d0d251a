// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { clearRemembered } from '../../../client/online/connection/remembered.ts';
import { saveBackendSettings } from '../../../client/online/connection/settings.ts';
import { readLocalRoom } from '../../../client/online/local-rooms.ts';
import { connectOnlinePage, onlinePage } from '../../../client/online/page-port.ts';
import { pendingCharacterLocks } from '../../../client/online/pending-locks.ts';
import { fillKarveltBots, lockCharacter } from '../../../client/online/rooms/choosing.ts';
import {
  reportCompetitionBattleResult,
  startCompetitionFromSpectatorOwner,
  startCompetitionRoom,
} from '../../../client/online/rooms/competition.ts';
import { createRoom, joinRoom, watchRoom } from '../../../client/online/rooms/entering.ts';
import { leaveRoom } from '../../../client/online/rooms/leaving.ts';
import { lockTurn, reportTurnState } from '../../../client/online/rooms/turns.ts';
import { uiState } from '../../../client/online/state.ts';
import { persistentStore } from '../../../client/platform/storage.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { ONLINE_PROTOCOL } from '../../../game/online/constants.ts';
import { type OnlineRequestEnvelope, REQUIRED_CAPABILITIES } from '../../../game/online/protocol.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { damageJson } from '../damage.ts';
import { loadShippedDuel } from '../duel/shipped.ts';
import { lockedRoom } from './rooms.ts';

const enterBattleView = vi.fn();

beforeAll(loadShippedDuel);
// The rooms and seats of one test must not reach the next. Only the entry into the battle view is
// replaced; the rest of the page port stays as it was.
beforeEach(() => {
  clearRemembered();
  enterBattleView.mockClear();
  connectOnlinePage({ ...onlinePage(), enterBattleView });
});
// Takes back the spy on `persistentStore.write`, without which later tests could store no room.
afterEach(() => vi.restoreAllMocks());

describe('on the local backend', () => {
  // The options that make a call act for the given player. One page thereby plays all the seats in
  // turn, and the id rather than the page decides who is acting.
  const as = (playerId: string) => ({ backendMode: 'local_mock_backend', playerId }) as const;

  test('two players make a room, lock, play a turn and part', async () => {
    // The typed 'abc-234' becomes 'ABC234'. Asking for that id again, two lines down, yields a
    // different room instead of overwriting the first.
    const { roomId } = await createRoom({ ...as('p_x'), roomId: 'abc-234' });
    expect(uiState).toMatchObject({ roomId: 'ABC234', side: 'left' });
    expect((await createRoom({ ...as('p_9'), roomId })).roomId).not.toBe(roomId);
    expect((await joinRoom(`http://localhost/?onlineRoom=${roomId}`, as('p_2'))).viewerSide).toBe('right');

    const { revision } = await lockCharacter(roomId, 'left', as('p_x'));
    // Locking the same character twice changes nothing, so the revision must not rise.
    expect((await lockCharacter(roomId, 'left', as('p_x'))).revision).toBe(revision);
    await lockCharacter(roomId, 'right', as('p_2'));
    // The battle view opens once, on the lock that completes the pair, and for the seat that made
    // it.
    expect(enterBattleView.mock.calls).toMatchObject([[{ phase: 'turn_selecting' }, 'right']]);

    // The plan carries a token that must not be stored. Until the right side has locked too, a
    // spectator sees an empty list in place of the plan; once the turn is settled, the review
    // shows 'cut'.
    await lockTurn(roomId, 'left', [{ id: 'cut', accessToken: 'mine' }], as('p_x'));
    expect((await watchRoom(roomId, as('spectator_1'))).turnState.actions.left).toEqual([]);
    const next = await lockTurn(roomId, 'right', [], as('p_2'));
    expect(next).toMatchObject({
      round: 2,
      viewerSide: 'right',
      reviewState: { lastResolvedTurn: { actions: { left: [{ actionId: 'cut' }] } } },
    });
    // Looks at the raw stored text, so a token left anywhere in the room would be found.
    expect(localStorage.getItem(`vesk-online-battle-v1:${roomId}`)).not.toContain('mine');

    expect(await leaveRoom(roomId, as('p_2'))).toEqual({});
    // Leaving ends the stored room for both players and also clears the id on the page.
    expect([readLocalRoom(roomId)?.phase, uiState.roomId]).toEqual(['ended', '']);
  });

  test('one player and four bots reach the boss, and his report needs no expectations', async () => {
    const { roomId } = await createRoom({ ...as('p_x'), mode: 'karvelt', karveltBattleMode: 'wheel' });
    await lockCharacter(roomId, 'karvelt1', as('p_x'));
    // The four bots fill the seats beside 'karvelt1' and lock, which makes five. A second filling
    // finds no free seat and is refused.
    expect((await fillKarveltBots(roomId, as('p_x'))).logs.at(-1)?.message).toBe(
      '五名卡维特挑战者已锁定，进入车轮战阶段。',
    );
    await expect(fillKarveltBots(roomId, as('p_x'))).rejects.toThrow('没有可填入的人机空位');
    // The report gives just the turn, with no expected round or revision, and still moves the room
    // from round 1 to 2.
    expect((await reportTurnState(roomId, { turn: 1 }, as('p_x'))).round).toBe(2);
  });

  test('a formal room asks each competitor once for his declaration; a points room is refused', async () => {
    // A hundred characters are typed here, and the room keeps the first 80.
    const prompt = vi.fn(() => '胜'.repeat(100));
    vi.stubGlobal('prompt', prompt);
    const { roomId, viewerSide } = await createRoom({ ...as('spectator_1'), mode: 'competition' });
    expect(viewerSide).toBe('spectator');
    for (const id of ['p_1', 'p_2']) await joinRoom(roomId, as(id));
    // Three locks but two prompts: the repeated lock of p_1 does not ask again. 'left' is passed
    // for p_2 as well, yet his declaration lands on the right, so the seat follows the player id.
    for (const id of ['p_1', 'p_1', 'p_2']) await lockCharacter(roomId, 'left', as(id));
    expect(prompt).toHaveBeenCalledTimes(2);
    expect(
      (await startCompetitionRoom(roomId, as('spectator_1'))).players.right.preBattleDeclaration,
    ).toHaveLength(80);
    const { reviewState } = await reportCompetitionBattleResult(roomId, { winnerSide: 'right' }, as('p_1'));
    expect(reviewState.competitionResult).toMatchObject({ winnerSide: 'right', matchId: `season:${roomId}` });
    await expect(
      createRoom({ ...as('p_x'), mode: 'competition', competitionType: 'points' }),
    ).rejects.toThrow('不能使用本地 mock');
  });

  test('the owner’s start button comes back after a refusal, and then leads him into the battle', async () => {
    const page = { showCompetitionStarting: vi.fn(), showError: vi.fn(), render: vi.fn() };
    connectOnlinePage({ ...onlinePage(), ...page });
    // A dismissed prompt gives null. The locks below must go through without a declaration.
    vi.stubGlobal('prompt', () => null);
    // The start function takes no options, so it needs the backend from the saved settings and the
    // room from the page's state.
    saveBackendSettings({ backendMode: 'local_mock_backend' });
    const { roomId } = await createRoom({ ...as('spectator_1'), mode: 'competition' });
    await expect(startCompetitionFromSpectatorOwner()).rejects.toThrow('双方选手尚未锁定。');
    // The button is marked busy and then released, though the start failed; otherwise the owner
    // could not try again.
    expect(page.showCompetitionStarting.mock.calls).toEqual([[true], [false]]);
    expect(page.showError).toHaveBeenCalledOnce();

    for (const id of ['p_1', 'p_2']) {
      await joinRoom(roomId, as(id));
      await lockCharacter(roomId, 'left', as(id));
    }
    // The joins above were made on this same page and left it in a competitor's seat. Watching
    // again puts the owner back before he starts.
    await watchRoom(roomId, as('spectator_1'));
    const room = await startCompetitionFromSpectatorOwner();
    expect(page.render).toHaveBeenLastCalledWith(room);
    expect(enterBattleView.mock.calls).toMatchObject([[{ phase: 'turn_selecting' }, 'spectator']]);
  });

  test('a room that a full storage does not take is no room', async () => {
    // This creation succeeds, so the refusal below can come only from the failing write.
    await createRoom(as('p_x'));
    vi.spyOn(persistentStore, 'write').mockReturnValue(false);
    await expect(createRoom({ ...as('p_x'), roomId: 'FULL22' })).rejects.toThrow('存储空间不足');
    expect(readLocalRoom('FULL22')).toBeNull();
  });

  test('a damaged room refuses in words or takes the change, and never moves to another key', async () => {
    const key = 'vesk-online-battle-v1:ABC234';
    const sound = JSON.stringify({ ...lockedRoom(), roomId: 'ABC234' });
    // Seeds 0 to 59 give the same sixty damages in each run, so a failure can be repeated.
    const damaged = Array.from({ length: 60 }, (_, seed) => damageJson(sound, seededRandom(seed)).json);
    for (const stored of ['{}', '{"roomId":7}', sound.slice(0, 900), ...damaged]) {
      // Each trial starts with a single key, so nothing written by the trial before can satisfy
      // the check.
      localStorage.clear();
      localStorage.setItem(key, stored);
      // Two outcomes are allowed: the spectator is written under the same key, or the room is
      // refused with exactly these words. Any other message, such as that of a TypeError, fails. A
      // failed check in the first handler is not caught by the second, since both belong to one
      // `then`.
      await watchRoom('ABC234', as('spectator_9')).then(
        () => expect(localStorage.getItem(key)).toContain('spectator_9'),
        ({ message }) => expect(message).toBe('房间不存在。'),
      );
    }
  });
});

describe('against a server', () => {
  const options = {
    backendMode: 'custom_endpoint',
    endpoint: 'http://localhost/online-room',
    playerId: 'p_x',
  } as const;

  /** It answers everything but the handshake alike. */
  function serve(answer: object): OnlineRequestEnvelope[] {
    const asked: OnlineRequestEnvelope[] = [];
    // The handshake looks for these flags, so a capability missing here would stop a test before
    // its own request.
    const capabilities = Object.fromEntries(
      [...REQUIRED_CAPABILITIES, 'localProcessSerialization'].map((name) => [name, true]),
    );
    vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
      const request: OnlineRequestEnvelope = JSON.parse(body);
      // Pings are answered but not listed, so `asked` holds just the operations under test. The
      // array is returned at once and fills up as requests come in.
      if (request.operation === 'ping')
        return Response.json({ ok: true, protocol: ONLINE_PROTOCOL, capabilities });
      asked.push(request);
      return Response.json(answer);
    });
    return asked;
  }

  test('a plan goes as a command for the turn on the screen, and not at all without its instances', async () => {
    const room = { ...lockedRoom(), revision: 7, battleRevision: 3 };
    const asked = serve({ ok: true, room });
    // Puts the room on the screen. The turn id and the expected round and revisions of the command
    // come from it, as the caller passes none.
    Object.assign(uiState, { roomId: room.roomId, currentRoom: room });
    // An action without `cardInstanceId` is refused before sending. The check at the end expects a
    // single request, so this attempt must not appear there.
    await expect(lockTurn(room.roomId, 'left', [{ id: 'cut' }], options)).rejects.toThrow(
      'cut: cardInstanceId required',
    );
    // The given request id has to stand both on the envelope and in the command inside it.
    await lockTurn(room.roomId, 'left', [{ id: 'cut', cardInstanceId: 'i1' }], {
      ...options,
      requestId: 'again',
    });
    const command = {
      type: 'lock_actions',
      requestId: 'again',
      turnId: 'turn_1',
      expectedRound: 1,
      expectedRevision: 7,
      expectedBattleRevision: 3,
    };
    expect(asked).toMatchObject([
      { operation: 'battleCommand', requestId: 'again', side: 'left', payload: { command } },
    ]);
  });

  test('a points room wants a card and an assessed character, and only the request holds the token', async () => {
    const points = { ...options, mode: 'competition', competitionType: 'points' };
    const asked = serve({ ok: true, room: lockedRoom() });
    // No login card has been published yet, so the creation is refused for that reason before any
    // assessment.
    await expect(createRoom(points)).rejects.toThrow('请先使用已登记的登录卡登录。');

    const assess = vi.fn().mockResolvedValue({ ok: false });
    publish('VeskLoginCard', {
      canJoinPointsRoom: () => true,
      isPointsEligibleLoginCard: () => true,
      getRankedAccessToken: () => 'key-of-the-card',
      ensureRankedCharacterAssessment: assess,
    });
    // Runs even when the test fails, so that the card does not remain for the tests that follow.
    onTestFinished(() => void publish('VeskLoginCard', {}));
    await expect(createRoom(points)).rejects.toThrow('所选角色未通过积分赛战力评估。');
    await expect(joinRoom('ABC234', points)).rejects.toThrow('所选角色未通过积分赛战力评估。');
    // Neither refused attempt has reached the server: the assessment comes before the request.
    expect(asked).toEqual([]);

    assess.mockResolvedValue({ ok: true });
    await createRoom(points);
    await joinRoom('ABC234', points);
    const loginCardToken = 'key-of-the-card';
    // A creation goes out with an empty room id and already marked as started; a join names the
    // room and asks for the right side. Both carry the token in the payload.
    expect(asked).toMatchObject([
      {
        roomId: '',
        payload: { room: { competitionType: 'points', competitionStarted: true }, loginCardToken },
      },
      { roomId: 'ABC234', payload: { player: { side: 'right' }, competitionPlayer: true, loginCardToken } },
    ]);
    // The token may travel but not stay. Spreading the two storages lists their entries, so one
    // check covers both and the page's state.
    expect(JSON.stringify([{ ...localStorage }, { ...sessionStorage }, uiState])).not.toContain(
      loginCardToken,
    );
  });

  test('a refused lock is pending no more, and a failed leave still forgets the room', async () => {
    serve({ ok: false, error: '不行。' });
    uiState.roomId = 'ABC234';
    await expect(lockCharacter('ABC234', 'left', options)).rejects.toThrow('不行。');
    expect(pendingCharacterLocks.size).toBe(0);
    // The server's refusal still reaches the caller, but the page lets go of the room all the
    // same, so the player is not held in it.
    await expect(leaveRoom('ABC234', options)).rejects.toThrow('不行。');
    expect(uiState.roomId).toBe('');
  });
});
