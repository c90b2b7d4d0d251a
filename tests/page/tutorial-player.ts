// A player and the tutorial: one who wants none of its offers, and one who takes a course.
import type { BrowserContext, Page } from '@playwright/test';
import { TUTORIAL_PROGRESS_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import type { TutorialCourse, TutorialStep } from '../../game/tutorial/course.ts';
import { beginTutorial, createInitialTutorialProgress } from '../../game/tutorial/progress.ts';

/** A course that was left open at an earlier visit does not show itself, and keeps every offer away. */
export async function declineOffers(browser: BrowserContext): Promise<void> {
  const progress = beginTutorial(createInitialTutorialProgress(), 'getting-started');
  await browser.addInitScript(
    ({ key, text }) => {
      try {
        localStorage[key] ??= text;
      } catch {
        // A blank page has no storage, and some tests take it away.
      }
    },
    { key: TUTORIAL_PROGRESS_STORAGE_KEY, text: JSON.stringify(progress) },
  );
}

export async function openCenter(page: Page): Promise<void> {
  await page.locator('[data-vesk-tutorial-system="ready"]').waitFor();
  const button = page.locator('#tutorialCenterBtn');
  if (!(await button.isVisible())) await page.locator('#moreBtn').click();
  await button.click();
}

/** From the open centre. */
export const takeCourse = (page: Page, courseId: string): Promise<void> =>
  page.locator(`[data-tutorial-course="${courseId}"]`).click();

/** From the open centre through all steps and back to it. `look` is called when a step has found its target. */
export async function walkCourse(
  page: Page,
  course: TutorialCourse,
  look: (step: TutorialStep) => Promise<unknown>,
): Promise<void> {
  if (course.availability.debugOnly) await switchDebugModeOn(page);
  await takeCourse(page, course.id);
  for (const step of course.steps) {
    await page
      .locator(`${step.target}.tutorial-target-highlight, #tutorialTargetStatus:has-text("暂未加载")`)
      .first()
      .waitFor({ state: 'attached' });
    await look(step);
    await page.locator('#tutorialNextBtn').click();
  }
}

/** As an administrator, behind the open centre, whose list is then drawn anew. */
async function switchDebugModeOn(page: Page): Promise<void> {
  await page.route('**/api/admin/auth', (route) => route.fulfill({ json: { ok: true, username: '值班员' } }));
  await page.locator('#debugToggle').dispatchEvent('click');
  await page.locator('body.debug-mode').waitFor();
  await page.evaluate('VeskTutorialSystem.openCenter()');
}
