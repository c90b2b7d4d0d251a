// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { showWholePage } from '../../page/whole-page.ts';

const LOOK_KEY = 'vesk-duel-visual-settings-v2.24';

const find = (id: string): HTMLElement => {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no ${id}.`);
  return element;
};
const status = (): string => find('loginCardStatus').textContent;
/**
 * Open means that the way to the game is free, so the gate element is hidden. The comparison with
 * true is there because the property can also hold the text 'until-found'.
 */
const isGateOpen = (): boolean => find('loginCardGate').hidden === true;
const tell = (name: string, detail: unknown = {}): boolean =>
  document.dispatchEvent(new CustomEvent(name, { detail }));

/**
 * By default its promise never settles, which keeps the game loading. A test that needs success or
 * failure says so itself.
 */
const requestRuntime = vi.fn();

/** The page as it loads; the session's storage stays. */
async function loadGate(isNoticeReady: () => boolean = () => true) {
  // Resetting the modules and rebuilding the page while leaving the storages alone amounts to a
  // reload. A second call in one test therefore shows what the gate remembers. The globals must
  // stand before initialize, which already looks at the notice.
  vi.resetModules();
  showWholePage();
  vi.stubGlobal('VeskUpdateNotice', { isReady: isNoticeReady });
  vi.stubGlobal('VeskMain', { requestRuntimeBootstrap: requestRuntime });
  const { LoginCardModule } = await import('../../../../client/login-card/index.ts');
  LoginCardModule.initialize();
  return LoginCardModule;
}

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
  requestRuntime.mockReset().mockReturnValue(new Promise(() => {}));
  // The gate of one test must not hear the news of the next.
  const listening = vi.spyOn(document, 'addEventListener');
  // The modules of an earlier test live on through their listeners on the document. The spy still
  // passes each call through, so its record is a full list of what has to be removed.
  return () => {
    for (const [name, listener] of listening.mock.calls) document.removeEventListener(name, listener);
  };
});

test('a guest asks for the game, waits, and is let in when the wheel stands', async () => {
  const card = await loadGate();
  const told: unknown[] = [];
  document.addEventListener('vesk-login-card-auth-changed', (event) => {
    if (event instanceof CustomEvent)
      told.push([event.detail.mode, event.detail.loggedIn, event.detail.isAdmin]);
  });
  expect(status()).toBe('请选择登录方式。');
  find('loginCardGuestBtn').click();
  expect(requestRuntime.mock.calls).toEqual([[{ reason: 'guest-entry' }]]);
  expect(status()).toBe('正在加载网站数据，请稍等。');
  expect(find('loginCardGuestBtn').hasAttribute('disabled')).toBe(true);
  expect(isGateOpen()).toBe(false);

  // The promise of the start request is still pending here. Entry hangs on the wheel being ready
  // and not on the whole game having loaded.
  card.syncEntryReady();
  expect(isGateOpen()).toBe(true);
  expect(document.querySelector('.app')?.hasAttribute('inert')).toBe(false);
  expect(document.body.classList.contains('login-card-guest')).toBe(true);
  expect(told.at(-1)).toEqual(['guest', false, false]);
  expect([card.hasLogin(), card.isAdmin(), card.isCompetitionCard()]).toEqual([false, false, false]);
});

test('once the wheel stands, only a failure asks for the rest again, and only once', async () => {
  const card = await loadGate();
  let lose = (): void => {};
  // The single value is used up by the first call although it is set last. That call stays pending
  // until lose, and later ones are rejected at once.
  requestRuntime.mockRejectedValue(new Error('断网')).mockReturnValueOnce(
    new Promise((_resolve, reject) => {
      lose = () => reject(new Error('断网'));
    }),
  );
  find('loginCardGuestBtn').click();
  card.syncEntryReady();
  tell('vesk-runtime-entry-ready');
  expect(requestRuntime).toHaveBeenCalledTimes(1);

  lose();
  await vi.waitFor(() => expect(requestRuntime).toHaveBeenCalledTimes(2));
  // The second request has failed by now too. One turn of the event loop gives a third request the
  // chance to show itself before the count is checked again.
  await new Promise((resolve) => setTimeout(resolve));
  expect(requestRuntime).toHaveBeenCalledTimes(2);
  expect(isGateOpen()).toBe(true);

  // A new entry by hand may ask again, since the earlier attempts have failed. The single retry is
  // a limit for each entry, not for the page.
  find('loginCardReturnBtn').click();
  find('loginCardGuestBtn').click();
  expect(requestRuntime).toHaveBeenCalledTimes(3);
});

test('a failure says what happened and which button tries again', async () => {
  await loadGate();
  requestRuntime.mockRejectedValueOnce(new Error('网络异常'));
  find('loginCardGuestBtn').click();
  await vi.waitFor(() => expect(status()).toBe('网站数据加载失败：网络异常。请点击“忘了吧”重试。'));
  expect(find('loginCardStatus').classList.contains('error-text')).toBe(true);

  find('loginCardGuestBtn').click();
  // The failed start must have released the button, or this click would do nothing. The event
  // after it takes the second route by which a failure reaches the gate.
  expect(requestRuntime).toHaveBeenCalledTimes(2);
  tell('vesk-runtime-bootstrap-error', { error: './data/wheels.json 404' });
  expect(status()).toContain('./data/wheels.json 404');
});

test('without a way to start the game, the gate says so', async () => {
  await loadGate();
  // Removed only after the gate has loaded, so the entry point has to be looked up at the click.
  vi.stubGlobal('VeskMain', undefined);
  find('loginCardGuestBtn').click();
  expect(status()).toBe('网站数据加载失败：网站数据加载入口暂不可用。请点击“忘了吧”重试。');
});

test('the ways in wait for the notice', async () => {
  let isReady = false;
  await loadGate(() => isReady);
  expect(status()).toBe('正在加载公告，请稍等。');
  expect(find('loginCardUseBtn').hasAttribute('disabled')).toBe(true);
  isReady = true;
  // Changing the variable alone tells the gate nothing. It asks isReady again when this event
  // comes.
  tell('vesk-update-notice-ready');
  expect(status()).toBe('请选择登录方式。');
  expect(find('loginCardUseBtn').hasAttribute('disabled')).toBe(false);
});

// The second row needs a stored login card, because its button is for someone whose card is
// already loaded. Each way must keep its own reason for the second try.
test.each([
  { way: 'loginCardTutorialBtn', reason: 'tutorial-entry', hint: '新手教学', stored: {} },
  {
    way: 'loginCardEnterBtn',
    reason: 'login-card-entry',
    hint: '进入网站',
    stored: { mode: 'login-card', payload: { nickname: '末班车' } },
  },
])('after a failed start the hint names $hint, which asks again', async ({ way, reason, hint, stored }) => {
  sessionStorage.setItem('vesk-login-card-session-v1', JSON.stringify(stored));
  await loadGate();
  find(way).click();
  tell('vesk-runtime-bootstrap-error', { error: '断网' });
  expect(status()).toBe(`网站数据加载失败：断网。请点击“${hint}”重试。`);
  find(way).click();
  expect(requestRuntime.mock.calls).toEqual([[{ reason }], [{ reason }]]);
});

test('a login milestone thanks once, and Escape takes the thanks away', async () => {
  await loadGate();
  const opensAt = (totalLogins: number): boolean => {
    // Escape closes the thanks of the previous number first, so what is visible afterwards belongs
    // to this number alone.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    tell('vesk-login-recorded', { totalLogins });
    return !find('supportPaymentModal').hidden;
  };
  // 10 and 30 are milestones, 9 and 11 are not. The second 10 stays quiet because the first has
  // already been thanked for.
  expect([9, 10, 10, 11, 30].map(opensAt)).toEqual([false, true, false, false, true]);
});

test('a reload lets a guest through again, in the mode that was chosen', async () => {
  await loadGate();
  find('loginLiteModeLoadToggle').click();
  find('loginCardGuestBtn').click();
  // The second load stands for the reload. Nobody clicks anything after it, so the request with
  // 'restored-entry' comes from what the session remembers.
  await loadGate();
  expect(requestRuntime).toHaveBeenLastCalledWith({ reason: 'restored-entry' });
  expect(JSON.parse(localStorage.getItem(LOOK_KEY) ?? '')).toMatchObject({ liteMode: true });
});

test('back at the gate a guest is a newcomer, and the way in is open at once', async () => {
  const card = await loadGate();
  find('loginCardGuestBtn').click();
  // With the whole game ready there is nothing left to fetch. Leaving and entering again opens the
  // gate at once, and the count below stays at 1.
  card.syncRuntimeReady();
  find('loginCardReturnBtn').click();
  expect(isGateOpen()).toBe(false);
  expect(status()).toContain('点“使用普通登录卡登录”领一张');
  expect(document.body.classList.contains('login-card-guest')).toBe(false);

  find('loginCardGuestBtn').click();
  expect(isGateOpen()).toBe(true);
  expect(requestRuntime).toHaveBeenCalledTimes(1);
});

// Without the choice, stored lite settings are switched off but other settings such as the theme
// are kept, and an empty storage stays empty. With the choice and nothing stored, a full set of
// settings is written.
test.each([
  { chosen: false, stored: null, kept: null },
  {
    chosen: false,
    stored: { liteMode: true, compactCards: true, theme: 'dark' },
    kept: { liteMode: false, compactCards: false, theme: 'dark' },
  },
  {
    chosen: true,
    stored: null,
    kept: { theme: 'original', cardSkin: 'classic', compactCards: true, liteMode: true, customSkin: null },
  },
])('lite mode chosen: $chosen, with $stored stored', async ({ chosen, stored, kept }) => {
  if (stored) localStorage.setItem(LOOK_KEY, JSON.stringify(stored));
  await loadGate();
  if (chosen) find('loginLiteModeLoadToggle').click();
  find('loginCardGuestBtn').click();
  expect(JSON.parse(localStorage.getItem(LOOK_KEY) ?? 'null')).toEqual(kept);
  expect(document.body.classList.contains('duel-lite-mode')).toBe(chosen);
});

// Each reply is a function, so its response or rejection comes into being inside its own test. A
// rejected promise built with the table would go unhandled until its turn came.
test.each([
  { reply: () => Response.json({ ok: true, username: '站长' }), answer: { ok: true, username: '站长' } },
  {
    reply: () => Response.json({ ok: false, error: '会话已过期。' }, { status: 401 }),
    answer: { ok: false, reason: 'admin-login-required', message: '会话已过期。' },
  },
  {
    // Status 200 alone does not prove a session. A page that is no JSON is treated like a missing
    // login, while a failed connection has a reason of its own.
    reply: () => new Response('<html>', { status: 200 }),
    answer: { ok: false, reason: 'admin-login-required', message: '请先在监控器登录管理员账号。' },
  },
  {
    reply: () => Promise.reject(new Error('offline')),
    answer: {
      ok: false,
      reason: 'admin-session-unavailable',
      message: '后台管理员会话不可用，请先打开监控器登录。',
    },
  },
])('the administrator session: $answer', async ({ reply, answer }) => {
  const card = await loadGate();
  vi.stubGlobal('fetch', async () => reply());
  expect(await card.hasAuthenticatedAdminSession()).toEqual(answer);
});
