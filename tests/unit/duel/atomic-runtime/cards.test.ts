/*
 * Runs atomic effects through the stages that a card passes in a duel: reading its entries,
 * ordering a plan, evaluating formulas, rewriting the card, gating it by requirements and
 * compiling what remains. Cards come from cardWith and use, and play sends them through a battle,
 * answering the runtime record, the effects, the changed action and the results. Several tests
 * freeze the card or compare the battle before and after, because a transform must not touch its
 * input and a blocked card must leave no trace.
 */
import { describe, expect, it } from 'vitest';
import { deepFreeze } from '../../../../game/base/json.ts';
import { getCustomAtomicEffects, uniqueAtomicEffects } from '../../../../game/duel/actions/atomic.ts';
import { orderDuelPlan } from '../../../../game/duel/actions/plan-order.ts';
import { getCustomAtomicHandPolicy } from '../../../../game/duel/atomic-runtime/availability.ts';
import { ensureCustomAtomicActionTransforms } from '../../../../game/duel/atomic-runtime/transforms.ts';
import { evaluateCustomAtomicFormula } from '../../../../game/duel/field/atomic-conditions.ts';
import type { DuelAction, DuelBattle } from '../../../../game/duel/types.ts';
import { newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel, shippedCard } from '../shipped.ts';
import { cardWith, pick, play, use } from './play.ts';

// Called while the file is collected and not in a hook: the describe bodies below already build
// fighters and battles at that point, before any hook would run.
loadShippedDuel();

/**
 * The card is frozen deeply, so a transform that wrote to its input would throw here.
 */
const transformed = (card: DuelAction, battle = newBattle()) =>
  ensureCustomAtomicActionTransforms(deepFreeze(card), battle.resourceState.p1, null, battle);
const policyOf = (card: DuelAction, battle: DuelBattle) =>
  getCustomAtomicHandPolicy(card, battle.resourceState.p1, battle.resourceState.p2, battle);

describe('reading a card', () => {
  const many = Array.from({ length: 30 }, () => use('add_status'));

  it('takes the first 24 entries that name a tool, and twelve of them when they are to be unique', () => {
    // The null, the text and the empty object do not use up places: 24 of the 30 named entries
    // still come through.
    const effects = getCustomAtomicEffects(cardWith([null, 'text', {}, ...many]));
    expect(effects).toHaveLength(24);
    // The first two effects are passed twice. They count once, and the list then ends at twelve.
    expect(uniqueAtomicEffects([...effects.slice(0, 2), ...effects]).map(({ id }) => id)).toEqual(
      effects.slice(0, 12).map(({ id }) => id),
    );
  });

  it("falls back on the workbench's record only when the card has no list of its own", () => {
    const canonicalCard = { effects: many };
    expect(getCustomAtomicEffects({ canonicalCard })).toHaveLength(24);
    // An empty list is still a list of the card's own, so the workbench's record is not consulted.
    expect(getCustomAtomicEffects({ canonicalCard, effectTools: [] })).toEqual([]);
  });

  it('orders a plan by order number, with range adjustments before everything', () => {
    const numbered = (id: string, priority: number) =>
      cardWith([use('set_action_order', { priority })], { id });
    // A card without a number ranks as 0. It ties with zero and keeps its place ahead of it, since
    // it came first in the plan, while a negative number moves a card forward.
    const plan = [
      numbered('five', 5),
      { id: 'plain' },
      numbered('early', -2),
      numbered('zero', 0),
      { id: 'wide', rangeAdjustment: true },
    ];
    expect(orderDuelPlan(plan, (card) => card).map(({ id }) => id)).toEqual([
      'wide',
      'early',
      'plain',
      'zero',
      'five',
    ]);
  });
});

describe('formulas', () => {
  const { raw } = newFighter('left');
  const battle = newBattle({
    round: 1,
    left: newFighter('left', { raw: { ...raw, controlScore: 7 }, baseStats: { control: 'ex-' } }),
  });
  // With a control score of 7 this gives 7² × 0.5 + 10 = 34.5.
  const squared = { sourceA: 'self.controlScore', sourceAExponent: 2, multiplier: 0.5, offset: 10 };

  // The stored round counts from zero, so round 1 is read as 2: growth of 1.5² = 2.25 gives 24.5 ×
  // 2.25 + 10 = 65.125. An unknown source with a negative exponent ends at the minimum and not at
  // infinity, large powers stop at 99,999, and a missing opponent yields 0.
  it.each([
    [squared, 34.5],
    [{ ...squared, growthSource: 'round', growthBase: 1.5 }, 65.125],
    [{ sourceA: 'self.controlLevel', sourceB: 'self.ce' }, 900],
    [{ sourceA: 'unheard of', sourceAExponent: -1, minimum: 3 }, 3],
    [{ sourceA: 'self.ce', multiplier: 0, offset: 2 }, 2],
    [{ sourceA: 'self.ce', sourceAExponent: 4 }, 99_999],
    [{ sourceA: 'opponent.hpRatio' }, 0],
  ])('%j gives %d', (params, value) => {
    expect(
      evaluateCustomAtomicFormula(params, { actor: battle.resourceState.p1, opponent: null, battle }),
    ).toBe(value);
  });
});

