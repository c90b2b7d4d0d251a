// The reports on how card templates and actions line up, and the module's published form.

import { beforeEach, expect, test } from 'vitest';
import { duelCardTemplate as cards } from '../../../../game/duel/facades/card-template.ts';
import { state } from '../../../../game/state/state.ts';

/**
 * The clean case from which the broken ones are derived. Its weight of 0 passes the audit, so zero
 * does not count as a missing field.
 */
const face = {
  cardId: 'card_a',
  actionId: 'a',
  name: '甲',
  cardType: 'basic',
  apCost: 1,
  ceCostMode: 'none',
  tags: ['体术'],
  rarity: 'common',
  weight: 0,
  contexts: ['normal'],
  effectSummary: '一句话。',
  risk: 'low',
  status: 'CANDIDATE',
};
const action = { id: 'a', label: '甲', risk: 'low' };

// Bindings and loaded rules outlive a test, so both are reset before each one.
beforeEach(() => {
  cards.clearBindings();
  state.duelCardTemplateRules = null;
});

test('a document that matches its actions has no drift', () => {
  expect(
    cards.auditDuelCardTemplateDrift({ cards: [face], actionRules: { templates: [action] } }),
  ).toMatchObject({
    ok: true,
    result: 'NO_BLOCKING_DRIFT',
    coverage: { matchedActionIds: ['a'], actionTemplateTotal: 1 },
    blockingDrift: [],
  });
});

test('every kind of drift is named, in a fixed order', () => {
  // A name of blanks counts as missing, and the forbidden key is reported although its value is
  // null: its presence is enough.
  const broken = { ...face, actionId: 'gone', name: ' ', effects: null, status: 'DRAFT' };
  // Three equal faces yield one duplicate entry per id, not one per copy. The actions come from
  // both lists of the domain profile; "b" has no card, so 1 of 2 actions falls back, a ratio of
  // 0.5 against the allowed 0.05.
  const report = cards.auditDuelCardTemplateDrift({
    cards: [face, face, face, broken],
    domainRules: { profiles: [{ domainActions: [action], opponentActions: [{ id: 'b', label: '乙' }] }] },
  });
  expect(report.blockingDrift).toEqual([
    { type: 'missing_template', actionId: 'b', name: '乙' },
    { type: 'orphan_template', actionId: 'gone', cardId: 'card_a' },
    { type: 'duplicate_cardId', cardId: 'card_a' },
    { type: 'duplicate_actionId', actionId: 'a' },
    { type: 'missing_field', cardId: 'card_a', field: 'name' },
    { type: 'forbidden_field', cardId: 'card_a', field: 'effects' },
    { type: 'status_not_candidate', cardId: 'card_a', status: 'DRAFT' },
    { type: 'fallback_overuse', fallbackCount: 1, fallbackRatio: 0.5, maxFallbackRatio: 0.05 },
  ]);
  expect(report).toMatchObject({ ok: false, result: 'DRIFT_FOUND' });
});

// The differing risk is listed as a mapping and does not block. The empty contexts appear twice,
// as a gap there and as a missing field that does block.
test('another risk is worth a look and no drift', () => {
  const jackpot = { ...face, cardType: 'jackpot', contexts: [], risk: 'high' };
  const report = cards.auditDuelCardTemplateDrift({ cards: [jackpot], actionRules: { templates: [action] } });
  expect(report.highRiskMappings.map(({ type }) => type)).toEqual(['risk_mismatch', 'context_gap']);
  expect(report.blockingDrift).toEqual([{ type: 'missing_field', cardId: 'card_a', field: 'contexts' }]);
});

// The same locked card is skipped when it comes from the loaded rules and found when the caller
// passes the list.
test('the strict lookup makes nothing up, and sees locked cards only in a given list', () => {
  const locked = { ...face, playableInHandBeta: false };
  state.duelCardTemplateRules = { cards: [locked] };
  expect(cards.getDuelCardTemplateForActionStrict({ id: 'a' })).toEqual({
    found: false,
    reason: 'missing_card_template',
    actionId: 'a',
    template: null,
  });
  expect(cards.getDuelCardTemplateForActionStrict({ id: 'a' }, { cards: [locked] }).found).toBe(true);
});

// Eighteen of twenty actions have a card, so 2 / 20 = 0.1 fall back. That exceeds the default
// limit but not a limit of exactly 0.1. An empty call has no actions to divide by and must not
// count as over.
test('the threshold for made-up faces is strict', () => {
  const actions = Array.from({ length: 20 }, (_, index) => ({ id: index < 18 ? 'a' : `b${index}` }));
  const stats = (options = {}) =>
    cards.getDuelCardTemplateFallbackStats(actions, { cards: [face], ...options });
  expect(stats()).toMatchObject({ fallbackCount: 2, fallbackRatio: 0.1, overThreshold: true });
  expect(stats({ maxFallbackRatio: 0.1 }).overThreshold).toBe(false);
  expect(cards.getDuelCardTemplateFallbackStats()).toMatchObject({ totalActions: 0, overThreshold: false });
});

test('a bound override changes what is looked up, not what the module does', () => {
  const other = () => 'other';
  // Taken before the override is bound, to show afterwards that the module's own function was not
  // replaced.
  const own = cards.getDuelCardTemplateIndex;
  expect(cards.get('getDuelCardTemplateIndex')).toBe(own);
  cards.bind('getDuelCardTemplateIndex', other);
  expect(cards.getBinding('getDuelCardTemplateIndex')).toBe(other);
  expect(cards.getDuelCardTemplateIndex).toBe(own);
  // The list covers 39 names although one was bound here, so adding or removing a listed name
  // means changing this number. Asking without a name gives false.
  expect([cards.hasBinding(), Object.keys(cards.listBindings()).length]).toEqual([false, 39]);
  expect(cards.hasBinding('getTea')).toBe(false);
  expect(() => cards.bind('getDuelCardTemplateIndex', 4)).toThrow(
    'VeskDuelCardTemplate.getDuelCardTemplateIndex must be a function.',
  );
  // An unknown name throws on get, while hasBinding merely answers false.
  expect(() => cards.get('getTea')).toThrow('VeskDuelCardTemplate cannot bind unexpected export: getTea');
});

test('the cards read the loaded documents, whatever is lent to them', () => {
  // Both functions are taken off the object first, so they have to work without it as their
  // receiver.
  const { getDuelCardTemplateRules, getDuelCardCopyRules } = cards;
  state.duelCardTemplateRules = { cards: [face] };
  // Known names are accepted even with an unusable value, here an object in place of a function,
  // and the lookups still read the loaded state.
  cards.registerDependencies({
    getDuelCardTemplateRules,
    getDuelCardCopyRules: {},
  });
  expect(getDuelCardTemplateRules()).toEqual({ cards: [face] });
  expect(getDuelCardCopyRules()).toMatchObject({ copy: [] });
  // An unknown name is rejected even when a known one comes with it.
  expect(() => cards.registerDependencies({ state: {}, tea: 1 })).toThrow(
    'VeskDuelCardTemplate received unexpected dependency: tea',
  );
});
