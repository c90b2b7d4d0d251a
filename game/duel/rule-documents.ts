// The duel's rule documents as start-up loaded them. Until one is there, a built-in one stands in, shared and
// frozen. One that failed to load is an empty record, and its readers know what to do without: nothing is merged.
import type { JsonRecord } from '../base/json.ts';
import { state } from '../state/state.ts';
import { BUILT_IN_ACTION_RULES } from './built-in/action-rules.ts';
import { BUILT_IN_HAND_RULES } from './built-in/hand-rules.ts';
import { DEFAULT_DUEL_RESOURCE_RULES } from './built-in/resource-rules.ts';
import {
  BUILT_IN_BETA_COPY,
  BUILT_IN_CARD_COPY_RULES,
  BUILT_IN_CARD_TEMPLATE_RULES,
  BUILT_IN_CHARACTER_CARD_RULES,
  BUILT_IN_MECHANIC_RULES,
} from './built-in/small-documents.ts';
import type { SpecialAbility } from './special-abilities/types.ts';

export function getDuelResourceRules(): JsonRecord {
  return state.duelResourceRules ?? DEFAULT_DUEL_RESOURCE_RULES;
}

export function getDuelCardTemplateRules(): JsonRecord {
  return state.duelCardTemplateRules ?? BUILT_IN_CARD_TEMPLATE_RULES;
}

export function getDuelCardCopyRules(): JsonRecord {
  return state.duelCardCopyRules ?? BUILT_IN_CARD_COPY_RULES;
}

export function getDuelActionRules(): JsonRecord {
  return state.duelActionRules ?? BUILT_IN_ACTION_RULES;
}

export function getDuelMechanicTemplateRules(): JsonRecord {
  return state.duelMechanicRules ?? BUILT_IN_MECHANIC_RULES;
}

export function getDuelHandRules(): JsonRecord {
  return state.techniqueHandRules ?? BUILT_IN_HAND_RULES;
}

export function getDuelCharacterCardRules(): JsonRecord {
  return state.duelCharacterCardRules ?? BUILT_IN_CHARACTER_CARD_RULES;
}

export function getDuelBetaCopy(): JsonRecord {
  return state.duelBetaCopy ?? BUILT_IN_BETA_COPY;
}

export function getBattleSpecialAbilitiesForRuntime(): readonly SpecialAbility[] {
  return state.battleSpecialAbilities?.abilities ?? [];
}
