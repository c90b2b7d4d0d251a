// What only an administrator sees. `npm run shots -- -g admin`.
import { pressInBar, switchDebugMode, test } from '../../tests/page/admin-player.ts';
import { openWheel } from '../../tests/page/wheel-player.ts';
import { goToWorkbench, unfold } from '../../tests/page/workbench-player.ts';
import { saveLifeAt } from '../lives/saved-life.ts';
import { takePicture } from './picture.ts';

/**
 * The key names the picture, the pattern finds the tab by how its label begins.
 */
const PAGES = {
  tree: /^审阅树/,
  graph: /^路线图谱/,
  library: /^原始转盘库/,
  rules: /^规则/,
  template: /^模板原型/,
};

test('admin', async ({ page, entrance }) => {
  const shoot = async (name: string) => {
    await page.waitForTimeout(400);
    await takePicture(page, `admin-${name}`);
  };
  await page.goto('./monitor.html');
  await shoot('monitor');
  // `page.request` shares its cookies with the page, so one that the entrance sets also holds for
  // the pages opened after it. The monitor has already been taken by then.
  await page.request.get(entrance);
  await openWheel(page, { life: saveLifeAt(({ title }) => title === '帐落下时你在哪里') });
  await switchDebugMode(page);
  await page.getByRole('button', { name: '关闭', exact: true }).first().click();
  await shoot('wheel');
  await page.getByText('调试本次抽取').click();
  await shoot('entry');
  await page.getByText('调试本次抽取').click();
  await page.getByRole('button', { name: /^(当前)?状态$/ }).click();
  // Scrolls even when the summary is partly in view, which `scrollIntoViewIfNeeded` might not do.
  await page.locator('#strengthSummary').evaluate((summary) => summary.scrollIntoView());
  await shoot('strength');
  await page.keyboard.press('Escape');
  // The order of `PAGES` matters: `template` comes last, and the preview below is made from
  // wherever this loop ends.
  for (const [name, tab] of Object.entries(PAGES)) {
    await pressInBar(page, tab);
    await shoot(name);
  }
  await page.getByRole('button', { name: '生成预览 JSON' }).click();
  await page.locator('#templatePreview').evaluate((preview) => preview.scrollIntoView());
  await shoot('template-preview');
  await goToWorkbench(page);
  await unfold(page, '对战特殊词条');
  await page.locator('#duelSpecialTermDefinition').scrollIntoViewIfNeeded();
  await shoot('terms');
});
