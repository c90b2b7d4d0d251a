// Hands the nine duel facades what they need from outside: functions of the runtime, the shared state, and
// each other's operations.
import { APP_BUILD_VERSION } from '../../game/base/build.ts';
import { formatNumber } from '../../game/base/format.ts';
import { isRecord, type JsonRecord, pickFields } from '../../game/base/json.ts';
import { clamp } from '../../game/base/numbers.ts';
import { characterRankValue } from '../../game/character/ranks.ts';
import type { BattleDomainProfiles } from '../../game/duel/battle-data/domain-profiles.ts';
import { duelResource } from '../../game/duel/resources/module.ts';
import * as ruleDocuments from '../../game/duel/rule-documents.ts';
import { assertRequiredDuelModule, DUEL_FACADES, type DuelFacade } from '../../game/registry/call-bridges.ts';
import { lookUp, lookUpByText } from '../../game/registry/namespaces.ts';
import { state } from '../../game/state/state.ts';
import { duelFunction } from './not-yet-built.ts';

/**
 * What one facade must be given, as names only. dependenciesOf turns them into values when the
 * facade is wired, and the facade receives each value under the same name.
 */
interface Needs {
  /** By the names under which the runtime lends them. */
  runtime: readonly string[];
  /** Operations of other facades. */
  facades?: Partial<Record<DuelFacade, readonly string[]>>;
}

/**
 * VeskDuelEndCondition is left out because it is only checked and given nothing. For the other
 * eight the compiler demands an entry. The names inside are plain strings, so a misspelt one
 * compiles and goes to duelFunction when the facade is wired.
 */
