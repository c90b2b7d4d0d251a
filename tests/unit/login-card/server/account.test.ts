// @vitest-environment happy-dom
import type { Window } from 'happy-dom';
import { expect, test, vi } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import {
  mergeAuthoritativeCompetitionData,
  mergeAuthoritativeLoginCardData,
} from '../../../../game/login-card/merge.ts';
import type { LoginCardPayload } from '../../../../game/login-card/types.ts';
import { damageJson } from '../../damage.ts';
import {
  ANSWER_LOST,
  AWAY,
  connectPage,
  copyServerData,
  lateAnswer,
  line,
  load,
  loadWithAccount,
  namesOnServer,
  page,
  restartServer,
  SILENT,
} from './connected-page.ts';

connectPage();

/**
 * Takes no card as argument: it stores into the card that the page has loaded at that moment.
 * Tests therefore play another device by loading a different copy before they call it.
 */
const store = (characterId: string, displayName = characterId, more = {}) =>
  page.card.addCharacterExportPayload({ characterId, displayName, ...more });
/**
 * Gives one text per character in the card's order, such as '甲 synced', so that a single
 * comparison covers names, order and state.
 */
const roster = ({ characters }: LoginCardPayload) =>
  characters.map((each) => `${each.displayName} ${each.syncStatus}`);
const PROFILE = { pointsProfile: { group: '德拉文' } };

test('an old card gets one account, and finds its characters after a restart on another device', async () => {
  const payload = load({
    ownerId: '旧卡/1',
    nickname: '阿霜',
    characters: [{ characterId: 'a', name: '甲' }],
  });
  // Both calls start before either has an answer. They must share one request, or the card would
  // end up with two accounts.
  const [one, other] = await Promise.all([
    page.card.ensureServerIdentity(),
    page.card.ensureServerIdentity(),
  ]);
  expect([one, line.count('/create')]).toEqual([other, 1]);
  // Copied before 乙 is stored, so when this file is loaded after the restart, 乙 and its notes can
  // come only from the server.
  const olderFile = structuredClone(payload);
  await store('b', '乙', { notes: '随身带着的字段' });
  await restartServer();
  const elsewhere = await loadWithAccount(olderFile);
  expect(roster(elsewhere)).toEqual(['甲 synced', '乙 synced']);
  expect(elsewhere.characters[1]).toMatchObject({ characterRevision: 1, card: { notes: '随身带着的字段' } });
  // The access token must not appear in anything the line lists as asked for.
  expect(line.asked.join()).not.toContain(one.accessToken);
});

test('an old card whose first answer was lost finds its account from a new tab; a stranger does not', async () => {
  const file = { ownerId: '旧卡/1', nickname: '阿霜', characters: [{ characterId: 'a', name: '甲' }] };
  line.disturb('/create', ANSWER_LOST);
  expect(await page.ensureLoginCardServerAccount(load(file))).toMatchObject({ ok: false });
  // Emptying the session storage alone plays a new tab in the same browser, where what remains in
  // the local storage still proves that the card is his. Once that is emptied too, the same file
  // is a stranger's and is refused.
  sessionStorage.clear();
  const payload = load(file);
  expect(await page.ensureLoginCardServerAccount(payload)).toMatchObject({ ok: true, migrated: true });
  expect(await namesOnServer(payload)).toEqual(['甲']);
  localStorage.clear();
  expect(await page.ensureLoginCardServerAccount(load(file))).toMatchObject({
    reason: 'card-already-exists',
  });
});

