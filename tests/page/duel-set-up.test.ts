// Before a duel, in a real browser: the way in, the two fighters, and the look.
import { openBattlePage, openDuel } from './duel-player.ts';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';

const [STAR, VOLCANO] = ['格沃特普雷（霜裂巡礼）', '布拉斯（维林）'];

test('the home page leads to two fighters who can change sides, with the start under the thumb', async ({
  page,
}) => {
  await openDuel(page, { left: STAR, right: VOLCANO });
  await openBattlePage(page, '对战首页');
  await expect(page.locator('#duelStartBtn')).toBeHidden();
  // A name matches by part unless exact is set, and 开始单人对战 contains these words too.
  await page.getByRole('button', { name: '单人对战', exact: true }).click();

  const names = page.locator('#duelSummary h2');
  // A list compares number and order, so this also proves that there are just two headings, the
  // player's own first.
  await expect(names).toHaveText([STAR, VOLCANO]);
  await page.getByRole('button', { name: '交换双方' }).click();
  await expect(names).toHaveText([VOLCANO, STAR]);
  await expect(page.locator('#duelStartBtn')).toBeInViewport({ ratio: 1 });

  // The unseen selects must lie exactly where the names are read.
  for (const [index, label] of ['我方角色', '对方角色'].entries())
    expect(await page.getByLabel(label).boundingBox()).toEqual(await names.nth(index).boundingBox());
});

test('a page opens at its top, wherever the last one was left', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await openDuel(page);
  // Playwright scrolls an element into view before it clicks, which on this low screen moves the
  // page away from its top.
  await page.getByText('面板评级数值区间表').click();
  await openBattlePage(page, '对战设置');
  await expect(page.getByRole('heading', { name: '对战设置' })).toBeInViewport();
});

test('the downloaded sample is a skin that can be imported, and it is worn on the next visit', async ({
  page,
}) => {
  await openDuel(page);
  await openBattlePage(page, '对战设置');
  const skin = await receive(page, () => page.getByRole('button', { name: '下载皮肤格式要求' }).click());
  expect(skin.name).toBe('vesk-duel-card-skin-format.json');
  // The file goes back in just as it was received, with the type added that an upload needs.
  await page.getByLabel('导入自制皮肤 JSON').setInputFiles({ ...skin, mimeType: 'application/json' });
  await expect(page.locator('#duelVisualSettingsStatus')).toHaveText(
    '已导入自定义皮肤：我的自制玄契对战卡面',
  );

  // A reload drops whatever was held in memory, so the colour below can come only from a skin that
  // was stored.
  await page.reload();
  await openBattlePage(page, '对战设置');
  await expect(page.getByText('术式专属')).toHaveCSS('color', 'rgb(244, 199, 170)');
});

test('a window of 900 px shows every tab of the bar whole, on one line', async ({ page, isMobile }) => {
  test.skip(isMobile);
  await page.setViewportSize({ width: 900, height: 700 });
  await openDuel(page);
  // The widest case is made by hand: hidden tabs are shown and the result count gets three digits.
  await page.locator('.tabs').evaluate((tabs) => {
    for (const hidden of tabs.querySelectorAll('[hidden]')) hidden.removeAttribute('hidden');
    tabs.querySelector('#resultCount')?.append('125');
  });
  // all() does not wait, it takes the buttons that are visible now. So it has to come after the
  // hidden ones were shown.
  for (const button of await page.locator('.topbar button:visible').all())
    await expect(button).toBeInViewport({ ratio: 0.99 });
  // A second line of tabs would make the bar higher than this.
  await expect(page.locator('.topbar')).toHaveCSS('height', '56px');
});

test('in large letters a phone keeps the note beside the words of the yellow bar', async ({
  page,
  isMobile,
}) => {
  test.skip(!isMobile);
  await openDuel(page);
  // Sizes in rem grow with it: at the usual 16 px, 1rem becomes 24 px.
  await page.addStyleTag({ content: ':root { font-size: 150% }' });
  const [words, note] = await page.locator('.duel-start > *').evaluateAll((parts) =>
    parts.map((part) => {
      // A range measures the text itself. The element's box may be wider than its words and would
      // say little about where they end.
      const text = document.createRange();
      text.selectNodeContents(part);
      const { left, right } = text.getBoundingClientRect();
      return { left, right };
    }),
  );
  // Beside means that the note starts to the right of where the words end; below them it would
  // start further left. If the words are missing, Infinity makes the check fail instead of
  // passing.
  expect(note?.left).toBeGreaterThan(words?.right ?? Number.POSITIVE_INFINITY);
});
