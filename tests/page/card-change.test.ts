// Another login card is read in the middle of things: nothing that the first has begun goes on under the second.
import type { Page, Route } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { askForStory, enterMidLife, STORY } from './ai-feature-player.ts';
import { expect, test } from './ai-player.ts';
import {
  type CardFile,
  enter,
  enterWithNewCard,
  openGate,
  showCard,
  sign,
  storeCharacter,
  takeCard,
} from './card-player.ts';
import { openBattlePage } from './duel-player.ts';
import { expectStage, queueUp, turnToPointsPage } from './ranked-player.ts';
import { createRoom, turnToOnlinePage } from './room-player.ts';

/**
 * Goes back to the gate and signs the other card there. The welcome title must show the new name
 * before entering, otherwise the page could be entered while the first card is still being
 * replaced.
 */
async function changeCard(page: Page, file: CardFile): Promise<void> {
  await page.locator('#loginCardReturnBtn').click();
  await showCard(page, file);
  await sign(page, '早班车');
  await expect(page.locator('#loginCardWelcomeTitle')).toContainText('早班车');
  await enter(page);
}

test('battle, seat, ticket and a late bill stay with the card that has gone', async ({
  page,
  browser,
  baseURL,
}, info) => {
  test.skip(info.project.name !== 'desktop');
  // A page from `browser.newPage` has a context and storage of its own, so the second card is made
  // without touching the first player's.
  const counter = await browser.newPage({ baseURL: baseURL ?? '' });
  // Must be registered before the page is first opened; it marks the online help as seen on every
  // load.
  await page.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
  // Both players are set up side by side. Only the first result, the second card's file, is kept.
  const [second] = await Promise.all([openGate(counter).then(() => takeCard(counter)), enterMidLife(page)]);
  await counter.close();
  const credits = () => page.evaluate<number | undefined>('VeskAiCredits.getStatus()?.credits');

  await storeCharacter(page, { name: '门卫' });
  await turnToOnlinePage(page);
  await createRoom(page);
  await turnToPointsPage(page);
  await queueUp(page, await page.evaluate('VeskLoginCard.getCharacterCards()[0].characterId'));
  await openBattlePage(page, '单人对战');
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await page.locator('#duelExitFocusBtn').click();

  // The handler merely hands over the route and neither continues nor answers it, so the request
  // hangs until `story.fulfill` below. That is how the bill can arrive after the card has changed.
  const asked = new Promise<Route>((hold) => page.route('**/api/ai-provider/chat/completions', hold));
  await askForStory(page);
  const story = await asked;

  // Listens before the change, because the room is left during it. A request without a body gives
  // `undefined` here and does not match.
  const left = page.waitForRequest((request) => request.postData()?.includes('"leaveRoom"') === true);
  await changeCard(page, second);
  await left;
  expect(await page.evaluate('VeskDuelRuntime.getDuelBattle()')).toBeNull();
  await expect(page.locator('#onlineExitNotice')).toHaveText('登录卡已更换，已退出房间。');
  await expectStage(page, 'selecting');
  // The new card's balance may load late. It has to be known before it can serve as the value that
  // the old bill must not alter.
  await expect.poll(credits).toBeDefined();
  const own = await credits();
  await story.fulfill({ json: { choices: [{ message: { content: STORY } }], credits: { remaining: 777 } } });
  // The text on the page proves that the late answer has been worked through. Only then does the
  // comparison below mean something: had the bill been booked to the new card, its credits would
  // read 777.
  await expect(page.locator('#aiNarrativeOutput')).toContainText('末班车以前');
  expect(await credits()).toBe(own);
});

test('a seat remembered over a reload does not go to a card that is read before the game has loaded', async ({
  page,
  browser,
  baseURL,
}, info) => {
  test.skip(info.project.name !== 'desktop');
  const counter = await browser.newPage({ baseURL: baseURL ?? '' });
  await page.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
  const [second] = await Promise.all([
    openGate(counter).then(() => takeCard(counter)),
    enterWithNewCard(page),
  ]);
  await counter.close();
  await turnToOnlinePage(page);
  await createRoom(page);
  await page.locator('#loginCardReturnBtn').click();
  // The reload happens at the gate while the room has not been left, so the seat is still
  // remembered but no game code is running.
  await page.reload();

  await expect(page.locator('#loginCardWelcomeTitle')).toContainText('末班车');
  await showCard(page, second);
  await sign(page, '早班车');
  await expect(page.locator('#loginCardWelcomeTitle')).toContainText('早班车');
  // `typeof` does not throw for a name that does not exist. It shows that the card was changed
  // before the online module was there to notice.
  expect(await page.evaluate('typeof VeskOnline')).toBe('undefined');
  await enter(page);
  // The seat can be given up only now, after entering has loaded the game: the player is told, and
  // the room's ID is empty.
  await expect(page.locator('#onlineExitNotice')).toHaveText('登录卡已更换，已退出房间。');
  expect(await page.evaluate('VeskOnline.getUiState().roomId')).toBe('');
});
