/*
 * Checks the public face of the life wheel: the registry that hands out functions and helpers by
 * name, and the snapshots that turn a running life into plain data. The registry tests use new
 * registries wherever they bind or expect a gap, so the shared module stays as it was loaded. The
 * snapshot tests pass in small hand-made records and lives and look at what is kept, counted,
 * hidden or cut off.
 */
import { expect, test } from 'vitest';
import { LifeWheelModule as module } from '../../../game/life-wheel/index.ts';
import { createLifeWheelRegistry } from '../../../game/life-wheel/registry.ts';
import { VeskLifeWheelResult as results } from '../../../game/life-wheel/result-snapshots.ts';
import { VeskLifeWheelState as states } from '../../../game/life-wheel/snapshots.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { createInitialFlowFlags } from '../../../game/state/story-flags.ts';

test('the registry lends the functions that were bound to it and no others', () => {
  expect(module).toBe(lookUp('VeskLifeWheel'));
  const registry = createLifeWheelRegistry();
  // The set of names is fixed: a name outside it is refused even with a proper function, and a
  // name inside it is refused with anything else.
  expect(() => registry.bind('renderAll', () => {})).toThrow(
    'VeskLifeWheel cannot bind unexpected export: renderAll',
  );
  expect(() => registry.bind('drawOne', 1)).toThrow('VeskLifeWheel.drawOne must be a function.');
  expect(() => registry.get('drawOne')).toThrow('VeskLifeWheel.drawOne is not bound.');
  registry.bind('drawOne', () => '豆浆');
  expect(registry.get('drawOne')()).toBe('豆浆');
  // One bound function is not enough for hasBinding, and the check of required exports then names
  // the ones still unbound.
  expect(registry.hasBinding()).toBe(false);
  expect(() => registry.assertRequiredExports()).toThrow(
    /^VeskLifeWheel missing required exports: getWheel, getTaskWheel, /,
  );
});

test('its helpers are those that stand under their global names', () => {
  expect(module.validateHelpers()).toMatchObject({ ok: true, missing: [] });
  expect(module.getHelper('flow')).toBe(lookUp('VeskLifeWheelFlow'));
  expect(() => module.getHelper('sound')).toThrow('VeskLifeWheel cannot register unexpected helper: sound');
  expect(() => module.registerHelper('flow', null)).toThrow('VeskLifeWheel.flow helper must be an object.');
  // Removing the global shows that a new registry finds its helpers through it. It is not put
  // back, so tests further down in this file must not depend on that name.
  Reflect.deleteProperty(globalThis, 'VeskLifeWheelFlow');
  expect(() => createLifeWheelRegistry().getHelper('flow')).toThrow(
    'VeskLifeWheel.flow helper is not registered.',
  );
});

test('flags become plain data', () => {
  const loop: Record<string, unknown> = { name: '环' };
  // An object that contains itself would send a plain recursive copy round forever; the inner
  // reference becomes '[Circular]' and the rest is kept.
  loop.self = loop;
  expect(
    states.serializeFlags({
      skipPeriods: new Set(['velin']),
      map: new Map([[1, 'x']]),
      at: new Date(0),
      // Functions have no plain form, so this key is expected to be gone. Note that toEqual would
      // accept an undefined value here as well.
      act: () => {},
      loop,
    }),
  ).toEqual({
    skipPeriods: ['velin'],
    map: { 1: 'x' },
    at: '1970-01-01T00:00:00.000Z',
    loop: { name: '环', self: '[Circular]' },
  });
  // The list of skipped periods is present even for empty flags, so readers need not check for it.
  expect(states.serializeFlags({})).toEqual({ skipPeriods: [] });
  // At the depth limit a container stays but loses its contents: b is still an array, without its
  // 1.
  expect(states.clonePlain({ a: { b: [1] } }, { maxDepth: 2 })).toEqual({ a: { b: [] } });
});

