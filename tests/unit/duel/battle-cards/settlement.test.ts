// What a card does depends on who plays it against whom.
import { describe, expect, it } from 'vitest';
import { BATTLE_PANEL_RANKS } from '../../../../game/duel/battle-cards/ranks.ts';
import { battleDataDirect } from '../../../../game/duel/facades/battle-data.ts';
import { aCard, aDomain } from './documents.ts';

const {
  calculateBattleCardSettlement,
  calculateBattleTargetMitigation,
  buildBattleCardSettlementDescription,
  getBattleCardCoreWeights,
  getBattleEfficiencyCostMultiplier,
  resolveBattleCardCeCost,
} = battleDataDirect;

/**
 * The ranks lie two levels down in characterCardProfile, while the target below carries baseStats
 * directly. Both shapes have to be understood. With 150 of 200, the fighter stays above half after
 * paying for the fixture card.
 */
const swordsman = {
  characterCardProfile: {
    baseStats: {
      cursedEnergy: 'SS',
      control: 'SSS',
      efficiency: 'S',
      body: 'A',
      martial: 'SS',
      talent: 'SS',
    },
  },
  ce: 150,
  maxCe: 200,
};
const target = { baseStats: { body: 'SS', martial: 'A' } };

describe('a card in play', () => {
  it('hits with everything that its fighter brings, less what the target takes away', () => {
    // The hit is 88.59 before the target counts. Its martial rank A lifts accuracy from 1.141 to
    // 1.188 and the hit to about 92.22, so martial prevents nothing. The body of rank SS resists
    // 0.221, a quarter of that is penetrated, and the remaining 0.165 takes 15.252, which leaves
    // 76.972. The price is 56.7 × 0.824 = 46.721, and 103.279 of 200 is still above the threshold
    // of one half.
    expect(calculateBattleCardSettlement(aCard(), swordsman, target)).toMatchObject({
      cost: { ap: 1, ce: 46.721, dynamic: null },
      damage: 76.972,
      stabilityDamage: 13.829,
      domainPressure: 15.278,
      ceAfterCost: 103.279,
      highCeActive: true,
      mitigation: {
        damageBeforeTargetDefenses: 88.59,
        rawBodyResistanceRatio: 0.221,
        bodyResistanceRatio: 0.165,
        defensePenetrationRatio: 0.25,
        bodyResistancePrevented: 15.252,
        targetMartialPrevented: 0,
        panelPrevented: 15.252,
      },
      multipliers: {
        cost: 0.824,
        accuracyBeforeTargetEvasion: 1.141,
        accuracy: 1.188,
        source: 1.314,
        talentDamage: 1.069,
        resistance: 0.835,
        coreWeights: { martial: 0, technique: 1 },
      },
    });
  });

  it('does what is written when neither fighter is known', () => {
    // The multiplier of 1 and the plain source remove the card's own bonus and its penetration.
    // What remains is the resistance of a target taken for rank S, 0.14, so 100 becomes 86. The
    // price shows the same default, since an unknown efficiency also counts as S.
    const plain = aCard({
      'scaling.baseDamageMultiplier': 1,
      'scaling.source': '攻击',
      'effect.damage': 100,
    });
    const result = calculateBattleCardSettlement(plain);
    expect(result).toMatchObject({ damage: 86, cost: { ce: 46.721 }, highCeActive: false });
  });

  it('hits harder while enough cursed energy is left, up to the very threshold', () => {
    // The threshold is measured after payment, with efficiency switched off to keep the price at
    // 50. From 100 the fighter keeps 50, exactly the share 0.5, and the bonus holds; from 99 the
    // share is 0.49 and it does not. A maximum of 0 gives no bonus.
    const card = aCard({ 'cost.ce': 50, 'cost.affectedByEfficiency': false });
    const left = (ce: number, maxCe = 100) => calculateBattleCardSettlement(card, { ce, maxCe });
    expect(left(100)).toMatchObject({ ceAfterCost: 50, highCeActive: true });
    expect(left(99)).toMatchObject({ highCeActive: false });
    expect(left(100, 0)).toMatchObject({ highCeActive: false });
  });

  it('relieves a domain, but never deals negative damage', () => {
    // The sign has a meaning only for the load, where -6 lightens a domain. Negative cursed energy
    // damage and negative pressure are raised to 0, so a card cannot heal its target through them.
    const card = aCard({ 'effect.domainLoad': -6, 'effect.ceDamage': -5, 'effect.domainPressure': -3 });
    expect(calculateBattleCardSettlement(card)).toMatchObject({
      baseDomainLoad: -6,
      domainLoad: -6,
      ceDamage: 0,
      domainPressure: 0,
    });
  });

  it('adds the load of the domain action that it carries out', () => {
    // The card's load of 2 and the action's 5 make 7, and both parts are reported separately. If
    // the caller already holds a resolved action, that one is used and handed back, which gives 2
    // + 1 = 3 without any domain document.
    const card = aCard({ domain: { id: 'test_domain', action: 'expand_shadow' }, 'effect.domainLoad': 2 });
    const domains = { domains: [aDomain()] };
    const result = calculateBattleCardSettlement(card, null, null, { domainsDoc: domains });
    expect(result).toMatchObject({ domainLoad: 7, baseDomainLoad: 2, domainActionLoadDelta: 5 });
    const prepared = { domainLoadDelta: 1 };
    expect(calculateBattleCardSettlement(card, null, null, { domainActionRuntime: prepared })).toMatchObject({
      domainLoad: 3,
      domainActionRuntime: prepared,
    });
  });

  it('has a price and no effect without coefficients, and is refused without an effect', () => {
    // Without scaling the price stays at the written 56.7, although this fighter's efficiency
    // would lower it. The exact comparison also fixes the short shape of the answer, which has no
    // mitigation or multipliers. A missing effect is an error and gets no such fallback.
    const old = aCard({ scaling: undefined });
    expect(calculateBattleCardSettlement(old, swordsman)).toEqual({
      cost: { ap: 1, ce: 56.7, hp: 0, dynamic: null },
      damage: 0,
      block: 0,
      shield: 0,
      healing: 0,
      _fallback: true,
    });
    expect(() => calculateBattleCardSettlement(aCard({ effect: undefined }))).toThrow('no effect');
  });
});

