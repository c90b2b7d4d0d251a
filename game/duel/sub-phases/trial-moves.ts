// The moves that a trial offers each side. They come from its domain, and for an accused who is no ordinary
// person from the trial rules.
import { type JsonRecord, recordsOf } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { authoredText } from '../authored.ts';
import { readDomainActionTemplates } from '../domains/documents.ts';
import type {
  DomainActionTemplate,
  DomainProfile,
  DuelAction,
  DuelBattle,
  TrialRights,
  TrialSubject,
} from '../types.ts';
import { normalizeDuelTrialSubjectType, SUBJECT_RULES } from './subject-types.ts';

export function getDuelTrialOwnerActionTemplates(
  domain: DomainProfile,
  trial: TrialSubject,
): DomainActionTemplate[] {
  // The result follows the domain's order, not that of the ids, and an id that the domain lacks is
  // left out.
  const own = (...ids: string[]) => domain.domainActions.filter(({ id }) => ids.includes(id));
  const essentials = ['present_evidence', 'rule_pressure', 'request_verdict'];
  // A ruling of exorcism is limited to these four ids and skips the trial rules, even though
  // `instinct_curse` has a class there.
  if (trial.trialEligibility === 'exorcism_ruling') return own(...essentials, 'advance_trial');
  const control = getDuelTrialTargetChoiceTemplates(
    trial,
    (role) => role === 'trial_control' || role === 'prosecution',
  );
  // Against a tool or a shikigami the class moves come first, and only the three essentials of the
  // domain's own remain. Otherwise the domain's full list leads, and for a human, who has no
  // class, it is all there is.
  return isNoDefendant(trial) ? [...control, ...own(...essentials)] : [...domain.domainActions, ...control];
}

export function getDuelTrialDefenderActionTemplates(
  domain: DomainProfile,
  trial: TrialSubject,
): DomainActionTemplate[] {
  if (isNoDefendant(trial)) return [];
  const ofItsKind = getDuelTrialTargetChoiceTemplates(trial, (role) => role === 'defense');
  // Moves written for the kind come before the question of rights, so an instinct curse, which has
  // no rights, can still act if the rules give its class a `defense` move.
  if (ofItsKind.length > 0) return ofItsKind;
  if (!trial.canDefend && !trial.canRemainSilent) return [];
  // With only the right to silence, `defend`, `challenge_evidence`, `deny_charge` and
  // `delay_trial` fall away, while `remain_silent` and ids tied to no right stay.
  return domain.opponentActions.filter(({ id }) => !findMissingRight(trial, id));
}

/** The right that the accused would need for this move, and lacks. */
export function findMissingRight(
  rights: TrialRights,
  actionId: string,
): 'canDefend' | 'canRemainSilent' | null {
  if (actionId === 'remain_silent') return rights.canRemainSilent ? null : 'canRemainSilent';
  return DEFENCE_IDS.has(actionId) && !rights.canDefend ? 'canDefend' : null;
}

/** A move of a trial that is over. Its plan was locked before the verdict fell. */
export function isUnheard(
  { domainSpecific, domainProfileId }: DuelAction,
  { domainSubPhase: trial }: Pick<DuelBattle, 'domainSubPhase'>,
): boolean {
  const isOver = trial?.type === 'trial' && trial.verdictResolved;
  // The domain must match too, so moves of another domain are still heard after this trial is
  // over.
  return domainSpecific === true && isOver && trial.domainId === domainProfileId;
}

export function getDuelTrialTargetChoiceTemplates(
  { trialSubjectType: type }: Pick<TrialSubject, 'trialSubjectType'>,
  hasRole: (role: string) => boolean = () => true,
): DomainActionTemplate[] {
  const targetClass = getDuelTrialTargetRuleProfile(type);
  if (!targetClass) return [];
  const label = targetClass.label || SUBJECT_RULES[type].label;
  // A choice without a role is tested as '', so it passes the default filter but neither the
  // prosecution nor the defence one.
  return targetClass.choices
    .filter(({ role = '' }) => hasRole(role))
    .map((choice) => ({
      ...choice,
      description: `${choice.description || choice.label}（目标类型：${label}）`,
      targetSpecific: true,
      targetClassProfileId: targetClass.id,
    }));
}

export interface TrialTargetClass {
  id: string;
  label: string;
  choices: readonly DomainActionTemplate[];
}

/**
 * Null has two causes: the kind has no `ruleClassId`, or the rules hold no class with that id.
 * getDuelTrialTargetChoiceTemplates treats both as no extra moves.
 */
export function getDuelTrialTargetRuleProfile(type: unknown): TrialTargetClass | null {
  const classId = getDuelTrialTargetRuleClassId(type);
  if (!classId) return null;
  return readTargetClasses(getDuelTrialTargetRules()).find(({ id }) => id === classId) ?? null;
}

export function getDuelTrialTargetRuleClassId(type: unknown): string {
  return SUBJECT_RULES[normalizeDuelTrialSubjectType(type)].ruleClassId ?? '';
}

export function getDuelTrialTargetRules(): JsonRecord {
  // While the state holds no rules, a frozen set without classes stands in, so no kind finds one.
  return state.duelTrialTargetRules ?? NO_TARGET_RULES;
}

const DEFENCE_IDS: ReadonlySet<string> = new Set([
  'defend',
  'challenge_evidence',
  'deny_charge',
  'delay_trial',
]);

/** The court speaks past it, to its controller or its wielder. */
function isNoDefendant({ trialEligibility }: TrialSubject): boolean {
  return trialEligibility === 'redirect_to_controller' || trialEligibility === 'object_confiscation';
}

const NO_TARGET_RULES = Object.freeze({
  schema: 'vesk-battle-runtime-trial-target-rules',
  version: '0.1.0-candidate',
  status: 'CANDIDATE',
  targetClassProfiles: Object.freeze([]),
});

/**
 * The spread comes first, so the id and label read as text and the parsed choices replace the raw
 * values.
 */
const readTargetClasses = oncePerRecord((rules: JsonRecord): TrialTargetClass[] =>
  recordsOf(rules.targetClassProfiles).map((targetClass) => ({
    ...targetClass,
    id: authoredText(targetClass.id),
    label: authoredText(targetClass.label),
    choices: readDomainActionTemplates(targetClass.choices),
  })),
);
