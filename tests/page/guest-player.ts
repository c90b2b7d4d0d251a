// A player who is lent a guest, and plays that guest's own cards.
import type { Page } from '@playwright/test';
import { click, nextFrame, playRound } from './battle-player.ts';
import { isInBattle, openNightAt, takeStop } from './night-player.ts';

/** One round for each, with no other card. */
export async function playCards(page: Page, ...names: string[]): Promise<void> {
  for (const name of names) {
    await discardAllBut(page, name);
    await playRound(page, click, new RegExp(`^\\s*${name}`));
  }
}

export async function discardAllBut(page: Page, name: string): Promise<void> {
  const others = page.locator('.duel-hand-card').filter({ hasNotText: name });
  while ((await page.locator('.duel-action-panel.discarding').count()) > 0) {
    await click(others.locator('[data-duel-discard]:enabled').last());
    await nextFrame(page);
  }
}

/** From a new tab, through the ambush and the rest before the last stage. */
export async function startDeathBattle(page: Page): Promise<void> {
  await openNightAt(page, 'dravmire_ambush');
  while (!(await isInBattle(page))) await takeStop(page);
}
