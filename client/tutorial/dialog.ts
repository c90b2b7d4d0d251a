// The tutorial's two places on the page: the dialog, as the centre or as a course's card, and the dock.
import type { TutorialCourse } from '../../game/tutorial/course.ts';
import { els } from '../page/elements.ts';
import { setLayerShown } from '../page/writes.ts';
import { clearHighlight } from './target.ts';

type View = 'center' | 'course';

let returnFocus: Element | null = null;

/** The view in which the dialog stands; none while it is hidden. */
export function getShownView(): string | undefined {
  const dialog = els.tutorialCenterDialog;
  return dialog?.hidden === false ? dialog.dataset.tutorialView : undefined;
}

export const hasKeyboard = (): boolean => els.tutorialCenterDialog?.contains(document.activeElement) ?? false;

export function showDialog(view: View): void {
  const dialog = els.tutorialCenterDialog;
  if (!dialog) return;
  // The dialog's own buttons vanish with it: the keyboard could not return to one of them.
  if (!hasKeyboard()) returnFocus = document.activeElement;
  setShown(true);
  dialog.setAttribute('aria-modal', String(view === 'center'));
  dialog.dataset.tutorialView = view;
  els.tutorialCoursePanel?.toggleAttribute('hidden', view !== 'course');
  els.tutorialResumeDock?.toggleAttribute('hidden', true);
}

export function hideDialog({ restoreFocus = true } = {}): void {
  clearHighlight();
  setShown(false);
  if (restoreFocus) giveFocusBack();
  returnFocus = null;
}

export function showDock(purpose: 'offer' | 'resume', { id, title }: TutorialCourse): void {
  const dock = els.tutorialResumeDock;
  if (!dock) return;
  dock.textContent = `${purpose === 'offer' ? '开始' : '继续'}「${title}」教学`;
  for (const mark of ['data-tutorial-offer', 'data-tutorial-resume']) dock.removeAttribute(mark);
  dock.setAttribute(`data-tutorial-${purpose}`, id);
  dock.hidden = false;
}

function setShown(isShown: boolean): void {
  setLayerShown(els.tutorialCenterDialog, isShown);
  document.body.classList.toggle('tutorial-system-open', isShown);
}

/** A course may have led away from where the keyboard stood; then it begins at the top of the page. */
function giveFocusBack(): void {
  if (returnFocus instanceof HTMLElement) returnFocus.focus({ preventScroll: true });
  if (document.activeElement !== returnFocus)
    document.querySelector<HTMLElement>('.app')?.focus({ preventScroll: true });
}
