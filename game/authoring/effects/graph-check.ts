// Whether an effect graph can be compiled. It may come from anywhere, so nothing in it is trusted.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { isList, memberOf } from '../../base/lists.ts';
import { validateAtomicEffects } from '../../duel/atomic-effects/protocol.ts';
import { authoredText } from '../../duel/authored.ts';
import type { ValidationIssue } from '../character/types.ts';
import { childIdsOf, effectOfNode } from './nodes.ts';
import { ATOMIC_EFFECT_GRAPH_SCHEMA, HOLDER_TYPES } from './types.ts';

export interface AtomicEffectGraphValidation {
  ok: boolean;
  /**
   * The schema that was checked against, not the one that the graph names.
   */
  schema: typeof ATOMIC_EFFECT_GRAPH_SCHEMA;
  errors: ValidationIssue[];
}

/** A graph was to be used that has issues. Callers show the first of them. */
export class InvalidGraphError extends Error {
  readonly issues: ValidationIssue[];
  /**
   * Declared without creating a field, so that an error built without a code has no such property
   * at all.
   */
  declare readonly code?: string;

  constructor(message: string, issues: ValidationIssue[], code?: string) {
    super(message);
    this.issues = issues;
    if (code) this.code = code;
  }
}

export function validateAtomicEffectGraph(graph: unknown): AtomicEffectGraphValidation {
  // The generator is drained to its end, so the caller gets every problem it yields and not just
  // the first.
  const errors = [...findProblems(graph)].map(([path, code, message]) => ({ path, code, message }));
  return { ok: errors.length === 0, schema: ATOMIC_EFFECT_GRAPH_SCHEMA, errors };
}

type Problem = readonly [path: string, code: string, message: string];

function* findProblems(graph: unknown): Generator<Problem> {
  if (!isRecord(graph)) {
    yield ['$', 'graph-type', '效果图必须是对象'];
    return;
  }
  const { schema, roots, nodes } = graph;
  const isOurs = schema === ATOMIC_EFFECT_GRAPH_SCHEMA;
  if (!isOurs) yield ['schema', 'graph-schema', `效果图 schema 必须是 ${ATOMIC_EFFECT_GRAPH_SCHEMA}`];
  if (!isList(roots)) yield ['roots', 'roots-type', 'roots 必须是数组'];
  if (!isRecord(nodes)) yield ['nodes', 'nodes-type', 'nodes 必须是对象'];
  // The three checks above each report for themselves, but the steps below walk roots and nodes
  // and cannot start without both.
  if (!isOurs || !isList(roots) || !isRecord(nodes)) return;

  // Array.from also visits the holes of a sparse list, which map would skip.
  const rootIds = Array.from(roots, authoredText);
  // Only own keys count, so an id such as toString does not pass as a node by way of the
  // prototype.
  for (const id of rootIds)
    if (!Object.hasOwn(nodes, id)) yield ['roots', 'missing-root', `根节点不存在：${id}`];
  // This goes over all nodes, also those that no root leads to; the search for cycles starts from
  // the roots.
  for (const key of Object.keys(nodes)) yield* findNodeProblems(key, nodes);
  yield* findCycles(rootIds, nodes);
}

function* findNodeProblems(key: string, nodes: JsonRecord): Generator<Problem> {
  const node = nodes[key];
  const path = `nodes.${key}`;
  if (!isRecord(node)) {
    yield [path, 'node-type', '节点必须是对象'];
    return;
  }
  // A strict comparison: the number 1 under the key "1" is a mismatch.
  if (node.id !== key) yield [`${path}.id`, 'node-id-mismatch', '节点键与 id 不一致'];
  for (const id of childIdsOf(node))
    if (!Object.hasOwn(nodes, id)) yield [`${path}.children`, 'missing-child', `子节点不存在：${id}`];

  switch (node.type) {
    case 'unresolved':
      yield [path, 'unresolved-node', `仍有未解决效果：${authoredText(node.text) || key}`];
      break;
    case 'tool':
      // The node is checked as a list of one effect. The issue's path up to its first dot gives
      // way to the node's own, so that an ending of .target on node a reads nodes.a.target.
      for (const issue of validateAtomicEffects([effectOfNode(node)]).errors)
        yield [path + issue.path.slice(issue.path.indexOf('.')), issue.code, issue.message];
      break;
    case 'condition':
      if (!isRecord(node.condition))
        yield [`${path}.condition`, 'condition-required', '条件节点缺少 condition'];
      break;
    default:
      if (!memberOf(HOLDER_TYPES, node.type))
        yield [`${path}.type`, 'unknown-node-type', `未知节点类型：${authoredText(node.type) || '(empty)'}`];
  }
}

/** Depth first, with a stack of its own: a chain of nodes may be longer than the call stack is deep. */
function* findCycles(rootIds: readonly string[], nodes: JsonRecord): Generator<Problem> {
  // The nodes open on the present branch, in order of entry, which lets the message spell out the
  // chain.
  const path = new Set<string>();
  // Nodes whose descendants are all done. Two parents may share a child; meeting it again here is
  // no cycle and needs no second walk.
  const finished = new Set<string>();
  // Reversed because the stack pops from its end: the first root is walked first.
  const steps = rootIds.map((id) => ({ id, isLeaving: false })).reverse();
  for (let step = steps.pop(); step; step = steps.pop()) {
    const { id, isLeaving } = step;
    if (isLeaving) {
      path.delete(id);
      finished.add(id);
    } else if (path.has(id)) {
      // With a → b → a, the second a is met while the first is still open, which reports nodes.a
      // and "a → b → a".
      yield [`nodes.${id}`, 'graph-cycle', `效果图存在循环：${[...path, id].join(' → ')}`];
    } else if (!finished.has(id) && Object.hasOwn(nodes, id)) {
      path.add(id);
      // Pushed before the children, so it is popped after all of them; until then the node counts
      // as open.
      steps.push({ id, isLeaving: true });
      for (const child of childIdsOf(nodes[id]).reverse()) steps.push({ id: child, isLeaving: false });
    }
  }
}
