// What a slow phone would feel, counted in bytes and elements: those do not depend on how busy this machine is.
import { nextFrame, tap } from './battle-player.ts';
import { startEncounter } from './night-player.ts';
import { expect, test } from './page-test.ts';

const MOST_GATE_BYTES = 64_000;
/** The gate's among them. */
const MOST_WHEEL_BYTES = 310_000;
/** Of some 360 on a stage, each styled twice for a tap when all are. */
const MOST_RESTYLED = 200;

test.use({ hasRunningClock: true }); // one that stands still keeps no list of what was loaded
test.skip(({ isMobile }) => !isMobile);

test('the gate is light, no code comes twice, and pages that nobody has opened ask nothing', async ({
  page,
}) => {
  const asked: string[] = [];
  page.on('request', (request) => asked.push(new URL(request.url()).pathname));
  await page.addInitScript(() => {
    document.addEventListener('vesk-runtime-ready', () => document.body.setAttribute('data-ready', ''));
  });
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await page.getByRole('button', { name: /忘了吧/ }).click();
  await page.locator('body[data-ready]').waitFor({ state: 'attached' });

  const { gateBytes, wheelBytes } = await page.evaluate(() => {
    const files = performance.getEntries().filter((entry) => entry instanceof PerformanceResourceTiming);
    const bytesUntil = (end: number) =>
      files.reduce((sum, { responseEnd, transferSize }) => sum + (responseEnd <= end ? transferSize : 0), 0);
    // What lies behind the gate is asked for as soon as the gate answers.
    const pages = files.find(({ name }) => name.includes('assets/pages-'));
    // And so is the rest of the game once the wheel has its code, however long it takes to set the wheel up.
    const rest = files.find(({ name }) => name.includes('chunks/application-'));
    const first = files.filter(({ startTime }) => startTime < (rest?.startTime ?? 0));
    const wheelBytes = first.reduce((sum, { transferSize }) => sum + transferSize, 0);
    return { gateBytes: bytesUntil(pages?.startTime ?? 0), wheelBytes };
  });
  expect(gateBytes).toBeGreaterThan(30_000);
  expect(gateBytes).toBeLessThan(MOST_GATE_BYTES);
  expect(wheelBytes).toBeGreaterThan(150_000);
  expect(wheelBytes).toBeLessThan(MOST_WHEEL_BYTES);

  // The same file under two addresses would also run twice. What the browser has already costs nothing.
  const code = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .filter(
        (entry) =>
          entry instanceof PerformanceResourceTiming && entry.encodedBodySize > 0 && entry.transferSize > 0,
      )
      .map(({ name }) => new URL(name).pathname)
      .filter((path) => path.endsWith('.js')),
  );
  expect(code.filter((path, place) => code.indexOf(path) < place)).toEqual([]);
  const atEveryStart =
    /runtime-api\.js|bootstrap-admission|usage-stats|(points|velin)-leaderboard|season-2\/state/;
  expect(asked.filter((path) => path.startsWith('/api/') && !atEveryStart.test(path))).toEqual([]);
});

// The browser keeps one list of all that any rule styles behind a `:has()`, and goes through it whenever something
// changes below such an element. One `> *` or `span` there, in whichever sheet, has every tap restyle the whole stage.
test('a tap on a card restyles little more than that card', async ({ page, browser }) => {
  await startEncounter(page, 'abrevoth_station');
  await page.locator('.deal-animation').waitFor({ state: 'detached' });
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await tap(page.locator('.duel-hand-main:enabled').first());
  await page.locator('.duel-card-order').waitFor();
  await nextFrame(page);
  const trace = String(await browser.stopTracing());
  const counts = Array.from(trace.matchAll(/"elementCount":(\d+)/g), ([, count]) => Number(count));
  expect(Math.max(...counts)).toBeGreaterThan(0);
  expect(Math.max(...counts)).toBeLessThan(MOST_RESTYLED);
});
