// One evening with the whole game, and the day after. The player keeps one page open and presses only what he sees:
// nothing is prepared for him, so any life, any ending of the night and any winner must do.
import type { Locator, Page } from '@playwright/test';
import { says, startScriptedEndpoint } from '../scripted-endpoint.ts';
import { STORY } from './ai-feature-player.ts';
import { playToTheEnd } from './battle-player.ts';
import {
  type CardFile,
  enter,
  openManager,
  receiveFile,
  sign,
  storeCharacter,
  takeCard,
} from './card-player.ts';
import { fillTopic, openTab, press } from './community-player.ts';
import { openBattlePage } from './duel-player.ts';
import { goToGauntlet, startGauntlet } from './gauntlet-player.ts';
import { goToLobby, publishCharacter } from './lobby-player.ts';
import { goToNight, sheetOf, stayOutsideToTheEnd } from './night-player.ts';
import { test as base } from './own-server.ts';
import { expect } from './page-test.ts';
import { acceptMatch, openPoints, queueUp, turnToPointsPage } from './ranked-player.ts';
import { createRoom, lockCharacters, playTurn, readOutcome, turnToOnlinePage } from './room-player.ts';
import { openCenter, takeCourse } from './tutorial-player.ts';
import { fightFromWorkbench } from './workbench-player.ts';

const PLAYER = '末班车';
const FRIEND = '盖章的人';
/** The character that he draws, and the one that he writes. */
const DRAWN = '晚四分钟';
const WRITTEN = '夜班店员';
const TOPIC = '末班车上该不该给咒灵让座';
/**
 * Expected for each of the two battles against the friend, in the room and in the ranked match.
 */
const CREDITS_FOR_A_MATCH = 10;
/** With these in it, a battle is soon over. */
const WEAKLINGS = [
  'trovick_main_start',
  'clonvey_frostrend',
  'brilith_ostrevin_main_start',
  'obrastel_tresholt',
  'fennaby_trosslin_support_candidate',
] as const;

const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern.
  serverSettings: async ({}, use) => {
    // The endpoint has to run before its environment can be handed to the server. use returns when
    // the test has finished with it, so stop comes last.
    const ai = await startScriptedEndpoint();
    ai.always(() => says(STORY.repeat(7))); // long enough for the plaza
    await use(ai.environment);
    await ai.stop();
  },
});
test.use({ isOfferedCourses: true });

test('one evening from end to end, and all of it is there the next day', async ({
  page,
  newcomer,
  server,
}) => {
  // Sixty minutes in milliseconds, for all steps together.
  test.setTimeout(60 * 60_000);
  // Without a listener Playwright dismisses dialogs, which would answer no to every question the
  // page asks.
  page.on('dialog', (notice) => notice.accept());

  // The steps build on one another and cannot be reordered: the card is needed to store
  // characters, the drawn life becomes the first fighter, and the written one plays the night, the
  // room and the ranked match.
  await test.step('he takes a login card', () => takeLoginCard(page));
  await test.step('follows the first course', () => followFirstCourse(page));
  await test.step('draws a life', () => drawLife(page));
  await test.step('has it told', () => haveLifeTold(page));
  await test.step('makes it a fighter and stores it', () => makeLifeAFighter(page));
  await test.step('fights the CPU', () => fightCpu(page));
  await test.step('writes a character and publishes it', () => writeAndPublish(page));
  const nightScore = await test.step('plays a night to its end', () => playNight(page));
  await test.step('runs the gauntlet', () => runGauntlet(page));
  // Counted after the solo games and before the friend comes, so that what the two shared battles
  // add can be told apart.
  const creditsAlone = await test.step('and counts his AI credits', () => countCredits(page));

  const friend = await newcomer();
  friend.on('dialog', (notice) => notice.accept());
  await test.step('a friend comes', () => openPoints(friend, FRIEND));
  await test.step('they meet in a room', () => meetInRoom(page, friend));
  const points = await test.step('and in a ranked match', () => meetInRankedMatch(page, friend));
  await test.step('and argue in the forum', () => argue(page, friend));
  // Had he 9 before, 9 + 2 * 10 = 29 would be expected.
  const credits = creditsAlone + 2 * CREDITS_FOR_A_MATCH;
  await test.step('both battles have earned him credits', () => expectCredits(page, credits));
  // Exported after the last change to his characters, since this file is all that the other
  // browser gets from him.
  const card = await test.step('he takes the card along', () => exportCard(page));

  await Promise.all([page.close(), friend.close()]);
  // What is found the next day must have outlived this restart or have come with the card.
  await server.stop();
  await server.start();

  const nextDay = await newcomer();
  await test.step('another browser reads the card', () => comeBack(nextDay, card));
  await test.step('everything is there', () => findEverything(nextDay, { nightScore, points, credits }));
});

