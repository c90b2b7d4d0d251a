// The tutorial. `npm run shots -- -g tutorial` takes only these.
import type { Page } from '@playwright/test';
import { TUTORIAL_CATALOG } from '../../game/tutorial/catalogue.ts';
import { enterWithNewCard } from '../../tests/page/card-player.ts';
import { openBattlePage } from '../../tests/page/duel-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { openCenter, takeCourse, walkCourse } from '../../tests/page/tutorial-player.ts';
import { openWheel } from '../../tests/page/wheel-player.ts';
import { takePicture } from './picture.ts';

// The first test goes through the ways in which a course is offered, begun and put away, and the
// second walks the whole catalogue with a picture at each step. This setting holds for both of
// them. Both go on from the screen left by the step before, so a course that isn't finished or
// folded away would stand over what follows.
test.use({ isOfferedCourses: true });

async function shoot(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(200);
  await takePicture(page, `tutorial-${name}`);
}

test('tutorial-centre', async ({ page }) => {
  await openWheel(page);
  await openBattlePage(page, '单人对战');
  await shoot(page, 'offer');
  await openCenter(page);
  await shoot(page, 'centre');
  await takeCourse(page, 'wheel');
  await page.locator('#tutorialNextBtn').click();
  await shoot(page, 'wheel');
  // Sent to the element itself, because the open tutorial may lie over the button.
  await page.locator('#loginCardReturnBtn').dispatchEvent('click');
  // Given as a string, which runs in the page, so the global needs no declaration here.
  await page.evaluate("VeskTutorialSystem.startCourse('login-cards')");
  await shoot(page, 'at-the-gate');
  await page.locator('#loginCardGuestBtn').click();
  await page.locator('#tutorialCollapseBtn').click();
  await shoot(page, 'put-away');
  await openBattlePage(page, '单人对战');
  await page.locator('#duelStartBtn').click();
  await page.waitForTimeout(1500);
  await shoot(page, 'put-away-in-battle');
  await page.evaluate("VeskTutorialSystem.startCourse('solo-battle')");
  await shoot(page, 'in-battle');
});

test('tutorial-steps', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await enterWithNewCard(page);
  await openCenter(page);
  let count = 0;
  for (const course of TUTORIAL_CATALOG)
    await walkCourse(page, course, ({ id }) =>
      shoot(page, `step-${String(++count).padStart(2, '0')}-${course.id}-${id}`),
    );
  await shoot(page, 'all-done');
});
