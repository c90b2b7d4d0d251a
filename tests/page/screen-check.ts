// What holds on every screen: axe finds nothing, no text is cut off, no value has leaked into the words, and whoever
// holds cards on a phone can reach them.
import { expect, type Page } from '@playwright/test';
import axe from 'axe-core';

/** A flaw fails the test at its end, so that one run names the flaws of all its screens. */
export async function expectSoundScreen(page: Page, name: string): Promise<void> {
  if (!(await page.evaluate(() => 'axe' in globalThis))) await page.evaluate(axe.source);
  await page.evaluate(letMotionEnd);
  const flaws = [
    ...(await page.evaluate(findTextFlaws)),
    ...(await page.evaluate(findHandFlaws)),
    ...(await page.evaluate(askAxe)),
  ];
  expect.soft(flaws, `flaws of the screen "${name}"`).toEqual([]);
}

/** Runs in the page. What is just being dealt or fading away has neither its size nor its contrast. */
async function letMotionEnd(): Promise<void> {
  const LONGEST_MS = 1500;
  const findBrief = () =>
    document
      .getAnimations()
      .filter(
        ({ playState, effect }) =>
          playState === 'running' && Number(effect?.getComputedTiming().endTime) <= LONGEST_MS,
      );
  // One movement may begin where another ends.
  for (let brief = findBrief(); brief.length > 0; brief = findBrief()) {
    for (const movement of brief) movement.finish();
    await new Promise(requestAnimationFrame);
  }
}

/** Runs in the page. */
async function askAxe(): Promise<string[]> {
  const inPage: typeof axe = Reflect.get(globalThis, 'axe');
  // Their captions are shortened to fit a phone; their names say the same in full, which no rule can tell.
  const ABBREVIATED = /^label-content-name-mismatch: #debate(Topic|Post)Toggle:/;
  // What lies behind a dialog can neither be reached nor scrolled.
  const dialogs = [...document.querySelectorAll(':modal, [aria-modal="true"]')];
  const screen = dialogs.findLast((dialog) => dialog.checkVisibility()) ?? document;
  const { violations } = await inPage.run(screen, { resultTypes: ['violations'], preload: false });
  return violations
    .flatMap(({ id, nodes }) =>
      nodes.map(({ target, any, all, none }) => `${id}: ${target}: ${[...any, ...all, ...none][0]?.message}`),
    )
    .filter((flaw) => !ABBREVIATED.test(flaw));
}

/** Runs in the page. A text may be shortened by an ellipsis or by whole rows; code, tables and the row of stories scroll sideways. */
function findTextFlaws(): string[] {
  const LEAK = /\bundefined\b|\bNaN\b|\[object /;
  const MAY_SCROLL = 'pre, textarea, :has(> table), #lifeStoryFeed';

  const flawOf = (text: Node, holder: Element): string | undefined => {
    if (LEAK.test(text.textContent ?? '')) return 'leaked value';
    const range = document.createRange();
    range.selectNode(text);
    let rows = [...range.getClientRects()].filter(({ width }) => width > 0);
    // A line's box is taller than its letters.
    const leading = Number.parseFloat(getComputedStyle(holder).fontSize) / 3;
    let isShortened = false;
    let isScrolled = false;
    for (let box: Element | null = holder; box; box = box.parentElement) {
      const style = getComputedStyle(box);
      const frame: DOMRect = box.getBoundingClientRect();
      if (style.display === 'contents') continue;
      const isForReadersOnly: boolean =
        box.clientWidth <= 1 && style.display !== 'inline' && style.overflowX !== 'visible';
      if (isForReadersOnly || box.matches(MAY_SCROLL)) return undefined;
      isShortened ||= style.textOverflow === 'ellipsis' || style.webkitLineClamp !== 'none';
      const isWide = rows.some(({ left, right }) => left < frame.left - 1 || right > frame.right + 1);
      if (style.overflowX !== 'visible' && isWide && !isShortened) return 'overflows sideways';
      isScrolled ||= /auto|scroll/.test(style.overflowY);
      if (style.overflowY !== 'visible' && !isScrolled) {
        // What is shortened may lose whole rows, but none may be cut through.
        if (isShortened)
          rows = rows.filter(
            ({ top, bottom }) => top < frame.bottom - leading && bottom > frame.top + leading,
          );
        if (rows.some(({ top, bottom }) => top < frame.top - leading || bottom > frame.bottom + leading))
          return 'cut off';
      }
      if (style.position === 'fixed') break;
    }
    const { clientWidth } = document.documentElement;
    const isOutside = rows.some(({ left, right }) => left < -1 || right > clientWidth + 1);
    return isOutside && !isShortened ? 'off the screen' : undefined;
  };

  const flaws: string[] = [];
  // The page behind a dialog is held still, which would count as cut off.
  const dialogs = [...document.querySelectorAll(':modal, [aria-modal="true"]')];
  const screen = dialogs.findLast((dialog) => dialog.checkVisibility()) ?? document.body;
  const texts = document.createTreeWalker(screen, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const [words, holder] = [text.textContent?.trim(), text.parentElement];
    if (!words || !holder?.checkVisibility({ visibilityProperty: true, opacityProperty: true })) continue;
    const flaw = flawOf(text, holder);
    if (flaw)
      flaws.push(`${flaw}: #${holder.closest('[id]')?.id} ${holder.localName}: ${words.slice(0, 40)}`);
  }
  return flaws;
}

/**
 * Runs in the page. Whatever there is to say of a battle, a phone can scroll some card into sight whole. A desktop shows
 * the first row at once, and with it how both sides stand, what a boss is about to do, and every answer.
 */
export function findHandFlaws(): string[] {
  const isOnDesktop = document.documentElement.dataset.veskBattleLayout === 'desktop';
  const pane = document.querySelector(isOnDesktop ? '.duel-pages' : '.duel-action-scroll');
  const cards = [...document.querySelectorAll('.duel-action-panel .duel-hand-card')];
  const covers = document.querySelectorAll(
    ':modal, [aria-modal="true"], .duel-pomberly-selection-panel, .duel-card-details[open]',
  );
  const isCovered = [...covers].some((cover) => cover.checkVisibility());
  const isInFocus = document.documentElement.dataset.veskBattleFocus === 'true';
  if (!isInFocus || !pane?.checkVisibility() || !cards[0]?.checkVisibility() || isCovered) return [];

  const isWhole = (part: Element): boolean => {
    const { left, right, top, bottom } = part.getBoundingClientRect();
    return [top + 4, bottom - 4].every((y) =>
      [left + 6, right - 6].every((x) => part.contains(document.elementFromPoint(x, y))),
    );
  };
  const { scrollTop } = pane;
  const flaws: string[] = [];
  if (isOnDesktop) {
    pane.scrollTop = 0;
    const firstRow = cards[0].getBoundingClientRect().top;
    const parts = [
      ...document.querySelectorAll('.duel-power, .boss-intent, .karvelt-intent, .boss-counter'),
      ...cards.filter((card) => card.getBoundingClientRect().top === firstRow),
    ];
    for (const part of parts)
      if (!isWhole(part))
        flaws.push(`not seen whole: ${part.textContent?.trim().replace(/\s+/g, ' ').slice(0, 40)}`);
  } else {
    let found = false;
    for (let top = 0; !found && top < pane.scrollHeight; top += 16) {
      pane.scrollTop = top;
      found = cards.some(isWhole);
    }
    if (!found) flaws.push('no card of the hand can be seen whole');
  }
  pane.scrollTop = scrollTop;
  return flaws;
}
