// Trial and jackpot as the rest of the game finds them: `VeskDuelRuleSubphase`. Without a battle its operations mean
// the one that is running; without that, or without the sub-phase that they need, they answer null.
import { state } from '../../state/state.ts';
import { type TrialContextPatch, updateDuelDomainTrialContext } from '../sub-phase.ts';
import {
  type Accused,
  buildDuelTrialTargetProfile,
  inferDuelTrialSubjectType,
  isDuelTrialSubjectEligible,
  normalizeDuelTrialEligibilityOverride,
} from '../sub-phases/accused.ts';
import {
  applyDuelJackpotAction,
  createDuelJackpotSubPhase,
  resolveDuelJackpot,
  updateDuelJackpotState,
} from '../sub-phases/jackpot.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../sub-phases/lifecycle.ts';
import { getDuelTrialTargetLabel, normalizeDuelTrialSubjectType } from '../sub-phases/subject-types.ts';
import { applyDuelTrialAction, updateDuelTrialVerdictState } from '../sub-phases/trial.ts';
import {
  buildDuelDomainTrialContext,
  getDuelActiveTrialContext,
  type TrialContextOptions,
  type TrialOpening,
  toTrialResponse,
} from '../sub-phases/trial-context.ts';
import {
  getDuelTrialEligibilityLabel,
  getDuelTrialEndReasonLabel,
  getDuelTrialPhaseLabel,
  getDuelTrialStatusLabel,
  getDuelTrialVerdictLabel,
  normalizeDuelTrialEligibility,
} from '../sub-phases/trial-labels.ts';
import {
  getDuelTrialDefenderActionTemplates,
  getDuelTrialOwnerActionTemplates,
  getDuelTrialTargetChoiceTemplates,
  getDuelTrialTargetRuleClassId,
  getDuelTrialTargetRuleProfile,
  getDuelTrialTargetRules,
} from '../sub-phases/trial-moves.ts';
import { createDuelTrialSubPhase } from '../sub-phases/trial-opening.ts';
import { resolveDuelTrialVerdict } from '../sub-phases/verdict.ts';
import type {
  DomainProfile,
  DomainResponseImpact,
  DuelAction,
  DuelBattle,
  DuelDomainSubPhase,
  DuelResource,
  JackpotSubPhase,
  TrialOverrides,
  TrialSubPhase,
  TrialValues,
} from '../types.ts';
import { createDuelFacade, inCurrentBattle } from './maker.ts';

/**
 * An argument that a foreign caller may leave out or pass as null.
 */
type Given<Value> = Value | null | undefined;
/**
 * The argument order shared by the four operations that play or resolve a sub-phase. None of them
 * reads the opponent, but its place must stay, or the battle would no longer be the fourth
 * argument.
 */
type Play = [card: DuelAction, actor: DuelResource, opponent: DuelResource, battle?: Given<DuelBattle>];

/**
 * The wrappers in this group need no battle, so they answer even while no duel is running.
 */
const trialRules = {
  getDuelTrialTargetRules,
  normalizeDuelTrialEligibility,
  getDuelTrialTargetRuleClassId,
  getDuelTrialTargetRuleProfile,
  getDuelTrialTargetLabel,
  getDuelTrialEligibilityLabel,
  getDuelTrialPhaseLabel,
  normalizeDuelTrialSubjectType,
  // A default parameter would let null through, so `??` turns both kinds of absence into an empty
  // record.
  inferDuelTrialSubjectType: (accused?: Given<Accused>) => inferDuelTrialSubjectType(accused ?? {}),
  normalizeDuelTrialEligibilityOverride,
  // The resource is not read; it keeps the domain in third place for callers that pass all three.
  buildDuelTrialTargetProfile: (
    accused?: Given<Accused>,
    _resource?: Given<DuelResource>,
    domain?: Given<TrialOverrides>,
  ) => buildDuelTrialTargetProfile(accused ?? {}, domain ?? {}),
  isDuelTrialSubjectEligible,
  getDuelTrialVerdictLabel,
  getDuelTrialStatusLabel,
  getDuelTrialEndReasonLabel,
};

const trialContext = {
  // Null can mean two things here: no battle was given or running, or one of domain, actor and
  // opponent is missing.
  buildDuelDomainTrialContext: (
    domain: Given<DomainProfile>,
    actor: Given<DuelResource>,
    opponent: Given<DuelResource>,
    given?: Given<DuelBattle>,
    response?: Given<DomainResponseImpact>,
    options?: TrialContextOptions,
  ) =>
    inBattle(given, (battle) => {
      // Options come last, so where both set a field, the option wins over the one read from the
      // response. A missing response or missing options add nothing.
      const known = { ...(response && toTrialResponse(response)), ...options };
      return domain && actor && opponent
        ? buildDuelDomainTrialContext(domain, actor, opponent, battle, known)
        : null;
    }),
  updateDuelDomainTrialContext: (given: Given<DuelBattle>, patch: TrialContextPatch) =>
    inBattle(given, (battle) => updateDuelDomainTrialContext(battle, patch)),
  // Without a sub-phase of its own the call asks about the one the battle holds, which may itself
  // be absent.
  getDuelActiveTrialContext: (given?: Given<DuelBattle>, subPhase?: Given<DuelDomainSubPhase>) =>
    inBattle(given, (battle) => getDuelActiveTrialContext(battle, subPhase ?? battle.domainSubPhase)),
  syncDuelTrialSubPhaseLifecycle: inCurrentBattle(syncDuelTrialSubPhaseLifecycle, null),
};

