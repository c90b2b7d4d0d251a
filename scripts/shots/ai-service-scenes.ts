// The AI's settings and credits. `npm run shots -- -g "AI service"`.
import { closeAiSettings, openAiSettings, test, useOwnEndpoint } from '../../tests/page/ai-player.ts';
import { enterWithNewCard } from '../../tests/page/card-player.ts';
import { goToWorkbench } from '../../tests/page/workbench-player.ts';
import { takePicture } from './picture.ts';

test('AI service', async ({ page, ai }) => {
  const shoot = async (name: string) => {
    // A fixed pause, because the pictures here have no common element whose appearance could be
    // awaited.
    await page.waitForTimeout(400);
    await takePicture(page, `ai-${name}`);
  };
  await enterWithNewCard(page);
  await openAiSettings(page);
  await page.locator('#testAiProviderBtn').click();
  await shoot('settings');
  // The settings are closed while the own endpoint is set up and then opened anew, so that the
  // second picture shows them as they stand afterwards.
  await closeAiSettings(page);
  await useOwnEndpoint(page, ai);
  await openAiSettings(page);
  await shoot('own-endpoint');
  await page.locator('#globalSettingsPanel summary').click();
  await page.getByRole('link', { name: '打开监控器' }).scrollIntoViewIfNeeded();
  await shoot('admin');
  await closeAiSettings(page);
  await goToWorkbench(page);
  await page.locator('#duelAiDesignerOpenBtn').click();
  await shoot('credits');
  await page.getByRole('button', { name: '获取方式' }).click();
  await shoot('earning');
  // Leaves what the button before it opened, so that the store is opened from the credits again.
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '购买积分' }).click();
  await shoot('store');
});
