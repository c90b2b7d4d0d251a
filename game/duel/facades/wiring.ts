// The duel's facades, and what they are lent. Page, scripts, server and tests all wire the duel here. A name that
// no facade expects does not compile, and one that nobody lends is reported by `listMissingDuelServices`.

import { formatNumber } from '../../base/format.ts';
import { pickFields } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { assertRequiredDuelModule } from '../../registry/call-bridges.ts';
import { state } from '../../state/state.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { applyDuelDomainProfileOnActivation } from '../domain-opening/activation.ts';
import { getDuelDomainResponseText, hasDuelTrueDomainAccess } from '../domains/access.ts';
import { normalizeDuelDomainBarrierProfile } from '../domains/barrier.ts';
import { getDuelDomainBarrierModifiers } from '../domains/barrier-modifiers.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { getDuelDomainProfileResponseImpact, isDuelDomainActivationAction } from '../domains/responses.ts';
import { duelRankValue } from '../rank-values.ts';
import { formatSignedDuelDelta, recordDuelResourceChange } from '../resources/log.ts';
import { clampDuelResource, getDuelResourcePair } from '../resources/resource.ts';
import type { ResourceServices } from '../resources/services.ts';
import { getDuelCardCopyRules, getDuelCardTemplateRules, getDuelResourceRules } from '../rule-documents.ts';
import { getDuelProfileForSide } from '../sides.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { updateDuelDomainTrialContext } from '../sub-phase.ts';
import { createDuelJackpotSubPhase } from '../sub-phases/jackpot.ts';
import { buildDuelDomainTrialContext } from '../sub-phases/trial-context.ts';
import { getDuelTrialTargetRules } from '../sub-phases/trial-moves.ts';
import { createDuelTrialSubPhase } from '../sub-phases/trial-opening.ts';
import { duelCardTemplate } from './card-template.ts';
import { duelDomainProfile } from './domain-profile.ts';
import { duelDomainResponse } from './domain-response.ts';
import { duelResource } from './resource.ts';
import { duelRuleSubphase } from './rule-subphase.ts';

/** In the order in which they are published and wired. */
export const FACADES = [
  duelResource,
  duelCardTemplate,
  duelDomainProfile,
  duelDomainResponse,
  duelRuleSubphase,
] as const;

type ServiceName = (typeof FACADES)[number]['expectedDependencies'][number];

/** The resources really call what they are lent, so those services must also fit. */
const SERVICES: Partial<Record<ServiceName, unknown> & ResourceServices> = {
  state,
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
  getDuelDomainProfilesData: () => state.duelDomainProfiles,
  getDuelTrialTargetRulesData: () => state.duelTrialTargetRules,
  getDuelBattle: () => state.duelBattle,
};

export function registerDuelModuleBoundaries(): void {
  for (const { namespace } of FACADES) assertRequiredDuelModule(namespace);
  for (const facade of FACADES)
    facade.registerDependencies(pickFields(SERVICES, facade.expectedDependencies));
}

/** Each as "VeskDuelResource.duelRankValue". */
export function listMissingDuelServices(): string[] {
  return FACADES.flatMap((facade) =>
    facade.missingDependencies().map((name) => `${facade.namespace}.${name}`),
  );
}
