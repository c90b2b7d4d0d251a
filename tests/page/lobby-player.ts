// A player in the lobby of own characters: publishes one, and looks at those of others.
import { expect, type Locator, type Page } from '@playwright/test';
import { goToWorkbench } from './workbench-player.ts';

/**
 * Looked up at each use, so it may be asked for before the dialog is open.
 */
export const detailOf = (page: Page): Locator => page.locator('#ocDetailDialog');

export const pressInDetail = (page: Page, name: string): Promise<void> =>
  detailOf(page).getByRole('button', { name, exact: true }).click();

/** From any page. */
export async function goToLobby(page: Page): Promise<void> {
  await goToWorkbench(page);
  await page.getByRole('tab', { name: 'OC 对战厅' }).click();
}

/**
 * The lobby must be open and the character stored locally. Empty defaults are filled in too, which
 * clears what an earlier publication left in the fields.
 */
export async function publishCharacter(page: Page, name: string, message = '', story = ''): Promise<void> {
  await page.getByLabel('本地角色').selectOption({ label: name });
  await page.getByLabel('迎战留言').fill(message);
  await page.locator('#ocPublishStoryInput').fill(story);
  await page.getByRole('button', { name: '发布当前角色' }).click();
  await expect(page.locator('#ocPublishStatus')).toContainText(`已发布 ${name}`);
}

/**
 * The list is searched for part of the text, so 岚 would also find a longer name containing it. The
 * exact title check catches a wrong pick.
 */
export async function lookAt(page: Page, name: string): Promise<void> {
  await page.locator('#ocCharacterList li', { hasText: name }).first().getByRole('button').click();
  await expect(page.locator('#ocDetailTitle')).toHaveText(name);
}

/**
 * Does not wait for the comment to appear; that is left to the caller.
 */
export async function comment(page: Page, text: string): Promise<void> {
  await detailOf(page).getByPlaceholder('写下评论').fill(text);
  await pressInDetail(page, '发表评论');
}
