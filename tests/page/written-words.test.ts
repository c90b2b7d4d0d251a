// An hour of four people who write long texts in forum, plaza and lobby, and are interrupted at each of them.
import type { Locator, Page } from '@playwright/test';
import { type CardFile, enter, enterWithNewCard, openGate, showCard, storeCharacter } from './card-player.ts';
import { fillTopic, generateStory, openTab, press } from './community-player.ts';
import { detailOf, goToLobby, lookAt, pressInDetail } from './lobby-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';

/**
 * `hasTouch` is what lets tapBeside work: Playwright refuses `page.touchscreen` in a context
 * without touch.
 */
const PHONE = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true };

/** As long as its writer's patience. */
const long = (words: string, length: number): string =>
  words.repeat(Math.ceil(length / words.length)).slice(0, length);

/** A phone that has killed the page during a call, and reads it again. */
async function comeBack(page: Page): Promise<void> {
  // The reload throws away everything the page held in memory, so words that are there afterwards
  // must have been kept somewhere that outlives the page.
  await page.reload();
  // The load event can come before the site's own scripts are ready, and steps taken then would
  // meet a half-started page. The optional chaining keeps the poll from throwing while the login
  // card object does not exist yet.
  await page.waitForFunction('globalThis.VeskLoginCard?.isRuntimeReady() && globalThis.VeskSite');
}

/**
 * Changes the login card on a page that is already in use. The nickname in the welcome title is
 * awaited before entering, so that the caller goes on with the new card and not with the one
 * before it.
 */
async function readCard(page: Page, file: CardFile, nickname: string): Promise<void> {
  await page.locator('#loginCardReturnBtn').click();
  await showCard(page, file);
  await expect(page.locator('#loginCardWelcomeTitle')).toContainText(nickname);
  await enter(page);
}

/**
 * The point lies 5 pixels from the top left corner of the viewport, outside the open detail; the
 * guard's step expects such a tap to close it.
 */
const tapBeside = (page: Page): Promise<void> => page.touchscreen.tap(5, 5);

/**
 * A locator is looked up anew at each use, so it can be asked for again after a reload.
 */
const storyField = (page: Page): Locator => page.locator('#ocPublishStoryInput');

