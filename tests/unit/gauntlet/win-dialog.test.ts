// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { recordsOf } from '../../../game/base/json.ts';
import { AWAY, connectPage, line, load, page, server } from '../login-card/server/connected-page.ts';

connectPage();

/** An old card, read while the accounts are away. */
async function readCard(ownerId: string, nickname: string): Promise<void> {
  load({ ownerId, nickname });
  await page.persistCurrentLoginCard({ syncServer: false });
}

const findButton = (answer: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === answer);

/** 甲 sends his win, which fails while 乙's card is read. */
async function loseWin(battleId: string) {
  // Imported here and not at the top, because static imports would be evaluated before
  // connectPage() has run.
  const { keepWin, forgetWin } = await import('../../../client/gauntlet/leaderboard/unsent-wins.ts');
  const { resumeUnsentWin } = await import('../../../client/gauntlet/leaderboard/win-dialog.ts');
  // Replacing the whole body also drops any button an earlier test left behind, which findButton
  // would otherwise pick up.
  document.body.innerHTML =
    '<input id="karveltLeaderboardMessageInput"><p id="karveltLeaderboardStatus"></p>';
  await readCard('own', '甲');
  const figures = { totalCombatPower: 1, totalDamageTaken: 2, totalRounds: 3, deaths: 0, damageShares: [] };
  const run = { battleId, nickname: '甲', ownerId: 'own', message: '赢了', ...figures };
  keepWin(run);
  resumeUnsentWin();
  // The card changes to 乙 while the request is still under way, and then the request fails, so the
  // failure arrives in a session that does not own the win.
  line.disturb('karvelt', async (...request) => {
    await readCard('other', '乙');
    return AWAY(...request);
  });
  findButton('提交成绩')?.click();
  const status = document.querySelector('#karveltLeaderboardStatus');
  await vi.waitFor(() => expect(status?.textContent).toContain('成绩提交失败'));
  // Hands out forgetWin bound to this same run, so a test can drop the win without going through
  // the dialog.
  return { status, forget: () => forgetWin(run) };
}

test('a win that has not arrived waits for its own card, and that gets its account first', async () => {
  const { status } = await loseWin('b1');
  // 乙's card is open at this point, so the question must not appear yet.
  expect(findButton('再提交一次')).toBeUndefined();

  await readCard('own', '甲');
  await vi.waitFor(() => expect(findButton('再提交一次')).toBeDefined());
  findButton('再提交一次')?.click();
  await vi.waitFor(() => expect(status?.textContent).toContain('成绩已提交'));
  const { body } = await server.ask('/api/karvelt-leaderboard?category=score_custom');
  expect(recordsOf(body.entries)).toMatchObject([{ nickname: '甲', message: '赢了' }]);
});

test('a win that another tab has sent meanwhile is not asked about again', async () => {
  const { forget } = await loseWin('b2');
  forget();
  await readCard('own', '甲');
  // Lets pending promises and one timer round pass first. Checked at once, the button could be
  // missing merely because the dialog had no time to open.
  await new Promise((resolve) => setTimeout(resolve));
  expect(findButton('再提交一次')).toBeUndefined();
});
