// The scenes worth looking at. `npm run shots -- -g ending` takes only those with that name.
import type { Page } from '@playwright/test';
import type { CurrentTask } from '../../game/life-wheel/types.ts';
import { openBattlePage, pickFighters } from '../../tests/page/duel-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { openWheel, type Visit } from '../../tests/page/wheel-player.ts';
import { saveLifeAt } from '../lives/saved-life.ts';
import { handScenes } from './hand-states.ts';
import { takePicture } from './picture.ts';

/**
 * Scenes are described as data and a loop at the end makes one test of each. `at` and `from` find
 * a saved life that stands at the wanted task, `visit` says how the wheel is opened with it, and
 * `act` does what is left before the picture. All parts may be missing: the scene `first` has none
 * and shows the page as it opens. The battles reached from here use no life and go to their pages
 * in `act`. The hand's scenes are spread into the same table, so they run in this loop too.
 */
interface Scene {
  /**
   * Without it no life is searched for, and `from` has no effect.
   */
  at?: (task: CurrentTask) => boolean;
  /** The life from which the search begins. */
  from?: number;
  /**
   * Passed on to `openWheel`; a life found by `at` is put in last and wins over one given here.
   */
  visit?: Visit;
  /** What the player does before the picture is taken. */
  act?: (page: Page) => Promise<unknown>;
}

/**
 * The whole title must be equal, so a task whose title only contains the words isn't taken.
 */
const asks =
  (title: string) =>
  (task: CurrentTask): boolean =>
    task.title === title;
const isOfType =
  (type: CurrentTask['type']) =>
  (task: CurrentTask): boolean =>
    task.type === type;
/**
 * The spin is short and what follows it is long. A result is held for 9000 ms and a choice for
 * 5000 ms, so the picture can be taken while they still stand.
 */
const SLOW = { spinDurationMs: 300, resultHoldMs: 9000, choiceDelayMs: 5000, speechEnabled: false };

/**
 * Takes the first button that fits, as a name may occur more than once on a page.
 */
const press = (name: string | RegExp) => (page: Page) => page.getByRole('button', { name }).first().click();

/**
 * Waits for the `landed` class and not for a fixed time, then gives the result 900 ms to come in.
 * That is well inside the 9000 ms of `SLOW`; with a short hold the page could have moved on.
 */
async function drawAndLand(page: Page): Promise<void> {
  await press('抽取')(page);
  await page.locator('#run.landed').waitFor();
  await page.waitForTimeout(900);
}

async function setUpDuel(page: Page): Promise<void> {
  await openBattlePage(page, '单人对战');
  await pickFighters(page, '格沃特普雷（霜裂巡礼）', '布拉斯（维林）');
}

/**
 * Leaves the page on the settings, so the picture shows the skin there and not in a battle.
 */
const dress = (skin: string) => async (page: Page) => {
  await openBattlePage(page, '对战设置');
  await page.getByLabel('卡牌皮肤').selectOption(skin);
};

/**
 * The keys become the names of the tests and of the picture files, so they must be unique; a later
 * key would silently replace an earlier one, also across the spread.
 */
