// What kind of screen the page stands on: phone, compact touch screen or desktop, upright or lying. The root
// element carries the answer for the styles, and a page event tells of every change.
import { detectRuntime, type RuntimeId } from './app-platform.ts';
import { announce } from './page-events.ts';

export interface ViewportBox {
  /** The visible part, which shrinks when the keyboard opens. */
  width: number;
  height: number;
  /**
   * Profile and orientation are judged by the two layout sizes, so a visible part that shrinks on
   * its own does not turn one kind of screen into another.
   */
  layoutWidth: number;
  layoutHeight: number;
}

export type Orientation = 'portrait' | 'landscape';

export interface ViewportProfile extends ViewportBox {
  shortSide: number;
  longSide: number;
  coarsePointer: boolean;
  phoneLayout: boolean;
  compactTouch: boolean;
  orientation: Orientation;
  profile: `phone-${Orientation}` | `compact-${Orientation}` | 'desktop';
  runtime: RuntimeId;
  /**
   * True in the phone app whatever the screen's size, so a large tablet there can have the profile
   * 'desktop' and still get the mobile interface.
   */
  mobileAppUi: boolean;
}

export function readViewportBox(): ViewportBox {
  const { clientWidth, clientHeight } = document.documentElement;
  const { innerWidth, innerHeight, visualViewport } = window;
  // A size of 0 counts as unknown and falls through to the next source, which is why this uses
  // `||` and not `??`. When no source has a size, the result is 0.
  const layoutWidth = clientWidth || innerWidth || visualViewport?.width || 0;
  const layoutHeight = clientHeight || innerHeight || visualViewport?.height || 0;
  return {
    width: visualViewport?.width || layoutWidth,
    height: visualViewport?.height || layoutHeight,
    layoutWidth,
    layoutHeight,
  };
}

/** The orientation by the first source that knows one; shapes are asked before sensors. */
export function readStableOrientation(box: ViewportBox = readViewportBox()): Orientation {
  // Each source answers undefined when it cannot decide, which passes the question on. A square
  // 600x600 page, for example, is settled by the media query or by the screen's own report.
  return byShape(box) ?? byMediaQuery() ?? byScreen() ?? 'portrait';
}

function byShape(box: ViewportBox): Orientation | undefined {
  const width = box.layoutWidth || box.width;
  const height = box.layoutHeight || box.height;
  // Written as a negated test so that NaN is turned away together with 0 and negative sizes.
  if (!(width > 0 && height > 0) || width === height) return undefined;
  return width > height ? 'landscape' : 'portrait';
}

function byMediaQuery(): Orientation | undefined {
  const isPortrait = matches('(orientation: portrait)');
  // Equal answers decide nothing. That happens when `matchMedia` is missing, since `matches` then
  // gives false for both queries.
  if (isPortrait === matches('(orientation: landscape)')) return undefined;
  return isPortrait ? 'portrait' : 'landscape';
}

function byScreen(): Orientation | undefined {
  const type = String(window.screen?.orientation?.type ?? '');
  if (type.startsWith('landscape')) return 'landscape';
  if (type.startsWith('portrait')) return 'portrait';
  // The angle is signed, so -90 and 90 both mean landscape. Where the property is missing, NaN
  // fails every comparison below and the result is undefined.
  const angle = Math.abs(Number(window.orientation ?? Number.NaN));
  if (angle === 90) return 'landscape';
  return angle === 0 || angle === 180 ? 'portrait' : undefined;
}

const matches = (query: string): boolean => window.matchMedia?.(query)?.matches ?? false;

/**
 * The last reading, shared by all callers of `syncViewportProfile`. It starts empty, which no real
 * signature is, so the first reading always counts as a change.
 */
let lastSignature = '';

