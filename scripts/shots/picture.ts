// Every picture is taken here, and its screen is checked while it stands.
import { type Page, test } from '@playwright/test';
import { expectSoundScreen } from '../../tests/page/screen-check.ts';

export async function takePicture(page: Page, name: string): Promise<void> {
  await page.screenshot({ path: `dist/shots/${name}-${test.info().project.name}.png`, scale: 'css' });
  await expectSoundScreen(page, name);
}
