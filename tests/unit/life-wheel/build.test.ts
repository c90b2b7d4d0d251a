// What a life builds upon its attributes: effort, flavor, technique, domain, and the age of a 咒灵.
import { describe, expect, test } from 'vitest';
import { seededRandom } from '../../../game/base/random.ts';
import { getTechniqueProfileByText } from '../../../game/character/hand-tags/technique-hand-tags.ts';
import { computeCurseAgeGrowthProfile } from '../../../game/life-wheel/abilities/curse-growth.ts';
import {
  applyEffortScoreEffects,
  createEffortEffects,
  describeEffortEffects,
} from '../../../game/life-wheel/abilities/effort.ts';
import {
  getBindingAffinityMultiplier,
  getFlavorScoreModifiers,
} from '../../../game/life-wheel/abilities/flavor.ts';
import {
  adjustBaseAttributeRankWeight,
  computeAbilityBuildBonus,
  computeTechniqueSynergyBreakdown,
  computeWealthTechniqueBonus,
} from '../../../game/life-wheel/abilities/synergy.ts';
import { getCurrentTechniqueProfile } from '../../../game/life-wheel/abilities/technique-profiles.ts';
import { getCountFrom } from '../../../game/life-wheel/answers.ts';
import {
  adjustDomainEffectCountWeight,
  adjustDomainEffectWeight,
  adjustDomainTypeWeight,
  computeSelectedDomainEffectSynergy,
} from '../../../game/life-wheel/odds/domain-weights.ts';
import type { EffortEffects, WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { attributes, beginLife } from './life.ts';

/**
 * The bonus of 0.5 is the starting point of the gradeBonus figures further down; the tags move it
 * up or down.
 */
const profile = (...tags: string[]) => ({ displayName: '影（十影）', baseCombatBonus: 0.5, tags });
const strengthOf = (...tags: string[]) => ({ techniqueProfiles: { 影: profile(...tags) } });

describe('effort', () => {
  test('gives what its level promises, whatever chance says', () => {
    // Chance picks the effects, but how many there are depends on the level alone. Sixty seeds
    // make a lucky pass unlikely, and each draw starts its generator afresh from the seed.
    for (let seed = 0; seed < 60; seed += 1) {
      const draw = (level: string) => createEffortEffects(level, seededRandom(seed));
      expect(draw('懒惰，不太想动').labels).toEqual(['无加强']);
      expect(draw('一般').labels).toHaveLength(2);
      expect(draw('比较勤奋').labels).toHaveLength(3);
      expect(draw('非常勤奋').labels).toHaveLength(4);
      const patient = draw('水滴石穿的努力');
      // The set shows that the six labels differ from one another, which a plain length check
      // would miss.
      expect(new Set(patient.labels).size).toBe(6);
      expect(patient).toMatchObject({ advancedTechniqueDelta: 1 });
      expect(draw('持之以恒的刻苦努力').labels).toHaveLength(6);
      const idle = draw('彻底摆烂');
      expect(idle.buildBonus).toBe(-0.18);
      // Idleness costs techniques or tools, whichever chance picks. Math.min keeps a gain in tools
      // from hiding or faking that loss.
      expect(idle.advancedTechniqueDelta + Math.min(0, idle.toolCountDelta)).toBeLessThan(0);
    }
    // An unknown level is accepted and has no effect.
    expect(describeEffortEffects(createEffortEffects('不明', Math.random))).toBe('无修正');
  });

  // A complete set of effects from an empty level, over which the cases below lay the few fields
  // they are about.
  const nothing = createEffortEffects('', Math.random);

  // A bonus adds to a count that exists, 2 + 1 = 3, but does not turn 不会 into 1; that takes the
  // forced domain with its minimum of 1. Penalties stop at 0, as with 2 - 3. The last row shows
  // that domain effects ignore the changes meant for techniques and tools.
  test.each<[nodeId: string, answer: string, effects: Partial<EffortEffects>, count: number]>([
    ['advancedTechniqueCount', '2个', { advancedTechniqueDelta: 1 }, 3],
    ['advancedTechniqueCount', '1个', { advancedTechniqueDelta: -1 }, 0],
    ['advancedTechniqueCount', '不会', { advancedTechniqueDelta: 1 }, 0],
    ['advancedTechniqueCount', '不会', { forceDomainExpansion: true, minAdvancedTechniqueCount: 1 }, 1],
    ['toolCount', '2', { toolCountDelta: 1 }, 3],
    ['toolCount', '2', { toolCountDelta: -3 }, 0],
    ['domainEffectCount', '2', { advancedTechniqueDelta: 1, toolCountDelta: 1 }, 2],
  ])('turns %s %j with %j into %d', (nodeId, answer, effects, count) => {
    beginLife({ answers: { [nodeId]: answer }, flags: { effortEffects: { ...nothing, ...effects } } });
    expect(getCountFrom(nodeId)).toBe(count);
  });

  // Chosen for the edges: two scores tie for the lowest, 7.5 lies less than one step below 8, and
  // 12 is already beyond it.
  const raw = {
    cursedEnergyScore: 2,
    controlScore: 2,
    martialScore: 3,
    bodyScore: 7.5,
    efficiencyScore: 12,
    talentScore: 5,
  };
  // Weak boosts look for the lowest score anew each time: the first lifts one of the tied 2s to 3,
  // the second then finds the other. A general boost stops at 8, so 7.5 gains just 0.5, and 12 is
  // neither raised nor cut. The peak boost is spent on the 12 and does not pass to the next best
  // score.
  test.each([
    [
      {
        weakBoosts: [
          { count: 1, amount: 1 },
          { count: 1, amount: 1 },
        ],
      },
      { cursedEnergyScore: 3, controlScore: 3 },
    ],
    [
      { allPanelBoost: 1 },
      {
        cursedEnergyScore: 3,
        controlScore: 3,
        martialScore: 4,
        bodyScore: 8,
        efficiencyScore: 12,
        talentScore: 6,
      },
    ],
    [{ peakBoost: 2 }, { efficiencyScore: 12, bodyScore: 7.5 }],
  ])('%o raises the attributes', (effects, raised) => {
    beginLife({ flags: { effortEffects: { ...nothing, ...effects } } });
    // The effects are written into the object passed in, so the shared raw scores need a copy for
    // each case.
    const scores = { ...raw };
    applyEffortScoreEffects(scores);
    expect(scores).toEqual({ ...raw, ...raised });
  });
});

test('a colour may say two things at once', () => {
  beginLife({ flags: { cursedEnergyColor: '黑红色', personality: '平静（加四级）' } });
  const { resource, control, body, growth } = getFlavorScoreModifiers();
  // Rounded to four places, because toEqual compares exactly and sums of fractions carry
  // floating-point noise.
  expect([resource, control, body, growth].map((value) => Number(value.toFixed(4)))).toEqual([
    0.2324, 0.188, 0.1, 0.0756,
  ]);
});

// A refused gate gives 0. In the last row the gate was never answered, and hasBindingProfile is
// enough for the vows to count.
test.each([
  [{ bindingProfileGate: '否' }, 0],
  [{ bindingProfileGate: '是', hasBindingProfile: true, bindingCount: 2, sweetPreference: '狂热' }, 1.32],
  [{ hasBindingProfile: true, bindingCount: 9, sweetPreference: '天生理解束缚' }, 1.9],
])('vows of %o lead to becoming a 无敌贷款王', (flags, affinity) => {
  beginLife({ flags });
  expect(getBindingAffinityMultiplier()).toBeCloseTo(affinity);
});

describe('the ability build', () => {
  // The expected values are left as sums to show their parts: one technique starts at 0.12 and two
  // at 0.24, and particular techniques then add their own share. The twelve tools come out at
  // exactly 3, the upper limit.
  const cases: [string, Partial<WheelStoryFlags>, number][] = [
    [
      'two techniques, one of them the reverse',
      { advancedTechniques: ['反转术式', '黑闪'] },
      0.24 + 0.28 + 0.22,
    ],
    ['a domain', { advancedTechniques: ['领域展开'] }, 0.12 + 0.62],
    ['famous tools', { tools: ['德里斯', '文德博', '雨伞'], toolCount: 3 }, 0.38 + 0.18 + 0.27],
    ['talents add up', { specialTalent: '两面四臂；半人半咒' }, 1.06],
    ['a whole arsenal is capped', { tools: Array(12).fill('欧佛林'), toolCount: 12 }, 3],
  ];
  test.each(cases)('%s', (_name, flags, bonus) => {
    beginLife({ flags });
    expect(computeAbilityBuildBonus()).toBeCloseTo(bonus);
  });
});

test('money is strength only with the contract technique', () => {
  const answers = { assets: 'SSS（不知道自己有一座岛）' };
  beginLife({ answers });
  expect(computeWealthTechniqueBonus()).toBe(0);
  // Same assets as before; the technique alone turns 0 into 1.75.
  beginLife({ answers, flags: { innateTechnique: 'zav' } });
  expect(computeWealthTechniqueBonus()).toBe(1.75);
});

describe('the innate technique', () => {
  // High in every score, so that techniques which demand much find their demands met.
  const scores = { resource: 8, control: 8, body: 8, growth: 8 };
  const life = { answers: { hasTechnique: '是' }, flags: { innateTechnique: '影（十影）' } };

  test('is known by its option and by the name that players see', () => {
    beginLife({ ...life, strength: strengthOf() });
    // toBe asks for the very same profile object: the life holds the long name 影（十影）, the lookup
    // uses the option 影.
    expect(getCurrentTechniqueProfile()).toBe(getTechniqueProfileByText('影'));
    // A name that every plain object inherits must not be mistaken for a technique.
    expect(getTechniqueProfileByText('toString')).toBeNull();
  });

  // Without tags the profile's own 0.5 remains. Two demanding tags that the scores satisfy bring
  // it to 1, and adding support lowers that to 0.825. The bodily restriction in the last row
  // cancels even the 0.5.
  test.each([
    [[], {}, 0.5],
    [['resourceHungry', 'precision'], {}, 1],
    [['resourceHungry', 'precision', 'support'], {}, 0.825],
    [['resourceHungry', 'lowCombat'], {}, 0.58],
    [['highDisruption'], {}, 0.41],
    [['ruleBased'], { advancedTechniques: ['领域展开'], domainMainEffect: '规则类' }, 1.049],
    [[], { heavenlyRestrictionType: '天与咒缚（肉体强化型）' }, 0],
  ])('tagged %o suits the strong, given %o', (tags, flags, gradeBonus) => {
    beginLife({ ...life, flags: { ...life.flags, ...flags }, strength: strengthOf(...tags) });
    expect(computeTechniqueSynergyBreakdown(scores).gradeBonus).toBeCloseTo(gradeBonus, 3);
  });

  // zov gains 0.55 beside 六眼 and loses 0.22 without it, so a missing companion can cost something.
  // vaze has its 0.16 with no further flag.
  test.each([
    ['zov', { specialTalent: '六眼' }, 0.55],
    ['zov', {}, -0.22],
    ['duraz', { blimmerathTuned: true }, 0.42],
    ['vaze', {}, 0.16],
  ])('%s has its classic companions', (technique, flags, classicBonus) => {
    const strength = { techniqueProfiles: { [technique]: profile() } };
    // These flags replace those of the shared life entirely, so the technique is recognised by
    // innateTechniqueRaw alone.
    beginLife({ ...life, flags: { innateTechniqueRaw: technique, ...flags }, strength });
    expect(computeTechniqueSynergyBreakdown(scores).classicBonus).toBe(classicBonus);
  });
});

test('a run spreads its ranks by its own table, then by the shared one, then by the wheel', () => {
  const strengthDistributionModes = { modern: { baseAttributeRankWeights: { S: 0.38 } } };
  beginLife({ strength: { strengthDistributionModes, baseAttributeRankWeights: { S: 9, A: 1.25, D: 0 } } });
  // S takes 0.38 from the run's own table although the shared one says 9, and A falls back to the
  // shared 1.25. The shared 0 for D is not used as a weight, so D keeps the wheel's 7, as does 无,
  // which is no rank.
  const weights = ['S（强）', 'A', 'D', '无'].map((text) => adjustBaseAttributeRankWeight(text, 7));
  expect(weights).toEqual([0.38, 1.25, 7, 7]);
});

describe('a domain', () => {
  // An unfinished domain favours few effects, raising 无 from 1 to 6 and the count 2 from 2 to 5.
  // The two highest kinds leave the small counts alone and raise 5 instead, to 2.5 and 3.5.
  test.each([
    ['完整领域', [1, 1, 2, 3, 4, 1], 0.4],
    ['未完成领域', [6, 5, 5, 3, 4, 1], 0.4],
    ['高阶领域应用', [1, 1, 2, 3, 4, 2.5], 1.8],
    ['结界术天才', [1, 1, 2, 3, 4, 3.5], 3],
  ])('that is %s draws its effects and its form accordingly', (domainCompletion, counts, freeForm) => {
    beginLife({ flags: { domainCompletion } });
    const texts = ['无', '1', '2', '3', '4', '5'];
    // The starting weights come out as 1, 1, 2, 3, 4, 1, which is the row that a complete domain
    // leaves unchanged.
    expect(texts.map((text, index) => adjustDomainEffectCountWeight(text, Math.max(1, index % 5)))).toEqual(
      counts,
    );
    expect(adjustDomainTypeWeight('自由切换状态', 0.4)).toBeCloseTo(freeForm);
    // The closed form keeps its weight in all four cases; just the free form reacts to how
    // complete the domain is.
    expect(adjustDomainTypeWeight('封闭领域', 4.8)).toBe(4.8);
  });

  test('attracts effects that suit the technique', () => {
    const life = { flags: { innateTechnique: '影' }, answers: attributes('B') };
    beginLife({ ...life, strength: strengthOf('soulTargeting') });
    // A weight of 1 goes in, so the result reads directly as the factor: 1.55 for a fitting
    // effect, 0.82 below for one that does not suit support.
    expect(adjustDomainEffectWeight('打击灵魂类', 1)).toBeCloseTo(1.55);
    beginLife({ ...life, strength: strengthOf('support') });
    expect(adjustDomainEffectWeight('自动攻击', 1)).toBeCloseTo(0.82);
    beginLife({ flags: { domainMainEffect: '规则类', domainEffects: ['打击灵魂类', '必中'] } });
    // The main effect and the two others make three, and their sum of 0.47 is divided by that,
    // giving about 0.157. Picking more effects therefore does not raise the synergy by itself.
    expect(computeSelectedDomainEffectSynergy(profile('ruleBased'))).toBeCloseTo((0.55 - 0.08) / 3);
  });
});

describe('the age of a 咒灵', () => {
  // Long sleep counts for much less than years lived through: 0.2583 against 1.169, with a lower
  // visible grade floor. An old start without a resolved arrival gives nothing yet, whereas
  // aliveAfter68 applies without one.
  const cases: [string, Partial<WheelStoryFlags>, object][] = [
    [
      'a thousand years without a break',
      {
        startTime: '千年前平安时代',
        modernArrivalResolved: true,
        modernArrivalMethod: '就硬活',
        curseGrowthCeiling: '永无止境越久越强',
      },
      {
        label: '千年前咒灵 / 永无止境越久越强 / 越久越强',
        gradeBonus: 1.169,
        scoreBonus: 0.571,
        axisBonus: { vesk: 0.9048, insight: 0.2572, build: 0.4273 },
        visibleGradeFloor: 'specialGradeHigh',
        tags: ['curseAgeGrowth', 'ancientCurse', 'longLivedCurse', 'unboundedCurseGrowth'],
      },
    ],
    [
      'four hundred years, mostly asleep',
      {
        startTime: '400年前',
        modernArrivalResolved: true,
        modernArrivalMethod: '把自己做成咒物到点复活',
        curseGrowthCeiling: '天灾级',
      },
      {
        gradeBonus: 0.2583,
        visibleGradeFloor: 'semiSpecialGrade1',
        tags: ['curseAgeGrowth', 'ancientCurse', 'dormantGrowthLimited'],
      },
    ],
    ['not yet arrived', { startTime: '400年前' }, { applies: false, gradeBonus: 0 }],
    [
      'alive after 68 years',
      { startTime: '剧情开始时', aliveAfter68: true },
      { label: '存活到68年后', applies: true },
    ],
    [
      'a human never',
      { startTime: '千年前', modernArrivalResolved: true, identity: '玄契师' },
      { applies: false },
    ],
  ];
  test.each(cases)('%s', (_name, flags, growth) => {
    // The case's flags come last, so the human case can replace the 咒灵 identity set here.
    beginLife({ flags: { identity: '咒灵', ...flags } });
    expect(computeCurseAgeGrowthProfile()).toMatchObject(growth);
  });
});
