/*
 * Takes cards of the rope, ticket, comedian, stance, disaster and tactical families through the
 * test table and checks how a stock closes a card, pays for it, strengthens it and grows from it.
 * A typical case fills a stock, asks for a refusal or a reservation, then plays the card and reads
 * the changed action beside the stock. The battle is shared within a case, so what one play spends
 * is missing for the next. The last test sends random sequences through the same steps and checks
 * that the bounds hold.
 */
import { describe, expect, it } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { listCounters } from '../../../../game/duel/counters/state.ts';
import type { Stock } from '../../../../game/duel/stocks/stocks.ts';
import { recheckTechniques } from '../../../../game/duel/techniques/orders.ts';
import type { DomainProfileState, DuelAction } from '../../../../game/duel/types.ts';
import { sitDown } from './table.ts';

/**
 * The kind is a plain string and not a Stock, so that cases can also pass kinds that the families
 * must reject.
 */
const tactic = (kind: string, fields: Partial<DuelAction> = {}): DuelAction => ({
  id: 'tactic',
  tacticalResourceKind: kind,
  ...fields,
});
const disaster = (kind: string, fields: Partial<DuelAction> = {}): DuelAction => ({
  id: 'disaster',
  disasterResourceKind: kind,
  ...fields,
});

describe('a stock that is short', () => {
  // The cost column is what gate and payment count, and it can differ from the card's own field:
  // the technique break writes 1 but needs and pays 2, and the detached house writes 1 but needs
  // 5. The padded kind ' ratioWeakpoint ' must still find its stock.
  it.each<[Stock, number, DuelAction, string]>([
    ['rope', 2, { id: 'drisquane_technique_break', drisquaneCost: 1 }, '德里斯长度不足'],
    ['rope', 3, { id: 'lash', label: '德里斯·鞭', requirements: { drisquaneCost: 3 } }, '德里斯长度不足'],
    ['tickets', 5, { id: 'recontract_detached_house', contractTicketCost: 1 }, '契约票据不足'],
    ['humor', 3, { id: 'bit', tags: ['笑点'], comedianHumorCost: 3 }, '笑点不足'],
    ['stance', 2, { id: 'wexmoor_cut', wexmoorStanceCost: 2 }, '架势稳定不足'],
    ['flameHeat', 3, disaster('flameHeat', { disasterResourceCost: 3 }), '灾害资源不足'],
    ['ratioWeakpoint', 1, tactic(' ratioWeakpoint ', { tacticalResourceCost: 1 }), '战术资源不足'],
    [
      'cursedObjectSediment',
      3,
      tactic('cursedObjectSediment', { tacticalResourceCost: 3 }),
      '沉淀咒物不足（需要3层，当前2层）',
    ],
    [
      'bombrixCoreCharge',
      2,
      tactic('bombrixCoreCharge', { tacticalResourceCost: 2 }),
      '核心资源不足（需要2层，当前1层）',
    ],
  ])('of %s closes a card that costs %d, and is spent once it is there', (stock, cost, card, reason) => {
    const table = sitDown();
    table.fill(stock, cost - 1);
    expect([table.refusal(card), table.reserve(card)]).toEqual([reason, false]);
    table.fill(stock, cost);
    expect(table.refusal(card)).toBe('');
    table.play(card);
    expect(table.stock(stock)).toBe(0);

    // A reservation takes the stock at once, so the second one finds nothing left.
    table.fill(stock, cost);
    expect([table.reserve(card), table.reserve(card)]).toEqual([true, false]);
  });

  // Here a cost under requirements is a threshold and not a price: 2 is refused, 3 is enough, and
  // 3 remain after the play. The rope differs, since the lash above does pay what it names there.
  it.each<[Stock, DuelAction]>([
    ['humor', { id: 'comedian_bit', requirements: { comedianHumorCost: 3 } }],
    ['stance', { id: 'wexmoor_cut', requirements: { wexmoorStanceCost: 3 } }],
    ['seaLayers', disaster('seaLayers', { requirements: { disasterResourceCost: 3 } })],
  ])('of %s closes a card that only requires it, which then pays nothing', (stock, card) => {
    const table = sitDown();
    table.fill(stock, 2);
    expect(table.refusal(card)).toMatch(/不足/);
    table.fill(stock, 3);
    table.play(card);
    expect([table.refusal(card), table.stock(stock)]).toEqual(['', 3]);
  });

  // Plain objects inherit 'constructor', so a careless lookup would take it for a kind, and
  // 'humor' is a stock but not a tactical one. Without a kind, a disaster cost is ignored while a
  // tactical gain is refused.
  it.each<[DuelAction, string]>([
    [disaster('lava'), '灾害资源类型无效'],
    [disaster('constructor'), '灾害资源类型无效'],
    [{ id: 'kindless', disasterResourceCost: 2 }, ''],
    [tactic('humor'), '战术资源类型无效'],
    [{ id: 'kindless', tacticalResourceGain: 1 }, '战术资源类型无效'],
  ])('is not invented for %o', (card, reason) => {
    const table = sitDown();
    expect(table.refusal(card)).toBe(reason);
    // The table plays a card without asking the gate, so refused ones get here too; the two keys
    // show that no family reported a payment or a gain.
    expect(Object.keys(table.play(card))).toEqual(['action', 'actorContext']);
  });

  it('is refused by the settlement itself only for swallowed objects and a core', () => {
    const { actor, battle } = sitDown();
    const recheck = (card: DuelAction) =>
      recheckTechniques('prepared', { ...card, tacticalResourceCost: 2 }, actor, battle);
    // The stock is empty, so a cost of 2 meets 0 layers. The core is refused unless the bypass
    // flag is set, while ice passes this step with the same shortage.
    expect(recheck(tactic('bombrixCoreCharge'))).toEqual({
      reason: '核心资源不足（需要2层，当前0层）',
      tacticalResourceKind: 'bombrixCoreCharge',
    });
    expect(
      recheck(tactic('bombrixCoreCharge', { ysmeerArsenalCopiedSpecialResourceBypass: true })),
    ).toBeUndefined();
    expect(recheck(tactic('iceLayers'))).toBeUndefined();
  });
});

