// Lives drawn at the wheel, by hand and by keyboard, from the first question to the ticket at the end.
import type { Page } from '@playwright/test';
import type { CurrentTask } from '../../game/life-wheel/types.ts';
import { saveLifeAt } from '../../scripts/lives/saved-life.ts';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';
import { expectSoundScreen } from './screen-check.ts';
import { FAST, openWheel } from './wheel-player.ts';

/**
 * The width alone decides, so a desktop window of 899 counts as a phone and one of 900 does not.
 * Without a fixed viewport the width is taken as 0, which also makes it a phone.
 */
const isPhone = (page: Page): boolean => (page.viewportSize()?.width ?? 0) < 900;
const drawButton = (page: Page) => page.locator('#drawBtn');
const question = (page: Page) => page.locator('#currentTitle');
/**
 * Read once, without retrying: whoever calls it must first wait for something that shows the draw
 * is over, or the number may still be the old one.
 */
const resultCount = async (page: Page): Promise<number> =>
  Number(await page.locator('#resultCount').textContent());
/**
 * Makes the condition by which `saveLifeAt` picks the task to stop at. The title has to match
 * exactly, not in part.
 */
const asks =
  (title: string) =>
  (task: CurrentTask): boolean =>
    task.title === title;

/** Draws, and stops the page's time while the result is shown: it can be looked at for as long as that takes. */
async function drawAndHold(page: Page): Promise<void> {
  // Paused before the click, so that none of the draw's timers can run out between the checks
  // below. The page's time has to be earlier than this date, as the clock only moves forward.
  await page.clock.pauseAt(new Date('2026-11-01'));
  await drawButton(page).click();
  await expect(drawButton(page)).toHaveText('旋转中');
  await expect(drawButton(page)).toBeDisabled();
  // Fires what falls due within one second of the page's time. The spin must be shorter than that
  // and the hold must outlast it: with a spin of 600 and a hold of 5000 the clock stops at 1000,
  // inside the hold that lasts until 5600. The caller resumes the clock.
  await page.clock.runFor(1000);
}

test('a whole life is drawn, with a reload in the middle, and can be taken away', async ({ page }) => {
  // With the animation off, nothing waits for a movement that is not there.
  await openWheel(page, { settings: { ...FAST, animationEnabled: false } });
  const usesKeyboard = !isPhone(page);
  const ending = page.locator('.ending');
  // The last draw leaves an ending and no next question, so waiting for the enabled button alone
  // would run into the timeout there.
  const ready = page.locator('#drawBtn:enabled').or(ending);

  // `isVisible` answers at once, which is why every turn ends by waiting for `ready`. The bound of
  // 150 lets a life that never ends fail at the ending's heading below instead of going round
  // forever.
  for (let draws = 0; draws < 150 && !(await ending.isVisible()); draws += 1) {
    if (draws === 12) {
      // Title and count are kept as a pair: a reload that lost a result, or moved on by one, would
      // change at least one of them. The count is read only after `ready`, since it does not
      // retry.
      const before = [await question(page).textContent(), await resultCount(page)];
      await page.reload();
      await ready.waitFor();
      expect([await question(page).textContent(), await resultCount(page)]).toEqual(before);
      await expectSoundScreen(page, 'wheel');
    }
    if (!usesKeyboard) await drawButton(page).click();
    else {
      // The keyboard stays on the button from draw to draw.
      if (draws === 0 || draws === 12) await drawButton(page).focus();
      // Focus is set by hand only at the first draw and after the reload, which loses it. At every
      // other draw this fails if the page dropped the focus while the button was disabled.
      await expect(drawButton(page)).toBeFocused();
      await page.keyboard.press('Enter');
    }
    await ready.waitFor();
  }

  const count = await resultCount(page);
  expect(count).toBeGreaterThan(15);
  await expect(ending.getByRole('heading')).not.toBeEmpty();
  // The ticket carries one mark for each result of the life, so none may be missing or doubled.
  await expect(ending.locator('.life i')).toHaveCount(count);
  await expectSoundScreen(page, 'ending');
  const { name } = await receive(page, () => ending.getByRole('button', { name: '下载 MD' }).click());
  expect(name).toMatch(/\.md$/);

  await ending.getByRole('button', { name: '重启流程' }).click();
  // Waiting for the label comes first, because the count below is read only once.
  await expect(drawButton(page)).toHaveText('抽取');
  expect(await resultCount(page)).toBe(0);
});