test('a season card whose answer was lost comes with the next order, as it is signed then', async () => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  // Each round loses the answer of a different step: first the order itself, then twice the
  // creation of the login card. The order has to stay open through all three.
  for (const part of ['/competition-cards/create', '/login-cards/create', '/login-cards/create']) {
    line.disturb(part, ANSWER_LOST);
    await expect(page.issueSeasonCard('阿霜', '德拉文')).rejects.toThrow();
    sessionStorage.clear(); // and he closes the tab
  }
  // The open order is completed with the name and group given now, not with those of the failed
  // attempts. It counts as one card, so one more can be ordered before the limit of two is
  // reached.
  const { payload } = await page.issueSeasonCard('阿岚', '杰索梅');
  await page.ensureLoginCardServerAccount(payload);
  expect(payload).toMatchObject({ nickname: '阿岚', competition: { group: '杰索梅' } });
  const { payload: second } = await page.issueSeasonCard('阿霜', '德拉文');
  expect(second.ownerId).not.toBe(payload.ownerId);
  await expect(page.issueSeasonCard('阿霜', '德拉文')).rejects.toThrow('两张第二赛季比赛卡');
});

/** A phone asks before it saves, and the player may put it off. */
async function orderSeasonCard(choice: 'save' | 'postpone') {
  // The order does not finish until the question is answered, so both have to run side by side;
  // awaiting the order first would wait forever.
  const [{ payload, pngBytes }] = await Promise.all([page.issueSeasonCard('阿霜', '德拉文'), answer(choice)]);
  page.beginCardSession(payload, pngBytes);
  await page.ensureLoginCardServerAccount(payload);
  return { payload, pngBytes };
}

test('a season card that was not saved comes with the next order, with its characters, until it is saved', async () => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  // With this user agent the page behaves as on a phone and asks before it saves.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android Mobile');
  const { payload: first } = await orderSeasonCard('postpone');
  await store('a', '甲');
  sessionStorage.clear(); // and he closes the tab
  const { payload: again, pngBytes } = await orderSeasonCard('postpone');
  // The same card returns with 甲 on it, although the closed tab took its session storage along.
  expect([again.ownerId, ...roster(again)]).toEqual([first.ownerId, '甲 synced']);

  const saveCard = () => Promise.all([page.card.exportCurrentLoginCard(), answer('save')]);
  await saveCard();
  const { payload: second } = await orderSeasonCard('postpone');
  expect(second.ownerId).not.toBe(first.ownerId);

  // The first card is opened and saved once more while the second order is still open. That must
  // not close the second one, so the next order brings the second card again.
  page.beginCardSession(again, pngBytes);
  await saveCard();
  expect((await orderSeasonCard('save')).payload.ownerId, 'only its own saving ends an order').toBe(
    second.ownerId,
  );
});

test('a server that is away, silent or does not know the card leaves the card as it was read', async () => {
  const serverAccount = { cardId: 'x', accessToken: 'secret' };
  const payload = load({ ownerId: 'x', serverAccount, characters: [{ name: '甲' }] });
  // A copy from before the failures. All of them together must leave the payload equal to it.
  const before = structuredClone(payload);
  const read = () => page.ensureLoginCardServerAccount(payload);
  expect(await read()).toMatchObject({ ok: false, status: 404, reason: 'card-not-found' });
  line.disturb('/x', AWAY);
  expect(await read()).toMatchObject({ reason: 'server-unavailable', message: '登录卡服务器暂时不可用。' });
  line.disturb('/create', AWAY);
  await expect(page.issueRegularCard()).rejects.toThrow('积分赛服务器暂时不可用，请稍后重试。');

  // The clock is replaced before the request goes out, so that the request's time limit runs on
  // it. Advancing by 15 000 ms then reaches the 15 seconds named in the message without a real
  // wait.
  vi.useFakeTimers();
  line.disturb('/x', SILENT);
  const slow = page.requestPointsCompetitionServerForIdentity('sync', { cardId: 'x' }, {}, 'secret');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await slow).toMatchObject({ message: expect.stringContaining('请求超时（15 秒）') });
  expect(payload).toEqual(before);
});

