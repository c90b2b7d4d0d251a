// `VeskDuelRuntime` before the duel has arrived.
import { publishStandIns } from '../registries/stand-ins.ts';
import type { duelRuntime } from './runtime/namespace.ts';

/**
 * Gives `publishStandIns` the operation names of `VeskDuelRuntime` and no values. `satisfies` ties
 * the list to `duelRuntime`, so a missing or surplus name fails type checking, while the type-only
 * import loads none of the runtime.
 */
const operations = {
  startDuelBattle: true,
  hasKarveltMorvaneRuntimeCard: true,
  renderDuelMode: true,
  refreshDuelActionAvailability: true,
  clearCurrentDuelBattle: true,
  getDuelCharacterCards: true,
  evaluateDuelCharacterCard: true,
  deriveDuelResourcesFromProfile: true,
  importLoginCardCharacters: true,
  removeLoginCardCharactersFromPool: true,
  getCustomDuelCards: true,
  getDuelBattle: true,
  resetDuelHandsForProfileChange: true,
  getDuelModeState: true,
} satisfies Record<keyof typeof duelRuntime, true>;

publishStandIns({ VeskDuelRuntime: { operations: Object.keys(operations), values: {} } });
