// What the player has chosen on the gauntlet's page.
import type { KarveltChallengeMode } from '../../game/duel/types.ts';
import { normalizeKarveltChallengeMode } from '../../game/gauntlet/challenge.ts';
import { els } from '../page/elements.ts';

/**
 * Reads the choices from the page's controls at each call and keeps no copy, so an answer holds
 * only until the player changes something.
 */
export const getKarveltRosterSelects = (): readonly HTMLSelectElement[] => els.karveltRosterSelects;

/**
 * Empty places are dropped, so the list can be shorter than the row of selects and an index in it
 * need not match a select. An id chosen twice stays twice.
 */
export function getKarveltRosterSelectionIds(): string[] {
  return getKarveltRosterSelects()
    .map(({ value }) => value.trim())
    .filter(Boolean);
}

export function getSelectedKarveltChallengeMode(): KarveltChallengeMode {
  return normalizeKarveltChallengeMode(els.karveltBattleModeSelect?.value);
}
