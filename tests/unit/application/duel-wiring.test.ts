/*
 * Checks that the duel facades, plain objects on globalThis, are handed the functions and values
 * they depend on. Before each test every name gets a stub that writes what it is given into
 * received; a test calls registerDuelModuleBoundaries and looks there. Stubs must be changed
 * before that call, because the wiring reads them while it runs. The globals and state.duelBattle
 * outlive a test, so afterEach removes them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  buildDuelDomainProfilesAdapter,
  registerDuelModuleBoundaries,
} from '../../../client/application/duel-wiring.ts';
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { state } from '../../../game/state/state.ts';
import { newBattle } from '../duel/battle.ts';

const shelf = globalThis as unknown as Record<string, Record<string, unknown>>;
const names = [
  'VeskDuelResource',
  'VeskDuelActions',
  'VeskDuelCardTemplate',
  'VeskDuelHand',
  'VeskDuelFeedback',
  'VeskDuelEndCondition',
  'VeskDuelDomainResponse',
  'VeskDuelDomainProfile',
  'VeskDuelRuleSubphase',
];
let received: Record<string, Record<string, unknown>> = {};

beforeEach(() => {
  received = {};
  for (const name of names)
    shelf[name] = {
      metadata: { scriptType: 'classic' },
      registerDependencies: (dependencies: Record<string, unknown>) => {
        received[name] = dependencies;
      },
    };
  // The wiring of VeskDuelActions fails without these ids, so the default stubs have to include
  // them.
  Object.assign(shelf.VeskDuelDomainResponse ?? {}, { DUEL_DOMAIN_RESPONSE_ACTION_IDS: new Set(['clash']) });
});
afterEach(() => {
  for (const name of [...names, 'VeskBattleDataDirect']) Reflect.deleteProperty(shelf, name);
  state.duelBattle = null;
});

/**
 * Getters are called without arguments and constants returned as they are, so tests need not know
 * which kind a facade was lent.
 */
const call = (facade: string, name: string): unknown => {
  const lent = received[facade]?.[name];
  return typeof lent === 'function' ? lent() : lent;
};

test('the facades get live views of the state, constants, and each other’s operations', () => {
  Object.assign(shelf.VeskDuelCardTemplate ?? {}, { buildDuelCardViewModel: () => 'card' });

  registerDuelModuleBoundaries();
  // Set only after the wiring, so the round can be 3 below only if the getter reads the state when
  // it is called.
  state.duelBattle = newBattle({ round: 3 });

  // Keys keep the order of insertion, so this is also the order of the handover: the domain
  // profile precedes the domain response. VeskDuelEndCondition is absent because it is checked but
  // receives nothing.
  expect(Object.keys(received)).toEqual([
    'VeskDuelResource',
    'VeskDuelActions',
    'VeskDuelCardTemplate',
    'VeskDuelHand',
    'VeskDuelFeedback',
    'VeskDuelDomainProfile',
    'VeskDuelDomainResponse',
    'VeskDuelRuleSubphase',
  ]);
  expect(call('VeskDuelRuleSubphase', 'getCurrentDuelBattle')).toMatchObject({ round: 3 });
  expect(call('VeskDuelFeedback', 'getAppBuildVersion')).toBe(APP_BUILD_VERSION);
  expect(call('VeskDuelHand', 'buildDuelCardViewModel')).toBe('card');
  expect(call('VeskDuelActions', 'DUEL_DOMAIN_RESPONSE_ACTION_IDS')).toEqual(new Set(['clash']));
});

test('the cards read the document that is loaded, an empty one before', () => {
  registerDuelModuleBoundaries();
  const read = () => call('VeskDuelCardTemplate', 'getDuelCardTemplateRules');
  expect(read()).toMatchObject({ schema: 'vesk-battle-runtime-card-templates', cards: [] });
  state.duelCardTemplateRules = { version: '7' };
  expect(read()).toEqual({ version: '7' });
  // afterEach resets only the battle, so these rules would otherwise reach the later tests.
  state.duelCardTemplateRules = null;
});

test('nothing is handed over while a facade is missing', () => {
  // The missing facade is the one wired last. That nothing was received shows that all are looked
  // for before the first handover.
  Reflect.deleteProperty(shelf, 'VeskDuelRuleSubphase');
  expect(registerDuelModuleBoundaries).toThrow(
    'VeskDuelRuleSubphase must be loaded before app; check index script order.',
  );
  expect(received).toEqual({});
});

test('an end condition of another kind stops the wiring halfway', () => {
  shelf.VeskDuelEndCondition = {};
  expect(registerDuelModuleBoundaries).toThrow(
    'VeskDuelEndCondition must be loaded as a classic script before app.',
  );
  // The five facades up to VeskDuelFeedback already have their dependencies, since the end
  // condition is checked after them; a failed wiring is not undone.
  expect(Object.keys(received)).toHaveLength(5);
});

test('the actions need the ids of the domain responses, unless they take nothing', () => {
  shelf.VeskDuelDomainResponse = {};
  expect(registerDuelModuleBoundaries).toThrow(
    'VeskDuelDomainResponse.DUEL_DOMAIN_RESPONSE_ACTION_IDS must be loaded before app.',
  );
  // Without registerDependencies the actions receive nothing, so the ids, still absent here, are
  // not asked for.
  shelf.VeskDuelActions = {};
  expect(registerDuelModuleBoundaries).not.toThrow();
});

test('a domain facade may be configured instead; the others may not', () => {
  const configure = (dependencies: Record<string, unknown>) => {
    received.configured = dependencies;
  };
  shelf.VeskDuelDomainProfile = { configure };
  // Both stubs share one configure, and the rule subphase comes later in the order. If it were
  // called too, its dependencies would replace those of the domain profile in received.configured.
  shelf.VeskDuelRuleSubphase = { configure };
  registerDuelModuleBoundaries();
  expect(received.configured).toHaveProperty('getDuelDomainProfilesData');
});

test('the domains pass through the battle data layer', () => {
  expect(() => buildDuelDomainProfilesAdapter({})).toThrow(
    'Canonical battle-domain runtime adapter is unavailable.',
  );
  shelf.VeskBattleDataDirect = { buildBattleDomainRuntimeProfiles: (domains: object) => ({ domains }) };
  expect(buildDuelDomainProfilesAdapter({ a: 1 })).toEqual({ domains: { a: 1 } });
});
