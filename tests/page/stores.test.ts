// What the browser keeps: damaged, changed by a second tab, and in a browser that keeps no more.
import type { Page } from '@playwright/test';
import { buildDuelSkinSpecText } from '../../client/duel/look/skin-sample.ts';
import * as listedKeys from '../../client/platform/storage-keys.ts';
import { isRecord, parseJson } from '../../game/base/json.ts';
import { type Random, randomPick, seededRandom } from '../../game/base/random.ts';
import { STORAGE_KEY as NIGHT_KEY } from '../../game/expedition/records/store.ts';
import { saveLifeAt } from '../../scripts/lives/saved-life.ts';
import { damageJson } from '../unit/damage.ts';
import { openAiSettings } from './ai-player.ts';
import { openBattlePage } from './duel-player.ts';
import { goToNight, openNightAt } from './night-player.ts';
import { expect, test, watchPage } from './page-test.ts';
import { FAST, openWheel } from './wheel-player.ts';

/**
 * A snapshot of both storages as plain key-to-text records. It can cross between test and page, so
 * readStores takes one and startWith puts it back, altered or not.
 */
type Stores = Record<'localStorage' | 'sessionStorage', Record<string, string>>;

const LIFE_KEY = listedKeys.LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY;
const LOGIN_KEY = 'vesk-login-card-session-v1';
/**
 * What damage() writes where there is no record to spoil: JSON of the wrong shape, text cut off in
 * a string, a number that parses to Infinity, a bare word that is no JSON but names a member which
 * plain objects inherit, and a record whose own key is "__proto__".
 */
const NONSENSE = ['null', '[]', '{"', '1e999', 'constructor', '{"__proto__":{"schema":1}}'];

const SKIN = {
  name: 'skin.json',
  mimeType: 'application/json',
  buffer: Buffer.from(buildDuelSkinSpecText()),
};

const noticeOf = (page: Page) => page.locator('#storageNotice');

test.skip(({ isMobile }) => isMobile, 'Storage is the same on every screen.');

test('with every store damaged the game starts, and its pages open', async ({ page }) => {
  // A store that is not in the list gives itself away when the page asks for it.
  const keys = new Set<string>(Object.values(listedKeys));
  // Both this function and the script below must be in place before playAndKeep loads the game, or
  // its first reads would go unnoticed. The wrapper does not wait for noteKey, so getItem still
  // answers at once.
  await page.exposeFunction('noteKey', (key: string) => keys.add(key));
  await page.addInitScript(`{
    const { getItem } = Storage.prototype;
    Storage.prototype.getItem = function (key) { noteKey(key); return getItem.call(this, key); };
  }`);
  const sound = await playAndKeep(page);
  expect([...keys]).toContain(NIGHT_KEY);
  // Keys are noted in the order in which the page reads them, which may vary. Sorted, they meet
  // the seeded random numbers in the same order at every run.
  const targets = [...keys].filter((key) => key !== LOGIN_KEY).sort(); // the login is the way to the pages

  const random = seededRandom(7);
  // Both rounds draw from one generator, so the second does other damage than the first. Each
  // begins from a fresh clone, or it would damage what is damaged already.
  for (let start = 0; start < 2; start++) {
    const damaged = structuredClone(sound);
    // Each key is written to both stores, even to the one that never held it: there damage() gets
    // undefined and answers with nonsense.
    for (const store of Object.values(damaged))
      for (const key of targets) store[key] = damage(store[key], random);
    await startWith(page, damaged);
    await page.getByRole('button', { name: '知道了' }).click();
    await openBattlePage(page, '对战设置');
    await openBattlePage(page, '对战首页');
    await goToNight(page);
  }
});

test('a lost life, night or login is told, and costs no other store', async ({ page }) => {
  const sound = await playAndKeep(page);
  await expect(noticeOf(page)).toBeHidden();

  for (const [area, key, words] of [
    ['localStorage', LIFE_KEY, '转盘进度已损坏'],
    ['localStorage', NIGHT_KEY, '维林事变存档已损坏'],
    ['sessionStorage', LOGIN_KEY, '登录状态已损坏'],
  ] as const) {
    // Without its last nine characters the JSON stays unclosed: '{"a":{"b":123}}' would become
    // '{"a":{'. The rest of the snapshot is put back sound, which also mends what the turn before
    // had damaged.
    await startWith(page, { ...sound, [area]: { ...sound[area], [key]: sound[area][key]?.slice(0, -9) } });
    if (key !== LOGIN_KEY) await goToNight(page);
    // A list of one pattern demands exactly one paragraph, so a second loss told beside the
    // expected one fails here.
    await expect(noticeOf(page).locator('p')).toHaveText([new RegExp(words)]);
    const { localStorage } = await readStores(page);
    // The life must be the same to the letter. Of the night it is only asked that a run is still
    // active in it, so its text may have been written anew.
    if (key !== LIFE_KEY) expect(localStorage[LIFE_KEY]).toBe(sound.localStorage[LIFE_KEY]);
    if (key !== NIGHT_KEY) expect(localStorage[NIGHT_KEY]).toContain('"activeRun":{');
  }
});

