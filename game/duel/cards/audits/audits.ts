// How the card templates line up with the actions that they dress. The two documents are kept by hand and drift
// apart; these reports say where, and change nothing.

import { isRecord, recordOf } from '../../../base/json.ts';
import { isList } from '../../../base/lists.ts';
import { finiteOr, readNumber, roundTo } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { getDuelCardTemplateRules } from '../../rule-documents.ts';
import type { HandCard } from '../../types.ts';
import { getDuelCardTemplates } from '../rules.ts';
import { findRawTemplate, getTemplateKey, normalizeDuelCardTemplate } from '../templates.ts';
import type { DuelCardTemplate } from '../types.ts';
import { CARD_MODULE_VERSION } from '../version.ts';
import { type AuditedAction, type AuditOptions, collectActions } from './audited-actions.ts';
import {
  type DuelCardSchemaReport,
  type FieldIssue,
  idsOf,
  validateDuelCardTemplateSchema,
} from './template-schema.ts';

/** Types that only make sense where their contexts say. */
const contextualTypes: ReadonlySet<string> = new Set([
  'domain',
  'domain_maintenance',
  'domain_response',
  'rule_trial',
  'rule_defense',
  'jackpot',
  'curse_tool',
]);

/**
 * The limit when the options give none. The comparison is strict, so 1 fallback in 20 actions
 * (0.05) still passes and 2 in 20 (0.1) does not.
 */
const MAX_FALLBACK_RATIO = 0.05;

/**
 * Either found with a template and an empty reason, or not found with a reason and a null
 * template.
 */
export interface DuelCardStrictLookup {
  found: boolean;
  reason: 'missing_card_template' | '';
  /**
   * The template's own actionId when one was found, otherwise the first id that was searched for,
   * or an empty text when the card has none.
   */
  actionId: string;
  template: DuelCardTemplate | null;
}

/** The template that the document holds for the action; nothing is made up. */
export function getDuelCardTemplateForActionStrict(
  card: HandCard,
  options: AuditOptions = {},
): DuelCardStrictLookup {
  const action = getDuelActionEntry(card);
  // Blank ids are dropped here because an entry without an actionId also reads as blank. With ''
  // among the ids, a card without ids would match the first such entry.
  const ids = [getTemplateKey(card), action.id].filter(Boolean);
  // A given list replaces the usual lookup entirely, so an audit of other cards never falls back
  // to the live document. The order of the list decides, not the order of the ids: an entry that
  // matches the second id wins if it stands before one that matches the first.
  const raw = Array.isArray(options.cards)
    ? options.cards.filter(isRecord).find((entry) => ids.includes(authoredText(entry.actionId)))
    : findRawTemplate(card);
  if (!raw) return { found: false, reason: 'missing_card_template', actionId: ids[0] ?? '', template: null };
  // Normalising comes after the search, so whether a template was found depends on the raw
  // document alone and not on values filled in for display.
  return {
    found: true,
    reason: '',
    actionId: authoredText(raw.actionId) || (ids[0] ?? ''),
    template: normalizeDuelCardTemplate(raw, action),
  };
}

export interface DuelCardCoverageReport {
  actionTemplateTotal: number;
  /**
   * Counts the whole list, including future cards, cards kept out of the hand and entries that are
   * no records.
   */
  cardTemplateTotal: number;
  /**
   * Counts cards, not distinct actions: two playable cards for one known action count as 2.
   */
  matchedActionIdCount: number;
  matchedActionIds: string[];
  /**
   * Actions that no playable card dresses. A card marked as future does not help its action here.
   */
  missingCardTemplates: AuditedAction[];
  orphanCardTemplates: { cardId: string; actionId: string; name: string }[];
  /**
   * Searched among all cards, whether playable or not, while duplicateActionIds looks at playable
   * ones only.
   */
  duplicateCardIds: string[];
  duplicateActionIds: string[];
  sourceActions: AuditedAction[];
  ok: boolean;
}