async function takeLoginCard(page: Page): Promise<void> {
  await arrive(page);
  // The new card comes as a file and has to be handed back in before it can be signed.
  await handIn(page, await takeCard(page));
  await sign(page, PLAYER);
  await enter(page);
}

async function followFirstCourse(page: Page): Promise<void> {
  await openCenter(page);
  await takeCourse(page, 'getting-started');
  // Three steps forward and then the end of the course; a course with another number of steps
  // needs another list.
  for (const way of ['下一步', '下一步', '下一步', '完成课程']) await press(page, way);
  await expect(page.getByRole('button', { name: /^首次游玩 已完成/ })).toBeVisible();
  await page.locator('#tutorialCloseBtn').click();
}

/** He is in a hurry, and sets the wheel so. */
async function drawLife(page: Page): Promise<void> {
  // Both names of the button will do, 转盘设置 and 设置, but nothing longer.
  await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
  const settings = page.locator('#wheelSettings');
  // Home sets a slider to its lowest value.
  for (const name of ['后摇', '选择跳转']) await settings.getByRole('slider', { name }).press('Home');
  for (const name of ['动画', '音效', '语音']) {
    // A click toggles, so all three must be on beforehand. The check after it catches one that
    // started off.
    await settings.getByText(name, { exact: true }).click();
    await expect(settings.getByRole('checkbox', { name })).not.toBeChecked();
  }
  await settings.getByRole('button', { name: '关闭' }).click();

  // One life in some hundreds ends before it could fight. Then he draws another.
  const ticket = page.locator('.ending');
  // One of the two leads on: the draw button once it is enabled again, or the restart on the
  // ticket of a life that cannot become a character.
  const wayOn = page.locator('#drawBtn:enabled:visible').or(ticket.getByRole('button', { name: '重启流程' }));
  // isHidden answers at once without waiting. The waitFor at the end of each pass is what lets the
  // last draw settle before the next look.
  while (await ticket.getByText('做成角色').isHidden()) {
    await wayOn.click();
    await wayOn.waitFor();
  }
}

async function haveLifeTold(page: Page): Promise<void> {
  await press(page, '写成文章');
  // Together with the 9 below, this shows that one telling costs one credit.
  await expect(creditsOf(page)).toHaveText('10');
  await press(page, '生成人生经历记录');
  await expect(page.locator('#aiNarrativeOutput')).toContainText('他晚了四分钟。');
  await expect(creditsOf(page)).toHaveText('9');
  await press(page, '发布到故事广场');
  await press(page, '确认发布');
  await expect(page.locator('#lifeStoryStatus')).toContainText('已发布');
}

async function makeLifeAFighter(page: Page): Promise<void> {
  await page.locator('.tab[data-tab="run"]').click();
  await press(page, '做成角色');
  // The import writes its own name first. Waiting for it keeps a late import from overwriting the
  // name filled in next.
  await expect(page.locator('#duelCustomName')).toHaveValue(/^战力导入/);
  await page.locator('#duelCustomName').fill(DRAWN);
  await press(page, '加入角色池');
  await press(page, '存入登陆卡');
  await expect(page.locator('#duelCustomAccessStatus')).toContainText(`登录卡：${DRAWN}。`);
}

async function fightCpu(page: Page): Promise<void> {
  await fightFromWorkbench(page);
  // Makes sure that the drawn character is the one fighting, before the battle is played through.
  await expect(page.locator('.duel-battle-stage')).toContainText(DRAWN);
  await playToTheEnd(page);
  await leaveResult(page);
}

async function writeAndPublish(page: Page): Promise<void> {
  // The keys are the labels of the form. They are spread into the choices below, next to the
  // grade.
  const ranks = { 咒力总量: 'EX', 咒力操纵: 'EX', 咒力效率: 'EX', 体质: 'EX', 体术: 'EX' };
  const choices = { 显性等级: 'specialGradeHigh', ...ranks };
  await storeCharacter(page, { name: WRITTEN, choices, cards: [{ name: '概不退换' }] });
  await goToLobby(page);
  // The greeting is looked for again beside his name in the lobby the next day.
  await publishCharacter(page, WRITTEN, '欢迎光临');
}

