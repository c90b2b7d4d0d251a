// A login card from the counter to its manager. `npm run shots -- -g card`.
import { enter, openGate, showCard, sign, storeCharacter, takeCard } from '../../tests/page/card-player.ts';
import { test } from '../../tests/page/page-test.ts';

test('login card', async ({ page }, { project }) => {
  const shoot = async (name: string) => {
    await page.waitForTimeout(400);
    await page.screenshot({ path: `dist/shots/card-${name}-${project.name}.png`, scale: 'css' });
  };
  await openGate(page);
  const file = await takeCard(page);
  await shoot('taken');
  await showCard(page, file);
  await shoot('signature');
  await sign(page, '末班车');
  await shoot('welcome');
  await enter(page);
  await storeCharacter(page, {
    name: '收银台前的人',
    cards: [{ name: '保留小票', effect: '伤害后获得1层瑟珀球，上限3层。' }, { name: '概不退换' }],
  });
  await shoot('stored');
  await page.evaluate('VeskLoginCard.openSupportPayment()');
  await shoot('support');
});