describe('rope and tickets', () => {
  it('the rope starts whole, and a card that skipped the gate takes what is left', () => {
    const table = sitDown();
    const cut = { id: 'drisquane_technique_break' };
    // The cut names no cost, so the 2 comes with its id. Three cuts find 5, 3 and 1, and the last
    // takes the 1 that is left instead of going below 0.
    expect(table.play(cut).drisquane).toEqual({ lengthBefore: 5, lengthAfter: 3, cost: 2, maxLength: 5 });
    table.play(cut);
    expect(table.play(cut).drisquane).toMatchObject({ lengthBefore: 1, lengthAfter: 0 });
  });

  it('tickets stop at eight, and the log names what was really spent', () => {
    const table = sitDown();
    table.fill('tickets', 7);
    table.play({ id: 'recontract_receipt_stock', label: '攒票' });
    table.fill('tickets', 2);
    table.play({ id: 'recontract_excavator', label: '挖掘机', contractTicketGain: 1 });
    // The newest entry comes first. Of the 3 tickets added to 7 only 1 fits under eight, so the
    // delta is 1 although the text says 3.
    expect(table.battle.resourceLog.map(({ detail, delta }) => [detail, delta.contractTickets])).toEqual([
      ['挖掘机：消耗 2 张，补充 1 张，当前 1/8。', -1],
      ['攒票：补充 3 张，当前 8/8。', 1],
    ]);
  });
});

