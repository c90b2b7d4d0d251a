// A player at the workbench: writes cards, saves a character, takes it to the duel.
import type { Page } from '@playwright/test';
import { openWheel, type Visit } from './wheel-player.ts';

export interface WrittenCard {
  name: string;
  damage?: number;
  summary?: string;
  /** Sentences that the game understands without the AI. */
  effect?: string;
}

export interface WrittenCharacter {
  name: string;
  /** Labels of the form and the values to choose, such as `{ 体质: 'A', 显性等级: 'grade1' }`. */
  choices?: Readonly<Record<string, string>>;
  cards?: readonly WrittenCard[];
}

/** From the gate to the empty form. The CPU plans on the device, so nothing leaves the page. */
export async function openWorkbench(page: Page, visit: Visit = {}): Promise<void> {
  await page.addInitScript(() => {
    localStorage['vesk-duel-cpu-compute-mode-v1'] ??= 'local';
  });
  await openWheel(page, visit);
  await goToWorkbench(page);
}

/** From any page. On a phone its tab waits behind 更多. */
export async function goToWorkbench(page: Page): Promise<void> {
  await page.locator('#customCharacterInterface:not([inert])').waitFor({ state: 'attached' });
  const tab = page.locator('.tab[data-tab="characterArena"]');
  if (await tab.isHidden()) await page.locator('#moreBtn').click();
  await tab.click();
}

/** Answers the id that the pool has given it. */
export async function makeCharacter(page: Page, character: WrittenCharacter): Promise<string> {
  await writeCharacter(page, character);
  await page.getByRole('button', { name: '加入角色池' }).click();
  const entry = page.locator('#duelCustomList li', { hasText: character.name }).last();
  return (await entry.getByRole('button', { name: '编辑' }).getAttribute('data-duel-custom-edit')) ?? '';
}

export async function writeCharacter(page: Page, { name, choices = {}, cards = [] }: WrittenCharacter) {
  await page.locator('#duelCustomName').fill(name);
  for (const [label, value] of Object.entries(choices))
    await page.locator('.workbench-basics').getByLabel(label).selectOption(value);
  for (const card of cards) await writeCard(page, card);
}

export async function writeCard(page: Page, { name, damage = 45, summary = '', effect }: WrittenCard) {
  await page.locator('#duelCustomHandName').fill(name);
  await page.locator('#duelCustomHandType').selectOption('attack');
  // In Firefox, what is filled into a number stands behind the old one.
  await page.locator('#duelCustomHandDamage').press('ControlOrMeta+a');
  await page.locator('#duelCustomHandDamage').pressSequentially(String(damage));
  await page.locator('#duelCustomHandSummary').fill(summary);
  if (effect) {
    await page.locator('#duelCustomEffectNaturalText').fill(effect);
    await page.locator('#duelCustomEffectNormalizeBtn').click();
  }
  await page.locator('#duelCustomHandAddBtn').click();
}

export async function unfold(page: Page, title: string): Promise<void> {
  const summary = page.locator('.workbench summary', { hasText: title });
  if ((await summary.locator('..').getAttribute('open')) === null) await summary.click();
}

/** From the workbench to the first hand, with the two who are seated. */
export async function fightFromWorkbench(page: Page): Promise<void> {
  await page.getByRole('button', { name: '去单人对战' }).click();
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await page.locator('#duelBattle .duel-battle-stage').waitFor();
}
