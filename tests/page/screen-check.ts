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

/** Runs in the page. Text that ends in an ellipsis is shortened on purpose; code, tables and the row of stories scroll sideways. */
function findTextFlaws(): string[] {
  const LEAK = /\bundefined\b|\bNaN\b|\[object /;
  const MAY_SCROLL = 'pre, textarea, :has(> table), #lifeStoryFeed';

  const flawOf = (text: Node, holder: Element): string | undefined => {
    if (LEAK.test(text.textContent ?? '')) return 'leaked value';
    const range = document.createRange();
    range.selectNode(text);
    const { left, right, top, bottom, width } = range.getBoundingClientRect();
    if (width === 0) return undefined;
    // A line's box is taller than its letters.
    const leading = Number.parseFloat(getComputedStyle(holder).fontSize) / 3;
    let isScrolled = false;
    for (let box: Element | null = holder; box; box = box.parentElement) {
      const style = getComputedStyle(box);
      const frame: DOMRect = box.getBoundingClientRect();
      if (style.display === 'contents') continue;
      const isForReadersOnly: boolean =
        box.clientWidth <= 1 && style.display !== 'inline' && style.overflowX !== 'visible';
      const isShortened = style.textOverflow === 'ellipsis' || style.webkitLineClamp !== 'none';
      if (isForReadersOnly || isShortened || box.matches(MAY_SCROLL)) return undefined;
      if (style.overflowX !== 'visible' && (left < frame.left - 1 || right > frame.right + 1))
        return 'overflows sideways';
      isScrolled ||= /auto|scroll/.test(style.overflowY);
      const isClipped = style.overflowY !== 'visible' && !isScrolled;
      if (isClipped && (top < frame.top - leading || bottom > frame.bottom + leading)) return 'cut off';
      if (style.position === 'fixed') break;
    }
    return left < -1 || right > document.documentElement.clientWidth + 1 ? 'off the screen' : undefined;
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

/** Runs in the page. Above a phone's hand stands all that there is to say of the battle; some card is whole nonetheless. */
export function findHandFlaws(): string[] {
  const pane = document.querySelector('.duel-action-scroll');
  const cards = [...document.querySelectorAll('.duel-hand-card')];
  const { veskBattleFocus, veskBattleLayout } = document.documentElement.dataset;
  const isOnPhone = veskBattleFocus === 'true' && veskBattleLayout !== 'desktop';
  const isCovered = document.querySelector(':modal, [aria-modal="true"], .duel-pomberly-selection-panel');
  if (!isOnPhone || !pane?.checkVisibility() || cards.length === 0 || isCovered) return [];

  const isWhole = (card: Element): boolean => {
    const { left, right, top, bottom } = card.getBoundingClientRect();
    return [top + 4, bottom - 4].every((y) =>
      [left + 6, right - 6].every((x) => card.contains(document.elementFromPoint(x, y))),
    );
  };
  const { scrollTop } = pane;
  let found = false;
  for (let top = 0; !found && top < pane.scrollHeight; top += 16) {
    pane.scrollTop = top;
    found = cards.some(isWhole);
  }
  pane.scrollTop = scrollTop;
  return found ? [] : ['no card of the hand can be seen whole'];
}