test('records are reported for players and for developers', () => {
  const records = [
    { id: 1, title: '早饭', result: '面', selectionMode: 'halfCustom' },
    { id: 2, title: '午饭', result: '跳过', skipped: true },
  ] as const;
  // Skipped records are hidden from the public summary, and debugMode brings them back.
  expect(results.createResultExportSummary(records)).toMatchObject({
    exportMode: 'public',
    visibleRecordCount: 1,
    skippedRecords: [],
  });
  expect(results.createResultExportSummary(records, { debugMode: true }).skippedRecords).toHaveLength(1);
  // The last record is the last one that was not skipped, so it is 1 although 2 came later.
  expect(results.createResultSummary(records)).toMatchObject({
    skippedRecordCount: 1,
    halfCustomRecordCount: 1,
    lastRecord: { id: 1 },
  });
  // An option counts unless selectable is explicitly false, so the empty one counts too: two of
  // three.
  expect(results.countSelectableOptions({ options: [{ selectable: true }, { selectable: false }, {}] })).toBe(
    2,
  );
  expect(results.validateResultRecord({ id: 1, result: '面' })).toMatchObject({
    ok: false,
    missing: ['title'],
  });
  expect(states.createRecordsSnapshot(Array.from({ length: 60 }, () => records[0]))).toMatchObject({
    total: 60,
    truncated: true,
  });
});

test('the state of a life is reported at a glance, in full, and with its history', () => {
  const records = [
    { id: 1, nodeId: 'lunch', title: '午饭', result: '面', why: '饿了', stage: '日常', type: 'wheel' },
    { id: 2, title: '晚饭', result: '跳过', skipped: true },
  ] as const;
  const life = {
    mainIndex: 2,
    taskQueue: [{ type: 'wheel', nodeId: 'tea', contentWheelId: 12 } as const],
    records: [...records],
    recordSeq: 2,
    answers: { lunch: { text: '面' } },
    flags: { ...createInitialFlowFlags(), dead: true },
    backtrackSnapshots: [{ recordId: 1, snapshot: states.createBacktrackSnapshotData({ mainIndex: 1 }) }],
  };
  // A fixed time is passed in, so the snapshot does not depend on the clock.
  const capturedAt = '2026-01-02T00:00:00.000Z';
  // A life can have a queue and still no current task. The queued task reports its contentWheelId
  // 12 as wheelId, and having no options counts as 0.
  expect(states.createLifeWheelStateSnapshot(life, { capturedAt })).toMatchObject({
    schema: 'vesk-life-wheel-state-snapshot',
    capturedAt,
    summary: { queueLength: 1, visibleRecordCount: 1, answerCount: 1, flags: { dead: true } },
    currentTask: null,
    taskQueue: { total: 1, truncated: false, items: [{ nodeId: 'tea', wheelId: 12, optionCount: 0 }] },
    flags: { dead: true, skipPeriods: [] },
  });
  expect(states.createLifeWheelStateSnapshot(life, { includeFlags: false })).not.toHaveProperty('flags');
  // Totals cover both records, but truncated is judged after the skipped one is removed: one
  // visible record fits the limit of 1, so nothing was cut.
  expect(states.createStateHistorySnapshot(life, { limit: 1, includeSkipped: false })).toMatchObject({
    records: { total: 2, visibleTotal: 1, skippedTotal: 1, truncated: false },
    backtrackHistory: { items: [{ recordId: 1, snapshotSummary: { mainIndex: 1, recordCount: 0 } }] },
  });
  // Here the skipped record stays in, so the limit of 1 does cut, and the latest record is the one
  // kept. It has no why, which becomes an empty reason.
  expect(results.createResultDebugSummary(records, { limit: 1 })).toMatchObject({
    truncated: true,
    logicChain: [{ id: 2, skipped: true, reason: '', options: [] }],
  });
  // The selected indexes are the options' own, 3 and 5, and not their places 0 and 1 among the
  // results.
  expect(
    results.createResultSnapshot({ text: '面；粥', results: [option('面', 3), option('粥', 5)] }),
  ).toMatchObject({
    result: { count: 2, hasMultipleResults: true },
    selectedIndexes: [3, 5],
    task: null,
    aiFreeInfluence: null,
  });
});

/**
 * May stand below its use because test bodies run after the whole module has been loaded; calling
 * it at the top level above this line would throw.
 */
const option = (text: string, index: number) => ({ text, index, baseWeight: 1, weight: 1 });
