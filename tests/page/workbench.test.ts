// Characters of one's own: written, imported, edited, and taken into a duel.

import type { Page } from '@playwright/test';
import { saveLifeAt } from '../../scripts/lives/saved-life.ts';
import { playRound, readBattle } from './battle-player.ts';
import { openBattlePage } from './duel-player.ts';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';
import { expectSoundScreen } from './screen-check.ts';
import {
  fightFromWorkbench,
  goToWorkbench,
  makeCharacter,
  openWorkbench,
  unfold,
  writeCard,
  writeCharacter,
} from './workbench-player.ts';

/**
 * The name must match in full, so that a button whose longer label contains it is not found as
 * well.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const answer = (page: Page) => page.locator('#duelCustomAccessStatus');
/**
 * Only rows with a button count, which leaves out a row that holds nothing but text.
 */
const entries = (page: Page) => page.locator('#duelCustomList li:has(button)');
/**
 * Called at the start of a test, it ends that test as skipped on screens narrower than 900, and
 * also where no viewport size is set.
 */
const onOneScreen = (page: Page) => test.skip((page.viewportSize()?.width ?? 0) < 900);

/**
 * Must be called before the first step that may raise a dialog. The array keeps growing after it
 * is returned, so tests compare it as a whole at the end. Each dialog is accepted, since an open
 * one would hold up the page; a question asked that way is thereby answered with yes.
 */
function collectAlerts(page: Page): string[] {
  const alerts: string[] = [];
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    void dialog.accept();
  });
  return alerts;
}

/**
 * Answers a copy of the form as plain data, so two readings taken at different times can be
 * compared with `toEqual`.
 */
const readForm = (page: Page) => page.evaluate('VeskCharacter.get("readCustomDuelForm")()');

/**
 * The section is unfolded first because a folded field cannot be filled; `unfold` leaves an open
 * one as it is, so pasting several times works.
 */
async function paste(page: Page, text: string): Promise<void> {
  await unfold(page, '转盘导出数据导入');
  await page.locator('#duelWheelImportData').fill(text);
  await press(page, '导入到自定义角色');
}

test('a newcomer writes two cards from the examples and fights with them', async ({ page }) => {
  const alerts = collectAlerts(page);
  await openWorkbench(page);
  await press(page, '加入角色池');
  expect(alerts).toEqual(['请先填写自定义角色名字。']);
  await expect(page.locator('.workbench .field.wrong em')).toBeInViewport();

  // The lowest of the grades used here together with two EX values and two cards goes over the
  // budget. That is what the refusal below needs; with `grade2` the same character fits.
  await writeCharacter(page, { name: '岚', choices: { 显性等级: 'support', 体质: 'EX', 体术: 'EX' } });
  for (const [name, example] of [
    ['点火', '敌方状态与承伤'],
    ['蓄势', '增加计数'],
  ] as const) {
    await page.getByLabel('手札名称').fill(name);
    await page.locator('#duelCustomHandDamage').fill('30');
    await press(page, example);
    // No effect is typed here: the text comes from the example button, and it is turned into an
    // effect before the card is added.
    await page.locator('#duelCustomEffectNormalizeBtn').click();
    await press(page, '加入特殊手札');
  }
  await expect(page.locator('#duelCustomBudget')).toContainText('超出总预算');
  await expectSoundScreen(page, 'workbench');
  await press(page, '加入角色池');
  await expect(answer(page)).toContainText('无法保存：角色总预算');
  await expect(answer(page)).toBeInViewport();

  await page.locator('#duelCustomGrade').selectOption('grade2');
  // The refusal has to vanish as soon as the grade changes, or it would speak of a form that is no
  // longer there.
  await expect(answer(page)).toBeEmpty();
  // A card with this name is accepted into the form with a notice, but left out on saving. That is
  // why the pool lists two cards further down, although three were written.
  await writeCard(page, { name: '领域展开' });
  await expect(answer(page)).toContainText('手札“领域展开”用了领域的名字，不随角色保存');
  await expect(answer(page)).toBeInViewport();
  await press(page, '加入角色池');
  await expect(answer(page)).toContainText(/已加入角色池.*不随角色保存/);
  // Saving the same character again adds no second entry; the answer says that it is already
  // there.
  await press(page, '加入角色池');
  await expect(answer(page)).toContainText('岚 和手札已在角色池里');
  await expect(entries(page)).toContainText('特殊手札 2 张 · 标签 无');
  await expect(page.getByRole('button', { name: '去单人对战' })).toBeInViewport();
  await fightFromWorkbench(page);
  await playRound(page, undefined, /蓄势/);
  await expect(page.locator('#duelBattle')).toContainText('瑟珀球');
  await expect(page.locator('#duelBattle')).toContainText('点火');
});

