// What a card costs a fighter, and what it does in his hands.
import { expect, test } from 'vitest';
import { DUEL_RANKS } from '../../../../game/character/ranks.ts';
import { rankFromVisibleGrade, scoreToDuelRank } from '../../../../game/duel/cards/numbers/ranks.ts';
import { duelCardTemplate as cards } from '../../../../game/duel/facades/card-template.ts';

test('every rank of efficiency has its price', () => {
  // The prices fall as the rank rises. B is the neutral rank at 1, A pays 0.92, and EX at the end
  // pays 0.36. The function is handed to map directly, so it also has to put up with the index and
  // the array as further arguments.
  expect(DUEL_RANKS.map(cards.getDuelEfficiencyCostMultiplier)).toEqual([
    1.32, 1.24, 1.16, 1.08, 1, 0.92, 0.824, 0.728, 0.616, 0.504, 0.36,
  ]);
  // The same function takes a whole fighter and reads the rank from ceEfficiency.
  expect(cards.getDuelEfficiencyCostMultiplier({ ceEfficiency: 'A' })).toBe(0.92);
  // Blanks and lower case are forgiven, so ' ss ' is read as SS. 'S+' is no known rank and falls
  // back to the neutral 1, not to the nearby S.
  expect([cards.getDuelRankMultiplier(' ss '), cards.getDuelRankMultiplier('S+')]).toEqual([2.05, 1]);
});

test.each([
  ['specialGradeLow', 'SS'],
  ['expert', 'SS'],
  ['准一级', 'A'],
  ['semiGrade1', 'A'],
  ['二级', 'B'],
  ['Grade 3', 'C'],
  ['grade4', 'D'],
  ['support', 'B'],
  ['', 'B'],
])('the grade %s stands for the rank %s', (grade, rank) => {
  // Grades arrive in Chinese, in English and in several spellings, and all of them have to meet in
  // one scale. A blank grade ends at B, the same rank that stands for an unknown score.
  expect(rankFromVisibleGrade(grade)).toBe(rank);
});

test('scores fall into ranks; what is no score is the standard one', () => {
  // The lower bound belongs to the rank: 5.8 is already S and 5.79 is still A. Text that is no
  // number gives B instead of the lowest rank.
  expect([5.8, 5.79, 0.5, 12, '？'].map(scoreToDuelRank)).toEqual(['S', 'A', 'E-', 'EX', 'B']);
});

test('a fighter of whom nothing is known is the standard one', () => {
  // The defaults are not all alike. The pool starts at B with a multiplier of 1, but weapons and
  // domains start at C, so an unknown fighter has a weapon multiplier of 0.8. Energy and an innate
  // technique are assumed, while a domain and cursed tools are not.
  expect(cards.getDuelCharacterCombatStats({})).toMatchObject({
    characterId: '',
    cePool: 'B',
    weaponMastery: 'C',
    domainSkill: 'C',
    isZeroCe: false,
    hasCe: true,
    hasInnateTechnique: true,
    hasDomainAccess: false,
    usesCursedTools: false,
    ceMaxOutput: 'B',
    ceMaxOutputScore: 4,
    multipliers: { cePool: 1, weaponMastery: 0.8 },
  });
});

