/*
 * Plays one boss battle through to the stop after it: the intent and answer pairs of `TURNS` go in
 * playing order to `answerInSight`, then the closing dialogs are answered and the next stop is
 * checked.
 */
import { expect } from '@playwright/test';
import { answerInSight } from './boss-player.ts';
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
  await answerInSight(page, TURNS);
  // `answerAll` returns a list of titles, so this asks for one whole title among them, not for a
  // part of one.
  expect(await answerAll(page)).toContain('杀意断在记忆之前');
  await expect(currentStop(page)).toContainText('手指与接管');
});
