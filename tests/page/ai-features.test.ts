// Everything that the AI does for a player, through the game server, through the player's own endpoint, with the AI
// off, and for a guest. The model is a script.

import { refuses, says } from '../scripted-endpoint.ts';
import { soundDraft } from '../unit/authoring/drafts/sound-draft.ts';
import {
  askForStory,
  DESCRIPTION,
  designCharacter,
  drawForStrategy,
  enterMidLife,
  fightOwnCharacter,
  LONG_TEXT,
  playModel,
  readEffectText,
  STORY,
  UNCLEAR_TEXT,
} from './ai-feature-player.ts';
import { chooseAiMode, expect, test, useOwnEndpoint } from './ai-player.ts';
import { playToTheEnd, readBattle } from './battle-player.ts';
import { goToWorkbench, openWorkbench } from './workbench-player.ts';

test.skip(({ isMobile }) => isMobile, 'The screen is beside the point.');

// Both ways to a model must end alike, so the same steps and the same script run for each. Only
// `useOwnEndpoint` differs.
for (const mode of ['default', 'custom'] as const) {
  test(`${mode} mode: a free action shifts the odds, and the life is told`, async ({ page, ai, watch }) => {
    // The standing answer. What `ai.answer` lines up later is used first, one for each request,
    // and then `playModel` speaks again.
    ai.always(playModel);
    await enterMidLife(page);
    if (mode === 'custom') await useOwnEndpoint(page, ai);

    await drawForStrategy(page, '每天加练，不惹事');
    // Amount and reason both come from `systemUnderstanding` in the scripted answer.
    await expect(page.locator('#aiFreeAnalysisPanel')).toContainText('+3：每天加练');
    await page.locator('#aiFreeApplyBtn').click();
    await expect(page.locator('#stateList')).toContainText('1 次；');
    const readBias = () =>
      page.evaluate(
        () => JSON.parse(localStorage['vesk-life-wheel-run-draft-v1']).run.flags.aiFreeWeightBias,
      );
    // Polled, since the draft may be saved a moment after the page shows the action. The model
    // named no aggression, which therefore stays at 0.
    await expect.poll(readBias).toMatchObject({ training: 3, survival: 1, aggression: 0 });

    // Not awaited here: the promise settles only with the event, so waiting now would block the
    // test. The listener has to be there before the story is asked for, or the event could pass
    // unheard.
    const draft = page.evaluate(
      `new Promise((heard) => document.addEventListener('vesk-life-story-generated', ({ detail }) => heard(detail)))`,
    );
    const [output, status] = [page.locator('#aiNarrativeOutput'), page.locator('#aiNarrativeStatus')];
    await askForStory(page);
    await expect(status).toHaveText('人生经历记录已生成。类型：完整人生经历；已调用玩家配置的 AI Provider。');
    // One for each ## line in STORY.
    await expect(output.locator('h2')).toHaveCount(2);
    expect(await draft).toMatchObject({ body: STORY });
    // 闭门加练 is the summary that the model gave to the free action, so the action has become part of
    // the life that is told.
    expect(ai.received.at(-1)?.body.messages.at(-1)?.content).toContain('闭门加练');

    // For the next three requests, in this order: a text cut off by its length, a blank one, and a
    // refusal.
    ai.answer(
      says('<img src=x onerror=alert(1)>写到一半', { finishReason: 'length' }),
      says(' '),
      refuses(500),
    );
    // The browser reports the refused request by its address, so that is announced beforehand.
    watch.expected.push('chat/completions');
    await askForStory(page);
    await expect(status).toContainText('内容可能没有完整生成');
    // The tag has to appear as letters. Had it been taken for markup, the text would hold only
    // 写到一半.
    await expect(output).toHaveText('<img src=x onerror=alert(1)>写到一半');
    for (const _ of ['empty', 'refused']) {
      await askForStory(page);
      await expect(status).toContainText('AI人生总结失败');
      // A failed attempt must give the button back, or there could be no next one.
      await expect(page.locator('#generateAiNarrativeBtn')).toBeEnabled();
    }
    // Neither failure has wiped out the unfinished text from before.
    await expect(output).toHaveText('<img src=x onerror=alert(1)>写到一半');
  });

  test(`${mode} mode: words become effects and a fighter, whose duel is retold`, async ({ page, ai }) => {
    ai.always(playModel);
    await enterMidLife(page);
    if (mode === 'custom') await useOwnEndpoint(page, ai);
    await goToWorkbench(page);

    const said = page.locator('#duelCustomEffectNormalizeStatus');
    await readEffectText(page, UNCLEAR_TEXT);
    // One effect from the local rules and one, REGAIN, from the model: together 2.
    await expect(said).toHaveText('识别完成：本地规则与 AI 受限补丁共生成 2 个预设效果。');
    // The model also invents a number for the rust, and that line is not applied.
    await readEffectText(page, LONG_TEXT);
    // All hundred sentences are accounted for: 1 applied, 98 that only describe, and 1 to be
    // confirmed, the rust without a number.
    await expect(said).toContainText(
      '整理完成（3 批）：应用 1 个安全效果；可组合 0 条，仅说明 98 条，待确认 1 条。',
    );

    // Prose where a JSON draft is due. The analysis fails, and the player's description must
    // survive it.
    ai.answer(says('抱歉，我写不出来。'));
    await designCharacter(page, DESCRIPTION);
    await expect(page.locator('#duelAiStatus')).toContainText('AI自定义角色解析失败');
    await expect(page.locator('#duelAiDescription')).toHaveValue(DESCRIPTION);
    expect(ai.received.at(-1)?.body.max_tokens).toBe(8000);
    // The bad answer is used up, so the same description now reaches `playModel`.
    await page.locator('#duelAiAnalyzeBtn').click();
    // s002 is the second sentence, which the model tied to the card `puff`.
    await expect(page.locator('#duelAiCandidatePreview')).toContainText('原文：s002「他把烟吐在对手脸上。」');
    // A preview changes nothing in the form. Only the apply button below fills it.
    await expect(page.locator('#duelCustomName')).toHaveValue('');
    await page.locator('#duelAiCandidateApplyBtn').click();
    await expect(page.locator('#duelCustomTechniquePower')).toHaveValue('A');

    await fightOwnCharacter(page);
    // The card has come all the way from the draft through the form into the duel.
    expect(await readBattle(page, ({ left }) => JSON.stringify(left))).toContain('迎面一口');
    await playToTheEnd(page);
    const retelling = page.locator('.duel-ai-battle');
    // Stopped by a filter, the text is shown as far as it goes, with an alert. The next click asks
    // again, and the full text takes the alert away.
    ai.answer(says('灰羽点了一支', { finishReason: 'content_filter' }));
    await page.locator('#duelAiBattleTextBtn').click();
    await expect(retelling.getByRole('alert')).toContainText('短文没有完整生成');
    await expect(retelling).toContainText('灰羽点了一支');
    await page.locator('#duelAiBattleTextBtn').click();
    await expect(retelling).toContainText('烟散的时候');
    await expect(retelling.getByRole('alert')).toHaveCount(0);
    expect(ai.received.at(-1)?.body.messages.at(-1)?.content).toContain('灰羽');
    // One request for the unclear text, three for the batches of the long one, two for the
    // character and two for the retelling: 1 + 3 + 2 + 2 = 8. Pings are left out of the count.
    expect(ai.received.filter(({ isPing }) => !isPing)).toHaveLength(8);
  });
}

