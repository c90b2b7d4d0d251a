// The namespace checker: looks at the published namespaces group by group and reports what is missing. It
// starts nothing and is called by nobody but developers, as `VeskLegacyMain`.
import { describeError } from '../../game/base/errors.ts';
import { copyPlain, isRecord, type JsonRecord, recordOf } from '../../game/base/json.ts';
import { DUEL_FACADES } from '../../game/registry/call-bridges.ts';
import { lookUpByText } from '../../game/registry/namespaces.ts';
import { warn } from '../platform/console.ts';

/**
 * Checks whether the expected namespaces are published and reports on each one. An initialize
 * method takes its group from groups, checkGroup runs inspectNamespace over the names, and the
 * result is a GroupReport whose warnings also go to the console unless silent is set.
 * initializeSite runs all groups and keeps the outcome in lastSiteReport for getLastSiteReport.
 * Two paths go beyond looking: initializeUI calls the initialize function of VESKUI, and
 * dependencies given in the options are handed to the namespaces they name.
 */
const namespace = 'VeskMain';
const version = '1.387M-site-module-true-extraction-sweep';

interface Group {
  id: string;
  owner: string;
  requiredNamespaces: readonly string[];
  optionalNamespaces: readonly string[];
  /** Somebody else starts this group; here it is only looked at. */
  delegatedToApp: boolean;
}

/**
 * Several names stand in more than one group, so one absent namespace can be reported twice:
 * without VeskApi both modules and api warn.
 */
const groups = {
  ui: group('ui', 'VESKUI', ['VESKUI'], false),
  modules: group(
    'modules',
    namespace,
    [
      'VeskTool',
      'VeskApi',
      'VeskCharacter',
      'VeskLifeWheel',
      ...DUEL_FACADES,
      'VeskFight',
      'VESKUI',
      'VeskDebug',
    ],
    false,
  ),
  lifeWheel: group('lifeWheel', 'VeskLifeWheel', ['VeskLifeWheel']),
  fight: group('fight', 'VeskFight', ['VeskFight', ...DUEL_FACADES]),
  character: group('character', 'VeskCharacter', ['VeskCharacter']),
  api: group('api', 'VeskApi', ['VeskApi']),
  tools: group('tools', 'VeskTool', ['VeskTool']),
  debug: group('debug', 'VeskDebug', ['VeskDebug']),
};
/**
 * SiteReport needs a report for each of these keys, so a new group also needs its entry in
 * initializeSite.
 */
type GroupId = keyof typeof groups;

export interface CheckOptions {
  /**
   * Replaces the list of the checked group rather than adding to it; given to initializeSite, it
   * replaces the lists of all eight groups.
   */
  requiredNamespaces?: readonly string[];
  optionalNamespaces?: readonly string[];
  /** Dependencies to hand to the namespaces of these names before they are looked at. */
  dependencies?: Readonly<Record<string, unknown>>;
  silent?: boolean;
  /**
   * Read only by assertRequiredSiteModules; the other checks report a missing name without
   * throwing.
   */
  throwOnMissing?: boolean;
}

export interface NamespaceReport {
  namespace: string;
  present: boolean;
  metadata: JsonRecord;
  expectedExports?: string[];
  expectedDependencies?: string[];
  dependencyStatus?: Record<string, boolean>;
  missingDependencies?: string[];
  registeredDependencies?: boolean;
  warnings: string[];
}

export interface GroupReport {
  id: string;
  owner: string;
  delegatedToApp: boolean;
  modules: NamespaceReport[];
  optionalModules: NamespaceReport[];
  warnings: string[];
  note: string;
}

export type SiteReport = {
  namespace: string;
  version: string;
  initializedAt: string;
  warnings: string[];
} & Record<GroupId, GroupReport>;

/**
 * Null until initializeSite has run; each completed run replaces the report.
 */
let lastSiteReport: SiteReport | null = null;

/**
 * The methods reach each other through siteChecker instead of this, so they also work when called
 * detached.
 */