test('a character is edited, stored, imported again and removed, and its markup stays text', async ({
  page,
}) => {
  onOneScreen(page);
  // If a page put this in as HTML, the image would fail to load and raise an alert. It would then
  // show up in two places: among the alerts compared at the end, and in the count of such images.
  const MARKUP = '<img src=x onerror=alert(1)>';
  const alerts = collectAlerts(page);
  await openWorkbench(page);
  await unfold(page, '术式与随身物');
  for (const field of ['Technique', 'Domain', 'Tools', 'Traits', 'Resource', 'Notes'])
    await page.locator(`#duelCustom${field}`).fill(MARKUP);
  await unfold(page, '定义库组装面板');
  await page.locator('#duelCustomResourceTags').selectOption('咒灵库存');
  const id = await makeCharacter(page, { name: MARKUP, cards: [{ name: `牌${MARKUP}`, summary: MARKUP }] });
  // Evaluated as a string because the runtime is a global of the page. The cards come back as
  // copies, so `saved` does not change with the pool.
  const readPool = () =>
    page.evaluate<object[]>('VeskDuelRuntime.getDuelCharacterCards().filter((c) => c.customDuel)');
  const saved = await readPool();

  // Unsaved changes, made so that 编辑 has to ask before it replaces the form. An empty list takes
  // every tag away.
  await page.locator('#duelCustomName').fill('别人');
  await page.locator('#duelCustomResourceTags').selectOption([]);
  await entries(page).getByRole('button', { name: '编辑' }).click();
  await press(page, '不要了，换上');
  const budget = await page.locator('#duelCustomBudget').textContent();
  const data = await receive(page, () => press(page, '导出卡牌数据'));
  expect(JSON.parse(String(data.buffer)).cards).toHaveLength(1);
  await expect(answer(page)).toHaveText('已导出 1 张卡牌和角色结构；校验通过。');
  await press(page, '保存角色');
  // Nothing was edited after the character was loaded, so saving must give back the very same
  // entry: what the form cannot hold would be lost here.
  expect(await readPool()).toEqual(saved);

  await press(page, '存入登陆卡');
  await expect(answer(page)).toContainText('请先用登录卡 PNG 登录');
  await page.getByRole('button', { name: /忘了吧/ }).click(); // at the gate, where guests get a card
  // Takes the place of the page's own object: it reports a login and keeps the payload as JSON in
  // `stored`, from where the test fetches it.
  await page.evaluate(`globalThis.VeskLoginCard = {
    hasLogin: () => true,
    addCharacterExportPayload: async (payload) => ((globalThis.stored = JSON.stringify(payload)), { ok: true }),
  }`);
  await press(page, '存入登陆卡');
  await expect(answer(page)).toContainText('已存入登录卡');
  // What was stored goes back in as an uploaded file, made in memory. The same budget and a second
  // entry then show that nothing was lost on the round trip.
  const buffer = Buffer.from(await page.evaluate<string>('stored'));
  await page
    .locator('#duelWheelImportFile')
    .setInputFiles({ name: '岚.json', mimeType: 'application/json', buffer });
  await expect(page.locator('#duelWheelImportStatus')).toContainText('已读取文件：岚.json');
  await press(page, '导入到自定义角色');
  await expect(page.locator('#duelCustomBudget')).toHaveText(budget ?? '');
  await press(page, '加入角色池');
  await expect(entries(page)).toHaveCount(2);

  // The twin has taken the other side; asked for, the first changes places with it.
  await entries(page).first().getByRole('button', { name: '对方' }).click();
  await expect(page.locator('#duelRightSelect')).toHaveValue(id);
  await fightFromWorkbench(page);
  await playRound(page, undefined, /onerror/);
  // The log is compared as JSON text. The markup contains neither quotes nor backslashes, so it
  // appears there unchanged.
  expect(await readBattle(page, ({ resourceLog }) => JSON.stringify(resourceLog))).toContain(MARKUP);
  // The event is sent straight to the element, so it need not be in view or uncovered as a real
  // click would require.
  await page.getByText('战斗日志').dispatchEvent('click');
  await expect(page.locator('img[src="x"]')).toHaveCount(0);

  await page.locator('.tab[data-tab="characterArena"]').dispatchEvent('click');
  await entries(page).first().getByRole('button', { name: '编辑' }).click();
  // Deleted while it is open in the form. The button must return from saving to adding, and the
  // duel in which the character fought must be gone.
  await entries(page).first().getByRole('button', { name: '删除' }).click();
  await expect(page.locator('#duelCustomAddBtn')).toHaveText('加入角色池');
  expect(await page.evaluate('VeskDuelRuntime.getDuelBattle()')).toBeNull();
  await press(page, '清空自定义');
  await expect(page.locator('#duelCustomList')).toHaveText('暂无自定义角色。');
  // Clearing the list warns once. Any further message, such as one raised by the markup, would
  // break this comparison.
  expect(alerts).toEqual(['记得导出登录卡！否则你的角色就消失了！']);
});

