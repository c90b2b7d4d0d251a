// Which of its three layouts a battle takes on this screen. The styles read the answer from the root element.
import { toNumber } from '../../../../game/base/numbers.ts';

export type BattleLayout = 'desktop' | 'compact-single' | 'landscape-dual';

export interface BattleScreen {
  width?: number;
  height?: number;
  /** Without it the shape decides. */
  orientation?: string | undefined;
  compactTouch?: boolean;
  phoneLayout?: boolean;
  nativeRuntime?: boolean;
}

/**
 * Measured against the longer edge, so a wide but small screen still gets one pane: 844 by 390
 * passes, 568 by 320 does not.
 */
const ROOM_FOR_TWO_PANES = 600;

export function deriveMobileBattleLayout(screen: BattleScreen = {}): BattleLayout {
  const width = toNumber(screen.width);
  const height = toNumber(screen.height);
  const isCompact = screen.compactTouch || screen.phoneLayout || screen.nativeRuntime;
  // A size of 0 or less says nothing about the shape, so it ends in the desktop layout even when a
  // compact flag is set.
  if (!isCompact || width <= 0 || height <= 0) return 'desktop';
  // A named orientation outranks the measured shape. Without one a square, say 700 by 700, is not
  // landscape, since the width has to be greater than the height.
  const isLandscape = screen.orientation ? screen.orientation === 'landscape' : width > height;
  return isLandscape && Math.max(width, height) >= ROOM_FOR_TWO_PANES ? 'landscape-dual' : 'compact-single';
}

export function syncMobileBattleLayout(root?: HTMLElement | null): BattleLayout {
  if (!root) return 'desktop';
  const marks = root.dataset;
  const layout = deriveMobileBattleLayout({
    width: window.visualViewport?.width ?? window.innerWidth,
    height: window.visualViewport?.height ?? window.innerHeight,
    orientation: marks.veskViewportOrientation,
    compactTouch: marks.veskCompactTouch === 'true',
    phoneLayout: marks.veskPhoneLayout === 'true',
    nativeRuntime: (marks.veskAppRuntime || marks.veskAppRuntimeHint) === 'capacitor',
  });
  // Written only on a change, since a write to the root has the page's styles looked at again. A
  // caller that needs the former layout has to read it before this call.
  if (marks.veskBattleLayout !== layout) marks.veskBattleLayout = layout;
  return layout;
}
