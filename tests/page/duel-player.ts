// A player on the duel's pages: opens the tab, picks two fighters and starts.
import type { Page } from '@playwright/test';
import { openWheel, type Visit } from './wheel-player.ts';

export interface DuelVisit extends Visit {
  /** Each fighter by his id, or by his name as the list shows it. */
  left?: string;
  right?: string;
  difficulty?: 'easy' | 'normal' | 'hard';
}

/** From the gate to the set-up of a solo duel. The CPU plans on the device, so nothing leaves the page. */
export async function openDuel(
  page: Page,
  { left, right, difficulty, ...visit }: DuelVisit = {},
): Promise<void> {
  await page.addInitScript(() => {
    localStorage['vesk-duel-cpu-compute-mode-v1'] ??= 'local';
  });
  await openWheel(page, visit);
  await openBattlePage(page, '单人对战');
  await pickFighters(page, left, right);
  if (difficulty) await page.getByLabel('电脑难度').selectOption(difficulty);
}

/** From the gate to the first hand. */
export async function startDuel(page: Page, visit: DuelVisit = {}): Promise<void> {
  await openDuel(page, visit);
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await page.locator('#duelBattle .duel-battle-stage').waitFor();
}

export async function openBattlePage(
  page: Page,
  name: '对战首页' | '单人对战' | '情报档案' | '对战设置',
): Promise<void> {
  await page.locator('#duelCards > article').first().waitFor({ state: 'attached' });
  await page.locator('.tab[data-tab="duel"]').click();
  await page.getByRole('tab', { name }).click();
}

export async function pickFighters(page: Page, left?: string, right?: string): Promise<void> {
  if (left) await page.getByLabel('我方角色').selectOption(left);
  if (right) await page.getByLabel('对方角色').selectOption(right);
}
