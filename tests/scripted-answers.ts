// What a sound model would answer, worked out from what it was asked.
import { OC_EFFECT_INTERPRETATION_SCHEMA } from '../game/authoring/interpretation/answer.ts';

export interface AskedDocument {
  sourceHash: string;
  segments: readonly { id: string; text: string }[];
}

interface Reading {
  disposition: 'direct' | 'composite' | 'descriptive' | 'needs-confirmation';
  dsl?: string[];
  cardRefs?: unknown[];
  reason?: string;
}

/** One clause for each sentence. */
export function interpret({ sourceHash, segments }: AskedDocument, read: (sentence: string) => Reading) {
  // What `read` decides is laid over the fixed fields, so the test's function alone settles how a
  // sentence is classed.
  const clauses = segments.map(({ id, text }) => ({
    id: `c_${id}`,
    sourceRefs: [id],
    meaning: text,
    ...read(text),
  }));
  // Each clause has one disposition, so each segment lands in exactly one coverage list. With s1
  // direct and s2 descriptive, `ruleSegmentRefs` is ['s1'], `ignoredSegmentRefs` is ['s2'] and
  // `needsConfirmationRefs` stays empty.
  const refsOf = (...wanted: Reading['disposition'][]) =>
    clauses.filter(({ disposition }) => wanted.includes(disposition)).flatMap(({ sourceRefs }) => sourceRefs);
  return {
    schema: OC_EFFECT_INTERPRETATION_SCHEMA,
    sourceHash,
    groups: [{ id: 'all', name: '设定', kind: 'ability', sourceRefs: segments.map(({ id }) => id), clauses }],
    coverage: {
      ruleSegmentRefs: refsOf('direct', 'composite'),
      ignoredSegmentRefs: refsOf('descriptive'),
      needsConfirmationRefs: refsOf('needs-confirmation'),
    },
  };
}
