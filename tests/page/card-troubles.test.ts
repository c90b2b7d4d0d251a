// A login card off the usual way: an old file, and a server that is away.
import type { Page } from '@playwright/test';
import { sanitizeLoginCardPayload } from '../../game/login-card/payload.ts';
import { createBlankPngBytes, embedLoginPayloadInPng } from '../../game/login-card/png.ts';
import {
  enter,
  enterWithNewCard,
  openGate,
  openManager,
  showCard,
  sign,
  storeCharacter,
} from './card-player.ts';
import { expect, test } from './page-test.ts';

test.skip(({ isMobile }) => isMobile, 'the size of the screen is beside the point');

const press = (page: Page, name: string) => page.getByRole('button', { name }).first().click();

function oldCard(written: object) {
  const payload = sanitizeLoginCardPayload({ ownerId: `old-${Math.random()}`, ...written }, 0);
  const buffer = Buffer.from(embedLoginPayloadInPng(createBlankPngBytes(), payload, 0));
  return { name: 'old.png', mimeType: 'image/png', buffer };
}

test('an old card keeps its one token over a reload; another is read in the manager', async ({ page }) => {
  const file = oldCard({});
  await openGate(page);
  await showCard(page, file);
  await page.getByRole('button', { name: '取消', exact: true }).click();
  await page.reload();
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
  await showCard(page, file);
  await sign(page, '阿霜');
  await expect(page.locator('#loginCardStatus')).toContainText('请在进入后重新导出一次登录卡');
  await enter(page);

  await openManager(page);
  const other = oldCard({
    nickname: '阿岚',
    pointsProfile: { group: '德拉文' },
    characters: [{ name: '甲' }],
  });
  await page.locator('#loginCardManagerFileInput').setInputFiles(other);
  await expect(page.locator('#loginCardManagerStatus')).toContainText('已读取登录卡：阿岚。');
  await expect(page.locator('#loginCardStoredCount')).toHaveText('1/15');
  await expect(page.locator('#loginCardGate')).toBeHidden();
});

test('the editor takes JSON, and keeps an edit that the server did not take', async ({ page, watch }) => {
  watch.expected.push('/characters/');
  await enterWithNewCard(page);
  const id = await storeCharacter(page, { name: '站务员', cards: [{ name: '站稳' }] });
  await openManager(page);
  await press(page, '编辑面板');
  await page.getByText('角色 JSON 接口').click();
  const [box, line] = [page.locator('#loginCardEditJson'), page.locator('#loginCardCharacterEditorStatus')];
  for (const [text, answer] of [
    ['{', '角色 JSON 解析失败：'],
    ['[]', '角色 JSON 必须是对象。'],
    ['{"displayName":"<i>站长","characterId":"another"}', '已从 JSON 回填图形界面。'],
  ] as const) {
    await box.fill(text);
    await press(page, '从 JSON 回填图形界面');
    await expect(line).toContainText(answer);
  }
  await page.locator('#loginCardEditLoadout').fill('剪票钳');
  await press(page, '用图形界面刷新 JSON');
  expect(JSON.parse(await box.inputValue())).toMatchObject({ characterId: id, loadout: ['剪票钳'] });

  await page.route('**/api/login-cards/*/characters/*', (route) => route.abort(), { times: 1 });
  await press(page, '保存角色修改');
  await expect(line).toContainText(
    '登录卡服务器暂时不可用。这名角色已留在登录卡里，连上服务器后会自动补传。',
  );
  await press(page, '保存角色修改');
  await expect(page.locator('#loginCardManagerStatus')).toHaveText('已更新角色并自动覆写登录卡：<i>站长。');
  expect(await page.evaluate(`VeskLoginCard.ensureRankedCharacterAssessment('${id}')`)).toMatchObject({
    ok: true,
  });
});
