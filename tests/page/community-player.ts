// A player in the forum and in the story plaza.
import { expect, type Page } from '@playwright/test';

export async function openTab(page: Page, name: 'debateForum' | 'storyPlaza' | 'aiNarrative'): Promise<void> {
  await page.waitForFunction('globalThis.VeskSite');
  const tab = page.locator(`[data-tab="${name}"]`);
  if (await tab.isHidden()) await page.locator('#moreBtn').click();
  await tab.click();
}

export const press = (page: Page, name: string): Promise<void> =>
  page.getByRole('button', { name, exact: true }).first().click();

export async function fillTopic(page: Page, title: string, background: string): Promise<void> {
  await press(page, '提交新议题');
  await page.getByLabel('议题标题').fill(title);
  await page.getByLabel('背景说明').fill(background);
  await page.getByLabel('正方观点').fill('该让。它也累了一天了。');
  await page.getByLabel('反方观点').fill('不该让。下一站就祓除。');
}

export async function writePost(page: Page, tag: string, title: string, body: string): Promise<void> {
  await press(page, '发起自由讨论');
  await page.getByLabel('讨论分类').selectOption(tag);
  await page.getByLabel('讨论标题').fill(title);
  await page.locator('#debatePostForm textarea').fill(body);
  await press(page, '发布讨论');
  await expect(page.locator('#debatePostComposer')).toBeHidden();
}

/** As if the AI had just written it. */
export const generateStory = (page: Page, characterName: string, body: string): Promise<boolean> =>
  page.evaluate(
    (detail) => document.dispatchEvent(new CustomEvent('vesk-life-story-generated', { detail })),
    {
      characterName,
      body,
    },
  );

/** Nothing that a stranger wrote has become an element, or made the panel wider than the screen. */
export async function expectHarmless(page: Page): Promise<void> {
  const panel = page.locator('.tab-panel.active');
  await expect(panel.locator('img')).toHaveCount(0);
  expect(await panel.evaluate((open) => open.scrollWidth - open.clientWidth)).toBe(0);
}
