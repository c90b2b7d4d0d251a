// The forum and the story plaza in the real page, on a phone: one player with a card, and a guest.
import { enterWithNewCard } from './card-player.ts';
import { expectHarmless, fillTopic, generateStory, openTab, press, writePost } from './community-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import { expectSoundScreen } from './screen-check.ts';
import { openWheel } from './wheel-player.ts';

const MARKUP = '<img src=x onerror=alert(1)>';
const HOSTILE = `</textarea>${MARKUP}${'W'.repeat(400)}`;
const UNREACHABLE = '无法连接服务器，请稍候重试。';

/** Runs in the page. */
const isUncovered = (field: Element): boolean => {
  const { x, y, width, height } = field.getBoundingClientRect();
  return document.elementFromPoint(x + width / 2, y + height / 2) === field;
};

test.skip(({ isMobile }) => !isMobile, 'The narrow page is the harder one.');

test('a card proposes, votes and argues; a guest reads and is told why he cannot write', async ({
  page,
  context,
  watch,
}) => {
  const asked: string[] = [];
  page.on(
    'request',
    (request) => /debate-forum|life-stories/.test(request.url()) && asked.push(request.url()),
  );
  page.on('dialog', (dialog) => dialog.accept('广告'));
  await enterWithNewCard(page, '<img src=x>');
  expect(asked).toEqual([]);
  const status = page.locator('#debateForumStatus');
  const stream = page.locator('#debateDiscussionStream');
  await openTab(page, 'debateForum');
  await fillTopic(page, MARKUP.padEnd(80, 'W'), 'W'.repeat(2000));
  await press(page, '提交审核');
  await expect(page.locator('#debateTopicComposer')).toBeHidden();
  await expect(page.locator('#debatePowerPro')).toHaveText('暂无票数');

  const guest = await context.newPage();
  await openWheel(guest);
  await openTab(guest, 'debateForum');
  await press(guest, '投给反方');
  await expect(guest.locator('#debateForumStatus')).toHaveText('请先使用服务器登录卡登录后再进行这项操作。');
  await expect(guest.locator('#debateForumStatus')).toBeInViewport();
  await guest.close();

  await press(page, '投给正方');
  await expect(page.locator('#debatePowerPro')).toHaveText('1 · 100%');
  const box = page.getByPlaceholder('以正方立场发表你的论证…');
  await box.fill(HOSTILE);
  await press(page, '发表立场评论');
  await expect(stream.locator('.written')).toHaveText(HOSTILE);
  await expect(box).toHaveValue('');
  await page.locator('#debateForum').evaluate((panel) => panel.scrollTo(0, panel.scrollHeight));
  await stream.getByRole('button', { name: '回复 0' }).dispatchEvent('click');
  const answer = page.getByPlaceholder('回复这条评论');
  await expect.poll(() => answer.evaluate(isUncovered), 'clear of the box for comments').toBe(true);
  for (const reply of ['先说的', HOSTILE]) {
    await answer.fill(reply);
    await answer.press('Enter');
    await expect(stream.locator('.forum-replies .written', { hasText: reply })).toBeInViewport();
    await expect(answer).toBeFocused(); // whoever goes on typing is not interrupted
  }
  await box.fill(HOSTILE);
  await stream.getByRole('button', { name: '赞 0', exact: true }).last().click();
  await expect(stream.getByRole('button', { name: '取消赞 1' })).toBeFocused();
  await press(page, '回复 2');
  await press(page, '回复 2');
  await expect(stream.locator('.forum-replies .written:visible')).toContainText(HOSTILE);
  await expect(box).toHaveValue(HOSTILE);
  await expectHarmless(page);
  await expectSoundScreen(page, 'forum');
  await stream.getByText('更多操作').first().click();
  await press(page, '举报');
  await expect(status).toHaveText('举报已提交，管理员将在监控器中处理。');

  watch.expected.push('ERR_FAILED');
  await page.route('**/api/debate-forum/**', (route) => route.abort());
  await press(page, '发表立场评论');
  await expect(status).toHaveText(UNREACHABLE);
  await openTab(page, 'debateForum');
  await expect(page.locator('#debateTopicList')).toHaveText(UNREACHABLE);
  await expect(box).toHaveValue(HOSTILE);
  await page.unrouteAll();
  await press(page, '删除评论');
  await expect(stream).toContainText('公开讨论 · 0');

  await page.getByRole('tab', { name: '自由讨论' }).click();
  await writePost(page, 'battle', MARKUP, HOSTILE);
  await press(page, '点赞 0');
  await expect(page.getByRole('button', { name: '取消赞 1' })).toBeFocused();
  await expect(status).toHaveText('帖子已发布。');
  await page.getByPlaceholder('写下你的回复…').fill(HOSTILE);
  await press(page, '发表回复');
  await expect(page.locator('#debatePostReader')).toContainText('全部回复 · 1');
  await expectHarmless(page);
  await writePost(page, 'chat', '末班车几点', '问一下。');
  const titles = page.locator('#debatePostList b');
  await page.getByLabel('帖子排序').selectOption('hot');
  await expect(titles).toHaveText([MARKUP, '末班车几点']);
  await page.getByLabel('按标签筛选').selectOption('chat');
  await expect(titles).toHaveText(['末班车几点']);
  await expect(status).toHaveText('帖子已发布。');
  await page.locator('#debatePostReader').getByText('更多操作').first().click();
  await press(page, '删除帖子');
  await expect(titles).toHaveCount(0);
  await expect(status).toHaveText('');
});