/** Answers the score, as the settlement prints it. */
async function playNight(page: Page): Promise<string> {
  await openBattlePage(page, '对战首页');
  await goToNight(page);
  // Picked by name, so he must have been stored on the card before.
  await page.locator('[data-velin-member]', { hasText: WRITTEN }).click();
  await page.locator('#velinCinematicSkip').click();
  // The battle controls are used only after the opening scene has gone, or it could still cover
  // them.
  await expect(page.locator('#velinCinematic')).toBeHidden();
  // The way to fight is passed in, so battles that come up during the night are played like any
  // other.
  await stayOutsideToTheEnd(page, playToTheEnd);
  // The score is read after the upload is confirmed, because the same figure is sought on the
  // leaderboard the next day.
  await expect(sheetOf(page)).toContainText('成绩已上传维林事变排行榜');
  const score = await sheetOf(page).locator('.points b').innerText();
  await press(page, '返回活动首页');
  await press(page, '返回对战菜单');
  return score;
}

async function runGauntlet(page: Page): Promise<void> {
  await goToGauntlet(page);
  // entries counts from 0 and the labels from 1, so the first id goes to 第 1 位 and the fifth to 第
  // 5 位.
  for (const [place, id] of WEAKLINGS.entries()) await page.getByLabel(`第 ${place + 1} 位`).selectOption(id);
  await startGauntlet(page, 'raid');
  await playToTheEnd(page);
  await leaveResult(page);
}

async function meetInRoom(page: Page, friend: Page): Promise<void> {
  await Promise.all([turnToOnlinePage(page), turnToOnlinePage(friend)]);
  const own = page.locator('#onlineCreateCharacterSelect');
  await own.selectOption(await findWritten(own));
  await friend.locator('#onlineJoinCharacterSelect').selectOption(WEAKLINGS[0]);
  // The room is made while the argument is worked out, so the code exists before anything is typed
  // on the friend's page.
  await friend.getByLabel('房间码或邀请链接').fill(await createRoom(page));
  await press(friend, '加入房间');
  await lockCharacters(page, friend);
  await fightEachOther(page, friend);
  // The owner alone leaves. The friend presses nothing, and his page must tell him by itself.
  await leaveRoom(page);
  await expect(friend.locator('#onlineExitNotice'), 'the room closes behind its owner').toBeVisible();
}

/** Answers the points that he has then. */
async function meetInRankedMatch(page: Page, friend: Page): Promise<string> {
  await Promise.all([turnToPointsPage(page), turnToPointsPage(friend)]);
  // The starting figure is pinned here, because the check after the match relies on its being 30.
  await expect(pointsOf(page)).toHaveText('30');
  const id = await findWritten(page.locator('#pointsMatchCharacterSelect'));
  // Both queue side by side: one waiting for the other to finish could wait for an opponent who
  // has not queued yet.
  await Promise.all([queueUp(page, id), queueUp(friend, WEAKLINGS[0])]);
  await expect(page.locator('#pointsMatchOpponent')).toHaveText(FRIEND);
  await Promise.all([acceptMatch(page), acceptMatch(friend)]);
  await fightEachOther(page, friend);
  await Promise.all([leaveRoom(page), leaveRoom(friend)]);
  await turnToPointsPage(page);
  // Any whole number but 30 will do, as either may win: 25 and 300 pass, 30 does not. The check
  // repeats until the result has been booked, so the old figure is not returned.
  await expect(pointsOf(page)).toHaveText(/^(?!30$)\d+$/);
  return pointsOf(page).innerText();
}

async function argue(page: Page, friend: Page): Promise<void> {
  await openTab(page, 'debateForum');
  await fillTopic(page, TOPIC, '它从始发站一直站到现在，车上只剩最后一个座位了。');
  await press(page, '提交审核');
  await takeSide(page, '正方', '它也买了票。');
  // The friend opens the forum after the topic is there and the first side is taken.
  await openTab(friend, 'debateForum');
  await takeSide(friend, '反方', '那张票是我的。');
}

async function countCredits(page: Page): Promise<number> {
  await openTab(page, 'aiNarrative');
  return Number(await creditsOf(page).innerText());
}

async function expectCredits(page: Page, credits: number): Promise<void> {
  await openTab(page, 'aiNarrative');
  // The figure is compared repeatedly until it fits, so credits that arrive a little late still
  // count.
  await expect(creditsOf(page)).toHaveText(String(credits));
}

async function exportCard(page: Page): Promise<CardFile> {
  await goToLobby(page);
  await page.getByRole('tab', { name: '角色设计站' }).click();
  await press(page, '去导出登录卡');
  // The press is passed as a function, so that receiveFile decides when the download starts.
  return receiveFile(page, () => press(page, '导出登录卡副本'));
}

async function comeBack(page: Page, card: CardFile): Promise<void> {
  await arrive(page);
  await handIn(page, card);
  // The name was never typed in this browser; it has to come from the card.
  await expect(page.locator('#loginCardGreeting')).toContainText(`泳者「${PLAYER}」`);
  await enter(page);
}

