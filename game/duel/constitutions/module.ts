// Special constitutions as the rest of the game finds them.

import {
  applyStatContract,
  augmentProfile,
  buildEvidenceText,
  CONSTITUTION_HAND_TAGS,
  CONSTITUTION_IDS,
  CONSTITUTION_STATUS_IDS,
  getConstitutionIds,
  has,
  shiftRank,
} from '../../character/constitutions.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { getSpecialEffectId, isCursedTechniqueAction, isCursedToolAction, isMeleeAction } from './actions.ts';
import { applySpecialAction, consumePositiveEnergyShell } from './cards.ts';
import {
  applyActionPatch,
  applyRoundPassive,
  getActionAvailability,
  getConditionalEvasionBonus,
  getCostOverride,
  getSelectionBonus,
  initializeResource,
  resolveClosedDomainSpecialEvasion,
} from './hooks.ts';

/**
 * Gathers the constitution rules and duel hooks into one object. Call initializeResource before
 * the other hooks: it stores the found constitutions on the fighter, and the later checks read
 * that list, asking has only when it is absent. Object.freeze is shallow and works in place, so
 * the three inner tables are frozen for their other importers too.
 */
export const specialConstitution = Object.freeze({
  namespace: 'VeskSpecialConstitution',
  version: '1.0.0-v26.7-special-constitution-contract',
  ids: Object.freeze(CONSTITUTION_IDS),
  handTags: Object.freeze(CONSTITUTION_HAND_TAGS),
  statusIds: Object.freeze(CONSTITUTION_STATUS_IDS),
  ranks: DUEL_RANKS,
  buildEvidenceText,
  getConstitutionIds,
  has,
  shiftRank,
  applyStatContract,
  augmentProfile,
  initializeResource,
  isCursedToolAction,
  isMeleeAction,
  isCursedTechniqueAction,
  getSpecialEffectId,
  getSelectionBonus,
  getCostOverride,
  getActionAvailability,
  applyActionPatch,
  applySpecialAction,
  getConditionalEvasionBonus,
  applyRoundPassive,
  consumePositiveEnergyShell,
  resolveClosedDomainSpecialEvasion,
});

/**
 * Merges a type into the registry's interface and emits nothing at run time. The key has to match
 * the namespace string above, since nothing here ties the two together.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskSpecialConstitution: typeof specialConstitution;
  }
}
