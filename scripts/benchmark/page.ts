// How the page feels on a slow phone.

import { type Browser, type CDPSession, chromium, type Page } from '@playwright/test';
import { STORAGE_KEY } from '../../game/expedition/records/store.ts';
import { discardOverflow, playRound } from '../../tests/page/battle-player.ts';
import { startDuel } from '../../tests/page/duel-player.ts';
import { openGauntlet, startGauntlet } from '../../tests/page/gauntlet-player.ts';
import { currentStop, openNight, startEncounter } from '../../tests/page/night-player.ts';
import { FAST, openWheel } from '../../tests/page/wheel-player.ts';
import { findBrowser } from '../browser.mjs';
import { saveLifeAt } from '../lives/saved-life.ts';
import { startBuiltServer } from '../server-process.ts';
import { median } from '../tally.ts';
import { fillStore } from './nights.ts';

/**
 * With odd counts the median is a value that was really measured, not the mean of two.
 */
const RUNS = 3;
const TAPS = 11;
const RAID_ROUNDS = 5;
/** The seed of a life that goes through all periods. */
const LONG_LIFE = 3;
/**
 * In device pixels this screen is 780 by 1688, since each CSS pixel counts twice in both
 * directions.
 */
const PHONE = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
  locale: 'zh-CN',
};

/**
 * The bytes add up over the whole visit, so wheelBytes includes gateBytes. The times do not:
 * gateMs starts with the navigation, and wheelMs starts anew with the guest's tap.
 */
interface Visit {
  gateBytes: number;
  gateMs: number;
  wheelBytes: number;
  wheelMs: number;
}

export async function measurePage(): Promise<string[]> {
  // DATA_DIR stands after the spread, so it wins over a value from the caller's environment.
  const server = await startBuiltServer({ env: { ...process.env, DATA_DIR: 'dist/benchmark-data' } });
  const { address: origin } = server;
  // When no browser is found, the launch gets no path and Playwright takes its own.
  const executablePath = findBrowser();
  const browser = await chromium.launch(executablePath === undefined ? {} : { executablePath });
  try {
    await visit(browser, origin); // the server compresses its files at the first request
    const visits: Visit[] = [];
    for (let run = 0; run < RUNS; run += 1) visits.push(await visit(browser, origin));
    // Each field gets a median of its own, so the four numbers may stem from different visits.
    const middle = (key: keyof Visit): number => median(visits.map((each) => each[key]));
    const { frames, long, longest } = await turnLargestWheel(browser, origin);
    // The report compares the first ten pauses with the last ten. In a life with fewer than twenty
    // of them the two groups overlap.
    const pauses = await timePauses(browser, origin);
    // Both tap measurements share one routine and differ only in how the page gets to a hand of
    // cards.
    const taps = await timeCardTaps(browser, origin, reachFullHand);
    const bossTaps = await timeCardTaps(browser, origin, (page) => startEncounter(page, 'abrevoth_station'));
    const raid = await timeRaidRounds(browser, origin);
    const nightMs = await timeNightRender(browser, origin);
    return [
      `gate can be tapped     ${kilobytes(middle('gateBytes'))}   ${seconds(middle('gateMs'))}`,
      `wheel can be drawn     ${kilobytes(middle('wheelBytes'))}   ${seconds(middle('wheelMs'))} after the guest's tap`,
      `largest wheel turning  ${frames} frames a second, ${long} over 20 ms, the longest ${longest} ms`,
      `pause after a result   ${median(pauses.slice(0, 10))} ms early in a life, ${median(pauses.slice(-10))} ms at its end`,
      `card tapped to painted ${median(taps.times)} ms with ${taps.cards} cards, the longest ${Math.max(...taps.times)} ms (aim: under 100)`,
      `the same under a boss  ${median(bossTaps.times)} ms with ${bossTaps.cards} cards, the longest ${Math.max(...bossTaps.times)} ms`,
      `press to hand, in a raid ${median(raid)} ms, the longest ${Math.max(...raid)} ms (220 are the cards' flight)`,
      `the night drawn anew   ${nightMs.toFixed(1)} ms with thirty settled runs in the store`,
    ];
  } finally {
    // This also runs when a measurement throws, so neither the browser nor the server outlives it.
    // The browser goes first, while the server can still answer its pages.
    await browser.close();
    await server.stop();
  }
}

