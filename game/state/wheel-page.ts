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
  mobileDebugGesture: {
    restartCount: number;
    feedbackCount: number;
    lifeFileCount: number;
    phase: 'restart' | 'feedback' | 'lifeFile';
  };
  mobileTopbarHidden: false;
  flowReviewZoom: number;
  flowGraphViewportAnchor: { x: number; y: number } | null;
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
    mobileDebugGesture: { restartCount: 0, feedbackCount: 0, lifeFileCount: 0, phase: 'restart' },
    mobileTopbarHidden: false,
    flowReviewZoom: 0.08,
    flowGraphViewportAnchor: null,
  };
}