describe('a card that rewrites itself', () => {
  const compute = (field: string, params: object, rest?: object) =>
    use('compute_action_value', { field, ...params }, rest);

  it('never feeds on its own result', () => {
    const once = transformed(
      cardWith([compute('damage', { mode: 'multiply', multiplier: 2 })], { damage: 10 }),
    );
    // The second pass starts again from the printed 10, not from the 20 that the first pass wrote;
    // otherwise it would give 40.
    expect([once.damage, transformed(once).effect?.damage]).toEqual([20, 20]);
  });

  it('is itself again when the condition no longer holds', () => {
    // Holds in the opening round only, which reads as 1; the battle created with round 1 already
    // reads as 2.
    const early = { when: [{ source: 'round', operator: '<', threshold: 2 }] };
    const card = cardWith(
      [
        use('set_action_mode', { cardType: 'attack', damage: 30 }, early),
        use('set_damage_policy', { policy: 'target-defense-only' }, early),
      ],
      { type: 'defense' },
    );
    const first = transformed(card);
    expect(first).toMatchObject({
      type: 'attack',
      damage: 30,
      accuracyProfile: 'technique_projectile',
      evasionAllowed: false,
      atomicDamagePolicy: 'target-defense-only',
    });
    // The first result carries its original type in customAtomicTransformBase, and that is how the
    // rewritten card finds its way back. The fields added by the attack mode have to be gone as
    // well, since the whole card is compared.
    expect(transformed(first, newBattle({ round: 1 }))).toEqual({
      ...card,
      customAtomicTransformBase: { type: 'defense' },
      customAtomicTransformsApplied: [],
    });
  });

  it('writes a price that efficiency leaves alone, and a final damage that no rank scales', () => {
    const { scaling } = shippedCard('card_ce_burst_strike');
    const price = compute('costCe', { multiplier: 12, finalFormula: true });
    // The scaling of the card must come through unchanged, because only the price was computed.
    // Efficiency no longer applies to that price, while global modifiers still do.
    expect(transformed(cardWith([price], { scaling }))).toMatchObject({
      ceCost: 12,
      cost: { ce: 12, flatCe: 12, affectedByEfficiency: false, affectedByGlobalModifiers: true },
      scaling,
    });
    // A final damage is exactly what the formula says, so the gain per rank is set to 0 while the
    // source text of the scaling is kept.
    expect(
      transformed(cardWith([compute('damage', { finalFormula: true })], { scaling })).scaling,
    ).toMatchObject({ source: scaling.source, martialDamagePerRank: 0, sourceDamageMax: 1 });
  });
});

describe('the gate', () => {
  // The id doubles as the reason, so the expected text in the table shows whose rule did the
  // blocking.
  const ruled = (id: string, mode: string) => cardWith([use('selection_rule', { mode, reason: id })], { id });
  const [solo, fire, ice, permit] = [
    ruled('solo', 'solo'),
    ruled('fire', 'conflict-group'),
    ruled('ice', 'conflict-group'),
    ruled('permit', 'permit-conflict-group'),
  ] as const;

  // A card does not conflict with its own entry among the picked ones. Solo works in both
  // directions, blocking the card itself and whatever joins it. The conflict group blocks only its
  // own members, and a picked permit lifts that block.
  it.each([
    [solo, [solo], ''],
    [solo, [{ id: 'plain' }], 'solo'],
    [{ id: 'plain' }, [solo], 'solo'],
    [{ id: 'plain' }, [fire, ice], ''],
    [fire, [solo], 'solo'],
    [fire, [fire, ice], 'fire'],
    [fire, [ice, permit], ''],
  ])('judges a card by its company (%#)', (card, picked, reason) => {
    const battle = newBattle();
    pick(battle, 'left', ...picked);
    expect(policyOf(card, battle)).toMatchObject({ available: !reason, reason });
  });

  it.each([
    [use('require_status', { statusId: 'burning' }), '前置状态未满足'],
    [use('require_summon', { summonId: 'dog' }), '所需召唤单位未在场'],
    [use('require_value', { operator: '>', threshold: 1 }), '数值条件未满足'],
    [use('grant_temporary_technique_tag', { source: 'opponent' }), '对手没有可复制的正式术式'],
    [use('consume_counter', { counterId: 'heat' }), 'heat不足（需要 1，当前 0）'],
  ])('blocks %j and leaves the battle as it was', (requirement, reason) => {
    const battle = newBattle();
    const before = JSON.stringify(battle);
    // The add_status comes first in the list and is due before the damage, yet it must not take
    // effect when a later requirement fails. All requirements are settled before anything is
    // written.
    const { runtime } = play(battle, [use('add_status', {}, { trigger: 'pre-damage' }), requirement]);
    expect(runtime).toMatchObject({ blocked: true, reason });
    expect(JSON.stringify(battle)).toBe(before);
  });

  it('wants all consumptions of a counter paid together, but for those whose condition fails', () => {
    const battle = newBattle();
    const take = (amount: number, rest?: object) =>
      use('consume_counter', { counterId: 'heat', label: '热', amount }, rest);
    play(battle, [use('set_counter', { counterId: 'heat', value: 4 })]);
    // Each amount alone could be paid from 4, but 2 + 3 = 5 cannot, so the sum is checked before
    // the first is taken.
    expect(play(battle, [take(2), take(3)]).runtime).toMatchObject({
      reason: '热不足（需要 5，当前 4）',
      required: 5,
      current: 4,
    });
    // The second consumption fails its condition and drops out of the sum, which leaves 2 to pay.
    expect(
      play(battle, [take(2), take(3, { when: [{ source: 'round', threshold: 9 }] })]).results,
    ).toMatchObject([{ value: 2 }]);
  });

  it('hides a card until its turn, and then guarantees it', () => {
    const card = cardWith([
      use('require_value', { threshold: 3, hideWhenUnavailable: true, guaranteedWhenAvailable: true }),
    ]);
    // Stored round 1 reads as 2, still below the threshold of 3; stored round 2 reads as 3 and
    // meets it.
    expect(policyOf(card, newBattle({ round: 1 }))).toMatchObject({ visible: false, guaranteed: false });
    expect(policyOf(card, newBattle({ round: 2 }))).toMatchObject({ visible: true, guaranteed: true });
  });
});

