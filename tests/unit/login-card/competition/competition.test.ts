// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import type { LoginCard } from '../../../../client/login-card/port.ts';
import { normalizeCompetitionInfo } from '../../../../game/login-card/competition-info.ts';

/**
 * This card has no cardType, so it counts as a classic one. Its draft key is made of name and
 * serial, as in 'competition-draft|霜裂杯|7||1', while the points card below is known by its cardId
 * and group.
 */
const CARD = { name: '霜裂杯', serial: 7 };
const POINTS_CARD = { cardId: 'card-9', group: '德拉文', cardType: 'pointsCompetition' } as const;

/**
 * A field that is left out has a meaning of its own: no info is no competition card, and no
 * remaining gives null for the draws left. The debug table also asks whether the key 'admin' is
 * present at all.
 */
interface Situation {
  info?: { name?: string; serial?: number; cardType?: string };
  stored?: number;
  remaining?: number;
  admin?: boolean;
  session?: boolean;
}

/** Logs a card in. Without data about a competition it is an ordinary one. */
function logIn({ info, stored = 0, remaining, admin = false, session = false }: Situation): LoginCard {
  // A later logIn puts a new object in the global. Tests do this without opening the page again,
  // so the page modules have to look the card up at the time of each call.
  const card: LoginCard = {
    isCompetitionCard: () => info !== undefined,
    isPointsCompetitionCard: () => info?.cardType === 'pointsCompetition',
    isCompetitionRosterComplete: () => stored >= 5,
    getCompetitionCharacterCount: () => stored,
    getCharacterLimit: () => 5,
    getCompetitionInfo: () => normalizeCompetitionInfo(info),
    getPointsCompetitionDrawLimit: () => 60,
    // With ?? a remaining of 0 stays 0, which is the used-up quota. With || it would turn into
    // null and look like a card without a known quota.
    getPointsCompetitionDrawRemaining: () => remaining ?? null,
    isAdmin: () => admin,
    hasAuthenticatedAdminSession: async () => ({ ok: session }),
    runAdminLoginCardMaintenance: vi.fn(),
  };
  vi.stubGlobal('VeskLoginCard', card);
  return card;
}

const alerts = vi.fn();

async function openPage() {
  // Modules keep their state between imports, so the registry is emptied first. The imports that
  // follow share one new registry, which makes the state returned here the same object that the
  // guard and the quota work on.
  vi.resetModules();
  const [guard, quota, switches, { state }, { connectLifeWheel }] = await Promise.all([
    import('../../../../client/login-card/competition/draft-guard.ts'),
    import('../../../../client/login-card/competition/draw-quota.ts'),
    import('../../../../client/login-card/competition/mode-switches.ts'),
    import('../../../../game/state/state.ts'),
    import('../../../../game/life-wheel/ports.ts'),
  ]);
  const beginLife = vi.fn();
  // The counter port is told of more than one kind of usage. Filtering for 'flowStarts' makes
  // beginLife count begun lives alone.
  connectLifeWheel({ countUsage: (counter) => counter === 'flowStarts' && beginLife() });
  return { ...guard, ...quota, ...switches, state, beginLife };
}

// The page is built anew because the tests change its buttons, texts and classes. The toggle
// starts out checked, as it is when a browser reports the change of a user who has just switched
// it on.
beforeEach(() => {
  alerts.mockClear();
  vi.stubGlobal('alert', alerts);
  document.body.className = '';
  document.body.innerHTML = `
    <button class="tab" data-tab="run"></button>
    <span id="competitionDrawQuotaLabel" hidden></span>
    <div id="wheelArea"><button data-choice="0"></button></div>
    <button id="drawBtn">抽取</button>
    <button id="competitionAutoGradeBtn" hidden></button><button id="competitionStoreGradeBtn" hidden></button>
    <input type="checkbox" id="debugToggle" checked />`;
});

const button = (id: string): HTMLButtonElement => {
  const found = document.getElementById(id);
  if (!(found instanceof HTMLButtonElement)) throw new Error(`The page has no button ${id}`);
  return found;
};

