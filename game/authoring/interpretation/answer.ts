// What a model answers when it has read a source document, and the door through which that answer comes in.

import { listOf, recordFor, recordOf } from '../../base/json.ts';
import { toSafeText, toSafeTexts } from '../../base/text.ts';

export const OC_EFFECT_INTERPRETATION_SCHEMA = 'vesk.oc-effect-interpretation.v1';

/** How far the game can play a clause: one card, several cards, not at all, or nobody knows yet. */
export const DISPOSITIONS: readonly string[] = Object.freeze([
  'direct',
  'composite',
  'descriptive',
  'needs-confirmation',
]);
export const OC_SEMANTIC_STATE_LABELS = {
  direct: '已执行',
  composite: '可组合执行',
  descriptive: '仅保留说明',
  'needs-confirmation': '待确认',
} as const;
export const GROUP_KINDS: readonly string[] = ['ability', 'domain', 'finisher', 'resource', 'non-rule'];

export const COVERAGE_LISTS = ['ruleSegmentRefs', 'ignoredSegmentRefs', 'needsConfirmationRefs'] as const;
export type CoverageList = (typeof COVERAGE_LISTS)[number];
/** Every segment of the text, in exactly one of three lists. */
export type OcInterpretationCoverage = Record<CoverageList, string[]>;

export interface OcEffectInterpretationDocument {
  schema: string;
  sourceHash: string;
  groups: OcInterpretationGroup[];
  coverage: OcInterpretationCoverage;
}

export interface OcInterpretationGroup {
  id: string;
  name: string;
  /** One of `GROUP_KINDS`, once the answer is valid. */
  kind: string;
  sourceRefs: string[];
  clauses: OcInterpretationClause[];
}

export interface OcInterpretationClause {
  id: string;
  sourceRefs: string[];
  meaning: string;
  /** One of `DISPOSITIONS`, once the answer is valid. */
  disposition: string;
  /** Lines of the one-line effect syntax. */
  dsl: string[];
  /** Cards of the same draft that carry the clause. */
  cardRefs: string[];
  reason: string;
}

/** The sentences that an answer may cite, by id, in the order of the text. */
export type SegmentTexts = ReadonlyMap<string, string>;

/** A record of our own in the shape of an answer. What is missing is empty; nothing is judged yet. */
export function readInterpretation(input: unknown): OcEffectInterpretationDocument {
  const answer = recordOf(input);
  const coverage = recordOf(answer.coverage);
  return {
    schema: toSafeText(answer.schema),
    sourceHash: toSafeText(answer.sourceHash),
    groups: listOf(answer.groups).map(readGroup),
    coverage: recordFor(COVERAGE_LISTS, (list) => toSafeTexts(coverage[list])),
  };
}

function readGroup(input: unknown): OcInterpretationGroup {
  const group = recordOf(input);
  return {
    id: toSafeText(group.id),
    name: toSafeText(group.name),
    kind: toSafeText(group.kind),
    sourceRefs: toSafeTexts(group.sourceRefs),
    clauses: listOf(group.clauses).map(readClause),
  };
}

function readClause(input: unknown): OcInterpretationClause {
  const clause = recordOf(input);
  return {
    id: toSafeText(clause.id),
    sourceRefs: toSafeTexts(clause.sourceRefs),
    meaning: toSafeText(clause.meaning),
    disposition: toSafeText(clause.disposition),
    dsl: toSafeTexts(clause.dsl).filter((line) => line.trim()),
    cardRefs: toSafeTexts(clause.cardRefs).filter(Boolean),
    reason: toSafeText(clause.reason),
  };
}