test('one draw: the wheel turns to the drawn slice, which opens into the answer', async ({ page }) => {
  const life = saveLifeAt(asks('生得术式'));
  await openWheel(page, { life, settings: { ...FAST, spinDurationMs: 600, resultHoldMs: 5000 } });
  const before = await resultCount(page);
  await drawAndHold(page);

  const card = page.getByRole('status').filter({ hasText: '抽取结果' });
  await expect(card).toContainText('已记录，自动进入下一步。');
  await expect(card.getByRole('heading')).toBeInViewport();
  const drawn = page.locator('.wheel-slice.selected');
  await expect(drawn).toHaveCount(1);
  // However narrow, the drawn slice is the one under the nail.
  const isUnderNail = await drawn.evaluate((slice: SVGPathElement) => {
    // The rotor turns while the nail stands still, so the nail's place is turned back into the
    // slice's own coordinates. The centre is at 250, 250 and the point lies 200 above it. With the
    // rotor at 90 degrees, (0, -200) becomes (-200, 0), and the slice must cover (50, 250).
    const rotor = slice.closest<HTMLElement>('.wheel-rotor');
    const turn = new DOMMatrix(rotor?.style.transform).inverse();
    const { x, y } = turn.transformPoint(new DOMPoint(0, -200));
    return slice.isPointInFill(new DOMPoint(250 + x, 250 + y));
  });
  expect(isUnderNail).toBe(true);

  // Read while the clock still stands; once it runs, the card leaves after its hold and the
  // heading with it.
  const answer = (await card.getByRole('heading').textContent()) ?? '';
  await page.clock.resume();
  await expect(page.locator('#lastStop')).toHaveText(answer);
  expect(await resultCount(page)).toBe(before + 1);
});

test('a draw keeps its modes; leaving the wheel does not stop it, a restart does', async ({ page }) => {
  const life = saveLifeAt(asks('咒力总量'));
  // The spin is long enough to visit another page and come back before the wheel stops.
  await openWheel(page, { life, settings: { ...FAST, spinDurationMs: 1500 } });
  const modes = page.locator('[name="playMode"], [name="strengthDistributionMode"]');
  const press = (name: RegExp) => page.getByRole('button', { name }).first().click();
  const before = await resultCount(page);

  await drawButton(page).click();
  // Both choices of the play mode are locked while the wheel turns. Afterwards they are free
  // again, whereas the strength mode stays locked as long as the life has results.
  await expect(page.locator('[name="playMode"]:disabled')).toHaveCount(2);
  await press(/^结果/);
  await press(/^转盘/);
  await expect(question(page)).not.toHaveText('咒力总量');
  expect(await resultCount(page)).toBe(before + 1);
  await expect(page.locator('[name="playMode"]:disabled')).toHaveCount(0);
  await expect(page.locator('[name="strengthDistributionMode"]:disabled')).toHaveCount(2);

  // This second draw is left unfinished on purpose: the restart comes while the wheel still turns,
  // and its result must not land in the new life.
  await drawButton(page).click();
  await press(/^(转盘)?设置$/);
  await press(/^重启流程$/);
  await expect(question(page)).toHaveText('穿越后的初始身份');
  await page.waitForTimeout(1600); // the abandoned wheel would have stopped by now
  expect(await resultCount(page)).toBe(0);
  await expect(modes.and(page.locator(':disabled'))).toHaveCount(0);

  // The first result of a life settles by which table its strength is drawn.
  await drawButton(page).click();
  await expect(question(page)).not.toHaveText('穿越后的初始身份');
  await expect(page.locator('[name="strengthDistributionMode"]:disabled')).toHaveCount(2);
});

