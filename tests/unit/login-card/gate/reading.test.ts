// @vitest-environment happy-dom
// Card files at the gate, with a real server behind it.
import { beforeEach, expect, test, vi } from 'vitest';
import { recordOf } from '../../../../game/base/json.ts';
import { bytesToBase64 } from '../../../../game/login-card/bytes.ts';
import { isInConflict } from '../../../../game/login-card/merge.ts';
import { createBlankPngBytes, embedLoginPayloadInPng } from '../../../../game/login-card/png.ts';
import type { LoginCardPayload } from '../../../../game/login-card/types.ts';
import { showWholePage } from '../../page/whole-page.ts';
import { standInPhone } from '../phone-stand-in.ts';
import {
  AWAY,
  alerts,
  connectPage,
  lateAnswer,
  line,
  load,
  loadWithAccount,
  namesOnServer,
  page,
} from '../server/connected-page.ts';

connectPage();

const textOf = (id: string) => document.getElementById(id)?.textContent;
const press = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
/**
 * Written at time 0 unless a test says otherwise, so such a file is older than any change made on
 * the page. Tests about which side is later depend on this.
 */
const cardOf = (written: object, now = 0) =>
  embedLoginPayloadInPng(createBlankPngBytes(), page.sanitizeLoginCardPayload(written, now), now);

/**
 * Matches the storage keys of all layouts used below, 'unsent-v1' as well as 'unsent-v2', so an
 * empty list means that nothing is waiting in any of them.
 */
const findUnsentPlaces = () => Object.keys(localStorage).filter((key) => key.includes('unsent'));

async function read(bytes: Uint8Array): Promise<void> {
  // The returned promise covers the forms that the reading opens. A test that expects a question
  // must therefore run read and answerForm side by side; awaiting read alone would never end.
  const { handleLoginFile } = await import('../../../../client/login-card/gate/read-card.ts');
  await handleLoginFile(new File([bytes.slice()], 'card.png'));
}

/** Without an answer the next form is cancelled. */
async function answerForm(answer?: string): Promise<void> {
  const field = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('dialog [name="answer"]'));
  field.value = answer ?? '';
  press(`.login-card-profile-dialog ${answer ? '[type="submit"]' : '[data-cancel]'}`);
  // Waits until the answered form has left the page. Otherwise a chained second call would find
  // the old field and answer the same question twice.
  await vi.waitUntil(() => !field.isConnected);
}

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
  showWholePage();
  vi.stubGlobal('VeskUpdateNotice', { isReady: () => true });
  page.card.initialize();
});

test.each([
  [Uint8Array.of(255, 216, 255), '登录卡必须是 PNG 图片。'],
  [createBlankPngBytes(), '这张 PNG 内没有本站登录卡数据。'],
])('what is no card is refused, and the loaded card stays (%#)', async (bytes, message) => {
  // A good card is loaded first, because a refused file must change the message and nothing else.
  await read(cardOf({ nickname: '末班车' }));
  await read(bytes);
  expect([textOf('loginCardStatus'), page.card.getNickname()]).toEqual([message, '末班车']);
});

test('an old card whose first signing was broken off still gets its account', async () => {
  const card = cardOf({ ownerId: 'old-1' });
  // The cancelled form leaves no login behind. The same file is then read again, so the first
  // attempt must not have marked the card as signed.
  await Promise.all([read(card), answerForm()]);
  expect([textOf('loginCardStatus'), page.card.hasLogin()]).toEqual([
    '登录卡首次登记积分赛必须填写昵称。',
    false,
  ]);

  // The first answer is the nickname and the second the group, in the order in which the forms
  // appear.
  await Promise.all([read(card), answerForm('阿霜').then(() => answerForm('德拉文'))]);
  expect(textOf('loginCardStatus')).toContain('请在进入后重新导出一次登录卡');
  expect(await page.card.requestPointsCompetitionServer('sync')).toMatchObject({
    data: { card: { nickname: '阿霜', group: '德拉文' } },
  });
});

