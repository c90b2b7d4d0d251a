// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { siteChecker } from '../../../client/application/namespace-checker.ts';

const shelf = globalThis as unknown as Record<string, unknown>;
// Each test places its own VeskApi on globalThis, and the first relies on there being none.
afterEach(() => {
  Reflect.deleteProperty(shelf, 'VeskApi');
});

test('a missing namespace is a warning, and a failure only on request', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const report = siteChecker.initializeApi();
  expect(report.modules).toMatchObject([{ namespace: 'VeskApi', present: false }]);
  // The report carries the group's prefix alone; the console line puts 'VeskMain: ' before the
  // same words.
  expect(report.warnings).toEqual(['api: Missing required namespace VeskApi.']);
  expect(warn).toHaveBeenCalledWith('VeskMain: api: Missing required namespace VeskApi.');

  // Forgets the warning from above, so that the last check speaks only of the silent calls.
  warn.mockClear();
  const options = { requiredNamespaces: ['VeskApi'], silent: true };
  expect(siteChecker.assertRequiredSiteModules(options).missingNamespaces).toEqual(['VeskApi']);
  expect(() => siteChecker.assertRequiredSiteModules({ ...options, throwOnMissing: true })).toThrow(
    'VeskMain: missing required namespaces: VeskApi',
  );
  expect(warn).not.toHaveBeenCalled();
});

test('dependencies are handed over before the namespace is asked what it lacks', () => {
  const bound = new Set<string>();
  shelf.VeskApi = {
    metadata: { expectedExports: ['send'] },
    // Remembers which names were handed over, so the status of 'clock' depends on configure having
    // run before listDependencies.
    configure: (map: object) => Object.keys(map).forEach((name) => void bound.add(name)),
    listDependencies: () => ({ clock: bound.has('clock'), network: bound.has('network') }),
    // This throws on purpose: the checker has to survive it and work out from listDependencies
    // what is lacking. Only clock was given, so network is the one reported.
    missingDependencies: () => {
      throw new Error('broken');
    },
  };
  const report = siteChecker.initializeApi({ silent: true, dependencies: { VeskApi: { clock: Date.now } } });
  expect(report.modules[0]).toMatchObject({
    expectedExports: ['send'],
    dependencyStatus: { clock: true, network: false },
    registeredDependencies: true,
    warnings: ['VeskApi has missing dependencies: network.'],
  });

  // Present, but with neither way to take dependencies. Even an empty set of them brings the
  // warning, since it is the offer that counts and not its size.
  shelf.VeskApi = {};
  expect(siteChecker.initializeApi({ silent: true, dependencies: { VeskApi: {} } }).warnings).toEqual([
    'api: VeskApi does not expose registerDependencies/configure; dependencies were not registered.',
  ]);
});

test('a namespace that refuses its dependencies is a warning too', () => {
  shelf.VeskApi = {
    registerDependencies() {
      throw new Error('no such dependency');
    },
  };
  const { modules } = siteChecker.initializeApi({ silent: true, dependencies: { VeskApi: { moon: 1 } } });
  // The error is caught and its message becomes part of the warning, so one refusing namespace
  // does not end the check of the others.
  expect(modules[0]).toMatchObject({
    registeredDependencies: false,
    warnings: ['VeskApi refused its dependencies: no such dependency'],
  });
});

test('the whole report lists every group, and a reader cannot change it', () => {
  const report = siteChecker.initializeSite({ silent: true });
  expect(report.warnings[0]).toBe('ui: Missing required namespace VESKUI.');
  expect(report.fight.modules).toHaveLength(10);
  // Empties the list the caller got. The report fetched next still has its warnings, so the
  // checker keeps a copy of its own.
  report.warnings.length = 0;
  expect(siteChecker.getLastSiteReport()?.warnings.length).toBeGreaterThan(20);
});
