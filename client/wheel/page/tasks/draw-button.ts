// The yellow edge of the platform. Whoever draws with the keyboard keeps it under their hand: a resting button
// loses the keyboard, so it is given back when there is something to do again.
import { els } from '../../../page/elements.ts';

let hadKeyboard = false;

/** The button rests under this text until the page shows the next task. */
export function holdDrawButton(text: string): void {
  const { drawBtn, wheelArea } = els;
  if (!drawBtn) return;
  const active = document.activeElement;
  hadKeyboard ||= active === drawBtn || (wheelArea?.contains(active) ?? false);
  drawBtn.disabled = true;
  drawBtn.textContent = text;
}

/** Without an action there is nothing to draw. */
export function offerDraw(action: string | undefined): void {
  const { drawBtn, nextBtn, wheelArea } = els;
  if (drawBtn) {
    drawBtn.disabled = action === undefined;
    drawBtn.textContent = action ?? '抽取';
  }
  // Unless the player has gone elsewhere meanwhile. At the end of a life there is its ticket to read.
  if (hadKeyboard && document.activeElement === document.body)
    (action ? drawBtn : wheelArea?.querySelector<HTMLElement>('.ending'))?.focus({ preventScroll: true });
  hadKeyboard = false;
  // Results go on by themselves.
  if (nextBtn) {
    nextBtn.disabled = true;
    nextBtn.hidden = true;
  }
}
