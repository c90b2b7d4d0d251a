// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { runAdminLoginCardMaintenance } from '../../../../client/login-card/card/admin-mode.ts';
import { persistCurrentLoginCard } from '../../../../client/login-card/card/persist.ts';
import { addCharacterExportPayload } from '../../../../client/login-card/card/store-character.ts';
import {
  listManagedLoginCards,
  readManagedLoginCard,
} from '../../../../client/login-card/files/phone-library.ts';
import { findManagedLoginCardOverwriteTarget } from '../../../../client/login-card/files/same-card.ts';
import { renderManager } from '../../../../client/login-card/manager/view.ts';
import { onSessionChange } from '../../../../client/login-card/session/news.ts';
import { inSaveQueue } from '../../../../client/login-card/session/queues.ts';
import { saveQuietly } from '../../../../client/login-card/session/save.ts';
import {
  beginCardSession,
  beginGuestSession,
  noteAdminSession,
  passGate,
  persistWhatWaits,
  restoreSession,
  returnToGate,
  session,
} from '../../../../client/login-card/session/session.ts';
import { readStoredSession } from '../../../../client/login-card/session/stored-session.ts';
import { persistentStore, sessionStore } from '../../../../client/platform/storage.ts';
import { joinBytes } from '../../../../game/login-card/bytes.ts';
import { sanitizeLoginCardPayload } from '../../../../game/login-card/payload.ts';
import { createBlankPngBytes, extractLoginPayloadFromPng } from '../../../../game/login-card/png.ts';
import { createTextChunk } from '../../../../game/login-card/png-chunks.ts';
import { standInPhone } from '../phone-stand-in.ts';

/**
 * Follows a loaded card through its saves: into the tab's storage, the phone's library and the
 * servers, and into the words that the player reads about it. load makes a sanitized card the
 * session's card and sets up an empty status line, so a status read later stems from after the
 * last load. Tests then replace fetch or a store to make one place fail, save, and look at the
 * result, the status or what restoreSession brings back. The session is shared by the whole module
 * and the clean-up only undoes stubs and spies, so a test has to begin its own session first.
 */
function load(fields: object = {}, face: Uint8Array | null = null) {
  document.body.innerHTML = '<p id="loginCardManagerStatus"></p>';
  const payload = sanitizeLoginCardPayload({ ownerId: 'o1', nickname: '末班车', ...fields }, 0);
  beginCardSession(payload, face);
  return payload;
}
const status = () => document.getElementById('loginCardManagerStatus')?.textContent;
const serverAccount = { accessToken: 'secret' };

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a failed save does not stop the next, and a nickname is only for the card that it was meant for', async () => {
  beginGuestSession();
  await expect(saveQuietly()).rejects.toThrow('没有可保存的登录卡数据。');
  load();
  // Not awaited, so the second card takes the session while this save is still under way. The name
  // 改名 belongs to the first card and must not land on 第二张.
  const saving = persistCurrentLoginCard({ nickname: '改名' });
  const second = load({ nickname: '第二张' });
  await saving;
  expect(second.nickname).toBe('第二张');
});

test('a character is kept by itself while the server answers, and then the card is written once', async () => {
  load({ serverAccount });
  vi.stubGlobal('fetch', async () => Response.json({ ok: true }));
  // Spied on after loading, so only the writes of storing the character count. Writing the whole
  // card once before the request and again after it would make two.
  const written = vi.spyOn(sessionStore, 'writeJson');
  await addCharacterExportPayload({ characterId: 'c1' });
  expect(written).toHaveBeenCalledOnce();
});

test('a card too large for the tab survives a reload with its face', async () => {
  const blank = createBlankPngBytes();
  // The last 12 bytes of a PNG are its IEND chunk: length, type and checksum, 4 bytes each,
  // without data. The title chunk has to go before it, and it tells this face from a newly made
  // blank one.
  const face = joinBytes([blank.subarray(0, -12), createTextChunk('Title', 'mine'), blank.subarray(-12)]);
  // A million characters of history make the card too large for the tab's storage, so the restore
  // has to find it, face included, somewhere else.
  load({ characters: [{ name: '甲', history: 'x'.repeat(1_000_000) }] }, face);
  await saveQuietly();
  restoreSession();
  expect(session.payload?.characters).toHaveLength(1);
  expect(session.pngBytes).toEqual(face);
});