test('a life, its code and a chat message become fighters; what is broken changes nothing', async ({
  page,
}) => {
  onOneScreen(page);
  const alerts = collectAlerts(page);
  await openWorkbench(page, { life: saveLifeAt(({ type }) => type === 'end') });
  await press(page, '读取当前转盘');
  await expect(answer(page)).toContainText('已读取当前转盘结果：战力导入');
  // What the life gives when read directly is the measure for the code and the chat message below,
  // which must fill the form in the same way.
  const ofLife = await readForm(page);
  await press(page, '加入角色池');
  await expect(page.locator('#duelCustomTechnique'), 'the next character would inherit it').toBeVisible();

  await page.getByRole('button', { name: /^结果/ }).click();
  await page.locator('#combatExportBtn').dispatchEvent('click');
  // The code runs up to the next white space. The same pattern of text is later cut, put in lower
  // case and wrapped in a sentence.
  const code = /VESKCP1\.\S+/.exec(await page.locator('#exportBox').inputValue())?.[0] ?? '';
  // Polled because the message may come a moment after the click. It must be in before the broken
  // imports add theirs.
  await expect.poll(() => alerts.length).toBe(1);
  await goToWorkbench(page);
  await writeCharacter(page, { name: '原样', choices: { 体质: 'E-' }, cards: [{ name: '留着' }] });
  const written = await readForm(page);
  // Three inputs that cannot be read: a code without its last nine characters, a list that is no
  // export, and JSON that lacks nearly everything. Each raises one alert.
  for (const broken of [code.slice(0, -9), '# 一生\n1. 术师', '{"hp":1}']) await paste(page, broken);
  await unfold(page, '战力编码导入');
  await page.locator('#duelImportCode').fill(code.toLowerCase());
  await press(page, '解码到角色卡');
  // One from the export, three from the pasted texts and one from the code in lower case make
  // five.
  expect(alerts).toHaveLength(5);
  await paste(page, code);
  await press(page, '先留着');
  // Covers both cases at once: neither the broken inputs nor a good code that was declined may
  // have touched the unsaved form.
  expect(await readForm(page)).toEqual(written);

  await page.locator('#duelImportCode').fill(code);
  await press(page, '解码到角色卡');
  await press(page, '不要了，换上');
  await expect(answer(page)).toHaveText(/^已解码：.+；战力 \d/);
  expect(await readForm(page)).toEqual(ofLife);
  await press(page, '加入角色池');
  // Makes the form differ from what was just saved, so that the next import asks again before
  // replacing it.
  await page.locator('#duelCustomName').fill('');
  await paste(page, `你看我抽的这个 ${code} 厉害吧`);
  await press(page, '不要了，换上');
  expect(await readForm(page)).toEqual(ofLife);
  const save = page.locator('#duelCustomAddBtn');
  await save.dblclick();
  await entries(page).last().getByRole('button', { name: '编辑' }).click();
  await save.dblclick();
  await expect(answer(page)).toContainText('已在角色池里');
  // One entry was added after reading the life, one after decoding and one by the first double
  // click. Neither its second click nor the double click on the edited entry may add a fourth.
  await expect(entries(page)).toHaveCount(3);
  await fightFromWorkbench(page);
  await playRound(page);
  expect(await readBattle(page, ({ left, right }) => [left.name, right.name].join())).toMatch(
    /战力导入.*战力导入/,
  );
});

