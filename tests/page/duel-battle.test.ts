// A duel on the page, from its first hand to its result.
import type { Page } from '@playwright/test';
import type { DuelBattle } from '../../game/duel/types.ts';
import { makeMove, startBattle } from '../../scripts/duels/replay.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';
import {
  byKeyboard,
  click,
  discardOverflow,
  edgeOf,
  nextFrame,
  openOwnDomain,
  playRound,
  playToTheEnd,
  prepareBattle,
  readBattle,
  seatOnline,
  showLockedCards,
  tap,
  viewTab,
} from './battle-player.ts';
import { startDuel } from './duel-player.ts';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';
import { findHandFlaws } from './screen-check.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

const STRONG = '格沃特普雷（霜裂巡礼）';
const WEAK = '威克霍维（剧情开始）';
/** As high as a browser's bars leave them. */
const SMALLEST_PHONES = [
  [320, 500],
  [280, 653],
  [375, 553],
] as const;

async function start(page: Page, left = STRONG, right = '芬斯卓卡德（维林）'): Promise<void> {
  await startDuel(page, { left, right, difficulty: 'easy' });
}

/** A desktop shows all panes at once. */
async function showPane(page: Page, name: string): Promise<void> {
  if (await viewTab(page, name).isVisible()) await viewTab(page, name).click();
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const ownSide = (page: Page) => page.getByRole('region', { name: '我方', exact: true });

test('a whole duel is played by touch on a phone, and by keyboard on a desktop', async ({
  page,
  hasTouch,
}) => {
  const press = hasTouch ? tap : byKeyboard;
  await start(page, STRONG, WEAK);

  await expect(page.getByText('只能在第一回合前更改')).toBeInViewport();
  if (hasTouch) await press(button(page, '更改倾向'));
  await press(button(page, /^抢攻压制/));
  await showPane(page, '手牌与先手');
  await expect(page.getByText('战斗倾向：抢攻压制')).toBeVisible();
  await press(button(page, '投入 10 体势'));
  await playRound(page, press);

  await expect(page.getByText('第 2 回合 / 安全上限 80')).toBeAttached();
  await expect(page.locator('[data-duel-tactic]:enabled')).toHaveCount(0);
  const { hp, bid, tactic } = await readBattle(page, (battle) => ({
    hp: battle.resourceState.p1.hp,
    bid: battle.initiativeState?.leftInvestment,
    tactic: battle.selectedTactic,
  }));
  expect({ bid, tactic }).toEqual({ bid: 10, tactic: 'assault' });
  await expect(ownSide(page).locator('dd b').first()).toHaveText(String(hp));

  await playToTheEnd(page, press);
  await expect(page.getByRole('heading', { name: /格沃特普雷.*胜出/ })).toBeInViewport();
  await press(page.locator('.duel-last-edge button'));
  await expect(button(page, '开始单人对战')).toBeVisible();
  await expect(page.locator('.duel-start p')).toContainText('换人或重开会清空', { useInnerText: true });
  await button(page, '清空战局').click();
  await expect(page.getByText('赛前情报已生成')).toBeVisible();
});

test('the same moves give the same duel as in Node', async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  await start(page, STRONG, '布拉斯（维林）');
  const setUp = await readBattle(page, ({ left, right, seed, now }) => ({
    left: left.id,
    right: right.id,
    seed,
    startedAt: now(),
  }));
  loadShippedDuel();
  const twin = startBattle({ ...setUp, difficulty: 'easy' });

  await playToTheEnd(page, async (control) => {
    const { duelAction, duelDiscardAction } = await control.evaluate(({ dataset }) => ({ ...dataset }));
    if (duelDiscardAction) makeMove(twin, { kind: 'discard', actionId: duelDiscardAction });
    else makeMove(twin, duelAction ? { kind: 'select', actionId: duelAction } : { kind: 'press' });
    await click(control);
  });
  const courseOf = ({ log, randomLog, finalSnapshot }: DuelBattle) => ({ log, randomLog, finalSnapshot });
  expect(await readBattle(page, courseOf)).toEqual(courseOf(twin));
});

test('the keyboard stays on the card that was played', async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  await start(page);
  const third = page.locator('.duel-hand-card').nth(2);
  await byKeyboard(third.locator('[data-duel-action]'));
  await expect(third).toContainText('第 1 手');
  await expect(third.locator('summary')).toBeFocused();
});