test.each([
  [
    'a grade ranks what nothing else does',
    { visibleGrade: '特级', speed: 'a' },
    { cePool: 'SS', speed: 'A' },
  ],
  [
    'an unreadable rank is not looked for elsewhere',
    { cePool: 'S+', baseStats: { cursedEnergy: 'SS' } },
    { cePool: 'B' },
  ],
  [
    'a resource is read through its profile',
    { characterCardProfile: { baseStats: { body: 'S' } } },
    { physicalPower: 'S' },
  ],
  [
    'an answer to domains is no domain',
    { traits: ['简易领域'], hasDomainAccess: true },
    { hasDomainAccess: false, domainSkill: 'C' },
  ],
  [
    'a named domain opens',
    { domainProfile: '瑟拉顿', grade: '一级' },
    { hasDomainAccess: true, domainSkill: 'A' },
  ],
  ['who says so uses cursed tools', { usesCursedTools: true }, { usesCursedTools: true }],
  ['a flag keeps it closed', { domainProfile: '瑟拉顿', flags: ['noDomain'] }, { hasDomainAccess: false }],
  ['a strong axis lifts the output', { cePool: 'S', axes: { vesk: 9 } }, { ceMaxOutputScore: 5.38 }],
  [
    'ranks make the output',
    { cePool: 'S', ceControl: 'A', techniquePower: 'SS' },
    { ceMaxOutput: 'S', ceMaxOutputScore: 5.92 },
  ],
  [
    'exact scores go before ranks',
    { raw: { cursedEnergyScore: 12, controlScore: 12 } },
    { ceMaxOutputScore: 9.6 },
  ],
  [
    'no output is beyond EX',
    { raw: { cursedEnergyScore: 12 }, axes: { vesk: 90 } },
    { ceMaxOutput: 'EX', ceMaxOutputScore: 12 },
  ],
])('%s', (_, fighter, stats) => {
  // Only the fields named in a row are compared. Two rows show limits that are easy to break: 'S+'
  // in cePool ends the search at B although baseStats offers SS, and an axis of 90 cannot lift the
  // output above 12.
  expect(cards.getDuelCharacterCombatStats(fighter)).toMatchObject(stats);
});

test('without cursed energy only body and tools are left, whatever else the profile says', () => {
  // The pool of EX and the domain are there to be overruled. The trait has to be judged before the
  // single fields are read, or the fighter would keep energy that his body cannot have.
  const fighter = { traits: ['天与咒缚（肉体强化型）'], cePool: 'EX', hasDomainAccess: true };
  expect(cards.getDuelCharacterCombatStats(fighter)).toMatchObject({
    cePool: 'E',
    physicalPower: 'SS',
    speed: 'S',
    weaponMastery: 'SS',
    isZeroCe: true,
    hasCe: false,
    hasDomainAccess: false,
    usesCursedTools: true,
    ceMaxOutput: 'E',
    ceMaxOutputScore: 1,
  });
});

/**
 * Efficiency S has the factor 0.824, so 20 becomes 16.48 before the risk is counted. The high risk
 * of the first row then brings it up to 18.
 */
const thrifty = { ceEfficiency: 'S' };
test.each([
  ['by efficiency and risk', { cost: { ce: 20 }, risk: 'high' }, thrifty, { baseCost: 20, finalCost: 18 }],
  ['at least 1', { ceCost: 0.5, risk: 'low' }, { ceEfficiency: 'EX' }, { finalCost: 1 }],
  ['nothing for nothing', { ceCost: -3 }, thrifty, { baseCost: 0, finalCost: 0 }],
  ['a share of the pool', { cost: { minCe: 10, ceRatio: 0.1 } }, { maxCe: 150 }, { baseCost: 15 }],
  ['the least price without a pool', { cost: { minCe: 10, ceRatio: 0.1 } }, {}, { baseCost: 10 }],
  [
    'nothing on the path without energy',
    { ceCost: 20, tags: ['零咒力'] },
    thrifty,
    { finalCost: 0, costType: 'zero_ce' },
  ],
  [
    'an unknown risk as a medium one',
    { ceCost: 20, risk: 'normal' },
    {},
    { finalCost: 20, riskCostMultiplier: 1 },
  ],
])('a card costs %s', (_, card, fighter, price) => {
  // A positive price never falls below 1 here, but a negative one is first raised to 0 and then
  // stays free. With a share, the larger amount counts: 0.1 of a pool of 150 is 15 and beats the
  // minimum of 10, and without a known pool the minimum remains.
  expect(cards.calculateDuelCardCeCost(card, fighter)).toMatchObject(price);
});