// The file brings 88 points from 'season-1'. The card in the page then belongs to the current
// season with 30 points, so the old points are only mentioned in the message and not added.
test('whoever brings a card of another season reads what becomes of its points', async () => {
  const season = { competitionId: 'season-1', competitionName: '第一赛季', points: 88, group: '德拉文' };
  const competition = { cardType: 'pointsCompetition', cardId: 'old-1', ...season };
  await read(cardOf({ ownerId: 'old-1', nickname: '阿霜', competition }));
  expect(textOf('loginCardStatus')).toContain('“第一赛季”的 88 分，不带入本季');
  expect(page.card.getCompetitionInfo()).toMatchObject({ competitionName: '常规赛季', points: 30 });
});

test('a card that was signed while the server was away is not asked again elsewhere, and gets registered', async () => {
  // Issuing a card downloads it by clicking a link, which must not navigate inside the test.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { pngBytes } = await page.issueRegularCard();
  line.disturb('/api/', AWAY);
  await Promise.all([read(pngBytes), answerForm('阿霜').then(() => answerForm('德拉文'))]);
  // What the player would export now: the name and the group are on the card, although the server
  // was away when he gave them.
  const signed = cardOf(page.loadedCard() ?? {});

  // With both storages empty the browser knows nothing of the card, like another device. No form
  // is answered from here on, so a repeated question would leave the reading hanging.
  localStorage.clear();
  sessionStorage.clear();
  await read(signed);
  expect(await page.card.requestPointsCompetitionServer('sync')).toMatchObject({
    data: { card: { nickname: '阿霜', group: '德拉文' } },
  });
});

const POINTS = { pointsProfile: { group: '德拉文' } };
/** By the loaded card's account. */
async function nameOnServer(): Promise<unknown> {
  // Reads through the account of the loaded card, so the result follows whichever card is in the
  // page. It is the server's name and not the one that the page shows.
  const { data } = await page.requestLoginCardServer('read', page.loadedCard());
  return recordOf(recordOf(data?.card).profile).nickname;
}

/**
 * These answers come without calling the server, so it never sees the requests. One is set up for
 * each of the two interfaces, as both are used when a card is read.
 */
const proxyAnswers = (status: number) => () => {
  for (const part of ['/api/login-cards/', '/api/competition-cards/'])
    line.disturb(part, async () => new Response('{}', { status }));
};

// The server is unreachable in three ways, and none of them proves that the account has no name.
// The name typed meanwhile must therefore yield to the one that is already there.
test.each([
  ['while the server was silent', () => line.disturb('/api/', AWAY)],
  ['while a proxy found no server', proxyAnswers(503)],
  ['while a proxy found no page', proxyAnswers(404)],
])('a signature %s replaces no name that the account has had all along', async (_, lose) => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { pngBytes } = await page.issueRegularCard();
  line.disturb('/sync', AWAY); // so the account is still at the revision of the file
  await Promise.all([read(pngBytes), answerForm('阿霜').then(() => answerForm('德拉文'))]);
  lose();
  line.disturb('/api/login-cards/', AWAY); // and once more when the card is in
  await Promise.all([read(pngBytes), answerForm('随便').then(() => answerForm('德拉文'))]);
  // Sends whatever is still waiting before the names are compared. A wrong name held back in the
  // page would reach the server here and be seen.
  await page.persistCurrentLoginCard();
  expect([page.card.getNickname(), await nameOnServer()]).toEqual(['阿霜', '阿霜']);
});

test('a first signature without a server arrives with the next login, also after a reload', async () => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { pngBytes } = await page.issueRegularCard();
  line.disturb('/api/', AWAY);
  await Promise.all([read(pngBytes), answerForm('阿霜').then(() => answerForm('德拉文'))]);
  // The reload comes before the server has heard the name, so it has to survive in the saved
  // session and be sent with the login that follows.
  page.restoreSession();
  await page.recordCurrentLoginEntry();
  expect(await nameOnServer()).toBe('阿霜');
});