describe('the comedian and the stance', () => {
  const bit: DuelAction = {
    id: 'comedian_bit',
    description: '抖包袱。',
    damage: 40,
    block: 100,
    stabilityDamage: 100,
  };

  // The numbers are damage, block and stability damage, starting from 40, 100 and 100. Six humor
  // alone raises the damage by 35 percent to 54. Cold lowers the numbers, and costs the same 0.08
  // of hit rate at 3 as at 4.
  it.each([
    [6, 0, [54, 130, 124], undefined],
    [0, 4, [27, 72, 80], -0.08],
    [6, 3, [45, 109, 109], -0.08],
  ])(
    'humor %d and cold %d bend the card that is played, not the one that is shown',
    (humor, cold, numbers, hit) => {
      const table = sitDown();
      table.fill('humor', humor);
      table.fill('cold', cold);
      // This asks for the same object, since showing the card must not patch it.
      expect(table.show(bit)).toBe(bit);
      const { action } = table.play(bit);
      expect([action.damage, action.block, action.stabilityDamage]).toEqual(numbers);
      expect(action.hitRateModifier).toBe(hit);
      expect(action.effectSummary).toBe(hit && '抖包袱。（冷场过高，成功率下降。）');
    },
  );

  it('a bit counts the humor from before it, and moves all three stocks', () => {
    const table = sitDown();
    table.fill('humor', 5);
    table.fill('taboo', 3);
    const changes = {
      comedianHumorGain: 2,
      comedianColdGain: 2,
      comedianColdReduce: 1,
      comedianTabooGain: -5,
    };
    const { action, comedian } = table.play({ ...bit, ...changes });
    // Humor 5 turns 40 into 52, and 6 would give 54, so the laugh that this bit brings does not
    // count for the bit itself.
    expect(action.damage).toBe(52);
    // The deltas are what really moved: humor gains 1 of its 2 because it stops at 6, and taboo
    // loses 3 of the 5 because it stops at 0.
    expect(comedian).toEqual({
      before: { humor: 5, cold: 0, taboo: 3 },
      after: { humor: 6, cold: 1, taboo: 0 },
      delta: { humor: 1, cold: 1, taboo: -3 },
    });
  });

  it('a locked plan counts on the cold that a bit brings, and on none of its laughs', () => {
    const table = sitDown();
    table.reserve({ ...bit, comedianHumorGain: 2, comedianColdGain: 2, comedianColdReduce: 1 });
    // The plan books the full 2 cold without the reduction of 1, and leaves humor at 0, so a later
    // card in it cannot be paid with laughs that are not yet earned.
    expect([table.stock('humor'), table.stock('cold')]).toEqual([0, 2]);
  });

  it('the simple domain holds better against an open domain', () => {
    const guard = { id: 'wexmoor_simple_domain_guard', block: 30 };
    const table = sitDown();
    table.fill('stance', 2);
    expect(table.play(guard).action).toEqual({ ...guard, block: 33, effect: { block: 33 }, effects: {} });
    table.opponent.domain.active = true;
    // Against the open domain the same 30 block becomes 39 instead of 33. The first guard spent no
    // stance, so the gain of 4 starts from 2 and stops at 5.
    const { action, wexmoorGuard } = table.play({ ...guard, wexmoorStanceGain: 4 });
    expect(action).toMatchObject({ block: 39, domainPressure: 10, effects: { sureHitScale: 0.42 } });
    expect(wexmoorGuard).toEqual({ before: 2, after: 5, delta: 3 });
  });
});

