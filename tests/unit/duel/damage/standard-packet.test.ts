/*
 * Checks how a standard packet of damage is scaled between attacker and defender before it reaches
 * HP. The attacker's side raises it through tactic, domain, turn context and statuses; the
 * defender's side then lowers it through body, guards and the inverse curve, and the prevented
 * part is reported and logged. Most tests call deal on a sturdy arena and switch single steps off
 * through options, so that one factor can be read from the result. The guards live in the action
 * context of a side and can change from blow to blow. A last test covers what a prepared body
 * transfer records.
 */
import { expect, test } from 'vitest';
import {
  getDefenderScales,
  getDomainScales,
  getDuelSummonDomainDamageScale,
} from '../../../../game/duel/damage/defence.ts';
import {
  activateDuelInverseDamageCurve,
  normalizeDuelInverseDamageCurveSpec,
  resolveDuelInverseDamageCurve,
} from '../../../../game/duel/damage/inverse-curve.ts';
import {
  applyDuelStandardDamageToTarget,
  type StandardDamageOptions,
} from '../../../../game/duel/damage/standard-packet.ts';
import { characterTarget, unitTarget } from '../../../../game/duel/damage/targets.ts';
import {
  createEmptyDuelActionContext,
  ensureDuelActionContext,
} from '../../../../game/duel/resources/action-context.ts';
import { activateDuelBodyHoppingState } from '../../../../game/duel/techniques/body-hopping.ts';
import type { DuelStatusEffect, KarveltGauntlet } from '../../../../game/duel/types.ts';
import { newUnit } from '../battle.ts';
import { type Arena, arena } from './arena.ts';

/** The tactic of techniques leaves a supporting card's damage as it is. */
const PLAIN = { id: 'blow', cardType: 'support' };
/**
 * With 1000 HP the largest packet here, 600, is applied in full, so the figures show the scales
 * and not the HP that was left.
 */
const sturdy = () => arena({ selectedTactic: 'technique' }, { hp: 1000, maxHp: 1000 });
/**
 * The options are spread last, so a case can replace the action or take the actor away with an
 * explicit undefined.
 */
const deal = ({ battle, attacker, defender }: Arena, options: StandardDamageOptions = {}, amount = 100) =>
  applyDuelStandardDamageToTarget(characterTarget(defender), amount, battle, {
    actor: attacker,
    action: PLAIN,
    ...options,
  });
/**
 * Leaves out the resistance of the defender's own panel, which would otherwise blur the round
 * numbers.
 */
const NO_BODY = { applyPanelDefense: false };

test('a domain’s blow is raised by the domain, lessened by the body, and accounted for', () => {
  const field = sturdy();
  field.attacker.domain.active = true;
  field.defender.statusEffects = [{ id: 'shield', duelShield: true, value: 6 }];
  // The open domain raises 100 to 135, the panel takes 14 per cent of that, or 18.9, and the
  // shield takes 6. That leaves 110.1. What was prevented is counted from the raised 135, not from
  // the original 100.
  expect(deal(field, { sourceKind: 'domain', sourceLabel: '必中' })).toMatchObject({
    applied: 110.1,
    damageMitigation: {
      incomingBeforeDefense: 135,
      afterPanelDefense: 116.1,
      totalPrevented: 24.9,
      domainStateScale: 1.35,
    },
  });
  expect(field.battle.resourceLog).toMatchObject([
    {
      side: 'right',
      title: '防御结算',
      detail: '霜面对「必中」时抵消 24.9 点伤害（面板抗性 18.9、护盾 6.0），实际承受 110.1 点。',
      delta: { sourceKind: 'domain', appliedDamage: 110.1 },
    },
  ]);
});

test('both tactics count', () => {
  const field = sturdy();
  Object.assign(field.battle, { selectedTactic: 'assault', opponentTactic: 'counter' });
  // Assault multiplies by 1.25 and counter by 0.7, which makes 87.5. The next line turns off the
  // attacker's tactic alone and leaves 70.
  expect(deal(field, NO_BODY).applied).toBe(87.5);
  expect(deal(field, { ...NO_BODY, applyTacticOffense: false }).applied).toBe(70);
});

test('a packet of which nothing is prevented is not logged', () => {
  const field = sturdy();
  expect(deal(field, NO_BODY).applied).toBe(100);
  expect(field.battle.resourceLog).toEqual([]);
});