test('a full storage is told: once for the life, and beside the skin and the key', async ({ page }) => {
  await openWheel(page, { settings: FAST, life: midLife() });
  // Only setItem is replaced, so what is stored can still be read and removed. The replacement
  // ends with the next load, so nothing further down may reload the page.
  await page.evaluate(() => {
    localStorage['vesk-login-card-unsent-v2:"lost":a'] = '{"characterId":"a","name":"无主的人"}';
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  // Waits until the result has changed and the button is free again, so that the next draw does
  // not click into one that is still running.
  const draw = async () => {
    const before = await page.locator('#run').textContent();
    await page.locator('#drawBtn').click();
    await expect(page.locator('#run')).not.toHaveText(before ?? '');
    await expect(page.locator('#drawBtn')).toBeEnabled();
  };
  await draw();
  await expect(noticeOf(page)).toContainText('「无主的人」');
  await noticeOf(page).getByRole('button', { name: '删除' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect(noticeOf(page)).toBeHidden();
  await draw();
  await expect(noticeOf(page).locator('p')).toHaveText([/这一生的进度未能保存/]);
  await noticeOf(page).getByRole('button').click();
  // This draw cannot be saved either, but the player has dismissed the notice, and it must not
  // return.
  await draw();
  await expect(noticeOf(page)).toBeHidden();

  await openBattlePage(page, '对战设置');
  await page.locator('#duelSkinImportFile').setInputFiles(SKIN);
  await expect(page.locator('#duelVisualSettingsStatus')).toContainText('刷新后需要重新导入');

  await openAiSettings(page);
  await page.locator('#aiProviderMode').selectOption('custom');
  await page.locator('#aiByokKeyInput').fill('key.of.the.player');
  await page.locator('#aiByokPersistLocal').check();
  await expect(page.locator('#aiSettingsAnswer')).toContainText('API Key 未能保存到本机');
});

test('an older tab changes its own settings and leaves those of a newer one', async ({
  page: older,
  watch,
}) => {
  const newer = await older.context().newPage();
  watchPage(newer, watch);
  // Both tabs load before either changes a setting. The older one thus starts from the state
  // before the skin, the key and the model were set.
  for (const tab of [older, newer]) {
    await openWheel(tab);
  }
  await openBattlePage(newer, '对战设置');
  await newer.locator('#duelSkinImportFile').setInputFiles(SKIN);
  await openAiSettings(newer);
  await newer.locator('#aiProviderMode').selectOption('custom');
  await newer.locator('#aiByokPersistLocal').check();
  await newer.locator('#aiByokKeyInput').fill('key.of.the.player');
  await newer.locator('#aiModelInput').fill('own-model');
  await newer.locator('#globalSettingsCloseBtn').click();

  await openBattlePage(older, '对战设置');
  await older.getByLabel('界面颜色').selectOption('dark');
  await openAiSettings(older);
  // The mode ends where the newer tab had put it. If this tab saved its own old key or model along
  // with the mode, the checks after the reload would find them changed.
  await older.locator('#aiProviderMode').selectOption('off');
  await older.locator('#aiProviderMode').selectOption('custom');

  await newer.reload();
  await expect(newer.locator('#aiByokPersistLocal')).toBeChecked();
  await expect(newer.locator('#aiByokKeyInput')).toHaveValue(/^•+$/);
  // The dark colour comes from the older tab and the skin from the newer one; both must have
  // survived.
  await expect(newer.locator('body')).toHaveClass(/duel-theme-dark.* duel-card-skin-custom/);
  await expect(newer.locator('#aiModelInput')).toHaveValue('own-model');
});

const midLife = (): string => saveLifeAt(({ title }) => title === '咒力总量');

/** The holder of a card, in the middle of a life and of a night. */
async function playAndKeep(page: Page): Promise<Stores> {
  await page.addInitScript(
    ([key, life]) => {
      // This script runs again at every load, also at those of startWith. A plain assignment would
      // put the sound life back over a damaged one before the game could read it.
      localStorage[key] ??= life;
    },
    [LIFE_KEY, midLife()] as const,
  );
  await openNightAt(page, 'dravmire_ambush');
  return readStores(page);
}

const readStores = (page: Page): Promise<Stores> =>
  page.evaluate(() => ({ localStorage: { ...localStorage }, sessionStorage: { ...sessionStorage } }));

/** They are put in from an address where no game runs that could write over them. */
async function startWith(page: Page, stores: Stores): Promise<void> {
  // The empty page has the game's own origin and so shares its storages. Object.assign replaces
  // and adds keys but removes none; a key missing from the snapshot keeps its value.
  await page.route('**/blank', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('./blank');
  await page.evaluate((given) => {
    Object.assign(localStorage, given.localStorage);
    Object.assign(sessionStorage, given.sessionStorage);
  }, stores);
  await page.goto('./');
}

function damage(text: string | undefined, random: Random): string {
  // About four records in five are spoiled by damageJson, the rest replaced by nonsense. For an
  // absent text or one that is no record, random() is not called here at all.
  if (text && isRecord(parseJson(text)) && random() < 0.8) return damageJson(text, random).json;
  return randomPick(random, NONSENSE) ?? '';
}