const needs: Record<Exclude<DuelFacade, 'VeskDuelEndCondition'>, Needs> = {
  VeskDuelResource: {
    runtime: [
      'getDuelResourceRules',
      'duelRankValue',
      'hasDuelDomainAccess',
      'getDuelDomainBarrierModifiers',
      'applyDuelDomainProfileOnActivation',
      'updateDuelDomainTrialContext',
      'invalidateDuelActionChoices',
      'getCurrentDuelBattle',
    ],
  },
  VeskDuelActions: {
    runtime: [
      'state',
      'getDuelBattle',
      'getDuelActionRules',
      'getDuelMechanicTemplateRules',
      'getDuelActionCost',
      'getDuelProfileForSide',
      'getDuelDomainResponseProfile',
      'isDuelOpponentDomainThreat',
      'hasDuelDomainCounterAccess',
      'hashDuelSeed',
      'clamp',
      'syncDuelTrialSubPhaseLifecycle',
      'updateDuelDomainTrialContext',
      'normalizeDuelDomainSpecificAction',
      'applyDuelDomainSpecificAction',
      'applyDuelTrialAction',
      'applyDuelJackpotAction',
      'getDuelTrialOwnerActionTemplates',
      'getDuelTrialDefenderActionTemplates',
      'getDuelResourcePair',
      'clampDuelResource',
      'getDuelStatusEffectValue',
      'appendDuelActionLog',
      'recordKarveltActionDamage',
      'recordDuelResourceChange',
      'getDuelResourceSideLabel',
      'formatSignedDuelDelta',
      'DUEL_DOMAIN_RESPONSE_ACTION_IDS',
    ],
  },
  VeskDuelCardTemplate: { runtime: ['state', 'getDuelCardTemplateRules', 'getDuelCardCopyRules'] },
  VeskDuelHand: {
    runtime: [
      'state',
      'getDuelBattle',
      'getDuelHandRules',
      'getDuelCharacterCardRules',
      'buildDuelActionPool',
      'pickDuelActionChoices',
      'getDuelCpuAction',
      'getDuelActionAvailability',
      'applyDuelActionEffect',
      'getDuelActionCost',
      'getDuelResourcePair',
      'clampDuelResource',
      'appendDuelActionLog',
      'recordDuelResourceChange',
    ],
    facades: { VeskDuelCardTemplate: ['getDuelCardTemplateForAction', 'buildDuelCardViewModel'] },
  },
  VeskDuelFeedback: {
    runtime: [
      'state',
      'getAppBuildVersion',
      'getDuelBetaCopy',
      'getDuelSelectedHandActions',
      'getDuelApState',
      'getDuelHandCardViewModel',
    ],
    facades: {
      VeskDuelCardTemplate: [
        'getDuelCardTemplateForAction',
        'getDuelCardTemplateIndex',
        'getDuelCardTemplateFallbackStats',
      ],
      VeskDuelActions: ['getDuelActionTemplateIndex', 'getDuelMechanicTemplateIndex'],
    },
  },
  VeskDuelDomainProfile: {
    runtime: [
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
      'clampDuelResource',
      'clamp',
    ],
  },
  VeskDuelDomainResponse: {
    runtime: [
      'getDuelBattle',
      'getCurrentDuelBattle',
      'normalizeDuelDomainBarrierProfile',
      'getDuelDomainBarrierModifiers',
      'clamp',
    ],
  },
  VeskDuelRuleSubphase: {
    runtime: [
      'state',
      'getDuelBattle',
      'getCurrentDuelBattle',
      'getDuelTrialTargetRulesData',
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
  },
};

/** What the runtime lends. The getters read `state` when they are called, not when they are handed over. */
const runtime: Readonly<Record<string, unknown>> = {
  state,
  // A function and not the battle itself, because state.duelBattle may be another one by the time
  // a facade asks. The next entry gives the same battle under a second name;
  // VeskDuelDomainProfile, for one, asks for both.
  getDuelBattle: () => state.duelBattle,
  getCurrentDuelBattle: () => state.duelBattle,
  getDuelDomainProfilesData: () => state.duelDomainProfiles,
  getDuelTrialTargetRulesData: () => state.duelTrialTargetRules,
  getAppBuildVersion: () => APP_BUILD_VERSION,
  ...ruleDocuments,
  ...pickFields(duelResource, [
    'getDuelResourcePair',
    'clampDuelResource',
    'getDuelStatusEffectValue',
    'recordDuelResourceChange',
    'getDuelResourceSideLabel',
    'formatSignedDuelDelta',
  ]),
  // Held at zero or above: a rank valued at -1 counts as 0, while one valued at 3 stays 3.
  duelRankValue: (rank: unknown) => Math.max(0, characterRankValue(rank)),
  clamp,
  formatNumber,
  // A getter, so the lookup waits until a facade's needs are gathered. As a plain value it would
  // run while this module loads and throw if VeskDuelDomainResponse were not there yet. Unlike the
  // functions above, it gives the facade the set itself, as found at that moment.
  get DUEL_DOMAIN_RESPONSE_ACTION_IDS() {
    return getDuelDomainResponseActionIds();
  },
};

/**
 * Wires the duel facades. It must run after their modules have loaded, since each is looked up by
 * name and a missing one stops the wiring with an error.
 */
export function registerDuelModuleBoundaries(): void {
  // All are asked for before the first is wired, so a missing facade is noticed while none has
  // received anything yet.
  for (const name of DUEL_FACADES) assertRequiredDuelModule(name);
  handOver('VeskDuelResource');
  handOver('VeskDuelActions');
  handOver('VeskDuelCardTemplate');
  handOver('VeskDuelHand');
  handOver('VeskDuelFeedback');
  // This facade receives nothing. It must only be there and say in its metadata that it was loaded
  // as a classic script; metadata that is missing or no record fails the same check.
  const { metadata } = assertRequiredDuelModule('VeskDuelEndCondition');
  if (!isRecord(metadata) || metadata.scriptType !== 'classic')
    throw new Error('VeskDuelEndCondition must be loaded as a classic script before app.');
  // This facade and the next go through their exported functions, which take the module as an
  // argument, so a caller that already holds the module can wire it by the same path.
  registerDuelDomainProfileDependencies(assertRequiredDuelModule('VeskDuelDomainProfile'));
  registerDuelDomainResponseDependencies(assertRequiredDuelModule('VeskDuelDomainResponse'));
  handOver('VeskDuelRuleSubphase');
}

export function registerDuelDomainProfileDependencies(domainProfileModule: JsonRecord): void {
  // Two names are offered, in order of preference: 'configure' is called only if the facade has no
  // 'registerDependencies', and never in addition to it.
  handOver('VeskDuelDomainProfile', domainProfileModule, ['registerDependencies', 'configure']);
}

export function registerDuelDomainResponseDependencies(domainResponseModule: JsonRecord): void {
  handOver('VeskDuelDomainResponse', domainResponseModule, ['registerDependencies', 'configure']);
}

/** The ids of the actions that answer a domain. */
export function getDuelDomainResponseActionIds(): ReadonlySet<string> {
  const module = lookUpByText('VeskDuelDomainResponse');
  // A missing module gives undefined here and so ends in the same error as a module without the
  // set.
  const ids = isRecord(module) ? module.DUEL_DOMAIN_RESPONSE_ACTION_IDS : undefined;
  // Only a real Set passes; an array of the same ids is refused. It is the facade's own set and
  // not a copy, which is why callers get it as read-only.
  if (ids instanceof Set) return ids;
  throw new Error('VeskDuelDomainResponse.DUEL_DOMAIN_RESPONSE_ACTION_IDS must be loaded before app.');
}

/** The domains as the duel reads them, made by the battle data layer. */
export function buildDuelDomainProfilesAdapter(battleDomainData: JsonRecord): Readonly<BattleDomainProfiles> {
  // Looked up at each call, so the data layer need not be there when this module loads. A missing
  // namespace and a missing function both end in the error below.
  const build = lookUp('VeskBattleDataDirect')?.buildBattleDomainRuntimeProfiles;
  if (!build) throw new Error('Canonical battle-domain runtime adapter is unavailable.');
  return build(battleDomainData);
}

/** Through the first of the operations that the facade offers; a facade without any needs nothing. */
function handOver(
  name: keyof typeof needs,
  facade: JsonRecord = assertRequiredDuelModule(name),
  operations: readonly string[] = ['registerDependencies'],
): void {
  // The order of the names decides, not the order in which the facade defines them. Entries that
  // are no functions are passed over.
  const receive = operations
    .map((operation) => facade[operation])
    .find((found) => typeof found === 'function');
  // The function was taken off its object, so the facade is given back to it as 'this'. Where none
  // was found the needs are not even gathered, and so names that nobody lends go unnoticed.
  if (typeof receive === 'function') receive.call(facade, dependenciesOf(needs[name]));
}

/**
 * Builds the flat object that a facade receives. For VeskDuelHand, 14 names from the runtime and 2
 * operations of VeskDuelCardTemplate make 16 entries side by side, with no trace of where each
 * came from.
 */
function dependenciesOf({ runtime: lent, facades = {} }: Needs): JsonRecord {
  const operations = Object.entries(facades).flatMap(([facade, names]) => {
    const module = assertRequiredDuelModule(facade);
    // The operation is read now, so one that its facade replaces later does not reach the
    // receiver. One that is absent is handed over as undefined without an error here. It also
    // travels without its module as 'this'.
    return names.map((name) => [name, module[name]]);
  });
  // Whether a name is lent is asked with 'in', not by its value, so something lent that happens to
  // be empty is still handed over as it is. Only names that are not lent go to duelFunction. The
  // operations come last, so they would win over a runtime entry of the same name.
  return Object.fromEntries([
    ...lent.map((name) => [name, name in runtime ? runtime[name] : duelFunction(name)]),
    ...operations,
  ]);
}
