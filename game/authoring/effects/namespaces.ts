// The effect graph and the normalizer as the rest of the game finds them.
import { listAtomicGraphToolOptions } from './catalogue.ts';
import { compileAtomicEffectGraph, createAtomicEffectGraph } from './graph.ts';
import { validateAtomicEffectGraph } from './graph-check.ts';
import { parseAtomicEffectDsl } from './line-reader.ts';
import { serializeAtomicEffectDsl } from './line-writer.ts';
import { normalizeChineseEffectText } from './normalizer.ts';
import { applyAtomicResolutionPatch } from './resolution-patch.ts';
import { createAtomicResolutionPrompt } from './resolution-request.ts';
import { ATOMIC_EFFECT_GRAPH_SCHEMA, ATOMIC_NORMALIZATION_SCHEMA } from './types.ts';
import { getChineseEffectSyntaxGuide } from './vocabulary.ts';

export const atomicEffectGraph = Object.freeze({
  schema: ATOMIC_EFFECT_GRAPH_SCHEMA,
  createAtomicEffectGraph,
  validateAtomicEffectGraph,
  compileAtomicEffectGraph,
  serializeAtomicEffectDsl,
  parseAtomicEffectDsl,
  listAtomicGraphToolOptions,
});

export const chineseEffectNormalizer = Object.freeze({
  schema: ATOMIC_NORMALIZATION_SCHEMA,
  getChineseEffectSyntaxGuide,
  normalizeChineseEffectText,
  createAtomicResolutionPrompt,
  applyAtomicResolutionPatch,
});

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskAtomicEffectGraph: typeof atomicEffectGraph;
    VeskChineseEffectNormalizer: typeof chineseEffectNormalizer;
  }
}
