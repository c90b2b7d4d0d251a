// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { syncCharacterSelects } from '../../../client/online/connection/characters.ts';
import { writeLocalRoom } from '../../../client/online/local-rooms.ts';
import { connectOnlinePage, onlinePage } from '../../../client/online/page-port.ts';
import {
  loadPointsHistoryLeaderboard,
  loadPointsLeaderboard,
  startPointsLeaderboardRefresh,
} from '../../../client/online/points/boards.ts';
import { loadEventCenter } from '../../../client/online/points/event-centre.ts';
import { renderRankedMatchmakingState } from '../../../client/online/points/flow-view.ts';
import { listBattleLobbyRooms, publishRoomToLobby } from '../../../client/online/points/lobby.ts';
import { setRankedBattlePresentation } from '../../../client/online/points/presentation.ts';
import {
  cancelRankedMatchmaking,
  respondRankedMatchAcceptance,
  startRankedMatchmaking,
} from '../../../client/online/points/queue.ts';
import { getRankedMatchmakingEndpoint } from '../../../client/online/points/requests.ts';
import {
  changeRankedState,
  NO_TICKET,
  rankedMatchmakingState,
  restoreRankedMatchmakingState,
} from '../../../client/online/points/state.ts';
import { uiState } from '../../../client/online/state.ts';
import { els } from '../../../client/page/elements.ts';
import { announce } from '../../../client/platform/page-events.ts';
import { RANKED_MATCHMAKING_STORAGE_KEY } from '../../../client/platform/storage-keys.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { readDuelCharacterCard } from '../../../game/duel/fighters/character-card.ts';
import {
  getPointsSeasonStatusText,
  publicIdOf,
  readPointsLeaderboard,
} from '../../../game/online/points/board.ts';
import { scoreAfter } from '../../../game/online/points/scoring.ts';
import { createRoomObject } from '../../../game/online/room/new-room.ts';
import { state } from '../../../game/state/state.ts';
import { damageJson } from '../damage.ts';

/**
 * Vitest lifts the mock factories below above the imports, so what they use has to be created in
 * `hoisted`. `card` is an object so that a test can switch `isForSeason` after the mocks are set
 * up.
 */
const { getRoomState, card } = vi.hoisted(() => ({ getRoomState: vi.fn(), card: { isForSeason: true } }));
vi.mock('../../../client/online/connection/get-room.ts', () => ({ getRoomState }));
// Polling for the room does nothing here. The timers that a test advances are then those of the
// queue and not of a room.
vi.mock('../../../client/online/connection/polling.ts', () => ({ startPolling() {} }));
// The settings pass through unchanged and the server is said to be able to run the queue, so no
// ping appears among the requests.
vi.mock('../../../client/online/connection/handshake.ts', () => ({
  findServer: async (settings: object) => settings,
  ensureRemoteServerCompatibility: async () => ({
    capabilities: { rankedMatchmaking: true, rankedCpuPlanner: true },
  }),
}));
vi.mock('../../../client/login-card/port.ts', () => ({
  loginCard: () => ({
    getCompetitionIdentity: () => ({ cardId: 'CARD', nickname: '末班车', group: '德拉文' }),
    getServerIdentity: () => ({ cardId: 'CARD', accessToken: 'key' }),
    isPointsCompetitionCard: () => card.isForSeason,
    usesLegacyCompetitionRoster: () => card.isForSeason,
    getCharacterCards: () => [],
    ensureRankedCharacterAssessment: async () => ({ ok: true }),
  }),
}));

const ENTRY = {
  backendMode: 'custom_endpoint',
  endpoint: 'http://host.test/online-room',
  characterId: 'a',
} as const;
/**
 * Runs of white space become one space, so the expected texts do not depend on how the markup is
 * indented. A missing element gives undefined.
 */
const textOf = (selector: string) =>
  document.querySelector(selector)?.textContent?.replace(/\s+/g, ' ').trim();
const pointsRoom = (roomId: string) =>
  createRoomObject(roomId, { competitionRoom: true, competitionType: 'points' }, { playerId: 'p_1' }, 1);

