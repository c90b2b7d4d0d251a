/*
 * Asks the server over HTTP which cards the computer should play in a duel, and checks the order
 * of the ids in its answer. Each case puts a hand together from a few cards with plain defaults
 * and changes the request where it needs to. The first table holds hands that can be played, the
 * second requests that are refused. No case depends on an earlier one, so a single server does for
 * all.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.stop());

const fighter = { hp: 500, maxHp: 500, ce: 100, maxCe: 100, domainActive: false, domainAccess: true };
const plain = { type: '', text: '', ceCost: 0, available: true, risk: 'low', summon: false };
/**
 * The changes come last, so they win over the defaults.
 */
const card = (id: string, changes: object) => ({ id, ...plain, damage: 0, block: 0, healing: 0, ...changes });

const ask = (candidates: unknown, changes: object = {}) =>
  server.ask('/api/duel-cpu-plan', {
    difficulty: 'hard',
    maxSelections: 3,
    actor: fighter,
    opponent: fighter,
    candidates,
    ...changes,
  });

/**
 * Together they cost 90 of the 100 energy and take 90, so all three fit into one turn. The heavy
 * blow costs the whole 100 and takes 60.
 */
const blows = [40, 30, 20].map((damage) => card(`blow${damage}`, { damage, ceCost: 30 }));
const opening = card('domain_expand', { damage: 12 });
/**
 * Printed as 16, but the text promises 18 more in the next turn. That makes 34, which places it
 * between the blows of 40 and 30; by the printed number alone it comes last.
 */
const needle = card('needle', { damage: 16, text: '命中后对方下一回合再失去 18 点体势。' });

// Each row is a name, the hand, the changes to the request and the ids in order. The list may be
// longer than the three picks of a turn, as further cards can follow as a reserve.
it.each<[string, object[], object, string[]]>([
  [
    'takes three lesser blows over one that eats all its energy',
    [card('heavy', { damage: 60, ceCost: 100 }), ...blows],
    {},
    ['blow40', 'blow30', 'blow20', 'heavy'],
  ],
  [
    'guards, and does so first, where that saves more than a blow takes',
    [...blows, card('guard', { block: 60 })],
    {},
    ['guard', 'blow40', 'blow30', 'blow20'],
  ],
  ['plays a critical card alone', [...blows, card('all', { damage: 200, risk: 'critical' })], {}, ['all']],
  [
    'counts on no other card beside one that must be used alone',
    [...blows, card('full', { block: 52, text: '防御 单独使用' })],
    {},
    ['blow40', 'blow30', 'blow20'],
  ],
  ['opens its domain beside three blows', [...blows, opening], {}, [opening, ...blows].map(({ id }) => id)],
  [
    'names the next best behind a full hand, for a card that the page refuses',
    [...blows, card('blow10', { damage: 10 })],
    {},
    ['blow40', 'blow30', 'blow20', 'blow10'],
  ],
  [
    'asks for a verdict behind the evidence',
    ['request_verdict', 'present_evidence', 'press_charge'].map((id) => card(id, {})),
    { difficulty: 'easy' },
    ['present_evidence', 'press_charge', 'request_verdict'],
  ],
  ['reads what a card promises', [...blows, needle], {}, ['blow40', 'needle', 'blow30', 'blow20']],
  [
    'goes by the printed numbers on the easy level',
    [...blows, needle],
    { difficulty: 'easy' },
    ['blow40', 'blow30', 'blow20', 'needle'],
  ],
  [
    'remembers on the hard level what a card has brought, whatever it promises',
    [card('desperate_burst', { damage: 300 }), ...blows],
    {},
    ['blow40', 'blow30', 'blow20', 'desperate_burst'],
  ],
  [
    'remembers nothing below it',
    [card('desperate_burst', { damage: 300 }), ...blows],
    { difficulty: 'normal' },
    ['desperate_burst', 'blow40', 'blow30', 'blow20'],
  ],
])('%s', async (_name, candidates, changes, actionIds) => {
  // The ids have to match in number and order, so a card too many fails as well.
  expect(await ask(candidates, changes)).toMatchObject({ status: 200, body: { ok: true, actionIds } });
});

// The status tells the kinds of refusal apart: 422 for a sound request without a playable card,
// here one unavailable and one that costs 101 of 100 energy, 400 for a wrong shape, and 413 for
// too much of something, such as 21 cards, 4 picks or a text of 800 characters.
it.each<[string, unknown, number, object?]>([
  ['nothing can be played', [card('shut', { available: false }), card('dear', { ceCost: 101 })], 422],
  ['a card has no numbers', [card('odd', { damage: 'much' })], 400],
  ['the cards are no list', 'all', 400],
  ['no hand holds so many cards', Array(21).fill(card('one', {})), 413],
  ['no turn has so many picks', blows, 413, { maxSelections: 4 }],
  ['a text never ends', [card('long', { text: '对方'.repeat(400) })], 413],
])('refuses when %s', async (_name, candidates, status, changes) => {
  expect(await ask(candidates, changes)).toMatchObject({ status, body: { ok: false } });
});
