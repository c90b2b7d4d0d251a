// How a node of an effect graph gets its id, and how one that anybody may have written is read.
import { type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { authoredText, isSafeKey } from '../../duel/authored.ts';
import type { AtomicEffectGraphDocument } from './types.ts';

export function createNodeId({ id }: { id: string }, index: number): string {
  const plain = id.replace(/[^\w-]+/g, '-').replace(/^-+|(?<!-)-+$/g, '');
  return plain || `node-${index + 1}`;
}

/** Names that every record seems to hold, such as "__proto__", count as taken. */
export function uniqueNodeId(nodes: AtomicEffectGraphDocument['nodes'], wanted: string): string {
  let id = wanted;
  for (let count = 2; Object.hasOwn(nodes, id) || !isSafeKey(id); count += 1) id = `${wanted}-${count}`;
  return id;
}

/** Branch after branch. */
export function childIdsOf(node: unknown): string[] {
  return Object.values(recordOf(recordOf(node).children)).flatMap((branch) =>
    listOf(branch).map(authoredText),
  );
}

/** A tool node as the duel's protocol takes it. */
export function effectOfNode(node: Readonly<JsonRecord>, inherited: readonly unknown[] = []): JsonRecord {
  const { id, tool, trigger, target, when, params } = node;
  return { id, tool, trigger, target, when: [...inherited, ...listOf(when)], params };
}
