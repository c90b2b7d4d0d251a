// A player at the wheel: let in as a guest, with a life taken up anywhere on its way and chance held still.
import type { Page } from '@playwright/test';
import { PAGE_BUILD_VERSION } from '../../game/base/build.ts';
import type { WheelSettings } from '../../game/state/settings.ts';
import { seedChance } from './chance.ts';

export interface Visit {
  /** A saved life; without one a new life begins. */
  life?: string;
  settings?: Partial<WheelSettings>;
  /** Another life than by default; the same seed draws the same one. */
  seed?: number;
  isLite?: boolean;
  /** The link by which he comes. */
  address?: string;
}

/** As fast as a player can set it, and silent. */
export const FAST: Partial<WheelSettings> = {
  spinDurationMs: 300,
  resultHoldMs: 0,
  choiceDelayMs: 0,
  soundEnabled: false,
  speechEnabled: false,
};

export async function openWheel(
  page: Page,
  { life, settings, seed, isLite, address = './' }: Visit = {},
): Promise<void> {
  const local = {
    ...(life && { 'vesk-life-wheel-run-draft-v1': life }),
    ...(settings && { 'vesk-wheel-player-settings-v1': JSON.stringify(settings) }),
    ...(isLite && { 'vesk-duel-visual-settings-v2.24': '{"liteMode":true}' }),
  };
  const session = {
    'vesk-login-card-session-v1': '{"mode":"guest","gateDismissed":true}',
    'vesk-v267-velin-phase1-update-modal-seen': PAGE_BUILD_VERSION,
  };
  await page.addInitScript(prepareVisit, { local, session });
  await seedChance(page, seed);
  await page.goto(address);
  await page.locator('#run[data-task]').waitFor({ state: 'attached' });
}

/** Runs in the page before its own code. A reload finds what the player left behind. */
function prepareVisit(visit: { local: object; session: object }): void {
  if (!sessionStorage.getItem('prepared')) {
    for (const [key, value] of Object.entries(visit.local)) localStorage.setItem(key, value);
    for (const [key, value] of Object.entries(visit.session)) sessionStorage.setItem(key, value);
    sessionStorage.setItem('prepared', 'yes');
  }
}