const moves = {
  getDuelTrialTargetChoiceTemplates,
  getDuelTrialOwnerActionTemplates,
  getDuelTrialDefenderActionTemplates,
  // The domain's own list is handed out, not a copy, so changing the answer changes the domain. A
  // missing domain or list gives a new empty array.
  getDuelJackpotActionTemplates: (domain?: Given<DomainProfile>) => domain?.domainActions ?? [],
};

const trial = {
  // `inCurrentBattle` would not fit, since it expects the battle as the last parameter and here
  // the opening follows it. No running trial is needed, only a battle.
  createDuelTrialSubPhase: (
    domain: DomainProfile,
    actor: DuelResource,
    opponent: DuelResource,
    given?: Given<DuelBattle>,
    opening?: TrialOpening,
  ) => inBattle(given, (battle) => createDuelTrialSubPhase(domain, actor, opponent, battle, opening)),
  // Works on the sub-phase it is handed and never looks up the running battle.
  updateDuelTrialVerdictState: (subPhase: Given<TrialSubPhase>) =>
    subPhase ? updateDuelTrialVerdictState(subPhase) : null,
  // The trial is taken from the battle, not from the caller, so a card played outside a trial gets
  // null and the rule is not called.
  applyDuelTrialAction: (...[card, actor, , given]: Play) =>
    inTrial(given, (subPhase, battle) => applyDuelTrialAction(card, actor, subPhase, battle)),
  // Card, actor and opponent are skipped. Pressures start at 0 and `before` overwrites them: with
  // `{ evidencePressure: 3 }` the rule gets 3 and 0.
  resolveDuelTrialVerdict: (...[, , , given, before]: [...Play, before?: Partial<TrialValues>]) =>
    inTrial(given, (subPhase, battle) =>
      resolveDuelTrialVerdict(subPhase, battle, { evidencePressure: 0, defensePressure: 0, ...before }),
    ),
};

const jackpot = {
  createDuelJackpotSubPhase: inCurrentBattle(createDuelJackpotSubPhase, null),
  // The caller has to bring the battle, which is passed on as it is; only the sub-phase may be
  // missing.
  updateDuelJackpotState: (subPhase: Given<JackpotSubPhase>, battle: DuelBattle) =>
    subPhase ? updateDuelJackpotState(subPhase, battle) : null,
  applyDuelJackpotAction: (...[card, actor, , given]: Play) =>
    inJackpot(given, (subPhase, battle) => applyDuelJackpotAction(card, actor, subPhase, battle)),
  // Unlike the trial's verdict this needs the actor. A gauge that is not given counts as 0.
  resolveDuelJackpot: (...[, actor, , given, before]: [...Play, before?: { jackpotGauge?: number }]) =>
    inJackpot(given, (subPhase, battle) =>
      resolveDuelJackpot(actor, subPhase, battle, before?.jackpotGauge ?? 0),
    ),
};

/**
 * Nothing is bound at the start, yet `get` answers the own operation for each export, so
 * `hasBinding()` is already true while `boundExports` in the metadata is empty. `register` lends
 * first and then binds; `getDuelTrialTargetRules` stands in both lists, so one record entry does
 * both. Calling a member directly still runs the own operation, whatever is bound.
 * `hasDependency()` without a name is false even when all are lent.
 */
export const duelRuleSubphase = createDuelFacade({
  namespace: 'VeskDuelRuleSubphase',
  metadata: {
    version: '1.386H-rule-subphase-extraction',
    layer: 'duel-rule-subphase',
    moduleFormat: 'classic-script-iife',
    behavior: 'owned-implementation',
    ownsBehavior: true,
    implementationAvailable: true,
    dependencyContract: 'registerDependencies',
    registerBehavior: 'dependencies-and-optional-overrides',
  },
  manner: 'lenient',
  lendsByName: true,
  register: 'both',
  exports: { ...trialRules, ...trialContext, ...moves, ...trial, ...jackpot },
  helpers: {},
  dependencies: [
    'state',
    'getDuelBattle',
    'getCurrentDuelBattle',
    'getDuelTrialTargetRulesData',
    'getDuelTrialTargetRules',
    'getDuelProfileForSide',
    'getDuelResourcePair',
    'getDuelStatusEffectValue',
    'clampDuelResource',
    'invalidateDuelActionChoices',
    'appendDuelDomainProfileLog',
    'formatNumber',
    'formatSignedDuelDelta',
    'clamp',
  ],
});

/**
 * The running battle is read at each call, not when the module loads, so a wrapper follows a
 * change of duel. The rule's own answer passes through unchanged, which means null does not always
 * tell that a battle was missing.
 */
function inBattle<Result>(given: Given<DuelBattle>, rule: (battle: DuelBattle) => Result): Result | null {
  const battle = given ?? state.duelBattle;
  return battle ? rule(battle) : null;
}

/**
 * Hands the rule the very sub-phase object that the battle holds, together with that battle.
 */
function inTrial<Result>(
  given: Given<DuelBattle>,
  rule: (trial: TrialSubPhase, battle: DuelBattle) => Result,
): Result | null {
  // The check on `type` also narrows the union for the rule; during a jackpot the answer is null.
  return inBattle(given, (battle) =>
    battle.domainSubPhase?.type === 'trial' ? rule(battle.domainSubPhase, battle) : null,
  );
}

/**
 * The counterpart of `inTrial`: while a trial is running, or no sub-phase at all, the rule is not
 * called and the answer is null.
 */
function inJackpot<Result>(
  given: Given<DuelBattle>,
  rule: (jackpot: JackpotSubPhase, battle: DuelBattle) => Result,
): Result | null {
  return inBattle(given, (battle) =>
    battle.domainSubPhase?.type === 'jackpot' ? rule(battle.domainSubPhase, battle) : null,
  );
}
