// The holder of a login card in the ranked queue.
import { expect, type Page } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { enterWithNewCard, openGate, sign } from './card-player.ts';
import { openBattlePage } from './duel-player.ts';

/** From a new tab to the points page, with a new card. */
export async function openPoints(page: Page, nickname: string): Promise<void> {
  // An init script runs only in documents loaded after it is registered, so the help has to be
  // marked as seen before the card is made and the page opened.
  await skipHelp(page);
  await enterWithNewCard(page, nickname);
  await turnToPointsPage(page);
}

/** The same with a card of the second season, which must draw a character first. Answers his id. */
export async function openPointsAsQualifier(page: Page, nickname: string, group: string): Promise<string> {
  await skipHelp(page);
  await openGate(page);
  await page.locator('#season2CompetitionCardBtn').click();
  await sign(page, nickname, group);
  // A string given to waitForFunction is evaluated in the page again and again until it is truthy.
  // The settings are touched only after that.
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
  await page.getByRole('button', { name: '一键抽取到评级' }).click();
  // The wait for the dialog is set up before the click that raises it. An open dialog blocks the
  // page, so it is accepted inside the then; a click followed by a separate accept could hang.
  const stored = page.waitForEvent('dialog').then((notice) => notice.accept());
  await page.getByRole('button', { name: '确认判定' }).first().click();
  await stored;
  await turnToPointsPage(page);
  return page.evaluate('VeskLoginCard.getCharacterCards()[0].characterId');
}

export async function turnToPointsPage(page: Page): Promise<void> {
  await openBattlePage(page, '对战首页');
  await page.locator('[data-vesk-battle-open="points"]').click();
}

/**
 * Needs the points page to be open already, and a character id that the select offers.
 */
export async function queueUp(page: Page, characterId: string): Promise<void> {
  await page.locator('#pointsMatchCharacterSelect').selectOption(characterId);
  await page.getByRole('button', { name: /开始(智能|真人)匹配/ }).click();
  // Either stage will do: with somebody already waiting, the match may be found before this line
  // looks, and the stage has then passed from queueing to accepting.
  await expectStage(page, /queueing|accepting/);
}

/**
 * A string must equal the whole attribute, while a pattern need only match a part of it.
 */
export const expectStage = (page: Page, stage: string | RegExp): Promise<void> =>
  expect(page.locator('#pointsMatchFlowPanel')).toHaveAttribute('data-ranked-stage', stage);

export const acceptMatch = (page: Page): Promise<void> =>
  page.getByRole('button', { name: '接受对战' }).click();

const skipHelp = (page: Page) =>
  page.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