/** Reads the screen, marks the page and, unless told otherwise, announces a change. */
export function syncViewportProfile({ announce: tells = true } = {}): ViewportProfile {
  const profile = readProfile();
  // The page is marked before the event goes out, so listeners already find the new attributes and
  // sizes on the root element.
  markPage(profile);
  // Sizes are rounded so that a shift within a pixel is no change: widths of 390.2 and 390.4 both
  // read as 390. A field that is left out, such as `runtime`, does not cause an event by itself.
  const signature = [
    `${Math.round(profile.width)}x${Math.round(profile.height)}`,
    `${Math.round(profile.layoutWidth)}x${Math.round(profile.layoutHeight)}`,
    profile.profile,
    profile.coarsePointer,
  ].join(':');
  const hasChanged = signature !== lastSignature;
  // Kept even when the caller wants no event. A silent call therefore uses the change up, and the
  // next call on an unchanged screen announces nothing.
  lastSignature = signature;
  if (hasChanged && tells) announce('vesk-viewport-profile-changed', profile);
  return profile;
}

function readProfile(): ViewportProfile {
  const box = readViewportBox();
  const shortSide = Math.min(box.layoutWidth, box.layoutHeight);
  const longSide = Math.max(box.layoutWidth, box.layoutHeight);
  const coarsePointer = matches('(pointer: coarse)') || navigator.maxTouchPoints > 0;
  // The pointer plays no part here: 390x844 is a phone, and so is a 700x1000 window with a mouse.
  // The test for more than 0 keeps a page of unknown size from passing as a phone.
  const phoneLayout = shortSide > 0 && shortSide <= 760 && longSide <= 1180;
  // Every phone layout is compact too. Beyond that a touch screen is needed: 800x1280 is too wide
  // for a phone, but compact with touch and desktop without.
  const compactTouch = phoneLayout || (coarsePointer && shortSide <= 820 && longSide <= 1366);
  const orientation = readStableOrientation(box);
  const runtime = detectRuntime();
  return {
    ...box,
    shortSide,
    longSide,
    coarsePointer,
    phoneLayout,
    compactTouch,
    orientation,
    profile: phoneLayout ? `phone-${orientation}` : compactTouch ? `compact-${orientation}` : 'desktop',
    runtime,
    mobileAppUi: runtime === 'capacitor' || phoneLayout,
  };
}

function markPage(profile: ViewportProfile): void {
  const root = document.documentElement;
  root.setAttribute('data-vesk-phone-layout', String(profile.phoneLayout));
  root.setAttribute('data-vesk-compact-touch', String(profile.compactTouch));
  root.setAttribute('data-vesk-app-ui', profile.mobileAppUi ? 'mobile' : 'desktop');
  root.setAttribute('data-vesk-viewport-orientation', profile.orientation);
  root.setAttribute('data-vesk-viewport-profile', profile.profile);
  // These carry the visible size, not the layout size, so styles that use them follow the
  // keyboard.
  root.style.setProperty('--vesk-viewport-width', `${Math.round(profile.width)}px`);
  root.style.setProperty('--vesk-viewport-height', `${Math.round(profile.height)}px`);
}

/** From now on every change of the screen is read, once per animation frame however many events it brings. */
export function watchViewport(): void {
  // Belongs to this one call. A second call of `watchViewport` would add its own listeners and its
  // own frame, and nothing here takes listeners off again.
  let frame = 0;
  const schedule = (): void => {
    // Cancelling 0 or a frame that has already run has no effect, so no check is needed. A turn
    // that fires several of these events before the next frame leads to one reading.
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => syncViewportProfile());
  };
  window.addEventListener('resize', schedule, { passive: true });
  window.addEventListener('orientationchange', schedule, { passive: true });
  window.visualViewport?.addEventListener('resize', schedule, { passive: true });
}

/**
 * Adds the event to the shared interface, so that `announce` and `listen` check its name and its
 * detail.
 */
declare module './page-events.ts' {
  interface PageEvents {
    'vesk-viewport-profile-changed': ViewportProfile;
  }
}