/**
 * Compares the two documents in both directions by actionId. With the actions a and b and playable
 * cards for a, a and x, the matched ids are a and a, b is missing its template, the card for x is
 * an orphan, and a is a duplicate action id.
 */
export function getDuelCardTemplateCoverage(options: AuditOptions = {}): DuelCardCoverageReport {
  const listed = cardsIn(options);
  const cards = listed.filter(isRecord);
  // A card takes part unless it is marked otherwise: only a literal true in futureTemplate or a
  // literal false in playableInHandBeta takes it out, and absent fields leave it in.
  const playable = cards.filter((card) => card.futureTemplate !== true && card.playableInHandBeta !== false);
  // The full action is left out of the compact entries, because these go into the report as they
  // are.
  const sourceActions = collectActions(options).map(({ action: _, ...compact }) => compact);
  const knownIds = new Set(sourceActions.map(({ id }) => id));
  const cardActionIds = playable.map((card) => idsOf(card).actionId).filter(Boolean);
  const matchedActionIds = cardActionIds.filter((id) => knownIds.has(id));
  const dressed = new Set(cardActionIds);
  // The four lists are kept together because ok is worked out over the values of this object. A
  // list added here reaches the report and also counts against ok, so only real problems belong in
  // it.
  const problems = {
    missingCardTemplates: sourceActions.filter(({ id }) => !dressed.has(id)),
    orphanCardTemplates: playable
      .map((card) => ({ ...idsOf(card), name: authoredText(card.name ?? '') }))
      .filter(({ actionId }) => actionId !== '' && !knownIds.has(actionId)),
    duplicateCardIds: findRepeated(cards.map((card) => idsOf(card).cardId)),
    duplicateActionIds: findRepeated(cardActionIds),
  };
  return {
    actionTemplateTotal: sourceActions.length,
    cardTemplateTotal: listed.length,
    matchedActionIdCount: matchedActionIds.length,
    matchedActionIds,
    ...problems,
    sourceActions,
    ok: Object.values(problems).every(isEmpty),
  };
}

/**
 * The ratio is a fraction from 0 to 1, not a percentage, and is set against maxFallbackRatio,
 * which has the same scale.
 */
export interface DuelCardFallbackStats {
  totalActions: number;
  explicitTemplateCount: number;
  /** Actions whose card face has to be made up. */
  fallbackCount: number;
  fallbackRatio: number;
  fallbackActionIds: string[];
  maxFallbackRatio: number;
  overThreshold: boolean;
}

/** Of all actions of the rules, or of a list of actions. */
export function getDuelCardTemplateFallbackStats(
  source: AuditOptions | readonly unknown[] = {},
  furtherOptions: AuditOptions = {},
): DuelCardFallbackStats {
  // A list given as the source takes the place of any actions in furtherOptions. When the source
  // is an options record, furtherOptions is not read at all.
  const options: AuditOptions = isList(source) ? { ...furtherOptions, actions: source } : source;
  // Given actions are used as they come, without passing through collectActions. The drift audit
  // relies on this to hand over actions that are collected already.
  const actions: readonly unknown[] = isList(options.actions)
    ? options.actions
    : collectActions(options).map(({ action }) => action);
  // Each action is cut down to its two ids and run through the strict lookup, with the same
  // options, so that a given list of cards is the one searched.
  const fallbackActionIds = actions
    .map((action) => ({
      id: authoredText(recordOf(action).id),
      actionId: authoredText(recordOf(action).actionId),
    }))
    .filter((action) => !getDuelCardTemplateForActionStrict(action, options).found)
    .map(({ id }) => id)
    .filter(Boolean);
  // A limit that does not read as a finite number gives way to the default. A limit of 0 is kept
  // and makes a single fallback too many.
  const maxFallbackRatio = finiteOr(readNumber(options.maxFallbackRatio), MAX_FALLBACK_RATIO);
  const fallbackCount = fallbackActionIds.length;
  // An empty list would divide 0 by 0, so its ratio is set to 0. The rounded value is also the one
  // compared with the limit: 2 of 30 becomes 0.0667 and is over 0.05, while 1 of 30 becomes 0.0333
  // and is not.
  const fallbackRatio = actions.length === 0 ? 0 : roundTo(fallbackCount / actions.length, 4);
  return {
    totalActions: actions.length,
    explicitTemplateCount: Math.max(0, actions.length - fallbackCount),
    fallbackCount,
    fallbackRatio,
    fallbackActionIds,
    maxFallbackRatio,
    overThreshold: fallbackRatio > maxFallbackRatio,
  };
}

