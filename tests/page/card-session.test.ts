// A card that the tab remembers.
import type { Page } from '@playwright/test';
import { enter, enterWithNewCard, openGate, showCard, storeCharacter } from './card-player.ts';
import { expect, test } from './page-test.ts';
import { goToWorkbench, writeCharacter } from './workbench-player.ts';

test('the holder of a card stays in after a reload, with the characters that he has stored', async ({
  page,
}) => {
  const payload = { nickname: '末班车', ownerId: 'o1', characters: [{ characterId: 'c1', name: '站务员' }] };
  await page.addInitScript(
    (stored) => {
      sessionStorage['vesk-login-card-session-v1'] ??= stored;
    },
    JSON.stringify({ mode: 'login-card', payload, gateDismissed: true }),
  );
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await expect(page.locator('#loginCardGate')).toBeHidden();

  // As heavy as fifteen characters with full hands: too much for the tab in the card's own form.
  const store = "VeskLoginCard.addCharacterExportPayload({ name: '检票员', history: 'x'.repeat(1600000) })";
  expect(await page.evaluate(store)).toMatchObject({ ok: true, characterCount: 2 });
  await page.reload();
  await expect(page.locator('#loginCardGate')).toBeHidden();
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  for (const name of ['站务员', '检票员'])
    await expect(page.locator('option', { hasText: name }).first()).toBeAttached();
});

test('an edit of a stored character and an unfinished one outlive a reload', async ({ page }) => {
  const comeBack = async () => {
    await page.reload();
    await page.waitForFunction('globalThis.VeskLoginCard?.isRuntimeReady()');
    await goToWorkbench(page);
  };
  page.on('dialog', (dialog) => dialog.accept());
  await enterWithNewCard(page);
  await storeCharacter(page, { name: '蛇婆', cards: [{ name: '一咬' }] });
  await page.locator('#duelCustomList').getByRole('button', { name: '编辑' }).click();
  await page.locator('#duelCustomName').fill('雨天的蛇婆');
  await comeBack();
  await page.getByRole('button', { name: '保存角色', exact: true }).click();
  await expect(page.locator('#duelCustomAccessStatus')).toContainText('登录卡内角色：雨天的蛇婆。');
  await writeCharacter(page, { name: '没写完的人', cards: [{ name: '半张' }] });

  await comeBack();
  await expect(page.locator('#duelCustomList')).toContainText('雨天的蛇婆');
  await expect(page.locator('#duelCustomName')).toHaveValue('没写完的人');
  await expect(page.locator('#duelCustomHandList')).toContainText('半张');
});

test('one device shows what the other has saved, and asks before an edit that began earlier takes its place', async ({
  page,
  newcomer,
  watch,
}) => {
  watch.expected.push('409'); // by this the server answers with its own version
  page.on('dialog', (dialog) => dialog.accept());
  const file = await enterWithNewCard(page);
  await storeCharacter(page, { name: '蛇婆' });
  const phone = await newcomer();
  await openGate(phone);
  await showCard(phone, file);
  await enter(phone);
  await goToWorkbench(phone);

  const open = (device: Page) =>
    device.locator('#duelCustomList li', { hasText: '蛇婆' }).getByRole('button', { name: '编辑' }).click();
  const saveAs = async (device: Page, name: string) => {
    await device.locator('#duelCustomName').fill(name);
    await device.getByRole('button', { name: '保存角色', exact: true }).click();
  };
  const hearFromServer = () => page.evaluate("VeskLoginCard.addCharacterExportPayload({ name: '路人' })");
  const status = (device: Page) => device.locator('#duelCustomAccessStatus');

  await open(phone);
  await saveAs(phone, '雨天的蛇婆');
  await expect(status(phone)).toContainText('登录卡内角色：雨天的蛇婆。');
  await hearFromServer();
  await open(page);
  await expect(page.locator('#duelCustomName')).toHaveValue('雨天的蛇婆');

  await open(phone);
  await saveAs(phone, '晴天的蛇婆');
  await expect(status(phone)).toContainText('登录卡内角色：晴天的蛇婆。');
  await hearFromServer();
  await saveAs(page, '夜里的蛇婆');
  await expect(page.getByRole('dialog')).toContainText('现在叫「晴天的蛇婆」');
  await page.getByRole('button', { name: '改用那一份' }).click();
  await expect(page.locator('#duelCustomList')).toContainText('晴天的蛇婆');
});