async function visit(from: Browser, origin: string): Promise<Visit> {
  // A new context has an empty cache and no saved state, so every visit loads everything again and
  // meets the gate as a newcomer.
  const context = await from.newContext(PHONE);
  const page = await context.newPage();
  // The session has to be slowed and listening before the navigation, or the first requests would
  // be neither throttled nor counted.
  const session = await slowDown(page);
  let bytes = 0;
  // The encoded length is what came over the wire, so compressed files count with their compressed
  // size.
  session.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength;
  });
  const start = performance.now();
  // The navigation returns as soon as the answer begins to arrive. The time until the gate is
  // ready is left to the wait below, which looks every 20 ms.
  await page.goto(origin, { waitUntil: 'commit' });
  // The gate answers once its module has loaded; the notice lies over it until then and can be read.
  await page.waitForFunction(() => Boolean(Reflect.get(window, 'VeskLoginCard')?.version), undefined, {
    polling: 20,
  });
  // The counter is read here but runs on, which is why the wheel's bytes include these.
  const gate = { gateBytes: bytes, gateMs: performance.now() - start };
  await page.click('#v224UpdateModalClose');
  // Closing the notice comes before this clock, so it does not count towards the wheel.
  const tap = performance.now();
  await page.click('#loginCardGuestBtn');
  await page.locator('#drawBtn:enabled').waitFor();
  const wheel = { wheelBytes: bytes, wheelMs: performance.now() - tap };
  await context.close();
  return { ...gate, ...wheel };
}

/**
 * The emulation belongs to this one page. The caller gets the session back because the network
 * events arrive on it.
 */
async function slowDown(page: Page): Promise<CDPSession> {
  const session = await page.context().newCDPSession(page);
  await session.send('Network.enable');
  // Throughput is given in bytes a second, hence the division: 1,600,000 bits make 200,000 bytes
  // down, and 750,000 bits make 93,750 bytes up.
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: 1_600_000 / 8,
    uploadThroughput: 750_000 / 8,
  });
  // A rate of 4 makes the processor four times slower.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return session;
}

/** The wheel with the most options turns on the slowed phone while every frame is timed. */
async function turnLargestWheel(
  from: Browser,
  origin: string,
): Promise<{ frames: number; long: number; longest: number }> {
  const context = await from.newContext({ ...PHONE, baseURL: origin });
  const page = await context.newPage();
  const session = await page.context().newCDPSession(page);
  await openWheel(page, {
    life: saveLifeAt(({ title }) => title === '生得术式'),
    settings: { spinDurationMs: 3000, resultHoldMs: 9000 },
  });
  // The processor is slowed only now, so opening the page and preparing the saved life take no
  // longer than they must.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.click('#drawBtn');
  // The 2600 ms of sampling are shorter than the spin of 3000 ms, which keeps the work of
  // accepting the result out of the frames.
  const times = await page.evaluate(timeFrames, 2600);
  await context.close();
  // The sliced list is shifted by one, so times[index] is the frame before. Frames at 0, 17 and 50
  // ms give gaps of 17 and 33.
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? time));
  // The rate is taken from the gaps over the time they span: 156 gaps in 2600 ms are 60 frames a
  // second.
  const lasted = (times.at(-1) ?? 0) - (times[0] ?? 0);
  return {
    frames: Math.round((gaps.length / lasted) * 1000),
    long: gaps.filter((gap) => gap > 20).length,
    longest: Math.round(Math.max(...gaps)),
  };
}

