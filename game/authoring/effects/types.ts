// The records of the way from a player's words to the effects that a duel carries out.
import type { JsonRecord } from '../../base/json.ts';
import type { AtomicToolId } from '../../duel/atomic-effects/tools.ts';
import type { AtomicEffect } from '../../duel/types.ts';

export const ATOMIC_EFFECT_GRAPH_SCHEMA = 'vesk.atomic-effect-graph.v1';
export const ATOMIC_NORMALIZATION_SCHEMA = 'vesk.atomic-effect-normalization.v1';
export const ATOMIC_RESOLUTION_REQUEST_SCHEMA = 'vesk.atomic-effect-resolution-request.v1';
export const ATOMIC_RESOLUTION_PATCH_SCHEMA = 'vesk.atomic-effect-resolution-patch.v1';

// The graph

/** Its roots, taken in order, compile into the flat list of a card's effects. */
export interface AtomicEffectGraphDocument {
  schema: typeof ATOMIC_EFFECT_GRAPH_SCHEMA;
  id: string;
  version: 1;
  roots: string[];
  nodes: Record<string, AtomicEffectGraphNode>;
  /** Where it came from; no rule reads it. */
  metadata: JsonRecord;
}

export type AtomicEffectGraphNode = ToolNode | ConditionNode | UnresolvedNode | HolderNode;

interface GraphNode {
  id: string;
  /** Node ids by the name of their branch. */
  children?: Record<string, string[]>;
}

export interface ToolNode extends GraphNode, Omit<AtomicEffect, 'schema'> {
  type: 'tool';
}

/** Adds its condition to every effect beneath it. */
export interface ConditionNode extends GraphNode {
  type: 'condition';
  condition: JsonRecord;
}

/** Keeps the whole graph from compiling until tools take its place. */
export interface UnresolvedNode extends GraphNode, UnresolvedFragment {
  type: 'unresolved';
}

export const HOLDER_TYPES = ['group', 'schedule', 'comment'] as const;

/** Only holds children. */
export interface HolderNode extends GraphNode {
  type: (typeof HOLDER_TYPES)[number];
}

// What the game understood of a text

/** In UTF-16 code units; the end lies just outside. */
export interface TextRange {
  start: number;
  end: number;
}

export interface TextFragment {
  text: string;
  range: TextRange;
}

/** A sentence that no rule accounts for. */
export interface UnresolvedFragment extends TextFragment {
  id: string;
  /** Why not, for the player. */
  reason?: string;
  /** All of the text, with what it lacked. */
  rewrite?: string;
  /** An example: a sentence that is understood, and may say something else. */
  nearest?: string;
  candidateTools: AtomicToolId[];
}

/** The words from which a value was taken. */
export interface ProvenanceEntry extends TextFragment {
  /** Where the value went: "trigger", "params.rounds" ... */
  field: string;
  rule: string;
  value: string | number;
  confidence: number;
}

export interface ChineseEffectNormalization {
  schema: typeof ATOMIC_NORMALIZATION_SCHEMA;
  sourceId: string;
  sourceText: string;
  graph: AtomicEffectGraphDocument;
  provenance: ProvenanceEntry[];
  unresolved: UnresolvedFragment[];
  aiRequired: boolean;
  diagnostics: { code: 'ambiguous-fragments'; message: string }[];
}
