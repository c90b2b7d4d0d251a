// The domains as the rest of the game finds them: `VeskDuelDomainProfile`. A profile from outside may say little
// of its barrier, so it is completed first.
import { state } from '../../state/state.ts';
import type { DomainFighter } from '../domain-access.ts';
import {
  applyDuelDomainProfileOnActivation,
  type DomainActivationContext,
  type DomainActivationPair,
  resolveDuelDomainProfileActivations,
} from '../domain-opening/activation.ts';
import {
  getDefaultDuelBarrierBehavior,
  inferDuelDomainBarrierType,
  inferDuelDomainCompletion,
  normalizeDuelBarrierBehavior,
  normalizeDuelDomainBarrierProfile,
  type WrittenBarrier,
} from '../domains/barrier.ts';
import {
  getDuelDomainBarrierModifiers,
  getDuelDomainBarrierRiskHint,
  getDuelDomainBarrierSummary,
} from '../domains/barrier-modifiers.ts';
import { getDuelDomainProfiles } from '../domains/documents.ts';
import { getDuelDomainProfileForCharacter } from '../domains/profiles.ts';
import type { DomainBarrierType, DuelBattle, DuelCharacterCard, DuelResource } from '../types.ts';
import { createDuelFacade } from './maker.ts';

/**
 * Publishes the domain profile operations through createDuelFacade and supplies defaults for
 * callers that leave arguments out. Barrier modifiers, summaries and risk hints first run the
 * profile through the shared completion step, whereas the two inference functions receive it as
 * written. Activation works on a battle passed in or, for a single actor and opponent, on the one
 * held in the shared state. Missing fighters or battles yield null or an empty list instead of
 * reaching the rules.
 */
type Written = WrittenBarrier | null | undefined;

/**
 * Null and undefined become an empty profile, so normalisation can supply the barrier fields. It
 * has to be defined before the facade, which takes it directly as an export while the module
 * loads.
 */
const complete = (profile?: Written) => normalizeDuelDomainBarrierProfile(profile ?? {});

/**
 * Kept as its own constant because it is used twice below: as the helpers themselves and as the
 * source of the helperExports names. Adding a helper here updates both.
 */
const helpers = {
  normalizeDuelBarrierBehavior,
  getDefaultDuelBarrierBehavior,
  getDuelDomainBarrierRiskHint: (profile?: Written) => getDuelDomainBarrierRiskHint(complete(profile)),
};

export const duelDomainProfile = createDuelFacade({
  namespace: 'VeskDuelDomainProfile',
  metadata: {
    version: '1.386G-domain-profile-extraction',
    layer: 'duel-domain-profile',
    behavior: 'owned-implementation',
    ownsBehavior: true,
    implementationAvailable: true,
    dependencyContract: 'registerDependencies',
    registerBehavior: 'dependencies-only',
    helperExports: Object.keys(helpers),
  },
  manner: 'lenient',
  register: 'dependencies',
  startsBound: true,
  exports: {
    // Copies the document, the list and each profile, so a caller may reorder the list or set a
    // profile's top-level field without altering the source. Objects nested inside a profile are
    // still shared.
    getDuelDomainProfiles() {
      const document = getDuelDomainProfiles();
      return { ...document, profiles: document.profiles.map((profile) => ({ ...profile })) };
    },
    normalizeDuelDomainBarrierProfile: complete,
    inferDuelDomainBarrierType: (profile?: Written) => inferDuelDomainBarrierType(profile ?? {}),
    // A missing barrier type is passed as "unknown" and is not inferred from the profile first; a
    // caller wanting that must infer the type and pass it in.
    inferDuelDomainCompletion: (profile?: Written, barrierType?: DomainBarrierType | null) =>
      inferDuelDomainCompletion(profile ?? {}, barrierType || 'unknown'),
    getDuelDomainBarrierModifiers: (profile?: Written) => getDuelDomainBarrierModifiers(complete(profile)),
    getDuelDomainBarrierSummary: (profile?: Written) => getDuelDomainBarrierSummary(complete(profile)),
    // Without a fighter the answer is null, but a missing card is acceptable and becomes an empty
    // one.
    getDuelDomainProfileForCharacter: (
      fighter?: DomainFighter | null,
      card?: Partial<DuelCharacterCard> | null,
    ) => (fighter ? getDuelDomainProfileForCharacter(fighter, card ?? {}) : null),
    applyDuelDomainProfileOnActivation(
      actor?: DuelResource | null,
      opponent?: DuelResource | null,
      given?: DuelBattle | null,
      context?: DomainActivationContext,
    ) {
      // An explicit battle wins over the current one. The shared state is read on each call, so a
      // duel started after this module loaded is still found; if neither exists, the result is
      // null.
      const battle = given ?? state.duelBattle;
      return actor && opponent && battle
        ? applyDuelDomainProfileOnActivation(actor, opponent, battle, context)
        : null;
    },
    // There is no fallback to the current duel here: a missing battle gives an empty list, and
    // missing pairs are passed on as an empty list.
    resolveDuelDomainProfileActivations: (
      battle?: DuelBattle | null,
      pairs?: readonly DomainActivationPair[] | null,
    ) => (battle ? resolveDuelDomainProfileActivations(battle, pairs ?? []) : []),
  },
  helpers,
  dependencies: [
    'state',
    'getDuelDomainProfilesData',
    'getDuelBattle',
    'getCurrentDuelBattle',
    'isDuelDomainActivationAction',
    'getDuelDomainProfileResponseImpact',
    'buildDuelDomainTrialContext',
    'createDuelTrialSubPhase',
    'createDuelJackpotSubPhase',
    'appendDuelDomainProfileLog',
    'recordDuelResourceChange',
    'applyDuelStandardDamageToTarget',
    'clampDuelResource',
    'clamp',
  ],
});
