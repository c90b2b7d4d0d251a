// The escort against 德拉米, by its buttons: one answer from the panel, and one by a blow that is aimed past his sword.
import { characterOf } from '../../scripts/nights/characters.ts';
import { discardOverflow, edgeOf, readBattle } from './battle-player.ts';
import { startEncounter } from './night-player.ts';
import { expect, test } from './page-test.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

test('the supervisor is brought through', async ({ page }) => {
  // This change runs near the end of `prepareRun`, after `rideTo` and before `saveRun`, so the
  // page already finds the new card in the stored run.
  await startEncounter(page, 'manager_hunter', ({ party }) => {
    for (const member of party)
      if (member.id === 'player')
        Object.assign(member, {
          card: { ...characterOf({ character: 'strong' }), specialHandTags: [] },
          currentHp: null,
          maxHp: null,
        });
  });
  const panel = page.getByLabel('菲利安德拉米战斗机制');
  const counter = (name: string) => panel.getByRole('button', { name });
  // `next` is the round that the press leads to: `runRound(2)` ends round 1. The wait for its text
  // comes before the discard, so that the discard deals with the hand of the new round.
  const runRound = async (next: number) => {
    await edgeOf(page).click();
    await expect(panel).toContainText(`第${next}回合`);
    await discardOverflow(page);
  };

  await expect(panel.getByRole('img', { name: '辅助监督 体势 3/3' })).toBeVisible();
  await expect(page.locator('#duelBattle')).not.toContainText('奇迹储备 2');
  await expect(counter('压制手形刀柄咒具')).toBeInViewport({ ratio: 1 });
  await counter('压制手形刀柄咒具').click();
  await expect(counter('压制手形刀柄咒具')).toBeDisabled();
  await runRound(2);
  // The first answer took one point of stance, from 3/3 to 2/3.
  await expect(panel.getByRole('img', { name: '辅助监督 体势 2/3' })).toBeVisible();

  await expect(panel).toContainText('可用 · 用单体攻击并把目标设为菲利安德拉米');
  await counter('压制手形刀柄咒具').click();
  // A locator is looked up anew at each use, so the target and the press below reach the same card
  // only while it stays the first one with an enabled target select.
  const blow = page.locator('.duel-hand-card:has(select[data-duel-dravmire-target]:enabled)').first();
  await blow.getByLabel('本牌目标').selectOption('right');
  await blow.locator('[data-duel-action]').click({ position: { x: 40, y: 20 } });
  await expect(page.locator('p.duel-card-target')).toContainText('菲利安德拉米');
  await runRound(3);
  // The answer goal is ticked already, but the goal of three rounds stays open until the third
  // round is ended too.
  await expect(panel).toContainText('本场目标：○ 撑过3回合 · ✓ 至少回应1次德拉米意图');

  await counter('封锁出口').click();
  await counter('压制手形刀柄咒具').click();
  // The plain press replaces `runRound` here, because this one ends the battle and no fourth round
  // would appear to wait for.
  await edgeOf(page).click();
  await expect(page.locator('#velinModal')).toBeVisible();
  expect(await readBattle(page, ({ endReason }) => endReason)).toBe('velin_dravmire_escort_complete');
});

test('a small phone shows both answers, held sideways both fighters, and in large letters how the hunt stands', async ({
  page,
}) => {
  test.skip(test.info().project.name !== 'phone');
  await page.setViewportSize({ width: 360, height: 640 });
  await startEncounter(page, 'fenstrow_dravmire');
  for (const name of ['护住博斯特与斯佩罗', '压制手形刀柄咒具'])
    await expect(page.getByRole('button', { name })).toBeInViewport({ ratio: 1 });

  await page.setViewportSize({ width: 568, height: 320 });
  // `all()` does not wait for matches, so the battle must already be drawn; `startEncounter` has
  // waited for its stage.
  for (const number of await page.locator('.duel-power dd b').all())
    await expect(number).toBeInViewport({ ratio: 0.85 }); // all but the room below its digits

  await page.setViewportSize({ width: 390, height: 844 });
  // A larger root font scales only what is sized relative to it, which is why the readings are
  // measured again.
  await page.addStyleTag({ content: ':root { font-size: 150% }' });
  for (const reading of await page.locator('.boss-meter dd:nth-of-type(1)').all())
    await expect(reading).toBeInViewport({ ratio: 1 });
});