/**
 * Findings that leave ok untouched. Both kinds carry the ids of the card and of its action, so
 * that either document can be searched.
 */
export type DuelCardMappingIssue =
  | { type: 'risk_mismatch'; cardId: string; actionId: string; actionRisk: string; cardRisk: string }
  | { type: 'context_gap'; cardId: string; actionId: string; cardType: string };

/**
 * One entry for each thing that stops the audit, told apart by its type. A new kind needs a member
 * here and a matching step in listDrift.
 */
export type DuelCardDriftIssue =
  | { type: 'missing_template'; actionId: string; name: string }
  | { type: 'orphan_template'; actionId: string; cardId: string }
  | { type: 'duplicate_cardId'; cardId: string }
  | { type: 'duplicate_actionId'; actionId: string }
  | { type: 'missing_field' | 'forbidden_field'; cardId: string; field: string }
  | { type: 'status_not_candidate'; cardId: string; status: string }
  | ({ type: 'fallback_overuse' } & Pick<
      DuelCardFallbackStats,
      'fallbackCount' | 'fallbackRatio' | 'maxFallbackRatio'
    >);

export interface DuelCardDriftReport {
  version: string;
  status: 'CANDIDATE';
  ok: boolean;
  result: 'DRIFT_FOUND' | 'NO_BLOCKING_DRIFT';
  /**
   * Read from the rules document even when the cards come from the options, so it need not
   * describe the audited cards. It is empty when the rules name no version.
   */
  cardRulesVersion: string;
  coverage: DuelCardCoverageReport;
  schema: DuelCardSchemaReport;
  fallback: DuelCardFallbackStats;
  /** Worth a look, but no reason to stop. */
  highRiskMappings: DuelCardMappingIssue[];
  blockingDrift: DuelCardDriftIssue[];
  notes: string;
}

/**
 * Settles on one list of cards, runs the schema, coverage and fallback checks on it, and joins
 * their findings into blockingDrift, which alone decides ok and the result.
 */
export function auditDuelCardTemplateDrift(options: AuditOptions = {}): DuelCardDriftReport {
  const rules = isRecord(options.cardRules) ? options.cardRules : getDuelCardTemplateRules();
  // Cards from the options come first, then those of the rules, then the loaded templates. An
  // empty list is still a list, so it is audited as a document without cards instead of being
  // replaced.
  const cards = isList(options.cards)
    ? options.cards
    : isList(rules.cards)
      ? rules.cards
      : getDuelCardTemplates();
  // The chosen list is written back into the options, since each check would otherwise choose its
  // own cards and the reports could disagree.
  const audited = { ...options, cards };
  const schema = validateDuelCardTemplateSchema(cards, audited);
  const coverage = getDuelCardTemplateCoverage(audited);
  // Taking the actions from the coverage report gives both reports the same total, and the actions
  // are collected only once.
  const fallback = getDuelCardTemplateFallbackStats({ ...audited, actions: coverage.sourceActions });
  const blockingDrift = listDrift(coverage, schema, fallback);
  const ok = isEmpty(blockingDrift);
  return {
    version: CARD_MODULE_VERSION,
    status: 'CANDIDATE',
    ok,
    result: ok ? 'NO_BLOCKING_DRIFT' : 'DRIFT_FOUND',
    cardRulesVersion: authoredText(rules.version || ''),
    coverage,
    schema,
    fallback,
    highRiskMappings: findRiskyMappings(cards, coverage.sourceActions),
    blockingDrift,
    notes: ok ? 'No blocking drift found.' : 'Review blocking drift before expanding card templates.',
  };
}

