/*
 * Checks how sentences left open are handed over for completion and how the answer is merged back.
 * The request describes the open fragments and the tools allowed for them; the patch names each
 * fragment and gives nodes to replace it. Applying a patch yields a new result whose graph can be
 * compiled once nothing is open, and a bad patch is refused as a whole. The tests share one frozen
 * starting text of three open sentences.
 */
import { describe, expect, it } from 'vitest';
import { compileAtomicEffectGraph } from '../../../../game/authoring/effects/graph.ts';
import { normalizeChineseEffectText } from '../../../../game/authoring/effects/normalizer.ts';
import { applyAtomicResolutionPatch } from '../../../../game/authoring/effects/resolution-patch.ts';
import { createAtomicResolutionPrompt } from '../../../../game/authoring/effects/resolution-request.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { damageJson } from '../../damage.ts';

/**
 * None of the three sentences is understood, so their ids count 1 to 3. Freezing makes a write
 * into the shared input throw instead of leaking into the next test.
 */
const OPEN = deepFreeze(normalizeChineseEffectText('回复咒力。进入状态。积蓄热量。', { sourceId: 'c' }));
const idOf = (sentence: number) => `source_c-unresolved-${sentence}`;

const node = (tool: string, params: object = {}, more: object = {}) => ({
  type: 'tool',
  tool,
  params,
  ...more,
});
const replace = (sentence: number, ...nodes: unknown[]) => ({
  unresolvedId: idOf(sentence),
  action: 'replace',
  nodes,
});
const patchOf = (...resolutions: unknown[]) => ({
  schema: 'vesk.atomic-effect-resolution-patch.v1',
  resolutions,
});
const apply = (...resolutions: unknown[]) => applyAtomicResolutionPatch(OPEN, patchOf(...resolutions));

/**
 * Numbers arrive as strings and the label is overlong on purpose: a patch may be loose in these
 * ways and is still taken.
 */
const STATUS = node(
  'add_status',
  { label: '灼'.repeat(200), rounds: '3' },
  { when: [{ source: 'round', threshold: '2' }] },
);
/**
 * Leaves just the third sentence open, so a test can complete the graph with one more resolution.
 */
const FIRST_TWO = [replace(1, node('adjust_resource', { resource: 'ce' })), replace(2, STATUS)];

describe('the request', () => {
  it('offers the tools of the open fragments only', () => {
    const request = createAtomicResolutionPrompt(normalizeChineseEffectText('获得1层球。触发。回复咒力。'), {
      cardText: '长'.repeat(2000),
    });
    // 获得1层球 is understood and adds no tool. The names follow the order of the fragments, the
    // definitions an order of their own.
    expect(request.allowedTools).toEqual(['emit_battle_event', 'adjust_resource']);
    expect(request.allowedToolDefinitions.map(({ id }) => id)).toEqual([
      'adjust_resource',
      'emit_battle_event',
    ]);
    expect(request.allowedToolDefinitions[0]?.fields[1]).toEqual({
      key: 'amount',
      label: '固定变化量',
      type: 'number',
      default: 10,
      min: -9999,
      max: 9999,
    });
    expect(request.fragments.map(({ text }) => text)).toEqual(['触发。', '回复咒力。']);
    // Missing context becomes empty strings or null, and the card text is cut to 1600 characters.
    expect(request.context).toEqual({
      cardId: '',
      cardName: '',
      cardText: '长'.repeat(1600),
      legacySpecial: null,
    });
  });
});