test('a free action that no model reads says why, and the life goes on', async ({ page, ai, watch }) => {
  // The first request gets prose that cannot be read as an analysis, and all later ones a 429.
  ai.answer(says('好的，我会每天加练。'));
  ai.always(() => refuses(429));
  watch.expected.push('chat/completions');
  await enterMidLife(page);
  await drawForStrategy(page, '早睡早起');
  await expect(page.locator('#aiFreeAnalysisPanel')).toContainText('原始片段：好的，我会每天加练。');
  // New words are sent off without a click, and this time the endpoint refuses them.
  await page.locator('#aiFreeText').fill('每天加练');
  await expect(page.locator('#aiFreeAnalysisPanel')).toContainText(/远端解析不可用.*AI自由解析失败/);
  const asked = ai.received.length;
  await page.locator('#aiFreeApplyBtn').click();
  await expect(page.locator('#aiFreeStatus')).toContainText('不是登录卡黑名单');
  // Applying asks once more, and only once. The refusal does not hold the action back.
  expect(ai.received).toHaveLength(asked + 1);

  // No dialog comes between the hand and what it writes.
  await page.route('**/api/ai-provider/chat/completions', (route) =>
    route.fulfill({ status: 402, json: { reasonCode: 'insufficient-credits', error: 'AI 积分不足' } }),
  );
  // Typed key by key, so that a dialog that took the focus would show up in the check below.
  await page.locator('#aiFreeText').pressSequentially('，不吃晚饭');
  await expect(page.locator('#aiFreeAnalysisPanel')).toContainText('AI 积分不足');
  await expect(page.locator('#aiFreeText')).toBeFocused();
  // The way on for a player who has no credits left: the action counts as made, though no model
  // has read it.
  await page.getByRole('button', { name: '不等 AI 解析，直接继续' }).click();
  await expect(page.locator('#stateList')).toContainText('1 次；');
});

