// Whether every card template has the fields of a template, and none that belong to the rules of its action.
import { type JsonRecord, ownEntry, recordOf } from '../../../base/json.ts';
import { isList } from '../../../base/lists.ts';
import { authoredText } from '../../authored.ts';
import { textsOf } from '../reading.ts';
import { getDuelCardTemplates } from '../rules.ts';
import type { DuelCardTemplate } from '../types.ts';
import type { AuditOptions } from './audited-actions.ts';

/**
 * The check against keyof DuelCardTemplate makes a renamed or removed template field fail to
 * compile here, so this list cannot name a field that the type lacks.
 */
const requiredTemplateFields = [
  'cardId',
  'actionId',
  'name',
  'cardType',
  'apCost',
  'ceCostMode',
  'tags',
  'rarity',
  'weight',
  'contexts',
  'effectSummary',
  'risk',
  'status',
] as const satisfies readonly (keyof DuelCardTemplate)[];

/** These belong to the rules of the action. */
const forbiddenEffectFields = [
  'effects',
  'requirements',
  'cost',
  'costCe',
  'applyEffect',
  'resolver',
  'resourceDelta',
  'hpDelta',
  'ceDelta',
  'outcome',
  'combatOverride',
] as const;

/**
 * Typed as unknown so that a raw status can be looked up without a cast. The match is exact: a
 * lower-case candidate is not accepted.
 */
const allowedTemplateStatuses: readonly unknown[] = ['CANDIDATE', 'CONFIRMED'];

export interface FieldIssue {
  cardId: string;
  actionId: string;
  /** The card's position in its list. */
  index: number;
  field: string;
}

/**
 * The field lists that were applied are part of the report, since the options can replace them.
 */
export interface DuelCardSchemaReport {
  ok: boolean;
  totalCards: number;
  requiredFields: readonly string[];
  forbiddenFields: readonly string[];
  missingFields: FieldIssue[];
  forbiddenFieldHits: FieldIssue[];
  statusIssues: (Omit<FieldIssue, 'field'> & { status: string })[];
}

/**
 * Accepts a list of cards or a record with a list under cards, and takes the loaded templates when
 * it gets neither. An empty list is checked as it is and comes out ok with a total of 0.
 */
export function validateDuelCardTemplateSchema(
  source?: unknown,
  options: AuditOptions = {},
): DuelCardSchemaReport {
  const listed = isList(source) ? source : recordOf(source).cards;
  const cards = isList(listed) ? listed : getDuelCardTemplates();
  const requiredFields = fieldList(options.requiredFields, requiredTemplateFields);
  const forbiddenFields = fieldList(options.forbiddenFields, forbiddenEffectFields);
  const report: DuelCardSchemaReport = {
    ok: true,
    totalCards: cards.length,
    requiredFields,
    forbiddenFields,
    missingFields: [],
    forbiddenFieldHits: [],
    statusIssues: [],
  };
  for (const [index, entry] of cards.entries()) {
    const card = recordOf(entry);
    // The index is kept beside the ids because a card with a missing or doubled cardId can be
    // found only by its position.
    const place = { ...idsOf(card), index };
    const issues = (fields: readonly string[]): FieldIssue[] => fields.map((field) => ({ ...place, field }));
    report.missingFields.push(...issues(requiredFields.filter((field) => !isFilled(card, field))));
    // Merely having the field is a hit, even if its value is null or an empty list. Required
    // fields are judged the other way round, by what they hold.
    report.forbiddenFieldHits.push(...issues(forbiddenFields.filter((field) => Object.hasOwn(card, field))));
    // A card without a status is reported twice with the usual fields: as a missing field and here
    // with an empty status.
    if (!allowedTemplateStatuses.includes(card.status))
      report.statusIssues.push({ ...place, status: authoredText(card.status ?? '') });
  }
  report.ok = [report.missingFields, report.forbiddenFieldHits, report.statusIssues].every(
    (issues) => issues.length === 0,
  );
  return report;
}

/**
 * An absent id becomes an empty text, which lets callers filter and compare ids without checking
 * for undefined.
 */
export function idsOf(card: Readonly<JsonRecord>): { cardId: string; actionId: string } {
  return { cardId: authoredText(card.cardId ?? ''), actionId: authoredText(card.actionId ?? '') };
}

/**
 * Empty lists, blank texts, null and undefined are unfilled. Zero and false are filled, so an
 * apCost of 0 is a valid entry.
 */
function isFilled(card: Readonly<JsonRecord>, field: string): boolean {
  const value = ownEntry(card, field);
  if (Array.isArray(value)) return value.length > 0;
  return typeof value === 'string' ? value.trim() !== '' : value !== undefined && value !== null;
}

/**
 * A given list replaces the usual one and does not add to it. An empty list therefore switches
 * that check off.
 */
function fieldList(given: unknown, usual: readonly string[]): readonly string[] {
  return isList(given) ? textsOf(given) : usual;
}