describe('disasters and tactical resources', () => {
  it('count once, by the stock just before the card pays', () => {
    const table = sitDown();
    table.fill('ratioWeakpoint', 4);
    const shown = table.show(tactic('ratioWeakpoint', { effect: { damage: 50 }, tacticalResourceCost: 2 }));
    expect(shown).toMatchObject({ damage: 61, blockIgnoreRatio: 0.24 });
    // Showing a card that was already shown must change nothing, or its bonus would grow with each
    // look.
    expect(table.show(shown)).toEqual(shown);

    // As the hand keeps it, sends it and stamps it.
    const picked: DuelAction = { ...JSON.parse(JSON.stringify(shown)), selectedCount: 2 };
    // Each play starts again from the original 50 and the layers present at that moment: 61 with
    // 4, 56 with 2, plain 50 with none. With no layers left, even the damage and blockIgnoreRatio
    // fields that the showing added have to disappear.
    expect(table.play(picked).action).toMatchObject({ effect: { damage: 61 }, selectedCount: 2 });
    expect(table.play(picked).action).toMatchObject({ effect: { damage: 56 }, blockIgnoreRatio: 0.12 });
    const { action } = table.play(picked);
    expect([action.effect, action.damage, action.blockIgnoreRatio]).toEqual([
      { damage: 50 },
      undefined,
      undefined,
    ]);
  });

  // Damage, block, ceDamage and stabilityDamage start at 100. The two nail rows differ in
  // damageType alone, and soul lifts the plain damage to 130 as well. A hit rate already on the
  // card is added to, so 0.1 becomes 0.18.
  it.each<[Stock, number, Partial<DuelAction>, object]>([
    ['nailMarks', 5, { damageType: 'soul' }, { ceDamage: 140, damage: 130 }],
    ['nailMarks', 5, {}, { ceDamage: 140, damage: 100 }],
    ['boogieTempo', 4, { hitRateModifier: 0.1 }, { block: 118, hitRateModifier: 0.18 }],
    ['bombrixCoreCharge', 5, {}, { damage: 120, block: 120 }],
    ['constructionMaterial', 6, { name: '真球' }, { damage: 136, block: 121, blockIgnoreRatio: 0.55 }],
    ['skyFold', 6, {}, { block: 133, hitRateModifier: 0.14, effects: { evasionBonus: 0.22 } }],
    ['graniteCharge', 4, {}, { damage: 130, stabilityDamage: 122 }],
    ['iceLayers', 2, {}, { damage: 109, stabilityDamage: 113, hitRateModifier: 0.05 }],
    ['ysmeerManifestSustain', 4, {}, { damage: 122, block: 114 }],
    [
      'cursedObjectSediment',
      6,
      { label: '黑闪·反领域' },
      { damage: 139, hitRateModifier: 0.1, domainPressure: 12 },
    ],
    ['throatStrain', 6, {}, { damage: 100, block: 100 }],
  ])('%s at %d strengthens %o', (kind, layers, fields, expected) => {
    const table = sitDown();
    table.fill(kind, layers);
    const card = tactic(kind, { damage: 100, block: 100, ceDamage: 100, stabilityDamage: 100, ...fields });
    // The card is both shown and played, so these numbers hold only if the second step does not
    // add to the first.
    expect(table.play(table.show(card)).action).toMatchObject(expected);
  });

  it('heat, seeds and the own domain strengthen a disaster once each', () => {
    const table = sitDown();
    table.fill('flameHeat', 4);
    table.fill('curseSeeds', 6);
    const played = (card: DuelAction) => table.play(table.show(card)).action;
    const flame = disaster('flameHeat', { damage: 100, domainPressure: 50, damageType: 'domain' });
    expect(played({ ...flame, specialHandTags: ['disaster_flames'] })).toMatchObject({ damage: 110 });
    expect(played(disaster('curseSeeds', { block: 100, healing: 100 }))).toMatchObject({
      block: 115,
      healing: 121,
    });
    // With the own domain open, the same flame rises from 110 to 119 and its pressure from 50 to
    // 57. The last card carries the mark in tags instead of specialHandTags, and gets the heat
    // without the domain's share.
    table.actor.domain.active = true;
    expect(played({ ...flame, specialHandTags: ['disaster_flames'] })).toMatchObject({
      damage: 119,
      domainPressure: 57,
    });
    expect(played({ ...flame, tags: ['disaster_flames'] })).toMatchObject({
      damage: 110,
      domainPressure: 50,
    });
  });

  it('a gain that waits for the hit is lost with a miss, and stops at the maximum', () => {
    const table = sitDown();
    table.fill('curseSeeds', 5);
    const seed = disaster('curseSeeds', { disasterResourceGain: 2, resourceGainTiming: 'onHit' });
    // A miss leaves the 2 seeds pending and the stock at 5. When the card lands, 5 plus 2 stops at
    // 6, so 1 is applied.
    const missed = table.play(seed, { evaded: true });
    expect(missed.disasterResource).toMatchObject({ after: 5, appliedGain: 0, pendingGain: 2 });
    expect(table.play(seed).disasterResource).toMatchObject({
      after: 6,
      delta: 1,
      appliedGain: 1,
      pendingGain: 0,
    });
    const nail = tactic('nailMarks', { tacticalResourceGain: 1, resourceGainTiming: 'onHit' });
    expect(table.play(nail).tacticalHumanResource).toMatchObject({ after: 1, max: 5, pendingGain: 0 });
  });

  it('a strained throat takes no more than it can bear', () => {
    const table = sitDown();
    const shout = tactic('throatStrain', { tacticalResourceGain: 2, tacticalResourceStrain: true });
    table.fill('throatStrain', 4);
    // This stock is a load, so the gain is what can close the card. 4 plus 2 still fits, the
    // reservation books it, and the next 2 are refused.
    expect([table.refusal(shout), table.reserve(shout)]).toEqual(['', true]);
    expect([table.refusal(shout), table.reserve(shout)]).toEqual(['负荷过高，无法继续强行使用', false]);
  });

  it('the countdown runs only inside its own, unanswered domain', () => {
    const { refusal, actor, battle } = sitDown();
    const knell = { id: 'knell', tags: ['Smallpox_Deity_Countdown'] };
    // The helper leaves the domain open, so the refusal for a closed one has to be asked before
    // its first call.
    const inside = (domainClass: string, specialEffectEffective: boolean) => {
      actor.domain.active = true;
      battle.domainProfileStates.left = {
        ownerSide: 'left',
        domainClass,
        specialEffectEffective,
      } as DomainProfileState;
      return refusal(knell);
    };
    expect(refusal(knell)).toBe('沃朗珂领域尚未展开');
    expect(inside('sure_hit', true)).toBe('当前领域不是沃朗珂的三刻处刑领域');
    expect(inside('countdown_execution', false)).toBe('沃朗珂领域效果已被反制');
    expect(inside('countdown_execution', true)).toBe('');
  });

  // Active miracle cards are disabled in all three rows. The right side is bound when
  // finiteMiracles is absent and freed by an explicit false; the left side is free under the very
  // settings that bind the right.
  it.each([
    ['right', {}, '本场奇迹库存固定，仅在致死时自动消耗'],
    ['right', { finiteMiracles: false }, ''],
    ['left', {}, ''],
  ] as const)('a fixed stock of miracles binds the boss alone (%s, %o)', (side, settings, reason) => {
    const bossMechanic = { id: 'dravmire_miracle_hunt', disableActiveMiracleCards: true, ...settings };
    const table = sitDown({ activityContext: { type: 'velin', bossMechanic } }, side);
    expect(table.refusal(tactic('miracleStockpile', { tacticalResourceGain: 1 }))).toBe(reason);
  });
});

