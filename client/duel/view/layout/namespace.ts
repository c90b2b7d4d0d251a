// The phone's battle layout as the other wings find it: `VeskDuelMobileInteraction`.
import { publish } from '../../../../game/registry/namespaces.ts';
import {
  bindBattlePaneScroll,
  captureBattlePaneScroll,
  getBattlePaneScrollSnapshot,
  resetBattlePaneScroll,
  restoreBattlePaneScroll,
} from './pane-scroll.ts';
import { normalizeBattlePaneView, paneSelectors } from './panes.ts';
import { deriveMobileBattleLayout, syncMobileBattleLayout } from './screen.ts';

/**
 * The object holds no state: the scroll offsets live in the pane-scroll module, so callers through
 * this namespace and direct importers share them.
 */
const duelMobileInteraction = {
  version: '26.7-mobile-dual-scroll-r1',
  paneSelectors,
  normalizeBattlePaneView,
  deriveMobileBattleLayout,
  syncMobileBattleLayout,
  captureBattlePaneScroll,
  restoreBattlePaneScroll,
  bindBattlePaneScroll,
  resetBattlePaneScroll,
  getBattlePaneScrollSnapshot,
};
// This runs on import, so the module has to be loaded before anyone looks the name up.
publish('VeskDuelMobileInteraction', duelMobileInteraction);

/**
 * The type is taken from the object, so a member added above is declared here too.
 */
declare module '../../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelMobileInteraction: typeof duelMobileInteraction;
  }
}
