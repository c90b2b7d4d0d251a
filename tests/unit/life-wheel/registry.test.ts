import { expect, test } from 'vitest';
import { LifeWheelModule as module } from '../../../game/life-wheel/index.ts';
import { createLifeWheelRegistry } from '../../../game/life-wheel/registry.ts';
import { VeskLifeWheelResult as results } from '../../../game/life-wheel/result-snapshots.ts';
import { VeskLifeWheelState as states } from '../../../game/life-wheel/snapshots.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

test('the registry lends the functions that were bound to it and no others', () => {
  expect(module).toBe(lookUp('VeskLifeWheel'));
  const registry = createLifeWheelRegistry();
  expect(() => registry.bind('renderAll', () => {})).toThrow(
    'VeskLifeWheel cannot bind unexpected export: renderAll',
  );
  expect(() => registry.bind('drawOne', 1)).toThrow('VeskLifeWheel.drawOne must be a function.');
  expect(() => registry.get('drawOne')).toThrow('VeskLifeWheel.drawOne is not bound.');
  registry.bind('drawOne', () => '豆浆');
  expect(registry.get('drawOne')()).toBe('豆浆');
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
  Reflect.deleteProperty(globalThis, 'VeskLifeWheelFlow');
  expect(() => createLifeWheelRegistry().getHelper('flow')).toThrow(
    'VeskLifeWheel.flow helper is not registered.',
  );
});

test('flags become plain data', () => {
  const loop: Record<string, unknown> = { name: '环' };
  loop.self = loop;
  expect(
    states.serializeFlags({
      skipPeriods: new Set(['velin']),
      map: new Map([[1, 'x']]),
      at: new Date(0),
      act: () => {},
      loop,
    }),
  ).toEqual({
    skipPeriods: ['velin'],
    map: { 1: 'x' },
    at: '1970-01-01T00:00:00.000Z',
    loop: { name: '环', self: '[Circular]' },
  });
  expect(states.serializeFlags({})).toEqual({ skipPeriods: [] });
  expect(states.clonePlain({ a: { b: [1] } }, { maxDepth: 2 })).toEqual({ a: { b: [] } });
});

test('records are reported for players and for developers', () => {
  const records = [
    { id: 1, title: '早饭', result: '面', selectionMode: 'halfCustom' },
    { id: 2, title: '午饭', result: '跳过', skipped: true },
  ] as const;
  expect(results.createResultExportSummary(records)).toMatchObject({
    exportMode: 'public',
    visibleRecordCount: 1,
    skippedRecords: [],
  });
  expect(results.createResultExportSummary(records, { debugMode: true }).skippedRecords).toHaveLength(1);
  expect(results.createResultSummary(records)).toMatchObject({
    skippedRecordCount: 1,
    halfCustomRecordCount: 1,
    lastRecord: { id: 1 },
  });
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
