// The character that the player is writing. Fields without an initial value join when they are first written.
import type { DuelAiCandidate, WorkbenchDraft } from '../authoring/drafts/candidate.ts';
import type { ChineseEffectNormalization } from '../authoring/effects/types.ts';
import type { OcSourceDocumentRecord } from '../authoring/interpretation/source-document.ts';
import type { OcInterpretationValidation } from '../authoring/interpretation/validation.ts';
import type { JsonRecord } from '../base/json.ts';
import type { AtomicEffect } from '../duel/types.ts';

/**
 * The optional fields have two empty states where their type admits null: undefined before the
 * first write, and null once something has stored it. A test for `=== null` misses the first.
 */
export interface AuthoringSlice {
  customDuelEditId: string;
  /** The hand card being edited, -1 for none. */
  customDuelHandEditIndex: number;
  pendingCustomDuelHandCards: JsonRecord[];
  pendingCustomDuelSpecialHandTags: string[];
  pendingCustomDuelDomainScript: JsonRecord | null;
  /**
   * A plain number that starts at 0 with each new slice, unlike the edit index above, where 0 is
   * already a card and -1 has to mean none.
   */
  customDuelHandSeq: number;
  pendingCustomDuelSpecialConstitutionStatsApplied?: boolean;
  pendingCustomCharacterV3Draft?: WorkbenchDraft | null;
  pendingCustomDuelEffectTools?: AtomicEffect[];
  customDuelEffectEditIndex?: number;
  customDuelEffectSeq?: number;
  customDuelEffectNormalization?: ChineseEffectNormalization | null;
  customDuelEffectSourceDocument?: OcSourceDocumentRecord;
  customDuelEffectSemanticInterpretation?: OcInterpretationValidation | null;
  pendingDuelAiCandidate?: DuelAiCandidate;
}

/**
 * Each call makes new arrays, so two slices never share a list. The optional fields are left out
 * altogether: assigning this result over a used slice resets the listed fields but leaves an old
 * draft or candidate in place.
 */
export function authoringSlice(): AuthoringSlice {
  return {
    customDuelEditId: '',
    customDuelHandEditIndex: -1,
    pendingCustomDuelHandCards: [],
    pendingCustomDuelSpecialHandTags: [],
    pendingCustomDuelDomainScript: null,
    customDuelHandSeq: 0,
  };
}
