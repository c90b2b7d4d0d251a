// The hand under a thumb: whatever is pressed, the other tickets stay where they are.
import { expect, type Page } from '@playwright/test';
import type { duelRuntime } from '../../client/duel/runtime/namespace.ts';
import { discardOverflow, edgeOf } from './battle-player.ts';
import { startDuel } from './duel-player.ts';
import { test } from './page-test.ts';

/**
 * The import above is a type alone, so it is gone at run time. The object itself lives in the
 * page, where the callbacks given to evaluate run.
 */
declare const VeskDuelRuntime: typeof duelRuntime;

test.use({ contextOptions: { reducedMotion: 'reduce' } });

/**
 * Each rectangle becomes text inside the page, because a DOMRect keeps its numbers in getters and
 * toJSON writes them out. Two lists are equal when the tickets agree in number, order, position
 * and size to the last fraction.
 */
const places = (page: Page) =>
  page
    .locator('.duel-hand-card')
    .evaluateAll((cards) => cards.map((card) => JSON.stringify(card.getBoundingClientRect())));

test('choosing, reading and throwing away move no other ticket', async ({ page }) => {
  await startDuel(page, { left: '格沃特普雷（霜裂巡礼）', right: '布拉斯（维林）', difficulty: 'easy' });
  const before = await places(page);
  await page.locator('.duel-hand-main:enabled').first().click();
  await expect(page.locator('.duel-card-order')).toHaveText('第 1 手');
  await page.locator('.duel-hand-card.closed summary').first().click();
  await expect(page.locator('.duel-card-details[open] .blocked')).toBeInViewport();
  // Measured while the details are still open, so a ticket pushed aside by them would show here.
  expect(await places(page)).toEqual(before);
  await page.mouse.click((page.viewportSize()?.width ?? 0) - 30, 20);
  await expect(page.locator('.duel-card-details[open]')).toHaveCount(0);

  await edgeOf(page).click();
  const discards = page.locator('[data-duel-discard]:enabled');
  await expect(discards.first()).toHaveCSS('pointer-events', 'auto'); // past the moment in which it is deaf
  const overfull = await places(page);
  // The second ticket goes, so that there is one before it which could move as well.
  await discards.nth(1).click();
  // The discarded ticket stays in the list as .gone. The next comparison therefore has as many
  // entries as overfull, and taking the element out would fail it.
  await expect(page.locator('.duel-hand-card.gone')).toHaveCount(1);
  expect(await places(page)).toEqual(overfull);

  // Whoever went down for the last one to throw away is brought back to the first ticket.
  await page.setViewportSize({ width: 360, height: 560 });
  const hand = page.locator('.duel-action-scroll');
  await hand.evaluate((pane) => pane.scrollTo(0, pane.scrollHeight));
  await discardOverflow(page);
  await expect(hand).toHaveJSProperty('scrollTop', 0);
});

test('a hostile name of 200 characters stays text, and stays on its ticket', async ({ page }) => {
  await startDuel(page);
  await page.evaluate(() => {
    // The markup has 30 characters and the W's add 170, with no space among them where a line
    // could break.
    const label = `"><img src=x onerror=alert(1)>${'W'.repeat(170)}`;
    // One action is exchanged for another, so the hand keeps its number of tickets. Changing the
    // array draws nothing by itself, hence the render call after it.
    VeskDuelRuntime.getDuelBattle()?.actionChoices.splice(0, 1, { id: 'evil', label, summary: label });
    VeskDuelRuntime.renderDuelMode();
  });
  const before = await places(page);
  await page.locator('[data-duel-action="evil"]').click();
  await expect(page.locator('[data-duel-hand-undo]')).toContainText('<img');
  await expect(page.locator('[data-duel-hand-clear]')).toBeInViewport({ ratio: 1 });
  await expect(page.locator('.duel-action-panel img')).toHaveCount(0);
  expect(await places(page)).toEqual(before);
  const [evil, neighbour] = before.map((place) => JSON.parse(place));
  expect(evil.height).toBe(neighbour.height);
  // With 0 digits the widths may differ by less than half a pixel; the heights above must be
  // equal.
  expect(evil.width).toBeCloseTo(neighbour.width, 0);
});