/** Runs in the page: when each frame of the coming milliseconds began. */
function timeFrames(milliseconds: number): Promise<number[]> {
  // The function is sent to the page as text, so it must not use anything from this module. Its
  // limit comes in as an argument.
  return new Promise((resolve) => {
    const times: number[] = [];
    const next = (time: number): void => {
      times.push(time);
      // The frame is stored before the check, so the one that reaches the limit is still part of
      // the list.
      if (time - (times[0] ?? time) < milliseconds) requestAnimationFrame(next);
      else resolve(times);
    };
    requestAnimationFrame(next);
  });
}

/** A whole life on the slowed phone: for each result, how long the page is busy with accepting it. */
async function timePauses(from: Browser, origin: string): Promise<number[]> {
  const context = await from.newContext({ ...PHONE, baseURL: origin });
  const page = await context.newPage();
  await openWheel(page, { settings: FAST, seed: LONG_LIFE });
  // As with the turning wheel, the slowdown starts after the page has opened, so it weighs on the
  // draws alone.
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const pauses = await page.evaluate(liveAndTime);
  await context.close();
  return pauses;
}

/** Runs in the page. A result is accepted when its timer ends, so the pause is the longest timer of each draw. */
async function liveAndTime(): Promise<number[]> {
  // The real timer is kept for two uses: the replacement below has to call it, and the polling of
  // this function must not be timed as if it were the page's work.
  const later = window.setTimeout.bind(window);
  const pauses: number[] = [];
  let longest = 0;
  const timed = (work: () => void, delay?: number): number =>
    later(() => {
      const began = performance.now();
      // The message is posted before the work but can be delivered only after the running task has
      // ended. The span therefore covers the work together with the promise callbacks that follow
      // it directly, and it is measured even if the work throws.
      const after = new MessageChannel();
      after.port1.onmessage = () => {
        longest = Math.max(longest, performance.now() - began);
      };
      after.port2.postMessage(null);
      work();
    }, delay);
  // From here on the page's calls to window.setTimeout are timed. Timers that were already set
  // keep running unmeasured.
  Object.assign(window, { setTimeout: timed });
  while (document.querySelector<HTMLElement>('#run')?.dataset.task !== 'end') {
    // The wait gives the page's own timers room to run between two looks at the button.
    await new Promise((resolve) => later(resolve, 100));
    const button = document.querySelector<HTMLElement>('#drawBtn:enabled');
    if (!button) continue;
    // An enabled button means that the result before it has been accepted, so the longest timer
    // since the last click is its pause. Before the first draw there may be nothing to store.
    if (longest > 0) pauses.push(Math.round(longest));
    longest = 0;
    button.click();
  }
  return pauses;
}

/**
 * One round is played first, and the overflow is discarded, so that the page is ready for picking
 * cards again.
 */
async function reachFullHand(page: Page): Promise<void> {
  await startDuel(page, { left: '布拉斯（维林）', right: '摩沃恩（维林）', difficulty: 'easy' });
  await playRound(page);
  await discardOverflow(page);
}

/** On the slowed phone a card is picked and taken back, again and again. */
async function timeCardTaps(
  from: Browser,
  origin: string,
  reachHand: (page: Page) => Promise<void>,
): Promise<{ cards: number; times: number[] }> {
  const context = await from.newContext({ ...PHONE, baseURL: origin });
  const page = await context.newPage();
  await reachHand(page);
  // The cards must have been dealt completely, or the first taps would be measured together with
  // the animation.
  await page.locator('.deal-animation').waitFor({ state: 'detached' });
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const times: number[] = [];
  for (let run = 0; run < TAPS; run += 1) {
    // The watcher has to be in place before the tap, since it starts its clock with the click
    // itself.
    const watch = await page.evaluateHandle(watchNextTap);
    await page.locator('.duel-hand-main:enabled').first().tap();
    // Evaluating the promise waits for it, so the loop goes on only after the picked card was
    // painted.
    times.push(await watch.evaluate(({ painted }) => painted));
    // Taking the card back restores the hand for the next tap. The order mark must be gone too,
    // because the watcher takes any such mark as proof that its card was painted.
    await page.locator('[data-duel-hand-undo]').tap();
    await page.locator('.duel-card-order').waitFor({ state: 'detached' });
  }
  // The cards are counted after the last pick was undone, so none is missing from the hand.
  const cards = await page.locator('.duel-hand-card').count();
  await context.close();
  return { cards, times };
}