test('a reload finds the holder of a card on the side of the gate where he was', () => {
  load();
  // No save comes between the step and the restore, so the step itself must store the side of the
  // gate. Passing goes first, so the false after returning is a real change from true.
  const isInsideAfter = (step: () => void) => {
    step();
    restoreSession();
    return session.gateDismissed;
  };
  expect([passGate, returnToGate].map(isInsideAfter)).toEqual([true, false]);
});

test('where the tab has no room for a card, a reload does not bring back the card before it', async () => {
  load();
  await saveQuietly();
  // From here the tab takes nothing in, while the first card is already stored there. The failed
  // write has to clear it away, or the restore would bring back o1 in place of o2.
  vi.spyOn(sessionStore, 'writeJson').mockReturnValue(false);
  load({ ownerId: 'o2' });
  await saveQuietly();
  restoreSession();
  expect(session.payload).toBeNull();
});

test("the phone's library keeps one file a card, also while the server is away", async () => {
  standInPhone();
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  load({ ownerId: 'other' });
  await saveQuietly();
  const card = load({ serverAccount });
  await saveQuietly();
  await persistCurrentLoginCard({ nickname: ' 改名 ' });
  // The file keeps the name it got under the old nickname, since it is overwritten in place; only
  // the card inside says 改名, with its spaces trimmed.
  expect(status()).toContain('并覆写原文件：泳者“末班车”的登录卡-o1.png。 云端同步暂时失败');
  const read = async ({ contentUri }: { contentUri: string }) =>
    extractLoginPayloadFromPng((await readManagedLoginCard(contentUri)).bytes, 0);
  const entries = await listManagedLoginCards();
  const own = await findManagedLoginCardOverwriteTarget(card, entries, read);
  // Three saves leave two files: one for the card of 'other' and one for o1, which was saved
  // twice.
  expect(entries).toHaveLength(2);
  expect(own && (await read(own))?.nickname).toBe('改名');
});

test.each([
  ['[data-answer="save"]', 1, '已生成并交给系统保存：卡.png。'],
  ['[data-answer="postpone"]', 0, '当前为浏览器模式'],
])("a phone's browser asks once more: %s hands over %i files", async (button, files, said) => {
  load({ serverAccount });
  vi.stubGlobal('fetch', async () => Response.json({ ok: true, card: { cardId: 'o1', revision: 2 } }));
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android Mobile');
  const handOver = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  // Not awaited yet: the save stands still until the player answers its question, so awaiting it
  // here would keep the click below from happening.
  const saving = persistCurrentLoginCard({ download: true, downloadFilename: '卡.png' });
  (await vi.waitUntil(() => document.querySelector<HTMLElement>(button))).click();
  // Holds for both answers: postponing the file does not hold back the sync with the account.
  expect((await saving).serverSync.ok).toBe(true);
  expect(handOver).toHaveBeenCalledTimes(files);
  expect(status()).toContain(said);
});

test('the fifth character completes a competition card; a sixth is refused, a replacement is not', async () => {
  // Four empty characters leave one place of five. Storing 'five' fills it and completes the card,
  // 'six' finds it full, and 'five' again matches by characterId and takes its own place, so the
  // count stays at 5.
  const card = load({ competition: { name: '春季赛' }, characters: [{}, {}, {}, {}] });
  const store = (characterId: string) => addCharacterExportPayload({ character: { characterId } });
  expect(await store('five')).toMatchObject({ ok: true, serverSynced: false, competitionComplete: true });
  expect(card.competition).toMatchObject({ status: 'completed' });
  expect(await store('six')).toMatchObject({ reason: 'limit', message: '这张比赛卡最多存 5 个角色。' });
  expect(await store('five')).toMatchObject({ ok: true, replaced: true });
  // The card is full by now, yet text in place of a character is refused for what it is, not for
  // the limit.
  expect(await addCharacterExportPayload({ character: '文字' })).toMatchObject({
    reason: 'invalid-character',
  });
});

