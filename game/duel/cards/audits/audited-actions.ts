// The actions against which the card templates are held: general ones, those of domains and those of trials.
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { state } from '../../../state/state.ts';
import { authoredText } from '../../authored.ts';
import { asArray } from '../reading.ts';

/** Each document may be handed in; otherwise the loaded one is read. */
export interface AuditOptions {
  cards?: unknown;
  cardRules?: unknown;
  actions?: unknown;
  /**
   * This one goes before duelActionRules, and either goes before the loaded rules.
   */
  actionRules?: unknown;
  duelActionRules?: unknown;
  /**
   * Read only when the chosen action rules have no templates; domainProfiles and
   * targetClassProfiles below stand in likewise.
   */
  actionTemplates?: unknown;
  domainRules?: unknown;
  duelDomainProfiles?: unknown;
  domainProfiles?: unknown;
  trialRules?: unknown;
  duelTrialTargetRules?: unknown;
  targetClassProfiles?: unknown;
  requiredFields?: unknown;
  forbiddenFields?: unknown;
  maxFallbackRatio?: unknown;
}

/** One action of the rules, as the reports name it. */
export interface AuditedAction {
  id: string;
  label: string;
  risk: string;
  role: string;
  source: 'action_template' | 'domain_profile' | 'trial_target';
}

/** Every action that somebody can play, the first of each id. */
export function collectActions(options: AuditOptions): (AuditedAction & { action: JsonRecord })[] {
  const general = documentOf(options.actionRules, options.duelActionRules, state.duelActionRules);
  const domains = documentOf(options.domainRules, options.duelDomainProfiles, state.duelDomainProfiles);
  const trials = documentOf(options.trialRules, options.duelTrialTargetRules, state.duelTrialTargetRules);
  // The order decides who keeps a shared id: general templates, then each domain's own and
  // opponent actions, then trial choices.
  const lists: readonly (readonly [AuditedAction['source'], unknown])[] = [
    ['action_template', general.templates ?? options.actionTemplates],
    ...asRecords(domains.profiles ?? options.domainProfiles).flatMap(
      (profile) =>
        [
          ['domain_profile', profile.domainActions],
          ['domain_profile', profile.opponentActions],
        ] as const,
    ),
    ...asRecords(trials.targetClassProfiles ?? options.targetClassProfiles).map(
      (profile) => ['trial_target', profile.choices] as const,
    ),
  ];
  const found = new Map<string, AuditedAction & { action: JsonRecord }>();
  for (const [source, actions] of lists)
    for (const action of asRecords(actions)) {
      const id = authoredText(action.id || '');
      const label = authoredText(action.label || '');
      // An action without a label is passed over before it can claim its id, so a later one with
      // the same id and a label still gets in.
      if (!id || !label || found.has(id)) continue;
      const risk = authoredText(action.risk || '');
      // The domainRole counts only where role is missing or empty.
      const role = authoredText(action.role || action.domainRole || '');
      found.set(id, { id, label, risk, role, source, action });
    }
  return [...found.values()];
}

/**
 * The first truthy value wins whole, and documents are not merged. An empty object is truthy, so
 * handing one in keeps the loaded rules out.
 */
function documentOf(given: unknown, alsoGiven: unknown, loaded: unknown): Readonly<JsonRecord> {
  return recordOf(given || alsoGiven || loaded);
}

/**
 * Entries that are no records are dropped, so the loops above can read fields without checking
 * each entry.
 */
function asRecords(value: unknown): JsonRecord[] {
  return asArray(value).filter(isRecord);
}
