// The two hidden ways into the debug mode, for administrators with a session on the game server: a key chord on
// a desktop, a sequence of taps on three ordinary controls on a phone.
import { state } from '../../../game/state/state.ts';
import { createMobileDebugGesture } from '../../../game/state/wheel-page.ts';
import { beginNextLife } from '../../login-card/competition/draft-guard.ts';
import {
  canUseDebugModeInCompetition,
  hasAdminSession,
  refreshAfterDebugModeChange,
} from '../../login-card/competition/mode-switches.ts';
import { els } from '../../page/elements.ts';
import { syncDebugMode } from '../page/settings/modes.ts';

type Gesture = typeof state.mobileDebugGesture;
export type GestureAction = Gesture['phase'];

const MOBILE_TOPBAR_QUERY = '(max-width: 640px)';

/** Three restarts, eight taps on the contact, two on the life story. */
const GESTURE_STEPS: Readonly<
  Record<GestureAction, { count: Exclude<keyof Gesture, 'phase'>; taps: number; next?: GestureAction }>
> = {
  restart: { count: 'restartCount', taps: 3, next: 'feedback' },
  feedback: { count: 'feedbackCount', taps: 8, next: 'lifeFile' },
  lifeFile: { count: 'lifeFileCount', taps: 2 },
};

export function handleRestartButtonClick(): void {
  trackMobileDebugGesture('restart');
  beginNextLife();
}

export function handleFeedbackContactClick(): void {
  trackMobileDebugGesture('feedback');
}

/** Counts one tap. A tap out of turn begins the sequence anew, and only a restart can be its first. */
export function trackMobileDebugGesture(action: GestureAction): void {
  if (state.debugMode || state.debugSummoned) return;
  if (!isMobileViewport()) {
    resetMobileDebugGesture();
    return;
  }
  if (action !== state.mobileDebugGesture.phase) resetMobileDebugGesture();
  const gesture = state.mobileDebugGesture;
  if (action !== gesture.phase) return;
  const { count, taps, next } = GESTURE_STEPS[action];
  gesture[count] += 1;
  if (gesture[count] !== taps) return;
  if (next) gesture.phase = next;
  else void activateMobileDebugGesture();
}

export function resetMobileDebugGesture(): void {
  state.mobileDebugGesture = createMobileDebugGesture();
}

/** The end of the sequence: the debug mode itself. */
export async function activateMobileDebugGesture(): Promise<void> {
  const isAllowed = await isDebugEntryAllowed('请先在监控器登录管理员账号；移动端调试入口未开启。');
  resetMobileDebugGesture();
  if (!isAllowed) return;
  state.debugMode = true;
  state.debugSummoned = true;
  refreshAfterDebugModeChange();
}

export function isMobileViewport(): boolean {
  return typeof matchMedia === 'function' && matchMedia(MOBILE_TOPBAR_QUERY).matches;
}

export function handleDebugSummonKeydown(event: KeyboardEvent): void {
  if (state.debugSummoned || state.debugMode || event.defaultPrevented) return;
  if (event.metaKey || event.altKey || !event.ctrlKey || !event.shiftKey) return;
  if (event.key.toLowerCase() !== 'd' || isEditableTarget(event.target)) return;
  event.preventDefault();
  void summonDebugControl();
}

export function isEditableTarget(target: EventTarget | null): boolean {
  return (
    target instanceof Element && target.closest('input, textarea, select, [contenteditable="true"]') !== null
  );
}

/** Reveals the switch of the debug mode; the administrator turns it on. */
export async function summonDebugControl(): Promise<void> {
  if (!(await isDebugEntryAllowed('请先在监控器登录管理员账号；调试入口未开启。'))) return;
  state.debugSummoned = true;
  syncDebugMode();
  els.debugToggle?.focus();
}

/** Refuses aloud without a session, and silently in a competition without an administrator's card. */
async function isDebugEntryAllowed(refusal: string): Promise<boolean> {
  const hasSession = await hasAdminSession();
  if (hasSession && canUseDebugModeInCompetition()) return true;
  syncDebugMode();
  if (!hasSession) window.alert(refusal);
  return false;
}
