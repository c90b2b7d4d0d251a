// The resources as the rest of the game finds them: `VeskDuelResource`. Its members always do the work themselves;
// what is bound only changes what `get` answers.
import { formatNumber } from '../../base/format.ts';
import { clamp } from '../../base/numbers.ts';
import type { AnyFunction } from '../../registry/facade.ts';
import { assertFunction } from '../../registry/lent-services.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { deriveDuelResourcesFromProfile } from './derivation.ts';
import { getDuelTrialViolenceScale, triggerDuelDomainMeltdown, updateDuelDomainLoad } from './domain-load.ts';
import {
  formatSignedDuelDelta,
  getDuelActionContext,
  getDuelResourceSideLabel,
  recordDuelResourceChange,
} from './log.ts';
import { clampDuelResource, getDuelResourcePair, initializeDuelResourceState } from './resource.ts';
import { applyDuelRoundResourceRegen } from './round-upkeep.ts';
import { RESOURCE_NAMESPACE, services } from './services.ts';

/**
 * The keys of this table become expectedExports, so a function added here can also be bound and
 * asked for through get.
 */
const operations = {
  initializeDuelResourceState,
  deriveDuelResourcesFromProfile,
  getDuelResourcePair,
  clampDuelResource,
  applyDuelRoundResourceRegen,
  updateDuelDomainLoad,
  triggerDuelDomainMeltdown,
  getDuelTrialViolenceScale,
};
/**
 * Offered as members only: their names are not among the expected exports, so get and bind throw
 * for them.
 */
const helpers = {
  getDuelStatusEffectValue,
  recordDuelResourceChange,
  getDuelResourceSideLabel,
  formatNumber,
  formatSignedDuelDelta,
  getDuelActionContext,
  clamp,
};
const expectedExports: readonly string[] = Object.freeze(Object.keys(operations));
const bindings = new Map<string, AnyFunction>();

/**
 * Passed as a function because duelResource is declared further down; reading it directly at this
 * point would throw. The ring itself must exist first, since duelResource takes members from it
 * while being built.
 */
const lent = services.ring((): object => duelResource);

function refuseUnexpected(name: string): void {
  // A misspelled name fails at once instead of looking like a binding that is merely absent.
  if (!expectedExports.includes(name)) throw new Error(`${RESOURCE_NAMESPACE}: unexpected export '${name}'`);
}

/**
 * Answers undefined for an expected name that has no binding, as after clearBindings.
 */
function get(name: string): AnyFunction | undefined {
  refuseUnexpected(name);
  return bindings.get(name);
}

export const duelResource = {
  metadata: Object.freeze({
    namespace: RESOURCE_NAMESPACE,
    version: '1.386E-resource-action-extraction',
    layer: 'duel-resource',
    moduleFormat: 'module',
    behavior: 'owned-implementation',
    ownsBehavior: true,
    dependencyContract: 'registerDependencies',
    registerBehavior: 'dependencies-only',
    helperExports: Object.freeze(Object.keys(helpers)),
  }),
  expectedExports,
  expectedDependencies: Object.freeze(Object.keys(lent.listDependencies())),
  // Both checks run before the map changes, so a refused name or value leaves the earlier binding
  // in place. Returning duelResource allows chained calls.
  bind(name: string, value: unknown): object {
    refuseUnexpected(name);
    bindings.set(name, assertFunction(RESOURCE_NAMESPACE, name, value));
    return duelResource;
  },
  bindDependency: lent.bindDependency,
  register: lent.register,
  configure: lent.configure,
  registerDependencies: lent.registerDependencies,
  /** Without a name: whether all are bound. */
  hasBinding: (name?: string): boolean =>
    (name === undefined ? expectedExports : [name]).every((wanted) => bindings.has(wanted)),
  hasDependency: lent.hasDependency,
  get,
  getBinding: get,
  getDependency: lent.getDependency,
  // Lists each expected name, with false for those not bound.
  listBindings: (): Record<string, boolean> =>
    Object.fromEntries(expectedExports.map((name) => [name, bindings.has(name)])),
  listDependencies: lent.listDependencies,
  missingDependencies: lent.missingDependencies,
  // Affects get and hasBinding only; the operations can still be called as members.
  clearBindings(): object {
    bindings.clear();
    return duelResource;
  },
  clearDependencies: lent.clearDependencies,
  // Overwrites whatever was bound under these names, which makes it the way back to the built-in
  // functions.
  useOwnedImplementations(): object {
    for (const [name, operation] of Object.entries(operations)) bindings.set(name, operation);
    return duelResource;
  },
  ...operations,
  ...helpers,
};
// Runs when the module loads, so get has an answer for every expected name from the start. It has
// to follow the declaration above.
duelResource.useOwnedImplementations();

/**
 * Adds the type of the namespace entry only; nothing is registered at run time by this block.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelResource: typeof duelResource;
  }
}
