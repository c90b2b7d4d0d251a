// The two cards that ask before they are played, as they are shipped.
import type { Page } from '@playwright/test';
import { click, edgeOf, nextFrame, playRound, prepareBattle, readBattle } from './battle-player.ts';
import { startDuel } from './duel-player.ts';
import { expect, test } from './page-test.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

const PATIENCE = 15;

/** Nobody falls or tires meanwhile, and no card that is waited for is thrown away. */
async function playUntilOpen(page: Page, id: string, meanwhile: RegExp, ready = async () => true) {
  // Locators are looked up anew at each use, so these two, made once, also fit the hands of later
  // rounds.
  const card = page.locator(`[data-duel-action="${id}"]:enabled`);
  const others = page
    .locator(`.duel-hand-card:not([data-duel-card-id="${id}"])`)
    .filter({ hasNotText: meanwhile })
    .locator('[data-duel-discard]:enabled');
  for (let round = 0; round < PATIENCE; round++) {
    await prepareBattle(page, ({ resourceState: { p1, p2 }, battlefieldUnits = [] }) => {
      // The missing 100 leave room for a healing to show; with full life it could not raise hp.
      Object.assign(p1, { hp: p1.maxHp - 100, ce: p1.maxCe });
      p2.hp = p2.maxHp;
      // Units at 0 stay down. Filling them up too would bring the fallen back and spoil a count of
      // those standing.
      for (const unit of battlefieldUnits) if (unit.hp > 0) unit.hp = unit.maxHp;
    });
    // One ticket goes per pass, until the panel no longer asks for discards. The frame in between
    // lets the hand be redrawn before it is counted again.
    while (await page.locator('.duel-action-panel.discarding').count()) {
      await click(others.first());
      await nextFrame(page);
    }
    // Looked at after the discards and before the round, so the card is returned while it can
    // still be played from this hand.
    if ((await card.count()) > 0 && (await ready())) return card;
    await playRound(page, click, meanwhile);
  }
  throw new Error(`${id} does not come.`);
}

async function start(page: Page, left: string): Promise<void> {
  await startDuel(page, { left, right: '威克霍维（剧情开始）', difficulty: 'easy' });
}

test('only the curses that stay chosen are fused', async ({ page }) => {
  await start(page, '瓦诺斯伊梅（0卷）');
  const standing = () =>
    readBattle(
      page,
      ({ battlefieldUnits = [] }) =>
        battlefieldUnits.filter(({ side, hp }) => side === 'left' && hp > 0).length,
    );
  const summons = /^\s*(奥洛佩|希瑟莉|化身卢内瓦|\S+号柜)/;
  // Having the card is not enough: the picker below counts out of 3, so three units must stand on
  // the left first.
  const card = await playUntilOpen(page, 'maximum_pomberly', summons, async () => (await standing()) === 3);
  const picker = page.locator('#duelCursePicker');
  const press = (name: string) => picker.getByRole('button', { name }).first().click();

  await card.click();
  // Cancelling must leave the card in the hand, since the same card is pressed again right after.
  await press('取消');
  await expect(picker).toHaveCount(0);
  await card.click();
  // A pressed button no longer reads 已投入, so the first match is another curse each time: 3 chosen
  // become 2, 1 and 0.
  for (const left of [2, 1, 0]) {
    await press('已投入');
    await expect(picker).toContainText(`已选 ${left} / 3`);
  }
  await expect(picker.getByText('确认融合')).toBeDisabled();
  await press('投入全部');
  await expect(picker).toContainText('已选 3 / 3');
  // One of the three is taken out again, so two are fused and 3 - 2 = 1 must be left standing at
  // the end.
  await press('已投入');
  await press('确认融合');
  await expect(page.locator('[data-duel-hand-undo]')).toHaveText('撤销：极之番-潘柏');
  await edgeOf(page).click();
  await expect.poll(standing).toBe(1);
});

test('healing goes to whom the select names', async ({ page }) => {
  await start(page, '奎隆伊斯蜜（0卷·完全显现）');
  const card = await playUntilOpen(page, 'reverse_cursed_technique_output', /体术打击/);
  const ownHp = () => readBattle(page, ({ resourceState }) => resourceState.p1.hp);
  const before = await ownHp();

  // The target is named before the card is pressed, and the ticket's own line must then repeat it.
  await page.getByLabel('外放目标').selectOption('__self__');
  await page.getByRole('button', { name: '投入 0 体势' }).click();
  await card.click();
  await expect(page.locator('p.duel-card-target')).toContainText('自己');
  await edgeOf(page).click();
  // Polled, because the round is still being played out after the press. The healing has to
  // outweigh any damage taken in it.
  await expect.poll(ownHp).toBeGreaterThan(before);
});