/**
 * Flattens the three reports into one list, grouped by kind. One fault can appear several times:
 * an action without a template gives a missing_template and may also tip the ratio into
 * fallback_overuse.
 */
function listDrift(
  coverage: DuelCardCoverageReport,
  schema: DuelCardSchemaReport,
  fallback: DuelCardFallbackStats,
): DuelCardDriftIssue[] {
  const { fallbackCount, fallbackRatio, maxFallbackRatio } = fallback;
  // Takes the type first and returns the mapper, so that both field lists share it. The action id
  // and the index of the finding are not passed on; they remain in the schema report.
  const fieldIssue =
    (type: 'missing_field' | 'forbidden_field') =>
    ({ cardId, field }: FieldIssue): DuelCardDriftIssue => ({ type, cardId, field });
  return [
    ...coverage.missingCardTemplates.map(
      ({ id, label }): DuelCardDriftIssue => ({ type: 'missing_template', actionId: id, name: label }),
    ),
    ...coverage.orphanCardTemplates.map(
      ({ actionId, cardId }): DuelCardDriftIssue => ({ type: 'orphan_template', actionId, cardId }),
    ),
    ...coverage.duplicateCardIds.map((cardId): DuelCardDriftIssue => ({ type: 'duplicate_cardId', cardId })),
    ...coverage.duplicateActionIds.map(
      (actionId): DuelCardDriftIssue => ({ type: 'duplicate_actionId', actionId }),
    ),
    ...schema.missingFields.map(fieldIssue('missing_field')),
    ...schema.forbiddenFieldHits.map(fieldIssue('forbidden_field')),
    ...schema.statusIssues.map(
      ({ cardId, status }): DuelCardDriftIssue => ({ type: 'status_not_candidate', cardId, status }),
    ),
    ...(fallback.overThreshold
      ? [{ type: 'fallback_overuse', fallbackCount, fallbackRatio, maxFallbackRatio } as const]
      : []),
  ];
}

function findRiskyMappings(
  cards: readonly unknown[],
  actions: readonly AuditedAction[],
): DuelCardMappingIssue[] {
  // If two actions share an id, the later one sets the risk that cards are compared with.
  const actionById = new Map(actions.map((action) => [action.id, action]));
  return cards.filter(isRecord).flatMap((card) => {
    const ids = idsOf(card);
    const actionRisk = actionById.get(ids.actionId)?.risk;
    // A card whose action is unknown, or has no risk entry, is skipped for both checks. An empty
    // risk goes on: it cannot mismatch, but the contexts are still looked at.
    if (actionRisk === undefined) return [];
    const issues: DuelCardMappingIssue[] = [];
    const cardRisk = authoredText(card.risk ?? '');
    // A mismatch needs a risk on both sides. The texts are compared exactly, so a difference in
    // case counts as one.
    if (actionRisk && cardRisk && actionRisk !== cardRisk)
      issues.push({ type: 'risk_mismatch', ...ids, actionRisk, cardRisk });
    const cardType = authoredText(card.cardType ?? '');
    // Contexts that are no list count as empty. With the usual required fields, an empty list is
    // also reported as a missing field, and that report does block.
    if (contextualTypes.has(cardType) && isEmpty(isList(card.contexts) ? card.contexts : []))
      issues.push({ type: 'context_gap', ...ids, cardType });
    return issues;
  });
}

function cardsIn(options: AuditOptions): readonly unknown[] {
  return isList(options.cards) ? options.cards : getDuelCardTemplates();
}

/** Each repeated text once, in the order in which the repetitions come. */
function findRepeated(texts: readonly string[]): string[] {
  const seen = new Set<string>();
  const repeated = new Set<string>();
  for (const text of texts) {
    // Blank texts are passed over, so cards without an id are not duplicates of each other. The
    // texts a, b, b, a, a give b, then a, because b is the first to be repeated.
    if (text && seen.has(text)) repeated.add(text);
    seen.add(text);
  }
  return [...repeated];
}

function isEmpty(list: readonly unknown[]): boolean {
  return list.length === 0;
}
