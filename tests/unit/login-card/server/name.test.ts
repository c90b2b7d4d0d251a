// @vitest-environment happy-dom
// A card's name between two devices and a server that is away at times.
import { expect, test, vi } from 'vitest';
import { recordOf } from '../../../../game/base/json.ts';
import type { LoginCardPayload } from '../../../../game/login-card/types.ts';
import {
  AWAY,
  connectPage,
  lateAnswer,
  line,
  load,
  loadWithAccount,
  page,
  SILENT,
} from './connected-page.ts';

// Checks which nickname wins, on the page and in its account, when stale copies of a card,
// renamings from another device and failing requests meet. connectPage registers the hooks that
// give each test a fresh server, page modules and line, so those may be used only once a test
// runs. Another device is played by a clone of the card taken before a renaming, or by a sync
// request that goes round the page's own saving. A disturbance is used up by the first request
// whose path matches, so it is placed right before the step that it should hit.
connectPage();

const POINTS = { pointsProfile: { group: '德拉文' } };
const store = (characterId: string) => page.card.addCharacterExportPayload({ characterId });
const rename = (nickname: string) => page.persistCurrentLoginCard({ nickname });
const loaded = () => page.loadedCard() as LoginCardPayload;

async function reload(): Promise<void> {
  page.restoreSession();
  await page.recordCurrentLoginEntry();
}

/** The card has heard of the new name, but the player has left the cursor in the field, which stays as it was. */
async function exportBesideOldName(): Promise<void> {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  document.body.innerHTML = '<input id="loginCardNicknameInput" value="阿霜">';
  await page.ensureLoginCardServerAccount(loaded());
  await page.card.exportCurrentLoginCard();
}

/** As the player sees it, and as the account has it. */
async function names(): Promise<unknown[]> {
  const { data } = await page.requestLoginCardServer('read', loaded());
  return [page.card.getNickname(), recordOf(recordOf(data?.card).profile).nickname];
}

test.each([
  ['an export', () => page.persistCurrentLoginCard()],
  ['an export beside the old name', exportBesideOldName],
  ['the end of a night', async () => page.card.setVelinActivitySummary({ bestScore: 100 })],
  ['a character', () => store('a')],
  ['a save under the name that stands there', () => rename('阿霜')],
])('%s on a page that stands open elsewhere leaves the card its new name', async (_, act) => {
  // The clone is taken before the renaming, so it still says 阿霜 when it is loaded as the page that
  // heard nothing of 阿岚.
  const elsewhere = structuredClone(await loadWithAccount());
  await rename('阿岚');
  load(elsewhere);
  await act();
  // Polled, because an act may be over before the exchange with the server that it set off.
  await expect.poll(names).toEqual(['阿岚', '阿岚']);
});

test('of two names the later counts, also on a page that had not heard of the first', async () => {
  const elsewhere = structuredClone(await loadWithAccount());
  await rename('阿岚');
  load(elsewhere);
  await rename(' 阿雪 ');
  expect(await names()).toEqual(['阿雪', '阿雪']);
});

/**
 * Renames in the account without telling the page's own saving. The answer is not looked at: a
 * refused revision would show only when a later check of the names fails.
 */
async function renameElsewhere(nickname: string): Promise<void> {
  const expectedRevision = loaded().serverAccount?.revision;
  await page.requestLoginCardServer('sync', loaded(), { expectedRevision, nickname });
}

const register = (nickname?: string) =>
  page.card.registerPointsCompetitionProfile({ ...(nickname && { nickname }) });

test.each([
  ['a name given', 'the next login', '/sync', rename, reload],
  ['a name given', 'the next character', '/sync', rename, () => store('a')],
  ['a name registered', 'the next character', '/register', register, () => store('a')],
])('%s without a server arrives with %s', async (_what, _when, path, give, next) => {
  await loadWithAccount(POINTS);
  // Registered before the line is disturbed; otherwise this request would use up the failure meant
  // for the name in the '/register' row.
  await register();
  line.disturb(path, AWAY);
  await give('阿岚');
  await next();
  expect(await names()).toEqual(['阿岚', '阿岚']);

  // It is no news any more, also after a reload.
  await renameElsewhere('阿雪');
  // 阿雪 stands only if neither this login nor the sync after it sends 阿岚 once more as a name still
  // unsent.
  await reload();
  await page.card.syncPointsCompetitionCardFromServer();
  expect(await names()).toEqual(['阿雪', '阿雪']);
});

test.each([
  ['given', rename],
  ['registered', register],
])('a name %s is no news once its account has it, even if only its first letters', async (_, give) => {
  await loadWithAccount(POINTS);
  await register();
  // The account keeps only the first letters of so long a name, so its answer differs from what
  // was sent. If only an equal name counted as arrived, storing the character would send this one
  // again, over 阿雪.
  await give('阿'.repeat(81));
  await renameElsewhere('阿雪');
  await store('a');
  expect(await names()).toEqual(['阿雪', '阿雪']);
});