test("a name given without a server outlives another reading of its card, and is no other card's", async () => {
  const own = cardOf(await loadWithAccount(POINTS));
  await read(own);
  line.disturb('/sync', AWAY);
  await page.persistCurrentLoginCard({ nickname: '阿岚' });
  // The file still carries the old name, but the later one given in this browser has not been sent
  // yet. Reading the file must send it and not fall back.
  await read(own);
  await expect.poll(nameOnServer).toBe('阿岚');
  const expectedRevision = page.loadedCard()?.serverAccount?.revision;
  // Another device renames the account, based on the current revision. As 阿岚 has already been
  // delivered, reading the file again must accept 阿霞 and not send the earlier name once more.
  await page.requestLoginCardServer('sync', page.loadedCard(), { expectedRevision, nickname: '阿霞' });
  await read(own);
  expect(page.card.getNickname()).toBe('阿霞');

  line.disturb('/sync', AWAY);
  await page.persistCurrentLoginCard({ nickname: '阿雪' });
  // 阿雪 is still waiting for the first card when a different owner's card is read. That name must
  // stay tied to its own card, so 路人 remains on the page and on the server.
  await read(cardOf({ ownerId: 'o2', nickname: '路人', ...POINTS }));
  expect([page.card.getNickname(), await nameOnServer()]).toEqual(['路人', '路人']);
});

// The rename happens at the present time. A file written at 0 loses to it, while one dated an hour
// ahead (3,600,000 ms) wins with its own name.
test.each([
  ['an older file', '阿霜', 0, '阿岚'],
  ['a later file', '阿雪', Date.now() + 3_600_000, '阿雪'],
])(
  'an old card renamed without a server gets its account from %s, under the later name',
  async (_, nickname, writtenAt, kept) => {
    line.disturb('/api/', AWAY);
    await read(cardOf({ ownerId: 'o1', nickname: '阿霜', ...POINTS }));
    await page.persistCurrentLoginCard({ nickname: '阿岚' });
    page.restoreSession();
    await read(cardOf({ ownerId: 'o1', nickname, ...POINTS }, writtenAt));
    await expect.poll(nameOnServer).toBe(kept);
    expect(page.card.getNickname()).toBe(kept);
  },
);

// One failed request is enough to conclude that the server is away; more would only make the
// player wait. A signed card needs no form either, since its name and group are in the file.
test('with the server away a signed card is read without a question, and after one vain request', async () => {
  line.disturb('/api/', AWAY);
  const serverAccount = { accessToken: 'secret' };
  await read(cardOf({ ownerId: 'o1', nickname: '阿霜', serverAccount, pointsProfile: { group: '德拉文' } }));
  expect(line.asked).toHaveLength(1);
  expect(textOf('loginCardWelcomeTitle')).toBe('欢迎你，泳者「阿霜」');
});

test('a card that is read too late leaves a guest his life', async () => {
  const late = lateAnswer();
  line.disturb('/create', late.disturbance);
  const reading = read(cardOf({ ownerId: 'o1' }));
  await late.handled;
  // The player decides for guest play while the card is still being checked. That choice has to
  // win, so the late answer brings neither a login nor a form, only a message.
  press('#loginCardGuestBtn');
  late.arrive();
  await reading;
  expect([page.card.hasLogin(), document.querySelector('.login-card-profile-dialog')]).toEqual([false, null]);
  expect(alerts).toEqual([expect.stringContaining('没有载入')]);
});

test('a guest whom a reload has let in again can log in with his card', async () => {
  press('#loginCardGuestBtn');
  // Here the guest session was restored before the reading began. It must not be taken for a
  // choice made during the reading, as in the test above.
  page.restoreSession();
  await read(cardOf({ ownerId: 'o1', nickname: '阿霜', pointsProfile: { group: '德拉文' } }));
  expect([page.card.getNickname(), alerts]).toEqual(['阿霜', []]);
});

test('a character that waits for the server is there when its card is read again, also in a new tab', async () => {
  const pointsProfile = { group: '德拉文' };
  const file = cardOf({ ownerId: 'o1', nickname: '阿霜', pointsProfile });
  await read(file);
  line.disturb('/characters/a', AWAY);
  await page.card.addCharacterExportPayload({ characterId: 'a', displayName: '甲' });
  // Another card takes the place of the first in the page. The waiting character can only come
  // back from what the browser keeps for its owner.
  await read(cardOf({ ownerId: 'o2', nickname: '阿岚', pointsProfile }));
  await read(file);
  expect(page.loadedCard()?.characters).toMatchObject([{ displayName: '甲' }]);

  line.disturb('/characters/b', AWAY);
  await page.card.addCharacterExportPayload({ characterId: 'b', displayName: '乙' });
  // An empty session storage with the local storage left intact is what a new tab sees.
  sessionStorage.clear();
  page.restoreSession();
  // A tab that has had the card open all along knows nothing of it.
  load({ ownerId: 'o1', nickname: '阿霜' });
  // Saves a session whose card lacks the waiting characters. Reading the file must look in the
  // local storage too, or this older state would hide 乙.
  page.persistSession();
  await read(file);
  expect(page.loadedCard()?.characters).toContainEqual(expect.objectContaining({ displayName: '乙' }));
});