async function findEverything(page: Page, kept: { nightScore: string; points: string; credits: number }) {
  await openManager(page);
  // A list asks for these texts in this order, in separate entries: the drawn character was stored
  // before the written one.
  await expect(page.locator('#loginCardCharacterList > li')).toContainText([DRAWN, WRITTEN]);
  await expect(page.locator('#loginCardVelinActivity')).toContainText(kept.nightScore);
  await turnToPointsPage(page);
  await expect(pointsOf(page)).toHaveText(kept.points);
  await expect(page.locator('#pointsTotalLeaderboardList')).toContainText(FRIEND);
  await goToGauntlet(page);
  await page.getByText('卡维特排行榜').click();
  await press(page, '最区记录');
  await expect(page.locator('#karveltLeaderboardList')).toContainText(PLAYER);

  await expectCredits(page, kept.credits);
  await openTab(page, 'storyPlaza');
  await expect(page.locator('#lifeStoryReader')).toContainText('他晚了四分钟。');
  // The edit button shows that the story is still tied to him, while the text above could be read
  // by others too.
  await expect(page.getByRole('button', { name: '编辑故事' }), 'it is still his own').toBeVisible();
  await goToLobby(page);
  await expect(page.locator('#ocCharacterList li', { hasText: WRITTEN })).toContainText('欢迎光临');
  await openTab(page, 'debateForum');
  // One vote for each side: 1 of 2 is 50%.
  await expect(page.locator('#debatePowerPro')).toHaveText('1 · 50%');
  for (const words of ['它也买了票。', '那张票是我的。'])
    await expect(page.locator('#debateDiscussionStream')).toContainText(words);

  await openBattlePage(page, '对战首页');
  await goToNight(page);
  // The same score was already found on his card; here it must stand on the server's list, in the
  // line with his name.
  await expect(page.locator('#velinBestLeaderboard li', { hasText: PLAYER })).toContainText(kept.nightScore);
}

const creditsOf = (page: Page): Locator => page.locator('#aiNarrative [data-ai-credits-figure]');
const pointsOf = (page: Page): Locator => page.locator('#pointsCurrentScoreValue');

/**
 * The option may show more than the name, so it is found by part of its text and its value is
 * returned for selectOption. Without a value the answer is an empty string.
 */
const findWritten = async (select: Locator): Promise<string> =>
  (await select.locator('option', { hasText: WRITTEN }).getAttribute('value')) ?? '';

async function arrive(page: Page): Promise<void> {
  await page.goto('./');
  await press(page, '知道了');
  // The expression is evaluated in the page until it is truthy, so the login button is not pressed
  // before the card script has set its version.
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
}

async function handIn(page: Page, card: CardFile): Promise<void> {
  // Waiting and pressing start together. If the press were awaited first, the chooser could open
  // before anyone listened.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '使用登录卡登录')]);
  await chooser.setFiles(card);
}

async function leaveResult(page: Page): Promise<void> {
  // This is also the wait for the battle's end, as the button below belongs to the result.
  await expect(page.locator('.duel-result')).toBeVisible();
  await page.locator('.duel-last-edge button').click();
}

/** To the end, which both see alike. */
async function fightEachOther(page: Page, friend: Page): Promise<void> {
  // Until this one begins, the report of the last battle is still on the page.
  for (const each of [page, friend])
    await each.locator('.duel-battle-stage:not(:has(.duel-result))', { hasText: WRITTEN }).waitFor();
  // One page is asked whether it is over, and both play each turn. The friend's page may lag
  // behind, so it is polled afterwards until its outcome equals this one.
  while (!(await readOutcome(page)).resolved) await playTurn([page, friend]);
  await expect.poll(() => readOutcome(friend)).toEqual(await readOutcome(page));
}

async function leaveRoom(page: Page): Promise<void> {
  await leaveResult(page);
  await press(page, '离开房间');
  await expect(page.locator('#onlineExitNotice')).toBeVisible();
}

async function takeSide(page: Page, side: '正方' | '反方', words: string): Promise<void> {
  // The vote comes first, and the comment field is then found by a placeholder that names the same
  // side, such as 以正方立场发表你的论证…
  await press(page, `投给${side}`);
  await page.getByPlaceholder(`以${side}立场发表你的论证…`).fill(words);
  await press(page, '发表立场评论');
  // Waits until the words stand in the discussion, so the next player does not start before they
  // have arrived.
  await expect(page.locator('#debateDiscussionStream .written', { hasText: words })).toBeVisible();
}
