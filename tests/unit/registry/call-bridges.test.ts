/*
 * Fixes the order in which the two call bridges search a module for a function, and the errors
 * they give when the search fails. The modules are put on globalThis under the names that the
 * bridges look up at each call, so a test can swap one between two calls. The slots are deleted
 * after each test, because the cases for an unloaded module depend on finding them empty.
 */
import { afterEach, expect, test } from 'vitest';
import {
  callDuelHandImplementation,
  callSiteModuleImplementation,
} from '../../../game/registry/call-bridges.ts';
import { createBindingRing } from '../../../game/registry/facade.ts';

const shelf = globalThis as unknown as Record<string, unknown>;
afterEach(() => {
  for (const name of ['VeskCharacter', 'VeskDuelHand']) Reflect.deleteProperty(shelf, name);
});

/**
 * Each source answers with its own word, so the result of a call tells where the function came
 * from.
 */
const ring = createBindingRing({ namespace: 'VeskCharacter', expectedExports: ['grade'], self: () => null });
ring.bind('grade', (score: number) => `bound ${score}`);
const helpers = {
  getHelper(name: string) {
    if (name === 'grade') return (score: number) => `helper ${score}`;
    // An unknown helper throws here instead of giving undefined. In the case of 'height' below,
    // the bridge must get past this error, since the message expected there is the ring's.
    throw new Error('no such helper');
  },
};

// The rows take away one source after another: first the member, then the helper by way of
// hasHelper, while the last drops get from the ring.
test.each<[string, unknown, unknown]>([
  ['a member before a helper', { ...ring, ...helpers, grade: () => 'member' }, 'member'],
  ['a helper before a binding', { ...ring, ...helpers }, 'helper 7'],
  ['a binding when the helper is denied', { ...ring, ...helpers, hasHelper: () => false }, 'bound 7'],
  ['a binding by its other name', { ...ring, get: undefined }, 'bound 7'],
])('a site call finds %s', (_what, module, answer) => {
  shelf.VeskCharacter = module;
  expect(callSiteModuleImplementation('VeskCharacter', 'grade', [7])).toBe(answer);
});

test('a site call that finds nothing says what is missing', () => {
  const call = (name: string) => () => callSiteModuleImplementation('VeskCharacter', name);
  expect(call('grade')).toThrow('VeskCharacter must be loaded before app; check index script order.');
  shelf.VeskCharacter = { ...ring, ...helpers };
  expect(call('height')).toThrow('VeskCharacter cannot bind unexpected export: height');
  shelf.VeskCharacter = {};
  expect(call('height')).toThrow(
    'VeskCharacter.height must be exposed as a function before app can call height.',
  );
});

test('a duel call needs the facade, then takes the function it was given, then what the facade answers', () => {
  const direct = (side: string) => `direct ${side}`;
  // The direct function is at hand and still not called, because the presence of the facade is
  // checked first.
  expect(() => callDuelHandImplementation('pick', ['left'], direct)).toThrow('VeskDuelHand must be loaded');
  shelf.VeskDuelHand = { get: () => (side: string) => `answered ${side}` };
  expect(callDuelHandImplementation('pick', ['left'], direct)).toBe('direct left');
  expect(callDuelHandImplementation('pick', ['left'], undefined)).toBe('answered left');
  shelf.VeskDuelHand = { pick: (side: string) => `member ${side}` }; // replaced: the next call sees it
  expect(callDuelHandImplementation('pick', ['left'])).toBe('member left');
});
