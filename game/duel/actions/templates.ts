// The actions that every fighter has: the document's templates, and the domain controls that it lacks.
import { emptyRecord, isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { authoredText } from '../authored.ts';
import { getDuelDomainControlActionTemplates } from '../built-in/domain-actions.ts';
import { textsOf } from '../cards/reading.ts';
import { getDuelActionRules } from '../rule-documents.ts';
import type { DuelAction } from '../types.ts';
import { addIndexedItem, createStampedIndex } from './stamped-index.ts';

/** Of the document's own templates; the built-in domain controls are not in it. */
export interface DuelActionTemplateIndex {
  schema: 'vesk-battle-runtime-action-template-index';
  version: string;
  templateCount: number;
  /** The document's own list, with its entries that have no id. */
  templates: readonly unknown[];
  actionById: Readonly<Record<string, DuelAction>>;
  actionsByTag: Readonly<Record<string, readonly DuelAction[]>>;
  actionsByContext: Readonly<Record<string, readonly DuelAction[]>>;
}

export const actionTemplateIndex = createStampedIndex(
  getDuelActionRules,
  'templates',
  buildDuelActionTemplateIndexes,
);
export const getDuelActionTemplateIndex = actionTemplateIndex.get;

export function getDuelActionTemplates(): readonly unknown[] {
  return listOf(getDuelActionRules().templates);
}

/** What every pool starts from. */
export function getBaseActionTemplates(): readonly DuelAction[] {
  return baseTemplatesOf(getDuelActionTemplateIndex());
}

/** A template with the id of a built-in control takes its place. */
function mergeDuelDomainControlActionTemplates(templates: readonly DuelAction[]): DuelAction[] {
  const ids = new Set(templates.map(({ id }) => id.trim()));
  return [...templates, ...getDuelDomainControlActionTemplates().filter(({ id }) => !ids.has(id))];
}

export function buildDuelActionTemplateIndexes(
  rules: JsonRecord = getDuelActionRules(),
): DuelActionTemplateIndex {
  const templates = listOf(rules.templates);
  const actionById = emptyRecord<DuelAction>();
  const actionsByTag = emptyRecord<DuelAction[]>();
  const actionsByContext = emptyRecord<DuelAction[]>();
  for (const template of templates.filter(isTemplate)) {
    actionById[template.id] = template;
    for (const tag of template.tags ?? []) addIndexedItem(actionsByTag, tag, template);
    for (const context of readActionContexts(template)) addIndexedItem(actionsByContext, context, template);
  }
  return {
    schema: 'vesk-battle-runtime-action-template-index',
    version: authoredText(rules.version),
    templateCount: templates.length,
    templates,
    actionById,
    actionsByTag,
    actionsByContext,
  };
}

const baseTemplatesOf = oncePerRecord(({ templates }: DuelActionTemplateIndex) =>
  mergeDuelDomainControlActionTemplates(templates.filter(isTemplate)),
);

/** The document is the game's own: what has an id there is taken at its word. */
function isTemplate(entry: unknown): entry is DuelAction & JsonRecord {
  return isRecord(entry) && typeof entry.id === 'string' && entry.id !== '';
}

function readActionContexts({ contexts, availability, requirements }: DuelAction & JsonRecord): string[] {
  const named = [...textsOf(contexts), ...textsOf(recordOf(availability).contexts)];
  if (requirements?.domainActive === true) named.push('domain_active');
  if (requirements?.opponentDomainActive) named.push('opponent_domain');
  return named.length > 0 ? distinct(named) : ['normal'];
}