test('the encyclopedia floats over the workbench, and the duel tab keeps its page', async ({ page }) => {
  onOneScreen(page);
  await openWorkbench(page);
  await openBattlePage(page, '情报档案');
  await press(page, '打开手札百科');
  await press(page, '悬浮窗阅读');
  await goToWorkbench(page);
  const book = page.locator('#customHandEncyclopedia');
  await book.getByText('完整阅读模式').hover();
  await page.mouse.down();
  await page.mouse.move(0, 0);
  await page.mouse.up();
  // Dragged to the very corner, the window stops 8 from the left and 72 from the top and keeps its
  // size.
  expect(await book.boundingBox()).toEqual({ x: 8, y: 72, width: 640, height: 520 });

  await press(page, '回到档案阅读');
  await expect(book).toBeHidden();
  await page.locator('.tab[data-tab="duel"]').click();
  await expect(book).toBeVisible();
  await press(page, '收起手札百科');
  await expect(book).toBeHidden();
  await press(page, '去工作台写一张');
  await expect(page.locator('#duelCustomName')).toBeVisible();
});

test('in debug mode a special term is added, named by a character, and deleted', async ({ page }) => {
  onOneScreen(page);
  const alerts = collectAlerts(page);
  await openWorkbench(page);
  await page.evaluate(() => document.body.classList.add('debug-mode'));
  await unfold(page, '对战特殊词条');
  await page.locator('#duelSpecialTermName').fill('耐活');
  await page.locator('#duelSpecialTermDefinition').fill('不会死亡');
  await press(page, '加入词条');
  // The term is refused without its rounds and the focus moves to the missing field, so the 3
  // below is typed without a click.
  expect(alerts).toEqual(['耐活/不死类词条需要填写保护回合数。']);
  await expect(page.locator('#duelSpecialTermRounds')).toBeFocused();
  await page.keyboard.type('3');
  await press(page, '加入词条');

  await unfold(page, '定义库组装面板');
  await unfold(page, '术式与随身物');
  // Two kinds of separator and a repeated word: the result is split at both, each word is kept
  // once, and the chosen tag is added at the end, all joined by 、.
  await page.locator('#duelCustomTraits').fill('耐活，胆小;胆小');
  await page.locator('#duelCustomAdvancedTags').selectOption('反转术式');
  await press(page, '应用选择到角色卡');
  await expect(page.locator('#duelCustomTraits')).toHaveValue('耐活、胆小、反转术式');
  await makeCharacter(page, { name: '岚' });
  // The character only names the term; the three rounds come from its definition. Once that is
  // deleted, the card must stop showing them.
  await expect(page.locator('#duelCards')).toContainText('耐活（3回合）');
  await page.locator('#duelSpecialTermList').getByRole('button', { name: '删除' }).click();
  await expect(page.locator('#duelCards')).not.toContainText('耐活（3回合）');
});
