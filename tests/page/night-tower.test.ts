/*
 * Plays two tower battles in a row with named tactics. The first changes its opponent after three
 * answers and needs three more; the second gathers clues, then earns two chances with paired cards
 * before the last tactic can be used.
 */
import { expect } from '@playwright/test';
import { discardOverflow } from './battle-player.ts';
import { answerAll, sheetOf, startEncounter, takeStop } from './night-player.ts';
import { test } from './page-test.ts';
import { answerAtTower, counter, pickAtTower, runRound, towerPanel } from './tower-player.ts';

test('the seance is played through its switch, and then the nails are taken', async ({ page, isMobile }) => {
  test.skip(!isMobile, 'The rules are the same on every screen.');
  const panel = towerPanel(page);
  await startEncounter(page, 'tail_granny_gorvash');
  await expect(panel).toContainText(/皮芙蕾娜动向\s*退入掩护.*孙的动向\s*以身遮挡/s);
  for (const tactic of ['逼退护卫', '守住要害', '逼退护卫']) await answerAtTower(page, tactic);

  await expect(panel).toContainText(/零咒力追猎.*第1回合.*直线突入/s);
  // A tactic from before the switch must be gone from the panel, not just disabled.
  await expect(counter(page, '扰乱咏唱')).toHaveCount(0);
  for (const tactic of ['架开冲撞', '横切换线', '不上他的钩']) await answerAtTower(page, tactic);
  await sheetOf(page).waitFor();
  await answerAll(page);

  await takeStop(page);
  await expect(panel).toContainText('异常承伤');
  for (let clue = 0; clue < 2; clue += 1) await answerAtTower(page, '比对承伤');
  // The label counts down what is still needed, 2 and then 1. Each round one pair of cards gives a
  // single heavy hit and takes one off, so the tactic is open after the second round.
  for (const missing of [2, 1]) {
    await discardOverflow(page);
    await expect(counter(page, '夺回帐钉')).toContainText(`还需 ${missing} 个夺钉机会`);
    await pickAtTower(page, '蛤蟆牵制', '咒力爆发打击');
    await expect(panel.locator('.is-paired')).toContainText('轻击 0 · 中击 0 · 重击 1');
    await runRound(page);
  }
  await answerAtTower(page, '夺回帐钉');
  await sheetOf(page).waitFor();
  expect(await answerAll(page)).toContain('战斗节点完成');
});
