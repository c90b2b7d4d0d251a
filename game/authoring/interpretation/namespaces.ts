// `VeskOcSourceDocument` and `VeskOcEffectInterpreter`, as they are published.

import { DISPOSITIONS, OC_EFFECT_INTERPRETATION_SCHEMA } from './answer.ts';
import { buildOcEffectInterpretationBatches, mergeOcEffectInterpretationBatches } from './batches.ts';
import { buildOcEffectDslContract } from './contract.ts';
import {
  buildOcSourceDocument,
  classifyOcSourceSegment,
  OC_SOURCE_DOCUMENT_SCHEMA,
} from './source-document.ts';
import { validateOcEffectInterpretation } from './validation.ts';

/**
 * The freeze stops a caller from swapping the schema or a function on the shared object.
 */
export const ocSourceDocument = Object.freeze({
  schema: OC_SOURCE_DOCUMENT_SCHEMA,
  buildOcSourceDocument,
  classifyOcSourceSegment,
});

/**
 * The freeze is shallow: `dispositions` is the very list that validation checks clauses against,
 * not a copy of it.
 */
export const ocEffectInterpreter = Object.freeze({
  schema: OC_EFFECT_INTERPRETATION_SCHEMA,
  dispositions: DISPOSITIONS,
  buildOcEffectDslContract,
  buildOcEffectInterpretationBatches,
  mergeOcEffectInterpretationBatches,
  validateOcEffectInterpretation,
});

/**
 * Merges both names into the registry's type only; nothing is registered at run time. `typeof`
 * keeps the types in step with the objects above.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskOcSourceDocument: typeof ocSourceDocument;
    VeskOcEffectInterpreter: typeof ocEffectInterpreter;
  }
}
