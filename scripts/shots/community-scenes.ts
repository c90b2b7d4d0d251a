// The forum and the story plaza. `npm run shots -- -g community` takes only these.
import { enterWithNewCard } from '../../tests/page/card-player.ts';
import { fillTopic, generateStory, openTab, press, writePost } from '../../tests/page/community-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Ends in an empty line, so repeating it gives separate paragraphs: two for the post, twelve for
 * the story.
 */
const PARAGRAPH =
  '六岁那年，她在末班车上给一个没有影子的人让了座。父母夸她有礼貌，那个人一直坐到终点站。后来她进了布拉摩校区，学会的第一件事是不要盯着空座位看。\n\n';

test('community', async ({ page }, { project }) => {
  const shoot = async (name: string): Promise<void> => {
    await page.waitForTimeout(700);
    await takePicture(page, `community-${name}`);
  };
  // Without a listener Playwright dismisses dialogs, and whatever asks for confirmation would be
  // called off. It is set before anything is pressed.
  page.on('dialog', (dialog) => dialog.accept());
  await enterWithNewCard(page);
  // The plaza is taken before this scene publishes its own story there at the end.
  await openTab(page, 'storyPlaza');
  await shoot('plaza-first');
  await openTab(page, 'debateForum');
  await fillTopic(
    page,
    '在电车上遇到咒灵，该不该给它让座？',
    '限四级以下、没有伤人的咒灵。车上还有别的乘客，他们看不见它。',
  );
  await shoot('composer');
  await press(page, '提交审核');
  await shoot('index');
  await page.locator('#debateTopicList button').first().click();
  await shoot('vote');
  // The phone votes against and every other project for, so the pictures between them show both
  // sides.
  await press(page, project.name === 'phone' ? '投给反方' : '投给正方');
  await page.locator('.forum-speak textarea').fill('它站了十一站，没扶任何东西。我坐不住。');
  await press(page, '发表立场评论');
  await press(page, '回复 0');
  await shoot('topic');
  await page.getByRole('tab', { name: '自由讨论' }).click();
  await writePost(page, 'story', '有人抽到过寿终正寝吗', PARAGRAPH.repeat(2).trim());
  await shoot('posts');
  await openTab(page, 'aiNarrative');
  await generateStory(page, '维林', PARAGRAPH.repeat(12));
  await shoot('offer');
  // Publishing takes two presses, and the picture between them shows what is asked before the
  // second.
  await press(page, '发布到故事广场');
  await shoot('publishing');
  await press(page, '确认发布');
  await shoot('story');
});