// The slot is the number of stored characters plus one: 3 stored give slot 4. At the limit of 5 no
// slot is left, and the key is empty with slot 0, the same as without a card.
test.each([
  ['no card', undefined, '', 0],
  ['a new classic card', { info: CARD }, 'competition-draft|霜裂杯|7||1', 1],
  ['a classic card with three characters', { info: CARD, stored: 3 }, 'competition-draft|霜裂杯|7||4', 4],
  ['a full card', { info: CARD, stored: 5 }, '', 0],
  ['a points card', { info: POINTS_CARD, stored: 1 }, 'competition-draft|card-9|德拉文||2', 2],
] satisfies [string, Situation | undefined, string, number][])(
  '%s has its draft key and slot',
  async (_name, situation, key, slot) => {
    if (situation) logIn(situation);
    const page = await openPage();
    expect([page.getCompetitionDraftRunKey(), page.getCompetitionDraftSlotNumber()]).toEqual([key, slot]);
    expect(page.startCompetitionDraftRunForCurrentSlot()).toMatchObject(
      key ? { ok: true, restarted: true, key } : { ok: false, reason: 'not-competition-draft' },
    );
  },
);

test('only a life begun for this card can be stored, into whichever slot is free by then', async () => {
  logIn({ info: CARD });
  const page = await openPage();
  const stale = expect.stringContaining('来自旧浏览器缓存');
  // Logging in is not enough. Until a run has been started for the card, whatever is on the wheel
  // counts as left over from before, and storing it is refused.
  expect(page.validateCompetitionDraftForStore()).toEqual({ ok: false, message: stale });
  page.startCompetitionDraftRunForCurrentSlot();
  const key = 'competition-draft|霜裂杯|7||1';
  expect(page.validateCompetitionDraftForStore()).toEqual({ ok: true, key, slot: 1 });
  // Starting again for the same key must not throw away a life in progress; only force does that.
  // So three starts make two lives, the first and the forced one.
  expect(page.startCompetitionDraftRunForCurrentSlot()).toEqual({ ok: true, unchanged: true, key });
  expect(page.startCompetitionDraftRunForCurrentSlot({ force: true })).toMatchObject({ restarted: true });
  expect(page.beginLife).toHaveBeenCalledTimes(2);

  // A draft that was restored from storage makes the run stale even though its key still fits.
  // Removing the mark makes the same run valid again.
  page.state.restoredLifeWheelDraft = { savedAt: '', buildVersion: '', recordCount: 3 };
  expect(page.isCompetitionDraftRunFresh()).toBe(false);
  page.state.restoredLifeWheelDraft = null;
  // The key was made for slot 1, but the card now holds one character. The run stays valid and the
  // slot is worked out afresh as 2, so the slot part of the key does not bind the life.
  logIn({ info: CARD, stored: 1 });
  expect(page.validateCompetitionDraftForStore()).toMatchObject({ ok: true, slot: 2 });
  // Serial 71 begins with the 7 of the first card. Comparing keys by a bare prefix would take
  // 'competition-draft|霜裂杯|7' for a match, so the separator after the serial has to count too.
  logIn({ info: { ...CARD, serial: 71 } });
  expect(page.validateCompetitionDraftForStore()).toEqual({ ok: false, message: stale });
  logIn({ info: CARD, stored: 5 });
  expect(page.validateCompetitionDraftForStore()).toMatchObject({ message: '这张比赛卡已经存入 5 名角色。' });
  logIn({});
  expect(page.validateCompetitionDraftForStore()).toMatchObject({ message: '请先使用比赛卡登录。' });
});

test('a points card without draws stands still, unless the draw is already paid for', async () => {
  logIn({ info: POINTS_CARD, remaining: 0 });
  const page = await openPage();
  expect(page.ensureCompetitionDrawQuotaAvailable()).toBe(false);
  // The second call is silent but gives the same refusal, which is why the list of alerts below
  // holds a single message after two calls.
  expect(page.ensureCompetitionDrawQuotaAvailable({ alert: false })).toBe(false);
  expect(alerts.mock.calls).toEqual([['这张比赛卡已经达到 60 次抽取上限。']]);
  expect(document.getElementById('competitionDrawQuotaLabel')).toMatchObject({
    hidden: false,
    textContent: '剩余抽数 0/60',
  });
  expect(button('drawBtn')).toMatchObject({ disabled: true, textContent: '抽数已达上限' });
  expect(document.querySelector('[data-choice]:not(:disabled)')).toBeNull();

  page.startCompetitionDraftRunForCurrentSlot();
  // The flag says that the current life has already been debited. With 0 draws remaining the guard
  // then still returns true, because the quota limits new draws and not the end of a paid one.
  page.state.flags.pointsCompetitionDrawCycleDebited = true;
  expect(page.applyCompetitionDrawQuotaGuard()).toBe(true);
  expect(button('competitionAutoGradeBtn').disabled).toBe(false);
  // Whatever the block noted on the button has to be gone once it is lifted, or a later sync could
  // work from old notes.
  expect(button('drawBtn').dataset).toEqual({});
});

