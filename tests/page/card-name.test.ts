// One card on two devices, and a server that is away at times: its name is never lost.
import type { Page } from '@playwright/test';
import { enter, openGate, openManager, receiveFile, showCard, sign, takeCard } from './card-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';

test.skip(({ isMobile }) => isMobile, 'A card is the same on every screen.');

const nameOn = (page: Page) => page.evaluate('VeskLoginCard.getNickname()');

/**
 * Evaluated as text in the page, where the global exists. A promise it yields is awaited there.
 */
const askServer = "VeskLoginCard.requestPointsCompetitionServer('sync')";

async function rename(page: Page, name: string): Promise<void> {
  await openManager(page);
  await page.getByLabel('拥有者昵称').fill(name);
  // Leaving the field ends the edit without pressing any other control.
  await page.getByLabel('拥有者昵称').blur();
}

async function reload(page: Page): Promise<void> {
  await page.reload();
  // Until the card's runtime is ready, its methods are not to be relied on. The optional chaining
  // covers the time in which the global does not exist yet.
  await page.waitForFunction('globalThis.VeskLoginCard?.isRuntimeReady()');
}

test('a card keeps its name on a page that stands open elsewhere, through an outage and a signature', async ({
  page: phone,
  newcomer,
  server,
  watch,
}) => {
  // The outage and the two rival names make the browser log failed requests, so these are
  // announced in advance.
  watch.expected.push('net::ERR_', '404', '409');
  const computer = await newcomer();
  await openGate(phone);
  const file = await takeCard(phone);
  await showCard(phone, file);
  await sign(phone, '阿霜');
  await enter(phone);
  await openGate(computer);
  await showCard(computer, file);
  await enter(computer);

  await rename(phone, '阿岚');
  await expect(phone.locator('#loginCardManagerStatus')).toContainText('修改已保存');
  await openManager(computer);
  await receiveFile(computer, () => computer.getByRole('button', { name: '导出登录卡副本' }).click());
  // The name was changed on the phone alone. The computer has not been reloaded and must take it
  // over while it stands open.
  await expect.poll(() => nameOn(computer)).toBe('阿岚');

  const other = await newcomer();
  // Opened before the server stops, since the page itself could not be loaded afterwards.
  await openGate(other);
  await server.stop();
  await rename(phone, '阿雪');
  await showCard(other, file);
  // Signs the same card with another name while no server can object. In the end the name given on
  // the phone must win here too.
  await sign(other, '随便');
  await server.start();
  await reload(phone);
  // Asks again until the server's answer carries the name given during the outage. The computer is
  // reloaded only after that, when there is a new name to fetch.
  await expect.poll(() => phone.evaluate(askServer)).toMatchObject({ data: { card: { nickname: '阿雪' } } });
  await reload(computer);
  await expect.poll(() => nameOn(computer)).toBe('阿雪');
  await enter(other);
  await expect.poll(() => nameOn(other)).toBe('阿雪');
});
