// Cards written in words and in the effect editor, and what a duel makes of them.
import type { Page } from '@playwright/test';
import { click, discardOverflow, playRound, prepareBattle } from './battle-player.ts';
import { expect, test } from './page-test.ts';
import { fightFromWorkbench, makeCharacter, openWorkbench, unfold } from './workbench-player.ts';

test('a newcomer makes cards from the examples, and the duel plays what the workbench showed', async ({
  page,
}) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const status = page.locator('#duelCustomHandStatus');
  await openWorkbench(page);

  // Each row holds the card's name, the button of the example that fills in its words, and what
  // the workbench must recognise in them. The duel below is held to the same numbers.
  for (const [name, example, shown] of [
    ['点火', '敌方状态与承伤', /添加状态 命中后 · 敌方\s*灼烧 持续回合 2 承伤倍率 1.2/],
    ['蓄球', '增加计数', /瑟珀球 变化量 \+1 上限 3/],
    ['漏球', '减少计数', /瑟珀球 变化量 -1/],
  ] as const) {
    await page.getByLabel('手札名称').fill(name);
    await press(example);
    await press('整理并识别特殊效果');
    await expect(page.locator('[data-stop="1"] summary')).toHaveText(shown);
    await expect(page.locator('[data-stop="1"]')).toBeInViewport();
    await press('加入特殊手札');
    await expect(status).toHaveText(`已加入特殊手札：${name}`);
  }

  // The fourth card takes its effect from the editor instead of from words. It uses up two of the
  // counters that 蓄球 builds.
  await page.getByLabel('手札名称').fill('掷球');
  await unfold(page, '特殊效果编辑器');
  await page.getByLabel('效果工具').selectOption('consume_counter');
  await page.getByLabel('中文名称').fill('瑟珀球');
  await page.getByLabel('消耗层数').fill('2');
  await press('加入效果');
  // A damage of 200 breaks the budget, so the card is refused. The form keeps its other entries,
  // and lowering the damage alone is enough to add it.
  await page.locator('#duelCustomHandDamage').fill('200');
  await press('加入特殊手札');
  await expect(status).toHaveText('单牌预算 212.5 超过 medium 上限 108');
  await expect(status).toBeInViewport();
  await page.locator('#duelCustomHandDamage').fill('10');
  await press('加入特殊手札');

  await press('打开 AI 设计器');
  await page.keyboard.press('Escape');
  await expect(page.locator('#duelAiDesignerOpenBtn')).toBeFocused();

  await makeCharacter(page, { name: '岚' });
  await fightFromWorkbench(page);
  const counter = page.locator('.duel-special-counter-chip', { hasText: '瑟珀球' }).first();
  // The card is in the hand but cannot be played, as there are no counters to pay with.
  await waitForCard(page, '掷球');
  await expect(ticket(page, '掷球')).toBeDisabled();
  // The number is what is left after the card: 1, 2, 3, then still 3 at the upper limit, 2 after
  // losing one, and 0 after 掷球 takes two.
  for (const [card, left] of [
    ['蓄球', 1],
    ['蓄球', 2],
    ['蓄球', 3],
    ['蓄球', 3],
    ['漏球', 2],
    ['掷球', 0],
  ] as const) {
    await waitForCard(page, card);
    await playRound(page, click, new RegExp(card));
    // An empty list means that no such element may exist: at zero the chip disappears instead of
    // showing 0.
    await expect(counter).toHaveText(left > 0 ? `瑟珀球 ${left}` : []);
  }
  await waitForCard(page, '掷球');
  await expect(ticket(page, '掷球')).toBeDisabled();

  const burning = page.locator('.duel-status-tag', { hasText: '灼烧' });
  // The burn comes only with a hit, so the card is played up to six times until one lands.
  for (let blows = 0; blows < 6 && (await burning.count()) === 0; blows++) {
    await waitForCard(page, '点火');
    await playRound(page, click, /点火/);
  }
  await expect(burning.first()).toBeAttached();
  // The burn lasts 2 rounds, so two rounds without a card must clear it.
  for (let rounds = 0; rounds < 2; rounds++) await playRound(page, click, NOTHING);
  await expect(burning).toHaveCount(0);
});

/**
 * Matches no card's text, which makes playRound go on without playing one.
 */
const NOTHING = /^$/;

const ticket = (page: Page, name: string) => page.locator('[data-duel-action]', { hasText: name }).first();

/** Stands by until the card is dealt. Both fighters are kept fresh meanwhile. */
async function waitForCard(page: Page, name: string): Promise<void> {
  for (let round = 0; round < 20; round++) {
    // Done every round, so that neither fighter falls and the cost can be paid however long the
    // card takes to come.
    await prepareBattle(page, ({ resourceState: { p1, p2 } }) => {
      for (const side of [p1, p2]) Object.assign(side, { hp: side.maxHp, ce: side.maxCe, stability: 1 });
    });
    // Discarding comes before the look at the hand; otherwise the card that was found could still
    // be thrown away.
    await discardOverflow(page);
    if ((await ticket(page, name).count()) > 0) return;
    await playRound(page, click, NOTHING);
  }
  throw new Error(`${name} was never dealt.`);
}
