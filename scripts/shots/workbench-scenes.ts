// The workbench from the empty form to the saved character, and its encyclopedia. `npm run shots -- -g workbench`.
import { openBattlePage } from '../../tests/page/duel-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { goToWorkbench, openWorkbench, unfold, writeCharacter } from '../../tests/page/workbench-player.ts';
import { takePicture } from './picture.ts';

test('workbench', async ({ page }) => {
  const shoot = async (name: string) => {
    // Each picture waits here first, so the steps below need no pause of their own.
    await page.waitForTimeout(500);
    await takePicture(page, `workbench-${name}`);
  };
  // A plain string also matches part of a label, and the click fails if two buttons match, so each
  // label must fit just one button when it is pressed.
  const press = (name: string) => page.getByRole('button', { name }).click();
  await openWorkbench(page);
  await shoot('empty');
  await writeCharacter(page, {
    name: '收银台前的人',
    choices: { 显性等级: 'support', 咒力操纵: 'SSS', 悟性: 'EX-' },
    cards: [{ name: '保留小票', effect: '伤害后获得1层瑟珀球，上限3层。' }, { name: '概不退换' }],
  });
  await page.locator('#duelCustomName').scrollIntoViewIfNeeded();
  await press('加入角色池');
  await shoot('refused');
  // The press before this choice is pictured as refused and the one after it as saved, so the
  // grade must be chosen between the two.
  await page.locator('#duelCustomGrade').selectOption('grade2');
  await unfold(page, '术式与随身物');
  await unfold(page, '定义库组装面板');
  await page.locator('#duelCustomTechniqueTags').selectOption({ index: 1 });
  // Unlike scrollIntoViewIfNeeded, this brings the element to the top of the view, as far as the
  // page allows, even when it is already visible.
  await page.locator('.workbench-more').evaluate((element) => element.scrollIntoView());
  await shoot('library');
  await unfold(page, '战力编码导入');
  await unfold(page, '角色卡 / 转盘导出数据导入');
  await shoot('imports');
  await press('加入角色池');
  await shoot('saved');

  await openBattlePage(page, '情报档案');
  await shoot('archive');
  await press('打开手札百科');
  await shoot('encyclopedia');
  await press('悬浮窗阅读');
  await goToWorkbench(page);
  await shoot('afloat');
});