test('an ordinary player has no quota and both competition buttons', async () => {
  const page = await openPage();
  page.syncCompetitionModeUi();
  expect(page.getCompetitionDrawQuota()).toBeUndefined();
  expect(document.body.className).toBe('');
  for (const id of ['competitionAutoGradeBtn', 'competitionStoreGradeBtn'])
    expect(button(id)).toMatchObject({ hidden: false, disabled: false });
  expect(page.beginLife).not.toHaveBeenCalled();
});

test('logging a new competition card in begins its first draft on the wheel page', async () => {
  logIn({ info: CARD });
  const page = await openPage();
  page.state.debugMode = true;
  const openRunTab = vi.fn();
  document.querySelector('.tab')?.addEventListener('click', openRunTab);
  page.syncCompetitionModeUi();
  expect([...document.body.classList]).toEqual([
    'competition-mode',
    'competition-draft',
    'competition-first-draft',
  ]);
  expect(page.state.debugMode).toBe(false);
  expect(openRunTab).toHaveBeenCalledTimes(1);
  // The second sync finds the draft already running. If it began another one, each piece of news
  // about the login would wipe the life on the wheel.
  page.syncCompetitionModeUi();
  expect(page.beginLife).toHaveBeenCalledTimes(1);

  // A full card keeps the competition mode but loses both draft classes, and with no slot left the
  // store button is disabled.
  logIn({ info: CARD, stored: 5 });
  page.syncCompetitionModeUi();
  expect([...document.body.classList]).toEqual(['competition-mode', 'competition-complete']);
  expect(button('competitionStoreGradeBtn').disabled).toBe(true);
});

const ASK_ADMIN = '请先在监控器登录管理员账号；调试模式仍保持关闭。';
// A session decides for ordinary players, but in a competition it is not enough: the card itself
// must be an administrator's. Compare the third row with the fourth, where only admin differs.
test.each([
  ['a player with an open administrator session', { session: true }, true, []],
  ['a player without one', {}, false, [[ASK_ADMIN]]],
  ['a competitor', { info: CARD, session: true }, false, [['比赛模式下禁止调用调试模式。']]],
  ['an administrator in a competition', { info: CARD, admin: true, session: true }, true, []],
  ['nobody', undefined, false, [[ASK_ADMIN]]],
] satisfies [string, Situation | undefined, boolean, string[][]][])(
  '%s switches the debug mode on: %s',
  async (_name, situation, isOn, messages) => {
    vi.useFakeTimers();
    const card = situation && logIn(situation);
    const page = await openPage();
    const syncDebugMode = vi.fn();
    page.connectModeSwitches({ syncDebugMode });
    const toggle = document.querySelector('input');
    if (toggle) await page.handleDebugModeToggleChange(toggle);
    expect(page.state.debugMode).toBe(isOn);
    expect(alerts.mock.calls).toEqual(messages);
    expect(syncDebugMode).toHaveBeenCalled();
    // Work that the handler has put off with a timer must run before the maintenance calls are
    // counted. The fake timers are therefore installed before the page is opened.
    vi.runAllTimers();
    vi.useRealTimers();
    // Only the fourth row has the key 'admin', so maintenance is expected there alone. An ordinary
    // player with a session gets the debug mode without it.
    const maintains = situation !== undefined && 'admin' in situation;
    if (card) expect(card.runAdminLoginCardMaintenance).toHaveBeenCalledTimes(maintains ? 1 : 0);
  },
);

test('switching off again wins over the answer that comes late', async () => {
  const card = logIn({});
  // The real resolver is put here when the page asks for the session. The test can then hold the
  // answer back until the toggle has been switched off.
  let answer = (_ok: boolean): void => {};
  card.hasAuthenticatedAdminSession = () =>
    new Promise((resolve) => {
      answer = (ok) => resolve({ ok });
    });
  const page = await openPage();
  const toggle = document.querySelector('input');
  if (!toggle) throw new Error('The page has no toggle');
  const switchingOn = page.handleDebugModeToggleChange(toggle);
  toggle.checked = false;
  await page.handleDebugModeToggleChange(toggle);
  // The positive answer belongs to a wish that has been withdrawn. The handler has to look again
  // after its wait, otherwise this answer would turn the debug mode on with the toggle off.
  answer(true);
  await switchingOn;
  expect(page.state.debugMode).toBe(false);
});
