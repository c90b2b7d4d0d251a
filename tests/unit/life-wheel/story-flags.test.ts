/*
 * Checks how an accepted answer turns into flags, from the single answer to its effects on later
 * ones. Each case begins a fresh life, and accept then stores the answer and passes it to
 * updateFlags, in the order a real life uses. Depending on the case, the task is known by its
 * node, its title, its wheel or its stage. The small flow supplies what the texts are measured
 * against: the start mapping and the words for death and for a skipped period.
 */
import { expect, test } from 'vitest';
import type { WheelDrawResult } from '../../../game/life-wheel/result-types.ts';
import { updateFlags } from '../../../game/life-wheel/story/story-flags.ts';
import type { WheelFlowConfig, WheelTask } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { createInitialFlowFlags, type WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { beginLife, wheelTask } from './life.ts';

/**
 * The texts need only contain these keys and keywords, so the cases can wrap them in longer
 * sentences.
 */
const flow = {
  timeline: { startMapping: { '68年后外传': 'after68' }, periods: {} },
  endingRules: {
    deathKeywords: ['死亡'],
    skipFlowKeywords: [{ keyword: '不能参加霜裂巡礼', skip: 'frostrendGame' }],
  },
} as unknown as WheelFlowConfig;

/** Accepts the answer as a life does: stored first, then remembered. */
function accept(task: Partial<WheelTask>, text: string, result: Partial<WheelDrawResult> = {}): void {
  const accepted = wheelTask(task);
  state.answers[accepted.nodeId] = { text, ...result };
  updateFlags(accepted, text, { text, ...result }, null);
}

/**
 * Builds the separate results of a multiple draw with equal weights, beside the joined text that
 * accept receives.
 */
const drawn = (...texts: string[]): Partial<WheelDrawResult> => ({
  results: texts.map((text, index) => ({ text, index, baseWeight: 1, weight: 1 })),
});

test('a life begins with seven flags', () => {
  // The bias is checked only in part, so it may hold more entries than these two. The other six
  // must match as they are.
  expect(createInitialFlowFlags()).toEqual({
    dead: false,
    zeroCursedEnergyVeskBan: false,
    skipPeriods: new Set(),
    aiFreeInfluences: [],
    aiFreeAssistTimeline: [],
    aiFreeBridgeEvents: [],
    aiFreeWeightBias: expect.objectContaining({ highSchool: 0, healing: 0 }),
  });
});

// These answers are recognised by the node id. Ranks are cut from the front of the text, so
// E-（让人看了诞生咒灵） gives E- and not E, and counts are read as numbers, so 3个 gives 3. One answer often
// settles more than its own flag: 是 on wuvrachHighBlood fixes the technique and locks it, while 否
// only raises weights.
test.each<[string, string, Partial<WheelStoryFlags>]>([
  ['identity', '玄契高层', { identity: '玄契高层', veskCouncil: true, faction: '澜塾方' }],
  ['greatFamilyGate', '否', { isGreatFamily: false }],
  ['greatFamily', '奥斯崔文', { ketrowFamily: false, ostrevinFamily: true }],
  ['familyTechniqueInheritance', '是', { familyInheritedTechnique: true, hasTechnique: '是' }],
  ['familyInnateTechnique', 'duraz', { familyInnateTechnique: 'duraz', tenShadows: true }],
  ['startTime', '68年后外传', { aliveAfter68: true }],
  ['location', '欧柏兰星（自动变成欧柏兰星人）', { isAlien: true, identityOverride: '欧柏兰星人' }],
  ['obrillanSpecies', '彭德萝', { identityOverride: '彭德萝', specialTalent: '不灭兽性' }],
  ['wuvrachHighBlood', '是', { innateTechnique: '光 / 具象化杀意', innateTechniqueLocked: true }],
  ['wuvrachHighBlood', '否', { wuvrachHighBlood: false, obrillanTechniqueWeightBoost: true }],
  ['appearance', 'E-（让人看了诞生咒灵）', { appearanceRank: 'E-' }],
  ['hobby', '钓鱼', { hobby: '钓鱼' }],
  ['curseUserOrganization', '瓦诺斯伊梅', { curseUserOrganization: '瓦诺斯伊梅', varnothSide: true }],
  ['innateTechnique', 'zov', { innateTechnique: 'zov', innateTechniqueRaw: 'zov' }],
  ['specialTalent', '六眼', { specialTalent: '六眼' }],
  ['domainEffectCount', '3个', { domainEffectCount: 3 }],
  ['talent', 'S（教一遍就会）', { talentRank: 'S', highTalent: true }],
  ['talent', 'B（需要练）', { talentRank: 'B', highTalent: false }],
  ['bindingProfileGate', '否', { hasBindingProfile: false, bindingCount: 0, bindingCountText: '无' }],
  ['bindingCount', '3个', { bindingCount: 3, bindingCountText: '3个' }],
  ['domainCompletion', '未完成领域', { domainIncomplete: true, domainOpenDownsideRetained: true }],
  ['blimmerathTune', '成功调幅', { blimmerathTuned: true }],
  ['tools', '游云', { tools: ['游云'] }],
  ['ordinaryAwakening', '吃咒物', { awakenedTechnique: true, superVessel: true }],
])('on %s, %s is remembered as %j', (nodeId, answer, expected) => {
  beginLife({ flow });
  accept({ nodeId }, answer);
  expect(state.flags).toMatchObject(expected);
});

// Only the title is given here, so recognition has to come from its words. Several wheels reach
// the same flags as a node above: aliveAfter68 can come from the start or from the ending.
test.each<[string, string, Partial<WheelStoryFlags>]>([
  ['是否参加维林事变', '否', { participatesVelin: false }],
  ['68年后是否加入主角小队', '是', { joinMainTeam: '是', joinMainTeamTitle: '68年后是否加入主角小队' }],
  ['如何来到现世（古代）', '就硬活', { modernArrivalResolved: true, modernArrivalMethod: '就硬活' }],
  ['保卫埃莉奎后', '和瓦诺斯伊梅一块黑化', { varnothSideSource: 'W076-O4', varnothSide: true }],
  ['奎拉伦（塞维克方）', '与塞维克同流合污', { faction: '乌姆斯方' }],
  ['诞生时是什么状态（咒灵专属）', '咒胎', { isCurseWomb: true }],
  ['霜裂巡礼中能不能觉醒术式（没有生得术式专属）', '被受肉了', { wasIncarnated: true }],
  ['第三方决战阵营', '两不相帮', { faction: '第三方', factionLocked: true }],
  ['结局', '老死，活到68年后', { aliveAfter68: true }],
  ['后代评价', '不知名', { hadPostEvaluation: true }],
])('titled %s, %s is remembered as %j', (title, answer, expected) => {
  beginLife({ flow });
  accept({ title }, answer);
  expect(state.flags).toMatchObject(expected);
});

// The joined text is not split; the separate results are remembered. A text drawn twice is kept
// once, so 黑闪；黑闪 leaves a single entry.
test('a multiple draw is remembered text by text', () => {
  beginLife({ flow });
  accept({ nodeId: 'domainEffects' }, '必中；强控', drawn('必中', '强控'));
  accept({ nodeId: 'advancedTechniques' }, '黑闪；黑闪', drawn('黑闪', '黑闪'));
  expect(state.flags).toMatchObject({ domainEffects: ['必中', '强控'], advancedTechniques: ['黑闪'] });
});

// The short name serves the rules, and the raw text keeps the wording. Without rawText, as with
// zov in the table above, both are the same.
test('a technique keeps the text under which it was drawn', () => {
  beginLife({ flow });
  accept({ nodeId: 'innateTechnique' }, 'duraz', { rawText: 'duraz（十影）' });
  expect(state.flags).toMatchObject({ innateTechnique: 'duraz', innateTechniqueRaw: 'duraz（十影）' });
});

test('who enters a showdown wheel fights in it', () => {
  beginLife({ flow });
  accept({ wheelId: 62, title: '单挑摩沃恩结果' }, '战胜并终结rezu');
  expect(state.flags).toMatchObject({ corlandisCombatParticipant: true, morvaneBattleResult: '胜' });
});

// The first answer closes a period without killing. 死亡 outside the story leaves dead at false, and
// the same word in a stage of the story sets it to true.
test('answers can pass over a period, and kill only in the story', () => {
  beginLife({ flow });
  accept({ stage: '剧情：维林' }, '重伤存活（不能参加霜裂巡礼）');
  accept({ stage: '基础生成' }, '死亡');
  expect(state.flags).toMatchObject({ skipPeriods: new Set(['frostrendGame']), dead: false });
  accept({ stage: '剧情：维林' }, '死亡');
  expect(state.flags.dead).toBe(true);
});

// The restriction comes first and governs what follows: the awakening is turned into no technique
// and the drawn colour into 无. The reason of the ban names the node accepted last.
test('without 咒力, a later awakening changes nothing', () => {
  beginLife({ flow, answers: { body: 'B', martial: 'B' } });
  accept({ nodeId: 'heavenlyRestrictionType' }, '天与咒缚（肉体强化型）');
  accept({ nodeId: 'ordinaryAwakening' }, '吃咒物');
  accept({ nodeId: 'cursedEnergyColor' }, '黑红色');
  expect(state.flags).toMatchObject({
    hasTechnique: '否',
    awakenedTechnique: false,
    cursedEnergyColor: '无',
    zeroCursedEnergyVeskBanReason: 'after-cursedEnergyColor',
  });
  expect(state.taskQueue).toEqual([]);
  // The restriction also rewrites an answer already given: body was B at the start and is now S.
  expect(state.answers.body?.text).toBe('S');
});

test.each([
  [{ aiFreeBridge: true }, false],
  [{}, true],
] as const)(
  'words of death and of absence count on a wheel of the story, never on a bridge: %j',
  (task, counts) => {
    // The text holds both a word of death and the words that close the period. They count together
    // or not at all, depending only on whether the task is a bridge.
    const flags = beginLife({ flow });
    accept(task, '提前撤离，规避死亡，不能参加霜裂巡礼');
    expect([flags.dead, flags.skipPeriods.has('frostrendGame')]).toEqual([counts, counts]);
  },
);
