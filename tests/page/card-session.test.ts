// A card that the tab remembers.
import { expect, test } from './page-test.ts';

test('the holder of a card stays in after a reload, with the characters that he has stored', async ({
  page,
}) => {
  const payload = { nickname: '末班车', ownerId: 'o1', characters: [{ characterId: 'c1', name: '站务员' }] };
  await page.addInitScript(
    (stored) => {
      sessionStorage['vesk-login-card-session-v1'] ??= stored;
    },
    JSON.stringify({ mode: 'login-card', payload, gateDismissed: true }),
  );
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await expect(page.locator('#loginCardGate')).toBeHidden();

  // As heavy as fifteen characters with full hands: too much for the tab in the card's own form.
  const store = "VeskLoginCard.addCharacterExportPayload({ name: '检票员', history: 'x'.repeat(1600000) })";
  expect(await page.evaluate(store)).toMatchObject({ ok: true, characterCount: 2 });
  await page.reload();
  await expect(page.locator('#loginCardGate')).toBeHidden();
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  for (const name of ['站务员', '检票员'])
    await expect(page.locator('option', { hasText: name }).first()).toBeAttached();
});
