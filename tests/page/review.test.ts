// An administrator looks behind the wheel: from the one-time address of the server to the map of the flow.
import { isPhone, pressInBar, switchDebugMode, test } from './admin-player.ts';
import { expect } from './page-test.ts';
import { FAST, openWheel } from './wheel-player.ts';

test('without a session the debug mode stays closed', async ({ page, watch }) => {
  watch.expected.push('/api/admin/auth');
  await openWheel(page);
  // This listener accepts every dialog, so the switch is not blocked by one. The wait below only
  // picks up the first of them to read its message.
  page.on('dialog', (dialog) => dialog.accept());
  const refusal = page.waitForEvent('dialog');
  await switchDebugMode(page);
  expect((await refusal).message()).toBe('请先在监控器登录管理员账号；调试模式仍保持关闭。');
  await expect(page.getByLabel('启用调试模式')).not.toBeChecked();
  // On a phone the button looked for next lies behind this one; the wide screen shows it at once.
  if (isPhone(page)) await page.getByRole('button', { name: '更多' }).click();
  await expect(page.getByRole('button', { name: /更新日志/ })).toBeVisible();
  await expect(page.locator('.debug-tab').first()).toBeHidden();
});

test('the key chord brings the switch of the debug mode into the bar', async ({ page, entrance }) => {
  test.skip(isPhone(page));
  // page.request shares its cookies with the page, so what this address sets counts for the page
  // that is opened afterwards.
  await page.request.get(entrance);
  await openWheel(page);
  await page.keyboard.press('Control+Shift+D');
  // The chord must also move the focus to the switch, because the space bar below acts on whatever
  // has the focus.
  await expect(page.getByLabel('调试模式', { exact: true })).toBeFocused();
  await page.keyboard.press('Space');
  await expect(page.locator('.debug-tab').first()).toBeVisible();
});

test('an administrator names the next result, adds an option, and finds both ways on the map', async ({
  page,
  entrance,
}) => {
  await page.request.get(entrance);
  await openWheel(page, { settings: FAST });
  await switchDebugMode(page);
  await expect(page.getByLabel('启用调试模式')).toBeChecked();
  await page.getByRole('button', { name: '关闭', exact: true }).first().click();

  await page.getByText('调试本次抽取').click();
  await page.getByLabel('词条文本').fill('检票员');
  await page.getByRole('button', { name: '新增词条' }).click();
  await expect(page.getByText('已新增调试词条。')).toBeVisible();
  // The option added just before is offered here with its weight. Naming it takes the chance out
  // of the next draw, so the result can be checked by its text.
  await page.getByLabel('指定下次抽取').selectOption({ label: '检票员（权重 1）' });
  await page.getByRole('button', { name: '抽取', exact: true }).click();
  await expect(page.locator('#resultLog')).toContainText('检票员');

  await pressInBar(page, /^路线图谱/);
  const map = page.getByRole('region', { name: '流程路线图谱' });
  // The name can stand on the map more than once, so the first is taken.
  await expect(map.getByText('科兰迪决战', { exact: true }).first()).toBeVisible();
  await page.getByRole('button', { name: '110%' }).click();
  // Read in the page each time it is called: first the distance from the left, then from the top.
  const position = () => map.evaluate((it) => [it.scrollLeft, it.scrollTop]);
  await page.getByRole('button', { name: '左上' }).click();
  // A known starting point. The checks below compare with it, so the map must really be in its
  // corner.
  expect(await position()).toEqual([0, 0]);
  await map.press('ArrowRight');
  const [before = 0] = await position();
  // One arrow key moves the map by about 240 pixels. One pixel less is accepted, since a scroll
  // position need not be a whole number: 239.5 would pass.
  expect(before).toBeGreaterThanOrEqual(240 - 1);
  await map.hover({ position: { x: 200, y: 100 } });
  await page.mouse.down();
  // Drags from a point inside the map to the corner of the window. Pulling the content to the left
  // uncovers what lies to the right, so scrollLeft must grow. The four steps send moves on the
  // way, as a hand would.
  await page.mouse.move(0, 0, { steps: 4 });
  await page.mouse.up();
  expect((await position())[0]).toBeGreaterThan(before);

  // The same switch, used a second time, turns the mode off; the page must then return to the
  // wheel and hide its debug tabs.
  await switchDebugMode(page);
  await expect(page.locator('#run')).toHaveClass(/active/);
  await expect(page.locator('.debug-tab').first()).toBeHidden();
});
