// The page that explains online play. It stands in for the tutorial's course, which a guest cannot take.
import { lookUpByText } from '../../../game/registry/namespaces.ts';
import { type BattlePageState, getBattlePageState } from '../../duel/battle-page/battle-page.ts';
import type {} from '../../login-card/gate/tutorial-request.ts'; // declares the request
import { els } from '../../page/elements.ts';
import { keepKeyboardIn } from '../../page/focus-trap.ts';
import { onClick } from '../../page/handlers.ts';
import { setLayerShown } from '../../page/writes.ts';
import { announce, listen } from '../../platform/page-events.ts';
import { persistentStore } from '../../platform/storage.ts';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../platform/storage-keys.ts';

/**
 * Opens and closes the help dialog for online play, on a button press or on the first visit to the
 * online page. Each wish to open is first announced as a tutorial request, and the dialog shows
 * only if no listener takes it. Having seen it is remembered in the persistent store, and the
 * focus from before opening is kept so that closing can give it back.
 */
let focusedBefore: Element | null = null;
/** Where storage is blocked, the help would else come back with every turn of a battle. */
let isSeenButUnstored = false;

export function bindOnlineHelp(): void {
  onClick(els.onlineHelpBtn, () => showOnlineHelpOnce(true));
  for (const control of [els.onlineHelpCloseBtn, els.onlineHelpConfirmBtn, ...els.onlineHelpBackdrops])
    onClick(control, closeOnlineHelp);
  keepKeyboardIn(els.onlineHelpDialog);
  listen('vesk-battle-page-state', handleBattlePageStateForHelp);
  // The page may already be the online one when this is bound, and no event would then tell of it.
  handleBattlePageStateForHelp();
}

function handleBattlePageStateForHelp({ activePage }: BattlePageState = getBattlePageState()): void {
  if (activePage === 'online') showOnlineHelpOnce();
}

function showOnlineHelpOnce(force = false): void {
  const source = force ? 'online-help-button' : 'online-first-visit';
  const request = { courseId: 'online', force, start: force, source };
  // A listener takes the request by cancelling the event, which makes announce answer false.
  const isTaken = !announce('vesk-tutorial-request', request, { cancelable: true });
  if (isTaken) return;
  // Pressing the button gets past both checks; a mere visit is stopped by either.
  if (!force && (lookUpByText('VeskTutorialSystem') || hasSeenHelp())) return;
  markHelpSeen();
  // Stops when the dialog is missing or already open. In the second case, going on would replace
  // the remembered focus with an element inside the dialog.
  if (!els.onlineHelpDialog?.hidden) return;
  focusedBefore = document.activeElement;
  setOpen(els.onlineHelpDialog, true);
  // Focus waits for the next frame, since an element that is still hidden cannot take it.
  requestAnimationFrame(() => els.onlineHelpCloseBtn?.focus({ preventScroll: true }));
}

/** Whether it was open. */
function closeOnlineHelp(): boolean {
  if (!els.onlineHelpDialog || els.onlineHelpDialog.hidden) return false;
  setOpen(els.onlineHelpDialog, false);
  // The remembered element may be null or no HTMLElement, and then the focus is left alone.
  if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
  focusedBefore = null;
  return true;
}

function setOpen(dialog: HTMLElement, isOpen: boolean): void {
  setLayerShown(dialog, isOpen);
  document.body.classList.toggle('online-help-open', isOpen);
}

function hasSeenHelp(): boolean {
  return isSeenButUnstored || persistentStore.read(ONLINE_HELP_SEEN_STORAGE_KEY) === 'true';
}

function markHelpSeen(): void {
  isSeenButUnstored = !persistentStore.write(ONLINE_HELP_SEEN_STORAGE_KEY, 'true');
}