describe('a patch', () => {
  it('puts its nodes where the words stood, and leaves the rest open', () => {
    const patched = apply(replace(2, STATUS, node('remove_status')));
    // Two nodes take the single place between the first and third sentence, numbered -ai-1 and
    // -ai-2, so the order of effects on the card is kept.
    expect(patched.graph.roots).toEqual([idOf(1), `${idOf(2)}-ai-1`, `${idOf(2)}-ai-2`, idOf(3)]);
    expect(patched.provenance[1]).toMatchObject({
      text: '进入状态。',
      value: 'remove_status',
      confidence: 0.7,
    });
    // One of three fragments was replaced, which leaves two.
    expect(patched.diagnostics[0]?.message).toBe('仍有 2 个片段需要补全');
  });

  it('gives a graph that compiles once nothing is open, with every field filled', () => {
    // The unreadable fifth condition is not refused, because the list is cut to four before it
    // matters. A source alone is enough for a condition.
    const when = [...Array(4).fill({ source: 'round' }), 'unread'];
    // A single node may be given as node instead of a nodes list.
    const patched = apply(...FIRST_TWO, {
      unresolvedId: idOf(3),
      action: 'replace',
      node: node('set_counter', {}, { when }),
    });
    const [, status, counter] = compileAtomicEffectGraph(patched.graph);
    expect(patched).toMatchObject({ aiRequired: false, unresolved: [], diagnostics: [] });
    // The label is cut from 200 to 160 characters, '3' becomes 3, and stacking, which the patch
    // omits, is filled in.
    expect(status?.params).toMatchObject({ label: '灼'.repeat(160), rounds: 3, stacking: 'refresh' });
    expect(Object.keys(status?.params ?? {})).toHaveLength(19);
    expect(counter?.when).toHaveLength(4);
  });

  const status = (params: object, more?: object) => [replace(2, node('add_status', params, more))];
  // Each row breaks one rule, from the target id down to a single parameter. rounds: null fails by
  // range and not by type. The last row resolves all three sentences, since the check of the
  // finished graph is what it has to reach.
  it.each([
    [[replace(2, STATUS), replace(2, STATUS)], `resolution target is not allowed: ${idOf(2)}`],
    [[null], 'resolution target is not allowed: (empty)'],
    [[{ ...replace(2, STATUS), action: 'add' }], 'resolution action is not allowed: add'],
    [[replace(2)], 'resolution nodes must contain 1 to 8 tool nodes'],
    [[replace(2, ...Array(9).fill(STATUS))], 'resolution nodes must contain 1 to 8 tool nodes'],
    [[replace(2, null)], 'resolution node must be a tool'],
    [[replace(1, STATUS)], 'tool is not allowed for this fragment: add_status'],
    [
      [replace(3, node('consume_counter', {}, { trigger: 'on-hit' }))],
      'consume_counter 不允许在 on-hit 触发',
    ],
    [status({}, { target: 'enemy' }), 'add_status 的目标不合法：enemy'],
    [status({}, { when: [{}] }), 'add_status.when[0] 条件不完整'],
    [status({}, { when: [{ source: 'round', threshold: '三' }] }), 'add_status.when[0] 阈值必须是数字'],
    [status({ damage: 99 }), 'add_status 包含未允许参数字段：damage'],
    [[replace(1, node('adjust_resource'))], 'adjust_resource 缺少参数：resource'],
    [status({ rounds: [2] }), 'add_status.rounds 参数必须是数字'],
    [status({ rounds: null }), 'add_status.rounds 参数超出 1 到 99 范围'],
    [status({ applyOnMiss: 'true' }), 'add_status.applyOnMiss 参数必须是布尔值'],
    [status({ stacking: 'double' }), 'add_status.stacking 参数不在合法选项内'],
    [
      [...FIRST_TWO, replace(3, node('set_counter', { counterId: '' }))],
      'AI 补丁未通过原子图校验：计数器工具缺少 counterId',
    ],
  ])('is refused whole (%#)', (resolutions, message) => {
    expect(() => apply(...resolutions)).toThrow(message);
  });

  it('that is damaged is taken or refused, and never crashes', () => {
    expect(() => applyAtomicResolutionPatch(OPEN, null)).toThrow('resolution patch schema is invalid');
    // The fixed seed repeats the same thousand damages on each run, and how names the damage in a
    // failure message.
    const random = seededRandom('patch');
    for (let trial = 0; trial < 1000; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(patchOf(...FIRST_TWO)), random);
      try {
        // Parsing sits inside the try because damaged text may not be JSON at all; that error
        // counts as a refusal. Just a TypeError fails, and a write into the frozen OPEN would
        // raise one too.
        applyAtomicResolutionPatch(OPEN, JSON.parse(json));
      } catch (error) {
        expect(error, how).not.toBeInstanceOf(TypeError);
      }
    }
  });
});
