// A player who answers a boss by the buttons of its panel.
import { expect, type Locator, type Page } from '@playwright/test';
import { discardOverflow, edgeOf, prepareBattle, readBattle } from './battle-player.ts';
import { sheetOf } from './night-player.ts';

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
  // The page is drawn a frame after the battle has moved; until then it shows the last turn's buttons.
  if (await readBattle(page, ({ resolved }) => resolved)) await sheetOf(page).waitFor();
  else await expect(page.locator('.boss-counter.is-selected')).toHaveCount(0);
}

/** For a player who only answers and never guards: he has 900 HP before each turn. */
export async function answerUnhurt(page: Page, ...labels: string[]): Promise<void> {
  // The next battle of a fight begins a moment after its dialog has closed.
  await page.waitForFunction('VeskDuelRuntime.getDuelBattle()?.resolved === false');
  for (const label of labels) {
    await prepareBattle(page, ({ resourceState: { p1 } }) => {
      p1.maxHp = Math.max(p1.maxHp, 900);
      p1.hp = p1.maxHp;
    });
    await answerBoss(page, label);
  }
}

/** Before each answer, the boss's intent, the answers and the edge must all be in sight. */
export async function answerInSight(
  page: Page,
  turns: readonly (readonly [intent: string, answer: string])[],
): Promise<void> {
  for (const [intent, answer] of turns) {
    await undoWounds(page);
    const sign = page.getByRole('heading', { name: intent });
    await expect(sign).toBeInViewport({ ratio: 1 });
    await discardOverflow(page);
    for (const control of [sign, page.locator('.boss-counter').last(), edgeOf(page)])
      await expect(control).toBeInViewport({ ratio: 0.9 });
    await answerBoss(page, answer);
  }
}

/** For a player who only answers and never guards. */
export async function undoWounds(page: Page): Promise<void> {
  await prepareBattle(page, ({ resourceState: { p1 } }) => {
    p1.hp = p1.maxHp;
  });
}