test('a reload while the server is silent does not cost the character', async () => {
  load({ serverAccount });
  const keptMeanwhile: unknown[] = [];
  vi.stubGlobal('fetch', async () => {
    // Plays a page that goes away in the middle of a request: what waits is written now, before
    // any answer, and the character must already be in it.
    persistWhatWaits();
    keptMeanwhile.push(readStoredSession()?.payload?.characters);
    return Response.json({ ok: true });
  });
  await addCharacterExportPayload({ characterId: 'c1' });
  expect(keptMeanwhile[0]).toMatchObject([{ characterId: 'c1' }]);
});

test.each([
  [true, '连上服务器后会自动补传。传到服务器之前，它只存在这个浏览器里。'],
  [false, '只在当前标签页里，关闭后会丢失：请现在到“对战设置 > 管理卡面角色”导出登录卡副本。'],
])(
  'without a server the player reads where his character is kept (room in the browser: %s)',
  async (hasRoom, said) => {
    load({ serverAccount });
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
    // Only the lasting store refuses. The tab's own storage still works, which is why the
    // character is found in the stored session in both rows, and only the message differs.
    if (!hasRoom) vi.spyOn(persistentStore, 'write').mockReturnValue(false);
    const { message } = await addCharacterExportPayload({ characterId: 'c1' });
    expect(message).toContain(said);
    expect(readStoredSession()?.payload?.characters).toMatchObject([{ characterId: 'c1' }]);
  },
);

test('a character is not told as stored when the card was changed while the server answered', async () => {
  load({ serverAccount });
  vi.stubGlobal('fetch', async () => {
    // Another card is loaded between the request and its answer. The late answer must neither
    // report success nor put c1 on o2, whose characters stay empty.
    load({ ownerId: 'o2' });
    return Response.json({ ok: true });
  });
  expect(await addCharacterExportPayload({ characterId: 'c1' })).toMatchObject({
    ok: false,
    reason: 'login-card-changed',
  });
  expect(session.payload).toMatchObject({ ownerId: 'o2', characters: [] });
});

test.each([
  [409, 200, { ok: false, conflict: true, localSaved: true }, 'conflict'],
  [503, 200, { ok: false, conflict: false, localSaved: true }, 'pending'],
  [200, 503, { ok: true, warning: true, serverSynced: true, pointsSynced: false }, 'pending'],
])(
  'account server %i, points server %i: the character stays',
  async (account, points, result, syncStatus) => {
    load({ serverAccount, pointsProfile: {} });
    // One stub plays both servers, told apart by the path. The account's status decides between
    // conflict for 409 and pending for 503; in the last row the account has the character, but the
    // failed points server still leaves it pending.
    vi.stubGlobal('fetch', async (address: unknown) =>
      Response.json({}, { status: String(address).includes('/login-cards/') ? account : points }),
    );
    expect(await addCharacterExportPayload({ characterId: 'c1' })).toMatchObject(result);
    // Read back from storage, so the sync status must have been saved with the character and not
    // only set in memory.
    restoreSession();
    expect(session.payload?.characters).toMatchObject([{ characterId: 'c1', syncStatus }]);
  },
);

test('a new limit is still told of once its save has redrawn the manager', async () => {
  load({ admin: true, competition: { name: '旧赛' } });
  noteAdminSession(true);
  // Makes a change of the session redraw the manager, which writes its own status. The message
  // about the limit has to come through that, and the expected text shows both, the limit first.
  onSessionChange(renderManager);
  vi.stubGlobal('prompt', () => '20');
  runAdminLoginCardMaintenance();
  // An empty job in the save queue: once it has had its turn, the save queued by the maintenance
  // before it is done.
  await inSaveQueue(async () => {});
  expect(status()).toBe('管理员角色限额已设为 20。 角色管理器已允许完整编辑当前登录卡。');
});