// In the last row 乙 comes first, because the character being stored reaches the server before the
// one that was waiting.
test.each([
  ['the next login', () => page.recordCurrentLoginEntry(), ['甲']],
  ['the next save', () => page.enqueueLoginCardServerSync(), ['甲']],
  ['the next character', () => store('b', '乙'), ['乙', '甲']],
])(
  'a character stored while the server was away outlives a merge and follows with %s',
  async (_, next, names) => {
    const payload = await loadWithAccount();
    // A disturbance is used up by one matching request, so the later steps reach the server again.
    line.disturb('/characters/a', AWAY);
    expect(await store('a', '甲')).toMatchObject({ ok: false, localSaved: true });
    // The server's answer does not know 甲 yet. The merge has to keep it as pending and not take
    // its absence for a deletion.
    await page.ensureLoginCardServerAccount(payload);
    expect(roster(payload)).toEqual(['甲 pending']);
    await next();
    expect(await namesOnServer(payload)).toEqual(names);
    expect(roster(payload)).toEqual(names.map((name) => `${name} synced`));
  },
);

test('a character that waits for the server is in the lists at once, and follows by itself', async () => {
  const payload = await loadWithAccount();
  // Only `setTimeout` is replaced, which is enough to bring the retry forward.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const imported = vi.fn();
  document.addEventListener('vesk-login-card-characters-imported', imported, { once: true });
  line.disturb('/characters/a', AWAY);
  line.disturb('/api/login-cards/', AWAY); // the first look
  await store('a', '甲');
  // The lists must hear of the character before any time has passed, thus before the retry.
  expect(imported).toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(30_000);
  // Advancing the clock has started the retry; its request and the polling go on in real time.
  vi.useRealTimers();
  await expect.poll(() => roster(payload)).toEqual(['甲 synced']);
});

test('neither a lost answer, nor earlier words, nor quick edits make a conflict', async () => {
  const payload = await loadWithAccount();
  // The server ends up with 乙, while the page has heard of neither arrival. The next save has to
  // recognise this as the page's own text.
  for (const name of ['甲', '乙']) {
    line.disturb('/characters/a', ANSWER_LOST);
    await store('a', name);
  }
  await page.enqueueLoginCardServerSync();
  line.disturb('/characters/a', ANSWER_LOST);
  // 甲 is sent a second time, so the same words now stand for a later edit as well as an early one.
  // The following edit must still pass without a question.
  await store('a', '甲');
  expect(await store('a', '丁')).toMatchObject({ ok: true });
  // Four stores start without waiting for each other. All succeed, and the last name given has to
  // win.
  const quick = ['戊', '己', '庚', '辛'].map((name) => store('a', name));
  expect((await Promise.all(quick)).map(({ ok }) => ok)).toEqual([true, true, true, true]);
  expect([roster(payload), await namesOnServer(payload)]).toEqual([['辛 synced'], ['辛']]);
});

test('after a reload nobody is asked about what this tab had sent, though its answer was lost', async () => {
  await loadWithAccount();
  await store('a', '甲');
  // 乙 arrives but its answer is lost, and 丙 does not arrive at all. After the reload the page must
  // still know that the server's 乙 came from itself, or it would ask about a conflict.
  line.disturb('/characters/a', ANSWER_LOST);
  await store('a', '乙');
  line.disturb('/characters/a', AWAY);
  await store('a', '丙');
  page.restoreSession();
  // The session is restored as a new card object, so the one from before the reload can no longer
  // be used for the checks.
  const reloaded = page.loadedCard() as LoginCardPayload;
  await page.enqueueLoginCardServerSync();
  expect([roster(reloaded), await namesOnServer(reloaded)]).toEqual([['丙 synced'], ['丙']]);
});

/** One character, edited on another device and then here. */
async function editOnTwoDevices(whileAway: boolean) {
  const payload = await loadWithAccount();
  await store('a', '甲');
  // The copy knows 甲 but not the later 别处的. Loading it makes this page the device that is behind.
  const tab = structuredClone(payload);
  await store('a', '别处的');
  const here = load(tab);
  if (whileAway) line.disturb('/characters/a', AWAY);
  // The promise is wrapped in an object on purpose: an async function that returned it directly
  // would wait for it, and it settles only after the player has answered.
  return { here, stored: store('a', '这里的') };
}

/**
 * Waits until the question's button is in the document and then clicks it. The choice is the
 * button's `data-answer` value, such as own, other, save or postpone.
 */
