/*
 * Checks how the weight of a wheel option shifts with the life lived so far. Tests set flags,
 * answers, flow or option effects through beginLife, then ask getAdjustedWeight, by way of weigh,
 * what an option is worth for a given task. Since the rules read the life from shared state, each
 * beginLife must come before the weights it is meant to influence. The technique gate, the battle
 * multiplier and the entry stage are also called directly, because they feed the same decisions
 * with verdicts of their own.
 */
import { describe, expect, test } from 'vitest';
import { getAdvancedTechniqueGate } from '../../../game/life-wheel/odds/ability-weights.ts';
import {
  getMorvaneBattleContextMultiplier,
  getRecommendedMorvaneEntryStage,
} from '../../../game/life-wheel/odds/story-weights.ts';
import { getAdjustedWeight } from '../../../game/life-wheel/odds/weights.ts';
import type { OptionEffectsDocument } from '../../../game/life-wheel/story/option-effect-types.ts';
import { buildOptionEffectIndex } from '../../../game/life-wheel/story/option-effects.ts';
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import type { WheelFlowConfig, WheelTask } from '../../../game/life-wheel/types.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { attributes, beginLife, wheelTask } from './life.ts';

/**
 * The base weight defaults to 1, so the result reads as the factor the rules apply. A zero means
 * the option cannot be drawn.
 */
function weigh(task: Partial<WheelTask>, text: string, baseWeight = 1, selected: string[] = []): number {
  return getAdjustedWeight(wheelTask(task), { text }, 0, baseWeight, {
    selectedAdvancedTechniques: selected,
  });
}

/**
 * Maps the start time label to the after68 period. Without this mapping the 欧柏兰星 row that expects
 * 40 could not tell its period from the flag.
 */
const after68 = {
  timeline: { startMapping: { '68年后外传': 'after68' }, periods: {} },
} as unknown as WheelFlowConfig;

describe('who and where', () => {
  // Rows pair an option that a flag changes with one it leaves alone or rules out. With 奥斯崔文家,
  // duraz rises from 1 to 9 while 投射咒法 stays at 1. The head of a family with the inherited
  // technique gets 3.6 for the council, and someone cast out drops from 0.5 to 0.02 in spite of
  // having it.
  test.each<[string, string, Partial<WheelStoryFlags>, number, number]>([
    ['identity', '玄契高层', {}, 5, 0],
    ['identity', '咒灵', {}, 5, 5],
    ['location', '欧柏兰星（自动变成欧柏兰星人）', {}, 7, 0],
    ['location', '欧柏兰星（自动变成欧柏兰星人）', { startTime: '68年后外传' }, 7, 40],
    ['veskCouncilGate', '否', { greatFamilyStatus: '家主' }, 2, 2],
    ['veskCouncilGate', '是', { greatFamilyStatus: '家主', familyInheritedTechnique: true }, 1, 3.6],
    ['veskCouncilGate', '是', { greatFamilyStatus: '家主兄弟姐妹' }, 1, 5],
    ['veskCouncilGate', '是', { greatFamilyStatus: '被逐出家门', familyInheritedTechnique: true }, 0.5, 0.02],
    ['highSchoolStatus', '学生', { veskCouncil: true }, 3, 0],
    ['genderIdentity', '跨女', { gender: '女' }, 9, 0],
    ['genderIdentity', '非二元', { gender: '说不清' }, 9, 40],
    ['familyInnateTechnique', 'duraz', { greatFamily: '奥斯崔文家' }, 1, 9],
    ['familyInnateTechnique', '投射咒法', { greatFamily: '奥斯崔文家' }, 1, 1],
    ['familyInnateTechnique', 'zov', { greatFamily: '旁支小族' }, 1, 0],
    ['innateTechnique', '混沌与调和', { obrillanTechniqueWeightBoost: true }, 2, 6],
  ])('on %s, %s after %j weighs %d → %d', (nodeId, text, flags, baseWeight, weight) => {
    beginLife({ flags, flow: after68 });
    expect(weigh({ nodeId }, text, baseWeight)).toBeCloseTo(weight);
  });

  // The option that leads to customTechnique is good only while that step, at index 1, is not yet
  // behind. At index 1 it keeps its weight; at index 3 it falls to 0, because the question it
  // opens would never be asked.
  test('a technique that only opens a question cannot come up behind it', () => {
    const flow = { mainFlow: ['innateTechnique', 'customTechnique', 'grade'] } as unknown as WheelFlowConfig;
    const weightsAt = (mainIndex: number): number[] => {
      beginLife({ flow, mainIndex });
      return ['（自定义）自己想', 'zov'].map((text) => weigh({ nodeId: 'innateTechnique' }, text));
    };
    expect([weightsAt(1), weightsAt(3)]).toEqual([
      [1, 1],
      [0, 1],
    ]);
  });

  // The same node and text weigh 0 when drawn from a wheel. A computed result is already decided,
  // so the rules must not wipe it out.
  test('a computed result keeps its weight, whatever its node', () => {
    beginLife();
    expect(weigh({ type: 'computed', nodeId: 'identity' }, '玄契高层')).toBe(1);
  });

  // These tasks are recognised by their title, as no node id is passed in.
  test('an old ally of 摩沃恩 is never found with 乌姆斯', () => {
    beginLife({ flags: { ancientMorvaneAlly: true } });
    expect(weigh({ title: '摩沃恩方在哪里' }, '和乌姆斯在一起')).toBe(0);
    expect(weigh({ title: '摩沃恩方在哪里' }, '和尼芙拉在一起')).toBe(1);
  });
});

