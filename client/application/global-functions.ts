// Functions that other scripts of the page find under their bare names, as they call them.

import { buildStrengthSnapshot } from '../../game/life-wheel/strength/strength-snapshot.ts';
import { estimateWinRateByCombatUnit } from '../../game/life-wheel/strength/win-rate.ts';
import type { CombatPowerExportCharacter } from '../../game/records/duel-character.ts';
import {
  abandonCurrentCompetitionDraw,
  finalizeCompetitionStorePostFlow,
  storeCurrentWheelResultToCompetitionCard,
  type Telling,
} from '../login-card/competition/draft-ending.ts';
import {
  ensurePointsCompetitionDrawCycleStarted,
  preparePointsCompetitionDraw,
} from '../login-card/competition/draw-cycle.ts';
import { isPointsCompetitionDrawCycleActive } from '../login-card/competition/draw-quota.ts';
import { submitLowScoreRecordForCurrentWheel } from '../login-card/competition/low-score.ts';

/**
 * Collects the functions that publishGlobalFunctions puts on globalThis. Some entries are the
 * imported functions themselves, one of them under a second name as well; the others adapt
 * arguments or wrap the result around the import of the same name. Storing a result and finishing
 * the flow are two steps that a caller may take together or apart.
 */
const globalFunctions = {
  buildStrengthSnapshot,
  estimateWinRateByCombatUnit,
  preparePointsCompetitionDraw,
  isPointsCompetitionDrawCycleActive,
  ensurePointsCompetitionDrawCycleStarted,
  ensureCompetitionDraftCycleStarted: ensurePointsCompetitionDrawCycleStarted,

  /** The wheel defers what follows, and shows the grade first. */
  async storeCurrentWheelResultToCompetitionCard({
    deferPostStoreFlow = false,
    ...telling
  }: Telling & { deferPostStoreFlow?: boolean } = {}) {
    // The bare name means the import, not this method, so there is no recursion.
    const stored = await storeCurrentWheelResultToCompetitionCard(telling);
    // A caller that defers has to pass the result to finalizeCompetitionStorePostFlow later; a
    // failed store skips the flow either way.
    if (stored.ok && !deferPostStoreFlow) finalizeCompetitionStorePostFlow(telling);
    return stored;
  },
  async finalizeCompetitionStorePostFlow(stored: { ok: boolean }, telling?: Telling) {
    if (stored.ok) finalizeCompetitionStorePostFlow(telling);
    return stored;
  },
  async abandonCurrentCompetitionDraw(telling?: Telling) {
    const abandoned = abandonCurrentCompetitionDraw(telling);
    return { ok: abandoned, abandoned };
  },
  submitLowScoreRecordForCurrentWheel: ({ character }: { character?: CombatPowerExportCharacter } = {}) =>
    submitLowScoreRecordForCurrentWheel(character),
};

export function publishGlobalFunctions(): void {
  // Replaces any global that already has one of these names.
  Object.assign(globalThis, globalFunctions);
}
