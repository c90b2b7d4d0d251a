// The duel's facades, and what they are lent. Page, scripts and tests all wire the duel here. A name that no
// facade expects does not compile, and neither does one that nobody lends.

import { APP_BUILD_VERSION } from '../../base/build.ts';
import { formatNumber } from '../../base/format.ts';
import { pickFields } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { assertRequiredDuelModule } from '../../registry/call-bridges.ts';
import { state } from '../../state/state.ts';
import { getDuelMechanicTemplateIndex } from '../actions/mechanics.ts';
import { getDuelActionTemplateIndex } from '../actions/templates.ts';
import { getDuelCardTemplateFallbackStats } from '../cards/audits/audits.ts';
import { buildDuelCardViewModel } from '../cards/faces/view-model.ts';
import { getDuelCardTemplateIndex } from '../cards/template-index.ts';
import { getDuelCardTemplateForAction } from '../cards/templates.ts';
import { hashDuelSeed } from '../chance.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { getDuelDomainResponseText, hasDuelTrueDomainAccess } from '../domain-access.ts';
import { applyDuelDomainProfileOnActivation } from '../domain-opening/activation.ts';
import { normalizeDuelDomainBarrierProfile } from '../domains/barrier.ts';
import { getDuelDomainBarrierModifiers } from '../domains/barrier-modifiers.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import {
  getDuelDomainProfileResponseImpact,
  getDuelDomainResponseProfile,
  hasDuelDomainCounterAccess,
  isDuelDomainActivationAction,
  isDuelOpponentDomainThreat,
} from '../domains/responses.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { getDuelActionAvailability } from '../gates/availability.ts';
import { getDuelActionCost } from '../gates/costs.ts';
import { getDuelHandCardViewModel } from '../hand/cards/offers.ts';
import { getDuelApState } from '../hand/state/action-points.ts';
import { getDuelCpuAction, pickDuelActionChoices } from '../pool/choices.ts';
import { buildDuelActionPool } from '../pool/pool.ts';
import { duelRankValue } from '../rank-values.ts';
import {
  DUEL_DOMAIN_RESPONSE_ACTION_IDS,
  formatSignedDuelDelta,
  getDuelResourceSideLabel,
  recordDuelResourceChange,
} from '../resources/log.ts';
import { clampDuelResource, getDuelResourcePair } from '../resources/resource.ts';
import {
  getDuelActionRules,
  getDuelBetaCopy,
  getDuelCardCopyRules,
  getDuelCardTemplateRules,
  getDuelCharacterCardRules,
  getDuelHandRules,
  getDuelMechanicTemplateRules,
  getDuelResourceRules,
} from '../rule-documents.ts';
import { appendDuelActionLog } from '../settlement/action-log.ts';
import { recordHit } from '../settlement/report.ts';
import { applyDuelActionEffect } from '../settlement/settle.ts';
import { getDuelProfileForSide } from '../sides.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { updateDuelDomainTrialContext } from '../sub-phase.ts';
import {
  applyDuelDomainSpecificAction,
  normalizeDuelDomainSpecificAction,
} from '../sub-phases/domain-actions.ts';
import { applyDuelJackpotAction, createDuelJackpotSubPhase } from '../sub-phases/jackpot.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../sub-phases/lifecycle.ts';
import { applyDuelTrialAction } from '../sub-phases/trial.ts';
import { buildDuelDomainTrialContext } from '../sub-phases/trial-context.ts';
import {
  getDuelTrialDefenderActionTemplates,
  getDuelTrialOwnerActionTemplates,
  getDuelTrialTargetRules,
} from '../sub-phases/trial-moves.ts';
import { createDuelTrialSubPhase } from '../sub-phases/trial-opening.ts';
import { duelActions } from './actions.ts';
import { duelCardTemplate } from './card-template.ts';
import { duelDomainProfile } from './domain-profile.ts';
import { duelDomainResponse } from './domain-response.ts';
import { duelEndCondition } from './end-condition.ts';
import { duelFeedback } from './feedback.ts';
import { duelHand } from './hand.ts';
import { duelResource } from './resource.ts';
import { duelRuleSubphase } from './rule-subphase.ts';

/** In the order in which they are published and wired. */
export const FACADES = [
  duelResource,
  duelActions,
  duelCardTemplate,
  duelHand,
  duelFeedback,
  duelEndCondition,
  duelDomainResponse,
  duelDomainProfile,
  duelRuleSubphase,
] as const;

/**
 * Indexing the tuple by number gives the union of the facades, and indexing their lists in turn
 * gives the union of every name that at least one of them expects. This only checks anything while
 * each facade types its list as literal names. Were one list widened to plain strings, the union
 * would become string, and neither a forgotten nor a surplus name would stop the compile any more.
 */
type ServiceName = (typeof FACADES)[number]['expectedDependencies'][number];

