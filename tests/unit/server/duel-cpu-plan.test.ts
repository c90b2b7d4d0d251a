import { afterAll, beforeAll, expect, it } from 'vitest';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.stop());

const fighter = { hp: 500, maxHp: 500, ce: 100, maxCe: 100, domainActive: false, domainAccess: true };
const plain = { ceCost: 0, available: true, risk: 'low', damage: 0, block: 0, healing: 0, hitRate: 1 };
const roles = { domain: false, domainExpand: false, functional: false, summon: false };
const card = (id: string, changes: object) => ({ id, text: '', ...plain, ...roles, ...changes });

const ask = (candidates: unknown, changes: object = {}) =>
  server.ask('/api/duel-cpu-plan', {
    ...{ difficulty: 'hard', maxSelections: 3, actor: fighter, opponent: fighter, candidates },
    ...changes,
  });

const blows = [40, 30, 20].map((damage) => card(`blow${damage}`, { damage, ceCost: 30 }));

it.each<[string, object[], object, string[]]>([
  [
    'takes three lesser blows over one that eats all its energy',
    [card('heavy', { damage: 60, ceCost: 100 }), ...blows],
    {},
    ['blow40', 'blow30', 'blow20'],
  ],
  ['plays two cards on the easy level', blows, { difficulty: 'easy' }, ['blow40', 'blow30']],
  [
    'guards first when it is low',
    [...blows, card('guard', { block: 12 })],
    { actor: { ...fighter, hp: 100 } },
    ['guard', 'blow40', 'blow30'],
  ],
  ['plays a critical card alone', [...blows, card('all', { damage: 200, risk: 'critical' })], {}, ['all']],
  [
    'counts on no other card beside one that must be used alone',
    [...blows, card('full', { block: 52, text: '防御 单独使用' })],
    {},
    ['blow40', 'blow30', 'blow20'],
  ],
  ['answers a domain with a domain', [...blows, card('expand', { domainExpand: true })], {}, ['expand']],
])('%s', async (_name, candidates, changes, actionIds) => {
  expect(await ask(candidates, changes)).toMatchObject({ status: 200, body: { ok: true, actionIds } });
});

it.each<[string, unknown, number]>([
  ['nothing can be played', [card('shut', { available: false }), card('dear', { ceCost: 101 })], 422],
  ['a card has no numbers', [card('odd', { damage: 'much' })], 400],
  ['the cards are no list', 'all', 400],
])('refuses when %s', async (_name, candidates, status) => {
  expect(await ask(candidates)).toMatchObject({ status, body: { ok: false } });
});
