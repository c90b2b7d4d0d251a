// A player at the tower, who answers by the panel's buttons.
import type { Locator, Page } from '@playwright/test';
import { click, discardOverflow, edgeOf, nextFrame, prepareBattle } from './battle-player.ts';

export const towerPanel = (page: Page): Locator => page.locator('[data-tower-encounter]');
export const counter = (page: Page, name: string): Locator =>
  page.locator('[data-duel-tower-counter-action]').filter({ hasText: name });

/** Presses the tactic, and the hand card if one is named. */
export async function pickAtTower(page: Page, tactic: string, card?: string): Promise<void> {
  await discardOverflow(page);
  await counter(page, tactic).click();
  await nextFrame(page);
  if (card) await click(page.locator('[data-duel-action]:enabled').filter({ hasText: card }).first());
  await nextFrame(page);
}

/** The page draws its own luck, so the fighter is lent the strength to see the scene through. */
export async function runRound(page: Page): Promise<void> {
  await prepareBattle(page, ({ resourceState: { p1 } }) => {
    Object.assign(p1, { hp: 900, maxHp: 900, ce: p1.maxCe });
  });
  await click(edgeOf(page));
  await page.waitForFunction('!VeskDuelRuntime.getDuelBattle().autoRunning');
}

export async function answerAtTower(page: Page, tactic: string, card?: string): Promise<void> {
  await pickAtTower(page, tactic, card);
  await runRound(page);
}
