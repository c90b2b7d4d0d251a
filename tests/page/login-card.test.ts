// A login card's life in the real page, against the real server.
import type { Page } from '@playwright/test';
import { extractLoginPayloadFromPng, faceOf } from '../../game/login-card/png.ts';
import { readBattle } from './battle-player.ts';
import {
  enter,
  enterWithNewCard,
  openGate,
  openManager,
  receiveFile,
  showCard,
  sign,
  storeCharacter,
  takeCard,
} from './card-player.ts';
import { openBattlePage, pickFighters } from './duel-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import { expectSoundScreen } from './screen-check.ts';
import { openWheel } from './wheel-player.ts';
import { goToWorkbench, makeCharacter } from './workbench-player.ts';

/**
 * One card has an effect in words and the other just a name, so both kinds go through storing,
 * export and editing.
 */
const CASHIER = {
  name: '收银台前的人',
  cards: [{ name: '保留小票', effect: '伤害后获得1层瑟珀球，上限3层。' }, { name: '概不退换' }],
};

/**
 * The name and type claim a PNG whatever the bytes are, which lets a damaged picture be offered as
 * well.
 */
const png = (buffer: Buffer) => ({ name: 'picture.png', mimeType: 'image/png', buffer });
/**
 * Matches part of a name and takes the first hit, so it also finds buttons with longer labels.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name }).first().click();
/** From a new tab into the game. */
async function enterAsGuest(page: Page): Promise<void> {
  await openGate(page);
  await press(page, '忘了吧');
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
}
const managerSays = (page: Page, text: string) =>
  expect(page.locator('#loginCardManagerStatus')).toContainText(text);

test('a card carries its character and its face into another browser, past a restart of the server', async ({
  page,
  browser,
  server,
}) => {
  await openGate(page);
  // Any real picture would do as a face; a screenshot of the curtain saves keeping one on disk.
  const face = await page.locator('.curtain').screenshot();
  await showCard(page, await takeCard(page));
  await press(page, '确认签名'); // with the "None" that stands there
  await expect(page.getByText('请完成此项登记后继续。')).toBeVisible();
  // The name is written as markup and must be greeted as plain text.
  await sign(page, '<b>末班车');
  await expect(page.locator('#loginCardWelcomeTitle')).toHaveText('欢迎你，泳者「<b>末班车」');
  await enter(page);
  const id = await storeCharacter(page, CASHIER);

  await openManager(page);
  // The first 200 bytes are not a whole picture, so they must be refused with an error. The full
  // one is accepted right after, which shows that the refusal blocks nothing.
  await page.locator('#loginCardFaceInput').setInputFiles(png(face.subarray(0, 200)));
  await expect(page.locator('#loginCardManagerStatus')).toHaveClass(/error-text/);
  await page.locator('#loginCardFaceInput').setInputFiles(png(face));
  await managerSays(page, '卡面图片已更换');
  // Changed before the export, so the file must carry this name and not the one it was signed
  // with. The greeting in the second browser confirms it.
  await page.getByLabel('拥有者昵称').fill('首班车');
  const file = await receiveFile(page, () => press(page, '导出登录卡副本'));
  await managerSays(page, '已生成并交给系统保存：泳者“首班车”的登录卡.png。');
  // The card's data is added to the picture, and the face must still come out byte for byte as it
  // went in.
  expect(face.equals(faceOf(file.buffer))).toBe(true);
  // The access token travels inside the exported file, but must not stand in the HTML of the page.
  const token = extractLoginPayloadFromPng(file.buffer, 0)?.serverAccount?.accessToken ?? '';
  expect(await page.content()).not.toContain(token);
  await page.close();

  // After the restart the server can know the account only from what it has stored, not from
  // memory.
  await server.stop();
  await server.start();
  // A page opened from the browser has a context of its own, without the first page's storage.
  // Everything known here has to come from the file.
  const other = await browser.newPage();
  await openGate(other, server.address);
  await showCard(other, file);
  await expect(other.locator('#loginCardGreeting')).toHaveText(/泳者「首班车」\s*卡内 1 个角色已导入/);
  await enter(other);
  // The restarted server still accepts the account that came with the card.
  expect(await other.evaluate("VeskLoginCard.requestPointsCompetitionServer('sync')")).toMatchObject({
    ok: true,
  });
  await openBattlePage(other, '单人对战');
  // The id was given out in the first browser and must still name the same character here.
  await pickFighters(other, id);
  await press(other, '开始单人对战');
  await expect(other.locator('#duelBattle .duel-battle-stage')).toContainText(CASHIER.name);
  // The first hand need not hold one of them.
  const ownCards = await readBattle(other, ({ left }) => left.characterCardProfile.customHandCards);
  // Compares number, order and names of the cards, and leaves their other fields open.
  expect(ownCards).toMatchObject(CASHIER.cards.map(({ name }) => ({ name })));
  await other.close();
});