test('who listens hears each card that he picks, and after a round what both played and lost', async ({
  page,
}) => {
  await start(page);
  const heard = page.getByRole('status');
  await click(page.locator('[data-duel-action]:enabled', { hasText: '体术打击' }));
  await expect(heard.filter({ hasText: /^已选择 1 张：体术打击。$/ })).toHaveCount(1);
  await click(edgeOf(page));
  await expect(
    heard.filter({ hasText: /^第 1 回合：我方体术打击.*失去.*体势；对方.+失去.*咒力。$/ }),
  ).toHaveCount(1);
  await expect(heard.filter({ hasText: /^手牌超过上限，请先弃置 \d 张。/ })).toHaveCount(1);
});

test('a round leaves foldouts open and a note as it was typed, and the note is exported', async ({
  page,
}) => {
  await start(page);
  await showPane(page, '战报');
  await page.getByText('战斗反馈').click();
  await page.getByLabel('反馈备注').fill('第一回合看不懂');
  await edgeOf(page).click();
  await expect(page.getByText('战斗日志')).toBeVisible();

  const feedback = await receive(page, () => button(page, '导出本场反馈').click());
  expect(feedback.name).toMatch(/^vesk-battle-feedback-.+-r1\.json$/);
  expect(String(feedback.buffer)).toContain('第一回合看不懂');
  await expect(page.locator('[data-duel-feedback-output]')).toContainText('第一回合看不懂');

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await button(page, '复制反馈 JSON').click();
  await expect(page.getByText('反馈 JSON 已复制。')).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('第一回合看不懂');
  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('refused'));
  });
  await button(page, '复制反馈 JSON').click();
  await expect(page.getByText('复制失败，已在下方显示 JSON。')).toBeVisible();
});

test('a double tap plays one round, and neither turning the phone nor going back loses it', async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch);
  const pane = (name: string) => page.locator(`.duel-${name}`);
  await start(page);
  await edgeOf(page).evaluate((edge: HTMLElement) => [edge.click(), edge.click()]);
  await page.setViewportSize({ width: 844, height: 390 });
  await expect(page.getByText('第 2 回合 /')).toBeVisible();
  await expect(pane('action-panel')).toBeVisible();
  await expect(pane('battle-support-grid')).toBeVisible();
  await expect(pane('overview .duel-memo')).toHaveText([/上一回合：/, /上一回合：/]);
  await expect(pane('overview .duel-memo').first()).toBeVisible();

  await viewTab(page, '战报').tap();
  await button(page, '放大当前右侧信息栏').tap();
  await expect(pane('action-panel')).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(pane('action-panel')).toBeVisible();
  await expect(pane('native-report-pane')).toBeVisible();

  await page.setViewportSize({ width: 390, height: 844 });
  await expect(viewTab(page, '手牌与先手')).toHaveAttribute('aria-selected', 'true');
  await edgeOf(page).tap();
  await page.keyboard.press('Escape');
  await expect(button(page, '开始单人对战')).toBeVisible();
  await expect(page.getByText('第 3 回合 /')).toBeAttached();
});

/** For a moment the controls of a new round take no press. Here it lasts as long as the test. */
const keepControlsDeaf = (page: Page) =>
  page.evaluate(() => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync('.duel-turn-edge button, .duel-card-discard { animation-delay: 3600s !important }');
    document.adoptedStyleSheets.push(sheet);
  });

test('neither a second Enter nor one that is held passes the next round', async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  await start(page);
  await byKeyboard(page.locator('[data-duel-action]:enabled').first());
  await edgeOf(page).focus();
  await page.keyboard.down('Enter');
  await expect(page.getByText('第 2 回合 /')).toBeVisible();
  await expect(edgeOf(page)).toBeFocused();
  await expect(edgeOf(page)).toHaveCSS('pointer-events', 'auto');
  await page.keyboard.down('Enter'); // again without a release: the key repeats itself
  const readRound = () => readBattle(page, ({ round, autoRunning }) => [round, autoRunning]);
  expect(await readRound()).toEqual([1, false]);
  await page.keyboard.up('Enter');

  await discardOverflow(page);
  await byKeyboard(page.locator('[data-duel-action]:enabled').first());
  await keepControlsDeaf(page);
  await edgeOf(page).focus();
  await page.keyboard.press('Enter');
  await expect(page.getByText('第 3 回合 /')).toBeVisible();
  await expect(edgeOf(page)).toBeFocused();
  await page.keyboard.press('Enter');
  expect(await readRound()).toEqual([2, false]);
});

