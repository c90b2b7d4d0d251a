// What the start-up asks of the duel. Its code comes behind the first wheel, with the full application.
import type { DuelDocuments } from '../../game/duel/documents/catalogue.ts';

export const duel = {
  /** Its controls and what it listens to. */
  bindDuel(): void {},
  registerDuelModuleBoundaries(): void {},
  keepDuelDocuments(_documents: DuelDocuments): void {},
  holdDuels(_isHeld: boolean): void {},
  initializeBattlePage(): void {},
  syncDuelModeIsolation(): void {},
  renderDuelMode(): void {},
};

export function connectDuel(connected: typeof duel): void {
  Object.assign(duel, connected);
}
