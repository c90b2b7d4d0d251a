// The cards of a trial: how a domain's move becomes one, and how the court tells them from a fighter's own.
import { includesAny } from '../../base/text.ts';
import { makeCard } from '../card-record.ts';
import { getActionId } from '../hand-card.ts';
import type {
  DomainActionTemplate,
  DomainProfile,
  DuelAction,
  DuelSide,
  HandCard,
  TrialSubPhase,
} from '../types.ts';
import { getDuelTrialDefenderActionTemplates } from './trial-moves.ts';

/** Five of the domain's own, then those against a class of accused. */
export const TRIAL_OWNER_ACTION_IDS: ReadonlySet<string> = new Set([
  ...['present_evidence', 'press_charge', 'advance_trial', 'rule_pressure', 'request_verdict'],
  ...[
    'object_confiscation',
    'tool_function_lock',
    'wielder_liability',
    'controller_redirect',
    'summon_suppression',
  ],
]);

/**
 * An id listed here marks a card as the court's even when its text holds no trial word, so the
 * clearing of hands after a trial still finds it.
 */
export const TRIAL_DEFENDER_ACTION_IDS: ReadonlySet<string> = new Set([
  ...['defend', 'challenge_evidence', 'remain_silent', 'deny_charge', 'delay_trial'],
  ...['curse_argument', 'distort_residue', 'curse_pressure'],
  ...['instinctive_struggle', 'curse_fluctuation', 'flee_exorcism', 'proxy_denial'],
]);

/** The accused holds what his kind may play, and the domain's own list where his kind has no say. */
export function buildTrialHandCardsForSide(
  domain: DomainProfile,
  trial: TrialSubPhase,
  side: DuelSide,
  turn: number,
): HandCard[] {
  const isOwner = side === trial.owner;
  // This is also empty for an accused without defence moves; he then gets the domain's whole
  // `opponentActions`, not filtered by rights.
  const ofHisKind = isOwner ? [] : getDuelTrialDefenderActionTemplates(domain, trial);
  const fromDomain = isOwner ? domain.domainActions : domain.opponentActions;
  // Later entries win: a template may override what the trial says of the accused, but not the
  // domain marks, the action id or the tags. Both tags contain 审判, which is in TRIAL_WORDS, so a
  // dealt card carries a trial word whatever its id.
  return (ofHisKind.length > 0 ? ofHisKind : fromDomain).map((template) =>
    makeCard({
      trialEligibility: trial.trialEligibility,
      trialSubjectType: trial.trialSubjectType,
      canDefend: trial.canDefend,
      canRemainSilent: trial.canRemainSilent,
      verdictVocabulary: trial.verdictVocabulary,
      ...template,
      ...markAsDomainMove(template, domain),
      actionId: template.id,
      tags: [isOwner ? '审判' : '抗审判'],
      handSource: 'trial-replacement',
      drawnRound: turn,
    }),
  );
}

/** What every move of a domain says, in a trial's hand and in the pool. */
export function markAsDomainMove(template: DomainActionTemplate, domain: DomainProfile) {
  // `domainSpecific` and `domainProfileId` are what isUnheard compares with the trial, so without
  // them a move of a finished trial would still count as heard. A template without a cost gets a
  // ratio of 0.03 and a minimum of 0.
  return {
    status: 'CANDIDATE',
    cost: template.cost ?? { ceRatio: 0.03, minCe: 0 },
    effects: template.effects ?? {},
    requirements: { domainSpecific: true },
    domainSpecific: true,
    domainProfileId: domain.id,
    domainName: domain.domainName,
    domainClass: domain.domainClass,
    domainRole: template.role ?? '',
  } satisfies Partial<DuelAction>;
}

export const TRIAL_WORDS = [
  'rule_trial',
  'rule_defense',
  'trial_owner',
  'trial_defender',
  '审判',
  '辩护',
  '裁定',
  '证据',
  '指控',
];

export function isTrialSubPhaseCard(card: HandCard): boolean {
  const id = getActionId(card);
  return (
    TRIAL_OWNER_ACTION_IDS.has(id) ||
    TRIAL_DEFENDER_ACTION_IDS.has(id) ||
    includesAny(getTrialCardText(card), TRIAL_WORDS)
  );
}

export function isCursedToolHandCard(card: HandCard): boolean {
  // The pattern may match anywhere in the joined text, and it accepts `curse_tool` as well. A
  // technique whose description mentions 咒具 therefore counts as a tool.
  return /cursed?_tool|咒具|奥菲兰|欧佛林|文德博|德里斯|冯德雷/.test(getTrialCardText(card));
}

/** What a verdict takes from an accused who carries no tool. */
export function isVeskRelatedHandCard(card: HandCard): boolean {
  // The court's cards and tools are ruled out first, since their text may hold technique words as
  // well; 式神 or 领域 in a description would otherwise make them techniques.
  if (isTrialSubPhaseCard(card) || isCursedToolHandCard(card)) return false;
  return TECHNIQUE_CARD_TYPES.has(card.cardType) || includesAny(getTrialCardText(card), TECHNIQUE_WORDS);
}

const TECHNIQUE_CARD_TYPES: ReadonlySet<unknown> = new Set([
  'technique',
  'ce_burst',
  'domain',
  'domain_response',
  'domain_maintenance',
  'soul_pressure',
]);

const TECHNIQUE_WORDS = [
  ...['technique', 'cursed_energy', '术式', '玄契', '咒力', '领域', '必中', '灵魂', '式神', '反转'],
  ...['zov', 'zozo', 'duraz', 'vaze', 'rure', '汀瑞坎', '投射咒法'],
];

function getTrialCardText(card: HandCard): string {
  const { label, name, displayName, cardType, domainClass, domainRole, damageType } = card;
  const { sourceTechniqueFamily, mechanicId, description, effectSummary, tags = [], contexts = [] } = card;
  // Joining with spaces keeps the end of one field and the start of the next from forming a word
  // that neither holds. Missing fields join as empty text. Other fields, `domainName` and
  // `handSource` among them, are not searched.
  return [
    ...[getActionId(card), label, name, displayName, cardType, domainClass, domainRole, damageType],
    ...[sourceTechniqueFamily, mechanicId, description, effectSummary, ...tags, ...contexts],
  ].join(' ');
}
