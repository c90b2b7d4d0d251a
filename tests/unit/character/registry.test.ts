/*
 * Checks the registry that gathers the character functions, first as the program fills it and then
 * on fresh instances. It keeps two kinds: bindings, whose names are fixed in advance and must all
 * be there, and helpers, which modules bring under names of their own. Helpers also become
 * properties of the registry itself. The order of registration matters, because a name that is
 * already taken there is not overwritten.
 */
import '../../../game/authoring/index.ts';
import { expect, test } from 'vitest';
import { character } from '../../../game/character/index.ts';
import { createCharacterRegistry } from '../../../game/character/registry.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

const fight = () => 'fight';

test('the module set publishes every helper under its own name', () => {
  expect(lookUp('VeskCharacter')).toBe(character);
  expect(character.listHelperModules().map(({ id, exports }) => [id, exports.length])).toEqual([
    ['character-profile', 24],
    ['character-strength', 27],
    ['character-export-import', 12],
    ['custom-character-v3', 18],
  ]);
  // The property and getHelper must give the same function, so this also fails when two modules
  // bring different helpers under one name.
  for (const { exports } of character.listHelperModules())
    for (const name of exports) expect(character).toHaveProperty(name, character.getHelper(name));
});

test('only when all thirteen functions are bound is the registry complete', () => {
  const registry = createCharacterRegistry();
  const names = registry.getExpectedExports();
  expect(registry.validateRequiredExports({})).toEqual({ ok: false, missing: names, checked: names });
  // Leaves out the first name alone, so the error below must name exactly that one.
  for (const name of names.slice(1)) registry.bind(name, fight);
  expect(registry.hasBinding()).toBe(false);
  expect(() => registry.assertRequiredExports()).toThrow(
    'VeskCharacter missing required exports: getDuelCharacterCards',
  );
  // Initialising adds to the earlier bindings; otherwise the other twelve would now be missing.
  registry.initialize({ exports: { getDuelCharacterCards: fight } });
  expect([registry.hasBinding(), registry.assertRequiredExports()]).toEqual([true, true]);
  // Asking about a name outside the fixed list throws rather than answering false, so a misspelled
  // name shows at once.
  expect(() => registry.hasBinding('fight')).toThrow('VeskCharacter cannot bind unexpected export: fight');
});

test('of two helpers with one name the first stays; the listing shows the newer module', () => {
  const registry = createCharacterRegistry();
  registry.registerHelperModule('a', { fight, note: 'no function' });
  registry.registerHelperModule('a', { fight: () => 'newer', flee: fight }, { layer: 'new' });
  // The two ways to a helper part here: the property keeps the function that came first, getHelper
  // returns the one registered last.
  expect(registry).toHaveProperty('fight', fight);
  expect(registry.getHelper('fight')()).toBe('newer');
  // A second registration under the same id replaces the entry in the listing, so one module is
  // listed and not two.
  expect(registry.listHelperModules()).toMatchObject([{ id: 'a', layer: 'new', exports: ['fight', 'flee'] }]);
  expect(() => registry.getHelper('hide')).toThrow('VeskCharacter helper is not registered: hide');
  expect(() => registry.registerHelperModule(' ', {})).toThrow('VeskCharacter helper module id is required.');
});

test('helpers that came before the registry move in', () => {
  // Modules may have left their helpers on a plain object before the registry existed. The
  // registry takes them in and drops the waiting list, while other fields such as motto stay.
  const earlier = { motto: '早', __pendingHelperModules: [{ id: 'early', exports: { fight } }] };
  const registry = createCharacterRegistry(earlier);
  expect(registry).toMatchObject({ motto: '早', fight });
  expect(registry).not.toHaveProperty('__pendingHelperModules');
  expect(registry.listHelperModules()).toMatchObject([{ id: 'early', behavior: 'pure-helper' }]);
});
