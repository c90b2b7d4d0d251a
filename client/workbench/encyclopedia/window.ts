// The hand encyclopedia lies on the archive page. Set afloat, it stays over every page and can be read while
// a card is written.
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { show } from '../../page/markup.ts';
import { renderArticles } from './articles.ts';

/**
 * Shows the encyclopedia and moves one and the same details element between its place on the page
 * and the end of the body. Floating puts a placeholder where the book lay, and docking swaps the
 * book back into it, so the two belong together. The class named here is the only record of which
 * state the book is in; buttons, dragging and labels all ask for it. After each change showState
 * brings the labels and the hidden flag into line.
 */
const FLOATING = 'is-floating';
const SCROLL: ScrollIntoViewOptions = { block: 'nearest', behavior: 'smooth' };

export function bindEncyclopedia(): void {
  const book = els.customHandEncyclopedia;
  if (!book) return;
  show(els.customHandEncyclopediaArticles, renderArticles());
  onClick(els.customHandEncyclopediaToggle, () => {
    // Whether it is about to open or close, the book first goes home. For a docked book this
    // changes nothing, as there is no placeholder to replace.
    dock(book);
    book.open = !book.open;
    showState(book);
    if (book.open) book.scrollIntoView(SCROLL);
  });
  onClick(els.customHandEncyclopediaFloatBtn, (event) => {
    event.stopPropagation();
    // Opened before it floats, because the toggle listener below docks any book that it finds
    // closed.
    book.open = true;
    if (!isFloating(book)) float(book);
    else dock(book);
    showState(book);
    if (!isFloating(book)) book.scrollIntoView(SCROLL);
    els.customHandEncyclopediaFloatBtn?.focus({ preventScroll: true }); // moving the book has dropped it
  });
  // Its own title closes it too.
  book.addEventListener('toggle', () => {
    // Focus has to leave before the book is moved and hidden, or the keyboard user would lose his
    // place.
    if (!book.open && book.contains(document.activeElement)) els.customHandEncyclopediaToggle?.focus();
    if (!book.open) dock(book);
    showState(book);
  });
  const handle = book.querySelector<HTMLElement>('[data-archive-drag-handle]');
  if (handle) bindDragging(book, handle);
}

const isFloating = (book: HTMLElement): boolean => book.classList.contains(FLOATING);

/**
 * A closed book is hidden altogether, title included, so the way back in is through the buttons.
 */
function showState(book: HTMLDetailsElement): void {
  const { customHandEncyclopediaToggle: toggle, customHandEncyclopediaFloatBtn: floater } = els;
  book.hidden = !book.open;
  if (toggle) toggle.textContent = book.open ? '收起手札百科' : '打开手札百科';
  if (floater) floater.textContent = isFloating(book) ? '回到档案阅读' : '悬浮窗阅读';
}

function float(book: HTMLElement): void {
  const placeholder = document.createElement('div');
  placeholder.className = 'archive-encyclopedia-placeholder';
  book.replaceWith(placeholder);
  document.body.append(book);
  book.classList.add(FLOATING);
  // With a window 1280 wide, the width is 640 and left is 1280 - 640 - 24 = 616. At 390 the width
  // is 360, and left stops at 12 instead of 6.
  const width = within(innerWidth - 36, 360, 640);
  place(book, {
    width,
    height: within(innerHeight - 176, 300, 520),
    left: Math.max(12, innerWidth - width - 24),
    top: within(0.2 * innerHeight, 96, 180),
  });
}

function dock(book: HTMLElement): void {
  book.classList.remove(FLOATING);
  // Drops the position and size that place has written, which would otherwise still apply on the
  // page.
  book.removeAttribute('style');
  document.querySelector('.archive-encyclopedia-placeholder')?.replaceWith(book);
}

function bindDragging(book: HTMLElement, handle: HTMLElement): void {
  // Where the pointer went down and where the book was then. Each move is reckoned from these two,
  // so rounding does not add up.
  let drag: { press: PointerEvent; box: DOMRect } | undefined;
  handle.addEventListener('pointerdown', (press) => {
    const { target } = press;
    const isControl =
      target instanceof Element && target.closest('button, a, input, textarea, select, summary');
    if (!isFloating(book) || isControl) return;
    press.preventDefault();
    drag = { press, box: book.getBoundingClientRect() };
    // Moves keep coming to the handle even when the pointer runs ahead of it.
    handle.setPointerCapture(press.pointerId);
  });
  handle.addEventListener('pointermove', ({ pointerId, clientX, clientY }) => {
    // Also returns when no drag is under way, since undefined equals no pointer id.
    if (drag?.press.pointerId !== pointerId) return;
    const { press, box } = drag;
    // A book 640 wide in a window of 1280 can have its left edge from 8 to 632. Width and height
    // are not passed and so stay as they are.
    place(book, {
      left: within(box.left + clientX - press.clientX, 8, Math.max(0, innerWidth - box.width - 8)),
      top: within(box.top + clientY - press.clientY, 72, Math.max(72, innerHeight - box.height - 8)),
    });
  });
  handle.addEventListener('pointerup', ({ pointerId }) => {
    if (drag?.press.pointerId === pointerId) drag = undefined;
  });
  handle.addEventListener('pointercancel', () => {
    drag = undefined;
  });
}

function place(book: HTMLElement, box: Partial<Record<'left' | 'top' | 'width' | 'height', number>>): void {
  for (const [side, pixels] of Object.entries(box)) book.style.setProperty(side, `${Math.round(pixels)}px`);
}

/** On a screen too narrow for both bounds, the upper one wins. */
const within = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));
