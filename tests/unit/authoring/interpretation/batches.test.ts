/*
 * Cuts long source documents into batches, has each batch answered and validated separately, and
 * merges the answers into one result. The batches keep the segment ids and the hash of the whole
 * document, which lets the merged parts be traced back to the original sentences.
 */
import { describe, expect, it } from 'vitest';
import {
  buildOcEffectInterpretationBatches,
  mergeOcEffectInterpretationBatches,
} from '../../../../game/authoring/interpretation/batches.ts';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { validateOcEffectInterpretation } from '../../../../game/authoring/interpretation/validation.ts';
import { answerTo, clause, group } from './answers.ts';

/**
 * The lines hold no punctuation, so the line breaks alone divide them and each length makes one
 * segment.
 */
const documentOf = (lengths: number[]) =>
  buildOcSourceDocument(lengths.map((n) => '字'.repeat(n)).join('\n'));
const sentences = (count: number) => Array<number>(count).fill(20);

describe('a long text', () => {
  // By default 46 sentences of 20 characters split evenly and 100 give 34, 34 and 32. One sentence
  // of 3300 characters cannot be cut and stays a single batch. The option maxBatches is itself
  // bounded: 9 still gives three batches and 0 still gives two.
  it.each([
    [[34, 34, 32], sentences(100), {}],
    [[23, 23], sentences(46), {}],
    [[2, 2], [10, 10, 10, 3000], {}],
    [[1, 3], [3000, 10, 10, 10], {}],
    [[1, 1], [1650, 1650], {}],
    [[1], [3300], {}],
    [[], [], {}],
    [[50, 50], sentences(100), { maxBatches: 2 }],
    [[100, 100, 100], sentences(300), { maxBatches: 9 }],
    [[4, 4], sentences(8), { targetSegments: 1, targetChars: 1, maxBatches: 0 }],
  ])('is cut into %j', (sizes, lengths, options) => {
    const whole = documentOf(lengths);
    const batches = buildOcEffectInterpretationBatches(whole, options);
    expect(batches.map((batch) => batch.segments.length)).toEqual(sizes);
    // Joining the batches must restore the segments in order, with none lost or repeated.
    expect(batches.flatMap((batch) => batch.segments)).toEqual(whole.segments);
    for (const [index, batch] of batches.entries())
      expect(batch).toMatchObject({
        sourceId: `oc:batch-${index + 1}-of-${sizes.length}`,
        sourceHash: whole.sourceHash,
        sourceText: batch.segments.map((segment) => segment.text).join('\n'),
        batch: { index: index + 1, count: sizes.length },
      });
  });

  it('stays whole when it is short after all', () => {
    const whole = documentOf(sentences(45));
    expect(buildOcEffectInterpretationBatches(whole)).toEqual([whole]);
  });

  it('is answered in parts and played as one', () => {
    const whole = buildOcSourceDocument('命中后灼烧2回合。'.repeat(46));
    // Each answer covers just the first sentence of its batch and leaves its ids null, so the
    // merge has to work with generated ids and with 22 uncovered sentences in each part.
    const answers = buildOcEffectInterpretationBatches(whole).map((sourceDocument) => {
      const sourceRefs = [sourceDocument.segments[0]?.id];
      const groups = [group([clause({ id: null, sourceRefs })], { id: null, sourceRefs })];
      return validateOcEffectInterpretation(answerTo(sourceDocument, groups), { sourceDocument });
    });
    const merged = mergeOcEffectInterpretationBatches(answers, whole);

    expect(merged).toMatchObject({ ok: true, batchCount: 2 });
    expect(merged.compiledEffects).toHaveLength(2);
    // Filters for direct clauses because the uncovered sentences add reports of their own. The
    // prefixes b01 and b02 keep equal generated ids apart.
    expect(merged.clauseReports.filter((report) => report.disposition === 'direct')).toMatchObject([
      { groupId: 'b01_group', id: 'b01_clause_1', sourceRefs: ['s001'] },
      { groupId: 'b02_group', id: 'b02_clause_1', sourceRefs: ['s024'] },
    ]);
    // Flattening the three coverage lists must yield each segment once, so a duplicate fails as
    // surely as a gap.
    expect(Object.values(merged.value.coverage).flat().sort()).toEqual(whole.segments.map(({ id }) => id));
    expect(new Set(merged.warnings.map(({ path }) => path))).toEqual(
      new Set(['b01_coverage', 'b02_coverage']),
    );
  });
});
