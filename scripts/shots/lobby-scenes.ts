// The lobby of own characters, empty and filled, and the views of one character. `npm run shots -- -g lobby`.
import { enterWithNewCard, storeCharacter } from '../../tests/page/card-player.ts';
import {
  comment,
  goToLobby,
  lookAt,
  pressInDetail,
  publishCharacter,
} from '../../tests/page/lobby-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Three characters are stored, published and then visited in the lobby, all in one test on one
 * page. `WAITING` pairs each name with the message it is published with, and the last message is
 * empty so that the list also shows a character without one. Storing has to come before the lobby
 * is opened, and publishing before one can be looked at. The detail view is then followed into its
 * story, back, and on to a duel.
 */
const WAITING = [
  ['收银台前的人', '概不退换，请保留小票。'],
  ['第三个隔间', '敲三下，里面有人。'],
  ['影子代班', ''],
] as const;

test('lobby', async ({ page }) => {
  const shoot = async (name: string) => {
    await page.waitForTimeout(400);
    await takePicture(page, `lobby-${name}`);
  };
  await enterWithNewCard(page);
  for (const [name] of WAITING) await storeCharacter(page, { name });
  await goToLobby(page);
  await shoot('first');
  for (const [name, message] of WAITING)
    await publishCharacter(page, name, message, '帐落下来的时候，她正在找零。\n她把四块五找完了。');
  await shoot('published');
  await lookAt(page, '收银台前的人');
  await shoot('detail');
  await pressInDetail(page, '阅读故事');
  await comment(page, '那四块五后来怎么样了？');
  await shoot('story');
  await pressInDetail(page, '返回');
  await pressInDetail(page, '进入挑战');
  await shoot('challenge');
  await pressInDetail(page, '开始挑战');
  // The stage is waited for, because the battle has to be built before it can be pictured.
  await page.locator('#duelBattle .duel-battle-stage').waitFor();
  await shoot('duel');
});