export const siteChecker = {
  metadata: Object.freeze({
    namespace,
    version,
    layer: 'main-entry',
    moduleFormat: 'module',
    scriptType: 'classic',
    behavior: 'module-checks-only',
    ownsBehavior: false,
    notes:
      'Validates namespaces and dependency registration only; the legacy application file remains the site initializer.',
  }),
  initializeSite(options: CheckOptions = {}): SiteReport {
    const reports: Record<GroupId, GroupReport> = {
      ui: siteChecker.initializeUI(options),
      modules: siteChecker.initializeModules(options),
      lifeWheel: siteChecker.initializeLifeWheel(options),
      fight: siteChecker.initializeFight(options),
      character: siteChecker.initializeCharacter(options),
      api: siteChecker.initializeApi(options),
      tools: siteChecker.initializeTools(options),
      debug: siteChecker.initializeDebug(options),
    };
    lastSiteReport = {
      namespace,
      version,
      initializedAt: new Date().toISOString(),
      warnings: Object.values(reports).flatMap((report) => report.warnings),
      ...reports,
    };
    return copyPlain(lastSiteReport);
  },
  initializeUI(options?: CheckOptions): GroupReport & { uiInitialize: unknown } {
    const report = checkGroup(groups.ui, options);
    const ui = lookUpByText('VESKUI');
    // Looked up separately from the check, since the report carries no module object. Without such
    // a function uiInitialize is null; an error from it passes up through initializeSite, and the
    // earlier lastSiteReport then stays.
    const initialize = isRecord(ui) ? ui.initialize : undefined;
    const uiInitialize =
      typeof initialize === 'function'
        ? initialize.call(ui, { modules: { [namespace]: siteChecker } })
        : null;
    return { ...report, uiInitialize };
  },
  initializeModules: (options?: CheckOptions): GroupReport => checkGroup(groups.modules, options),
  initializeLifeWheel: (options?: CheckOptions): GroupReport => checkGroup(groups.lifeWheel, options),
  initializeFight: (options?: CheckOptions): GroupReport => checkGroup(groups.fight, options),
  initializeCharacter: (options?: CheckOptions): GroupReport => checkGroup(groups.character, options),
  initializeApi: (options?: CheckOptions): GroupReport => checkGroup(groups.api, options),
  initializeTools: (options?: CheckOptions): GroupReport => checkGroup(groups.tools, options),
  initializeDebug: (options?: CheckOptions): GroupReport => checkGroup(groups.debug, options),
  getSiteModuleRegistry: (): Record<GroupId, Group> => copyPlain(groups),
  assertRequiredSiteModules(options: CheckOptions = {}): GroupReport & { missingNamespaces: string[] } {
    const required = options.requiredNamespaces ?? groups.modules.requiredNamespaces;
    const report = checkGroup(group('assertRequiredSiteModules', namespace, required), options);
    const missingNamespaces = report.modules
      .filter((found) => !found.present)
      .map((found) => found.namespace);
    // The check has printed its warnings before this throw, and silent does not hold the throw
    // back. Absent optional namespaces do not count.
    if (options.throwOnMissing && missingNamespaces.length > 0)
      throw new Error(`${namespace}: missing required namespaces: ${missingNamespaces.join(', ')}`);
    return { ...report, missingNamespaces };
  },
  getLastSiteReport: (): SiteReport | null => copyPlain(lastSiteReport),
};

/**
 * A function declaration, so groups can call it further up. Optional names start out empty here
 * and come in only through the options.
 */
function group(
  id: string,
  owner: string,
  requiredNamespaces: readonly string[],
  delegatedToApp = true,
): Group {
  return { id, owner, requiredNamespaces, optionalNamespaces: [], delegatedToApp };
}