test('the editor keeps what is not touched, saves what is, and the manager deletes', async ({ page }) => {
  await enterWithNewCard(page);
  const id = await storeCharacter(page, CASHIER);
  // Deletes the local character only; the message must say that the login card still holds it.
  await page.locator('#duelCustomList').getByRole('button', { name: '删除' }).click();
  await expect(page.locator('#duelCustomAccessStatus')).toContainText('还在登陆卡里');
  await openManager(page);
  const readHands = () =>
    page.evaluate('VeskLoginCard.getCharacterCards()[0].customHandCards.map((hand) => hand.canonicalCard)');
  const save = async (name: string) => {
    await press(page, '保存角色修改');
    await managerSays(page, `已更新角色并自动覆写登录卡：${name}。`);
  };
  // Closing the editor must change nothing, and saving without an edit must give back equal cards.
  // Anything the form fails to carry over would show up in this comparison.
  const before = await readHands();
  await press(page, '编辑面板');
  await expectSoundScreen(page, 'card editor');
  await press(page, '关闭编辑');
  await managerSays(page, '当前登录卡：');
  await press(page, '编辑面板');
  await save(CASHIER.name);
  expect(await readHands()).toEqual(before);

  await press(page, '编辑面板');
  await page.locator('#loginCardEditDisplayName').fill('排在后面的人');
  // The rows are looked up anew at each use. After the first is deleted one is left, so the CE
  // field below is unique; with two rows Playwright would refuse to fill it.
  const rows = page.locator('[data-login-card-hand-row]');
  await rows.first().getByRole('button', { name: '删除' }).click();
  await rows.getByLabel('CE').fill('20');
  await save('排在后面的人');
  // Of two cards one remains, and the typed 20 has become a number.
  expect(await readHands()).toMatchObject([{ name: '概不退换', cost: { ce: { value: 20 } } }]);
  // The duel's picker is found by id, which survives the renaming. Its label must follow the new
  // name, and the option must go when the character is deleted.
  const option = page.getByLabel('我方角色').locator(`option[value="${id}"]`);
  await expect(option).toContainText('排在后面的人');

  await press(page, '全选 / 取消');
  await press(page, '批量删除');
  await managerSays(page, '已从登录卡删除 1 个角色');
  await expect(option).toHaveCount(0);
});

test("a guest's first character leads him to the gate, and waits there for his card", async ({ page }) => {
  await openWheel(page);
  await goToWorkbench(page);
  await makeCharacter(page, { name: '第一个' });
  await page.locator('#duelCustomList').getByRole('button', { name: '存入登陆卡' }).click();
  // Storing without a card opens the gate, with the hint on how to get one.
  await expect(page.locator('#loginCardStatus')).toContainText('点“使用普通登录卡登录”领一张');
  await showCard(page, await takeCard(page));
  await sign(page, '客人');
  await enter(page);
  await expect(page.locator('#duelCustomAccessStatus')).toBeEmpty(); // it had asked for the card
  await page.locator('#duelCustomList').getByRole('button', { name: '存入登陆卡' }).click();
  await expect(page.locator('#customCharacterInterface')).toContainText('登录卡：第一个。');
});