describe('the price in cursed energy', () => {
  // Ranks and multipliers are paired by position. Adding or moving a rank in BATTLE_PANEL_RANKS
  // shifts the pairs, so this list has to change together with it.
  it.each(
    BATTLE_PANEL_RANKS.map((rank, index) => [
      rank,
      [1.32, 1.24, 1.16, 1.08, 1, 0.92, 0.824, 0.728, 0.616, 0.504, 0.36][index],
    ]),
  )('is multiplied for efficiency %s by %s', (rank, multiplier) => {
    expect(getBattleEfficiencyCostMultiplier({ baseStats: { efficiency: rank } })).toBe(multiplier);
  });

  it('is that of an S where nothing is said, and as written where no rank stands', () => {
    // Three cases are kept apart: no rank given means S, a text that is no rank means the neutral
    // 1, and a rank with spaces and small letters is still read. The rank may stand in baseStats,
    // in stats or on the fighter directly.
    expect(getBattleEfficiencyCostMultiplier({})).toBe(0.824);
    expect(getBattleEfficiencyCostMultiplier({ stats: { efficiency: '7.5' } })).toBe(1);
    expect(getBattleEfficiencyCostMultiplier({ efficiency: ' ss ' })).toBe(0.728);
  });

  it('can follow what the fighter has', () => {
    const fighter = { ce: 80, maxCe: 200 };
    // The fighter has 80 of 200, so a share of the current amount and a share of the maximum give
    // different prices. Without a basis the maximum counts: 0.25 × 200 = 50, which replaces the
    // written 10 or is added to it for 60.
    const priceOf = (dynamicResourceCost: object, ce = 10) =>
      resolveBattleCardCeCost(aCard({ 'cost.ce': ce, 'effect.special': { dynamicResourceCost } }), fighter);
    expect(priceOf({ ratio: 0.25, mode: 'replace' }).baseCe).toBe(50);
    expect(priceOf({ ratio: 0.25, mode: 'add' }).baseCe).toBe(60);
    // One and a half times the current 80 would be 120, but the price ends at 80, so the card
    // cannot demand more than the fighter holds.
    expect(priceOf({ ratio: 1.5, mode: 'replace', basis: 'current' }).baseCe).toBe(80);
    // A dynamic cost in another resource leaves the cursed energy price as written and is not
    // reported as dynamic here.
    expect(priceOf({ ratio: 0.25, resource: 'hp' })).toMatchObject({ baseCe: 10, dynamic: null });
    expect(priceOf({ ratio: 0.25, affectedByEfficiency: false }).affectedByEfficiency).toBe(false);
  });
});