test("whoever knows a card's id can forge a file, but neither change nor take its characters with it", async () => {
  const pointsProfile = { group: '德拉文' };
  const stranger = await loadWithAccount({ ownerId: 'stranger', pointsProfile });
  const own = await loadWithAccount({ ownerId: 'own', pointsProfile });
  const file = cardOf(own);
  await read(file);
  await page.card.addCharacterExportPayload({ characterId: 'a', displayName: '甲' });
  line.disturb('/characters/b', AWAY);
  await page.card.addCharacterExportPayload({ characterId: 'b', displayName: '乙' });
  // A snapshot of what waits for the server, here the character b. It has to come through the
  // forged files unchanged.
  const kept = { ...localStorage };

  // A high revision and the pending mark make this empty entry look newer than the real one.
  // Neither may be enough to replace it.
  const empty = { characterId: 'a', characterRevision: 9, syncStatus: 'pending', card: { name: '空' } };
  for (const accessToken of ['guessed', stranger.serverAccount?.accessToken]) {
    // Two kinds of forgery: a guessed token for the real account, and a token that does open an
    // account, but the stranger's. Both files carry the owner's id.
    const cardId = accessToken === 'guessed' ? own.ownerId : stranger.ownerId;
    await read(cardOf({ ...own, serverAccount: { cardId, accessToken }, characters: [empty] }));
    // The page shows the content of the forged file alone. If the waiting 乙 appeared here, knowing
    // the id would be enough to read it.
    expect(page.loadedCard()?.characters).toMatchObject([{ displayName: '空' }]);
  }
  expect({ ...localStorage }).toEqual(kept);

  // The genuine file delivers the waiting character, and only then is its place in the storage
  // given up.
  await read(file);
  await expect.poll(() => namesOnServer(own)).toEqual(['甲', '乙']);
  expect(findUnsentPlaces()).toEqual([]);

  // To an old card without a token this browser's own key still opens the account.
  await read(cardOf({ ...own, serverAccount: null, characters: [empty] }));
  await page.enqueueLoginCardServerSync();
  expect(await namesOnServer(own)).toEqual(['甲', '乙']);
});

test('what an earlier build has kept under the id alone comes back, and replaces nothing unasked', async () => {
  const own = await loadWithAccount({ pointsProfile: { group: '德拉文' } });
  const file = cardOf(own);
  await page.card.addCharacterExportPayload({ characterId: 'a', displayName: '甲' });
  for (const characterId of ['a', 'b']) {
    const entry = { characterId, characterRevision: 9, syncStatus: 'pending', card: { name: '旧' } };
    // This key has the owner's id and the character's but nothing that ties it to an account, so
    // the file that is read must first show that it opens the account.
    localStorage[`vesk-login-card-unsent-v2:"${own.ownerId}":${characterId}`] = JSON.stringify(entry);
  }
  await read(cardOf({ ...own, serverAccount: { accessToken: 'guessed' }, characters: [] }));
  expect(page.loadedCard()?.characters).toEqual([]);
  await read(file);
  // b is new to the account and is sent. For a the server already has 甲, so the older text stays
  // in the page as a conflict, which gives true for a and false for b.
  await expect.poll(() => namesOnServer(own)).toEqual(['甲', '旧']);
  await expect.poll(() => page.loadedCard()?.characters.map(isInConflict)).toEqual([true, false]);
});