test('a card in the shape of a battle card costs everybody what is written', () => {
  // The effect object and the contexts beside the cost give this card the other shape. Neither the
  // efficiency S nor the high risk touches its 8, and the answer has no baseCost, which the exact
  // toEqual confirms.
  const card = { cost: { ce: 8 }, effect: { damage: 1 }, contexts: ['normal'], risk: 'high' };
  expect(cards.calculateDuelCardCeCost(card, thrifty)).toEqual({ finalCost: 8 });
  const own = { ceEfficiency: 'EX' };
  // Card and fighter may also come together in one object. No risk is given, so only the
  // efficiency counts: 100 times 0.36 is 36.
  expect(cards.calculateDuelCardCeCost({ action: { ceCost: 100 }, actor: own }).finalCost).toBe(36);
});

/**
 * This fighter has no techniquePower, so whatever depends on the technique stays at the neutral
 * rank. That is why the evidence pressure of 10 below does not move.
 */
const strong = { physicalPower: 'S', cePool: 'S', ceControl: 'A' };
test.each([
  ['no weights: the same for everybody', { damage: 20 }, { finalDamage: 20 }],
  ['a pool of S', { damage: 20, baseCePoolScale: 0.5 }, { finalDamage: 24 }],
  ['the body', { damage: 16, basePhysicalScale: 1 }, { finalDamage: 22 }],
  ['pool and control', { damage: 14, baseCePoolScale: 0.35, baseCeControlScale: 0.25 }, { finalDamage: 17 }],
  ['block keeps its decimal', { block: 24, basePhysicalScale: 1 }, { finalBlock: 33.1, finalDamage: 0 }],
  ['a shield is a block', { block: 3, baseShield: 10 }, { finalBlock: 10 }],
  ['healing inside the effect', { effect: { healing: 20 } }, { finalHealing: 20 }],
  ['pressure', { domainPressure: 16 }, { finalDomainPressure: 16 }],
  ['ten shadows hit harder', { damage: 18, tags: ['十影'] }, { finalDamage: 22 }],
  ['their summoned units do not', { id: 'unit_x', damage: 18, tags: ['十影'] }, { finalDamage: 18 }],
  ['the court reads the technique', { baseEvidencePressure: 10 }, { finalEvidencePressure: 10 }],
])('%s', (_, card, numbers) => {
  // A card without weights ignores the fighter. With a full physical weight, S multiplies by
  // 1.378: damage of 16 gives 22.05 and is shown as 22, whereas block of 24 gives 33.07 and keeps
  // one decimal as 33.1. A shield of 10 beside a block of 3 gives 10, not 13.
  expect(cards.calculateDuelCardFinalPreview(card, strong)).toMatchObject(numbers);
});

test('each of the four numbers can be asked for by itself', () => {
  const card = { damage: 10, block: 20, healing: 30, domainPressure: 40 };
  // No fighter is passed, so the values come out as written. Four different numbers make sure that
  // no function returns the value of its neighbour.
  expect([
    cards.calculateDuelDamageFromCard(card),
    cards.calculateDuelBlockFromCard(card),
    cards.calculateDuelHealingFromCard(card),
    cards.calculateDuelDomainPressureFromCard(card),
  ]).toEqual([10, 20, 30, 40]);
});

test('the modifier says from what it was made', () => {
  const blow = { damage: 16, basePhysicalScale: 1 };
  // The total is worked out backwards from the rounded result: 22 divided by 16 is 1.375, although
  // the only factor is 1.378. Code that multiplies the factors will not get exactly
  // totalMultiplier.
  expect(cards.calculateDuelCardFinalPreview(blow, strong)).toHaveProperty('valueModifierBreakdown', {
    target: '伤害',
    baseValue: 16,
    finalValue: 22,
    totalMultiplier: 1.375,
    factors: [
      {
        label: '角色体术',
        value: 1.378,
        rawValue: 1.378,
        coefficient: 1,
        coefficientField: 'physicalPower',
        multiplier: 1.378,
      },
    ],
    weights: { cePool: 0, ceControl: 0, physical: 1 },
    source: 'standardized-output-base-character-value-modifier',
  });
});

test('a weak body keeps a third of a heavy blow', () => {
  const blow = { damage: 100, basePhysicalScale: 2 };
  // Even a weight of 2 on the rank E leaves 35 of 100, so a heavy weight cannot push a blow down
  // to nothing.
  expect(cards.calculateDuelDamageFromCard(blow, { physicalPower: 'E' })).toBe(35);
});

