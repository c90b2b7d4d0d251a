// The end rules: how many rounds a duel may last at most. A missing or damaged document gives the usual ones.
import { recordOf } from '../../base/json.ts';
import { isList } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { authoredText } from '../authored.ts';

/**
 * The cap check reads only `safety` from this.
 */
export interface DuelEndRules {
  version: string;
  status: string;
  /**
   * The cap is inclusive: with a cap of 80, a duel still undecided when round 80 is checked ends
   * as a draw.
   */
  safety: { normalSafetyRoundCap: number; debugSafetyRoundCap: number; endReason: string };
  /** These three are carried for reference, and decide nothing. */
  primaryEndConditions: string[];
  legacy: { maxRoundsWinRateResolution: boolean; maxRoundsUse: string[] };
  notes: string;
}

/**
 * The document is read again on each call, so a change in the state counts from the next check on.
 */
export function getDuelEndRules(): DuelEndRules {
  return readDuelEndRules(state.duelEndRules);
}

/**
 * Both defaults come from the global state. The end check passes its own values, which keeps its
 * verdict independent of that state.
 */
export function getDuelSafetyRoundCap({ safety } = getDuelEndRules(), debugMode = state.debugMode): number {
  return debugMode ? safety.debugSafetyRoundCap : safety.normalSafetyRoundCap;
}

/**
 * Each field falls back by itself. A document that sets only a normal cap of 40 keeps it and gets
 * 120 for debugging. A cap of 0 or below counts as missing, because `readRounds` turns it into 0
 * and `||` moves on.
 */
export function readDuelEndRules(document: unknown): DuelEndRules {
  const written = recordOf(document);
  const safety = recordOf(written.safety);
  const legacy = recordOf(written.legacy);
  return {
    version: authoredText(written.version) || '0.1.0',
    status: authoredText(written.status) || 'CANDIDATE',
    primaryEndConditions: readTexts(written.primaryEndConditions, USUAL_ENDS),
    safety: {
      normalSafetyRoundCap: readRounds(safety.normalSafetyRoundCap) || 80,
      debugSafetyRoundCap: readRounds(safety.debugSafetyRoundCap) || 120,
      endReason: authoredText(safety.endReason) || 'safety_cap_reached',
    },
    legacy: {
      maxRoundsWinRateResolution: legacy.maxRoundsWinRateResolution === true,
      maxRoundsUse: readTexts(legacy.maxRoundsUse, USES_OF_THE_ESTIMATE),
    },
    notes: authoredText(written.notes),
  };
}

/** A whole number; 0 for what is none, or not above 0. */
export function readRounds(value: unknown): number {
  // For example, 12.6 gives 13, while 0.4 and -3 both give 0.
  return Math.max(0, Math.round(toNumber(value)));
}

/**
 * These lists stand below the function that uses them, which works as long as nobody calls it
 * while this module is still loading.
 */
const USUAL_ENDS = ['hp_depleted', 'mutual_collapse', 'special_rule'];
const USES_OF_THE_ESTIMATE = [
  'legacy_mode',
  'ai_narrative_reference',
  'ui_estimated_battle_length',
  'debug_display',
];

/**
 * Only a value that is no list brings the usual texts. An empty list stays empty.
 */
function readTexts(value: unknown, usual: readonly string[]): string[] {
  return (isList(value) ? value : usual).map(authoredText);
}
