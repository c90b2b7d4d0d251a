// The battle data layer, published for everybody who plays or shows a card.
import '../special-abilities/index.ts';
import { publish } from '../../registry/namespaces.ts';
import {
  getBattleEfficiencyCostMultiplier,
  getBattleEfficiencyCostPerPoint,
  resolveBattleCardCeCost,
} from './ce-cost.ts';
import { getBattleCardCoreWeights } from './core-weights.ts';
import {
  buildBattleCardEffectDescription,
  buildBattleCardSettlementDescription,
  resolveBattleCardEffect,
} from './descriptions.ts';
import { resolveBattleCardDomainActionRuntime } from './domain-actions.ts';
import { buildBattleDomainRuntimeProfiles } from './domain-profiles.ts';
import { loadBattleData } from './loading.ts';
import { calculateBattleTargetMitigation } from './mitigation.ts';
import { getBattleCardCandidates, getBattleCardMatchTags } from './ownership.ts';
import { normalizeBattlePreviewContext } from './preview-context.ts';
import { calculateBattleCardSettlement } from './settlement.ts';
import { resolveBattleCardSummonRuntime } from './summons.ts';
import { validateBattleData } from './validation.ts';

/**
 * Gathers the layer's functions into one frozen object and hands it to the registry under a fixed
 * name. Importing the module therefore has effects: the special abilities are loaded first,
 * through an import that takes no names, and the object is published at the end. The published
 * type is derived from the object, so a function added here appears in both.
 */
export const battleDataDirect = Object.freeze({
  loadBattleData,
  getBattleCardCandidates,
  getBattleCardMatchTags,
  getBattleCardCoreWeights,
  resolveBattleCardEffect,
  resolveBattleCardSummonRuntime,
  resolveBattleCardCeCost,
  buildBattleCardEffectDescription,
  buildBattleCardSettlementDescription,
  getBattleEfficiencyCostPerPoint,
  getBattleEfficiencyCostMultiplier,
  normalizeBattlePreviewContext,
  calculateBattleCardSettlement,
  calculateBattleTargetMitigation,
  buildBattleDomainRuntimeProfiles,
  resolveBattleCardDomainActionRuntime,
  validateBattleData,
});

// Runs once, when the module is first evaluated and its imports are done, so the object is
// complete before it can be found by name.
publish('VeskBattleDataDirect', battleDataDirect);

/**
 * Adds a member to the registry's own interface. The key has to match the text passed to publish,
 * or the type would describe another name.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskBattleDataDirect: typeof battleDataDirect;
  }
}
