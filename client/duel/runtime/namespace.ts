// The runtime as the other wings find it: `VeskDuelRuntime`. Cards, profiles and resources are handed out as
// copies; the battle is the live one.

import { copyPlain, recordOf } from '../../../game/base/json.ts';
import { updateDuelActionAvailability } from '../../../game/duel/battle/availability.ts';
import { duelResource } from '../../../game/duel/facades/resource.ts';
import { readDuelCharacterCard } from '../../../game/duel/fighters/character-card.ts';
import { initializeDuelHandState } from '../../../game/duel/hand/state/hand.ts';
import { addDuelScenario } from '../../../game/duel/scenario.ts';
import { hasKarveltMorvaneRuntimeCard } from '../../../game/gauntlet/roster.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { state } from '../../../game/state/state.ts';
import type { bossPanelRuntime } from '../../expedition/bosses/panels.ts';
import type { gauntletRuntime } from '../../gauntlet/index.ts';
import type { onlineRuntime } from '../../online/battle/index.ts';
import { pageAudience } from './battle-events.ts';
import { getDuelPerspectiveSideLabel } from './mode.ts';
import {
  evaluateDuelCharacterCard,
  getDuelCharacterCards,
  importLoginCardCharacters,
  removeLoginCardCharactersFromPool,
} from './pool.ts';
import { clearCurrentDuelBattle, startDuelBattle } from './start.ts';
import { view } from './view-port.ts';

/**
 * Gathers the runtime's functions into one object and, on loading, publishes it in the registry
 * and registers the page's listener for battle events. Calls from outside then work on the same
 * `state` and `view` as the runtime's own modules. Members that take a battle use the current one
 * when it is left out.
 */
export const duelRuntime = {
  startDuelBattle,
  hasKarveltMorvaneRuntimeCard,
  renderDuelMode: (): void => view.render(),

  // Only an explicit `render: false` leaves out the drawing. Without a battle nothing is updated
  // or drawn, and the answer is undefined.
  refreshDuelActionAvailability(battle = state.duelBattle, { render }: { render?: boolean } = {}) {
    if (!battle) return undefined;
    updateDuelActionAvailability(battle);
    if (render !== false) view.render();
    return battle.handState;
  },
  clearCurrentDuelBattle,

  // The pool's function hands out the cards themselves, so without the copy a caller's change
  // would reach the pool.
  getDuelCharacterCards: () => copyPlain(getDuelCharacterCards()),
  evaluateDuelCharacterCard: (card: unknown) =>
    copyPlain(evaluateDuelCharacterCard(readDuelCharacterCard(recordOf(card)))),
  deriveDuelResourcesFromProfile: (
    ...given: Parameters<typeof duelResource.deriveDuelResourcesFromProfile>
  ) => copyPlain(duelResource.deriveDuelResourcesFromProfile(...given)),
  importLoginCardCharacters,
  removeLoginCardCharactersFromPool,
  getCustomDuelCards: () => copyPlain(state.customDuelCards),

  getDuelBattle: () => state.duelBattle,
  /** For whoever has put another fighter into a running battle. Nothing is drawn. */
  resetDuelHandsForProfileChange(battle = state.duelBattle) {
    if (!battle) return undefined;
    // The hands are set up first, so that availability is worked out on the new hands and not on
    // those of the replaced fighter.
    const actionPoints = initializeDuelHandState(battle);
    updateDuelActionAvailability(battle);
    return actionPoints;
  },
  // A shallow copy: setting a field on it leaves the page's mode as it was.
  getDuelModeState: () => ({ ...state.duelModeState }),
};

// What is already published under this name is kept, but where both have a member, the one from
// `duelRuntime` wins because it is spread last.
publish('VeskDuelRuntime', { ...lookUp('VeskDuelRuntime'), ...duelRuntime });
publish('startDuelBattle', startDuelBattle);
publish('VeskDuelPerspectiveSideLabel', getDuelPerspectiveSideLabel);
addDuelScenario(pageAudience);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    /**
     * The other wings' members are partial, so a caller must reckon with their absence.
     */
    VeskDuelRuntime: Partial<typeof gauntletRuntime & typeof bossPanelRuntime & typeof onlineRuntime> &
      typeof duelRuntime;
    startDuelBattle: typeof startDuelBattle;
  }
}
