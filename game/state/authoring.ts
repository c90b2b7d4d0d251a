// The character that the player is writing. Fields without an initial value join when they are first written.
import type { JsonRecord } from '../base/json.ts';

export interface AuthoringSlice {
  customDuelEditId: string;
  /** The hand card being edited, -1 for none. */
  customDuelHandEditIndex: number;
  pendingCustomDuelHandCards: JsonRecord[];
  pendingCustomDuelSpecialHandTags: string[];
  pendingCustomDuelDomainScript: JsonRecord | null;
  customDuelHandSeq: number;
  pendingCustomDuelSpecialConstitutionStatsApplied?: boolean;
  pendingCustomCharacterV3Draft?: JsonRecord | null;
  pendingCustomDuelEffectTools?: JsonRecord[];
  customDuelEffectEditIndex?: number;
  customDuelEffectSeq?: number;
  customDuelEffectNormalization?: JsonRecord | null;
  customDuelEffectSourceDocument?: JsonRecord;
  customDuelEffectSemanticInterpretation?: JsonRecord | null;
  pendingDuelAiCandidate?: JsonRecord;
  duelAiProgressStartedAt?: number;
  duelAiProgressTimer?: unknown;
}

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
