// @vitest-environment happy-dom
import '../../../game/duel/index.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { fightRegistry } from '../../../client/registries/fight.ts';

/**
 * The global object, where each duel module is found under its namespace.
 */
const shelf = globalThis as unknown as Record<string, unknown>;
/**
 * Taken once at load, after the import of the duel has filled the globals. It must hold the whole
 * modules, because the tests below delete or replace them.
 */
const complete = Object.fromEntries(
  fightRegistry.moduleDescriptors.map(({ namespace }) => [namespace, shelf[namespace]]),
);
afterEach(() => {
  // Puts back the namespaces that the registry describes. A test that changed another global would
  // have to restore it itself.
  Object.assign(shelf, complete);
});

test('whoever loads the fight finds the ground of the duel with it', () => {
  const ground = [
    'VeskBattleDataDirect',
    'VeskBattleSpecialRuntime',
    'VeskSpecialConstitution',
    'VeskDuelAtomicProtocol',
    'VeskDuelCounterPipeline',
    'VeskDuelSpecialMechanism',
    'VeskDuelTactics',
  ];
  // Comparing the missing names with an empty list makes a failure show which ones are absent.
  expect(ground.filter((namespace) => !shelf[namespace])).toEqual([]);
});

test('with all nine modules there is nothing to say', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(fightRegistry.initialize().isInitialized()).toBe(true);
  expect(fightRegistry.getLastAssertion()).toMatchObject({ ok: true, missing: [], present: { length: 9 } });
  expect(warn).not.toHaveBeenCalled();
});

// Both absences are warned about, but only the one of a required module makes the result not ok.
test.each([
  ['VeskDuelHand', false, '[VeskFight] Missing duel module: VeskDuelHand'],
  ['VeskDuelEndCondition', true, '[VeskFight] Optional duel module is not present: VeskDuelEndCondition'],
])('without %s the duel is complete: %s', (namespace, ok, warning) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The module goes missing after the registry was loaded, so the check has to look at the globals
  // anew on each call.
  Reflect.deleteProperty(shelf, namespace);
  expect(fightRegistry.assertRequiredDuelModules().ok).toBe(ok);
  expect(warn.mock.calls).toEqual([[warning]]);
  // Switching the warning off leaves the verdict as it was, and the count below stays at one.
  expect(fightRegistry.assertRequiredDuelModules({ warnOnMissing: false }).ok).toBe(ok);
  expect(warn).toHaveBeenCalledTimes(1);
});

test('a module is found by key and by name, with what it says of itself', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Describes itself in three ways: by a method that works, by a plain property instead of a
  // method, and by a method that throws. The last must yield an empty list and a warning rather
  // than break the registry.
  const hand = {
    getMetadata: () => ({ layer: 'hand' }),
    expectedDependencies: ['state'],
    getExpectedExports() {
      throw new Error('broken');
    },
  };
  shelf.VeskDuelHand = hand;
  expect([fightRegistry.getModule('hand'), fightRegistry.getModule('VeskDuelHand')]).toEqual([hand, hand]);
  expect([fightRegistry.hasModule(''), fightRegistry.getModule('foot')]).toEqual([false, null]);
  const { hand: entry } = fightRegistry.getFightModuleRegistry({ refresh: false });
  expect(entry).toMatchObject({
    metadata: { layer: 'hand' },
    expectedExports: [],
    expectedDependencies: ['state'],
  });
  // The entry only describes the module. The object itself is reached through getModule.
  expect(entry).not.toHaveProperty('module');
  expect(warn.mock.lastCall?.[0]).toBe('[VeskFight] Unable to read expectedExports from duel module.');
});