function checkGroup(checked: Group, options: CheckOptions = {}): GroupReport {
  const { id, owner, delegatedToApp } = checked;
  const required = options.requiredNamespaces ?? checked.requiredNamespaces;
  const optional = options.optionalNamespaces ?? checked.optionalNamespaces;
  const modules = required.map((name) => inspectNamespace(name, options));
  // An absent optional name gives a plain record without a warning; a present one is inspected in
  // full and can warn about its dependencies.
  const optionalModules = optional.map((name) =>
    findNamespace(name)
      ? inspectNamespace(name, options)
      : { namespace: name, present: false, metadata: {}, warnings: [] },
  );
  // In the group api, an absent VeskApi becomes "api: Missing required namespace VeskApi.", and
  // the console line puts "VeskMain: " in front.
  const warnings = [
    ...modules.flatMap((report) => report.warnings.map((warning) => `${id}: ${warning}`)),
    ...optionalModules.flatMap((report) => report.warnings.map((warning) => `${id} optional ${warning}`)),
  ];
  if (!options.silent) for (const warning of warnings) warn(`${namespace}: ${warning}`);
  const note = delegatedToApp
    ? `${id} remains owned by the legacy application file; ${namespace} runs no business logic.`
    : '';
  return { id, owner, delegatedToApp, modules, optionalModules, warnings, note };
}

/**
 * Hands over dependencies before asking for their status, so the report shows the state
 * afterwards. A refusal becomes a warning and the inspection goes on.
 */
function inspectNamespace(name: string, options: CheckOptions): NamespaceReport {
  const module = findNamespace(name);
  if (!module)
    return {
      namespace: name,
      present: false,
      metadata: {},
      expectedExports: [],
      expectedDependencies: [],
      dependencyStatus: {},
      missingDependencies: [],
      registeredDependencies: false,
      warnings: [`Missing required namespace ${name}.`],
    };

  const warnings: string[] = [];
  const dependencies = options.dependencies?.[name];
  // registerDependencies goes first; configure is called only when the former is no function.
  const receive = [module.registerDependencies, module.configure].find(
    (found) => typeof found === 'function',
  );
  let registeredDependencies = false;
  if (dependencies && typeof receive === 'function')
    try {
      receive.call(module, dependencies);
      registeredDependencies = true;
    } catch (refusal) {
      warnings.push(`${name} refused its dependencies: ${describeError(refusal)}`);
    }
  else if (dependencies)
    warnings.push(
      `${name} does not expose registerDependencies/configure; dependencies were not registered.`,
    );

  const listed = ask(module, 'listDependencies');
  // Keeps just whether each dependency is bound: { a: {}, b: null } becomes { a: true, b: false }.
  const dependencyStatus = Object.fromEntries(
    Object.entries(recordOf(listed)).map(([dependency, bound]) => [dependency, Boolean(bound)]),
  );
  const told = ask(module, 'missingDependencies');
  // The namespace's own list wins, even an empty one. Otherwise the names marked false are taken,
  // which is b in the example above.
  const missingDependencies = Array.isArray(told)
    ? [...told]
    : Object.keys(dependencyStatus).filter((dependency) => !dependencyStatus[dependency]);
  if (missingDependencies.length > 0)
    warnings.push(`${name} has missing dependencies: ${missingDependencies.join(', ')}.`);

  const metadata = isRecord(module.metadata) ? copyPlain(module.metadata) : {};
  // Prefers the list on the module itself to the one in its metadata; slice keeps changes to the
  // report's array out of the module's.
  const listOf = (property: string): string[] =>
    [module[property], metadata[property]].find((found) => Array.isArray(found))?.slice() ?? [];
  return {
    namespace: name,
    present: true,
    metadata,
    expectedExports: listOf('expectedExports'),
    expectedDependencies: listOf('expectedDependencies'),
    dependencyStatus,
    missingDependencies,
    registeredDependencies,
    warnings,
  };
}

/**
 * The name is trimmed for the lookup only; reports keep it as given. A published value that is no
 * record counts as absent.
 */
function findNamespace(name: string): JsonRecord | undefined {
  const found = lookUpByText(name.trim());
  return isRecord(found) ? found : undefined;
}

/** What the namespace answers; nothing when it cannot. */
function ask(module: JsonRecord, operation: string): unknown {
  const implementation = module[operation];
  try {
    return typeof implementation === 'function' ? implementation.call(module) : undefined;
  } catch {
    // A throw looks the same as an operation that is missing, so a namespace that fails to answer
    // does not stop the check.
    return undefined;
  }
}