test('several draws in a row add up to one result', async ({ page }) => {
  const life = saveLifeAt(({ type, title }) => type === 'multiDraw' && title === '会哪个高级技巧', 14);
  await openWheel(page, { life, settings: { ...FAST, resultHoldMs: 700 } });
  await drawButton(page).click();
  // Looked for in every frame: the card leaves when its time is up.
  const last = await page.waitForFunction(() => {
    const card = document.getElementById('resultCard');
    // The back reference wants the same digit on both sides of the slash: 第 3/3 次结果 matches with a
    // total of 3, 第 2/3 次结果 does not. Until the last draw is shown `total` is undefined, and the
    // function is asked again in the next frame.
    const [, total] = /第 (\d)\/\1 次结果/.exec(card?.textContent ?? '') ?? [];
    const drawn = [...(card?.querySelectorAll('.drawn li') ?? [])].map((it) => it.textContent);
    return total && { total: Number(total), drawn };
  });
  const { total, drawn } = (await last.jsonValue()) || { total: 0, drawn: [] };
  expect(total).toBeGreaterThan(1);
  // A set drops duplicates, so this holds only if as many results were listed as announced and no
  // two are the same.
  expect(new Set(drawn).size).toBe(total);
  await expect(page.locator('#lastStop')).toHaveText(drawn.join('；'));
});

test('a choice leads off the road, and that line has an end of its own', async ({ page }) => {
  const life = saveLifeAt(({ type }) => type === 'choice');
  await openWheel(page, { life, settings: { ...FAST, animationEnabled: false } });
  await expect(drawButton(page)).toHaveText('随机选择');
  await page.getByRole('button', { name: /彩蛋池/ }).click();
  await expect(question(page)).toHaveText('彩蛋池');
  const ending = page.locator('.ending');
  // Every turn draws once and waits for the next question or the ending, because the visibility
  // check itself does not wait.
  while (!(await ending.isVisible())) {
    await drawButton(page).click();
    await page.locator('#drawBtn:enabled').or(ending).waitFor();
  }
  await expect(ending).toContainText('彩蛋线流程完成');
});

test('the grade is confirmed, and a death is told on its ticket', async ({ page }) => {
  const life = saveLifeAt(({ type }) => type === 'computed');
  await openWheel(page, { life, settings: FAST });
  // Takes what follows the first full-width colon up to the end of that line, which is the grade
  // without its label.
  const [, grade = ''] = /：(.+)/.exec(await page.locator('.computed-grade-card').innerText()) ?? [];
  await drawButton(page).click();
  await expect(page.locator('#lastStop')).toHaveText(grade);

  const death = saveLifeAt(asks('流程已因死亡终止'));
  // Written into the open page and then reloaded. The first life does not come back over it, since
  // `prepareVisit` finds its mark in the session and leaves the storage alone.
  await page.evaluate((text) => localStorage.setItem('vesk-life-wheel-run-draft-v1', text), death);
  await page.reload();
  await expect(page.locator('.ending')).toContainText('流程已因死亡终止');
});

test('who taps on after the last draw keeps the life', async ({ page }) => {
  await openWheel(page, { life: saveLifeAt(asks('观众是否会投币')), settings: FAST });
  // How long the hand rests between two taps is told to the page, however busy the machine is.
  await page.addStyleTag({ content: '.ending .edge { animation-play-state: paused !important }' });
  const rest = () =>
    page.locator('.ending .edge').evaluate((edge) => {
      // Moves each animation of the edge one second ahead. As they are paused by the style above,
      // this is the only way their time passes.
      for (const arrival of edge.getAnimations()) arrival.currentTime = Number(arrival.currentTime) + 1000;
    });
  // Measured before the draw, because the taps must hit the place where the button was, whatever
  // stands there afterwards.
  const { x, y } = (await drawButton(page).boundingBox()) ?? { x: 0, y: 0 };
  await drawButton(page).click();
  await page.locator('.ending').waitFor();
  const count = await resultCount(page);
  for (let taps = 0; taps < 4; taps += 1) {
    await page.mouse.click(x + 40, y + 40);
    await rest();
  }
  // Four taps, each followed by a second, make 4000 ms in which the restart must neither happen
  // nor show. Only rests without a tap between them may bring the button.
  expect(await resultCount(page)).toBe(count);
  const restart = page.getByRole('button', { name: '重启流程' });
  await expect(restart).toBeHidden();
  // The ticket may be printed once more when the rest of the game has arrived.
  await expect(async () => {
    await rest();
    expect(await restart.isVisible()).toBe(true);
  }).toPass();
});