const answer = async (choice: string): Promise<void> =>
  (await vi.waitUntil(() => document.querySelector<HTMLElement>(`[data-answer="${choice}"]`))).click();

test.each([
  ['own', { ok: true }, '这里的'],
  ['other', { ok: false, reason: 'other-version-kept' }, '别处的'],
])('of two edits the player keeps his %s', async (choice, result, name) => {
  const { here, stored } = await editOnTwoDevices(false);
  // Answered before `stored` is awaited, since the store cannot finish without the choice.
  await answer(choice);
  expect(await stored).toMatchObject(result);
  expect([roster(here), await namesOnServer(here)]).toEqual([[`${name} synced`], [name]]);
});

test('the lists hear of a season character that another device has stored', async () => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { payload } = await page.issueSeasonCard('阿霜', '德拉文');
  page.beginCardSession(payload, null);
  await page.ensureLoginCardServerAccount(payload);
  // This copy lacks 甲, so the page that loads it has to learn of the character through the
  // competition's own sync.
  const behind = structuredClone(payload);
  await store('a', '甲');
  const here = load(behind);
  const heard = vi.fn();
  document.addEventListener('vesk-login-card-characters-imported', heard, { once: true });
  await page.card.syncPointsCompetitionCardFromServer();
  expect([roster(here), heard.mock.calls.length]).toEqual([['甲 synced'], 1]);
});

/** A character whose editor is open here, while another device stores its own version. */
async function openEditor() {
  const here = await loadWithAccount();
  await store('a', '甲');
  // The version is taken when the editor opens. Each later `save` passes this same value, which
  // lets the page tell whether another device has changed the character since.
  const begunFrom = page.versionOf(here, 'a');
  const save = (displayName: string) =>
    page.card.addCharacterExportPayload({ characterId: 'a', displayName }, begunFrom);
  const storeElsewhere = async (displayName: string): Promise<void> => {
    // The other device works on a copy, and afterwards the page returns to its own card, which
    // therefore knows nothing of the store.
    load(structuredClone(here));
    await store('a', displayName);
    page.beginCardSession(here, null);
  };
  return { here, save, storeElsewhere };
}

test.each([
  ['own', '这里的'],
  ['other', '别处的'],
])(
  'the lists hear of another version, and an edit that began before it came asks: the %s stays',
  async (choice, name) => {
    const { here, save, storeElsewhere } = await openEditor();
    await storeElsewhere('别处的');
    const heard = vi.fn();
    // Registered without `once` and removed by hand, so the count of 1 shows that the login and
    // the save together announced the new version one time, not twice.
    document.addEventListener('vesk-login-card-characters-imported', heard);
    await page.recordCurrentLoginEntry();
    await page.enqueueLoginCardServerSync();
    document.removeEventListener('vesk-login-card-characters-imported', heard);
    expect([roster(here), heard.mock.calls.length]).toEqual([['别处的 synced'], 1]);
    // The page already shows 别处的 as synced, but the editor was opened on 甲. The version passed
    // along is what makes the page ask instead of overwriting.
    const saved = save('这里的');
    await answer(choice);
    expect(await saved).toMatchObject({ ok: choice === 'own' });
    expect([roster(here), await namesOnServer(here)]).toEqual([[`${name} synced`], [name]]);
  },
);

test('an editor that was open while the same page saved from elsewhere asks nothing', async () => {
  const { here, save } = await openEditor();
  // The stored version is now newer than the editor's starting point, but the change came from
  // this page, so it is no conflict. The same holds for 丁, saved after the editor's own 丙.
  await store('a', '乙');
  await page.enqueueLoginCardServerSync();
  expect(await save('丙')).toMatchObject({ ok: true });
  expect(await save('丁')).toMatchObject({ ok: true });
  expect([roster(here), await namesOnServer(here)]).toEqual([['丁 synced'], ['丁']]);
});

