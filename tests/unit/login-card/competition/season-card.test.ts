// @vitest-environment happy-dom
// A season card on the shipped wheel, with the real server behind it.
import { readdirSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import { recordOf } from '../../../../game/base/json.ts';
import { randomPick, seededRandom } from '../../../../game/base/random.ts';
import type { LoginCardPayload } from '../../../../game/login-card/types.ts';
import {
  ANSWER_LOST,
  AWAY,
  alerts,
  connectPage,
  lateAnswer,
  line,
  loadWithAccount,
  namesOnServer,
  page,
  server,
} from '../server/connected-page.ts';

connectPage();

/**
 * Replaced before each test, so helpers such as touch and reload must read it when they are called
 * and not keep an earlier one.
 */
let wheel: Awaited<ReturnType<typeof openWheel>>;
let payload: LoginCardPayload;
/** Aborted after each test, whose page must not answer to the next one's events. */
let listening = new AbortController();

async function openWheel() {
  const folder = {
    ...(await import('../../../../client/login-card/competition/draft-ending.ts')),
    ...(await import('../../../../client/login-card/competition/draft-guard.ts')),
    ...(await import('../../../../client/login-card/competition/draw-cycle.ts')),
    ...(await import('../../../../client/login-card/competition/draw-quota.ts')),
    ...(await import('../../../../client/login-card/competition/mode-switches.ts')),
    ...(await import('../../../../client/login-card/session/news.ts')),
    ...(await import('../../../../client/wheel/review/debug-entry.ts')),
    ...(await import('../../../../game/life-wheel/ports.ts')),
    ...(await import('../../../../game/state/life-wheel-run.ts')),
  };
  (await import('../../../../scripts/lives/life.ts')).openDocuments();
  // The wheel is joined to the real competition functions: drawing asks for quota and a paid
  // cycle, and a finished life goes through the store function to the server. Only the
  // surroundings are simplified, with no draft storage, no waiting time and seeded luck.
  folder.connectLifeWheel({
    draftStorage: null,
    random: seededRandom(1), // one life in seven hundred ends without a grade
    timing: { wait: async () => {} },
    page: { alert: window.alert },
    competition: {
      isRosterOpen: folder.isCompetitionRosterOpen,
      ensureDrawQuota: folder.ensureCompetitionDrawQuotaAvailable,
      ensureDrawCycle: folder.ensurePointsCompetitionDrawCycleStarted,
      storeCurrentResult: folder.storeCurrentWheelResultToCompetitionCard,
      finishStoredResult: async () => folder.finalizeCompetitionStorePostFlow(),
      isDraftFresh: folder.isCompetitionDraftRunFresh,
      restartDraftForCurrentSlot: folder.startCompetitionDraftRunForCurrentSlot,
    },
  });
  // An AbortController has a property named signal, so the controller itself can serve as the
  // options object. Aborting it removes this listener.
  document.addEventListener('vesk-login-card-auth-changed', folder.syncCompetitionModeUi, listening);
  return {
    ...folder,
    ...(await import('../../../../game/life-wheel/run/automatic.ts')),
    ...(await import('../../../../game/life-wheel/run/drawing.ts')),
    ...(await import('../../../../game/state/state.ts')),
  };
}

beforeEach(async () => {
  sessionStorage.clear();
  // The new controller must exist before openWheel, which registers its listener with it. An
  // aborted one would keep the listener from being added at all.
  listening = new AbortController();
  wheel = await openWheel();
  const identity = { cardId: 'wish', competitionId: 'frostrend-season-2', group: '德拉文' };
  const competition = recordOf(
    (await page.requestPointsCompetitionServerForIdentity('create', identity)).data?.card,
  );
  // The login card takes the competition card's id as its owner, so both name the same account.
  // The session is saved next because reload restores it from there.
  payload = await loadWithAccount({ ownerId: competition.cardId, competition });
  page.persistSession();
  wheel.syncCompetitionModeUi();
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => listening.abort();
});

/**
 * Starts and pays for a draw cycle without playing anything. Tests use it to separate the payment
 * from the life that follows.
 */
const touch = () =>
  wheel.ensurePointsCompetitionDrawCycleStarted({ reason: 'first-draw', taskNodeId: '', taskTitle: '' });

/**
 * The first drawCurrent pays and starts the life, the flow then runs on to the grade, and the
 * second drawCurrent stores the result. Storing leaves the wheel ready for the next life, so calls
 * can follow each other directly.
 */
async function drawCharacter(): Promise<void> {
  await wheel.drawCurrent();
  expect(wheel.runCompetitionFlowToGrade()).toMatchObject({ atGrade: true });
  await wheel.drawCurrent();
}

/** The life on the wheel is gone; the tab has kept the card. */
async function reload(): Promise<void> {
  // The card has to be back before the news of the login is sent, since the listeners read it.
  // Resetting the run in between drops the records and the paid flag, as a real reload would, and
  // the sync then fetches the server's counts.
  page.restoreSession();
  Object.assign(wheel.state, wheel.lifeWheelRunSlice());
  wheel.dispatchAuthChanged();
  await page.card.syncPointsCompetitionCardFromServer({ status: false });
}

/**
 * Asks the server each time and not the page's copy, because the two differ while an answer is
 * lost or late.
 */
async function drawsOnServer(): Promise<unknown> {
  return recordOf((await page.card.requestPointsCompetitionServer('sync')).data?.card).drawCount;
}

test('five lives become five characters for five draws', async () => {
  for (let slot = 1; slot <= 5; slot += 1) await drawCharacter();
  expect(alerts).toEqual([
    ...[1, 2, 3, 4].map((slot) => `第 ${slot} 名角色已存入比赛卡，已重启转盘流程。`),
    '5名角色抽取完成，已达到抽取上限。角色仅能改名，请下载比赛卡。',
  ]);
  expect([line.count('/draw'), await drawsOnServer()]).toEqual([5, 5]);
  expect(await namesOnServer(payload)).toHaveLength(5);
  // The slot number is also the fourth part of the draw id when it is split at the dashes. Both it
  // and the index on the character must run from 1 to 5 without a gap.
  expect(
    payload.characters.map(({ drawId, card }) => [drawId?.split('-')[3], card.competitionDraftIndex]),
  ).toEqual([1, 2, 3, 4, 5].map((slot) => [String(slot), slot]));
  expect(wheel.state.records).toEqual([]);
});

test('a lost answer and a double tap cost one draw; an abandoned life is not given back', async () => {
  line.disturb('/draw', ANSWER_LOST);
  await wheel.drawCurrent();
  expect([alerts.length, wheel.state.records]).toEqual([1, []]);
  await Promise.all([touch(), touch()]);
  // Three requests went out, the lost one and one for each tap, yet the server counts one draw.
  // That works only if the repeats are recognised as the same draw.
  expect([line.count('/draw'), await drawsOnServer()]).toEqual([3, 1]);
  // Giving up a paid life ends its claim. The next touch is a new draw, and the count goes from 1
  // to 2.
  wheel.abandonCurrentCompetitionDraw();
  await touch();
  expect(await drawsOnServer()).toBe(2);
});

test('the answer for an abandoned life neither pays for the next nor draws for it', async () => {
  const late = lateAnswer();
  line.disturb('/draw', late.disturbance);
  const first = wheel.drawCurrent();
  // By now the server has dealt with the request while its answer is still held back. Abandoning
  // at this point makes the answer arrive for a life that no longer exists.
  await late.handled;
  wheel.abandonCurrentCompetitionDraw();
  late.arrive();
  await first;
  const { flags, records } = wheel.state;
  // The late answer must leave the new life alone. If it set the paid flag, that life would be
  // played without a draw of its own.
  expect([flags.pointsCompetitionDrawCycleDebited, records]).toEqual([undefined, []]);
});

test('a copied tab pays for its own life, though it has copied the note of a lost answer', async () => {
  line.disturb('/draw', ANSWER_LOST);
  await wheel.drawCurrent();
  // The copy is taken while the note of the lost answer is still in the session storage, as when a
  // browser duplicates a tab. The first tab then uses the note up before the copy is put back.
  const copied = { ...sessionStorage };
  await wheel.drawCurrent();
  Object.assign(sessionStorage, copied);
  await reload();
  await wheel.drawCurrent();
  // Reusing the copied note would let two lives share one draw, and the server's count would stay
  // at 1.
  expect([wheel.state.flags.pointsCompetitionDrawCycleDebited, await drawsOnServer()]).toEqual([true, 2]);
});

test('a life on its way to the card is not abandoned any more', async () => {
  await touch();
  wheel.runCompetitionFlowToGrade();
  const late = lateAnswer();
  line.disturb('/characters/login_', late.disturbance);
  const storing = wheel.drawCurrent();
  await late.handled;
  // The character is already on its way to the server. Abandoning it now could leave it stored
  // although the page has dropped it, so the request is refused and the storing goes on.
  wheel.abandonCurrentCompetitionDraw();
  late.arrive();
  await storing;
  expect(alerts).toEqual([
    '这名角色正在存入比赛卡，已经不能取消。',
    '第 1 名角色已存入比赛卡，已重启转盘流程。',
  ]);
});

test.each([
  ['was lost', ANSWER_LOST],
  [
    'came from a proxy',
    (send: () => Promise<Response>) => send().then(() => new Response('', { status: 504 })),
  ],
])(
  'the last draw is played to its end, though its answer %s, and then nothing is sent',
  async (_case, fault) => {
    // Uses up 59 draws, each under its own id, so that the disturbed one is the 60th and last.
    for (let draw = 1; draw < 60; draw += 1)
      await page.requestPointsCompetitionServer('draw', { drawId: `d${draw}` });
    line.disturb('/draw', fault);
    await wheel.drawCurrent();
    await reload();
    // The array is shared with the helper that fills it, so it is emptied in place.
    alerts.length = 0;
    await drawCharacter();
    await wheel.drawCurrent();
    expect(alerts).toEqual([
      '第 1 名角色已存入比赛卡，已重启转盘流程。',
      '这张比赛卡已经达到 60 次抽取上限。',
    ]);
    // 59 direct draws, the disturbed one and its repetition make 61 requests. The attempt after
    // that is refused on the page, without a 62nd.
    expect([line.count('/draw'), wheel.state.records]).toEqual([61, []]);
  },
);

test('a character that the server missed stays, and the next life brings it along', async () => {
  await touch();
  wheel.runCompetitionFlowToGrade();
  line.disturb('/characters/login_', AWAY);
  await wheel.drawCurrent();
  // Nothing is lost when the upload fails: the character stays on the page's card, and the wheel
  // is cleared for the next life. The server catches up below, where one more life brings it to
  // two characters.
  expect([alerts, wheel.state.records, payload.characters.length]).toEqual([
    [expect.stringContaining('这名角色已留在登录卡里')],
    [],
    1,
  ]);
  await drawCharacter();
  expect([(await namesOnServer(payload)).length, await drawsOnServer()]).toEqual([2, 2]);
});

/** What another device does with the card. The page hears of it with the server's next answer. */
async function storeElsewhere(...names: string[]): Promise<void> {
  for (const characterId of names)
    await page.requestPointsCompetitionServer('upsertCharacter', { entry: { card: { characterId } } });
}

test('a life that is paid for is stored, whatever another device does with its slot', async () => {
  // Paid while the card was empty, so this life was meant for slot 1. With two characters stored
  // from elsewhere it ends up as number 3, and still for one draw.
  await touch();
  await storeElsewhere('甲', '乙');
  await page.card.syncPointsCompetitionCardFromServer();
  await drawCharacter();
  expect([alerts, await drawsOnServer()]).toEqual([['第 3 名角色已存入比赛卡，已重启转盘流程。'], 1]);

  await touch();
  await storeElsewhere('丙', '丁');
  await page.card.syncPointsCompetitionCardFromServer();
  await drawCharacter();
  // Now the card holds 3 + 2 = 5 characters and the paid life has no slot. It waits on the wheel
  // until one is deleted, and the next drawCurrent stores it without a further draw.
  expect(alerts.at(-1)).toContain('先到登录卡管理里删去一个角色');
  await page.requestPointsCompetitionServer('deleteCharacters', { characterIds: ['甲'] });
  await page.card.syncPointsCompetitionCardFromServer();
  await wheel.drawCurrent();
  expect([(await namesOnServer(payload)).length, await drawsOnServer()]).toEqual([5, 2]);
});

test('who stores a moment after another device has filled the card keeps both characters', async () => {
  await touch();
  // There is no sync after this, so the page still believes that the card is empty and only the
  // server knows better.
  await storeElsewhere('甲', '乙', '丙', '丁', '戊');
  await drawCharacter();
  expect(alerts.at(-1)).toContain('这名角色已留在登录卡里，删去一个旧角色后会自动补传');
  page.deleteCharactersLocally(payload, ['甲']);
  await page.enqueueLoginCardServerSync(payload);
  // Deleting 甲 makes room, and the same sync brings the waiting character along: 5 - 1 + 1 = 5,
  // still for the single draw.
  expect([(await namesOnServer(payload)).length, await drawsOnServer()]).toEqual([5, 1]);
});

test('no draw is paid on a card that another device has filled, and the wheel is free for a regular life', async () => {
  await storeElsewhere('甲', '乙', '丙', '丁', '戊');
  await wheel.drawCurrent();
  expect([alerts, await drawsOnServer()]).toEqual([['这张卡最多存 5 个角色。'], 0]);
  // A run key left behind would mark the next life as a competition draft, although the server has
  // refused the draw.
  expect(wheel.state.flags.competitionDraftRunKey).toBeUndefined();
});

test('a life begun by hand is stored like any other, and takes over a draw that nobody has played', async () => {
  await drawCharacter();
  // The server has counted this draw although the page never heard of it. The life begun by hand
  // has to take it over, or the count would be 3 for two characters.
  line.disturb('/draw', ANSWER_LOST);
  await wheel.drawCurrent();
  wheel.handleRestartButtonClick();
  await drawCharacter();
  expect([alerts.at(-1), await drawsOnServer()]).toEqual(['第 2 名角色已存入比赛卡，已重启转盘流程。', 2]);
});

test.each([1, 2, 3, 4, 5])('in whatever order things happen, each life costs one draw (%i)', async (seed) => {
  const random = seededRandom(seed);
  // Holds the flags objects themselves, since each life has its own. Several draws within one life
  // add the same object and count once, and regular lives without a run key are left out.
  const lives = new Set<object>();
  const countUsage = (counter: string): void => {
    const { flags } = wheel.state;
    if (counter === 'draws' && flags.competitionDraftRunKey) lives.add(flags);
  };
  wheel.connectLifeWheel({ countUsage });
  // Deletes on the server what the page has loaded, from the front. The page's own list stays as
  // it is until its next answer from there.
  const deleteElsewhere = (count: number) => {
    const characterIds = page.loadedCard()?.characters.map(({ characterId }) => characterId);
    return page.requestPointsCompetitionServer('deleteCharacters', {
      characterIds: characterIds?.slice(0, count),
    });
  };
  // Drawn with the same seeded generator as the names below, so a failing order can be repeated
  // from its seed.
  const events = [
    wheel.drawCurrent,
    () => Promise.all([wheel.drawCurrent(), wheel.drawCurrent()]),
    async () => (await touch()).ok && wheel.runCompetitionFlowToGrade(),
    wheel.abandonCurrentCompetitionDraw,
    wheel.handleRestartButtonClick,
    reload,
    () => storeElsewhere(`乙${random()}`),
    () => deleteElsewhere(1),
    page.card.syncPointsCompetitionCardFromServer,
    () => line.disturb('/draw', ANSWER_LOST),
    () => line.disturb('/characters/login_', ANSWER_LOST),
  ];
  for (let step = 0; step < 40; step += 1) await randomPick(random, events)?.();

  // A draw whose answer was lost goes to the next life.
  line.disturbances = [];
  // Makes room first, since a full card would refuse the closing draw. The reload then lets the
  // page hear of the deletion and drops any unfinished life.
  await page.card.syncPointsCompetitionCardFromServer();
  await deleteElsewhere(5);
  await reload();
  await wheel.drawCurrent();
  expect(await drawsOnServer()).toBe(lives.size);
  expect(alerts).not.toContainEqual(expect.stringContaining('来自旧浏览器缓存'));
});

test('the regular life waits until the season card has gone, and no season life takes its place', async () => {
  // A storage in memory with one place for one text. The test can thus see whether a season life
  // has overwritten the regular one.
  let stored: string | null = null;
  wheel.connectLifeWheel({
    draftStorage: {
      read: () => stored,
      write(text) {
        stored = text;
        return true;
      },
      remove() {
        stored = null;
      },
    },
  });
  page.beginGuestSession();
  wheel.dispatchAuthChanged();
  await wheel.drawCurrent();
  const [{ result } = {}] = wheel.state.records;
  const regular = stored;

  page.beginCardSession(payload, null);
  wheel.dispatchAuthChanged();
  await drawCharacter();
  // This leaves a season life unfinished on the wheel, which is the moment when a draft would
  // normally be saved.
  await wheel.drawCurrent();
  expect(stored).toBe(regular);
  page.beginGuestSession();
  wheel.dispatchAuthChanged();
  expect(wheel.state.records).toMatchObject([{ result }]);
});

test('each life that ends with a change of cards is told of, and the notice goes with the card', async () => {
  document.body.innerHTML = '<aside id="storageNotice" hidden><div role="alert"></div></aside>';
  // The selector skips a hidden notice, so undefined means that the player sees none.
  const readNotice = () => document.querySelector<HTMLElement>('#storageNotice:not([hidden])')?.textContent;
  // The second round shows that the notice is not a one-time message and that the first one has
  // really been taken away.
  for (let time = 0; time < 2; time += 1) {
    await touch();
    page.beginGuestSession();
    wheel.dispatchAuthChanged();
    expect(readNotice()).toBeUndefined();
    page.beginCardSession(payload, null);
    wheel.dispatchAuthChanged();
    expect(readNotice()).toContain('没抽完的那一生已经结束');
  }
});

// The limit itself is not a low score: 29.9999 is reported and 30 is not. The folder on the server
// appears with the first report, so its absence shows that nothing arrived.
test.each([
  [29.9999, true],
  [30, false],
])('a life of score %s is reported: %s', async (gradeEffectiveScore, isReported) => {
  const { submitLowScoreRecordForCurrentWheel } = await import(
    '../../../../client/login-card/competition/low-score.ts'
  );
  await touch();
  wheel.state.flags.gradeEffectiveScore = gradeEffectiveScore;
  const result = await submitLowScoreRecordForCurrentWheel();
  expect([result.ok, readdirSync(server.dataFolder).includes('low-scores')]).toEqual([
    isReported,
    isReported,
  ]);
});
