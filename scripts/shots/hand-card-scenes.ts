// One hand card on its way from words to the list. `npm run shots -- -g hand-card` takes only these.
import { test } from '../../tests/page/page-test.ts';
import { openWorkbench, unfold, writeCard } from '../../tests/page/workbench-player.ts';
import { takePicture } from './picture.ts';

// A hand card is built in the workbench and pictured from the blank form to the refusal of an
// effect, with the designer's panel last. `shoot` brings one element into view first, and `say`
// puts words into the effect field and has them read. The form keeps its state between the steps,
// so later pictures show what earlier ones filled in.
test('hand-card', async ({ page }) => {
  const shoot = async (name: string, selector: string, block: ScrollLogicalPosition = 'center') => {
    // The function runs in the browser and can't see the variables of this file, so `block` is
    // handed over as an argument.
    await page.locator(selector).evaluate((element, block) => element.scrollIntoView({ block }), block);
    await takePicture(page, `hand-card-${name}`);
  };
  const say = async (text: string) => {
    // `fill` replaces the whole text, so each call describes the full set of effects and adds
    // nothing to the last.
    await page.locator('#duelCustomEffectNaturalText').fill(text);
    await page.locator('#duelCustomEffectNormalizeBtn').click();
  };
  const understood =
    '命中后，使敌方获得待退货，持续2回合，受到伤害提高20%。\n回合开始获得1层小票，上限3层。\n回合结束失去1层小票。';

  await openWorkbench(page);
  await shoot('blank', '.card-naming');
  await writeCard(page, {
    name: '概不退换',
    summary: '售出的拳头概不退换。',
    effect: '命中后获得2层余烬，上限6层。',
  });
  await page.locator('#duelCustomHandName').fill('保留小票');
  await page.locator('#duelCustomHandDamage').fill('62');
  await say(understood);
  await page.locator('[data-custom-effect-index="1"] summary').click();
  await shoot('understood', '#duelCustomEffectList');

  await page.locator('[data-custom-effect-index="1"]').getByRole('button', { name: '编辑' }).click();
  await shoot('editor', '#duelCustomEffectTiming');
  await page.locator('summary', { hasText: '特殊效果编辑器' }).click();
  await unfold(page, '哪些写法会生效');
  await shoot('guide', '.syntax-guide');
  // A click on a summary toggles its fold, so this closes the guide that was just pictured before
  // other folds are opened.
  await page.locator('summary', { hasText: '哪些写法会生效' }).click();

  for (const fold of ['更多数值', '自然语言语法与可匹配示例', '逐行编写效果', '可执行效果预览'])
    await unfold(page, fold);
  // With `start` the summary stands at the top edge, which leaves the rest of the screen for what
  // unfolds beneath it.
  await shoot('more', 'summary:has-text("更多数值")', 'start');
  await shoot('preview', 'summary:has-text("逐行编写效果")', 'start');
  // The three known lines are sent again with a fourth, which makes a demand in place of a battle
  // effect.
  await say(`${understood}\n对方须当场道歉。`);
  await page.locator('#duelCustomHandRisk').selectOption('low');
  await page.locator('#duelCustomHandAddBtn').click();
  await shoot('refused', '#duelCustomHandBudget');

  await page.locator('#duelAiDesignerOpenBtn').click();
  await shoot('designer', '#duelAiDesignerTitle');
});