test('a season card is signed, enters by itself, and stores its first life', async ({ page }) => {
  const alerts: string[] = [];
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    void dialog.accept();
  });
  await openGate(page);
  await press(page, '登记霜裂巡礼第二赛季比赛卡');
  // Pressed without a name first: the entry must be refused before the real signature counts.
  await press(page, '确认签名');
  await expect(page.getByText('请完成此项登记后继续。')).toBeVisible();
  // The signature itself hands out the file here, with no separate step to take the card and show
  // it.
  const file = await receiveFile(page, () => sign(page, '一号选手'));
  expect(file.name).toBe('霜裂巡礼第二赛季比赛卡.png');
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  await expect(page.locator('.tab[data-tab="duel"]')).toBeHidden();

  await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
  await press(page, '一键抽取到评级');
  await press(page, '确认判定');
  // Alerts arrive as events at a time of their own, so the list is polled and not read once.
  await expect.poll(() => alerts).toContain('第 1 名角色已存入比赛卡，已重启转盘流程。');

  // A whole life drawn with one press has cost one of the 60 draws.
  await expect(page.getByText('剩余抽数 59/60', { exact: true })).toBeInViewport();
  await page.locator('#drawBtn').click();
  await expect(page.locator('#lastStop')).not.toBeEmpty();
  await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
  await press(page, '重启流程');
  await expect(page.getByText('用掉的一抽也不退还')).toBeVisible();
  // Backing out of the question must leave the life as it is. Only the second attempt, by the
  // other button, gives it up.
  await press(page, '接着抽');
  expect(alerts).not.toContain('已放弃此次抽取，转盘流程已重启。');
  await press(page, '一键取消');
  await press(page, '放弃这一生');
  await expect.poll(() => alerts).toContain('已放弃此次抽取，转盘流程已重启。');

  await openManager(page);
  // The life that was given up has stored nothing, so one of five places is taken.
  await expect(page.locator('#loginCardStoredCount')).toHaveText('1/5');
  await press(page, '编辑面板');
  // A season character can be renamed, but its stage cannot be edited.
  await expect(page.locator('#loginCardEditStage')).toBeDisabled();
  await page.locator('#loginCardEditDisplayName').fill('头一位');
  await press(page, '保存角色修改');
  await managerSays(page, '已更新比赛角色名称：头一位。');

  await goToWorkbench(page); // which such a card does not have: its tab holds the lobby alone
  // Any value at all will do: a character must already be chosen.
  await expect(page.getByLabel('本地角色')).toHaveValue(/./);
  await page.getByRole('tab', { name: '角色设计站' }).click();
  await expect(page.getByRole('heading', { name: '赛事中心' })).toBeVisible();
});

test.describe('over several days', () => {
  test.skip(({ isMobile }) => !isMobile, 'A card is the same on every screen.');
  test.use({ hasRunningClock: true }); // a character's id is the moment of its storing

  test('a reload ends a season life and says so; the next two are stored, and the life from before the card is kept', async ({
    page,
  }) => {
    const alerts: string[] = [];
    page.on('dialog', (dialog) => {
      alerts.push(dialog.message());
      void dialog.accept();
    });
    const notice = page.locator('#storageNotice');
    const lastStop = page.locator('#lastStop');
    // Waits for a result to appear, so that the next step does not come before the draw has
    // settled.
    const drawOne = async (): Promise<void> => {
      await page.locator('#drawBtn').click();
      await expect(lastStop).not.toBeEmpty();
    };
    const reload = async (): Promise<void> => {
      await page.reload();
      await page.waitForFunction('globalThis.VeskLoginCard?.isRuntimeReady()');
    };
    // A guest's life is begun and its stop noted before the season card is registered, to be
    // compared at the very end.
    await enterAsGuest(page);
    await drawOne();
    const regular = await lastStop.innerText();

    await page.evaluate('VeskLoginCard.showLoginGate()');
    await press(page, '登记霜裂巡礼第二赛季比赛卡');
    await receiveFile(page, () => sign(page, '一号选手'));
    // The season life starts empty and takes nothing over from the guest's.
    await expect(lastStop).toBeEmpty();
    await drawOne();
    await expect(notice).toContainText('比赛卡的一生不存盘');
    // This ends an unfinished life, which has already cost one draw. That is why the counts below
    // start from 59 and not from 60.
    await reload();
    await expect(notice).toContainText('没抽完的那一生已经结束');

    for (const slot of [1, 2]) {
      await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
      await press(page, '一键抽取到评级');
      await press(page, '确认判定');
      await expect.poll(() => alerts).toContain(`第 ${slot} 名角色已存入比赛卡，已重启转盘流程。`);
      // The stored life and the count must survive this reload: 59 − 1 leaves 58 after the first
      // round, 59 − 2 leaves 57 after the second.
      await reload();
      await expect(page.getByText(`剩余抽数 ${59 - slot}/60`, { exact: true })).toBeInViewport();
    }
    // A second tab in the same context shares local storage but has a session of its own. It
    // enters as a guest and must find the earlier life untouched.
    const otherTab = await page.context().newPage();
    await enterAsGuest(otherTab);
    await expect(otherTab.locator('#lastStop')).toHaveText(regular);
  });
});