// Someone who takes no part leaves one possible outcome, 诅咒师胜利. Otherwise the favoured side gets 5
// against 1 and 1, or five chances in seven. A stopped plan outranks the faction: the second and
// third rows differ only in that flag, and the 5 moves from the last outcome to the first.
test.each<[Partial<WheelStoryFlags>, [number, number, number]]>([
  [{}, [0, 0, 100]],
  [{ participatesVelin: true, ulmstradPlanState: 'stopped', faction: '乌姆斯方' }, [5, 1, 1]],
  [{ participatesVelin: true, faction: '乌姆斯方' }, [1, 1, 5]],
  [{ participatesVelin: true, identity: '咒灵' }, [1, 5, 1]],
  [{ participatesVelin: true, identity: '普通人' }, [1, 1, 1]],
])('the night of 维林 with %j ends for 澜塾, 咒灵, 诅咒师 by %j', (flags, weights) => {
  beginLife({ flags });
  const outcomes = ['澜塾胜利', '咒灵胜利', '诅咒师胜利'];
  expect(outcomes.map((outcome) => weigh({ nodeId: 'velinOutcome' }, outcome))).toEqual(weights);
});

describe('talent and technique', () => {
  // The factors pile up with the count: two techniques weigh 0.72, three 0.72 × 0.74 = 0.5328, and
  // four take another 0.74 and a further 0.62, about 0.244.
  test.each([
    ['specialTalentGate', '否', 0.72],
    ['advancedTechniqueCount', '不会', 0.62],
    ['advancedTechniqueCount', '1个', 1.15],
    ['advancedTechniqueCount', '2个', 0.72],
    ['advancedTechniqueCount', '3个', 0.5328],
    ['advancedTechniqueCount', '4个', 0.72 * 0.74 ** 2 * 0.62],
  ])('with a talent of A, %s %s weighs %d', (nodeId, text, weight) => {
    beginLife({ flags: { talentRank: 'A' } });
    expect(weigh({ nodeId }, text)).toBeCloseTo(weight);
  });

  test('great talents find special ones', () => {
    beginLife({
      flags: { talentRank: 'SS' },
      answers: attributes('B', { cursedEnergy: 'S', control: 'SS', talent: 'SS' }),
    });
    expect(weigh({ nodeId: 'specialTalentGate' }, '是')).toBeCloseTo(6.85);
  });

  // SS is worth 7 and S is worth 6, so these answers agree with the raw scores written out in the
  // test. The gate gets its scores as an argument while the weight takes them from the life, and
  // the two verdicts can only be compared if both see the same numbers.
  const skilled = attributes('SS', { talent: 'S' });
  // An empty reason means allowed. A note in brackets after a technique's name does not stop it
  // from counting, so 反转术式（自愈） opens 反转术式外放, but a name that merely begins alike, such as
  // 反转术式外放的传闻, does not.
  test.each<[string, string[], Partial<WheelStoryFlags>, string]>([
    ['领域展延', [], {}, 'requiresDomainExpansion'],
    ['领域展延', ['领域展开'], {}, ''],
    ['反转术式外放', ['反转术式外放的传闻'], {}, 'requiresReverseCursedTechnique'],
    ['反转术式外放', ['反转术式（自愈）'], {}, ''],
    ['术式反转', ['反转术式'], {}, 'requiresInnateTechnique'],
    ['术式反转', ['反转术式'], { hasTechnique: '是' }, ''],
    ['领域展开', [], {}, 'requiresInnateTechnique'],
    ['简易领域', [], { specialTalent: '零咒力ruvo型' }, 'zeroCursedEnergyHeavenlyRestriction'],
    ['简易领域', [], {}, ''],
  ])('%s after drawing %j with %j is refused by %j', (technique, selected, flags, reason) => {
    beginLife({ flags, answers: skilled });
    const raw = {
      controlScore: 7,
      efficiencyScore: 7,
      cursedEnergyScore: 7,
      talentScore: 6,
      martialScore: 7,
    };
    const gate = getAdvancedTechniqueGate(technique, { raw }, { selectedAdvancedTechniques: selected });
    expect(gate).toEqual({ allowed: reason === '', reason });
    // A refused technique must also weigh exactly 0, or the wheel could still land on it.
    expect(weigh({ nodeId: 'advancedTechniques' }, technique, 1, selected) > 0).toBe(reason === '');
  });

  // Here the techniques already known come from the flags, not from a selection argument. Six eyes
  // make up for a control of 6 where an efficiency of 9 does not, and a talent of 6 rather than 5
  // opens 反转术式 at control 5. Plain 黑闪 passes with no scores at all, unlike its 洛瓦凯 level.
  test.each([
    ['领域展延', { controlScore: 6 }, '六眼', true],
    ['领域展延', { controlScore: 6, efficiencyScore: 9 }, '', false],
    ['反转术式', { controlScore: 5, talentScore: 6 }, '', true],
    ['反转术式', { controlScore: 5, talentScore: 5 }, '', false],
    ['黑闪（洛瓦凯水平）', { martialScore: 7, controlScore: 6 }, '', false],
    ['黑闪', {}, '', true],
  ])('%s with %j and %j may be learnt: %s', (technique, raw, specialTalent, allowed) => {
    beginLife({ flags: { specialTalent, advancedTechniques: ['领域展开'] } });
    expect(getAdvancedTechniqueGate(technique, { raw }).allowed).toBe(allowed);
  });

  test('six eyes make the output of the reverse technique likely', () => {
    beginLife({
      flags: { specialTalent: '六眼', advancedTechniques: ['反转术式'] },
      answers: attributes('S'),
    });
    expect(weigh({ nodeId: 'advancedTechniques' }, '反转术式外放')).toBeCloseTo(1.32 * 1.12 * 1.16);
  });

  // With 25 against 0.2 on equal bases, a maker of tools owns one in about 99 draws out of 100.
  // The count then leans the same way, 1.6 for four tools against 0.65 for one.
  test.each([
    ['hasTool', '是', 25],
    ['hasTool', '否', 0.2],
    ['toolCount', '4', 1.6],
    ['toolCount', '1', 0.65],
    ['tools', '奥菲兰', 0.9 * 1.18],
    ['tools', '敦瓦蒂', 0.72],
  ])('who makes tools draws %s %s by %d', (nodeId, text, weight) => {
    beginLife({ flags: { advancedTechniques: ['制作咒具', '反转术式外放'] } });
    expect(weigh({ nodeId }, text)).toBeCloseTo(weight);
  });
});