test.each([
  ['has heard nothing of it', async () => {}],
  ['has heard of it since the editor was opened', () => page.enqueueLoginCardServerSync()],
])('what another device has taken back does not return unasked from a page that %s', async (_, hear) => {
  const { here, storeElsewhere } = await openEditor();
  await store('a', '乙');
  const begunFrom = page.versionOf(here, 'a');
  // The other device starts from 乙 and goes back to 甲, words this page once sent itself. Equal
  // text alone must therefore not pass for the page's own latest state.
  await storeElsewhere('甲');
  await hear();
  // Two rounds from the same starting version: keeping the other version once must not let the
  // next edit through unasked.
  for (const displayName of ['丙', '丁']) {
    const saved = page.card.addCharacterExportPayload({ characterId: 'a', displayName }, begunFrom);
    await answer('other');
    expect(await saved).toMatchObject({ ok: false });
  }
  expect([roster(here), await namesOnServer(here)]).toEqual([['甲 synced'], ['甲']]);
});

test.each([
  [
    'at a login',
    async (payload: LoginCardPayload) => {
      // 丙 stays on this page, and the login that follows reads the server's copy, from which the
      // page learns that 乙 had arrived.
      line.disturb('/characters/a', AWAY);
      await store('a', '丙');
      await page.ensureLoginCardServerAccount(payload);
    },
  ],
  [
    'by a refusal',
    async () => {
      // The first request for 丙 does reach the server, but the next one is set to fail before it
      // is sent on. The page thus learns of 乙 from the refusal alone, and its repeat gets no
      // further.
      line.disturb('/characters/a', (send) => {
        line.disturb('/characters/a', AWAY);
        return send();
      });
      await store('a', '丙');
    },
  ],
])('nor does it return from a page that has heard %s that its own last words arrived', async (_, hear) => {
  const { here, storeElsewhere } = await openEditor();
  line.disturb('/characters/a', ANSWER_LOST);
  await store('a', '乙');
  await hear(here);
  await storeElsewhere('甲');
  // Once 乙 is known to have arrived, the 甲 found now must count as the other device's decision,
  // not as an older state of this page's own.
  const saved = store('a', '丁');
  await answer('other');
  expect(await saved).toMatchObject({ ok: false });
  expect(await namesOnServer(here)).toEqual(['甲']);
});

test('an edit made while the server was away waits beside that of another device, through saves and logins', async () => {
  const { here, stored } = await editOnTwoDevices(true);
  await stored;
  // None of these steps may settle the conflict in silence: the edit stays marked here, and the
  // other device's version stays on the server.
  for (const step of [
    page.recordCurrentLoginEntry,
    page.enqueueLoginCardServerSync,
    () => store('b', '乙'),
  ]) {
    await step();
    expect(roster(here)).toContain('这里的 conflict');
    expect(await namesOnServer(here)).toContain('别处的');
  }
});

test('a late answer undoes no later character, deletion or name, and stays with its own card', async () => {
  const payload = await loadWithAccount();
  const login = lateAnswer();
  line.disturb('1/login', login.disturbance);
  const recorded = page.recordCurrentLoginEntry();
  // The server has already formed its answer when 甲 is stored, so the answer lacks it. Arriving
  // afterwards, it must not remove 甲.
  await login.handled;
  await store('a', '甲');
  login.arrive();
  await recorded;
  expect(roster(payload)).toEqual(['甲 synced']);

  const push = lateAnswer();
  line.disturb('/sync', push.disturbance);
  const pushed = page.enqueueLoginCardServerSync();
  await push.handled;
  // The deletion, the new name and the change to another card all happen between the server's
  // answer and its arrival. The answer may neither undo them nor leak into the card loaded last.
  page.deleteCharactersLocally(payload, ['a']);
  page.nameCard(payload, '阿雪', 'given');
  const next = load({ ownerId: '2', nickname: '阿岚' });
  push.arrive();
  await pushed;
  expect([payload.characters, payload.nickname]).toEqual([[], '阿雪']);
  expect([next.characters, next.nickname]).toEqual([[], '阿岚']);
});

