// The cards as the rest of the game finds them: every operation under its name, inside the usual rings.
import { recordOf } from '../../base/json.ts';
import {
  auditDuelCardTemplateDrift,
  getDuelCardTemplateCoverage,
  getDuelCardTemplateFallbackStats,
  getDuelCardTemplateForActionStrict,
} from '../cards/audits/audits.ts';
import { validateDuelCardTemplateSchema } from '../cards/audits/template-schema.ts';
import { getDuelCardScalingProfile } from '../cards/card-facts.ts';
import {
  getDuelCardCopyForAction,
  mergeDuelCardTemplateWithCopy,
  normalizeDuelCardCopy,
} from '../cards/copy.ts';
import { buildDuelCardViewModel } from '../cards/faces/view-model.ts';
import {
  getDuelCardAvailabilityMessage,
  getDuelCardRarityLabel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
  getDuelCardTypeLabel,
} from '../cards/labels.ts';
import { calculateDuelCardBaseEffect } from '../cards/numbers/base-effect.ts';
import { calculateDuelCardCeCost } from '../cards/numbers/ce-cost.ts';
import { getDuelCharacterCombatStats } from '../cards/numbers/combat-stats.ts';
import type { PreviewOptions } from '../cards/numbers/final-numbers.ts';
import { calculateDuelCardFinalPreview } from '../cards/numbers/final-numbers.ts';
import {
  calculateDuelBlockFromCard,
  calculateDuelDamageFromCard,
  calculateDuelDomainPressureFromCard,
  calculateDuelHealingFromCard,
} from '../cards/numbers/outputs.ts';
import { getDuelEfficiencyCostMultiplier, getDuelRankMultiplier } from '../cards/numbers/ranks.ts';
import { buildDuelCardEffectPreview } from '../cards/previews/effect-preview.ts';
import { buildDuelCardNumericPreview } from '../cards/previews/numeric-preview.ts';
import { getDuelCardTemplates } from '../cards/rules.ts';
import {
  buildDuelCardTemplateIndexes,
  getDuelCardTemplateByActionId,
  getDuelCardTemplateCacheStats,
  getDuelCardTemplateIndex,
  invalidateDuelCardTemplateCache,
  warmDuelCardTemplateCache,
} from '../cards/template-index.ts';
import { getDuelCardTemplateForAction, normalizeDuelCardTemplate } from '../cards/templates.ts';
import type { CardBaseView } from '../cards/types.ts';
import { CARD_MODULE_VERSION } from '../cards/version.ts';
import { getDuelCardCopyRules, getDuelCardTemplateRules } from '../rule-documents.ts';
import { type Absent, ofCard, ofCardAndFighter, readCard, readFighter } from './door.ts';
import { createDuelFacade } from './maker.ts';

/**
 * Gathers the duel card operations into one table and hands it to createDuelFacade under a single
 * namespace. Calls from outside may carry untyped cards, fighters, templates and views, so the
 * wrapped entries convert each argument before the typed rule runs. The two loosened types here
 * describe such input, and readView and readOptions at the bottom turn it into what the previews
 * expect. Label, index and cache operations are passed through unwrapped. The table holds no state
 * of its own.
 */
type ForeignView = Omit<CardBaseView, 'actor'> & { actor?: unknown; characterCardProfile?: unknown };
/**
 * Only the opponent is loosened; the remaining preview options keep their checked types and pass
 * through readOptions unchanged.
 */
type ForeignOptions = Omit<PreviewOptions, 'opponent'> & { opponent?: unknown };

/**
 * This constant must be initialised before the createDuelFacade call below, which reads it while
 * the module loads. The builders and readers it mentions are hoisted functions, so they may stand
 * further down.
 */