const scenes: Readonly<Record<string, Scene>> = {
  first: {},
  wheel: { at: asks('帐落下时你在哪里') },
  'wheel-2': { at: asks('是否参加维林事变') },
  'wheel-ranks': { at: asks('咒力总量') },
  'wheel-65': { at: asks('生得术式') },
  'wheel-65-options': { at: asks('生得术式'), act: (page) => page.getByText('全部选项').click() },
  'wheel-lite': { at: asks('帐落下时你在哪里'), visit: { isLite: true } },
  'long-title': { at: ({ title = '' }) => title.length > 17 },
  spinning: {
    at: asks('帐落下时你在哪里'),
    visit: { settings: { spinDurationMs: 9000 } },
    // The spin lasts 9000 ms here, so after 500 ms the wheel is still turning.
    act: async (page) => {
      await press('抽取')(page);
      await page.waitForTimeout(500);
    },
  },
  result: { at: asks('帐落下时你在哪里'), visit: { settings: SLOW }, act: drawAndLand },
  'result-one': { at: asks('是否参加维林事变'), visit: { settings: SLOW }, act: drawAndLand },
  'result-long': { at: asks('单挑摩沃恩结果'), visit: { settings: SLOW, seed: 5 }, act: drawAndLand },
  'result-65': { at: asks('生得术式'), visit: { settings: SLOW }, act: drawAndLand },
  multi: { at: isOfType('multiDraw'), from: 14, visit: { settings: SLOW }, act: drawAndLand },
  'multi-4': {
    at: asks('领域附带效果'),
    from: 12,
    visit: { settings: { ...SLOW, resultHoldMs: 3000 } },
    // Draws follow one another by themselves, and the fourth is waited for by its text. The hold
    // is cut to 3000 ms because three results come before it: 9 seconds of holding in place of 27.
    // The last 700 ms still fall inside the fourth hold.
    act: async (page) => {
      await press('抽取')(page);
      await page.getByText('第 4/4 次结果').waitFor();
      await page.waitForTimeout(700);
    },
  },
  'half-custom': {
    at: asks('穿越后的时间点'),
    act: async (page) => {
      // The pattern fits both 设置 and 转盘设置, since the label of the button isn't the same
      // everywhere.
      await press(/^(转盘)?设置$/)(page);
      await page.getByRole('radio', { name: '半自定义' }).check();
      // Escape closes the settings, which would otherwise cover the wheel.
      await page.keyboard.press('Escape');
      await page.waitForTimeout(600);
    },
  },
  'half-custom-picked': {
    at: asks('穿越后的时间点'),
    visit: { settings: SLOW },
    act: async (page) => {
      await press(/^(转盘)?设置$/)(page);
      await page.getByRole('radio', { name: '半自定义' }).check();
      await page.keyboard.press('Escape');
      await press('使用此选项')(page);
      await page.waitForTimeout(1000);
    },
  },
  choice: { at: isOfType('choice') },
  'choice-made': {
    at: isOfType('choice'),
    visit: { settings: SLOW },
    // The picture comes 900 ms after the choice, while the delay of 5000 ms from `SLOW` still
    // keeps the page on it.
    act: async (page) => {
      await page.locator('[data-choice]').first().click();
      await page.waitForTimeout(900);
    },
  },
  grade: { at: isOfType('computed') },
  log: { at: isOfType('end'), from: 14, act: press(/^结果/) },
  state: { at: isOfType('computed'), act: press(/状态$/) },
  settings: { at: asks('帐落下时你在哪里'), act: press(/^(转盘)?设置$/) },
  'settings-more': {
    at: asks('帐落下时你在哪里'),
    act: async (page) => {
      await press(/^(转盘)?设置$/)(page);
      await page.getByText('重启后，本次抽取记录不再保留。').scrollIntoViewIfNeeded();
    },
  },
  ending: { at: isOfType('end'), from: 14, act: (page) => page.waitForTimeout(1200) },
  'ending-death': { at: asks('流程已因死亡终止'), act: (page) => page.waitForTimeout(1200) },
  'duel-home': { act: (page) => openBattlePage(page, '对战首页') },
  'duel-archive': { act: (page) => openBattlePage(page, '情报档案') },
  'duel-set-up': { act: setUpDuel },
  'duel-set-up-end': {
    act: async (page) => {
      await setUpDuel(page);
      // The full height is more than can be scrolled, so the browser stops at the very end.
      await page.locator('#duelPages').evaluate((pages) => pages.scrollTo(0, pages.scrollHeight));
    },
  },
  'duel-set-up-dark': {
    // The colour is set first, because setting up the duel leaves the settings page.
    act: async (page) => {
      await openBattlePage(page, '对战设置');
      await page.getByLabel('界面颜色').selectOption('dark');
      await setUpDuel(page);
    },
  },
  ...handScenes,
  'duel-settings': { act: dress('v224') },
  'duel-skin-champion': { act: dress('champion-brezzic') },
  'duel-skin-lantern': { act: dress('ondessa-memorial-1') },
  'duel-skin-ghost': { act: dress('ondessa-memorial-2') },
  'duel-skin-imported': {
    act: async (page) => {
      await openBattlePage(page, '对战设置');
      await page.getByLabel('界面颜色').selectOption('dark');
      await page
        .getByLabel('导入自制皮肤 JSON')
        .setInputFiles('site/public/assets/duel-dynamics/card-skin-format.json');
      // The file is read after the call has returned, so the message is waited for; before it the
      // old skin could still be showing.
      await page.getByText('已导入自定义皮肤').waitFor();
    },
  },
};

// Runs while the module loads and only registers the tests.
for (const [name, { at, from, visit, act }] of Object.entries(scenes))
  test(name, async ({ page }) => {
    // The search for a life happens inside the test, so a run narrowed by name searches only for
    // the scenes it takes.
    const life = at && saveLifeAt(at, from);
    // Spreading an undefined life adds nothing, so scenes without `at` leave that option out
    // altogether.
    await openWheel(page, { ...visit, ...(life && { life }) });
    await page.waitForTimeout(600);
    await act?.(page);
    await takePicture(page, name);
  });