test('with the AI off nothing is sent, and the device tells what it can', async ({ page, ai }) => {
  await enterMidLife(page);
  await chooseAiMode(page, 'off');
  await drawForStrategy(page, '每天加练');
  await expect(page.locator('#aiFreeAnalysisPanel')).toContainText('AI 未调用：已保留玩家行动文字');
  await expect(page.locator('#aiFreeStatus')).toContainText('AI 已关闭');
  await askForStory(page);
  // The story is put together on the device, and its first words say so.
  await expect(page.locator('#aiNarrativeOutput')).toHaveText(/^AI 未调用，以下为本地故事整理。/);
  // This kind has no local replacement, so the page must say that nothing was checked instead of
  // showing a result.
  await page.locator('#aiNarrativeKind').selectOption('logicAudit');
  await askForStory(page);
  await expect(page.locator('#aiNarrativeOutput')).toHaveText(
    /^流程合理性检查要由 AI 来做，这一次没有检查。/,
  );

  await goToWorkbench(page);
  for (const text of [UNCLEAR_TEXT, LONG_TEXT]) {
    await readEffectText(page, text);
    await expect(page.locator('#duelCustomEffectNormalizeStatus')).toContainText('已保留');
    // Text that could not be sent stays in its field, to be tried again later.
    await expect(page.locator('#duelCustomEffectNaturalText')).toHaveValue(text);
  }
  await designCharacter(page, DESCRIPTION);
  // A description needs a model, so this fails. The form can still be filled by hand, and a name
  // is enough to fight.
  await expect(page.locator('#duelAiStatus')).toContainText('AI自定义角色解析失败');
  await page.locator('#duelAiDesignerCloseBtn').click();
  await page.locator('#duelCustomName').fill('手写');
  await fightOwnCharacter(page);
  await playToTheEnd(page);
  await page.locator('#duelAiBattleTextBtn').click();
  // Told from the duel's own stage records, under the name typed above.
  await expect(page.locator('.duel-ai-battle')).toContainText(/手写.*的交战按当前阶段记录结算/);
  // Unfiltered, unlike the count above: with the AI off not even a ping may go out.
  expect(ai.received).toEqual([]);
});

test('a guest is asked to log in, but may paste a draft', async ({ page, ai }) => {
  const LOG_IN = '登陆后才能使用AI功能哦';
  // Straight to the workbench, without `enterWithNewCard`, so that there is no login card.
  await openWorkbench(page);
  await expect(page.locator('#aiFreeToggle')).toBeDisabled();
  await expect(page.locator('#generateAiNarrativeBtn')).toHaveText(LOG_IN);
  for (const text of [UNCLEAR_TEXT, LONG_TEXT]) {
    await readEffectText(page, text);
    // Short and long texts are both turned away with the same sentence.
    await expect(page.locator('#duelCustomEffectNormalizeStatus')).toContainText(LOG_IN);
  }
  await page.locator('#duelAiDesignerOpenBtn').click();
  await expect(page.locator('#duelAiAnalyzeBtn')).toBeDisabled();
  await page.getByText('日志与调试').click();
  // In a fenced block, the form in which `playModel` answers too. From here the draft takes the
  // same way through preview and apply button as one from the model.
  await page.locator('#duelManualDataInput').fill(`\`\`\`json\n${JSON.stringify(soundDraft())}\n\`\`\``);
  await page.locator('#duelManualDataApplyBtn').click();
  await page.locator('#duelAiCandidateApplyBtn').click();
  await expect(page.locator('#duelCustomName')).toHaveValue('灰羽');
  await fightOwnCharacter(page);
  await playToTheEnd(page);
  await page.locator('#duelAiBattleTextBtn').click();
  await expect(page.locator('.duel-ai-battle [role="alert"]')).toHaveText(LOG_IN);
  // Playing and asking for the retelling have sent nothing either.
  expect(ai.received).toEqual([]);
});
