// Calls across the published namespaces by name. What a namespace offers is looked up at every call, so a
// function that was bound later is the one used; a missing one fails with its full name.
import { isRecord, type JsonRecord } from '../base/json.ts';
import type { AnyFunction } from './facade.ts';
import { lookUpByText } from './namespaces.ts';

/** The duel's namespaces, in the order in which they are missed. */
export const DUEL_FACADES = [
  'VeskDuelResource',
  'VeskDuelActions',
  'VeskDuelCardTemplate',
  'VeskDuelHand',
  'VeskDuelFeedback',
  'VeskDuelEndCondition',
  'VeskDuelDomainResponse',
  'VeskDuelDomainProfile',
  'VeskDuelRuleSubphase',
] as const;
export type DuelFacade = (typeof DUEL_FACADES)[number];

export function assertRequiredSiteModule(namespace: string): JsonRecord {
  const module = lookUpByText(namespace);
  if (!isRecord(module)) throw new Error(`${namespace} must be loaded before app; check index script order.`);
  return module;
}
export const assertRequiredDuelModule = assertRequiredSiteModule;

/** A member of the namespace, else one of its helpers, else a function that was bound into it. */
export function resolveSiteModuleImplementation(namespace: string, exportName: string): AnyFunction {
  const module = assertRequiredSiteModule(namespace);
  const isBound = (): boolean => Boolean(ask(module, 'hasBinding', exportName));
  return (
    asFunction(module[exportName]) ??
    findHelper(module, exportName) ??
    (isFunction(module.get) && isBound() ? asFunction(ask(module, 'get', exportName)) : undefined) ??
    (isFunction(module.getBinding) && isBound()
      ? asFunction(ask(module, 'getBinding', exportName))
      : undefined) ??
    refuse(namespace, exportName)
  );
}

export function callSiteModuleImplementation(
  namespace: string,
  exportName: string,
  args: readonly unknown[] = [],
): unknown {
  return resolveSiteModuleImplementation(namespace, exportName)(...args);
}

/** A member of the facade, else what it answers for the name; it refuses names that it does not know. */
export function resolveDuelModuleImplementation(namespace: string, exportName: string): AnyFunction {
  const module = assertRequiredDuelModule(namespace);
  return (
    asFunction(module[exportName]) ??
    asFunction(ask(module, 'get', exportName)) ??
    asFunction(ask(module, 'getBinding', exportName)) ??
    refuse(namespace, exportName)
  );
}

/** The facade must be there even when the caller brings the function along. */
function callDuelModuleImplementation(
  namespace: string,
  exportName: string,
  args: readonly unknown[] = [],
  directImplementation?: unknown,
): unknown {
  assertRequiredDuelModule(namespace);
  const implementation =
    asFunction(directImplementation) ?? resolveDuelModuleImplementation(namespace, exportName);
  return implementation(...args);
}

export const callDuelResourceImplementation = bridgeTo('VeskDuelResource');
export const callDuelActionsImplementation = bridgeTo('VeskDuelActions');
export const callDuelHandImplementation = bridgeTo('VeskDuelHand');
export const callDuelFeedbackImplementation = bridgeTo('VeskDuelFeedback');
export const callDuelEndConditionImplementation = bridgeTo('VeskDuelEndCondition');
export const callDuelDomainResponseImplementation = bridgeTo('VeskDuelDomainResponse');
export const callDuelDomainProfileImplementation = bridgeTo('VeskDuelDomainProfile');
export const callDuelRuleSubphaseImplementation = bridgeTo('VeskDuelRuleSubphase');

function bridgeTo(namespace: DuelFacade) {
  return (exportName: string, args?: readonly unknown[], directImplementation?: unknown): unknown =>
    callDuelModuleImplementation(namespace, exportName, args, directImplementation);
}

/** A registry that refuses the name only means that it has no such helper. */
function findHelper(module: JsonRecord, name: string): AnyFunction | undefined {
  try {
    const mayHave = !isFunction(module.hasHelper) || Boolean(ask(module, 'hasHelper', name));
    return mayHave ? asFunction(ask(module, 'getHelper', name)) : undefined;
  } catch {
    return undefined;
  }
}

/** Calls the namespace's own operation; nothing when it has none of that name. */
function ask(module: JsonRecord, operation: string, name: string): unknown {
  const implementation = module[operation];
  return isFunction(implementation) ? implementation.call(module, name) : undefined;
}

function isFunction(value: unknown): value is AnyFunction {
  return typeof value === 'function';
}

function asFunction(value: unknown): AnyFunction | undefined {
  return isFunction(value) ? value : undefined;
}

function refuse(namespace: string, exportName: string): never {
  throw new Error(
    `${namespace}.${exportName} must be exposed as a function before app can call ${exportName}.`,
  );
}