test('a tab that is behind takes nothing back that another device has stored, edited or deleted', async () => {
  const payload = await loadWithAccount();
  for (const name of ['甲', '乙', '丙']) await store(name);
  const behind = structuredClone(payload);
  // Here the other device edits 甲, adds 丁 and deletes 乙, which leaves 新甲, 丙 and 丁 on the server.
  // The tab still holds the old three and deletes 丙, so 新甲 and 丁 must remain: its own deletion
  // counts, but its old 甲 and 乙 do not return.
  await store('甲', '新甲');
  await store('丁');
  page.deleteCharactersLocally(payload, ['乙']);
  await page.enqueueLoginCardServerSync();

  const tab = load(behind);
  const heard = vi.fn();
  document.addEventListener('vesk-login-card-characters-imported', heard, { once: true });
  page.deleteCharactersLocally(tab, ['丙']);
  expect(await page.enqueueLoginCardServerSync()).toMatchObject({ ok: true });
  expect(await namesOnServer(tab)).toEqual(['新甲', '丁']);
  expect([roster(tab), heard.mock.calls.length]).toEqual([['新甲 synced', '丁 synced'], 1]);
});

test.each([
  ['the next login', () => page.recordCurrentLoginEntry()],
  [
    'the next reading of the card',
    () => page.ensureLoginCardServerAccount(page.loadedCard() as LoginCardPayload),
  ],
  ['the next save', () => page.enqueueLoginCardServerSync()],
])('a server with an older copy of its data is given everything again with %s', async (_, next) => {
  const payload = await loadWithAccount();
  await store('a', '甲');
  // The copy holds 甲 under the old name of the card. Calling `goBack` later takes the new text, 乙
  // and the new name away from the server, while the page still has them.
  const goBack = copyServerData();
  await store('a', '新甲');
  await store('b', '乙');
  await page.persistCurrentLoginCard({ nickname: '阿雪' });
  await goBack();
  await next();
  // Polled, because the characters may still be on their way when the step itself has finished.
  await vi.waitFor(() => expect(roster(payload)).toEqual(['新甲 synced', '乙 synced']));
  expect(await namesOnServer(payload)).toEqual(['新甲', '乙']);
  expect(payload.nickname).toBe('阿雪');
});

test('a server with an older copy of its data takes the next edits unasked, also that of an open editor', async () => {
  const { here, save } = await openEditor();
  const goBack = copyServerData();
  // This store is what the server loses. The page's version is then ahead of the server's, and the
  // editor's is older than the page's; neither may lead to a question.
  await store('a', '乙');
  await goBack();
  expect(await store('a', '丙')).toMatchObject({ ok: true });
  expect(await save('丁')).toMatchObject({ ok: true });
  expect([roster(here), await namesOnServer(here)]).toEqual([['丁 synced'], ['丁']]);
});

test('after the server lost its latest data each device brings back its own, and no deleted character', async () => {
  const payload = await loadWithAccount();
  await store('a', '甲');
  await store('b', '乙');
  const goBack = copyServerData();
  const onComputer = structuredClone(payload);
  await store('c', '丙');
  const onPhone = structuredClone(payload);
  await goBack();

  // The server is back to 甲 and 乙. The computer deletes 甲 and saves several times before the
  // phone, which still holds 甲, 乙 and 丙, logs in. 丙 has to come back from the phone, while 甲 must
  // stay deleted.
  page.deleteCharactersLocally(load(onComputer), ['a']);
  for (let save = 0; save < 4; save += 1) await page.enqueueLoginCardServerSync();
  const phone = load(onPhone);
  await page.recordCurrentLoginEntry();
  expect(roster(phone)).toEqual(['乙 synced', '丙 synced']);
  expect(await namesOnServer(phone)).toEqual(['乙', '丙']);
});

