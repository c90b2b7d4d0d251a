// How the hand asks pool, gate and price. The three stand in here, so that it can be seen what they are asked.
import { beforeEach, expect, test, vi } from 'vitest';
import {
  getCachedDuelActionPool,
  getCeCost,
  getDuelHandCardViewModel,
  wrapActionAsCandidate,
} from '../../../../game/duel/hand/cards/offers.ts';
import type { DuelAction, DuelResource } from '../../../../game/duel/types.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

vi.mock('../../../../game/duel/pool/pool.ts', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // Each call returns a new array, so toBe can tell a kept pool from a rebuilt one.
  buildDuelActionPool: () => [{ id: 'fist' }],
}));
vi.mock('../../../../game/duel/gates/costs.ts', () => ({ getDuelActionCost: () => 30 }));
vi.mock('../../../../game/duel/gates/availability.ts', () => ({
  getDuelActionAvailability: (action: DuelAction, actor: DuelResource) => {
    // The override passes at any CE; without it the actor needs 30.
    const available = Boolean(action.zeroCeCostOverride) || actor.ce >= 30;
    return { available, reason: available ? '' : '咒力不足', costCe: 30 };
  },
}));

beforeEach(loadShippedDuel);

function duel() {
  const battle = shippedBattle('tahlix_brenvoch_velin', 'gorvash_dalvreth_tresholt');
  return { battle, sorcerer: battle.resourceState.p1, hunter: battle.resourceState.p2 };
}

test('the pool is built anew for a change of CE that shows, and for a new turn', () => {
  const { battle, sorcerer, hunter } = duel();
  const poolAt = (ce: number) => getCachedDuelActionPool(Object.assign(sorcerer, { ce }), hunter, battle);
  const first = poolAt(40);
  // To one decimal 39.96 still reads 40, so the same array returns; 39.9 reads differently.
  expect(poolAt(39.96)).toBe(first);
  const second = poolAt(39.9);
  expect(second).not.toBe(first);
  // CE stays at 39.9 here, so only the round can cause the rebuild.
  battle.round += 1;
  expect(poolAt(39.9)).not.toBe(second);
});

test('a tool is gated and priced as free for a fighter without cursed energy, and for him alone', () => {
  const { battle, sorcerer, hunter } = duel();
  const tool = { id: 'cursed_tool_combo' };
  const offer = wrapActionAsCandidate(tool, hunter, sorcerer, battle);
  expect(offer).toMatchObject({ available: true, ceCost: 0, costCe: 0 });
  // The offer holds the caller's own object, without a free-price mark written on it.
  expect(offer.action).toBe(tool);
  const prices = [
    getCeCost(tool, hunter, battle),
    getCeCost(tool, sorcerer, battle),
    getCeCost({ ...tool, costCe: 7 }, sorcerer, battle),
  ];
  expect(prices).toEqual([0, 30, 7]);
});

test('the view of a card that was dealt as playable follows its holder', () => {
  const { battle, sorcerer, hunter } = duel();
  const card = wrapActionAsCandidate({ id: 'fist' }, sorcerer, hunter, battle);
  // The offer keeps the verdict of its dealing, while the view asks the gate again: 10 is below
  // 30.
  sorcerer.ce = 10;
  expect(card.available).toBe(true);
  expect(getDuelHandCardViewModel(card, sorcerer, hunter, battle)).toMatchObject({
    selectionStatus: 'blocked',
    availabilityMessage: '咒力不足',
  });
});