// The steps build on one another and share one server, so their order matters: the guard comments
// on the character that the keeper published, and the last step counts the debate comments of an
// earlier one. Most checks for kept words are soft, so a lost draft is recorded while the hour
// goes on; what later actions depend on is mostly checked with a plain `expect`, which stops the
// test.
test('whoever is interrupted finds his words, and in the end all see the same', async ({
  page: keeper,
  newcomer,
  watch,
}, info) => {
  // One project is enough, because the phones are made here from PHONE and not by the project's
  // settings.
  test.skip(info.project.name !== 'desktop');
  // Two of these are provoked further down: `route.abort()` without a reason fails as ERR_FAILED,
  // and `setOffline(true)` gives ERR_INTERNET_DISCONNECTED.
  watch.expected.push('ERR_INTERNET_DISCONNECTED', 'ERR_FAILED', '404');
  const [teller, passenger, guard, secondDevice] = await Promise.all([
    newcomer(),
    newcomer(PHONE),
    newcomer(PHONE),
    newcomer(),
  ]);
  // Without a listener Playwright dismisses dialogs, which answers a confirmation with no. With
  // one, the listener must settle each dialog itself, or the page stays blocked.
  for (const page of [keeper, teller, passenger, guard, secondDevice])
    page.on('dialog', (question) => question.accept());
  // The passenger's card is skipped because nobody else reads it. The keeper's goes to the second
  // device, which therefore gets no card of its own here; the teller's and the guard's are
  // exchanged on the teller's page later.
  const [card, tellersCard, , strangersCard] = await Promise.all([
    enterWithNewCard(keeper, '站长'),
    enterWithNewCard(teller, '说书人'),
    enterWithNewCard(passenger, '乘客'),
    enterWithNewCard(guard, '门卫'),
  ]);

  await test.step('a character is published, and published again, with its story', async () => {
    // The sentence has 17 characters, so `long` repeats it 265 times to 4505 and cuts the last 5
    // off.
    const story = long('末班车开走以后，他还在站台上点名。', 4500);
    await storeCharacter(keeper, { name: '夜班站长' });
    await storeCharacter(keeper, { name: '检票员' });
    await goToLobby(keeper);
    await keeper.getByLabel('本地角色').selectOption({ label: '夜班站长' });
    await keeper.getByLabel('迎战留言').fill('请出示车票。');
    await storyField(keeper).fill(story);
    // Nothing has been published yet, so the story can only return from a draft.
    await comeBack(keeper);
    await goToLobby(keeper);
    await keeper.getByLabel('本地角色').selectOption({ label: '夜班站长' });
    await expect.soft(storyField(keeper)).toHaveValue(story);
    await press(keeper, '发布当前角色');
    await expect(keeper.locator('#ocPublishStatus')).toContainText('revision 1');
    await comeBack(keeper);
    await goToLobby(keeper);
    await keeper.getByLabel('本地角色').selectOption({ label: '检票员' });
    // The second character never had a story. An empty field shows that the words belong to the
    // selected character and not to the form.
    await expect.soft(storyField(keeper)).toHaveValue('');
    await keeper.getByLabel('本地角色').selectOption({ label: '夜班站长' });
    await expect.soft(storyField(keeper)).toHaveValue(story);
    // The story is not typed again: this revision carries whatever the field has brought back.
    await press(keeper, '发布当前角色');
    await expect(keeper.locator('#ocPublishStatus')).toContainText('revision 2');
  });

  // Declared outside the step because the last step compares every reader's view with it.
  const lastStory = long('后来他改上白班，点名的习惯没有改。', 3000);
  await test.step('what another device has published since is not replaced by older words', async () => {
    await openGate(secondDevice);
    await showCard(secondDevice, card);
    await enter(secondDevice);
    await goToLobby(secondDevice);
    await lookAt(secondDevice, '夜班站长');
    await pressInDetail(secondDevice, '阅读故事');
    await pressInDetail(secondDevice, '编辑故事');
    await detailOf(secondDevice).getByLabel('角色故事').fill(lastStory);
    // Escape leaves the editor without saving, so the next opening must find the draft, not the
    // published story.
    await secondDevice.keyboard.press('Escape');
    await lookAt(secondDevice, '夜班站长');
    await pressInDetail(secondDevice, '阅读故事');
    await pressInDetail(secondDevice, '编辑故事');
    await expect.soft(detailOf(secondDevice).getByLabel('角色故事')).toHaveValue(lastStory);
    // The check above is soft and may have failed. Filling in the same words again lets the rest
    // of the step run from a known text; the later steps do this too.
    await detailOf(secondDevice).getByLabel('角色故事').fill(lastStory);
    await pressInDetail(secondDevice, '保存故事');
    await expect(secondDevice.locator('.oc-story')).toHaveText(lastStory);
    // The keeper's page was last seen with the old story in its field, and only the message is
    // changed here. Publishing must not carry that old story over the newer one.
    await keeper.getByLabel('迎战留言').fill('末班车已过。');
    await press(keeper, '发布当前角色');
    // Revisions 1 and 2 were the keeper's, 3 came from the story saved on the second device, and
    // this publication is 4.
    await expect(keeper.locator('#ocPublishStatus')).toContainText('revision 4');
    await expect.soft(storyField(keeper)).toHaveValue(lastStory);
  });

  // One round is 8 characters with its two line breaks. 2100 is 262 rounds and 4 characters, so
  // the text ends in a word and not in a break.
  const body = long('雨下了一夜。\n\n', 2100);
  await test.step('a life is told between two interruptions', async () => {
    await openTab(teller, 'aiNarrative');
    await generateStory(teller, '小票夹', long('夜', 900));
    await press(teller, '编辑发布草稿');
    await teller.locator('#lifeStoryPublishBodyInput').fill(body);
    await teller.keyboard.press('Escape');
    await press(teller, '编辑发布草稿');
    await expect.soft(teller.locator('#lifeStoryPublishBodyInput')).toHaveValue(body);
    await comeBack(teller);
    await openTab(teller, 'aiNarrative');
    const offer = teller.locator('#lifeStoryPublishBtn');
    await expect.soft(offer).toBeVisible({ timeout: 5000 });
    // `isHidden` answers at once without waiting, which is why the soft check before it allows
    // five seconds. If the generated story did not outlive the reload, a new one is made so that
    // publishing can still be tried.
    if (await offer.isHidden()) await generateStory(teller, '小票夹', long('夜', 900));
    await offer.click();
    await expect.soft(teller.locator('#lifeStoryPublishBodyInput')).toHaveValue(body);
    await teller.locator('#lifeStoryPublishBodyInput').fill(body);
    await press(teller, '确认发布');
    await expect(teller.locator('#lifeStoryStatus')).toContainText('已发布。');
    await press(teller, '编辑故事');
    await teller.locator('#lifeStoryPublishTitleInput').fill('雨夜的小票夹');
    // Cancelling counts as an interruption as well: the changed title must be there when the
    // editor is opened again.
    await press(teller, '取消');
    await press(teller, '编辑故事');
    await expect.soft(teller.locator('#lifeStoryPublishTitleInput')).toHaveValue('雨夜的小票夹');
    await teller.locator('#lifeStoryPublishTitleInput').fill('雨夜的小票夹');
    await press(teller, '保存修改');
    await expect(teller.locator('#lifeStoryStatus')).toContainText('已更新。');
  });

  await test.step('a tap beside the dialog takes no comment along', async () => {
    const comment = long('站长的名单里有我。', 900);
    await goToLobby(guard);
    await lookAt(guard, '夜班站长');
    await pressInDetail(guard, '阅读故事');
    await detailOf(guard).getByPlaceholder('写下评论').fill(comment);
    await tapBeside(guard);
    // A plain check, since the draft proves nothing unless the dialog really closed.
    await expect(detailOf(guard)).toBeHidden();
    await lookAt(guard, '夜班站长');
    await pressInDetail(guard, '阅读故事');
    await expect.soft(detailOf(guard).getByPlaceholder('写下评论')).toHaveValue(comment);
    await detailOf(guard).getByPlaceholder('写下评论').fill(comment);
    await pressInDetail(guard, '发表评论');
    await expect(guard.locator('[data-oc-comment]')).toContainText(comment);
    await pressInDetail(guard, '关闭');
  });

  const argument = long('该让，它也累了一天了。', 800);
  await test.step('an argument gets through a tunnel, and stands where its writer sees it', async () => {
    await openTab(keeper, 'debateForum');
    await fillTopic(keeper, '末班车上的座位，该不该让给诅咒？', long('这趟车每晚都有它。', 400));
    await press(keeper, '提交审核');
    await press(keeper, '投给反方');
    // A liked comment changes its button to 取消赞 with the new count, so in each round 赞同 0 fits
    // only the comment just written. All three end with one like, which the passenger relies on
    // below.
    for (const words of ['不该让。', '下一站就祓除。', '它没有买票。']) {
      await keeper.getByPlaceholder('以反方立场发表你的论证…').fill(words);
      await press(keeper, '发表立场评论');
      await press(keeper, '赞同 0');
    }
    await openTab(passenger, 'debateForum');
    await press(passenger, '投给正方');
    const box = passenger.getByPlaceholder('以正方立场发表你的论证…');
    const pasted = long('从头说起。', 4500);
    await box.click();
    // `insertText` puts the whole text into the focused field as a single input without key
    // presses, much like a paste; hence the click before it.
    await passenger.keyboard.insertText(pasted);
    await press(passenger, '发表立场评论');
    await expect.soft(box).toHaveValue(pasted); // too long to be sent, and nothing is cut off
    await box.fill(argument);
    // The server receives the comment while the page is told that the call failed. Sending it
    // again later must not make a second one: the last step still counts 4.
    await passenger.route('**/comments', async (route) => {
      await route.fetch();
      await route.abort(); // it has arrived, and nobody hears of it
    });
    await press(passenger, '发表立场评论');
    await expect(passenger.locator('#debateForumStatus')).toHaveText('无法连接服务器，请稍候重试。');
    // The route would otherwise swallow the answers to the later attempts too.
    await passenger.unrouteAll();
    await comeBack(passenger);
    await openTab(passenger, 'debateForum');
    await expect.soft(box).toHaveValue(argument);
    await box.fill(argument);
    // This time the request does not even reach the server, yet the page must show the same
    // message and keep the words.
    await passenger.context().setOffline(true);
    await press(passenger, '发表立场评论');
    await expect(passenger.locator('#debateForumStatus')).toHaveText('无法连接服务器，请稍候重试。');
    await passenger.context().setOffline(false);
    await press(passenger, '发表立场评论');
    // The emptied field is the sign that the comment was accepted, so the list is read only after
    // it.
    await expect(box).toHaveValue('');
    const first = passenger.locator('#debateDiscussionStream li').first();
    await expect.soft(first).toContainText(argument);
    await expect.soft(first).toBeInViewport();
    await expect.soft(passenger.locator('#debateForumStatus')).toHaveText('');
    const last = passenger.locator('#debateDiscussionStream li').last();
    // `last` is looked up again for the next check. Had the like reordered the list, it would
    // point to another comment, and no button for taking back a second like would be found there.
    await last.getByRole('button', { name: '赞同 1' }).click();
    await expect.soft(last.getByRole('button', { name: '取消赞 2' })).toBeVisible(); // and nothing has moved
  });

  await test.step('words wait for the login card with which they were typed', async () => {
    const idea = '末班车到底该不该鸣笛？';
    await openTab(teller, 'debateForum');
    await press(teller, '提交新议题');
    await teller.getByLabel('议题标题').fill(idea);
    await generateStory(teller, '小票夹', long('夜', 900));
    // The guard's card is read on the teller's page, in the same browser, so both cards meet the
    // same stored drafts. Neither the title nor the generated story may show up for the guard.
    await readCard(teller, strangersCard, '门卫');
    await expect(teller.getByLabel('议题标题')).toHaveValue('');
    await openTab(teller, 'aiNarrative');
    await expect.soft(teller.locator('#lifeStoryPublishBtn')).toBeHidden();
    await readCard(teller, tellersCard, '说书人');
    await expect(teller.getByLabel('议题标题')).toHaveValue(idea);
  });

  await test.step('an answer to a post that is deleted meanwhile is not lost', async () => {
    const answer = long('我那晚也在车上。', 600);
    await openTab(teller, 'debateForum');
    await teller.getByRole('tab', { name: '自由讨论' }).click();
    await press(teller, '发起自由讨论');
    await teller.getByLabel('讨论标题').fill('有人在末班车上见过它吗');
    await teller.locator('#debatePostForm textarea').fill('只问一次。');
    await press(teller, '发布讨论');
    await expect(teller.locator('#debatePostReader h2').first()).toHaveText('有人在末班车上见过它吗');
    await openTab(guard, 'debateForum');
    await guard.getByRole('tab', { name: '自由讨论' }).click();
    // The reply is typed but not sent, so the server knows nothing of it when the post is deleted.
    await guard.getByPlaceholder('写下你的回复…').fill(answer);
    await teller.locator('#debatePostReader').getByText('更多操作').first().click();
    await press(teller, '删除帖子');
    // Waits until the deletion is through; the guard's reload could otherwise still find the post.
    await expect(teller.locator('#debatePostCount')).toHaveText('0');
    await comeBack(guard);
    await openTab(guard, 'debateForum');
    await guard.getByRole('tab', { name: '自由讨论' }).click();
    await expect(guard.locator('#debatePostCount')).toHaveText('0');
    await press(guard, '发起自由讨论');
    // The reply field went with its post, so the answer is offered as the text of a new
    // discussion.
    await expect.soft(guard.locator('#debatePostForm textarea')).toHaveValue(answer);
    await guard.getByLabel('讨论标题').fill('末班车上的那晚');
    await guard.locator('#debatePostForm textarea').fill(answer);
    await press(guard, '发布讨论');
  });

  await test.step('all see the same', async () => {
    for (const page of [keeper, teller, passenger, guard]) {
      await openTab(page, 'debateForum');
      await page.getByRole('tab', { name: '议题投票' }).click();
      // Three comments are the keeper's and one is the passenger's, although that one was sent
      // three times.
      await expect(page.locator('#debateDiscussionStream')).toContainText('公开讨论 · 4');
      await expect(page.locator('#debateDiscussionStream')).toContainText(argument);
      await openTab(page, 'storyPlaza');
      await press(page, '刷新故事');
      await expect(page.locator('#lifeStoryFeed')).toContainText('雨夜的小票夹');
      await goToLobby(page);
      // Only 夜班站长 was published, so the list has a single entry; with several, this check would
      // fail as ambiguous.
      await expect.soft(page.locator('#ocCharacterList li')).toContainText('末班车已过。');
      await lookAt(page, '夜班站长');
      await pressInDetail(page, '阅读故事');
      await expect.soft(page.locator('.oc-story')).toHaveText(lastStory);
      await pressInDetail(page, '关闭');
    }
  });
});
