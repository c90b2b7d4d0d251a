/*
 * Plays through the AI functions in a real page, while a scripted endpoint plays the model and
 * records each request it gets. A test first scripts the endpoint's answer, then presses the
 * page's buttons, and at last compares what the page shows with what the endpoint received. In
 * default mode the requests pass through the game's server and carry its key; after
 * `useOwnEndpoint` they carry the player's own. Console errors that a test provokes on purpose
 * must be pushed to `watch.expected` before the step that causes them.
 */
import { refuses, SERVER_KEY, says } from '../scripted-endpoint.ts';
import { askForStory, enterMidLife } from './ai-feature-player.ts';
import { closeAiSettings, expect, OWN_KEY, openAiSettings, test, useOwnEndpoint } from './ai-player.ts';
import { playToTheEnd, prepareBattle } from './battle-player.ts';
import { enterWithNewCard } from './card-player.ts';
import { openBattlePage } from './duel-player.ts';
import { receive } from './received-file.ts';
import { goToWorkbench, openWorkbench } from './workbench-player.ts';

test('a player tests both lines, and looks after his credits', async ({ page, ai, watch }) => {
  await enterWithNewCard(page);
  const answer = page.locator('#aiSettingsAnswer');
  const testLine = () => page.getByRole('button', { name: '测试连接设置' }).click();

  await openAiSettings(page);
  await expect(page.locator('#aiProviderMode')).toBeFocused();
  await expect(page.locator('#aiBaseUrlInput')).toBeHidden();
  // The wait is set up before the click, otherwise a quick request could be gone before anyone
  // listens.
  const proxied = page.waitForRequest('**/api/ai-provider/chat/completions');
  await testLine();
  await expect(answer).toContainText('连接测试通过：ark_ai / deepseek-v4-flash。');
  // Takes the card's token out of the proxied headers and keeps it. Further down it must be found
  // neither in what the endpoint received nor in the diagnostic report.
  const { 'x-vesk-login-card-token': token = '', ...headers } = (await proxied).headers();
  expect(headers).toHaveProperty('x-vesk-device-assertion');
  await closeAiSettings(page);

  await useOwnEndpoint(page, ai);
  await openAiSettings(page);
  watch.expected.push('401');
  // The refusal carries markup and the player's key. The page must show the markup as plain text
  // and put a placeholder where the key stood.
  ai.answerPings(refuses(401, `<img src=x> ${OWN_KEY}`));
  await testLine();
  await expect(answer).toContainText('权限。 原始信息：<img src=x> [redacted-key]');
  // Exactly two requests in this order: the default line with the server's key, then the own line
  // with the player's. An extra or repeated request would fail the comparison too.
  expect(ai.received.map(({ headers }) => headers.authorization)).toEqual([
    `Bearer ${SERVER_KEY}`,
    `Bearer ${OWN_KEY}`,
  ]);
  expect(JSON.stringify(ai.received)).not.toContain(token);
  await closeAiSettings(page);

  if (!(await page.locator('#diagnosticReportBtn').isVisible())) await page.locator('#moreBtn').click();
  // `receive` is handed the click as a function, so that it can be listening for the file before
  // the button is pressed.
  const report = String((await receive(page, () => page.locator('#diagnosticReportBtn').click())).buffer);
  for (const secret of [OWN_KEY, token]) expect(report).not.toContain(secret);
  await page.keyboard.press('Escape');

  await goToWorkbench(page);
  await page.locator('#duelAiDesignerOpenBtn').click();
  const designer = page.locator('#duelAiDesignerDialog');
  await expect(designer.getByRole('complementary')).toContainText('AI 积分 9');
  await designer.getByRole('button', { name: '获取方式' }).click();
  await page.getByRole('button', { name: '知道了' }).click();
  await designer.getByRole('button', { name: '购买积分' }).click();
  const store = page.getByRole('dialog', { name: '个人收款码购买积分' });
  await expect(store).toContainText('积分档位暂未配置');
  // After three Tabs the focus must be on a button inside the store dialog, so it has not slipped
  // to the page behind. Escape then has to give it back to the button that opened the store.
  for (let stop = 0; stop < 3; stop++) await page.keyboard.press('Tab');
  await expect(store.getByRole('button', { name: '关闭' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(designer.getByRole('button', { name: '购买积分' })).toBeFocused();
});

test('an own endpoint that takes only the usual headers is tested, and then asked at once', async ({
  page,
  ai,
  watch,
  isMobile,
}) => {
  test.skip(isMobile, 'the size is beside the point');
  ai.allowUsualHeadersOnly();
  ai.always(() => says('雨夜'));
  await enterMidLife(page);
  await useOwnEndpoint(page, ai);
  await openAiSettings(page);
  const answer = page.locator('#aiSettingsAnswer');
  // An address without a scheme is answered with a message about the form it needs. The endpoint's
  // list at the end holds no trace of this press.
  await page.locator('#aiBaseUrlInput').fill('api.example.com/v1');
  await page.getByRole('button', { name: '测试连接设置' }).click();
  await expect(answer).toContainText('Base URL 要以 https:// 开头');
  await page.locator('#aiBaseUrlInput').fill(ai.baseUrl);
  // The browser itself reports a request that the endpoint's header rule blocks, so both messages
  // are expected although the test of the connection passes in the end.
  watch.expected.push('blocked by CORS policy', 'net::ERR_FAILED');
  await page.getByRole('button', { name: '测试连接设置' }).click();
  await expect(answer).toContainText('连接测试通过');
  await closeAiSettings(page);
  await askForStory(page);
  await expect(page.locator('#aiNarrativeOutput')).toHaveText('雨夜');
  // Two pings and one story, none with the `x-vesk-ai-kind` header. The story adds a single entry:
  // once the connection test has passed, the page asks in the form that the endpoint takes.
  expect(ai.received.map(({ isPing, headers }) => [isPing, headers['x-vesk-ai-kind']])).toEqual([
    [true, undefined],
    [true, undefined],
    [false, undefined],
  ]);
});

test("a guest is told on the AI's buttons why they are closed, and on no other", async ({
  page,
  isMobile,
}) => {
  test.skip(isMobile, 'the size is beside the point');
  await openWorkbench(page);
  await page.locator('#duelAiDesignerOpenBtn').click();
  // `:disabled` is part of the selector, so a button that is enabled matches nothing and fails,
  // whatever its text.
  for (const id of ['#duelAiAnalyzeBtn', '#testAiProviderBtn', '#generateAiNarrativeBtn'])
    await expect(page.locator(`${id}:disabled`)).toHaveText('登陆后才能使用AI功能哦');
  // This button is disabled as well but keeps its own label, because the hint about logging in
  // belongs only to the three above.
  await expect(page.locator('#duelAiCandidateApplyBtn:disabled')).toHaveText('应用候选到工作台');
  await expect(page.getByLabel('AI 生成积分').filter({ visible: true })).toHaveCount(0);
});

test('a victory earns credits; a failed request costs none and can be handed on', async ({
  page,
  ai,
  watch,
  isMobile,
}) => {
  test.skip(isMobile, 'the size is beside the point');
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await enterMidLife(page);
  await openBattlePage(page, '单人对战');
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await page.locator('#duelBattle .duel-battle-stage').waitFor();
  // With the opponent at 0 HP before the first round, `playToTheEnd` reaches a victory without
  // depending on the cards drawn.
  await prepareBattle(page, ({ resourceState }) => {
    resourceState.p2.hp = 0;
  });
  await playToTheEnd(page);
  await page.getByRole('button', { name: '返回完整界面' }).last().click();
  const balance = page.locator('[data-ai-credits-mount="narrative"] [data-ai-credits-figure]');
  // This balance is the measure for the end of the test: after the failed request the refreshed
  // status must still say 15.
  await expect(balance).toHaveText('15');

  watch.expected.push('chat/completions');
  ai.answer(refuses(500));
  await askForStory(page);
  await expect(page.locator('#aiNarrativeStatus')).toContainText('AI人生总结失败');
  await page.getByText('本机 AI 诊断').click();
  await page.getByRole('button', { name: '复制诊断' }).click();
  await expect(page.locator('#aiDiagnosticsStatus')).toContainText('已复制');
  // The endpoint refused with 500, yet the page notes 502, the status it got from the game's
  // server in between. The dot matches no line break, so failure, status and request ID must stand
  // on one line.
  expect(await page.evaluate('navigator.clipboard.readText()')).toMatch(/失败｜HTTP 502｜.*请求 ID ai-/);
  expect(await page.evaluate('VeskAiCredits.refresh()')).toEqual({ credits: 15 });
});