/**
 * This card has a scaling of its own, unlike the plainer battle card above. That is what makes its
 * price and damage depend on the fighter again.
 */
const battleCard = {
  id: 'card_gale',
  contexts: ['normal'],
  cost: { ap: 1, ce: 30, hp: 0 },
  effect: { damage: 40, block: 4, shield: 9, healing: 0, domainLoad: 6, damageType: 'technique' },
  scaling: { source: '术式', techniqueCoreWeight: 1, domainLoadMultiplier: 1 },
};

test('a battle card is settled by its own coefficients, against its opponent and with its domain action', () => {
  // The load on the card and that of the domain action are added: 6 and -2 leave 4, and the
  // multiplier of 1 changes nothing.
  const card = { ...battleCard, directDomainActionRuntime: { domainLoadDelta: -2 } };
  const fighter = { maxCe: 100, ce: 100, baseStats: { control: 'SS' } };
  const opponent = { baseStats: { body: 'SSS' } };
  const preview = cards.calculateDuelCardFinalPreview(card, fighter, { opponent });
  // The price falls from 30 to 24.72, a factor of 0.824, and keeps its decimals, where the other
  // cards are rounded to whole numbers. The block of 4 gives way to the shield of 9.
  expect(preview).toMatchObject({
    cost: { finalCost: 24.72 },
    finalBlock: 9,
    finalHealing: 0,
    finalDomainLoad: 4,
    domainActionLoadDelta: -2,
  });
  expect(preview).not.toHaveProperty('stats');
  // The opponent is left out of the second call, so the strong body on the other side is all that
  // can lower the damage. Comparing the two keeps the test free of a fixed number.
  expect(preview.finalDamage).toBeLessThan(cards.calculateDuelDamageFromCard(card, fighter));
  // Preview and price function have to agree, or a card would show one cost and charge another.
  expect(cards.calculateDuelCardCeCost(card, fighter)).toEqual({ finalCost: 24.72 });
});

test.each([
  [{ scalingProfile: 'RCT' }, 'healing'],
  [{ scalingProfile: 'card_template_runtime', tags: ['咒具'] }, 'card_template_runtime'],
  [{ tags: ['咒具', '领域'] }, 'cursed_tool'],
  [{ requiresZeroCe: true }, 'zero_ce'],
  [{ id: 'domain_expand' }, 'domain'],
  [{ tags: ['防御', '近身'] }, 'defense'],
  [{ id: 'desperate_burst' }, 'ce_burst'],
  [{ id: 'red_arrow' }, 'technique'],
  [{ id: 'tea' }, 'balanced'],
])('%o grows as %s', (card, profile) => {
  // The cases are tried in order. A stated profile goes before any tag, a tool before a domain,
  // and defence before close combat. Words in the id are enough for a match, and a card without a
  // hint ends as 'balanced'.
  expect(cards.getDuelCardScalingProfile(card)).toBe(profile);
});

test('the same words in other fields are another card', () => {
  const damages = [{ id: 'unit_a' }, { label: 'unit_a' }].map((names) =>
    cards.calculateDuelDamageFromCard({ ...names, tags: ['式神'], damage: 50 }),
  );
  // An id that starts with 'unit_' marks a summoned unit, which gets no bonus and stays at 50. The
  // same word in the label marks nothing, so the tag lifts the damage to 58. Anything that
  // remembers results by the words alone would mix the two up.
  expect(damages).toEqual([50, 58]);
});

test.each([
  [{ id: 'ten_shadows_bite' }, 22.2],
  [{ id: 'bite', actionId: 'ten_shadows_bite' }, 18],
  [{ id: 'unit_hound', label: '式神' }, 18],
])('%o with 18 damage hits for %f', (names, damage) => {
  // The base effect keeps its decimal, 22.2, which the final preview shows as a whole number. The
  // second row has a telling actionId but an id of its own, and that id decides.
  expect(cards.calculateDuelCardBaseEffect({ ...names, damage: 18 }).damage).toBe(damage);
});
