// A second tap in haste was meant for what stood there before. So what has just opened takes no answer until it
// could be read.
const READING_MS = 400;

const waiting = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/** Holds everything in the sheet for a moment; then the keyboard may go there. */
export function letRead(sheet: HTMLElement, takeFocus: () => void): void {
  clearTimeout(waiting.get(sheet));
  sheet.toggleAttribute('inert', true);
  // Else the key that opened the sheet would press its button once more.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const timer = setTimeout(() => {
    waiting.delete(sheet);
    sheet.toggleAttribute('inert', false);
    takeFocus();
  }, READING_MS);
  waiting.set(sheet, timer);
}

export const isStillUnread = (sheet: HTMLElement): boolean => waiting.has(sheet);