test('a late second tap neither passes the next round nor throws a card away', async ({ page, hasTouch }) => {
  test.skip(!hasTouch);
  await start(page);
  await page.locator('[data-duel-action]:enabled').first().tap();
  await keepControlsDeaf(page);
  const { x = 0, y = 0, width = 0, height = 0 } = (await edgeOf(page).boundingBox()) ?? {};
  const tapTheEdge = () => page.touchscreen.tap(x + 0.85 * width, y + height / 2);
  await tapTheEdge();
  await expect(page.getByText('第 2 回合 /')).toBeVisible();
  await expect(edgeOf(page)).toHaveCSS('pointer-events', 'none');
  await tapTheEdge();
  const card = await page.locator('[data-duel-discard]').first().boundingBox();
  if (!card) throw new Error('The new hand does not overflow.');
  await page.touchscreen.tap(card.x + card.width / 2, card.y + card.height / 2);
  await nextFrame(page);
  expect(await readBattle(page, ({ round, autoRunning }) => [round, autoRunning])).toEqual([1, false]);
  await expect(page.locator('.duel-hand-card.gone')).toHaveCount(0);
});

test('a miss is stamped beside the name and the numbers, not over them', async ({ page }) => {
  await start(page);
  await prepareBattle(page, (battle) => {
    const createdAt = battle.now();
    const expiresAt = createdAt + 1000;
    battle.floatingCombatText = { text: '未命中！', type: 'miss', side: 'left', createdAt, expiresAt };
  });
  const boxOf = (selector: string) =>
    ownSide(page)
      .locator(selector)
      .evaluate((element): DOMRect => element.getBoundingClientRect().toJSON());
  const word = await boxOf('.duel-floating-combat-text');
  expect(word.top).toBeGreaterThanOrEqual((await boxOf('h2')).bottom - 1);
  expect(word.right).toBeLessThanOrEqual((await boxOf('.duel-power')).left);
});

test('the edge of the other side’s domain covers no name', async ({ page }) => {
  await start(page, STRONG, '弗尔布（维林）');
  await prepareBattle(page, ({ resourceState: { p2 } }) => {
    p2.domain.active = true;
  });
  await page.setViewportSize({ width: 360, height: 560 });
  const findCovered = () => {
    const domain = document.querySelector('.duel-side.cut');
    const name = document.querySelector('.duel-side.cut + .duel-side h2');
    if (!domain || !name) return Number.NaN;
    const edge = Number.parseFloat(getComputedStyle(domain, '::after').height);
    return domain.getBoundingClientRect().bottom - 1 + edge - name.getBoundingClientRect().top;
  };
  await expect.poll(() => page.evaluate(findCovered)).toBeLessThanOrEqual(0);
});

test('a trial stands on the stage and in the record', async ({ page }) => {
  await start(page, '布拉文奥斯凯（霜裂巡礼）');
  await openOwnDomain(page);
  await expect(page.getByText('本站台现为法庭，请勿喧哗。')).toBeVisible();
  await expect(ownSide(page)).toHaveCSS('background-color', 'rgb(131, 56, 236)');
  await prepareBattle(page, ({ domainSubPhase }) => {
    Object.assign(domainSubPhase ?? {}, {
      evidencePressure: 3.8,
      trialRound: 2,
      verdictReady: false,
      responseEffective: true,
    });
  });
  await expect(page.locator('.duel-balance dd').first()).toHaveText('3.8');
  await expect(page.locator('.duel-court')).toContainText('审判中 R2（被削弱）');

  const screen = page.viewportSize();
  for (const [width, height] of SMALLEST_PHONES) {
    await page.setViewportSize({ width, height });
    await expect.poll(() => page.evaluate(findHandFlaws), `the hand at ${width} × ${height}`).toEqual([]);
  }
  if (screen) await page.setViewportSize(screen);

  await prepareBattle(page, ({ domainSubPhase }) => {
    Object.assign(domainSubPhase ?? {}, { verdictResolved: true });
  });
  await expect(page.locator('.duel-court')).toHaveCount(0);
  await expect(page.locator('.duel-domain-profile-card.trial')).toContainText(/已结算.*解除.*领域对抗破坏/);
});

test('hostile names stay text and push nothing off the screen', async ({ page }) => {
  await start(page);
  await playRound(page);
  await prepareBattle(page, (battle) => {
    const name = `"'><img src=x onerror=alert(1)>${'W'.repeat(170)}`;
    const { p1, p2 } = battle.resourceState;
    for (const named of [battle.left, battle.right, p1, p2]) named.name = name;
    p2.statusEffects.push({ id: 'hostile', label: name });
    Object.assign(p2.domain, { active: true, name });
    battle.log.unshift({ round: 1, title: name, detail: name });
  });
  const overflowing = () =>
    page
      .locator('#duelBattle')
      .evaluate((root) =>
        [...root.querySelectorAll('h1, h2, h3, p, td, li, dl, button')]
          .filter((element) => element.getBoundingClientRect().right > innerWidth + 1)
          .map((element) => element.outerHTML.slice(0, 80)),
      );
  for (const isDecided of [false, true]) {
    if (isDecided)
      await prepareBattle(page, (battle) => {
        Object.assign(battle, { resolved: true, winnerSide: 'right' });
      });
    for (const name of ['状态栏', '战斗倾向', '战报', '手牌与先手']) {
      await showPane(page, name);
      expect(await overflowing()).toEqual([]);
    }
  }
  await expect(page.locator('#duelBattle img')).toHaveCount(0);
});