/**
 * The keys are checked in both directions, but the values are unknown, so a function with the
 * wrong signature still compiles here. The key is the name that a facade asks for, and need not be
 * the function's own: hasDuelDomainAccess and hasDuelTrueDomainAccess both lend the same function,
 * and recordKarveltActionDamage lends recordHit. The object is built once while the module loads,
 * so each import that it names has to be initialised by then; a const caught in an import cycle
 * would throw here.
 */
const SERVICES: Record<ServiceName, unknown> = {
  state,
  // A function and not the battle itself, because the table is built only once. Each call reads
  // the field anew and so finds the battle that is current then, where a stored value would stay
  // whatever it was when the module loaded.
  getCurrentDuelBattle: () => state.duelBattle,
  duelRankValue,
  hasDuelDomainAccess: hasDuelTrueDomainAccess,
  getDuelResourceRules,
  getDuelCardTemplateRules,
  getDuelCardCopyRules,
  hasDuelTrueDomainAccess,
  formatNumber,
  clamp,
  invalidateDuelActionChoices,
  applyDuelStandardDamageToTarget,
  applyDuelDomainProfileOnActivation,
  getDuelDomainResponseText,
  appendDuelDomainProfileLog,
  getDuelDomainProfileResponseImpact,
  isDuelDomainActivationAction,
  normalizeDuelDomainBarrierProfile,
  getDuelDomainBarrierModifiers,
  formatSignedDuelDelta,
  recordDuelResourceChange,
  clampDuelResource,
  getDuelResourcePair,
  getDuelProfileForSide,
  getDuelStatusEffectValue,
  updateDuelDomainTrialContext,
  createDuelJackpotSubPhase,
  buildDuelDomainTrialContext,
  createDuelTrialSubPhase,
  getDuelTrialTargetRules,
  // Read at the call for the same reason: profiles that are put into the state after this module
  // has loaded are still found, and so are ones that replace them later.
  getDuelDomainProfilesData: () => state.duelDomainProfiles,
  // This hands out the table as the state holds it, while getDuelTrialTargetRules above is lent as
  // a function of its own. The two names are separate services, and a facade may expect either.
  getDuelTrialTargetRulesData: () => state.duelTrialTargetRules,
  getDuelHandRules,
  getDuelCharacterCardRules,
  buildDuelActionPool,
  pickDuelActionChoices,
  getDuelCpuAction,
  getDuelActionAvailability,
  buildDuelCardViewModel,
  applyDuelActionEffect,
  // Answers exactly as getCurrentDuelBattle does. Both names have to stay for as long as a facade
  // lists them, since the record must hold every expected name.
  getDuelBattle: () => state.duelBattle,
  // The version is a constant, but it is lent as a function, so whoever borrows it has to call it.
  getAppBuildVersion: () => APP_BUILD_VERSION,
  getDuelSelectedHandActions,
  getDuelApState,
  getDuelHandCardViewModel,
  getDuelCardTemplateForAction,
  getDuelCardTemplateFallbackStats,
  getDuelActionTemplateIndex,
  getDuelMechanicTemplateIndex,
  getDuelBetaCopy,
  DUEL_DOMAIN_RESPONSE_ACTION_IDS,
  getDuelResourceSideLabel,
  appendDuelActionLog,
  getDuelTrialDefenderActionTemplates,
  getDuelTrialOwnerActionTemplates,
  applyDuelJackpotAction,
  applyDuelTrialAction,
  applyDuelDomainSpecificAction,
  normalizeDuelDomainSpecificAction,
  syncDuelTrialSubPhaseLifecycle,
  hashDuelSeed,
  hasDuelDomainCounterAccess,
  isDuelOpponentDomainThreat,
  getDuelDomainResponseProfile,
  getDuelActionCost,
  getDuelCardTemplateIndex,
  getDuelMechanicTemplateRules,
  getDuelActionRules,
  recordKarveltActionDamage: recordHit,
};

/**
 * Wires all the facades from the one table above, in two passes over the same list. A new facade
 * needs only its place in FACADES and an entry in SERVICES for each name that is not lent yet;
 * nothing has to be added here.
 */
export function registerDuelModuleBoundaries(): void {
  // All namespaces are checked before the first facade is lent anything. If the check throws for
  // the last one, none of the nine has been wired yet; in a single loop, eight would already hold
  // their services.
  for (const { namespace } of FACADES) assertRequiredDuelModule(namespace);
  // Each facade is handed the entries that its own list names and not the whole table, so a
  // service that it uses without listing it does not reach it from here.
  for (const facade of FACADES)
    facade.registerDependencies(pickFields(SERVICES, facade.expectedDependencies));
}

/** What a facade has not been lent, or has lost since; each as "VeskDuelResource.duelRankValue". */
export function listMissingDuelServices(): string[] {
  // Asks every facade anew at each call, in the order of FACADES. One that misses nothing adds
  // nothing, so an empty list means that all are supplied. A service that two facades miss appears
  // twice, once under each namespace.
  return FACADES.flatMap((facade) =>
    facade.missingDependencies().map((name) => `${facade.namespace}.${name}`),
  );
}
