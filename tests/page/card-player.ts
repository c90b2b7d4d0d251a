// A player with a login card: takes one at the gate, signs it, enters, and stores characters in it.
import { expect, type Page } from '@playwright/test';
import { openBattlePage } from './duel-player.ts';
import { type ReceivedFile, receive } from './received-file.ts';
import { goToWorkbench, makeCharacter, type WrittenCharacter } from './workbench-player.ts';

export interface CardFile extends ReceivedFile {
  mimeType: string;
}

/** From a new tab into the game, with a new card signed by this name. Answers the file as it was issued. */
export async function enterWithNewCard(page: Page, nickname = '末班车'): Promise<CardFile> {
  await openGate(page);
  const file = await takeCard(page);
  await showCard(page, file);
  await sign(page, nickname);
  await enter(page);
  return file;
}

/** The CPU plans on the device, so no duel leaves the page. */
export async function openGate(page: Page, address = './'): Promise<void> {
  await page.addInitScript(() => {
    localStorage['vesk-duel-cpu-compute-mode-v1'] ??= 'local';
  });
  await page.goto(address);
  await page.getByRole('button', { name: '知道了' }).click();
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
}

export const takeCard = (page: Page): Promise<CardFile> =>
  receiveFile(page, () => page.locator('#competitionCardAcquireBtn').click());

export const showCard = (page: Page, file: CardFile): Promise<void> =>
  page.locator('#loginCardFileInput').setInputFiles(file);

export async function sign(page: Page, nickname: string, group = '奎德斯比'): Promise<void> {
  await page.getByPlaceholder('输入选手签名').fill(nickname);
  await page.getByRole('button', { name: '确认签名' }).click();
  await page.getByRole('dialog').getByRole('combobox').selectOption(group);
  await page.getByRole('button', { name: '确认属群' }).click();
}

/** From the welcome until the whole game has arrived. */
export async function enter(page: Page): Promise<void> {
  await page.getByRole('button', { name: '进入网站' }).click();
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
}

/** From any page: the character is written at the workbench and stored from there. Answers its id. */
export async function storeCharacter(page: Page, character: WrittenCharacter): Promise<string> {
  await goToWorkbench(page);
  const id = await makeCharacter(page, character);
  const entry = page.locator('#duelCustomList li', { hasText: character.name }).last();
  await entry.getByRole('button', { name: '存入登陆卡' }).click();
  await expect(page.locator('#customCharacterInterface')).toContainText(`登录卡：${character.name}。`);
  return id;
}

export const openManager = (page: Page): Promise<void> => openBattlePage(page, '对战设置');

/** The file that the action hands over; a phone's browser asks for one more tap. */
export async function receiveFile(page: Page, act: () => Promise<void>): Promise<CardFile> {
  const file = await receive(page, async () => {
    await act();
    if (await page.evaluate(() => matchMedia('(pointer: coarse)').matches))
      await page.getByRole('button', { name: '保存登录卡', exact: true }).click();
  });
  return { ...file, mimeType: 'image/png' };
}