test.each([
  ['with an account', true, false],
  ['that gets its account only now', false, false],
  ['whose file does not know of its account', false, true],
])(
  'an edit made without a server follows with the next reading of a card %s',
  async (_, isSigned, isKnown) => {
    // The three rows differ in where the account is known: in the file, nowhere yet, or in this
    // browser but not in the file. The edit must find its way in each case.
    const characters = [{ characterId: 'a', name: '甲' }];
    const written = { ownerId: 'o1', nickname: '阿霜', pointsProfile: { group: '德拉文' }, characters };
    const file = cardOf(isSigned ? await loadWithAccount(written) : written);
    if (isKnown) await read(file);
    sessionStorage.clear(); // another tab
    // This entry is older than the edit below and waits in the same browser. It must neither win
    // over 新甲 nor stay behind once that is sent.
    const older = { characterId: 'a', name: '旧甲', updatedAt: '2026-01-01', syncStatus: 'pending' };
    localStorage['vesk-login-card-unsent-v2:"o1":a'] = JSON.stringify(older); // by an earlier build
    line.disturb('/api/', AWAY);
    // Read while the server is away, so the edit that follows is made on a card that could not be
    // compared with its account.
    await read(file);
    line.disturb('/characters/a', AWAY);
    await page.card.addCharacterExportPayload({ characterId: 'a', displayName: '新甲' });

    await read(file);
    const payload = page.loadedCard() as LoginCardPayload;
    await expect.poll(() => namesOnServer(payload)).toEqual(['新甲']);
    await expect
      .poll(() => payload.characters)
      .toMatchObject([{ displayName: '新甲', syncStatus: 'synced' }]);
    expect(findUnsentPlaces()).toEqual([]);
  },
);

test('an edit that an old card brings from another device is not replaced unasked', async () => {
  const pointsProfile = { group: '德拉文' };
  const oldCard = (name: string) => {
    // Both files have the character a marked as pending under the same id, so the second brings a
    // rival edit and not merely an older copy.
    const characters = [{ characterId: 'a', name, syncStatus: 'pending' }];
    return cardOf({ ownerId: 'o1', nickname: '阿霜', pointsProfile, characters });
  };
  line.disturb('/api/', AWAY);
  await read(oldCard('甲'));
  await page.card.addCharacterExportPayload({ characterId: 'a', displayName: '这里的' });
  await read(oldCard('别处的'));
  // With two unsent edits of one character there is no telling which is wanted. One reaches the
  // server, and the page keeps the conflict for the player to settle.
  await expect.poll(() => page.loadedCard()?.characters.map(isInConflict)).toEqual([true]);
  expect(await namesOnServer(page.loadedCard() as LoginCardPayload)).toEqual(['别处的']);
});

test('what a tab has brought over from an earlier build leaves its old place once it is sent', async () => {
  const own = await loadWithAccount();
  const waiting = { characterId: 'a', name: '甲', updatedAt: '2026-01-01', syncStatus: 'pending' };
  localStorage[`vesk-login-card-unsent-v1:${own.ownerId}`] = JSON.stringify([waiting]);
  // The character is already in the loaded card as well as in its old place. Sending it must clear
  // that place too, or it would be found there again at a later reading.
  load({ ...own, characters: [waiting] });
  page.persistSession();
  page.restoreSession();
  await page.recordCurrentLoginEntry();
  expect([await namesOnServer(own), findUnsentPlaces()]).toEqual([['甲'], []]);
});

test('two tabs that store a character at the same moment without a server both keep theirs', async () => {
  const file = cardOf({ ownerId: 'o1', nickname: '阿霜', pointsProfile: { group: '德拉文' } });
  const written: [string, string][] = [];
  for (const characterId of ['a', 'b']) {
    // Emptying the storage hides the first tab's character from the second. What each has written
    // is collected and put back together afterwards, as if both had written at once.
    localStorage.clear(); // neither knows of the other
    await read(file);
    line.disturb(`/characters/${characterId}`, AWAY);
    await page.card.addCharacterExportPayload({ characterId });
    written.push(...Object.entries<string>(localStorage));
  }
  // Under a common key the second entry would replace the first here. Both survive because each
  // character is kept under a key of its own.
  for (const [key, value] of written) localStorage.setItem(key, value);
  const older = { characterId: 'c', name: '丙', updatedAt: '2026-01-01', syncStatus: 'pending' };
  localStorage.setItem('vesk-login-card-unsent-v1:o1', JSON.stringify([older])); // by an earlier build
  await read(file);
  expect(page.loadedCard()?.characters.map(({ characterId }) => characterId)).toEqual(['c', 'a', 'b']);
});