describe('strength and fate', () => {
  // Records name wheels by code, such as W093, while the tasks below carry the plain number 93;
  // the index has to bring the two together. Each record also needs the exact option text.
  const consequences = {
    records: [
      { wheelId: 'W093', optionText: '重伤（无法参与）', effects: [{ type: 'storyRisk', value: 2 }] },
      {
        wheelId: 'W131',
        optionText: '击败摩沃恩',
        resultTags: ['positive'],
        effects: [{ type: 'storyBenefit', value: 3 }],
      },
      {
        wheelId: 'W135',
        optionText: '战胜澜塾',
        effects: [
          { type: 'weightPolicy', value: 'factionContributionOnly' },
          { type: 'playerContribution', value: 'positive' },
        ],
      },
    ],
  } satisfies OptionEffectsDocument;
  const strongest = attributes('EX');
  const weakest = attributes('E');

  // Starts a new life and returns its combat unit, or 0 when the attributes are incomplete.
  // Weights asked for afterwards belong to this life, so every call replaces the fighter before
  // it.
  function beginFight(
    answers: Readonly<Record<string, string>>,
    flags: Partial<WheelStoryFlags> = {},
  ): number {
    beginLife({ answers, flags, optionEffectIndex: buildOptionEffectIndex(consequences) });
    return buildStrengthSnapshot()?.instantCombatProfile.combatPowerUnit.value ?? 0;
  }

  // The first three rows find their effects through the wheel number, the next two through wording
  // alone. Dying on the spot weighs 0.08 for the strongest and 1.45 for the weakest, but the same
  // words on a breakfast wheel stay at 1, so the title must speak of a contest too. The unit
  // checks make sure both fighters really lie at the far ends of the scale.
  test.each([
    [{ wheelId: 93, title: '交流会结果' }, '重伤（无法参与）', 0.65, 1.35],
    [{ wheelId: 131, title: '第三回合（特级专属）' }, '击败摩沃恩', 0.48 * 2.64, 1.18 * 0.78],
    [{ wheelId: 135, title: '车轮战结果', stage: '剧情：科兰迪决战' }, '战胜澜塾', 1.72, 0.72],
    [{ title: '霜裂巡礼结果' }, '当场暴毙', 0.08, 1.45],
    [{ title: '霜裂巡礼结果' }, '吃了一顿饭', 1, 1],
    [{ title: '早餐' }, '当场暴毙', 1, 1],
  ])('on %j, %s weighs %d for the strongest and %d for the weakest', (task, text, strong, weak) => {
    expect(beginFight(strongest)).toBeGreaterThanOrEqual(5200);
    expect(weigh(task, text)).toBeCloseTo(strong);
    expect(beginFight(weakest)).toBeLessThan(420);
    expect(weigh(task, text)).toBeCloseTo(weak);
  });

  // No attributes means no snapshot, so there is no strength to compare and the base weight of 3
  // passes through.
  test('before the attributes are drawn nothing shifts', () => {
    beginFight({});
    expect(weigh({ title: '霜裂巡礼结果' }, '死亡', 3)).toBe(3);
  });

  const profile = { stage: { period: 'corlandis', label: '', scoreBonus: 0 }, tags: [] } as const;
  const raw = {
    cursedEnergyScore: 8,
    controlScore: 10,
    martialScore: 8,
    bodyScore: 8,
    efficiencyScore: 8,
    talentScore: 8,
  };
  // A stored multiplier is used as it stands; without one the factor follows from the stage and
  // grows as the stage falls, 1.85 at 1.2 and 5 at -0.5. No entry stage, siding with 摩沃恩 or a
  // title about the time after the victory gives a neutral 1. In the second battle the tag alone
  // decides between 1.9 and 0.62.
  test.each<[string, Partial<WheelStoryFlags>, string[], number]>([
    ['第三回合（特级专属）', {}, [], 1],
    ['第三回合（特级专属）', { morvaneEntryStage: 2, morvaneBattleUnitMultiplier: 1.32 }, [], 1.32],
    ['第三回合（特级专属）', { morvaneEntryStage: 1.2 }, [], 1.85],
    ['第三回合（特级专属）', { morvaneEntryStage: -0.5 }, [], 5],
    ['第三回合（特级专属）', { morvaneEntryStage: 2, faction: '摩沃恩方' }, [], 1],
    ['战胜摩沃恩后（特级专属）', { morvaneEntryStage: 2 }, [], 1],
    ['二番战战绩', { morvaneEntryStage: 5, aliveAfter68: true }, ['blackFlashAtWill'], 1.9],
    ['二番战战绩', { morvaneEntryStage: 5, aliveAfter68: true }, [], 0.62],
  ])('on %s with %j and %j strength counts × %d', (title, flags, tags, multiplier) => {
    beginLife({ flags });
    expect(getMorvaneBattleContextMultiplier(wheelTask({ title }), { ...profile, tags }, { raw })).toBe(
      multiplier,
    );
  });

  const disrupting = (score: number, ...tags: string[]) => ({
    tags,
    disruptionUnit: { score, value: 0, label: '', band: 'normal' as const },
  });
  // The recommended stage rises with strength. The last two rows share unit and score, so the
  // exAnchor tag by itself lifts the stage from 0.5 to 5.
  test.each([
    [9000, disrupting(10), 5],
    [3300, disrupting(5), 2],
    [100, disrupting(0), 0.5],
    [100, disrupting(0, 'exAnchor'), 5],
  ])('a unit of %d with %j enters at stage %d', (unit, fighter, stage) => {
    expect(getRecommendedMorvaneEntryStage(unit, fighter)).toEqual({ stage });
  });

  // The early entry keeps a sliver of 0.02 for the weakest instead of vanishing. Text that names
  // no known entry point stays at 1.
  test('the weak come late to 摩沃恩, the strongest early', () => {
    const title = '决战摩沃恩入场顺序';
    const early = '柯特罗前打十影摩沃恩';
    const late = '负责收菜';
    beginFight(weakest);
    expect(weigh({ title }, early)).toBe(0.02);
    expect(weigh({ title }, late)).toBeGreaterThan(10);
    beginFight(strongest);
    expect(weigh({ title }, early)).toBeGreaterThan(weigh({ title }, late));
    expect(weigh({ title }, '随缘')).toBe(1);
  });

  // The advantage is a factor of 1.2 on the win alone: 2.4 against 2 gives about 55 in 100 instead
  // of 50. A title that is not the fight's result is left alone, even when the option reads 胜.
  test('埃斯特 fights worse against the face that startled him', () => {
    beginLife({ flags: { appearanceEstravoDebuff: true, selfTeamOpponent: '埃斯特' } });
    expect(weigh({ title: '战斗结果' }, '胜', 2)).toBeCloseTo(2.4);
    expect(weigh({ title: '战斗结果' }, '败', 2)).toBe(2);
    expect(weigh({ title: '战败结局' }, '胜', 2)).toBe(2);
  });
});