describe('whatever is played', () => {
  it('a card of no family passes untouched, and shows nobody a stock', () => {
    const table = sitDown();
    const punch = { id: 'punch', damage: 20 };
    expect([table.refusal(punch), table.reserve(punch)]).toEqual(['', true]);
    expect(table.play(table.show(punch)).action).toBe(punch);
    expect(listCounters(table.battle, 'left')).toEqual([]);
  });

  it('every stock stays within its bounds, and looking at a card changes none', () => {
    // The fixed seed deals the same cards on each run, so a reported sequence can be reproduced.
    const random = seededRandom('stocks');
    const amounts = [0, 0, 1, 1, 2, 0.5, -3, 1e9, Number.NaN, Number.POSITIVE_INFINITY];
    const pick = <Entry>(list: readonly Entry[]) => list[Math.floor(random() * list.length)] as Entry;
    const some = () => pick(amounts);
    const makers: (() => DuelAction)[] = [
      () => ({ id: 'drisquane_lash', drisquaneCost: some() }),
      () => ({ id: 'receipt', contractTicketCost: some(), contractTicketGain: some() }),
      () => ({
        id: 'comedian',
        comedianHumorCost: some(),
        comedianHumorGain: some(),
        comedianTabooGain: some(),
      }),
      () => ({ id: 'wexmoor_cut', wexmoorStanceCost: some(), wexmoorStanceGain: some() }),
      () =>
        disaster(pick(['flameHeat', 'curseSeeds']), {
          disasterResourceCost: some(),
          disasterResourceGain: some(),
        }),
      () =>
        tactic(pick(['skyFold', 'iceLayers']), {
          tacticalResourceCost: some(),
          tacticalResourceGain: some(),
        }),
    ];
    const faults: string[] = [];
    for (let sequence = 0; sequence < 500; sequence += 1) {
      const table = sitDown();
      for (let step = 0; step < 12; step += 1) {
        const card = { ...pick(makers)(), damage: 30, resourceGainTiming: pick(['onHit', 'onUse']) };
        const before = listCounters(table.battle, 'left');
        const isOpen = table.refusal(card) === '';
        const seen = listCounters(table.battle, 'left');
        // Only counters that existed before the question are compared; one that first appears
        // through asking is not a fault.
        if (before.some(({ id, value }) => seen.find((entry) => entry.id === id)?.value !== value))
          faults.push(`${sequence}: the gate paid for ${card.id}`);
        const { damage = 0 } = isOpen
          ? table.play(table.show(card), { evaded: random() < 0.3 }).action
          : card;
        // Six humor multiplies by 1.35, so 30 becomes 40.5, which the ceiling of 41 admits. No
        // maker brings cold, which would push the damage below 30. The negated range also catches
        // NaN, which fails both comparisons, and the check of the bounds below relies on the same
        // trick.
        if (!(damage >= 30 && damage <= 41)) faults.push(`${sequence}: ${card.id} deals ${damage}`);
      }
      for (const family of Object.values(table.battle.counterState?.sides.left ?? {}))
        for (const { id, value, max } of Object.values(family))
          if (!(value >= 0 && value <= max)) faults.push(`${sequence}: ${id} is ${value}`);
    }
    expect(faults).toEqual([]);
  });
});
