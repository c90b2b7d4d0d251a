import { expect } from '@playwright/test';
import { discardOverflow, edgeOf, prepareBattle } from './battle-player.ts';
import { answerBoss } from './boss-player.ts';
import { answerAll, currentStop, startEncounter } from './night-player.ts';
import { test } from './page-test.ts';

const TURNS = [
  ['掌前的血液被压成一点', '贴墙切线'],
  ['血点散在两侧墙面', '抢进内圈'],
  ['血刃封住供水点前方', '击开供水点'],
  ['阿布雷从侧面截断退路', '顺势引入水中'],
  ['肩线抬高，脚步却没有后撤', '压低重心'],
  ['右手血刃先动，左肩仍贴着身体', '守住下盘再还击'],
] as const;

test('the station is fought by its buttons, with intent, answers and the edge always in sight', async ({
  page,
}) => {
  await startEncounter(page, 'abrevoth_station');
  for (const [intent, answer] of TURNS) {
    // He only answers and never guards, so his wounds are undone.
    await prepareBattle(page, ({ resourceState: { p1 } }) => {
      p1.hp = p1.maxHp;
    });
    const sign = page.getByRole('heading', { name: intent });
    await expect(sign).toBeInViewport({ ratio: 1 });
    await discardOverflow(page);
    for (const control of [sign, page.locator('.boss-counter').last(), edgeOf(page)])
      await expect(control).toBeInViewport({ ratio: 0.9 });
    await answerBoss(page, answer);
  }
  expect(await answerAll(page)).toContain('杀意断在记忆之前');
  await expect(currentStop(page)).toContainText('手指与接管');
});