describe('compiling', () => {
  it('gives each effect its moment', () => {
    const battle = newBattle();
    // The consumption below needs at least 1 in the counter; without this step the whole card
    // would be blocked.
    play(battle, [use('set_counter', { value: 1 })]);
    const { runtime, effects } = play(battle, [
      use('pay_hp_cost', { amount: 5 }, { trigger: 'on-hit' }),
      use('consume_counter', {}, { trigger: 'pre-damage' }),
      use('add_status', {}, { trigger: 'pre-damage' }),
      use('require_value'),
      use('emit_battle_event', {}, { trigger: 'turn-start' }),
      use('emit_battle_event', {}, { trigger: 'on-miss' }),
      use('modify_damage', { requiredTargetStatusId: 'wet' }),
    ]);
    // Two tools override the written moment: an HP price is always paid before the damage, and a
    // counter is spent after it. Turn-start is also moved to post-damage, but without the forced
    // mark.
    expect(runtime.applied.map(({ timing, forcedTiming }) => [timing, forcedTiming ?? false])).toEqual([
      ['pre-damage', true],
      ['post-damage', true],
      ['pre-damage', false],
      ['availability', false],
      ['post-damage', false],
      ['on-miss', false],
    ]);
    // The HP price is missing here although it is due before the damage, because it has been
    // turned into the effects checked below.
    expect(runtime.pre).toMatchObject([{ tool: 'add_status' }]);
    // The target lacks the status wet, so the modifier is recorded with its reason and not dropped
    // silently; the card itself still runs.
    expect(runtime.skipped).toMatchObject([{ reason: 'required-target-status-missing', statusId: 'wet' }]);
    expect(effects).toEqual({ selfHpCostFlat: 5, selfHpCostRatio: 0, selfHpCostNonlethal: true });
  });

  it('folds a damage modifier into a copy of the card', () => {
    const modifier = use('modify_damage', {
      multiplier: 1.5,
      flat: 5,
      penetrationRatio: 0.5,
      penetrationAdd: 0.6,
    });
    // Frozen, so the changed numbers can only appear on a copy. The penetration values together
    // pass the limit, and the result stops at 0.9.
    const card = deepFreeze(cardWith([modifier], { effect: { damage: 10 }, blockIgnoreRatio: 0.2 }));
    expect(play(newBattle(), card)).toMatchObject({
      action: { damage: 15, effect: { damage: 15 }, blockIgnoreRatio: 0.9 },
      effects: { damageScale: 1.5 },
    });
  });

  it('counts a domain load once, although the card prints it too', () => {
    const battle = newBattle();
    const printed = { effect: { domainLoad: 12 }, domainLoadDelta: 12 };
    const { action } = play(
      battle,
      cardWith([use('adjust_resource', { resource: 'domainLoad', amount: 12 })], printed),
    );
    // The battle has taken the 12, so both printed fields are set to 0; left in place, they could
    // be added a second time.
    expect([battle.resourceState.p1.domain.load, action.effect?.domainLoad, action.domainLoadDelta]).toEqual([
      12, 0, 0,
    ]);
    // Without a tool that moves the domain load, the printed numbers stay as they are.
    expect(play(battle, cardWith([use('add_status')], printed)).action).toMatchObject(printed);
  });
});
