/*
 * Tests the debug registry and its flags, log and panel, which are off until someone enables them.
 * The four are shared objects that keep their state between calls, so each test starts on a fake
 * clock and afterwards everything is set back. Options given to the registry reach the flags and
 * from there the panel, while the log and panel tests also switch their module directly. Calls
 * made while a module is off answer with null or an unchanged state instead of throwing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { debugFlags } from '../../../client/registries/debug/flags.ts';
import { debugLog } from '../../../client/registries/debug/log.ts';
import { debugPanel } from '../../../client/registries/debug/panel.ts';
import { debugRegistry } from '../../../client/registries/debug.ts';

beforeEach(() => {
  // Fixes the time at one second after the epoch, so that updatedAt can be compared exactly.
  vi.useFakeTimers({ now: 1000 });
});
afterEach(() => {
  vi.useRealTimers();
  debugFlags.reset();
  // Restores the size limit and empties the log, since initialize clears the entries unless told
  // otherwise.
  debugLog.initialize({ maxEntries: 200 });
  debugPanel.resetPanel();
  debugRegistry.initialize();
});

test('the debug registry is off, complete and closed to strangers', () => {
  expect(debugRegistry.isEnabled()).toBe(false);
  expect(debugRegistry.listSubmodules().map(({ key, registered }) => [key, registered])).toEqual([
    ['flags', true],
    ['log', true],
    ['panel', true],
  ]);
  expect(() => debugRegistry.registerRegistry('memory')).toThrow(
    'VeskDebug: debug registry must be flags, log, or panel',
  );
});

// The panel counts only together with enabled, and enabled must be the boolean true: the number 1
// leaves all three off.
test.each([
  [{ enabled: true, panel: true }, [true, true, true]],
  [{ panel: true }, [false, false, false]],
  [{ enabled: 1, panel: true }, [false, false, false]],
])('started with %j', (options, expected) => {
  debugRegistry.initialize(options);
  const held = [
    debugRegistry.get('flags', 'enabled'),
    debugRegistry.get('flags', 'panel'),
    debugRegistry.get('panel', 'enabled'),
  ];
  expect(held).toEqual(expected);
  expect(debugRegistry.get('log', 'api')).toBe(debugLog);
});

test('switching the flags off takes the others with them, and the first change keeps its time', () => {
  debugFlags.updateFlags({ enabled: true, verbose: true, panel: true });
  vi.setSystemTime(2000);
  debugFlags.setEnabled(false);
  // Switching on again doesn't bring verbose and panel back. updatedAt still shows 1000 although
  // the clock stood at 2000 for both switches.
  expect(debugFlags.setEnabled(true)).toEqual({
    enabled: true,
    verbose: false,
    panel: false,
    source: '',
    updatedAt: new Date(1000).toISOString(),
  });
});

test('the log takes nothing while it is off, and keeps the newest 200', () => {
  expect(debugLog.addEntry('duel', 'unheard')).toBeNull();
  // force writes an entry even while the log is off.
  expect(debugLog.addEntry('duel', 'forced', null, { force: true })?.id).toBe(1);
  // A limit of 0 is not taken as it stands: the log goes on with 200. Of the 203 messages below,
  // the first three fall out, so the oldest one kept is '4'.
  debugLog.initialize({ enabled: true, maxEntries: 0 });
  for (let count = 1; count <= 203; count += 1) debugLog.addEntry(count % 2 ? 'odd' : 'even', String(count));
  const entries = debugLog.getEntries();
  expect([entries.length, entries[0]?.message, entries.at(-1)?.id]).toEqual([200, '4', 201]);
  // The limit takes the newest entries of the channel but returns them oldest first.
  expect(debugLog.getEntries({ channel: 'odd', limit: 2 }).map((entry) => entry.message)).toEqual([
    '201',
    '203',
  ]);
  expect(debugLog.initialize({ clear: false }).entries).toHaveLength(200);
});

test('a detail becomes plain data of limited size', () => {
  // Goes beyond three limits at once: the value four levels down becomes null, a list of 30 is cut
  // to 24, and a function is left out.
  const detail = { a: { b: { c: { d: 1 } } }, list: Array.from({ length: 30 }, () => 0), run() {} };
  const entry = debugLog.addEntry('', '', detail, { force: true });
  expect(entry).toMatchObject({ channel: 'debug', detail: { a: { b: { c: { d: null } } } } });
  expect(entry?.detail).toHaveProperty('list.length', 24);
  expect(entry?.detail).not.toHaveProperty('run');
});

test('only an enabled panel can be mounted', () => {
  // Mounting a disabled panel is ignored without an error, so a caller has to look at mounted in
  // the answer.
  expect(debugPanel.markPanelMounted('side')).toMatchObject({ mounted: false, targetId: '' });
  debugPanel.setPanelEnabled(true);
  expect(debugPanel.markPanelMounted('side')).toMatchObject({ mounted: true, targetId: 'side' });
  // Of the 150 rows 100 are kept, and title and status become empty texts when they are not given.
  expect(debugPanel.setSections([{ id: 'fight', rows: Array(150).fill(0) }])).toMatchObject({
    mounted: true,
    sections: [{ id: 'fight', title: '', status: '', rows: { length: 100 } }],
  });
  // Disabling also unmounts the panel and forgets its target.
  expect(debugPanel.setPanelEnabled(false)).toMatchObject({ mounted: false, targetId: '' });
  expect(debugPanel.buildPanelDescriptor(null)).toMatchObject({
    title: 'Debug',
    enabled: false,
    sections: [],
  });
});
