// A player on the gauntlet's page: lines up five, starts, and hurries the battle to the moments that matter.
import type { Page } from '@playwright/test';
import { playRound, prepareBattle, readBattle } from './battle-player.ts';
import { openBattlePage, openDuel } from './duel-player.ts';

export async function openGauntlet(page: Page): Promise<void> {
  await openDuel(page);
  await goToGauntlet(page);
}

export async function goToGauntlet(page: Page): Promise<void> {
  await openBattlePage(page, '对战首页');
  await page.locator('[data-vesk-battle-open="karvelt"]').click();
}

/** With the five who stand in the places. */
export async function startGauntlet(page: Page, mode: 'wheel' | 'raid'): Promise<void> {
  await page.locator('#karveltBattleModeSelect').selectOption(mode);
  await page.locator('#karveltStartBtn:visible, #duelStartBtn:visible').click();
  await page.locator('.karvelt-status').waitFor();
}

/** The life that the boss is in ends at the next press. */
export async function fellBoss(page: Page): Promise<void> {
  await prepareBattle(page, ({ resourceState }) => {
    resourceState.p2.hp = 0;
    resourceState.p1.hp = 5000;
    resourceState.p1.maxHp = 5000;
  });
  await playRound(page);
}

/** Each challenger in turn falls at the next press. */
export async function loseGauntlet(page: Page): Promise<void> {
  while (!(await readBattle(page, ({ resolved }) => resolved))) {
    await prepareBattle(page, ({ resourceState }) => {
      resourceState.p1.hp = 0;
    });
    await playRound(page);
  }
}