test.each([
  [true, false, 1.35, 1.5],
  [false, true, 0.75, 0.5],
  [true, true, 1, 1],
])('domains open: %s against %s', (own, other, usual, inGauntlet) => {
  const { battle, attacker, defender } = arena();
  attacker.domain.active = own;
  defender.domain.active = other;
  // An empty object is enough, since its presence alone selects the stronger scales of 1.5 and
  // 0.5. The summon scale is not given the battle and so keeps 1.35 and 0.75.
  battle.karveltGauntlet = {} as KarveltGauntlet;
  const { attack, defense } = getDomainScales(attacker, defender, battle);
  // Two open domains cancel to exactly 1; the product of the single scales, 1.35 × 0.75, would be
  // 1.0125.
  expect([getDuelSummonDomainDamageScale(attacker, defender), attack * defense]).toEqual([usual, inGauntlet]);
});

// In full the packet is 100 × 2 from the context × 3 from the status × 0.5 from the guard, or 300.
// Without an actor both attacker scales drop out and 50 remains. Leaving out the defender's scales
// also ignores the additional one, hence 600. The sure-hit scale of 0.4 acts only on a packet from
// a domain and makes 120 of 300.
test.each<[StandardDamageOptions, number]>([
  [{}, 300],
  [{ applyActorContextScale: false }, 150],
  [{ applyActiveStatusOutgoingScale: false }, 100],
  [{ applyAttackerScales: false }, 50],
  [{ actor: undefined }, 50],
  [{ applyDefenderScales: false, sourceKind: 'domain', additionalDefenderScale: 0.1 }, 600],
  [{ sourceKind: 'domain' }, 120],
  [{ sourceKind: 'domain', applySureHitScale: false }, 300],
  [{ additionalDefenderScale: 0.1 }, 30],
])('with %j a packet of 100 deals %d', (options, applied) => {
  const field = sturdy();
  const { left, right } = ensureDuelActionContext(field.battle);
  left.outgoingScale = 2;
  field.attacker.statusEffects = [{ id: 'rage', outgoingScale: 3 }];
  Object.assign(right, { incomingHpScale: 0.5, sureHitScale: 0.4 });
  expect(deal(field, { ...NO_BODY, ...options }).applied).toBe(applied);
});

// The capped scale draws on a budget of damage that it may hold back. A scale of 0.5 would keep
// back 50 of the first blow, but the budget allows 20, so 80 pass. At 0.9 each blow costs the
// budget 10, and two use it up. In the last row the capped scale of 1 holds nothing back, so the
// ordinary guard halves both blows and the budget stays at 20.
test.each([
  [1, 0.5, [80, 50], 0],
  [1, 0.9, [90, 90], 0],
  [0.5, 0.5, [30, 25], 0], // the budget of one guard holds back no other
  [0.5, 1, [50, 50], 20],
])('scales of %d, and %d under a budget of 20, let %j through', (incomingHpScale, capped, applied, left) => {
  const field = sturdy();
  const context = Object.assign(ensureDuelActionContext(field.battle).right, {
    incomingHpScale,
    cappedIncomingHpScale: capped,
    incomingHpReductionCap: 20,
  });
  expect([deal(field, NO_BODY).applied, deal(field, NO_BODY).applied]).toEqual(applied);
  expect(context.incomingHpReductionCap).toBe(left);
});

// Penetration weakens what the block prevents, not what it lets through: 0.5 prevented × 0.6 is
// 0.3, which leaves 0.7. However strong the block, 0.15 of the damage passes.
test.each([
  [0.5, 0.4, 0.7],
  [0.05, 0, 0.15],
])(
  'a card’s block of %d against a penetration of %d leaves %d',
  (cardBlockIncomingHpScale, penetration, scale) => {
    const { battle, defender } = arena();
    const context = { ...createEmptyDuelActionContext(), cardBlockIncomingHpScale };
    expect(getDefenderScales(defender, context, battle, penetration).incoming).toBeCloseTo(scale, 6);
  },
);

// The hardness h gives a scale of 1 / (1 + h). With his domain open only 0.42 of it counts: 0.18 ×
// 0.42 is 0.0756. A hardness of 50 would give about 0.02 but stops at the floor of 0.08.
test.each([
  [0.18, false, 1 / 1.18],
  [0.18, true, 1 / 1.0756],
  [50, false, 0.08],
])('a boss of hardness %d, his domain open: %s', (value, active, scale) => {
  const { battle, defender } = arena({}, { statusEffects: [{ id: 'karveltMorvaneDefense', value }] });
  defender.domain.active = active;
  expect(getDefenderScales(defender, createEmptyDuelActionContext(), battle).incoming).toBeCloseTo(scale, 6);
});