test('a competition card that names no owner is signed with its first reading', async () => {
  // The nickname 'None' counts as no name, so the form appears. One answer is enough, as this card
  // is not asked for a group.
  const card = cardOf({ nickname: 'None', competition: { name: '夜班杯', serial: 7 } });
  await Promise.all([read(card), answerForm('阿霜')]);
  expect(page.card.getNickname()).toBe('阿霜');
});

test('a competition card is offered lite mode once', async () => {
  const card = cardOf({ nickname: '阿霜', competition: { name: '夜班杯', serial: 7 } });
  const toggles = [...document.querySelectorAll<HTMLInputElement>('#loginCardGate [type="checkbox"]')];
  await read(card);
  expect(textOf('loginCardWelcomeTitle')).toBe('欢迎“夜班杯”的“7”号选手“阿霜”');
  expect(toggles.map(({ checked }) => checked)).toEqual([true, true]);
  // The player turns the offer down. Reading the same card again must respect that and leave the
  // boxes unticked.
  for (const toggle of toggles) toggle.checked = false;
  await read(card);
  expect(toggles.map(({ checked }) => checked)).toEqual([false, false]);
});

test("the night's summary keeps what it leaves out, and a late answer does not undo it", async () => {
  const payload = await loadWithAccount();
  const late = lateAnswer();
  line.disturb('/sync', late.disturbance);
  page.card.setVelinActivitySummary({ bestScore: 8640, cloudStatus: 'pending' });
  await late.handled;
  // Only the status is given this time, so the best score of 8640 has to be kept from the first
  // call. The answer to that call is still on its way and knows the older status 'pending'.
  page.card.setVelinActivitySummary({ cloudStatus: 'synced' });
  late.arrive();
  await page.enqueueLoginCardServerSync();
  expect(payload.activities?.velin).toMatchObject({ bestScore: 8640, cloudStatus: 'synced' });
});

test('what a card has won of the night never becomes less, whoever tells of fewer nights', async () => {
  const won = { bestScore: 60_546, cumulativeScore: 149_000, completedRuns: 9, failedRuns: 4 };
  const less = { bestScore: 2200, cumulativeScore: 2200, completedRuns: 1, failedRuns: 0 };
  const payload = await loadWithAccount();
  page.card.setVelinActivitySummary(won);
  // The second summary is lower in each number. It must not replace the first, since the summary
  // holds records and totals that can only grow.
  page.card.setVelinActivitySummary(less);
  await page.enqueueLoginCardServerSync();
  expect(payload.activities?.velin).toMatchObject(won);

  const expectedRevision = payload.serverAccount?.revision;
  const elsewhere = { expectedRevision, activities: { velin: less } };
  // The server keeps to the same rule: it is sent the lower numbers at the current revision and
  // answers with the higher ones.
  expect(await page.requestLoginCardServer('sync', payload, elsewhere)).toMatchObject({
    data: { card: { activities: { velin: won } } },
  });

  // A card whose last night has not reached its account
  const more = { ...won, cumulativeScore: 151_200, completedRuns: 10 };
  const carried = load({ ...payload, activities: { velin: more } });
  await page.ensureLoginCardServerAccount(carried);
  expect(carried.activities?.velin).toMatchObject(more);
});

test("the phone's library takes a card in once, and logs in with it", async () => {
  const pointsProfile = { group: '德拉文' };
  const files = standInPhone(bytesToBase64(cardOf({ ownerId: 'o1', nickname: '阿霜', pointsProfile })));
  // Each step builds on the one before: the library is opened empty, takes the card in, and then
  // meets the same card again. The second import replaces the first, so one file is left at the
  // end.
  for (const [button, message] of [
    ['#loginCardUseBtn', '保存库为空，可以从文件中导入登录卡。'],
    ['#loginCardLibraryImportBtn', '登录卡鉴定通过，已加入保存库。'],
    ['#loginCardLibraryImportBtn', '登录卡已完整覆写：卡面与内部数据均已更新。'],
  ] as const) {
    press(button);
    // A press returns before the phone's file work is done, so the message is polled for. Pressing
    // the next button too early would mix the steps.
    await expect.poll(() => textOf('loginCardLibraryStatus')).toBe(message);
  }
  press('[data-login-card-library-use]');
  await expect.poll(() => document.getElementById('loginCardLibraryModal')?.hidden).toBe(true);
  expect([page.card.getNickname(), files.size]).toEqual(['阿霜', 1]);
});
