// People in a room, each in a browser of his own.
import type { Page } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { click, edgeOf, nextFrame, readBattle } from './battle-player.ts';
import { openBattlePage } from './duel-player.ts';
import { expect } from './page-test.ts';
import { openWheel } from './wheel-player.ts';

/** From the gate, or from an invite link, to the online page. */
export async function openOnline(page: Page, invitation?: string): Promise<void> {
  // Registered before openWheel, since it takes effect only in documents loaded later.
  await page.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
  await openWheel(page, invitation ? { address: invitation } : {});
  // An invite link leads to the join field by itself, so only its arrival is awaited. Without a
  // link the way goes through the battle page.
  if (invitation) await page.locator('#onlineJoinRoomCodeInput').waitFor();
  else await turnToOnlinePage(page);
}

export async function turnToOnlinePage(page: Page): Promise<void> {
  await openBattlePage(page, '对战首页');
  await page.locator('[data-vesk-battle-open="online"]').click();
}

/** Answers the invite link. */
export async function createRoom(page: Page, mode = '1v1'): Promise<string> {
  await page.getByLabel('房间模式').selectOption(mode);
  await page.getByRole('button', { name: '创建新房间' }).click();
  // The input below is read once and not retried, so the room must have reached its preparation
  // stage first.
  await expect(page.locator('#onlineSyncStatus')).toContainText('准备阶段');
  return page.locator('#onlineInviteLink').inputValue();
}

export async function comeIn(
  page: Page,
  invitation: string,
  as: '加入房间' | '观战' = '加入房间',
): Promise<void> {
  await openOnline(page, invitation);
  await page.getByRole('button', { name: as, exact: true }).click();
  // Any phase but none means that the room has let the visitor in, whether he plays or watches.
  await expect(page.locator('#onlineAlphaPanel')).not.toHaveAttribute('data-phase', 'none');
}

export async function lockCharacters(...pages: Page[]): Promise<void> {
  for (const page of pages) await page.getByRole('button', { name: '锁定角色' }).click();
}

export async function waitForBattle(...pages: Page[]): Promise<void> {
  // Players and spectators get different stages, so either one counts as having arrived.
  for (const page of pages) await page.locator('.duel-battle-stage, .duel-spectator-stage').waitFor();
}

/** Throws away what is too many, picks two blows and locks them. */
export async function lockTurn(page: Page): Promise<void> {
  // A locator is looked up anew at each use, so the counts below follow the page as cards go away.
  const cards = page.locator('[data-duel-discard]:enabled');
  // Runs until the panel leaves its discarding state, and not at all if the hand is small enough.
  while ((await page.locator('.duel-action-panel.discarding').count()) > 0) {
    const held = await cards.count();
    await click(cards.last());
    // Waits until the number of cards has changed: with 7 held, the next round starts only when
    // there are no longer 7. Otherwise the next click could meet a card that is about to vanish.
    await expect(cards).not.toHaveCount(held);
  }
  // Takes only cards that can be played and whose attack begins with 1 to 9, so an attack of 0 is
  // left out.
  const blows = page.locator('[data-duel-action]:enabled').filter({ hasText: /攻击 [1-9]/ });
  // At most two, but fewer when the cards run out. The count is taken again after each pick,
  // because a pick can change which cards are still enabled.
  for (let picks = 0; picks < 2 && (await blows.count()) > 0; picks++) {
    await click(blows.first());
    await nextFrame(page);
  }
  await click(edgeOf(page));
}

/** The players lock, and everybody has seen the turn settled. */
export async function playTurn(players: Page[], spectators: Page[] = []): Promise<void> {
  // The round is read before anybody locks. Read afterwards it might already be the new one, and
  // the wait below would then be for a turn that nobody plays. The first player speaks for all,
  // since they share a battle.
  const [turn = 0] = await Promise.all(players.map((page) => readBattle(page, ({ round }) => round)));
  // All lock at once, so that no page has to wait for another's turn to be finished first.
  await Promise.all(players.map(lockTurn));
  for (const page of [...players, ...spectators]) {
    // If the round was 3, this waits on each page until it is at least 4, so no page is left
    // behind when the caller goes on.
    await page.waitForFunction(`VeskDuelRuntime.getDuelBattle().round > ${turn}`);
    await nextFrame(page);
  }
}

/** What must be the same on every page of a room. */
export const readOutcome = (page: Page) =>
  readBattle(page, ({ round, resolved, winnerSide, log, resourceState: { p1, p2 } }) => ({
    round,
    resolved,
    winnerSide,
    fighters: [p1, p2].map(({ name, hp, ce }) => ({ name, hp, ce })),
    log: log.map(({ title, detail }) => `${title} ${detail}`),
  }));
