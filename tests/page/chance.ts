// Chance held still: at every run a test sees the same lives, hands and blows.
import type { BrowserContext, Page } from '@playwright/test';

/** A seed that a test chooses counts before the default one. */
export async function seedChance(browser: BrowserContext | Page, seed?: number): Promise<void> {
  await browser.addInitScript(replaceChance, { seed: seed ?? 1, isChosen: seed !== undefined });
}

/** The clock is part of a duel's seed. */
export const fixClock = (browser: BrowserContext) =>
  browser.clock.setFixedTime(new Date('2026-10-31T19:00:00+08:00'));

/** Runs in the page before its own code, more than once if a test has chosen a seed; in which order is not defined. */
function replaceChance({ seed, isChosen }: { seed: number; isChosen: boolean }): void {
  if (!isChosen && 'isChosen' in Math.random) return;

  // What is drawn after a reload must be new: a server takes a known request id for a repetition.
  const countUp = (key: string): number => {
    try {
      sessionStorage[key] = Number(sessionStorage[key] ?? 0) + 1;
      return Number(sessionStorage[key]);
    } catch {
      return 1; // a blank page has no storage, and some tests take it away
    }
  };
  const mix = (state: number): number => {
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return (mixed ^ (mixed >>> 14)) >>> 0;
  };
  let state = seed + 1e6 * (countUp('loads') - 1);
  const random = (): number => {
    state = (state + 0x6d2b79f5) >>> 0;
    return mix(state) / 4294967296;
  };
  Math.random = Object.assign(random, { isChosen });

  // The ids of nights and rooms, from which their chance follows.
  const draw = crypto.getRandomValues.bind(crypto);
  const drawIds = (values: Uint8Array<ArrayBuffer> | Uint32Array<ArrayBuffer>) => {
    if (!(values instanceof Uint32Array)) return draw(values);
    for (const place of values.keys()) values[place] = mix(1e6 * seed + countUp('ids'));
    return values;
  };
  Object.assign(crypto, { getRandomValues: drawIds });
}
