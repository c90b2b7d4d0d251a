// A card's effects as a graph, and back.
import { type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { normalizeAtomicEffect } from '../../duel/atomic-effects/protocol.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { copyRecord } from '../character/values.ts';
import { InvalidGraphError, validateAtomicEffectGraph } from './graph-check.ts';
import { childIdsOf, createNodeId, effectOfNode, uniqueNodeId } from './nodes.ts';
import {
  ATOMIC_EFFECT_GRAPH_SCHEMA,
  type AtomicEffectGraphDocument,
  type AtomicEffectGraphNode,
  type ToolNode,
} from './types.ts';

/** Anything becomes a graph; what is wrong with it shows when it is validated. */
export function createAtomicEffectGraph(
  rawEffects: unknown,
  options?: { graphId?: string; metadata?: JsonRecord },
): AtomicEffectGraphDocument {
  const graph = emptyGraph(
    authoredText(options?.graphId) || 'atomic-effect-graph',
    copyRecord(options?.metadata),
  );
  for (const [index, raw] of listOf(rawEffects).entries()) {
    const effect = normalizeAtomicEffect(raw, { index });
    addRoot(graph, toolNode(uniqueNodeId(graph.nodes, createNodeId(effect, index)), effect));
  }
  return graph;
}

/** Every node before its children, once for each way that leads to it. Throws an `InvalidGraphError`. */
export function compileAtomicEffectGraph(graph: unknown): AtomicEffect[] {
  const { ok, errors } = validateAtomicEffectGraph(graph);
  if (!ok)
    throw new InvalidGraphError('atomic effect graph is invalid', errors, 'invalid-atomic-effect-graph');

  const { roots, nodes } = recordOf(graph);
  const effects: AtomicEffect[] = [];
  const waiting: { id: string; inherited: readonly unknown[] }[] = [];
  const putOnTop = (ids: readonly string[], inherited: readonly unknown[]) => {
    for (const id of [...ids].reverse()) waiting.push({ id, inherited });
  };
  putOnTop(listOf(roots).map(authoredText), []);
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { id, inherited } = next;
    const node = recordOf(recordOf(nodes)[id]);
    if (node.type === 'tool') effects.push(normalizeAtomicEffect(effectOfNode(node, inherited)));
    putOnTop(childIdsOf(node), node.type === 'condition' ? [...inherited, node.condition] : inherited);
  }
  return effects;
}

export function emptyGraph(id: string, metadata: JsonRecord): AtomicEffectGraphDocument {
  return { schema: ATOMIC_EFFECT_GRAPH_SCHEMA, id, version: 1, roots: [], nodes: {}, metadata };
}

export function addRoot(graph: AtomicEffectGraphDocument, node: AtomicEffectGraphNode): void {
  graph.nodes[node.id] = node;
  graph.roots.push(node.id);
}

/** What an effect does, without its name. */
export type ToolCall = Omit<AtomicEffect, 'schema' | 'id'>;

export function toolNode(id: string, { tool, trigger, target, when, params }: ToolCall): ToolNode {
  return { id, type: 'tool', tool, trigger, target, when, params, children: {} };
}
