// Decides what of a model's answer may be played. A broken answer is refused; a line that merely cannot be proven
// from the player's text is taken out, and its sentence is left for the player to confirm.

import { copyPlain, isRecord, recordOf, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { toSafeText, toSafeTexts } from '../../base/text.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import type { ValidationIssue } from '../character/types.ts';
import { compileAtomicEffectGraph, createAtomicEffectGraph } from '../effects/graph.ts';
import { parseAtomicEffectDsl } from '../effects/line-reader.ts';
import {
  COVERAGE_LISTS,
  DISPOSITIONS,
  GROUP_KINDS,
  OC_EFFECT_INTERPRETATION_SCHEMA,
  type OcEffectInterpretationDocument,
  type OcInterpretationClause,
  type OcInterpretationGroup,
  readInterpretation,
  type SegmentTexts,
} from './answer.ts';
import { normalizeInterpretation, withNeedOfConfirmation } from './normalization.ts';
import { findUnfoundedNumbers, numbersIn } from './number-evidence.ts';
import { OC_SOURCE_DOCUMENT_SCHEMA, type OcSourceDocumentRecord } from './source-document.ts';

export interface OcInterpretationOptions {
  /** The document, or the batch, that the model was given. */
  sourceDocument: OcSourceDocumentRecord;
  /** A direct clause may rest on cards of the same draft instead of lines. */
  allowCardRefsForDirect?: boolean;
  allowedCardIds?: readonly string[];
}

/** A clause after all downgrades, citing only segments that exist. */
export interface OcClauseReport extends OcInterpretationClause {
  groupId: string;
  /** Also those of a composite clause, which are shown but never applied. */
  compiledEffects: AtomicEffect[];
}

export interface OcInterpretationValidation {
  ok: boolean;
  schema: typeof OC_EFFECT_INTERPRETATION_SCHEMA;
  errors: ValidationIssue[];
  warnings: ValidationIssue[];
  /** The only effects that a caller may apply, and only when `ok`. */
  compiledEffects: AtomicEffect[];
  clauseReports: OcClauseReport[];
  value: OcEffectInterpretationDocument;
  /** On a merged result. */
  batchCount?: number;
}

export function validateOcEffectInterpretation(
  input: unknown,
  options: OcInterpretationOptions,
): OcInterpretationValidation {
  const review = beginReview(input, options);
  const { answer } = review;
  const source = recordOf(recordOf(options).sourceDocument);
  if (source.schema !== OC_SOURCE_DOCUMENT_SCHEMA) {
    refuse(
      review,
      'sourceDocument',
      'source-document-schema',
      `source document 必须是 ${OC_SOURCE_DOCUMENT_SCHEMA}`,
    );
    return verdictOf(review, []);
  }

  if (isRecord(input)) review.warnings = normalizeInterpretation(answer, review.segments);
  if (answer.schema !== OC_EFFECT_INTERPRETATION_SCHEMA)
    refuse(
      review,
      'schema',
      'interpretation-schema',
      `语义解释 schema 必须是 ${OC_EFFECT_INTERPRETATION_SCHEMA}`,
    );
  if (answer.sourceHash !== source.sourceHash)
    refuse(review, 'sourceHash', 'source-hash-mismatch', '语义解释不属于当前原文');
  if (answer.groups.length === 0) refuse(review, 'groups', 'groups-required', '语义解释至少需要一个能力组');
  const reports = answer.groups.flatMap((group, index) => reviewGroup(group, index, review));
  answer.coverage = withNeedOfConfirmation(answer.coverage, review.unproven);
  checkCoverage(review);
  return verdictOf(review, reports);
}

/** One answer under review: what it is held against, and what has been found so far. */
interface Review {
  answer: OcEffectInterpretationDocument;
  segments: SegmentTexts;
  /** Those of each segment that has been cited. A long one may be cited hundreds of times. */
  numbers: Map<string, number[]>;
  mayRestOnCards: boolean;
  cardIds: ReadonlySet<string>;
  /** The sentences of direct clauses that have lost their lines. */
  unproven: string[];
  errors: ValidationIssue[];
  warnings: ValidationIssue[];
}

function beginReview(input: unknown, options: unknown): Review {
  const { sourceDocument, allowCardRefsForDirect, allowedCardIds } = recordOf(options);
  const segments = recordsOf(recordOf(sourceDocument).segments);
  return {
    answer: readInterpretation(input),
    segments: new Map(segments.map(({ id, text }) => [toSafeText(id), toSafeText(text)])),
    numbers: new Map(),
    mayRestOnCards: Boolean(allowCardRefsForDirect),
    cardIds: new Set(toSafeTexts(allowedCardIds)),
    unproven: [],
    errors: [],
    warnings: [],
  };
}

function verdictOf(
  { answer, errors, warnings }: Review,
  reports: OcClauseReport[],
): OcInterpretationValidation {
  return {
    ok: errors.length === 0,
    schema: OC_EFFECT_INTERPRETATION_SCHEMA,
    errors,
    warnings,
    compiledEffects: playableEffects(reports),
    clauseReports: reports,
    value: answer,
  };
}

/**
 * Every clause numbers its effects from 1, and of two effects with one id the duel plays only the first. In a graph
 * of them all, each gets an id of its own.
 */
function playableEffects(reports: readonly OcClauseReport[]): AtomicEffect[] {
  const direct = reports.filter((report) => report.disposition === 'direct');
  return compileAtomicEffectGraph(
    createAtomicEffectGraph(direct.flatMap((report) => report.compiledEffects)),
  );
}

function reviewGroup(group: OcInterpretationGroup, groupIndex: number, review: Review): OcClauseReport[] {
  const groupPath = `groups[${groupIndex}]`;
  checkCitations(group.sourceRefs, `${groupPath}.sourceRefs`, review);
  if (!GROUP_KINDS.includes(group.kind))
    refuse(review, `${groupPath}.kind`, 'group-kind', `未知能力组类型：${shown(group.kind)}`);

  return group.clauses.map((clause, index) => {
    const path = `${groupPath}.clauses[${index}]`;
    const sourceRefs = checkCitations(clause.sourceRefs, `${path}.sourceRefs`, review);
    checkDisposition(clause, path, review);
    const graphId = clause.id || `clause-${groupIndex + 1}-${index + 1}`;
    const evidence = distinct(sourceRefs).flatMap((id) => numbersOfSegment(id, review));
    const { effects, doubt } = proveLines(clause, graphId, evidence);
    if (doubt !== undefined) withdrawLines(clause, sourceRefs, `${path}.dsl`, doubt, review);
    return { ...copyPlain(clause), groupId: group.id, sourceRefs, compiledEffects: effects };
  });
}

function numbersOfSegment(id: string, { segments, numbers }: Review): number[] {
  const known = numbers.get(id) ?? numbersIn(segments.get(id) ?? '');
  numbers.set(id, known);
  return known;
}

/** Answers the cited ids that exist. */
function checkCitations(ids: readonly string[], path: string, review: Review): string[] {
  if (ids.length === 0) refuse(review, path, 'source-ref-required', '语义条目必须引用至少一个原文片段');
  for (const [index, id] of ids.entries())
    if (!review.segments.has(id))
      refuse(review, `${path}[${index}]`, 'unknown-source-ref', `原文片段不存在：${shown(id)}`);
  return ids.filter((id) => review.segments.has(id));
}

/** Whether the clause carries what its disposition asks for, and nothing that it forbids. */
function checkDisposition(clause: OcInterpretationClause, path: string, review: Review): void {
  const { disposition, dsl, cardRefs } = clause;
  if (!DISPOSITIONS.includes(disposition))
    refuse(review, `${path}.disposition`, 'disposition', `未知处理状态：${shown(disposition)}`);
  if (disposition === 'direct' && dsl.length === 0 && !(review.mayRestOnCards && cardRefs.length > 0))
    refuse(review, `${path}.dsl`, 'direct-dsl-required', '可直接执行的子句必须提供 DSL 或已校验卡牌引用');
  for (const [index, id] of cardRefs.entries())
    if (!review.cardIds.has(id))
      refuse(review, `${path}.cardRefs[${index}]`, 'unknown-card-ref', `语义子句引用了不存在的候选卡：${id}`);

  if (disposition !== 'descriptive' && disposition !== 'needs-confirmation') return;
  if (dsl.length > 0)
    refuse(review, `${path}.dsl`, 'descriptive-has-dsl', `${disposition} 子句不得携带可执行 DSL`);
  if (cardRefs.length > 0)
    refuse(review, `${path}.cardRefs`, 'descriptive-has-card-ref', `${disposition} 子句不得引用可执行候选卡`);
}

/** The effects of the clause's lines, or the first reason not to trust them. */
function proveLines(
  { disposition, dsl }: OcInterpretationClause,
  graphId: string,
  evidence: readonly number[],
): { effects: AtomicEffect[]; doubt?: string } {
  if (dsl.length === 0 || (disposition !== 'direct' && disposition !== 'composite')) return { effects: [] };
  const { graph, errors } = parseAtomicEffectDsl(dsl.join('\n'), { graphId });
  if (errors[0]) return { effects: [], doubt: errors[0].message };
  const effects = compileAtomicEffectGraph(graph);
  const [unfounded] = findUnfoundedNumbers(effects, evidence);
  if (unfounded === undefined) return { effects };
  return { effects: [], doubt: `DSL 数值 ${unfounded} 在引用原文中没有依据` };
}

function withdrawLines(
  clause: OcInterpretationClause,
  sourceRefs: readonly string[],
  path: string,
  doubt: string,
  { unproven, warnings }: Review,
): void {
  clause.dsl = [];
  if (clause.disposition === 'composite') {
    const message = `composite 中不安全或无原文依据的 DSL 已移除：${doubt}`;
    warnings.push({ path, code: 'unsafe-composite-dsl-removed', message });
    return;
  }
  clause.disposition = 'needs-confirmation';
  for (const id of sourceRefs) unproven.push(id);
  const message = `direct 中不安全或无原文依据的 DSL 已移除并降为待确认：${doubt}`;
  warnings.push({ path, code: 'unsafe-direct-downgraded', message });
}

/** No segment can stand in two lists by now: the normalization has seen to that. */
function checkCoverage(review: Review): void {
  const { coverage } = review.answer;
  for (const list of COVERAGE_LISTS)
    for (const [index, id] of coverage[list].entries())
      if (!review.segments.has(id))
        refuse(review, `coverage.${list}[${index}]`, 'unknown-source-ref', `覆盖片段不存在：${shown(id)}`);
  const covered = new Set(COVERAGE_LISTS.flatMap((list) => coverage[list]));
  for (const id of review.segments.keys())
    if (!covered.has(id)) refuse(review, 'coverage', 'uncovered-source-segment', `原文片段未分类：${id}`);
}

function refuse(review: Review, path: string, code: string, message: string): void {
  review.errors.push({ path, code, message });
}

function shown(text: string): string {
  return text || '(empty)';
}
