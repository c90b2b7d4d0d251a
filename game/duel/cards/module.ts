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
} from './audits/audits.ts';
import { validateDuelCardTemplateSchema } from './audits/template-schema.ts';
import { getDuelCardScalingProfile } from './card-facts.ts';
import {
  getDuelCardCopyForAction,
  mergeDuelCardTemplateWithCopy,
  normalizeDuelCardCopy,
} from './faces/copy.ts';
import {
  getDuelCardAvailabilityMessage,
  getDuelCardRarityLabel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
  getDuelCardTypeLabel,
} from './faces/labels.ts';
import {
  buildDuelCardTemplateIndexes,
  getDuelCardTemplateByActionId,
  getDuelCardTemplateCacheStats,
  getDuelCardTemplateIndex,
  invalidateDuelCardTemplateCache,
  warmDuelCardTemplateCache,
} from './faces/template-index.ts';
import { getDuelCardTemplateForAction, normalizeDuelCardTemplate } from './faces/templates.ts';
import { buildDuelCardViewModel } from './faces/view-model.ts';
import { calculateDuelCardBaseEffect } from './numbers/base-effect.ts';
import { calculateDuelCardCeCost } from './numbers/ce-cost.ts';
import { getDuelCharacterCombatStats } from './numbers/combat-stats.ts';
import { calculateDuelCardFinalPreview } from './numbers/final-preview.ts';
import {
  calculateDuelBlockFromCard,
  calculateDuelDamageFromCard,
  calculateDuelDomainPressureFromCard,
  calculateDuelHealingFromCard,
} from './numbers/outputs.ts';
import { getDuelEfficiencyCostMultiplier, getDuelRankMultiplier } from './numbers/ranks.ts';
import { buildDuelCardEffectPreview } from './previews/effect-preview.ts';
import { buildDuelCardNumericPreview } from './previews/numeric-preview.ts';
import {
  dependencies,
  getDuelCardCopyRules,
  getDuelCardTemplateRules,
  getDuelCardTemplates,
} from './rules.ts';
import { CARD_MODULE_VERSION } from './version.ts';

/**
 * Gathers the card functions into one object and offers it under the name in `namespace`. The
 * `operations` table feeds both the runtime list in `expectedExports` and the `Operations` type,
 * so an entry added here reaches the list, the interface and the finished module together.
 * `duelCardTemplate` then joins the metadata, the two rings and the table, and the rings reach
 * back to it through callbacks. The block at the end tells the type checker which type stands
 * under that name.
 */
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
/**
 * Taken from the keys, so renaming an entry above changes a public name.
 * `buildDuelCardDisplayModel` is listed beside `buildDuelCardViewModel`, although both lead to the
 * same function.
 */
const expectedExports = Object.freeze(Object.keys(operations));
/**
 * Written by hand, unlike the export list: nothing here derives it from `dependencies`. Two of
 * these names are also keys of `operations`.
 */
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

/**
 * The type has to be declared, because the initializer mentions its own constant and inference
 * would go in a circle. The order of the spreads counts too: `operations` comes last, so on a
 * shared key the card function would win over a ring member.
 */
export const duelCardTemplate: DuelCardTemplateModule = {
  metadata,
  expectedExports,
  expectedDependencies,
  ...createBindingRing({
    namespace,
    expectedExports,
    // A function and not the object itself: the constant has no value yet while this literal is
    // evaluated, and reading it directly here would throw a ReferenceError.
    self: () => duelCardTemplate,
    answersAnyName: true,
    // Looks the name up when it is called, so it finds whatever the module then holds under that
    // key, metadata and ring members included. An absent name gives undefined.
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

/**
 * Merged into the registry's interface for type checking alone. It leaves nothing at run time, and
 * its key has to match the string in `namespace`.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelCardTemplate: DuelCardTemplateModule;
  }
}