const operations = {
  getDuelCardTemplateRules,
  getDuelCardTemplates,
  getDuelCardTemplateForAction: ofCard(getDuelCardTemplateForAction),
  // Both arguments are converted separately: the template only has to become a record, while the
  // action goes through the card reader even when it is omitted.
  normalizeDuelCardTemplate: (template: unknown, action?: unknown) =>
    normalizeDuelCardTemplate(recordOf(template), readCard(action)),
  buildDuelCardViewModel: buildViewModel,
  // The card is used twice: once converted for the preview itself, and once raw, so that readView
  // can still find a character profile on it when the view names no actor.
  buildDuelCardEffectPreview: (
    card?: unknown,
    template?: unknown,
    display?: unknown,
    view?: ForeignView | null,
  ) =>
    buildDuelCardEffectPreview(readCard(card), recordOf(template), recordOf(display), readView(view, card)),
  getDuelCardCopyRules,
  getDuelCardCopyForAction: ofCard(getDuelCardCopyForAction),
  normalizeDuelCardCopy: (copy: unknown, card?: unknown, template?: unknown) =>
    normalizeDuelCardCopy(recordOf(copy), readCard(card), recordOf(template)),
  mergeDuelCardTemplateWithCopy: ofCard(mergeDuelCardTemplateWithCopy),
  buildDuelCardDisplayModel: buildViewModel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
  getDuelCardAvailabilityMessage,
  getDuelCardTypeLabel,
  getDuelCardRarityLabel,
  auditDuelCardTemplateDrift,
  getDuelCardTemplateCoverage,
  getDuelCardTemplateForActionStrict: ofCard(getDuelCardTemplateForActionStrict),
  validateDuelCardTemplateSchema,
  getDuelCardTemplateFallbackStats,
  getDuelCharacterCombatStats: (fighter?: unknown) => getDuelCharacterCombatStats(readFighter(fighter)),
  getDuelRankMultiplier,
  getDuelEfficiencyCostMultiplier,
  getDuelCardScalingProfile: ofCard(getDuelCardScalingProfile),
  calculateDuelCardBaseEffect: ofCard(calculateDuelCardBaseEffect),
  // The fighter is taken only from the argument here; unlike the cost calculation below, nothing
  // is looked up on the card when it is missing.
  calculateDuelCardFinalPreview: (card?: unknown, fighter?: unknown, options?: ForeignOptions | null) =>
    calculateDuelCardFinalPreview(readCard(card), readFighter(fighter), readOptions(options)),
  // When no fighter is passed, the card's own actor pays, and failing that its character profile.
  // Given a card with actor A, calling with the card alone prices it for A, while passing B as
  // well prices it for B. The nullish operator means only null or undefined moves on to the next
  // source.
  calculateDuelCardCeCost: (card: unknown, fighter?: unknown) =>
    calculateDuelCardCeCost(
      readCard(card),
      readFighter(fighter ?? recordOf(card).actor ?? recordOf(card).characterCardProfile),
    ),
  calculateDuelDamageFromCard: ofCardAndFighter(calculateDuelDamageFromCard),
  calculateDuelBlockFromCard: ofCardAndFighter(calculateDuelBlockFromCard),
  calculateDuelHealingFromCard: ofCardAndFighter(calculateDuelHealingFromCard),
  calculateDuelDomainPressureFromCard: ofCardAndFighter(calculateDuelDomainPressureFromCard),
  buildDuelCardNumericPreview: (card?: unknown, fighter?: unknown, options?: ForeignOptions | null) =>
    buildDuelCardNumericPreview(readCard(card), readFighter(fighter), readOptions(options)),
  buildDuelCardTemplateIndexes,
  getDuelCardTemplateIndex,
  getDuelCardTemplateByActionId,
  warmDuelCardTemplateCache,
  invalidateDuelCardTemplateCache,
  getDuelCardTemplateCacheStats,
};

/**
 * The whole table goes in as exports and the helper list is empty, so a new operation belongs in
 * the table above. The dependencies are plain names in a list; none of them is imported or
 * resolved here.
 */
export const duelCardTemplate = createDuelFacade({
  namespace: 'VeskDuelCardTemplate',
  metadata: {
    version: CARD_MODULE_VERSION,
    layer: 'duel-card-template',
    behavior: 'metadata',
    ownsBehavior: false,
    status: 'CANDIDATE',
  },
  manner: 'strict',
  exports: operations,
  helpers: {},
  dependencies: ['state', 'getDuelCardTemplateRules', 'getDuelCardCopyRules'],
});

/**
 * Serves two published names, buildDuelCardViewModel and buildDuelCardDisplayModel, so a change
 * here alters both.
 */
function buildViewModel(card?: unknown, view?: ForeignView | null) {
  return buildDuelCardViewModel(readCard(card), readView(view, card));
}

/**
 * The first truthy source becomes the actor: the view's actor, then the view's profile, then the
 * profile on the card. With a null view and a card carrying profile P, the result is an object
 * whose actor is read from P.
 */
function readView(view: ForeignView | Absent, card: unknown): CardBaseView {
  const actor = view?.actor || view?.characterCardProfile || recordOf(card).characterCardProfile;
  // The actor is written after the spread so that the converted fighter replaces the raw one.
  // Spreading makes a new object, so the caller's view keeps its own actor, and a null view simply
  // spreads to nothing.
  return { ...view, actor: readFighter(actor) };
}

function readOptions(options: ForeignOptions | Absent): PreviewOptions {
  // The opponent key is present even when options are null, because readFighter is then called
  // with undefined. The caller's options object is copied, not changed.
  return { ...options, opponent: readFighter(options?.opponent) };
}