/** The answers by the last word of the address. Answers the list of those words, as they are asked. */
function serve(answers: Record<string, () => object | Promise<object>>): string[] {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    // The word is listed before its answer is awaited, so a request still on its way already
    // counts as asked.
    const word = new URL(address).pathname.split('/').at(-1) ?? '';
    asked.push(word);
    // A word without an answer gets `ok: false` under HTTP status 200. `serve({})` is thus a
    // server that refuses everything. A ready `Response` passes untouched, for tests that need
    // their own status or headers.
    const answer = (await answers[word]?.()) ?? { ok: false };
    return answer instanceof Response ? answer : Response.json(answer);
  });
  return asked;
}

beforeAll(() => {
  // The real panel is used, read relative to the directory in which the tests run. The selectors
  // below therefore depend on the site's own markup.
  document.body.innerHTML = readFileSync('site/panels/points.html', 'utf8');
  connectOnlinePage({
    ...onlinePage(),
    render(room) {
      // An ended room is not kept, which is what lets the queue open again after a match that is
      // already over.
      uiState.currentRoom = room?.phase === 'ended' ? null : room;
    },
  });
});
beforeEach(() => {
  vi.useFakeTimers();
  // The queue's state lives in a module and outlasts a test, so status, failures and ticket are
  // reset by hand.
  changeRankedState({ status: 'idle', pollFailures: 0, ...NO_TICKET });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// Against a power of 100, a win with 200 brings 12 points but with 201 only 4. A loss takes 6 and
// stops at 0, so 4 does not become -2. After two earlier meetings a win is worth 3, while a loss
// still costs 6. Beating the machine gives 4.2, and half of that after one meeting.
test.each([
  [30, { outcome: 'win', power: 200 }, 42],
  [30, { outcome: 'win', power: 201 }, 34],
  [30, { outcome: 'loss', power: 900 }, 24],
  [4, { outcome: 'loss', power: 100 }, 0],
  [30, { outcome: 'draw', power: 100 }, 30],
  [30, { outcome: 'win', power: 100, timesMet: 2 }, 33],
  [30, { outcome: 'loss', power: 100, timesMet: 2 }, 24],
  [30, { outcome: 'win', power: 100, isCpu: true }, 34.2],
  [30, { outcome: 'win', power: 100, isCpu: true, timesMet: 1 }, 32.1],
] as const)('%d points after %o are %d', (score, battle, after) => {
  // The row is spread last, so it overrides the defaults of a first meeting with a human.
  expect(scoreAfter(score, { opponentPower: 100, isCpu: false, timesMet: 0, ...battle })).toBe(after);
});

describe('the queue', () => {
  const join = () => ({ ticket: { ticketId: 't1' } });
  const match = { roomId: 'ABC234', participants: { x: { displayName: '盖章的人' } } };
  const offer = () => ({ status: 'requires_acceptance', match });

  test('lies beside the room endpoint, and not on the local backend', async () => {
    // The room's last path segment is replaced whatever its case, and the trailing slash and the
    // query go; '/base' before it has to survive.
    const endpoint = 'https://host.test/base/ONLINE-ROOM/?key=1';
    expect(await getRankedMatchmakingEndpoint('poll', { ...ENTRY, endpoint })).toBe(
      'https://host.test/base/api/ranked-matchmaking/poll',
    );
    await expect(startRankedMatchmaking({ ...ENTRY, backendMode: 'local_mock_backend' })).rejects.toThrow(
      '本地 mock',
    );
    expect(textOf('#pointsMatchmakingStatus')).toContain('本地 mock');
  });

  test('takes nobody whom the card may not field, though the list shows him', async () => {
    const asked = serve({ join });
    // The duel knows character 'a', but the login card offers no characters. He is therefore
    // listed and disabled.
    state.customDuelCards = [readDuelCharacterCard({ characterId: 'a', displayName: '阿布雷' })];
    syncCharacterSelects();
    const select = document.querySelector<HTMLSelectElement>('#pointsMatchCharacterSelect');
    if (select) select.value = 'a'; // chosen while another card was loaded
    expect([select?.value, select?.options[0]?.disabled]).toEqual(['a', true]);
    // With no character named in the call, the choice falls to the select. Its value is 'a', but
    // that option is disabled, so joining is refused before any request.
    const choice = { ...ENTRY, characterId: '', zoneId: 'z' };
    await expect(startRankedMatchmaking(choice)).rejects.toThrow('请选择参赛角色');
    expect(asked).toEqual([]);
  });

  test('waits longer after each failed poll and keeps its ticket', async () => {
    const times: number[] = [];
    // `push` returns the new length, so each error message carries the number of its poll.
    serve({ join, poll: () => ({ ok: false, error: `第 ${times.push(Date.now())} 次。` }) });
    await startRankedMatchmaking(ENTRY);
    expect(textOf('#pointsMatchTimer')).toBe('真人优先 · 30 秒后开放战术人机');
    await vi.advanceTimersByTimeAsync(34_000);
    // The first poll comes after one second. Each failure then adds 1200 ms to the wait, and the
    // sixth wait would be 8400 ms but is capped at 8000. The gaps add up to 32 seconds, so the
    // seventh poll falls at second 33 and the eighth lies beyond the 34 that pass.
    expect(times.slice(1).map((time, index) => time - (times[index] ?? 0))).toEqual([
      2400, 3600, 4800, 6000, 7200, 8000,
    ]);
    expect(textOf('#pointsMatchmakingStatus')).toBe('网络暂时波动：第 7 次。 正在保留队列并自动重试。');
  });

  test.each(['poll', 'accept'])(
    'is left, and open again, when the %s hears that the match lapsed',
    async (late) => {
      const answers = { join, poll: (): object => offer(), accept: offer };
      const asked = serve(answers);
      await startRankedMatchmaking(ENTRY);
      await vi.advanceTimersByTimeAsync(1000);
      // `serve` looks its answers up at each request, so changing this object alters what the
      // running queue hears next. Status 410 says that the ticket is gone.
      Object.assign(answers, { [late]: () => Response.json({ ok: false }, { status: 410 }) });
      if (late === 'accept') await respondRankedMatchAcceptance(true, ENTRY);
      await vi.advanceTimersByTimeAsync(20_000);
      // Twenty seconds later the list has not grown: the polling has stopped instead of trying
      // again as it does after a network failure.
      expect(asked).toEqual(['join', 'poll', late]);
      expect(textOf('#pointsMatchmakingStatus')).toContain('已不在队列中');
      expect(document.querySelector('#pointsStartMatchmakingBtn:not([disabled])')).not.toBeNull();
      expect(sessionStorage.getItem(RANKED_MATCHMAKING_STORAGE_KEY)).toBeNull();
    },
  );

  test('drops an offer that arrives after the cancelling', async () => {
    const asked = serve({
      join,
      // The offer takes 500 ms to arrive. The poll leaves at 1000 ms, the cancelling comes at 1100
      // and the offer at 1500, when it must change nothing.
      poll: () => new Promise((late) => setTimeout(late, 500, offer())),
      cancel: () => ({}),
    });
    await startRankedMatchmaking(ENTRY);
    await vi.advanceTimersByTimeAsync(1100);
    await cancelRankedMatchmaking(ENTRY);
    await vi.advanceTimersByTimeAsync(9000);
    expect([rankedMatchmakingState.status, asked]).toEqual(['cancelled', ['join', 'poll', 'cancel']]);
    expect(sessionStorage.getItem(RANKED_MATCHMAKING_STORAGE_KEY)).toBeNull();
  });

  test('tries the room again when it could not be loaded', async () => {
    const answers = { join, poll: offer, accept: () => ({ status: 'matched', match }) };
    serve(answers);
    // The room fails to load once and is there from then on.
    getRoomState.mockRejectedValueOnce(new Error('断线')).mockResolvedValue(pointsRoom('ABC234'));
    await startRankedMatchmaking(ENTRY);
    await vi.advanceTimersByTimeAsync(1000);
    // From here the poll reports the match as well. The failed entry must leave the polling alive,
    // since the next poll is what leads to the second attempt.
    answers.poll = answers.accept;
    await expect(respondRankedMatchAcceptance(true, ENTRY)).rejects.toThrow('断线');
    await vi.advanceTimersByTimeAsync(2400);
    expect(rankedMatchmakingState.status).toBe('battling');
  });

  test('is open again when the room of a match has ended before it was entered', async () => {
    serve({ join: () => ({ status: 'matched', match }) });
    getRoomState.mockResolvedValue({ ...pointsRoom('ABC234'), phase: 'ended' });
    // The start and the clock run side by side, so a start that waits for a timer can still
    // finish.
    await Promise.all([startRankedMatchmaking(ENTRY), vi.advanceTimersByTimeAsync(1100)]);
    expect(document.querySelector('#pointsStartMatchmakingBtn:not([disabled])')).not.toBeNull();
    expect(document.body.className).not.toContain('ranked-battle-mode');
  });

  test('forgets the opponent of an offer that has run out, and its ticket in a points room', async () => {
    const answers = { join, poll: (): object => offer() };
    serve(answers);
    await startRankedMatchmaking(ENTRY);
    await vi.advanceTimersByTimeAsync(1000);
    // The next poll is refused, so the opponent's name has to make way for the searching text.
    answers.poll = () => ({ ok: false });
    await vi.advanceTimersByTimeAsync(800);
    expect(textOf('#pointsMatchOpponent')).toBe('正在扫描全服队列');
    // Being shown in a points room means that the ticket has served its purpose, so a reload must
    // not take it up again.
    setRankedBattlePresentation(pointsRoom('ABC234'));
    expect(sessionStorage.getItem(RANKED_MATCHMAKING_STORAGE_KEY)).toBeNull();
  });

  // A device clock that is a minute off must not alter the countdown, whereas time spent on the
  // line must. Of 20 seconds, a delay of 5000 ms leaves 15; a delay of 100 ms leaves 19.9, which
  // is shown as 20.
  test.each([
    [-60_000, 100, 20],
    [60_000, 100, 20],
    [-60_000, 5000, 15],
  ])(
    'tells a device that is off by %d ms, after %d ms on the line, of %d seconds',
    async (off, delay, left) => {
      // The time starts on a half second because a Date header holds whole seconds: the fraction
      // lost there must not shift the displayed number.
      vi.setSystemTime(Date.parse('2026-10-31T11:00:00.500Z') + off);
      const answer = () => {
        // Taking the offset away again gives the server's own time, for both the deadline and the
        // header.
        const now = Date.now() - off;
        const acceptanceDeadline = new Date(now + 20_000).toISOString();
        const headers = { Date: new Date(now).toUTCString() };
        return Response.json({ ...offer(), match: { ...match, acceptanceDeadline } }, { headers });
      };
      // The answer is built when the poll is asked and delivered after the delay, so its
      // timestamps are old by that much on arrival.
      serve({ join, poll: () => new Promise((arrive) => setTimeout(arrive, delay, answer())) });
      await startRankedMatchmaking(ENTRY);
      await vi.advanceTimersByTimeAsync(1000 + delay);
      expect(textOf('#pointsMatchTimer')).toBe(`请在 ${left} 秒内确认`);
    },
  );

  test('is taken up again after a reload, however its record was damaged', async () => {
    serve({ join, poll: offer });
    await startRankedMatchmaking(ENTRY);
    await vi.advanceTimersByTimeAsync(1000);
    const stored = sessionStorage.getItem(RANKED_MATCHMAKING_STORAGE_KEY) ?? '';
    // Clears the memory as a reload would. The record in the session storage must outlast this,
    // since the restoring reads it from there.
    changeRankedState({ status: 'idle', ...NO_TICKET });
    expect(restoreRankedMatchmakingState()).toMatchObject({ status: 'requires_acceptance', ticketId: 't1' });
    const random = seededRandom(7);
    // The fixed seed repeats the same 200 damages on each run. Neither restoring nor drawing may
    // throw, and `how` names the damage when a check fails.
    for (let trial = 0; trial < 200; trial++) {
      const { json, how } = damageJson(stored, random);
      sessionStorage.setItem(RANKED_MATCHMAKING_STORAGE_KEY, json);
      restoreRankedMatchmakingState();
      renderRankedMatchmakingState();
      expect(textOf('.arrival'), how).not.toMatch(/NaN|undefined/);
    }
  });
});

describe('the boards', () => {
  // The time left is counted from the server's clock when the reply has one: 2 days and 5.5 hours
  // become 2天 5小时, rounded down. A deadline in the past gives zero, not a negative time. An empty
  // list of promoted players still means that the list exists.
  test.each([
    [{ season: { permanent: true, closed: true } }, '常规赛季已开启'],
    [{ promotedEntries: [] }, '晋级名单已生成'],
    [{ currentSeason: { status: 'closed' } }, '积分变动已截止'],
    [{ serverNow: '2026-01-01T00:00Z', season: { deadlineAt: '2026-01-03T05:30Z' } }, '2天 5小时'],
    [{ season: { deadlineAt: '2001-01-01' } }, '0天 0小时'],
    [{}, '未设置'],
  ])('%j says %s', (reply, said) => {
    expect(getPointsSeasonStatusText(readPointsLeaderboard(reply), Date.now())).toContain(said);
  });

  test('show thirty rows, mark the own one, and outlast a failure', async () => {
    // The nickname contains markup and the score a fraction. Together with 44 empty entries this
    // makes 45 rows, of which the list shows 30.
    const own = { cardId: publicIdOf('CARD'), nickname: '<i>末班车</i>', score: 1234.6 };
    const totalEntries = [own, ...Array.from({ length: 44 }, () => ({}))];
    const seasonOptions = [{ id: 's1', archived: true }, { id: 's2' }];
    serve({ 'points-leaderboard': () => ({ totalEntries, seasonOptions }) });
    await loadPointsLeaderboard();
    // The large figure is rounded to 1235, while the row in the list keeps 1234.6.
    expect(textOf('#pointsCurrentScoreValue')).toBe('1235');
    await loadPointsHistoryLeaderboard();
    // The history picks 's1', the season that is marked as archived, and counts all 45 entries.
    expect(textOf('#pointsHistoryStatus')).toBe('s1 · 45 条记录 · 只读归档');
    serve({});
    await loadPointsLeaderboard();
    expect(textOf('#pointsCompetitionStatus')).toBe('积分榜读取失败：200');
    // The failed reading changes the status line but leaves the thirty rows standing.
    expect(document.querySelectorAll('#pointsTotalLeaderboardList li')).toHaveLength(30);
    // The tags appear as text, so the nickname was not parsed as HTML. The missing group and the
    // missing counts have fallen back to defaults.
    expect(textOf('#pointsTotalLeaderboardList .own')).toBe('1 <i>末班车</i>未分群 1234.6 分0 胜 / 0 战');
  });

  test('are read again for another card, while somebody sees them', () => {
    const asked = serve({});
    startPointsLeaderboardRefresh();
    // Hidden comes first: no request may have been made by then. Nothing is awaited before the
    // check, so the visible case must send its request during the announcement itself.
    for (const isHidden of [true, false]) {
      els.pointsPanel?.toggleAttribute('hidden', isHidden);
      announce('vesk-login-card-changed', { hadCard: false });
      expect(asked).toEqual(isHidden ? [] : ['points-leaderboard']);
    }
  });
});

// The draws left are 60 less those used and never below zero, so 70 used give 0/60. The roster
// size comes from `characterCount` or from the list of characters. Building stays open at 4/5 even
// with no draws left, but is closed by a pause, by a full roster or by a missing card.
test.each([
  [{ paused: false }, { drawCount: 70, characterCount: 4 }, '构筑：4/5 · 剩余抽数：0/60', true],
  [{ paused: true }, { drawCount: 1 }, '构筑：0/5 · 剩余抽数：59/60', false],
  [{}, { characters: [1, 2, 3, 4, 5] }, '构筑：5/5 · 剩余抽数：60/60', false],
  [{}, undefined, '可在登录页直接登记第二赛季标准比赛卡。', false],
])('the season %j with the card %j', async (season, card, progress, mayBuild) => {
  serve({
    // The page asks for the season under 'state' and for the card under its id, which the mocked
    // login card gives as 'CARD'.
    state: () => ({ phase: 'registration_qualifier', ...season }),
    CARD: () => ({ ok: !!card, card }),
  });
  await loadEventCenter({ quiet: true });
  expect(textOf('#eventCenterCardDetails p')).toBe(progress);
  expect(document.querySelector('#eventCenterOpenWheelBtn:not([disabled])') !== null).toBe(mayBuild);
});

test('a plain card has no draws and no roster to build', async () => {
  card.isForSeason = false;
  serve({ state: () => ({ phase: 'registration_qualifier' }), CARD: () => ({ card: { drawCount: 0 } }) });
  await loadEventCenter({ quiet: true });
  // Set back before the checks, so that a failed one does not leave later tests with a plain card.
  card.isForSeason = true;
  expect(textOf('#eventCenterCardDetails p')).toBe('可在登录页直接登记第二赛季标准比赛卡。');
  expect(document.querySelector('#eventCenterOpenWheelBtn:not([disabled])')).toBeNull();
});

test('no damaged answer breaks the page', async () => {
  const entry = { cardId: 'CARD', nickname: '<img>', group: '<img>', score: 9, winCount: 1, dailyGain: 2 };
  // One reply that serves all the endpoints at once: boards, event centre, card, queue and lobby
  // each find their fields in it. Free texts are `<img>`, so any that reaches the page unescaped
  // would create an element.
  const whole = JSON.stringify({
    season: { deadlineAt: '2030-01-01', label: '<img>' },
    seasonOptions: [{ id: '"><img>', archived: true }],
    totalEntries: [entry],
    dailyGainEntries: [entry],
    phase: '<img>',
    stats: { entrants: 2 },
    card: { ...entry, drawCount: 3, characters: [] },
    status: 'requires_acceptance',
    ticket: { ticketId: 't1' },
    match: { participants: { x: { displayName: '<img>' } }, acceptanceDeadline: '2030-01-01' },
    humanWaitMs: 5000,
    rooms: [{ roomId: 'ABC234', ownerName: '<img>', playerCount: 1 }],
  });
  const random = seededRandom(3);
  for (let trial = 0; trial < 150; trial++) {
    const { json, how } = damageJson(whole, random);
    // A body can be read only once, so each fetch gets a new `Response`. The text may no longer be
    // valid JSON, which the page has to bear as well.
    vi.stubGlobal('fetch', async () => new Response(json));
    await loadPointsLeaderboard();
    await Promise.all([loadPointsHistoryLeaderboard(), loadEventCenter(), listBattleLobbyRooms(ENTRY)]);
    // A refused start is fine here; what counts is the text it leaves on the page. The second that
    // follows lets the first poll run on the damaged reply.
    await startRankedMatchmaking(ENTRY).catch(() => null);
    await vi.advanceTimersByTimeAsync(1000);
    // Besides raw values, the pattern catches fragments of JavaScript's own error messages, which
    // must not reach the player.
    expect(textOf('#pointsPanel'), how).not.toMatch(/NaN|undefined|Infinity|\[object|Cannot|is not/);
    expect(document.querySelector('img'), how).toBeNull();
  }
});

test('only its owner publishes a room to the local lobby, and the same button withdraws it', async () => {
  const local = { backendMode: 'local_mock_backend' } as const;
  const { roomId } = writeLocalRoom(pointsRoom('XYZ789'));
  // The page holds no room, and p_2 does not own the stored one, so publishing is refused.
  // Changing the id to that of the owner is all it takes for the same call to succeed.
  Object.assign(uiState, { currentRoom: null, playerId: 'p_2' });
  await expect(publishRoomToLobby(roomId, local)).rejects.toThrow('请先成功创建积分赛房间');
  uiState.playerId = 'p_1';
  await publishRoomToLobby(roomId, local);
  expect(await listBattleLobbyRooms(local)).toMatchObject([{ roomId, playerCount: 1 }]);
  // The second call finds the room published and takes it back, resetting the time to 0. The
  // status line then reports an empty lobby.
  expect(await publishRoomToLobby(roomId, local)).toMatchObject({
    lobbyPublished: false,
    lobbyPublishedAt: 0,
  });
  expect(textOf('#pointsBattleLobbyStatus')).toBe('暂无已发布房间。');
});