test('the forum stays where its reader is, on a phone and on a low laptop', async ({ page }) => {
  const signed = { authorNickname: '乘客', authorPublicId: '#1' };
  const statements = {
    title: '让座',
    background: '末班车',
    proStatement: '该让。',
    conStatement: '不该让。',
  };
  const topics = [{ ...signed, ...statements, topicId: 'seat', status: 'active', viewerVote: 'pro' }];
  const written = (idName: string, count: number) =>
    Array.from({ length: count }, (_, index) => ({
      ...signed,
      [idName]: `${idName}${index}`,
      body: '它没有买票。'.repeat(index > 0 ? 3 : 80),
    }));
  const answer = { topics, comments: written('commentId', 12), replies: written('replyId', 35) };
  let replies = Promise.resolve();
  await page.route('**/api/debate-forum/**', async (route) => {
    if (route.request().url().endsWith('replies')) await replies;
    await route.fulfill({ json: answer });
  });
  await enterWithNewCard(page);
  const comments = page.locator('#debateDiscussionStream .forum-voice');
  const box = page.getByPlaceholder('以正方立场发表你的论证…');
  const field = page.getByPlaceholder('回复这条评论');
  const bringUp = (index: number) =>
    comments.nth(index).evaluate((comment) => comment.scrollIntoView({ block: 'center' }));
  const placeOf = (index: number) =>
    comments.nth(index).evaluate((comment) => comment.getBoundingClientRect().y);
  const pressIn = (index: number, name: RegExp) =>
    comments.nth(index).getByRole('button', { name }).first().dispatchEvent('click');
  const openReplies = async (index: number, readMeanwhile: number): Promise<void> => {
    let letThrough = (): void => {};
    replies = new Promise((resolve) => {
      letThrough = resolve;
    });
    await pressIn(index, /^回复/);
    await bringUp(readMeanwhile);
    const place = await placeOf(readMeanwhile);
    letThrough();
    await expect(field).toBeAttached();
    await expect.poll(() => placeOf(readMeanwhile), 'when replies come late').toBeCloseTo(place, -1);
  };

  for (const [width, height] of [
    [360, 640],
    [1366, 640],
  ] as const) {
    await page.setViewportSize({ width, height });
    await openTab(page, 'debateForum');
    await expect(field).toHaveCount(0); // the comments are drawn anew
    await box.fill('它站了十一站。\n'.repeat(9));
    await bringUp(5);
    const place = await placeOf(5);
    await page.keyboard.type('它没有扶手。');
    expect(await placeOf(5), 'while he writes a comment').toBeCloseTo(place, -1);

    await openReplies(11, 11);
    const [reply, comment] = await Promise.all([field.boundingBox(), box.boundingBox()]);
    expect(comment?.y, 'behind the replies to the last comment').toBeGreaterThan(reply?.y ?? 0);
    await pressIn(11, /^回复/);

    await openReplies(5, 9);
    await field.focus();
    await page.setViewportSize({ width, height: height - 300 }); // as a touch keyboard does
    await page.keyboard.type('坐吧');
    await expect.poll(() => field.evaluate(isUncovered), 'what he types, beside a long draft').toBe(true);
    await page.setViewportSize({ width, height });

    await pressIn(5, /^展开全部/);
    await field.scrollIntoViewIfNeeded();
    await pressIn(5, /^收起回复/);
    await expect(comments.nth(5).locator('.written').first()).toBeInViewport({ ratio: 1 });
  }
});

