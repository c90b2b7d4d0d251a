/*
 * Checks which answers end a life and what such an end sets in the flags. Stored consequences come
 * first when there are any; without them the words of the answer are weighed, and the stage of the
 * task decides whether a deadly word counts. The remaining tests cover the judgement by later
 * generations, the one roll for 埃斯特 and the flags of a lost battle. Each life is begun anew with
 * beginLife, since the rules read the shared state.
 */
import { expect, test } from 'vitest';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import {
  isDeathResult,
  setBattleDefeatEndingFlags,
  shouldMarkDeathFromTask,
  shouldRunPostEvaluation,
  shouldTriggerAppearanceEstravoEasterEgg,
} from '../../../game/life-wheel/story/endings.ts';
import type { OptionEffect } from '../../../game/life-wheel/story/option-effect-types.ts';
import type { WheelFlowConfig } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { beginLife, wheelTask } from './life.ts';

/**
 * Only the ending rules are filled in, hence the cast; a rule that read another part of the flow
 * would find undefined.
 */
const flow = {
  endingRules: { deathKeywords: ['死亡', '战死', '当场暴毙', '战至死亡'], skipFlowKeywords: [] },
} as unknown as WheelFlowConfig;

// Containing a keyword is not enough: 死亡 occurs in the text about a raised chance of dying and in
// brackets after a fear, and neither is a death.
test.each([
  ['当场暴毙', true],
  ['重伤', false],
  ['只能在众人拥簇下死去，众人拥簇下死亡概率提升', false],
  ['根源恐惧（死亡）', false],
  ['快被打死了极限跑路', false],
])('%s is a death: %s', (text, isDeath) => {
  beginLife({ flow });
  expect(isDeathResult(text)).toBe(isDeath);
});

test('stored consequences overrule the words of an answer', () => {
  beginLife({ flow });
  // Neither tags nor effects speak of death here, so the answer 战死 counts as survived despite its
  // keyword.
  const survived = {
    wheelId: 'W001',
    wheelTitle: '',
    optionText: '战死',
    resultTags: [],
    effects: [],
    evidenceStatus: '',
    activationStatus: '',
  };
  expect(isDeathResult('战死', wheelTask(), survived)).toBe(false);
  expect(isDeathResult('战死', wheelTask(), { ...survived, resultTags: ['death'] })).toBe(true);
  // Turns the matter round: 失踪 holds no keyword, so a death can come from the effect alone.
  const leadingTo = (effect: OptionEffect) => ({ ...survived, effects: [effect] });
  expect(isDeathResult('失踪', wheelTask(), leadingTo({ type: 'deathOutcome' }))).toBe(true);
  expect(isDeathResult('失踪', wheelTask(), leadingTo({ type: 'storyRisk', value: 2 }))).toBe(false);
});

test.each([
  [{ stage: '剧情：科兰迪决战' }, true],
  [{ stage: '能力构建' }, false],
  [{ stage: '结束/评价' }, false],
  [{ stage: '剧情：维林', nodeId: 'binding' }, false],
])('a deadly answer in %j kills: %s', (task, kills) => {
  beginLife({ flow });
  // Null means no stored consequences, so the words apply. Even so the binding node does not kill,
  // although its stage belongs to the story.
  expect(shouldMarkDeathFromTask(wheelTask(task), '当场暴毙', null)).toBe(kills);
});

test.each<[Partial<WheelStoryFlags>, boolean]>([
  [{}, true],
  [{ faction: '第三方' }, true],
  [{ faction: '摩沃恩方' }, false],
  [{ faction: '乌姆斯方' }, false],
  [{ isAlien: true }, false],
  [{ enteredEasterEgg: true }, false],
])('later generations judge a life with %j: %s', (flags, isJudged) => {
  beginLife({ flags });
  expect(shouldRunPostEvaluation()).toBe(isJudged);
});

test('the face startles 埃斯特 at most once, and only when both meet', () => {
  let rolls = 0;
  connectLifeWheel({
    // The roll of 0.34 is a hit, so a false below means that chance was not asked.
    random: () => {
      rolls += 1;
      return 0.34;
    },
  });
  const appearance = 'E-（让人看了诞生咒灵）';
  beginLife({ flags: { appearance } });
  expect(shouldTriggerAppearanceEstravoEasterEgg()).toBe(false);
  state.flags.selfTeamOpponent = '埃斯特和他的黑绳';
  expect(shouldTriggerAppearanceEstravoEasterEgg()).toBe(true);
  // The first hit uses up the roll for this life; asking again gives false without another.
  expect(shouldTriggerAppearanceEstravoEasterEgg()).toBe(false);
  // A new life could roll again, but this face does not qualify, so the count stays at 1.
  beginLife({ flags: { appearance: 'E（普通）', estravoOpponentEncountered: true } });
  expect(shouldTriggerAppearanceEstravoEasterEgg()).toBe(false);
  expect(rolls).toBe(1);
  // The connected port outlives the test, so real chance is put back.
  connectLifeWheel({ random: Math.random });
});

test.each([
  ['战至死亡', true],
  ['被澜塾收押', false],
])('after a lost battle, %s closes the war and is deadly: %s', (answer, dead) => {
  beginLife();
  setBattleDefeatEndingFlags(answer);
  // Both answers close the war; only the deadly one sets dead, so a captured character lives on.
  expect(state.flags).toMatchObject({ dead, battleFlowClosed: true, selfTeamBattleResolved: true });
});
