// The facades' two rings, and the one wiring that fills them.
import { afterEach, expect, test, vi } from 'vitest';
import { createDuelFacade, inCurrentBattle } from '../../../../game/duel/facades/maker.ts';
import { duelResource } from '../../../../game/duel/facades/resource.ts';
import {
  FACADES,
  listMissingDuelServices,
  registerDuelModuleBoundaries,
} from '../../../../game/duel/facades/wiring.ts';
import { initializeDuelResourceState } from '../../../../game/duel/resources/resource.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { DUEL_FACADES } from '../../../../game/registry/call-bridges.ts';
import { lookUp } from '../../../../game/registry/namespaces.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel, shippedCard } from '../shipped.ts';

// The wiring and the battle in state are shared by the whole module, so each test hands both back
// as it found them. Globals come first: the wiring throws while a facade is stubbed away, and a
// throw here would leave the services cleared by a test unlent for the next one.
afterEach(() => {
  vi.unstubAllGlobals();
  registerDuelModuleBoundaries();
  state.duelBattle = null;
});

test('the shipped duel is published, lacks nothing, and lets two fighters enter', () => {
  loadShippedDuel();
  // toEqual on lists also compares order, so the facades have to stand in the same order as the
  // names in the registry.
  expect(FACADES.map(({ namespace }) => namespace)).toEqual(DUEL_FACADES);
  // Identity is asked for, not likeness: a lookup that gave a copy would keep its own set of lent
  // services.
  for (const facade of FACADES) expect(lookUp(facade.namespace)).toBe(facade);
  expect(listMissingDuelServices()).toEqual([]);
  const left = newFighter('left', { flags: ['topDomain'], domainProfile: '领域展开' });
  const { p1, p2 } = initializeDuelResourceState(newBattle({ left }));
  // The left fighter brings the top domain flag and a domain text and gets a threshold of 82; the
  // right one is a plain fighter and gets 0.
  expect([p1.domain.threshold, p2.domain.threshold]).toEqual([82, 0]);
  expect(Object.isFrozen(shippedCard(state.battleCards?.cards[0]?.id ?? '').effect)).toBe(true);
});

test('what nobody lent is reported, and nothing stands in for it', () => {
  duelResource.clearDependencies();
  // A gap is reported as namespace, dot, service name. Asking for the same service directly gives
  // undefined and does not throw.
  expect(listMissingDuelServices()).toContain('VeskDuelResource.hasDuelDomainAccess');
  expect(duelResource.getDependency('hasDuelDomainAccess')).toBeUndefined();
});

test('nothing is lent while a facade is not published', () => {
  // Loading the module's wiring has already lent services, so they are cleared first; otherwise
  // the last check would find an old loan.
  duelResource.clearDependencies();
  vi.stubGlobal('VeskDuelHand', undefined);
  vi.stubGlobal('VeskDuelFeedback', undefined);
  // Two facades are absent, yet the error names just the first. That the resource facade still
  // lacks duelRankValue afterwards shows that the check for presence comes before this loan, so a
  // failed call does not leave it half wired.
  expect(registerDuelModuleBoundaries).toThrow(
    'VeskDuelHand must be loaded before app; check index script order.',
  );
  expect(duelResource.hasDependency('duelRankValue')).toBe(false);
});

/**
 * Both functions are told apart by identity; what they return is not looked at.
 */
const draw = (): string => 'own';
const other = (): string => 'other';
const plan = {
  namespace: 'Deck',
  metadata: { version: '1' },
  exports: { draw },
  helpers: { shuffle: other },
  dependencies: ['state', 'clamp'],
} as const;

test('a strict facade refuses what it does not know, and keeps what came before it', () => {
  const deck = createDuelFacade({ ...plan, manner: 'strict' });
  expect([deck.hasBinding(), deck.get('draw')]).toEqual([false, draw]);
  deck.register({ draw: other });
  // A registered function changes what get finds, while the property deck.draw stays the facade's
  // own.
  expect([deck.hasBinding(), deck.get('draw'), deck.draw]).toEqual([true, other, draw]);
  // shuffle is among the helpers, and a helper does not count as an export that can be fetched or
  // bound.
  expect(() => deck.get('shuffle')).toThrow('Deck cannot bind unexpected export: shuffle');
  expect(() => deck.bind('draw', 3)).toThrow('Deck.draw must be a function.');
  expect(() => deck.configure({ state: null, tea: 1, clamp: other })).toThrow(
    'Deck received unexpected dependency: tea',
  );
  // Keys are taken in order: state was stored before tea threw, and clamp was not reached. state
  // counts as present although its value is null.
  expect(deck.listDependencies()).toEqual({ state: true, clamp: false });
});

test('a lenient facade skips what it does not know, and wants functions', () => {
  const deck = createDuelFacade({ ...plan, manner: 'lenient', register: 'both', boundOnly: ['getBinding'] });
  // hasBinding accepts the facade's own export here, unlike in the strict manner, whereas
  // getBinding, listed under boundOnly, looks at registered functions alone and finds null.
  expect([deck.hasBinding('draw'), deck.hasBinding('tea'), deck.getBinding('draw')]).toEqual([
    true,
    false,
    null,
  ]);
  // One call takes exports and dependencies together. tea is unknown and clamp is null, so both
  // are passed over, while state may be a plain object.
  deck.register({ state: {}, tea: 1, clamp: null, draw: other });
  expect(deck.getMetadata()).toMatchObject({ boundExports: ['draw'], boundDependencies: ['state'] });
  // tea is left out of the answer because it is not a declared dependency, not because it is
  // there.
  expect(deck.missingDependencies(['clamp', 'tea'])).toEqual(['clamp']);
  expect(() => deck.get('tea')).toThrow("Deck: unexpected export 'tea'");
  expect(() => deck.getDependency('tea')).toThrow("Deck: unexpected dependency 'tea'");
  expect(() => deck.bindDependency('clamp', 1)).toThrow(
    new TypeError("Deck: binding 'clamp' must be a function"),
  );
});

test('a rule gets the running battle when its caller names none', () => {
  // The battle is the last parameter, and null is the answer when there is none. With round 2
  // running, 9 gives 7; a battle passed by the caller wins, so round 5 gives 4.
  const roundsUntil = inCurrentBattle((last: number, battle: DuelBattle) => last - battle.round, null);
  expect(roundsUntil(9)).toBeNull();
  state.duelBattle = newBattle({ round: 2 });
  expect([roundsUntil(9), roundsUntil(9, newBattle({ round: 5 }))]).toEqual([7, 4]);
});
