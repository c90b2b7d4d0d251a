// A player of the night: comes with a card, sets out or finds a run prepared, and answers what he is asked.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { expect, type Locator, type Page } from '@playwright/test';
import { readIncidentConfig } from '../../game/expedition/document/read.ts';
import { night } from '../../game/expedition/night.ts';
import { connectNight, createMemoryStore } from '../../game/expedition/ports.ts';
import { saveRun, updateCardRecord } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { STORAGE_KEY } from '../../game/expedition/records/store.ts';
import { fallbackCharacterCard } from '../../game/expedition/run/members.ts';
import { ensurePartyPresent } from '../../game/expedition/run/party.ts';
import { createRun } from '../../game/expedition/run/run.ts';
import type { VelinRun } from '../../game/expedition/types.ts';
import { rideTo } from '../../scripts/nights/ride.ts';
import { loadShippedDuel } from '../../scripts/shipped-duel.ts';
import { click, discardOverflow, playRound, prepareBattle, readBattle } from './battle-player.ts';

export interface NightVisit {
  nickname?: string;
  /** The names of the card's characters. */
  characters?: readonly string[];
  /** The text of the progress store, as the page finds it at its first visit. */
  store?: string;
  /** A new one for each visit, since all tests share one board. */
  ownerId?: string;
}

export const sheetOf = (page: Page): Locator => page.locator('#velinModal');
export const currentStop = (page: Page): Locator => page.locator('[data-velin-node-id]:enabled');
const battleOf = (page: Page): Locator => page.locator('#duelBattle .duel-battle-stage');

/** From a new tab that remembers a card to the night's page. */
export async function openNight(page: Page, visit: NightVisit = {}): Promise<void> {
  const { nickname = '末班车', characters: names = ['夜班店员'], store = '', ownerId = randomUUID() } = visit;
  const characters = names.map((name, at) => ({ characterId: `c${at}`, name }));
  const payload = { nickname, ownerId, characters };
  await page.addInitScript(
    ({ session, key, store }) => {
      sessionStorage['vesk-login-card-session-v1'] ??= session;
      localStorage['vesk-duel-cpu-compute-mode-v1'] ??= 'local';
      if (store) localStorage[key] ??= store;
    },
    {
      session: JSON.stringify({ mode: 'login-card', payload, gateDismissed: true }),
      key: STORAGE_KEY,
      store,
    },
  );
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await goToNight(page);
}

/** From any page behind the gate, also after a reload. */
export async function goToNight(page: Page): Promise<void> {
  await page.waitForFunction(
    'globalThis.VeskLoginCard?.isRuntimeReady() && globalThis.VeskVelinRenderPerformance',
  );
  await page.locator('.tab[data-tab="duel"]').click();
  await page.locator('[data-vesk-battle-open="velin"]').click();
}

/** A first night with the card's first character, past its opening, at 20:14. */
export async function startNight(page: Page, visit: NightVisit = {}): Promise<void> {
  await openNight(page, visit);
  await page.locator('[data-velin-member]').first().click();
  await page.locator('#velinCinematicSkip').click();
  await expect(page.locator('#velinCinematic')).toBeHidden();
}

/** A run that stands before this stop: an encounter's id or a node's action. `change` has the last word. */
export function openNightAt(page: Page, stop: string, change?: (run: VelinRun) => void): Promise<void> {
  const ownerId = randomUUID();
  return openNight(page, { ownerId, store: prepareRun(ownerId, stop, change) });
}

/** From a new tab into the battle of this encounter. */
export async function startEncounter(
  page: Page,
  encounterId: string,
  change?: (run: VelinRun) => void,
): Promise<void> {
  await openNightAt(page, encounterId, change);
  await takeStop(page);
  await battleOf(page).waitFor();
}

/** Presses the current stop, and answers until the line or a battle is shown. */
export async function takeStop(page: Page): Promise<string[]> {
  await currentStop(page).click();
  return answerAll(page);
}

/** Gives each dialog its yellow answer, else its first. Answers their titles. */
export async function answerAll(page: Page, until?: RegExp): Promise<string[]> {
  const titles: string[] = [];
  while (await sheetOf(page).isVisible()) {
    const title = (await page.locator('#velinModalTitle').textContent()) ?? '';
    if (until?.test(title)) break;
    titles.push(title);
    const yellow = sheetOf(page).locator('.primary:enabled');
    const answers =
      (await yellow.count()) > 0 ? yellow : sheetOf(page).locator('[data-velin-answer]:enabled');
    await answers.first().click();
  }
  return titles;
}

/** From the line to the settlement, by the shortest route: he stays outside the curtain. */
export async function stayOutsideToTheEnd(page: Page, fight: (page: Page) => Promise<void>): Promise<void> {
  const stay = page.getByRole('button', { name: 'N-A 留守帐外' });
  while (await page.evaluate('VeskVelinIncident.getState().activeRun !== null')) {
    if (await isInBattle(page)) await fight(page);
    else if (!(await sheetOf(page).isVisible())) await currentStop(page).click();
    await answerAll(page, /突入命令$|结算/);
    if (await stay.isVisible()) await stay.click();
  }
}

export const isInBattle = (page: Page): Promise<boolean> => battleOf(page).isVisible();

/** The enemy is down at every press, until the battle lets it count. */
export async function winBattle(page: Page): Promise<void> {
  while (!(await readBattle(page, ({ resolved }) => resolved))) {
    await prepareBattle(page, ({ resourceState }) => {
      resourceState.p1.maxHp = Math.max(resourceState.p1.maxHp, 900);
      resourceState.p1.hp = resourceState.p1.maxHp;
      resourceState.p2.hp = 0;
    });
    // 德拉米 does not fall that way: his fight is won by giving every answer that is offered.
    await discardOverflow(page);
    for (const counter of await page.locator('.boss-counter').all()) await click(counter);
    await playRound(page);
  }
  expect(await readBattle(page, ({ winnerSide, endReason }) => `${winnerSide}: ${endReason}`)).toMatch(
    /^left/,
  );
}

export async function loseBattle(page: Page): Promise<void> {
  while (!(await readBattle(page, ({ resolved }) => resolved))) {
    await prepareBattle(page, ({ resourceState }) => {
      resourceState.p1.hp = 0;
    });
    await playRound(page);
  }
}

/** The store's text, made by the night's own rules. Everybody is present, and the bosses' tutorial has been seen. */
function prepareRun(ownerId: string, stop: string, change?: (run: VelinRun) => void): string {
  if (!night.config) {
    loadShippedDuel();
    night.config = readIncidentConfig(
      JSON.parse(readFileSync('site/public/data/velin-incident-v1.json', 'utf8')),
    );
  }
  const store = createMemoryStore();
  const holder = { nickname: '末班车', isCompetitionCard: false, ownerId };
  connectNight({ store, loginCard: { holder: () => holder } });
  const identity = getLoginIdentity();
  if (!identity) throw new Error('The login card was not taken.');

  const run = createRun(identity, fallbackCharacterCard('夜班店员', 'c0'));
  ensurePartyPresent(run, ['fenstrow', 'tahlix', 'gethry', 'ysquell']);
  rideTo(run, stop);
  run.flags.bossInteractionTutorialSeen = true;
  change?.(run);
  saveRun(identity, run);
  updateCardRecord(identity, (record) => {
    record.introSeen = true;
  });
  return store.read(STORAGE_KEY) ?? '';
}
