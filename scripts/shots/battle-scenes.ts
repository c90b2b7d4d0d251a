// A battle in each of its states, reached by playing. `npm run shots -- -g battle-` takes only these.
import type { Page } from '@playwright/test';
import {
  openOwnDomain,
  playRound,
  playToTheEnd,
  prepareBattle,
  seatOnline,
  showLockedCards,
  viewTab,
} from '../../tests/page/battle-player.ts';
import { startDuel } from '../../tests/page/duel-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/** One duel gives several pictures. */
type Story = (page: Page, shoot: (name: string) => Promise<void>) => Promise<void>;

/**
 * The key names the test, as in `battle-plain`, while `shoot` names the pictures, as in
 * `battle-first`. All stories share that prefix, so a picture's name must be unique across all of
 * them, or one would replace the other.
 */
const stories: Readonly<Record<string, readonly [left: string, right: string, tell: Story]>> = {
  plain: [
    '格沃特普雷（霜裂巡礼）',
    '芬斯卓卡德（维林）',
    async (page, shoot) => {
      await shoot('first');
      await showPane(page, '战斗倾向', '.duel-interaction');
      await shoot('tactics');
      await showPane(page, '手牌与先手', '.duel-arena');
      await playRound(page);
      await playRound(page);
      await shoot('round');
      await showPane(page, '状态栏', '.duel-battle-support-grid');
      await shoot('status');
      await showPane(page, '战斗倾向', '.duel-interaction');
      await shoot('course');
      await showPane(page, '战报', '.duel-native-report-pane');
      await page.getByText('战斗日志').click();
      await shoot('report');
      await showPane(page, '手牌与先手', '.duel-arena');
      await playToTheEnd(page);
      await shoot('result');
      // The duel is already over here. Overwriting its winner shows a draw without playing until
      // one happens, and leaves the true result in the picture before.
      await prepareBattle(page, (battle) => {
        battle.winnerSide = 'draw';
      });
      await shoot('draw');
      await page.locator('.duel-last-edge button').click();
      await page.locator('.duel-result').scrollIntoViewIfNeeded();
      await shoot('left');
    },
  ],
  trial: [
    '布拉文奥斯凯（霜裂巡礼）',
    '芬斯卓卡德（维林）',
    async (page, shoot) => {
      await openOwnDomain(page);
      await playRound(page, undefined, /证据|指控/);
      await shoot('trial');
      await showPane(page, '状态栏', '.duel-battle-support-grid');
      await shoot('trial-status');
    },
  ],
  jackpot: [
    '德罗维伊斯',
    '芬斯卓卡德（维林）',
    async (page, shoot) => {
      await openOwnDomain(page);
      await playRound(page, undefined, /演出/);
      await shoot('jackpot');
    },
  ],
  domains: [
    '达弗雷伊斯（霜裂巡礼）',
    '弗尔布（维林）',
    async (page, shoot) => {
      await openOwnDomain(page);
      await shoot('domains');
      // The class stays on the body, so both pictures after this are dark. The light one has to be
      // taken first.
      await page.evaluate(() => document.body.classList.add('duel-theme-dark'));
      await playRound(page, undefined, /萨洛芬|莫蒂拉/);
      await shoot('units-dark');
      await showPane(page, '状态栏', '.duel-battlefield-units');
      await shoot('units-status');
    },
  ],
  blood: [
    '阿布雷（维林/霜裂巡礼）',
    '摩沃恩（维林）',
    async (page, shoot) => {
      // Either wording will do, and `:enabled` passes over actions that cannot be taken now. Of
      // several that remain, the last is pressed.
      await page
        .locator('[data-duel-action]:enabled', { hasText: /血铸咒力|咒力化血/ })
        .last()
        .click();
      await shoot('blood');
      await playToTheEnd(page);
      await shoot('lost');
    },
  ],
  spectator: [
    '格沃特普雷（霜裂巡礼）',
    '布拉斯（维林）',
    async (page, shoot) => {
      await seatOnline(page, 'spectator');
      await showLockedCards(page);
      // A miss cannot be counted on in play, so its floating text is put into the battle by hand.
      await prepareBattle(page, (battle) => {
        battle.floatingCombatText = {
          text: '未命中！',
          type: 'miss',
          side: 'right',
          createdAt: 0,
          expiresAt: 0,
        };
      });
      // Holds every movement at 400 ms, or the pause in `shoot` would let the text float away
      // before the picture. It must follow `prepareBattle`, since `getAnimations` lists only what
      // exists at the time of the call.
      await page.evaluate(() => {
        for (const movement of document.getAnimations()) {
          movement.pause();
          movement.currentTime = 400;
        }
      });
      await shoot('spectator');
    },
  ],
};

/** A phone has a tab for it, a desktop is scrolled there. */
async function showPane(page: Page, tab: string, pane: string): Promise<void> {
  // `isVisible` answers at once without waiting, so the battle must already be drawn when this is
  // called.
  if (await viewTab(page, tab).isVisible()) await viewTab(page, tab).click();
  if (tab === '手牌与先手' && (await page.getByText('恢复双栏').isVisible()))
    await page.getByText('恢复双栏').click();
  // Asked again after the clicks above. Where the tab can be seen, its press was enough; where it
  // is hidden or absent, the pane is scrolled to instead.
  if (await viewTab(page, tab).isHidden())
    await page.locator(pane).evaluate((element) => element.scrollIntoView());
}

// Each story has a page and a duel of its own, so one that fails does not keep the others from
// being drawn.
for (const [story, [left, right, tell]] of Object.entries(stories))
  test(`battle-${story}`, async ({ page }) => {
    await startDuel(page, { left, right, difficulty: 'easy' });
    await tell(page, async (name) => {
      await page.waitForTimeout(1200);
      await takePicture(page, `battle-${name}`);
    });
  });