test('a waiting character outlives a card that was filled elsewhere, and goes in when there is room', async () => {
  // Fourteen characters leave one free place under the usual limit of 15, and 末位 takes it on the
  // other device.
  const characters = Array.from({ length: 14 }, (_, at) => ({ characterId: `c${at}` }));
  const payload = await loadWithAccount({ characters });
  const behind = structuredClone(payload);
  await store('last', '末位');
  const tab = load(behind);
  line.disturb('/characters/late', AWAY);
  await store('late', '迟到');
  await page.recordCurrentLoginEntry();

  // Writing the card and reading it again must not cut 迟到, although with 末位 merged in it holds 16
  // characters, one over the limit.
  const reloaded = load(page.buildEmbeddablePayload(tab, 0));
  expect(roster(reloaded)).toContain('迟到 pending');
  expect(await page.enqueueLoginCardServerSync()).toMatchObject({ reason: 'character-limit-reached' });
  // Removing c0 makes room. Thirteen of the first fourteen remain, so the slice from 13 shows the
  // two that came later.
  page.deleteCharactersLocally(reloaded, ['c0']);
  await page.enqueueLoginCardServerSync();
  expect((await namesOnServer(reloaded)).slice(13)).toEqual(['末位', '迟到']);
});

test('whoever stores into a card that another device has filled sees all of its characters', async () => {
  const characters = Array.from({ length: 14 }, (_, at) => ({ characterId: `c${at}` }));
  const behind = structuredClone(await loadWithAccount({ characters }));
  await store('last', '末位');
  const payload = load(behind);
  expect(await store('late', '迟到')).toMatchObject({ reason: 'character-limit-reached' });
  // The refusal also brings 末位, which this page had not known. The 14 old ones, 末位 and the waiting
  // 迟到 make 16: the card may show more than the limit so that nothing is hidden or lost.
  expect(roster(payload)).toHaveLength(16);
  expect(roster(payload)).toEqual(expect.arrayContaining(['迟到 pending', '末位 synced']));
});

test('a login is counted once, and tried again after a failure', async () => {
  await loadWithAccount();
  line.disturb('1/login', AWAY);
  await page.recordCurrentLoginEntry();
  const [result] = await Promise.all([page.recordCurrentLoginEntry(), page.recordCurrentLoginEntry()]);
  // Three calls make two requests: the failed one, and one shared by the two simultaneous calls.
  // The server has counted a single login.
  expect([line.count('/login'), result.data?.card]).toMatchObject([2, { access: { totalLogins: 1 } }]);
});

test("a merge does not cut an administrator's card that is read without his session", () => {
  const characters = Array.from({ length: 20 }, (_, at) => ({ characterId: `c${at}` }));
  const competition = { cardType: 'pointsCompetition', cardId: '1' };
  const payload = load({ ownerId: '1', admin: true, adminCharacterLimit: 40, competition, characters });
  // Twenty characters exceed the 15 of an ordinary card and the 5 of a points card, yet neither
  // merge may shorten the list. The third answer is for another card id, so its empty list must
  // not be taken over.
  mergeAuthoritativeLoginCardData(payload, { card: { characters } }, 0);
  mergeAuthoritativeCompetitionData(payload, { card: competition, characters }, 0);
  mergeAuthoritativeLoginCardData(payload, { card: { cardId: 'another', characters: [] } }, 0);
  expect(payload.characters).toHaveLength(20);
});

test('a card with a colliding id starts anew under another, also in the competition', async () => {
  // The list has the id in lower case and the card in upper case, so the comparison has to ignore
  // case.
  page.deployment.collidingLegacyCardIds = ['abcdef12'];
  const payload = await loadWithAccount({ ownerId: 'ABCDEF12', ...PROFILE });
  expect(payload.ownerId).toMatch(/^[0-9a-f]{24}$/);
  expect(await page.card.syncPointsCompetitionCardFromServer()).toMatchObject({
    missing: true,
    canRegister: true,
  });
  expect(await page.card.registerPointsCompetitionProfile({ nickname: 'None' })).toMatchObject({
    reason: 'nickname-required',
  });
  expect(await page.card.registerPointsCompetitionProfile({ group: '杰索梅' })).toMatchObject({ ok: true });
  // The profile must follow the card to its new id, and the group given at registration replaces
  // the 德拉文 it was loaded with.
  expect(payload.pointsProfile).toMatchObject({ cardId: payload.ownerId, group: '杰索梅', score: 30 });
});

