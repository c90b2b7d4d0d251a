// The whole duel: importing this publishes its rules and its runtime, and connects its page.
import '../../game/duel/index.ts';
import { keepDuelDocuments } from '../../game/duel/documents/loading.ts';
import { registerDuelModuleBoundaries } from '../../game/duel/facades/wiring.ts';
import { lookUp } from '../../game/registry/namespaces.ts';
import { listen } from '../platform/page-events.ts';
import { initialize } from './battle-page/battle-page.ts';
import { connectDuel } from './port.ts';
import { rehearseBeforeFirstDuel } from './rehearsal.ts';
import { duelRuntime } from './runtime/namespace.ts';
import { followLoginCardCharacters } from './runtime/pool.ts';
import { holdDuels } from './runtime/start.ts';
import { bindDuelPage } from './view/controls.ts';
import { connectDuelPageView } from './view/page.ts';
import { renderDuelMode } from './view/schedule.ts';
import { renderDuelCharacterCard } from './view/set-up/character-panel.ts';
import { syncDuelModeIsolation } from './view/set-up/status-lines.ts';

// Runs once on import and hands the duel's functions to the modules that call them by name or
// through a port. The page view is connected first, then the character functions are registered,
// and finally the empty functions in `duel` are replaced, so calls made through that port before
// this point do nothing.
connectDuelPageView();
const { getDuelCharacterCards, evaluateDuelCharacterCard } = duelRuntime;
const { importLoginCardCharacters, removeLoginCardCharactersFromPool } = duelRuntime;
// When the lookup finds no such namespace, the registration is skipped and the rest still
// connects.
lookUp('VeskCharacter')?.register({
  getDuelCharacterCards,
  evaluateDuelCharacterCard,
  renderDuelCharacterCard,
  importLoginCardCharacters,
  removeLoginCardCharactersFromPool,
});
connectDuel({
  bindDuel,
  registerDuelModuleBoundaries,
  keepDuelDocuments,
  holdDuels,
  initializeBattlePage: () => void initialize(),
  syncDuelModeIsolation,
  renderDuelMode,
});

/**
 * `connectDuel` above only stores `bindDuel`; calling it before this line has run would throw.
 */
let isBound = false;

function bindDuel(): void {
  if (isBound) return;
  // Set before the binding, so a repeated call cannot add the listeners twice.
  isBound = true;
  bindDuelPage();
  followLoginCardCharacters();
  // Not before all documents are there: a remembered room can turn to a battle page earlier.
  listen('vesk-runtime-ready', rehearseBeforeFirstDuel);
}
