/*
 * Covers the effect graph from building to writing: nodes are stored under ids, roots and children
 * refer to them, and compiling walks from the roots to a flat list of effects. Compiling and
 * writing both refuse a graph in which validation finds errors, so the validation tests pin the
 * exact issues. Small helpers build frozen graphs, and NESTED is the sample for both the condition
 * rules and the random damage.
 */
import { describe, expect, it } from 'vitest';
import { listAtomicGraphToolOptions } from '../../../../game/authoring/effects/catalogue.ts';
import {
  compileAtomicEffectGraph,
  createAtomicEffectGraph,
} from '../../../../game/authoring/effects/graph.ts';
import { validateAtomicEffectGraph } from '../../../../game/authoring/effects/graph-check.ts';
import { serializeAtomicEffectDsl } from '../../../../game/authoring/effects/line-writer.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { damageJson } from '../../damage.ts';

function graphOf(roots: string[], nodes: Record<string, object>) {
  // The spread comes last, so a node's own id wins over its key, which the mismatch case below
  // needs.
  const named = Object.entries(nodes).map(([id, node]) => [id, { id, ...node }]);
  return deepFreeze({ schema: 'vesk.atomic-effect-graph.v1', roots, nodes: Object.fromEntries(named) });
}
const TOOL = { type: 'tool', tool: 'add_status' };
const holding = (...body: string[]) => ({ type: 'group', children: { body } });
const fromRound = (threshold: number) => ({ source: 'round', operator: '>=', threshold });

/**
 * The node shared can be reached in three ways: through inner, parent and group, through outer's
 * second branch, and as a root.
 */
const NESTED = graphOf(['outer', 'shared'], {
  outer: { type: 'condition', condition: fromRound(1), children: { first: ['inner'], second: ['shared'] } },
  inner: { type: 'condition', condition: fromRound(2), children: { body: ['parent'] } },
  parent: { ...TOOL, target: 'enemy', trigger: '', when: [fromRound(3)], children: { body: ['group'] } },
  group: holding('shared'),
  shared: TOOL,
});

describe('a graph made of effects', () => {
  it('gives every node a plain id of its own', () => {
    const ids = ['burst', 'burst', '灼烧', '火焰-1', undefined, '__proto__'];
    const graph = createAtomicEffectGraph(ids.map((id) => ({ id, tool: 'add_status' })));
    // Characters outside the plain set are dropped: 火焰-1 leaves 1, while 灼烧 leaves nothing and is
    // named by its place. Even a single __proto__ gets a suffix, so it does not become a key
    // itself.
    expect(compileAtomicEffectGraph(graph).map(({ id }) => id)).toEqual([
      'burst',
      'burst-2',
      'node-3',
      '1',
      'add_status-4',
      '__proto__-2',
    ]);
  });

  it('is empty when there is no list', () => {
    expect(compileAtomicEffectGraph(createAtomicEffectGraph('灼烧'))).toEqual([]);
  });
});

describe('compiling', () => {
  it('hands down the conditions of condition nodes only, and emits a node once for each way to it', () => {
    const effects = compileAtomicEffectGraph(NESTED);
    // Thresholds 1 and 2 come from outer and inner; 3 belongs to the tool node parent and does not
    // pass to shared below it.
    expect(effects.map(({ id, when }) => [id, when])).toEqual([
      ['parent', [fromRound(1), fromRound(2), fromRound(3)]],
      ['shared', [fromRound(1), fromRound(2)]],
      ['shared', [fromRound(1)]],
      ['shared', []],
    ]);
    // The target enemy is not accepted here and the trigger is empty, so both fall to their
    // defaults.
    expect(effects[0]).toMatchObject({ target: 'self', trigger: 'post-damage' });
  });

  it('follows a chain that is longer than the call stack is deep', () => {
    // Each group holds the next, 20,000 deep; following them by recursion could overflow the
    // stack.
    const chain = Array.from({ length: 20_000 }, (_, index) => [`n${index}`, holding(`n${index + 1}`)]);
    expect(
      compileAtomicEffectGraph(graphOf(['n0'], { ...Object.fromEntries(chain), n20000: TOOL })),
    ).toHaveLength(1);
  });

  it('refuses an invalid graph with its issues', () => {
    const graph = graphOf(['a'], {});
    const { errors: issues } = validateAtomicEffectGraph(graph);
    expect(() => compileAtomicEffectGraph(graph)).toThrow(
      expect.objectContaining({ code: 'invalid-atomic-effect-graph', issues }),
    );
    expect(() => serializeAtomicEffectDsl(graph)).toThrow('cannot serialize invalid atomic effect graph');
  });
});

describe('validation', () => {
  const CYCLE = { a: holding('b'), b: holding('a') };

  // A row is a graph and its expected issues as path, code and message; one issue more or less
  // fails it. Nodes are checked even when no root leads to them, but a cycle is sought from the
  // roots, so the last row expects none.
  it.each<[unknown, ...string[]]>([
    [[], '$ graph-type 效果图必须是对象'],
    [
      { roots: ['a'], nodes: [] },
      'schema graph-schema 效果图 schema 必须是 vesk.atomic-effect-graph.v1',
      'nodes nodes-type nodes 必须是对象',
    ],
    [graphOf(['constructor'], {}), 'roots missing-root 根节点不存在：constructor'],
    [{ ...graphOf([], {}), nodes: { a: 1 } }, 'nodes.a node-type 节点必须是对象'],
    [
      graphOf([], { a: { ...holding('x'), id: 'b' } }),
      'nodes.a.id node-id-mismatch 节点键与 id 不一致',
      'nodes.a.children missing-child 子节点不存在：x',
    ],
    [
      graphOf([], { a: { type: 'unresolved', text: '反击' } }),
      'nodes.a unresolved-node 仍有未解决效果：反击',
    ],
    [
      graphOf([], { a: { ...TOOL, tool: 'set_counter' } }),
      'nodes.a.params.counterId missing-counter-id 计数器工具缺少 counterId',
    ],
    [
      graphOf([], { a: { type: 'condition' } }),
      'nodes.a.condition condition-required 条件节点缺少 condition',
    ],
    [graphOf([], { a: {} }), 'nodes.a.type unknown-node-type 未知节点类型：(empty)'],
    [graphOf(['a'], CYCLE), 'nodes.a graph-cycle 效果图存在循环：a → b → a'],
    [graphOf([], CYCLE)],
  ])('names what is wrong with graph %#', (graph, ...issues) => {
    const { errors } = validateAtomicEffectGraph(graph);
    expect(errors.map(({ path, code, message }) => `${path} ${code} ${message}`)).toEqual(issues);
  });

  it('survives any damage, and what it lets pass can be written', () => {
    const random = seededRandom('graph');
    for (let trial = 0; trial < 1000; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(NESTED), random);
      const graph: unknown = JSON.parse(json);
      // The writer runs only when validation says ok, so it must not throw on a graph that
      // validation lets through.
      expect(() => validateAtomicEffectGraph(graph).ok && serializeAtomicEffectDsl(graph), how).not.toThrow();
    }
  });
});

it('lists every tool of the duel, also those that the editor lacks', () => {
  const options = listAtomicGraphToolOptions();
  expect(options).toHaveLength(41);
  // An empty help text marks the tools that the editor lacks; these three must be among the 41.
  expect(options.filter(({ help }) => help === '').map(({ label }) => label)).toEqual([
    '要求召唤单位',
    '设置伤害结算策略',
    '临时术式标签',
  ]);
});
