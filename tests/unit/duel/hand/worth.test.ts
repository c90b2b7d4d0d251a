/*
 * Checks how the computer's side judges cards: the chance and damage it expects of a blow, the
 * weight it gives to block and damage, and which cards it counts as functional. The later tests
 * turn to the card that opens a domain, which is put at the front of a domain hand if its owner
 * can pay for it. Whether the computer is then forced to play it is a separate question, which
 * depends on the side, the opponent and the scenario. Fighters come from bare resources where only
 * numbers matter, and from shipped battles where the domain itself does.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { estimateCard, getDuelCpuHitRateFromMartialDiff } from '../../../../game/duel/hand/worth/estimate.ts';
import {
  injectGuaranteedDomainExpandCandidate,
  shouldDuelCpuForceDomainExpansion,
  shouldGuaranteeDomainExpandHand,
} from '../../../../game/duel/hand/worth/expansion.ts';
import { getCpuBlockPriority, getCpuDamagePriority } from '../../../../game/duel/hand/worth/priorities.ts';
import { isDuelCpuFunctionalAction } from '../../../../game/duel/hand/worth/roles.ts';
import type { DuelAction, DuelStatusEffect } from '../../../../game/duel/types.ts';
import { newResource } from '../battle.ts';
import { withScenario } from '../scenario.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

beforeEach(loadShippedDuel);

describe('the guess at a blow of 100 between equals', () => {
  const amber: DuelStatusEffect = { id: 'mythicalBeastAmber', mythicalBeastAmberAoeFullDodge: true };
  const nimble: DuelStatusEffect[] = [
    { id: 'one', evasionBonus: 0.1 },
    { id: 'other', evasionBonus: 0.2 },
    { id: 'slowed', evasionBonus: -0.5 },
  ];

  // Bonuses to evasion add up and the penalty is ignored: 0.66 less 0.3 is 0.36. Rates may be
  // given in percent, so 80 is read as 0.8, and half damage on a miss gives 80 + 0.2 × 50 = 90.
  // The amber leaves the rate of an area technique alone but takes what it would deal on a miss,
  // 93.95 falling to 89; a sure hit keeps it. The hopeless blow stops at 0.25.
  it.each<[string, Partial<DuelAction>, DuelStatusEffect[], number, number?]>([
    ['a fist', {}, [], 0.66, 60.9601],
    ['a fist against a nimble fighter', {}, nimble, 0.36, 14.6699],
    ['a sword, by its name', { name: '长剑' }, [], 0.68],
    ['an area technique', { name: '范围爆破' }, [], 0.89, 93.95],
    ['the same against the amber', { name: '范围爆破' }, [amber], 0.89, 89],
    ['a sure hit against the amber', { name: '必中爆破' }, [amber], 0.89, 93.95],
    ['a blow that leaves half on a miss', { baseHitRate: 80, onMiss: { damageScale: 0.5 } }, [], 0.8, 90],
    ['a blow that cannot be dodged', { evasionAllowed: false }, nimble, 1, 100],
    ['the same with a rate of its own', { evasionAllowed: false, baseHitRate: 85 }, [], 0.85],
    ['the executioner’s sword', { accuracyProfile: 'execution_sword' }, [], 0.62],
    ['a profile without a row', { accuracyProfile: 'technique_bind' }, [], 1],
    ['an expansion', { baseHitRate: 0.3, effects: { activateDomain: true } }, [], 1],
    ['a hopeless blow', { hitRateModifier: -90 }, [], 0.25],
  ])('%s', (_name, fields, statusEffects, hitRate, expectedDamage) => {
    const card = { id: 'blow', damage: 100, ...fields };
    const estimate = estimateCard(card, newResource('right'), newResource('left', { statusEffects }));
    // Rows without a fifth value spread nothing here, so their damage is not checked.
    expect(estimate).toMatchObject({ hitRate, ...(expectedDamage && { expectedDamage }) });
  });
});

it('rounds a lead in martial arts half up, and stops at the ends of its table', () => {
  // Half up means towards the greater number: 2.5 is read as 3, but -2.5 as -2. Leads of 9 and -7
  // lie beyond the table and take its last values.
  expect([2.5, -2.5, 9, -7].map(getDuelCpuHitRateFromMartialDiff)).toEqual([0.86, 0.49, 0.9, 0.25]);
});

// Neither card states a block or a damage, so both numbers come from the effects alone.
it('counts cover as block, and the black flash as damage', () => {
  expect(getCpuBlockPriority({ id: 'cover', effects: { incomingHpScale: 0.6 } })).toBeCloseTo(32);
  expect(getCpuDamagePriority({ id: 'flash', effects: { ravokaiBlackFlash: true } })).toBe(45);
});

// The type is matched in spite of its capital letter. In the last row an outgoing scale below one,
// an incoming scale of zero and an empty list of statuses must not make a technique functional.
it.each<[Partial<DuelAction>, boolean]>([
  [{ cardType: 'Defense' }, true],
  [{ effects: { damageScale: 1.2 } }, true],
  [{ effects: { opponentStabilityDelta: -0.1 } }, true],
  [{ cardType: 'technique', effects: { outgoingScale: 0.9, incomingHpScale: 0, selfStatuses: [] } }, false],
])('%j is functional: %s', (fields, isFunctional) => {
  expect(isDuelCpuFunctionalAction({ id: 'card', ...fields })).toBe(isFunctional);
});

describe('the card that opens a domain', () => {
  const filler = ['one', 'two', 'three'].map((id) => ({ id }));
  const clash = () => shippedBattle('morvane_velin', 'selvique_velin');

  it('pushes the last card out of a full domain hand', () => {
    const battle = clash();
    const { p1, p2 } = battle.resourceState;
    // The owner of the hand comes before the opponent, and the last number is the size of the
    // hand. The filler already has three cards, so 'three' has to go.
    const cards = injectGuaranteedDomainExpandCandidate(filler, p2, p1, battle, 3);
    expect(cards.map(({ id }) => id)).toEqual(['domain_expand', 'one', 'two']);
    expect(cards[0]).toMatchObject({
      handSource: 'cpu-domain-priority',
      domainPriority: true,
      drawnRound: 1,
    });
  });

  it('only moves to the front where it is held, and is not given to one who cannot pay', () => {
    const battle = clash();
    const { p1, p2 } = battle.resourceState;
    const held = [{ id: 'one' }, { id: 'domain_expand', handSource: 'domain-draw' }];
    // The held card keeps its own source and gains only the two marks; a second copy would show up
    // in this exact comparison.
    expect(injectGuaranteedDomainExpandCandidate(held, p2, p1, battle, 3)).toEqual([
      { id: 'domain_expand', handSource: 'domain-draw', domainHand: true, domainPriority: true },
      { id: 'one' },
    ]);
    p2.ce = 0;
    expect(injectGuaranteedDomainExpandCandidate(filler, p2, p1, battle, 3)).toEqual(filler);
  });

  it('is forced only on the right side, and not where the scene forbids it', () => {
    const battle = clash();
    const { p1, p2 } = battle.resourceState;
    expect(shouldDuelCpuForceDomainExpansion(p2, p1, battle)).toBe(true);
    expect(shouldDuelCpuForceDomainExpansion(p1, p2, battle)).toBe(false);
    expect(shouldDuelCpuForceDomainExpansion(p2, newResource('left'), battle)).toBe(false);
    // Forbids the right side only; `undefined` leaves the left one to the usual rules.
    withScenario({ canExpand: (_battle, { side }) => (side === 'right' ? false : undefined) });
    expect(shouldDuelCpuForceDomainExpansion(p2, p1, battle)).toBe(false);
    // The guarantee is not bound to the right side as the forcing is: the left fighter still has
    // it, and the right one loses it through the scenario.
    expect([p1, p2].map((side) => shouldGuaranteeDomainExpandHand(side, battle))).toEqual([true, false]);
  });
});
