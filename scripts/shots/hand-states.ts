// The hand in each of its states. Where a state is rare, the running battle is changed until it shows.
import type { Page } from '@playwright/test';
import type { duelRuntime } from '../../client/duel/runtime/namespace.ts';
import type { BattlefieldUnit, DuelBattle } from '../../game/duel/types.ts';
import { edgeOf, playRound, seatOnline } from '../../tests/page/battle-player.ts';
import { openBattlePage, pickFighters } from '../../tests/page/duel-player.ts';
import { newProxy, newUnit } from '../../tests/unit/duel/battle.ts';

/**
 * Each scene here is an `act` put together from small steps, which `inOrder` runs one after
 * another on the same page. Steps of one kind work the page as a player would; the others write
 * into the running battle and draw it again, for states that play seldom reaches. The table is
 * spread into the scenes of `scenes.ts`, which opens the page before the act and takes the picture
 * after it. This global exists in the browser alone, so it may be used only inside functions given
 * to `evaluate`.
 */
declare const VeskDuelRuntime: typeof duelRuntime;
type Step = (page: Page) => Promise<unknown>;

/**
 * Reduced motion is asked for before the first step, so that it holds for the whole scene. The 300
 * ms at the end let the last change be drawn.
 */
const inOrder = (...steps: Step[]): { act: Step } => ({
  async act(page) {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    for (const step of steps) await step(page);
    await page.waitForTimeout(300);
  },
});

const start: Step = async (page) => {
  await openBattlePage(page, '单人对战');
  await pickFighters(page, '格沃特普雷（霜裂巡礼）', '布拉斯（维林）');
  await page.getByRole('button', { name: '开始单人对战' }).click();
};
/**
 * With a value the label belongs to a select and that option is chosen. Without one the label
 * itself is clicked, which toggles its switch: calling it twice would turn the setting back.
 */
const set =
  (label: string, value?: string): Step =>
  async (page) => {
    await openBattlePage(page, '对战设置');
    if (value) await page.getByLabel(label).selectOption(value);
    else await page.locator('#duel label', { hasText: label }).click();
  };
/**
 * The element is looked up anew at each run and the first visible match is clicked. Two picks in a
 * row therefore take whatever comes first at each moment, after 100 ms for the hand to be drawn
 * again.
 */
const press =
  (selector: string): Step =>
  async (page) => {
    await page.locator(`${selector}:visible`).first().click();
    await page.waitForTimeout(100);
  };
const pick = press('.duel-hand-main:enabled');
const discard = press('[data-duel-discard]:enabled');
/**
 * `count` doesn't wait, so the loop ends as soon as no panel is discarding, and does nothing if
 * none was.
 */
const discardAll: Step = async (page) => {
  while (await page.locator('.duel-action-panel.discarding').count()) await discard(page);
};
/**
 * Waits for the discarding panel, so it suits only a turn that ends with cards to give up;
 * otherwise the wait runs out and the scene fails.
 */
const nextTurn: Step = async (page) => {
  await edgeOf(page).click();
  await page.locator('.duel-action-panel.discarding').waitFor();
};

/**
 * The changes travel to the page as JSON, so they must be plain data: a function or an undefined
 * field would be lost on the way.
 */
const change =
  (changes: Partial<DuelBattle>): Step =>
  (page) =>
    page.evaluate((fields) => {
      // The merge is shallow. A field such as `handLockMessages` is replaced whole, not joined
      // with what it held. Without a battle the changes land in an object that is thrown away.
      Object.assign(VeskDuelRuntime.getDuelBattle() ?? {}, JSON.parse(fields));
      VeskDuelRuntime.renderDuelMode();
    }, JSON.stringify(changes));
const dealHealing: Step = (page) =>
  page.evaluate(() => {
    const card = { id: 'healing', label: '反转术式外放', summary: '把正能量送出体外。', rctOutput: true };
    // The healing card takes the place of the first choice, so the hand keeps its length; an empty
    // hand would gain one card.
    VeskDuelRuntime.getDuelBattle()?.actionChoices.splice(0, 1, card);
    VeskDuelRuntime.renderDuelMode();
  });

/**
 * The three units have 120.5, 80.5 and 40.5 of 150 health, which shows bars of different lengths
 * and numbers with a fraction. Their ids run from `curse_0` to `curse_2`, and the scene with a
 * selection names two of them.
 */
const curses: BattlefieldUnit[] = ['奥洛佩', '希瑟莉', '低级咒灵'].map((name, index) =>
  newUnit('left', {
    id: `curse_${index}`,
    name,
    hp: 120.5 - 40 * index,
    maxHp: 150,
    placement: 'shikigami_zone',
    tags: ['curse_spirit_manipulation', '咒灵'],
  }),
);
const lock = { round: 1, message: '领域效果：本回合无法获得或使用手札。', sourceDomainName: '' };

export const handScenes = {
  'duel-hand': inOrder(start),
  'duel-hand-chosen': inOrder(start, pick, pick),
  'duel-hand-details': inOrder(start, press('.with-values summary')),
  'duel-hand-help': inOrder(start, press('#duelHandHelp summary'), (page) =>
    page.locator('#duelHandHelp > :last-child').scrollIntoViewIfNeeded(),
  ),
  'duel-hand-discard': inOrder(start, pick, nextTurn, discard, discard),
  'duel-hand-full': inOrder(start, playRound, playRound, discardAll, pick, pick),
  'duel-hand-refused': inOrder(start, pick, pick, pick, pick),
  'duel-hand-online': inOrder(start, (page) => seatOnline(page, 'right'), pick),
  'duel-hand-heal': inOrder(start, change({ battlefieldUnits: curses.slice(0, 1) }), dealHealing),
  'duel-hand-curses': inOrder(
    start,
    change({
      battlefieldUnits: curses,
      maximumPomberlySelection: { actionId: '', side: 'left', selectedUnitIds: ['curse_0', 'curse_2'] },
    }),
  ),
  'duel-hand-locked': inOrder(
    start,
    change({ handLockMessages: { left: lock }, actionChoices: [], domainHandCandidates: [] }),
  ),
  'duel-hand-proxy': inOrder(
    start,
    change({ blimmerathProxy: { left: newProxy('left', '') }, actionChoices: [] }),
  ),
  'duel-hand-dark': inOrder(set('界面颜色', 'dark'), start, pick),
  'duel-hand-champion': inOrder(set('卡牌皮肤', 'champion-brezzic'), start, pick),
  'duel-hand-imported': inOrder(
    async (page) => {
      // The path is relative to the directory the run was started from, so the scene needs the
      // root of the repository.
      await openBattlePage(page, '对战设置');
      await page
        .getByLabel('导入自制皮肤 JSON')
        .setInputFiles('site/public/assets/duel-dynamics/card-skin-format.json');
    },
    start,
    pick,
  ),
  'duel-hand-compact': inOrder(set('启用简洁卡面'), start, pick),
  'duel-hand-lite': inOrder(set('极简模式'), start, pick),
};
