// The holder of a login card in the ranked queue.
import { expect, type Page } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { enterWithNewCard } from './card-player.ts';
import { openBattlePage } from './duel-player.ts';

/** From a new tab to the points page, with a new card. */
export async function openPoints(page: Page, nickname: string): Promise<void> {
  await page.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
  await enterWithNewCard(page, nickname);
  await turnToPointsPage(page);
}

export async function turnToPointsPage(page: Page): Promise<void> {
  await openBattlePage(page, '对战首页');
  await page.locator('[data-vesk-battle-open="points"]').click();
}

export async function queueUp(page: Page, characterId: string): Promise<void> {
  await page.locator('#pointsMatchCharacterSelect').selectOption(characterId);
  await page.getByRole('button', { name: '开始智能匹配' }).click();
  await expect(page.locator('#pointsMatchFlowPanel')).toHaveAttribute(
    'data-ranked-stage',
    /queueing|accepting/,
  );
}

/** The CPU is offered after half a minute. */
export const acceptMatch = (page: Page): Promise<void> =>
  page.getByRole('button', { name: '接受对战' }).click({ timeout: 60_000 });