test('texts from outside stay texts, and long words stay on the page', async ({ page }) => {
  // The backslash stays in the text, so inside the JSON file the quote is an escaped one: the file
  // remains valid and the text itself gains a quote. The 60 letters form one word that has no
  // place to break.
  const foreign = `\\"<img src=x onerror=alert(1)>${'W'.repeat(60)}`;
  await page.route(/data\/(wheels|flow-v1-candidate)\.json/, async (route) => {
    const response = await route.fetch();
    // `$&` puts the match back and the foreign text goes before the closing quote: `"title":
    // "abc"` becomes `"title": "abc\"<img…WWW"`. The route is set before the page opens, or the
    // plain data would already be loaded.
    const body = (await response.text()).replace(/"(text|title)": ?"[^"]+/g, `$&${foreign}`);
    await route.fulfill({ response, body });
  });
  await openWheel(page, { settings: { ...FAST, resultHoldMs: 4000 } });
  const expectNothingToStickOut = async (): Promise<void> => {
    const edges = await page
      .locator('#resultCard *, #lastStop, #currentTitle *, #resultLog *, #stateList *')
      .evaluateAll((parts) => parts.map((part) => part.getBoundingClientRect().right));
    expect(Math.max(...edges)).toBeLessThanOrEqual(page.viewportSize()?.width ?? 0);
  };
  await drawAndHold(page);
  await expect(page.locator('#resultCard h2')).toContainText('<img src=x');
  await expectNothingToStickOut();
  await page.clock.resume();
  await expect(page.locator('#lastStop')).toContainText('<img src=x');
  await page.getByRole('button', { name: /状态$/ }).click();
  await expect(page.locator('#stateList')).toContainText('<img src=x');
  // Measured again here because an element that is not displayed has a right edge of 0 and says
  // nothing about its width.
  await expectNothingToStickOut();
  await expect(page.locator('#run img, #results img')).toHaveCount(0);
});

test('who wishes for less movement waits for none', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // A spin of ten seconds cannot end within the one second that is run below, so the card appears
  // only if the spin is left out. The hold keeps it there to be read.
  await openWheel(page, { settings: { ...FAST, spinDurationMs: 10_000, resultHoldMs: 5000 } });
  await page.clock.pauseAt(new Date('2026-11-01'));
  await drawButton(page).click();
  await page.clock.runFor(1000);
  await expect(page.locator('#resultCard')).toContainText('抽取结果');
});

test('question, wheel and button share the smallest screen, and stand still from draw to draw', async ({
  page,
}) => {
  test.skip(!isPhone(page));
  await page.setViewportSize({ width: 360, height: 640 });
  const places: unknown[] = [];
  for (const title of ['帐落下时你在哪里', '霜裂巡礼中能不能觉醒术式（没有生得术式专属）', '生得术式']) {
    const life = saveLifeAt(asks(title));
    // Later visits share the session of the first, where `prepareVisit` does nothing more. This
    // script has no such mark and puts the life in place on every load.
    await page.addInitScript((text) => localStorage.setItem('vesk-life-wheel-run-draft-v1', text), life);
    await openWheel(page, { settings: FAST });
    await expect(question(page)).toHaveText(title);
    for (const part of [question(page), page.locator('.wheel-hour'), drawButton(page)])
      await expect(part).toBeInViewport({ ratio: 1 });
    places.push(
      await page
        .locator('.wheel-stage')
        .evaluate((stage: HTMLElement) => [stage.offsetTop, stage.offsetWidth]),
    );
  }
  // Comparing all with the first also checks that there are three. The middle title is a long one,
  // and it must not push the wheel down or make it narrower.
  expect(places).toEqual([places[0], places[0], places[0]]);
});
