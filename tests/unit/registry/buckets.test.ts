/*
 * Checks how a bucket registry stores, finds and refuses things, and what survives when it is
 * started again. Each test builds its own shop through createShop, so the contents of buckets
 * never pass from one test to the next. What could pass is the slot on globalThis where a
 * submodule is published, and the test that fills it also empties it.
 */
import { expect, test } from 'vitest';
import { createBucketRegistry } from '../../../game/registry/buckets.ts';

const shelf = globalThis as unknown as Record<string, unknown>;

function createShop() {
  const registry = createBucketRegistry({
    namespace: 'VeskShop',
    kind: 'shop',
    metadata: { layer: 'shop-boundary' },
    defaultRegistries: ['clients', 'till'],
    directory: 'clients',
    submodules: [{ key: 'cash', namespace: 'VeskCashDesk', file: 'modules/shop/cash', registry: 'till' }],
  });
  // initialize hands back the registry, which is what lets the tests chain register and further
  // starts.
  return registry.initialize();
}

test('a submodule stands in its own bucket and in the directory, and is found by key and by name', () => {
  const shop = createShop();
  const desk = { open: true };
  shelf.VeskCashDesk = desk;
  expect(shop.listSubmodules()).toMatchObject([{ key: 'cash', registered: true }]); // found where it is published

  // Only the name is given, so the object is taken from the global slot. The slot is deleted right
  // after, and the lookups below can then succeed only from the buckets.
  shop.registerSubmodule('VeskCashDesk');
  Reflect.deleteProperty(shelf, 'VeskCashDesk');

  // In its own bucket the submodule lies under 'api', in the directory under its key.
  expect(shop.get('till', 'api')).toBe(desk);
  expect(shop.get('clients', 'cash')).toBe(desk);
  expect(shop.getSubmodule('cash')).toBe(desk);
  expect(shop.getSubmodule('garden')).toBeNull();
});

test('a second start keeps what the buckets hold and forgets the options of the first', () => {
  const shop = createShop().register('till', 'coins', 12);
  // The registries option is poured into the buckets and left out of the remembered options, so
  // only currency comes back.
  shop.initialize({ currency: 'yen', registries: { clients: { regular: 'A' } } });
  expect(shop.getInitializeOptions()).toEqual({ currency: 'yen' });

  shop.initialize();

  expect(shop.getInitializeOptions()).toEqual({});
  expect(shop.get('till', 'coins')).toBe(12);
  expect(shop.get('clients', 'regular')).toBe('A');
});

test('a start with a bucket that is none keeps the options it had', () => {
  const shop = createShop().initialize({ currency: 'yen' });
  // The bad bucket must be found before the options are replaced, or 'won' would remain after a
  // start that failed.
  expect(() => shop.initialize({ currency: 'won', registries: { till: 7 } })).toThrow(
    "VeskShop: registry 'till' must be an object",
  );
  expect(shop.getInitializeOptions()).toEqual({ currency: 'yen' });
});

test('buckets have no keys but their own', () => {
  const shop = createShop();
  // Each of these names exists on Object.prototype, so a plain property lookup would find a
  // function where nothing was registered.
  expect(shop.get('till', 'constructor')).toBeNull();
  expect(shop.hasRegistry('toString')).toBe(false);
  shop.registerRegistry('extra', { visible: 1 });
  expect(shop.get('extra', 'hasOwnProperty')).toBeNull();
});

test.each<[string, (shop: ReturnType<typeof createShop>) => unknown, string]>([
  ['no name', (shop) => shop.getRegistry(''), 'registry name must be a non-empty string'],
  ['an unknown bucket', (shop) => shop.get('attic', 'box'), "missing registry 'attic'"],
  ['no key', (shop) => shop.register('till', '', 1), 'registry key must be a non-empty string'],
  ['a stranger', (shop) => shop.registerSubmodule('garden', {}), "unknown shop submodule 'garden'"],
  ['a list', (shop) => shop.registerSubmodule('cash', []), "shop submodule 'cash' must be an object"],
  ['a false claim', (shop) => shop.assert(false), 'assertion failed'],
])('refuses %s', (_what, act, message) => {
  // Every row acts on a fresh shop, and toThrow with a string is content with a part of the
  // message.
  expect(() => act(createShop())).toThrow(`VeskShop: ${message}`);
});
