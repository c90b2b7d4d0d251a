// How often the duel page was asked to draw, and how much of the page each drawing could keep. Nothing reads these
// but whoever looks into a slow page.
import { publish } from '../../../game/registry/namespaces.ts';

export const duelRenderPerformance = {
  requested: 0,
  committed: 0,
  skippedIdentical: 0,
  cancelledStaleFrames: 0,
  animationsApplied: 0,
  fullReplacements: 0,
  incrementalPatches: 0,
  preservedHandPanels: 0,
  preservedHandCards: 0,
  scrollCorrections: 0,
  lastCommitAt: 0,
};
publish('VeskDuelRenderPerformance', duelRenderPerformance);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelRenderPerformance: typeof duelRenderPerformance;
  }
}