test('in a room the right seat is "we", and a lock that fails says why', async ({ page }) => {
  await start(page);
  await seatOnline(page, 'right');
  await expect(ownSide(page)).toContainText('芬斯卓卡德');
  await expect(page.locator('.duel-battle-terms')).not.toContainText('电脑难度');

  const lockWith = async (answer: string, message: string): Promise<void> => {
    await page.evaluate(`window.VeskOnline = { lockSelectedTurnFromBattle: () => ${answer} }`);
    await edgeOf(page).click();
    await expect(page.getByText(message)).toBeVisible();
  };
  await lockWith('Promise.reject(new Error("房间已关闭"))', '联机行动提交失败：房间已关闭');
  await lockWith('Promise.reject({ debugDetail: { timedOut: true } })', '服务器确认超时');
  await lockWith('Promise.resolve()', '行动已发送，等待服务器同步。');

  await page.evaluate(`VeskBattlePage.setBattleMode('online', { localLocked: true })`);
  await expect(button(page, '投入 10 体势')).toBeDisabled();
});

test('in a room the server discards', async ({ page }) => {
  await start(page);
  await seatOnline(page, 'left');
  await page.evaluate(`window.VeskOnline = {
    getUiState: () => ({}),
    async discardHandCards(...asked) {
      window.asked = asked;
      return { privateState: { handState: { pendingDiscardCount: 2 } } };
    },
  }`);
  await prepareBattle(page, (battle) => {
    battle.onlineAuthoritativePrivateHand = true;
    battle.onlineAuthoritativePrivateHandSide = 'left';
    battle.handState.left.pendingDiscardCount = 3;
  });
  const countCards = () => readBattle(page, ({ handState }) => handState.left.cards.length);
  const held = await countCards();
  const discard = page.locator('[data-duel-discard]').first();
  await discard.click();
  await nextFrame(page);
  expect(await readBattle(page, ({ actionUiMessage }) => actionUiMessage)).toBe('已弃置，仍需弃牌 2 张。');
  expect(await page.evaluate('asked.slice(0, 3)')).toEqual([
    'R7',
    'left',
    [await discard.getAttribute('data-duel-discard')],
  ]);
  expect(await countCards()).toBe(held);
});

test('a spectator sees the locked cards and can only leave', async ({ page }) => {
  await start(page);
  await seatOnline(page, 'spectator');
  await showLockedCards(page);
  await expect(page.locator('.duel-spectator-hand.left .duel-hand-card')).toHaveCount(2);
  await expect(page.locator('.duel-spectator-hand.right')).toContainText('等待本回合手札锁定');
  await expect(page.locator('#duelBattle button:enabled')).toHaveText(['退出观战']);

  await page.evaluate(
    `onlineExitSpectatorBtn.outerHTML = '<input hidden type="checkbox" id="onlineExitSpectatorBtn">'`,
  );
  await button(page, '退出观战').click();
  await expect(page.locator('#onlineExitSpectatorBtn')).toBeChecked();
});

test('the blows of a round are felt in their order, and not at all where nothing shall move', async ({
  page,
}) => {
  await start(page);
  await page.evaluate(() => {
    const felt: [string, unknown][] = [];
    const { animate } = Element.prototype;
    Element.prototype.animate = function (frames, timing) {
      if (this.className === 'duel-deed') felt.push([this.textContent ?? '', Object(timing).delay]);
      return animate.call(this, frames, timing);
    };
    Object.assign(globalThis, { felt });
  });
  const listFelt = () => page.evaluate<[string, number][]>('felt.sort((one, other) => one[1] - other[1])');
  await playRound(page);
  expect(await listFelt()).toEqual([]);

  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await playRound(page);
  const deeds = await readBattle(page, ({ lastRoundMemo: memo }) =>
    [...(memo?.leftDeeds ?? []), ...(memo?.rightDeeds ?? [])]
      .sort((one, other) => one.at - other.at)
      .map(({ label, outcome }) => [label, outcome].filter(Boolean).join(' ')),
  );
  expect((await listFelt()).map(([text]) => text)).toEqual(deeds);
});