test.each([
  ['elsewhere', '', false],
  ['here', '阿岚', false],
  ['elsewhere, and loaded anew,', '', true],
  ['here, and loaded anew,', '阿岚', true],
])('a card that was renamed %s while its server was away keeps that name', async (_, here, isReloaded) => {
  const elsewhere = structuredClone(await loadWithAccount());
  await page.recordCurrentLoginEntry();
  // Only setTimeout is faked: retries wait for the test, while promises and the exchange with the
  // real server go on.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  if (here) {
    line.disturb('/sync', AWAY);
    await rename(here);
  }
  page.persistSession();
  if (isReloaded) page.restoreSession();
  line.disturb('/characters/a', AWAY);
  await store('a');
  page.nameCard(elsewhere, '阿雪', 'given');
  await page.enqueueLoginCardServerSync(elsewhere);
  // Placed after the other device's sync, which would otherwise take this 503. It falls on the
  // page's next sync, so the waiting character has to get through a further failure.
  line.disturb('/sync', async () => new Response('{}', { status: 503 }));
  const later = () => vi.advanceTimersByTimeAsync(1000).then(() => loaded().characters);
  await expect.poll(later).toMatchObject([{ syncStatus: 'synced' }]);
  expect(await names()).toEqual([here || '阿雪', here || '阿雪']);
});

test('a name given without a server follows by itself', async () => {
  await loadWithAccount();
  // Faked before the renaming, so that a retry set up by its failure runs on the clock that the
  // test moves on.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  line.disturb('/sync', AWAY);
  await rename('阿岚');
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  await expect.poll(names).toEqual(['阿岚', '阿岚']);
});

test('a name outlives a reload while the save before it still waits for a silent server', async () => {
  await loadWithAccount();
  line.disturb('/sync', SILENT);
  void page.persistCurrentLoginCard();
  await vi.waitUntil(() => line.count('/sync') > 0);
  // Not awaited, as it waits behind the silent save. The restore follows in the same turn, so the
  // name must be stored before the first await in saving.
  void rename('阿岚');
  page.restoreSession();
  expect(page.card.getNickname()).toBe('阿岚');
});

test('who takes his new name back keeps the old one, in whatever order the answers arrive', async () => {
  await loadWithAccount();
  const [login, renaming] = [lateAnswer(), lateAnswer()];
  line.disturb('/login', login.disturbance);
  line.disturb('/sync', renaming.disturbance);
  const recorded = page.recordCurrentLoginEntry();
  // The server handled this login before 阿岚 was given, so its answer can only know 阿霜. It arrives
  // when 阿霜 is wanted again but the account holds 阿岚; taken as proof of arrival, it would leave
  // the way back unsent.
  await login.handled;
  const renamed = rename('阿岚');
  await renaming.handled;
  const back = rename('阿霜');
  login.arrive();
  await vi.waitFor(() => expect(line.count('/login')).toBe(1));
  renaming.arrive();
  await Promise.all([recorded, renamed, back]);
  expect(await names()).toEqual(['阿霜', '阿霜']);
});

test('a late answer from before a renaming does not make news of it again', async () => {
  await loadWithAccount();
  const login = lateAnswer();
  line.disturb('/login', login.disturbance);
  const recorded = page.recordCurrentLoginEntry();
  await login.handled;
  await rename('阿岚');
  await renameElsewhere('阿雪');
  // This answer dates from before both renamings. Read as an account that lacks 阿岚, it would make
  // the next save send that name over 阿雪.
  login.arrive();
  await recorded;
  await store('a');
  expect(await names()).toEqual(['阿雪', '阿雪']);
});

test('what is no name replaces none, neither on the card nor in its account', async () => {
  await loadWithAccount();
  for (const written of ['None', '未命名', ' ']) {
    line.disturb('/sync', AWAY);
    await rename(written);
    expect(page.card.getNickname()).toBe('阿霜');
  }
  expect(await names()).toEqual(['阿霜', '阿霜']);
  page.writeName(loaded(), { nickname: 'None' });
  await page.persistCurrentLoginCard();
  expect(await names()).toEqual(['阿霜', '阿霜']);
});

test('a card whose account speaks of another card is not sent again', async () => {
  await loadWithAccount();
  const conflict = { reason: 'revision-conflict', currentRevision: 7, card: { cardId: 'another' } };
  line.disturb('/sync', async () => Response.json(conflict, { status: 409 }));
  await page.enqueueLoginCardServerSync();
  // The conflict is answered once, so a second attempt would reach the real server and raise this
  // count to 2.
  expect(line.count('/sync')).toBe(1);
});
