// A player who answers a boss by the buttons of its panel.
import { expect, type Locator, type Page } from '@playwright/test';
import { discardOverflow, edgeOf, readBattle } from './battle-player.ts';

export const counterOf = (page: Page, label: string): Locator =>
  page.locator('.boss-counter').filter({ hasText: label });

/** One turn with that answer and no other card. */
export async function answerBoss(page: Page, label: string): Promise<void> {
  const progress = () =>
    readBattle(page, ({ battleId, round, resolved }) => `${battleId} ${round} ${resolved}`);
  const before = await progress();
  await discardOverflow(page);
  await counterOf(page, label).click();
  await expect(counterOf(page, label)).toHaveAttribute('aria-pressed', 'true');
  await edgeOf(page).click();
  await expect.poll(progress).not.toBe(before);
  await page
    .locator('.duel-action-panel.discarding, .boss-counter.is-available, #velinModal')
    .filter({ visible: true })
    .first()
    .waitFor();
}