/** Runs in the page: from the click to the end of the first frame that shows the card as picked. */
function watchNextTap(): { painted: Promise<number> } {
  const painted = new Promise<number>((resolve) => {
    const watch = (): void => {
      const began = performance.now();
      const frameEnd = new MessageChannel();
      // A message posted in a frame callback is handled after that callback, as a task of its own,
      // which leaves the browser the chance to paint first. If the mark is not there yet, the next
      // frame is awaited the same way.
      frameEnd.port1.onmessage = () => {
        if (document.querySelector('.duel-card-order')) resolve(Math.round(performance.now() - began));
        else awaitFrame();
      };
      const awaitFrame = () => requestAnimationFrame(() => frameEnd.port2.postMessage(null));
      awaitFrame();
    };
    // Capturing at the window puts this listener ahead of those on the card, so their work is
    // included. It removes itself after one click, and the tap that undoes the pick is not
    // watched.
    window.addEventListener('click', watch, { capture: true, once: true });
  });
  // The promise is wrapped in an object because evaluateHandle would wait for a bare one, and the
  // tap that fulfils it comes only afterwards.
  return { painted };
}

async function timeRaidRounds(from: Browser, origin: string): Promise<number[]> {
  const context = await from.newContext({ ...PHONE, baseURL: origin });
  const page = await context.newPage();
  await openGauntlet(page);
  await startGauntlet(page, 'raid');
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const times: number[] = [];
  for (let round = 0; round < RAID_ROUNDS; round += 1) {
    await playRound(page);
    // The battle notes when the round was started, and the difference is taken at the next frame
    // after playRound returns. The expression is sent as text, since VeskDuelRuntime exists only
    // in the page.
    const sincePress = 'Date.now() - VeskDuelRuntime.getDuelBattle().autoRunningStartedAt';
    times.push(await page.evaluate<number>(`new Promise(requestAnimationFrame).then(() => ${sincePress})`));
  }
  await context.close();
  return times;
}

async function timeNightRender(from: Browser, origin: string): Promise<number> {
  // The store is filled in this process and then handed to the page as text. The owner has to be
  // the same identity under which the runs were saved.
  const { store, identity } = await fillStore();
  const context = await from.newContext({ ...PHONE, baseURL: origin });
  await context.route('**/api/velin-score', (route) => route.abort()); // made-up scores stay off the board
  const page = await context.newPage();
  await openNight(page, { ownerId: identity.sourceId, store: store.read(STORAGE_KEY) ?? '' });
  await currentStop(page).waitFor();
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  // The value of the last expression is what comes back. The braces keep the constant local, so
  // the text can be evaluated again and again in one page. Only the call to render is timed, not
  // the painting after it.
  const once = '{ const began = performance.now(); VeskVelinIncident.render(); performance.now() - began }';
  const times: number[] = [];
  for (let run = 0; run < TAPS; run += 1) times.push(await page.evaluate<number>(once));
  await context.close();
  return median(times);
}

function kilobytes(bytes: number): string {
  // Here a kilobyte is 1000 bytes: 12,345 bytes become 12, padded to five places.
  return `${(bytes / 1000).toFixed(0).padStart(5)} KB`;
}

function seconds(milliseconds: number): string {
  return `${(milliseconds / 1000).toFixed(1)} s`;
}
