// A login card from the counter to its manager. `npm run shots -- -g card`.
import {
  enter,
  openGate,
  openManager,
  showCard,
  sign,
  storeCharacter,
  takeCard,
} from '../../tests/page/card-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

test('login card', async ({ page }) => {
  const shoot = async (name: string) => {
    await page.waitForTimeout(400);
    await takePicture(page, `card-${name}`);
  };
  await openGate(page);
  // The picture of the curtain is used again further down as the new face of the card, which
  // spares the scene an image file.
  const face = await page.locator('.curtain').screenshot();
  const file = await takeCard(page);
  await shoot('taken');
  await showCard(page, file);
  await shoot('signature');
  await sign(page, '末班车');
  await shoot('welcome');
  await enter(page);
  // One character with cards and two without, so that the manager has both sorts to list.
  await storeCharacter(page, {
    name: '收银台前的人',
    cards: [{ name: '保留小票', effect: '伤害后获得1层瑟珀球，上限3层。' }, { name: '概不退换' }],
  });
  await storeCharacter(page, { name: '两节五号电池' });
  await storeCharacter(page, { name: '给咒灵让座的人' });
  // Given as a string, the expression is evaluated in the page and TypeScript need not know
  // `VeskLoginCard`. The numbers are set before the manager is opened.
  await page.evaluate(
    "VeskLoginCard.setVelinActivitySummary({ bestScore: 8640, cumulativeScore: 31275, completedRuns: 3, cloudStatus: 'synced' })",
  );
  await openManager(page);
  await page
    .locator('#loginCardFaceInput')
    .setInputFiles({ name: 'face.png', mimeType: 'image/png', buffer: face });
  // Found by its name rather than its place, so the order of the list does not matter.
  await page.getByRole('checkbox', { name: /两节五号电池/ }).check();
  await shoot('manager');
  await page.getByRole('button', { name: '编辑面板' }).first().click();
  await shoot('editor');
  await page.getByText('角色 JSON 接口').click();
  await shoot('editor-hands');
  await page.evaluate('VeskLoginCard.openSupportPayment()');
  await shoot('support');
});
