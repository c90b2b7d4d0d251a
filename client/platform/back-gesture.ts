// One way back for the phone's back button and the Escape key: it closes what lies on top, one thing at a time.
import { phonePlugins } from './native-bridges.ts';
import { announce } from './page-events.ts';

interface Overlay {
  surface: string;
  closeControl: string;
  /** The control serves every view of the surface, though only one shows it. */
  worksUnseen?: true;
}

/** What covers the page, uppermost first, and the control that closes it. */
const closableOverlays: readonly Overlay[] = [
  { surface: 'supportPaymentModal', closeControl: 'supportPaymentCloseBtn' },
  { surface: 'aiCreditsOverlay', closeControl: 'aiCreditsBackdrop' },
  { surface: 'v224UpdateModal', closeControl: 'v224UpdateModalClose' },
  { surface: 'loginCardLibraryModal', closeControl: 'loginCardLibraryCloseBtn' },
  { surface: 'onlineHelpDialog', closeControl: 'onlineHelpCloseBtn' },
  { surface: 'velinCinematic', closeControl: 'velinCinematicSkip' },
  { surface: 'velinModal', closeControl: 'velinModalCloseBtn' },
  { surface: 'duelAiDesignerDialog', closeControl: 'duelAiDesignerCloseBtn' },
  { surface: 'ocDetailDialog', closeControl: 'ocDetailCloseBtn' },
  { surface: 'lifeStoryPublishDialog', closeControl: 'lifeStoryPublishCloseBtn' },
  { surface: 'globalSettingsPanel', closeControl: 'globalSettingsCloseBtn' },
  { surface: 'tutorialCenterDialog', closeControl: 'tutorialCollapseBtn', worksUnseen: true },
  { surface: 'loginTutorialPanel', closeControl: 'loginTutorialCollapseBtn' },
];

/** Goes one step back; true when there was one. */
export function handleMobileBack(source = 'native'): boolean {
  return (
    closeUppermostOverlay() ||
    cancelNativeDialog() ||
    isQuestionOpen() ||
    closeLastDisclosure() ||
    isTakenByListener(source) ||
    leaveExpeditionFocus()
  );
}

function closeUppermostOverlay(): boolean {
  const dialog = uppermostNativeDialog();
  for (const { surface, closeControl, worksUnseen } of closableOverlays) {
    if ((dialog && dialog.id !== surface) || !isWithinReach(document.getElementById(surface))) continue;
    const control = document.getElementById(closeControl);
    if (!control || control.matches(':disabled') || !(worksUnseen || isVisible(control))) continue;
    control.click();
    return true;
  }
  return false;
}

/** As the browser does for Escape: a dialog that must be answered refuses. */
function cancelNativeDialog(): boolean {
  const dialog = uppermostNativeDialog();
  if (dialog?.dispatchEvent(new Event('cancel', { cancelable: true }))) dialog.close();
  return dialog !== undefined;
}

/** Nothing can lie over one. */
const uppermostNativeDialog = (): HTMLDialogElement | undefined =>
  [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1);

/** A step back must not change the page under a question that waits for its answer. */
const isQuestionOpen = (): boolean => [...document.querySelectorAll('[aria-modal="true"]')].some(isVisible);

function closeLastDisclosure(): boolean {
  const last = [...document.querySelectorAll<HTMLDetailsElement>('details[open]')].findLast(isWithinReach);
  if (!last) return false;
  if (last.contains(document.activeElement)) last.querySelector('summary')?.focus();
  last.open = false;
  return true;
}

/** Whoever has a step back of its own, such as a battle in focus, cancels the request. */
function isTakenByListener(source: string): boolean {
  const viewportProfile = document.documentElement.getAttribute('data-vesk-viewport-profile') ?? 'desktop';
  return !announce('vesk-mobile-back-request', { source, viewportProfile }, { cancelable: true });
}

function leaveExpeditionFocus(): boolean {
  if (document.documentElement.getAttribute('data-vesk-velin-focus') !== 'true') return false;
  const link = document.querySelector<HTMLElement>('[data-vesk-battle-open="home"]');
  if (!isWithinReach(link)) return false;
  link.click();
  return true;
}

/** Not so the game behind the gate, or a layer under another. */
function isWithinReach<Shown extends Element>(element: Shown | null): element is Shown {
  return isVisible(element) && !element.closest('[inert]');
}

export function isVisible<Shown extends Element>(element: Shown | null): element is Shown {
  if (!element?.isConnected || element.hasAttribute('hidden')) return false;
  if (element.getAttribute('aria-hidden') === 'true' || element.getClientRects().length === 0) return false;
  const { display, visibility } = getComputedStyle(element);
  return display !== 'none' && visibility !== 'hidden';
}

export function bindBackGestures(): void {
  document.addEventListener('keydown', (event) => {
    // While Chinese text is being composed, Escape belongs to the input method.
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
    if (handleMobileBack('keyboard')) event.preventDefault();
  });
  bindBackButton().catch(() => {
    // Without the phone's back button the Escape key remains.
  });
}

async function bindBackButton(): Promise<void> {
  await phonePlugins().App?.addListener?.('backButton', () => handleMobileBack('android'));
}

declare module './page-events.ts' {
  interface PageEvents {
    /** Cancelled by the listener that took the step back. */
    'vesk-mobile-back-request': { source: string; viewportProfile: string };
  }
}