describe('the core of an attack', () => {
  // With both weights at 0 the card gives no answer of its own, and the choice falls to its tags,
  // then its name, then technique.
  const silent = { 'scaling.martialCoreWeight': 0, 'scaling.techniqueCoreWeight': 0 };
  // Weights are brought to a sum of 1, so 3 and 1 become 0.75 and 0.25. A card without damage or
  // with the source 非攻击 gets 0 for both, even though the fixture still has a technique weight of
  // 1.
  it.each([
    ['as its weights say', { 'scaling.martialCoreWeight': 3, 'scaling.techniqueCoreWeight': 1 }, 0.75, 0.25],
    ['nothing for a card that does not hit', { 'effect.damage': 0 }, 0, 0],
    ['nothing for support', { 'scaling.source': '非攻击' }, 0, 0],
    ['half and half for frames', { ...silent, tags: ['projection_sorcery'] }, 0.5, 0.5],
    ['the body for a cursed tool', { ...silent, tags: ['咒具'] }, 1, 0],
    ['the body for the restricted', { ...silent, name: '天与咒缚（肉体强化型）的拳' }, 1, 0],
    ['technique otherwise', silent, 0, 1],
  ])('is %s', (_, changes, martial, technique) => {
    expect(getBattleCardCoreWeights(aCard(changes))).toEqual({ martial, technique });
  });
});

describe('the body of the target', () => {
  // S is the base of 0.14, and the others move from it by 0.07 a step. The steps are uneven: A
  // fits -0.9 and gives 0.077, SSS fits 2.35 and gives 0.3045, rounded to 0.305. B ends at the
  // floor of 0.04. The text 9000 is no rank and counts as S.
  it.each([
    ['B', 0.04],
    ['A', 0.077],
    ['S', 0.14],
    ['SSS', 0.305],
    ['EX', 0.473],
    ['9000', 0.14],
  ])('of rank %s takes away %s', (body, ratio) => {
    expect(calculateBattleTargetMitigation(1000, { body }).mitigation.rawBodyResistanceRatio).toBe(ratio);
  });

  it('is passed by to nine tenths at most', () => {
    // The unknown target resists 0.14. Penetration of 1.2 is cut to 0.9, so a tenth of the
    // resistance remains: 100 × 0.14 × 0.1 = 1.4 is prevented. Damage that is not a number becomes
    // 0 and does not spread into later sums.
    const hit = calculateBattleTargetMitigation(100, null, { defensePenetrationRatio: 1.2 });
    expect(hit).toMatchObject({ damage: 98.6, mitigation: { defensePenetrationRatio: 0.9 } });
    expect(calculateBattleTargetMitigation(Number.NaN).damage).toBe(0);
  });
});

it('is told in figures', () => {
  // Seven percent of the current 150 is 10.5, and the efficiency multiplier 0.824 makes it 8.652.
  // The damage is the same as with the written price, because the fighter is above the energy
  // threshold either way.
  const card = aCard({
    'effect.special': { dynamicResourceCost: { ratio: 0.07, mode: 'replace', basis: 'current' } },
  });
  // Each line of the text is compared whole, so wording, order and rounding are all part of what
  // is expected.
  expect(buildBattleCardSettlementDescription(card, swordsman, target).split('\n')).toEqual([
    '实际消耗：咒力 8.652（当前咒力 7%）',
    '实际输出：伤害 76.972，格挡 0，护盾 0，治疗 0',
    '资源结算：咒力伤害 0，稳定性伤害 13.829，领域负荷 0，领域压力 15.278',
    '穿透结算：忽略 25% 体质抗性与单位格挡',
  ]);
});