test('the turn’s guard covers the side’s units, but no challenger who waits in a slot', () => {
  const { battle, defender } = sturdy();
  ensureDuelActionContext(battle).right.incomingHpScale = 0.5;
  const unit = unitTarget(newUnit('right', { hp: 100 }));
  expect(applyDuelStandardDamageToTarget(unit, 100, battle, { opponent: defender }).applied).toBe(50);
  // The same character under another side: guards are looked up by side, so the guard on the right
  // does not reach him.
  const waiting = { ...characterTarget(defender), side: 'karvelt2' as const };
  expect(applyDuelStandardDamageToTarget(waiting, 100, battle, NO_BODY).applied).toBe(100);
});

/**
 * The curve needs both its activation and the guarding status; a test breaks one field of the
 * status at a time. The empty curve in the card leaves all figures to the defaults.
 */
function inverted(guard: Partial<DuelStatusEffect> = {}): Arena {
  const field = sturdy();
  field.defender.statusEffects = [{ id: 'inverse_damage_curve_status', rounds: 1, ...guard }];
  activateDuelInverseDamageCurve(
    { id: 'invert', effect: { special: { inverseDamageCurve: {} } } },
    field.defender,
    field.battle,
  );
  return field;
}

// The rows touch the edges of the tiers: 35 is still low, 79 still medium, and 80 already high.
// Small damage grows, 35 × 1.25 being 43.8 after rounding, while 80 × 0.42 is only 33.6. Growth is
// reported as amplified and does not count as prevention.
test.each([
  [35, 43.8, 'low', { inverseAmplified: 8.8, totalPrevented: 0 }],
  [79, 61.6, 'medium', { inversePrevented: 17.4 }],
  [80, 33.6, 'high', { inversePrevented: 46.4, totalPrevented: 46.4 }],
])('the inverse curve makes %d into %d', (amount, applied, tier, damageMitigation) => {
  expect(deal(inverted(), NO_BODY, amount)).toMatchObject({
    applied,
    inverseDamageCurve: { tier },
    damageMitigation,
  });
});

test('the inverse curve tells what it did, and acts only under its guard', () => {
  const { battle, defender } = inverted();
  resolveDuelInverseDamageCurve(50, defender, battle);
  expect(battle.resourceLog).toMatchObject([
    { title: '反比例术式·中段削减', detail: '来袭结算伤害 50.0→39.0（×0.78）。' },
  ]);
  for (const guard of [{ rounds: 0 }, { triggerRound: 2 }, { id: 'another' }])
    expect(deal(inverted(guard), NO_BODY).applied).toBe(100);
});

test('an authored curve is held within bounds', () => {
  // A low tier that reaches 90 pushes the end of the medium tier up to 90 as well, so that the
  // tiers stay in order. The scales are held between 0.05 and 3.
  expect(normalizeDuelInverseDamageCurveSpec({ lowMax: 90, lowScale: 10, highScale: 0 })).toMatchObject({
    mediumMax: 90,
    lowScale: 3,
    highScale: 0.05,
  });
  // A spec without one usable number counts as no curve at all.
  expect(normalizeDuelInverseDamageCurveSpec({ lowMax: 'many' })).toBeUndefined();
});

// Of 500 CE the state keeps 360, which is 60 per cent of the maximum of 600; 200 lies below that
// and is kept whole.
test.each([
  [500, 360],
  [200, 200],
])('a mind that prepares to move keeps of %d CE %d', (ce, kept) => {
  const { battle, defender } = arena({}, { ce, maxCe: 600 });
  expect(
    activateDuelBodyHoppingState({ id: 'hop', bodyHopping: { action: 'wait' } }, defender, battle),
  ).toBeUndefined();
  const card = { id: 'hop', ceCost: 12, bodyHopping: { action: 'prepare_transfer' } };
  const prepared = activateDuelBodyHoppingState(card, defender, battle);
  expect(prepared).toMatchObject({
    preservedResource: { ce: kept },
    switchCost: { ap: 1, ce: 12, hpRatio: 0 },
  });
  expect(battle.bodyHoppingState?.right).toEqual(prepared);
  expect(defender.statusEffects).toMatchObject([{ id: 'bodyHoppingTransferPrepared', rounds: 999 }]);
  expect(battle.resourceLog).toMatchObject([{ detail: `已记录宿体「霜」与术式快照，保留咒力 ${kept}.0。` }]);
});
