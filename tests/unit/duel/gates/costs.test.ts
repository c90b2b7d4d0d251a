/*
 * Checks what a card costs its holder in cursed energy and in HP. The first suites cover the
 * tactic, efficiency and exemptions, and then that a price already worked out is not worked out
 * again on top of itself. The last suite pays HP for real and compares the amount paid with what
 * is left.
 */
import { describe, expect, it } from 'vitest';
import {
  calculateDirectBattleCardSettlementWithTactics,
  getDuelActionCost,
} from '../../../../game/duel/gates/costs.ts';
import { applyDuelActionHpCost, getDuelActionHpCost } from '../../../../game/duel/gates/hp-cost.ts';
import { fitToHolder } from '../../../../game/duel/gates/patch-chain.ts';
import type { HeldCard } from '../../../../game/duel/types.ts';
import { newBattle, newFighter } from '../battle.ts';
import { fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { priced, seat } from './seat.ts';

loadShippedDuel();

const BALANCED = 0.95;
/**
 * A function and not a constant, so each test gets a battle of its own.
 */
const gifted = () =>
  seat(newBattle({ left: newFighter('left', { traits: ['六眼'], baseStats: { efficiency: 'SSS' } }) }));

describe('the price in cursed energy', () => {
  // A cursed tool is free, whatever the case or spacing of its tag, but the trial's gavel still
  // pays 20 × 0.95 = 19. A tool priced by a constitution costs that constitution's 20 and not the
  // printed 5.
  it.each<[string, HeldCard, number]>([
    ['a battle card, under the balanced tactic', priced(20), 19],
    ['a cursed tool', priced(20, { tags: ['CURSED_TOOL '] }), 0],
    ['the gavel of the court', priced(20, { cardType: '咒具', tags: ['bralvent_trial_owner'] }), 19],
    ['a loan from the arsenal', priced(20, { effects: { ysmeerArsenalFreeUse: true } }), 0],
    [
      'a tool that a constitution prices',
      priced(5, { tags: ['咒具'], specialConstitutionEffect: 'curse_positive_energy_shell' }),
      20,
    ],
    ['a card without cursed energy', { id: 'card', ceCost: 9, costType: 'zero_ce' }, 0],
  ])('of %s', (_what, card, price) => {
    const { actor, battle } = seat();
    expect(getDuelActionCost(card, actor, battle)).toBe(price);
  });

  it('falls with efficiency, but not on a battle card', () => {
    const { actor, battle } = gifted();
    expect(getDuelActionCost(priced(40), actor, battle)).toBe(40 * BALANCED);
    expect(getDuelActionCost({ id: 'card', ceCost: 40 }, actor, battle)).toBeLessThan(30);
  });

  it('is scaled by the tactic before it decides whether a blow is saturated', () => {
    const { actor, opponent, battle } = seat();
    const card = {
      id: 'card',
      effect: { damage: 10 },
      cost: { ce: 52, affectedByEfficiency: false },
      contexts: ['normal'],
      scaling: { highCeThreshold: 0.5 },
    };
    // 52 × 0.95 = 49.4; efficiency is switched off on this card, so the tactic alone moves the
    // price.
    const settled = calculateDirectBattleCardSettlementWithTactics(card, actor, opponent, battle);
    expect(settled).toMatchObject({
      cost: { ce: 49.4 },
      highCeActive: true,
      tacticModifiers: { ceCostScale: BALANCED },
    });
  });
});

describe('a card that is asked again costs the same', () => {
  // The factor is the offset, 2, because the multiplier of 0 adds nothing to it.
  const doubling = {
    tool: 'compute_action_value',
    params: { field: 'costCe', mode: 'multiply', offset: 2, multiplier: 0 },
  };

  it.each<[string, HeldCard]>([
    ['a printed price', priced(30)],
    ['a bare price', { id: 'card', ceCost: 30, risk: 'critical' }],
    ['a share of the pool', { id: 'card', cost: { ceRatio: 0.5 }, risk: 'critical' }],
    ['a price that the card works out', priced(30, { effectTools: [doubling] })],
  ])('with %s', (_what, card) => {
    const { ask, actor, opponent, battle } = gifted();
    const { costCe } = ask(card);
    expect(costCe).toBeGreaterThan(0);
    // The answer is written back onto the card, as a card from the pool carries it. Were it taken
    // for the printed price, the discounts would apply a second time.
    expect(ask({ ...card, costCe }).costCe).toBe(costCe);
    expect(ask(fitToHolder({ ...card, costCe }, actor, opponent, battle)).costCe).toBe(costCe);
  });

  it('with the six eyes counted once', () => {
    // 30 × 0.95 = 28.5, and × 0.9 for the eyes gives 25.65; counted twice they would give 23.085.
    // The doubling works on the reduced price, hence 51.3.
    expect(gifted().ask(priced(30)).costCe).toBe(25.65);
    expect(gifted().ask(priced(30, { effectTools: [doubling] })).costCe).toBe(51.3);
  });

  it('for every card of every fighter', () => {
    for (const id of fighterIds()) {
      const { pool, ask } = seat(shippedBattle(id, id));
      // Pool cards already carry a price and a reason, and asking the gate about them again must
      // confirm both.
      for (const card of pool())
        expect(ask(card), `${id}: ${card.id}`).toMatchObject({
          costCe: card.costCe,
          reason: card.unavailableReason,
        });
    }
  });
});

describe('the price in HP', () => {
  const pay = (params: object, when: object[] = []) => ({
    effectTools: [{ tool: 'pay_hp_cost', params, when }],
  });

  // Ratios are taken of 100 and not of the current 80 HP: 2 + 10 + 3 + 5 = 20. A nonlethal price
  // of 12 at 5 HP takes 4 and leaves 1; at 0.4 HP it takes nothing and does not lift the fighter
  // to 1.
  it.each<[string, number, Partial<HeldCard>, number, number]>([
    ['leaves 1 HP', 5, { selfHpCostFlat: 12 }, 4, 1],
    [
      'kills where the card says so',
      5,
      { effects: { selfHpCostFlat: 12, selfHpCostNonlethal: false } },
      5,
      0,
    ],
    ['kills where an effect says so', 5, pay({ amount: 12, nonlethal: false }), 5, 0],
    [
      'adds up its parts',
      80,
      { selfHpCostFlat: 2, selfHpCostRatio: 0.1, ...pay({ amount: 3, ratio: 0.05 }) },
      20,
      60,
    ],
    [
      'skips an effect whose condition fails',
      80,
      pay({ amount: 9 }, [{ source: 'self.hp', threshold: 90 }]),
      0,
      80,
    ],
    ['heals nobody', 0.4, { selfHpCostFlat: 12 }, 0, 0.4],
  ])('%s', (_what, hp, card, paid, left) => {
    const { actor, battle } = seat();
    actor.hp = hp;
    expect([applyDuelActionHpCost({ id: 'card', ...card }, actor, battle), actor.hp]).toEqual([paid, left]);
  });

  it('of a blood card is the technique’s, whatever the card prints', () => {
    const { actor, battle, pool } = seat(shippedBattle(bloodUser(), bloodUser()));
    const card = pool().find(({ bloodRuntime }) => bloodRuntime?.hpCost);
    if (!card) throw new Error('no blood card costs HP');
    const printed = { ...card, effects: { ...card.effects, selfHpCostFlat: 50 } };
    expect(getDuelActionHpCost(printed, actor, battle)).toBe(getDuelActionHpCost(card, actor, battle));
    // Without this line the comparison above would also pass if both prices were 0.
    expect(getDuelActionHpCost(card, actor, battle)).toBeGreaterThan(0);
  });
});

/**
 * Finds the first shipped fighter whose pool, against himself, holds a blood card. That card need
 * not cost HP, which is why the test looks for one that does and throws if there is none.
 */
function bloodUser(): string {
  return (
    fighterIds().find((id) =>
      seat(shippedBattle(id, id))
        .pool()
        .some((card) => card.bloodRuntime),
    ) ?? ''
  );
}
