// What constitutions and special abilities note on a battle.
import type { PerSide } from '../types.ts';

export interface SpecialConstitutionMarks {
  physicalAwakeningUsed?: boolean;
  morvaneAppealUsed?: boolean;
}

/** The notes of special abilities, by side. Whoever deals hands and weights reads them there. */
export interface SpecialRuntimeRoot {
  counters: PerSide<Record<string, { value: number }>>;
  unlockedCards: PerSide<Record<string, true>>;
  injectedCards: PerSide<{ cardId: string; reason: string; abilityId: string; entry: string }[]>;
  /** By family of actions, summed. */
  weightDeltas: PerSide<Record<string, number>>;
}

export interface AbilityFields {
  /** Once-per-battle marks of special constitutions. */
  specialConstitutionState?: PerSide<SpecialConstitutionMarks>;
  specialConstitutionRandomCounter?: number;
  special?: SpecialRuntimeRoot;
  /** Newest first, at most eight. */
  specialMechanismErrors?: { actionId: string; message: string }[];
}