test('the server assesses by its own budget, whatever a character says of itself', async () => {
  await loadWithAccount(PROFILE);
  await page.card.registerPointsCompetitionProfile();
  // The card calls its own risk low while dealing 9999 damage, and the character below says of
  // itself that it is allowed. The refusal shows that neither claim decides.
  const hand = { name: '灭世', cardType: 'attack', risk: 'low', damage: 9999 };
  await store('plain', '平常', { visibleGrade: 'grade1' });
  await store('mighty', '无敌', {
    customHandCards: [hand],
    canonicalV3: { cards: [] },
    powerAssessment: { rankedAllowed: true },
  });
  const assess = page.card.ensureRankedCharacterAssessment;
  expect(await assess('plain')).toMatchObject({ ok: true, sourceType: 'login-card' });
  expect(await assess('mighty')).toMatchObject({
    reason: 'ranked-power-rejected',
    message: expect.stringContaining('预算'),
  });
  // Counted just before the official character is assessed. That one needs no upload, so the
  // number must not change.
  const upserts = line.count('/upsert');
  expect(await assess('tahlix_brenvoch_velin')).toMatchObject({ ok: true, sourceType: 'official' });
  expect(line.count('/upsert')).toBe(upserts);
});

test('a damaged answer leaves a card that its own door lets pass unchanged', async () => {
  const payload = await loadWithAccount({ ...PROFILE, characters: [{ name: '甲' }], velinIncident: {} });
  // Both answers come from the connected server, so the damage is done to data of the real shape.
  const answers = [
    [mergeAuthoritativeCompetitionData, (await page.card.registerPointsCompetitionProfile()).data],
    [mergeAuthoritativeLoginCardData, (await page.requestLoginCardServer('read', payload)).data],
  ] as const;
  const random = seededRandom(7);
  for (const [merge, answer] of answers)
    for (let trial = 0; trial < 300; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(answer), random);
      // A fresh copy for each trial keeps the damage of one answer from adding to that of the
      // next.
      const merged = structuredClone(payload);
      merge(merged, JSON.parse(json), 0);
      const { nickname, serverAccount, activities, characters } = page.sanitizeLoginCardPayload(merged, 0);
      // Whatever a merge accepts must already be in the form that the sanitizer yields, or the
      // card would change when it is next read. `how` names the damage if a trial fails.
      expect(merged, how).toMatchObject({ nickname, serverAccount, activities, characters });
    }
});

// The local page asks its own server under the base path first. The https page does not fall back
// to plain http, which browsers block as mixed content, while the http page tries the secure
// origin before the plain one.
test.each([
  ['http://localhost:8080/preview/', ['http://localhost:8080/preview/api', 'https://points.test/api']],
  ['https://game.test/', ['https://points.test/api']],
  ['http://game.test/', ['https://points.test/api', 'http://points.test/api']],
])('from %s silence leads to the next origin', async (address, asked) => {
  (window as unknown as Window).happyDOM.setURL(address);
  vi.spyOn(page.deployment, 'pointsOrigins', 'get').mockReturnValue({
    secure: 'https://points.test',
    plain: 'http://points.test',
  });
  vi.stubGlobal('__VESK_BACKEND_BASE_PATH__', '/preview');
  const fetch = vi.fn((_address: string) => Promise.reject<Response>(new TypeError('Failed to fetch')));
  vi.stubGlobal('fetch', fetch);
  const ask = () => page.askServer({ path: '/api' }, { refused: String, unavailable: String });
  await ask();
  expect(fetch.mock.calls.map(([each]) => each)).toEqual(asked);
  // An answer ends the search even if it is an HTML error page: the server is there and has
  // refused, so the result is a rejection and not silence.
  fetch.mockResolvedValueOnce(new Response('<html>', { status: 500 }));
  expect(await ask()).toMatchObject({ status: 500, reason: 'server-rejected' });
});
