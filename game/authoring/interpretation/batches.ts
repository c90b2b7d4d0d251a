// A long text goes to the model in at most three parts, each a request of its own; their answers become one again.

import { copyPlain, recordFor } from '../../base/json.ts';
import { clamp, sum, toNumber } from '../../base/numbers.ts';
import { COVERAGE_LISTS, OC_EFFECT_INTERPRETATION_SCHEMA, type OcInterpretationGroup } from './answer.ts';
import type { OcSourceDocumentRecord, OcSourceSegment } from './source-document.ts';
import { type OcInterpretationValidation, validateOcEffectInterpretation } from './validation.ts';

export interface OcBatchOptions {
  maxBatches?: number;
  targetChars?: number;
  targetSegments?: number;
}

export function buildOcEffectInterpretationBatches(
  sourceDocument: OcSourceDocumentRecord,
  options: OcBatchOptions = {},
): OcSourceDocumentRecord[] {
  const whole = copyPlain(sourceDocument);
  if (whole.segments.length === 0) return [];
  const count = countBatches(whole.segments, options);
  if (count === 1) return [whole];

  const parts = splitUntil(count, divideByWeight(whole.segments, count));
  return parts.map((segments, index) => ({
    ...whole,
    sourceId: `${whole.sourceId || 'oc'}:batch-${index + 1}-of-${parts.length}`,
    sourceText: segments.map((segment) => segment.text).join('\n'),
    segments,
    batch: { index: index + 1, count: parts.length },
  }));
}

/** The answers to the batches, in their order, as one answer that is validated anew against the whole text. */
export function mergeOcEffectInterpretationBatches(
  batches: readonly OcInterpretationValidation[],
  sourceDocument: OcSourceDocumentRecord,
): OcInterpretationValidation {
  const merged = validateOcEffectInterpretation(
    {
      schema: OC_EFFECT_INTERPRETATION_SCHEMA,
      sourceHash: sourceDocument.sourceHash,
      groups: batches.flatMap(({ value }, index) =>
        value.groups.map((group) => renamed(group, prefixOf(index))),
      ),
      coverage: recordFor(COVERAGE_LISTS, (list) => batches.flatMap(({ value }) => value.coverage[list])),
    },
    { sourceDocument },
  );
  const earlierWarnings = batches.flatMap(({ warnings }, index) =>
    warnings.map((warning) => ({ ...warning, path: prefixOf(index) + warning.path })),
  );
  return {
    ...merged,
    warnings: [...earlierWarnings, ...merged.warnings],
    batchCount: Math.max(1, batches.length),
  };
}

const MOST_BATCHES = 3;

function countBatches(segments: readonly OcSourceSegment[], options: OcBatchOptions): number {
  const maxBatches = clamp(Math.floor(toNumber(options.maxBatches) || MOST_BATCHES), 1, MOST_BATCHES);
  const targetChars = Math.max(200, toNumber(options.targetChars) || 1600);
  const targetSegments = Math.max(4, toNumber(options.targetSegments) || 45);
  const chars = sum(segments.map((segment) => segment.text.length));
  return clamp(Math.ceil(Math.max(chars / targetChars, segments.length / targetSegments)), 1, maxBatches);
}

/** Runs of about equal length. A heavy segment near the end may leave fewer than `count`. */
function divideByWeight(segments: readonly OcSourceSegment[], count: number): OcSourceSegment[][] {
  const weightOf = (segment: OcSourceSegment) => Math.max(1, segment.text.length);
  const average = Math.ceil(sum(segments.map(weightOf)) / count);
  const parts: OcSourceSegment[][] = [];
  let start = 0;
  let weight = 0;
  for (const [index, segment] of segments.entries()) {
    const end = index + 1;
    const partsToFollow = count - parts.length - 1;
    weight += weightOf(segment);
    if (partsToFollow > 0 && segments.length - end >= partsToFollow && weight >= average) {
      parts.push(segments.slice(start, end));
      start = end;
      weight = 0;
    }
  }
  return [...parts, segments.slice(start)];
}

/** Halves the part with the most segments until there are enough parts, or nothing is left to halve. */
function splitUntil(count: number, parts: OcSourceSegment[][]): OcSourceSegment[][] {
  const longest = parts.reduce((best, part) => (part.length > best.length ? part : best));
  if (parts.length >= count || longest.length < 2) return parts;
  const half = Math.floor(longest.length / 2);
  return splitUntil(
    count,
    parts.flatMap((part) => (part === longest ? [part.slice(0, half), part.slice(half)] : [part])),
  );
}

function prefixOf(batchIndex: number): string {
  return `b${String(batchIndex + 1).padStart(2, '0')}_`;
}

/** The model numbers its groups and clauses afresh in every batch. */
function renamed(group: OcInterpretationGroup, prefix: string): OcInterpretationGroup {
  return {
    ...group,
    id: prefix + (group.id || 'group'),
    clauses: group.clauses.map((clause, index) => ({
      ...clause,
      id: prefix + (clause.id || `clause_${index + 1}`),
    })),
  };
}