test('a generated story is published, commented and edited, and a guest reads it', async ({
  page,
  context,
  watch,
}) => {
  await enterWithNewCard(page);
  await openTab(page, 'aiNarrative');
  await generateStory(page, MARKUP, '夜'.repeat(799));
  await expect(page.locator('#lifeStoryPublishBtn')).toBeHidden();
  await generateStory(page, MARKUP, '夜'.repeat(12_001));
  await press(page, '编辑发布草稿');
  await press(page, '确认发布');
  await expect(page.locator('#lifeStoryPublishStatus')).toContainText('最多 12000 个字符');
  await page.keyboard.press('Escape');
  await generateStory(page, MARKUP, `一\n二\n\n${HOSTILE}`.padEnd(800, 'W'));
  await press(page, '发布到故事广场');
  await press(page, '确认发布');
  await expect(page.locator('#lifeStoryStatus')).toHaveText(`《${MARKUP}的人生故事》已发布。`);
  await expect(page.locator('.life-story .written')).toHaveCount(2);

  const box = page.locator('#lifeStoryCommentInput');
  await box.fill(HOSTILE);
  watch.expected.push('ERR_FAILED');
  await page.route('**/api/life-stories/**', (route) => route.abort());
  await press(page, '发布评论');
  await expect(page.locator('#lifeStoryCommentStatus')).toHaveText(`评论发布失败：${UNREACHABLE}`);
  await page.unrouteAll();
  await press(page, '发布评论');
  await expect(page.locator('#lifeStoryComments .written')).toHaveText(HOSTILE);
  await expect(page.locator('#lifeStoryFeed')).toContainText('1 条评论');
  await expectHarmless(page);
  await expectSoundScreen(page, 'plaza');
  await press(page, '编辑故事');
  await page.locator('#lifeStoryPublishTitleInput').fill('加班之后');
  await press(page, '保存修改');
  await expect(page.locator('#lifeStoryStatus')).toHaveText('《加班之后》已更新。');

  const guest = await context.newPage();
  await openWheel(guest);
  await openTab(guest, 'storyPlaza');
  await expect(guest.locator('#lifeStoryStatus')).toHaveText('正在阅读《加班之后》。');
  await expect(guest.getByText('编辑故事')).toHaveCount(0);
  await guest.locator('#lifeStoryCommentInput').fill('好看');
  await press(guest, '发布评论');
  await expect(guest.locator('#lifeStoryCommentStatus')).toHaveText('评论发布失败：请先使用登录卡登录。');
});

test('the feed grows by pages, and a story that comes late does not replace the open one', async ({
  page,
}) => {
  let letThrough = (): void => {};
  const late = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  await page.route('**/api/life-stories**', async (route) => {
    const { pathname, searchParams } = new URL(route.request().url());
    const storyId = pathname.split('/')[3];
    if (storyId === 'slow') await late;
    const feed =
      searchParams.get('cursor') === 'a&b'
        ? { stories: [{ storyId: 'quick', title: 'quick' }] }
        : { stories: ['first', 'slow'].map((title) => ({ storyId: title, title })), nextCursor: 'a&b' };
    await route.fulfill({ json: storyId ? { story: { storyId, title: storyId, body: '夜' } } : feed });
  });
  await openWheel(page);
  await openTab(page, 'storyPlaza');
  await expect(page.locator('#lifeStoryStatus')).toHaveText('正在阅读《first》。');
  await press(page, '加载更多');
  await expect(page.locator('#lifeStoryLoadMoreBtn')).toBeHidden();
  await page.locator('[data-story-id="slow"]').click();
  await expect(page.locator('#lifeStoryCommentForm')).toHaveCount(0);
  await page.locator('[data-story-id="quick"]').click();
  await expect(page.locator('#lifeStoryStatus')).toHaveText('正在阅读《quick》。');
  const arrival = page.waitForEvent('requestfinished');
  letThrough();
  await arrival;
  await press(page, '刷新故事');
  await expect(page.locator('#lifeStoryStatus')).toHaveText('已加载 2 篇人生故事。');
  await expect(page.locator('#lifeStoryReader h2')).toHaveText('quick');
});
