// What the wheel page remembers: the modes of a running spin, its sound, the debug entry, the flow views.
import type { PlayMode } from './life-wheel-run.ts';

export interface WheelPageSlice {
  /** The modes with which the running draw began; they are locked while it is set. */
  spinModeSnapshot: { token: number; playMode: PlayMode; aiFreeEnabled: boolean } | null;
  /** The three sound objects belong to the page, which narrows them when it uses them. */
  audioContext: unknown;
  spinSoundToken: number;
  spinSoundGain: unknown;
  speechVoice: unknown;
  debugMode: boolean;
  debugSummoned: boolean;
  debugSummonBuffer: string;
  mobileDebugGesture: MobileDebugGesture;
  mobileTopbarHidden: false;
  flowReviewZoom: number;
  /** The centre of the view as a share of the picture; 0 on an axis that shows all of it. */
  flowGraphViewportAnchor: { centerXRatio: number; centerYRatio: number } | null;
}

/** How far the hidden sequence of taps has come that opens the debug mode on a phone. */
export interface MobileDebugGesture {
  restartCount: number;
  feedbackCount: number;
  lifeFileCount: number;
  phase: 'restart' | 'feedback' | 'lifeFile';
}

export function createMobileDebugGesture(): MobileDebugGesture {
  return { restartCount: 0, feedbackCount: 0, lifeFileCount: 0, phase: 'restart' };
}

export function wheelPageSlice(): WheelPageSlice {
  return {
    spinModeSnapshot: null,
    audioContext: null,
    spinSoundToken: 0,
    spinSoundGain: null,
    speechVoice: null,
    debugMode: false,
    debugSummoned: false,
    debugSummonBuffer: '',
    mobileDebugGesture: createMobileDebugGesture(),
    mobileTopbarHidden: false,
    flowReviewZoom: 0.08,
    flowGraphViewportAnchor: null,
  };
}
