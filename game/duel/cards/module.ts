// The cards as the rest of the game finds them: every operation under its name, inside the usual rings.
import {
  type BindingRing,
  createBindingRing,
  createDependencyRing,
  type DependencyRing,
} from '../../registry/facade.ts';
import {
  auditDuelCardTemplateDrift,
  getDuelCardTemplateCoverage,
  getDuelCardTemplateFallbackStats,
  getDuelCardTemplateForActionStrict,
  validateDuelCardTemplateSchema,
} from './audits.ts';
import { calculateDuelCardBaseEffect } from './base-effect.ts';
import { getDuelCardScalingProfile } from './card-facts.ts';
import { calculateDuelCardCeCost } from './ce-cost.ts';
import { getDuelCharacterCombatStats } from './combat-stats.ts';
import { getDuelCardCopyForAction, mergeDuelCardTemplateWithCopy, normalizeDuelCardCopy } from './copy.ts';
import { buildDuelCardEffectPreview } from './effect-preview.ts';
import { calculateDuelCardFinalPreview } from './final-preview.ts';
import {
  getDuelCardAvailabilityMessage,
  getDuelCardRarityLabel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
  getDuelCardTypeLabel,
} from './labels.ts';
import { buildDuelCardNumericPreview } from './numeric-preview.ts';
import {
  calculateDuelBlockFromCard,
  calculateDuelDamageFromCard,
  calculateDuelDomainPressureFromCard,
  calculateDuelHealingFromCard,
} from './outputs.ts';
import { getDuelEfficiencyCostMultiplier, getDuelRankMultiplier } from './ranks.ts';
import {
  dependencies,
  getDuelCardCopyRules,
  getDuelCardTemplateRules,
  getDuelCardTemplates,
} from './rules.ts';
import {
  buildDuelCardTemplateIndexes,
  getDuelCardTemplateByActionId,
  getDuelCardTemplateCacheStats,
  getDuelCardTemplateIndex,
  invalidateDuelCardTemplateCache,
  warmDuelCardTemplateCache,
} from './template-index.ts';
import { getDuelCardTemplateForAction, normalizeDuelCardTemplate } from './templates.ts';
import { CARD_MODULE_VERSION } from './version.ts';
import { buildDuelCardViewModel } from './view-model.ts';

const operations = {
  getDuelCardTemplateRules,
  getDuelCardTemplates,
  getDuelCardTemplateForAction,
  normalizeDuelCardTemplate,
  buildDuelCardViewModel,
  buildDuelCardEffectPreview,
  getDuelCardCopyRules,
  getDuelCardCopyForAction,
  normalizeDuelCardCopy,
  mergeDuelCardTemplateWithCopy,
  buildDuelCardDisplayModel: buildDuelCardViewModel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
  getDuelCardAvailabilityMessage,
  getDuelCardTypeLabel,
  getDuelCardRarityLabel,
  auditDuelCardTemplateDrift,
  getDuelCardTemplateCoverage,
  getDuelCardTemplateForActionStrict,
  validateDuelCardTemplateSchema,
  getDuelCardTemplateFallbackStats,
  getDuelCharacterCombatStats,
  getDuelRankMultiplier,
  getDuelEfficiencyCostMultiplier,
  getDuelCardScalingProfile,
  calculateDuelCardBaseEffect,
  calculateDuelCardFinalPreview,
  calculateDuelCardCeCost,
  calculateDuelDamageFromCard,
  calculateDuelBlockFromCard,
  calculateDuelHealingFromCard,
  calculateDuelDomainPressureFromCard,
  buildDuelCardNumericPreview,
  buildDuelCardTemplateIndexes,
  getDuelCardTemplateIndex,
  getDuelCardTemplateByActionId,
  warmDuelCardTemplateCache,
  invalidateDuelCardTemplateCache,
  getDuelCardTemplateCacheStats,
};

const namespace = 'VeskDuelCardTemplate';
const expectedExports = Object.freeze(Object.keys(operations));
const expectedDependencies = Object.freeze(['state', 'getDuelCardTemplateRules', 'getDuelCardCopyRules']);

const metadata = Object.freeze({
  namespace,
  version: CARD_MODULE_VERSION,
  layer: 'duel-card-template',
  moduleFormat: 'module',
  scriptType: 'classic',
  behavior: 'metadata',
  ownsBehavior: false,
  status: 'CANDIDATE',
});

type Operations = typeof operations;

export interface DuelCardTemplateModule
  extends Operations,
    BindingRing<DuelCardTemplateModule>,
    DependencyRing<DuelCardTemplateModule> {
  metadata: typeof metadata;
  expectedExports: readonly string[];
  expectedDependencies: readonly string[];
}

export const duelCardTemplate: DuelCardTemplateModule = {
  metadata,
  expectedExports,
  expectedDependencies,
  ...createBindingRing({
    namespace,
    expectedExports,
    self: () => duelCardTemplate,
    answersAnyName: true,
    ownImplementation: (name) => Reflect.get(duelCardTemplate, name),
  }),
  ...createDependencyRing({
    namespace,
    expectedDependencyNames: expectedDependencies,
    self: () => duelCardTemplate,
    values: dependencies,
  }),
  ...operations,
};

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelCardTemplate: DuelCardTemplateModule;
  }
}
