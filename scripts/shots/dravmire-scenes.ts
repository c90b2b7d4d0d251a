// 芬斯卓 against 德拉米: the first turn, the flight with its three answers, the aim, and the broken sword.
import { discardOverflow, edgeOf, prepareBattle } from '../../tests/page/battle-player.ts';
import { startEncounter } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

test('dravmire', async ({ page }) => {
  const shoot = async (name: string) => {
    await page.waitForTimeout(1200);
    await takePicture(page, `dravmire-${name}`);
  };
  await startEncounter(page, 'fenstrow_dravmire');
  await shoot('hunt');
  // Both answers are given before the turn is ended below.
  for (const name of ['护住博斯特与斯佩罗', '压制手形刀柄咒具'])
    await page.getByRole('button', { name }).click();
  await edgeOf(page).click();
  // The flight has to have begun before it can be answered. `exact` keeps longer texts that
  // contain these words from ending the wait too early.
  await page.getByText('狼狈逃离', { exact: true }).waitFor();
  await discardOverflow(page);
  await page.getByRole('button', { name: '截断退路' }).click();
  await shoot('flight');
  await page.getByLabel('本牌目标').first().scrollIntoViewIfNeeded();
  await shoot('aim');
  // Taking all hit points from the units brings about the last state without fighting for it. The
  // empty list stands in when the battle has no units.
  await prepareBattle(page, ({ battlefieldUnits = [] }) => {
    for (const unit of battlefieldUnits) unit.hp = 0;
  });
  await page.locator('.boss-head').scrollIntoViewIfNeeded();
  await shoot('broken');
});
