/*
 * Follows a player's free-text strategy from its words to its effects: the text is parsed into
 * tags, a bias is added to the flags, and that bias shifts the weights of later draws. A second
 * path puts bridge tasks in the queue after a story wheel and feeds their results back into the
 * same flags. The steps share the global state, so a test starts a life with beginLife before it
 * calls anything that reads or changes the flags or the queue. The strategyResult helper stands in
 * for the draw, which lets each step be tested alone.
 */
import { describe, expect, test } from 'vitest';
import {
  applyAiFreeBridgeResult,
  buildAiFreeBridgeStrategyOptions,
  enqueueAiFreeBridgeTasks,
  getAiFreeBridgeOptionWeight,
} from '../../../game/life-wheel/free-action/bridge-tasks.ts';
import {
  applyAiFreeInfluence,
  applyAiFreeWeightAdjustments,
  buildAiFreeAssistTrace,
  buildAiFreeAssistTraceFromRecord,
  buildAiFreeInfluence,
  formatAiFreeInfluenceSummary,
  parseAiFreeInfluence,
} from '../../../game/life-wheel/free-action/free-action.ts';
import type { AiFreeBias } from '../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelDrawResult } from '../../../game/life-wheel/result-types.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { createEmptyAiFreeBias, type WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { beginLife, wheelTask } from './life.ts';

/**
 * Keeps the parser's own order, which is not the order of the words: the first row below speaks of
 * retreat before intelligence, yet investigation comes ahead of survival.
 */
const keysOf = (text: string, anchor?: string): string[] =>
  parseAiFreeInfluence(text, anchor).tags.map(({ key }) => key);

describe('a strategy', () => {
  // Opposing 摩沃恩方 counts as a wish for the other side, so naming a faction is not enough to lean
  // to it. The anchor is consulted when the text has no wish of its own, but a blank text yields
  // nothing even with a telling anchor. A word that starts after 280 characters is not read.
  test.each([
    ['先保命撤退，再收集情报', '', ['investigation', 'survival']],
    ['阻止摩沃恩方的人', '', ['highSchool']],
    ['加入摩沃恩方', '', ['morvane']],
    ['站着不动', '重伤后疗伤', ['healing']],
    ['   ', '重伤后疗伤', []],
    [`${'啊'.repeat(280)}调查`, '', []],
  ])('%s after %j wants %j', (text, anchor, keys) => {
    expect(keysOf(text, anchor)).toEqual(keys);
  });

  test('names the wheel that it answers', () => {
    const task = wheelTask({ nodeId: 'velin', title: '维林事变后状态' });
    // The text is stored trimmed, and the task's id and title are copied in, so the influence can
    // be understood later without the task.
    expect(buildAiFreeInfluence(task, ' 撤退 ', '存活')).toMatchObject({
      text: '撤退',
      anchorText: '存活',
      taskNodeId: 'velin',
      taskTitle: '维林事变后状态',
      tags: [{ key: 'survival' }],
      summary: '保命撤退 +1',
    });
  });

  // Wishes are sorted by amount, largest first, and one with amount 0 is dropped: of the three
  // given, 束缚代价 +1 moves ahead of 保命撤退 +0.45 and healing disappears.
  test('is summed up by its strongest wishes', () => {
    expect(
      formatAiFreeInfluenceSummary([
        { key: 'survival', amount: 0.45 },
        { key: 'binding', amount: 1 },
        { key: 'healing', amount: 0 },
      ]),
    ).toBe('束缚代价 +1，保命撤退 +0.45');
    expect(formatAiFreeInfluenceSummary([])).toBe('暂未识别出明确倾向');
  });

  test('is explained line by line', () => {
    // With no tags and no remote analysis the trace still has its three lines, using fixed wording
    // for the first two.
    expect(buildAiFreeAssistTrace({ text: '站着不动', tags: [] }, '存活').analysisText.split('\n')).toEqual([
      '系统理解：暂未识别出明确倾向',
      '后续影响：暂无明确后续权重倾向。',
      expect.stringContaining('边界：'),
    ]);
    // A remote analysis supplies the key and the amount, but the shown name is the game's own: the
    // label 活着 gives way to 保命撤退. Five of the six hooks are kept, and a last line names the
    // source.
    const understood = buildAiFreeAssistTrace({
      text: '撤退',
      remoteAnalysis: {
        provider: '某处',
        model: '某型',
        systemUnderstanding: [{ key: 'survival', label: '活着', amount: 1.5, reason: '想活' }],
        futureInfluence: ['更常活下来。'],
        expansionHooks: ['一', '二', '三', '四', '五', '六'],
      },
    });
    expect(understood.analysisText.split('\n')).toEqual([
      '系统理解：保命撤退 +1.5',
      '后续影响：更常活下来。',
      '软桥接：一；二；三；四；五',
      expect.stringContaining('边界：'),
      '解析来源：远端 AI（某处 / 某型）',
    ]);
  });

  // The selection mode decides. The same record gives null when it was drawn at random, and when
  // it was aiFree a trace is built from its result alone, since it holds no stored influence.
  test('is explained from a record only where there was one', () => {
    const record = { id: 1, title: '维林事变后状态', result: '存活' };
    expect(buildAiFreeAssistTraceFromRecord({ ...record, selectionMode: 'random' })).toBeNull();
    expect(buildAiFreeAssistTraceFromRecord({ ...record, selectionMode: 'aiFree' })?.legalMainResult).toBe(
      '存活',
    );
  });
});

/**
 * Builds the draw that a free action hands on. The given weightBias replaces the one parsed from
 * the text, so a test picks exact amounts, while the trace is still built from the tags that the
 * text itself yields.
 */
function strategyResult(text: string, weightBias: Partial<AiFreeBias>): WheelDrawResult {
  const influence = { ...buildAiFreeInfluence(wheelTask(), text, '存活'), weightBias };
  const trace = buildAiFreeAssistTrace(influence);
  return {
    text: '存活',
    selectionMode: 'aiFree',
    aiFreeInfluence: influence,
    aiFreeInteraction: {
      text,
      anchorText: '存活',
      summary: '',
      analysis: trace,
      sourceSelectionMode: 'random',
    },
    aiFreeAssistTrace: trace,
  };
}

describe('a life that is lived freely', () => {
  test('leans further with every action, up to a limit', () => {
    const flags = beginLife();
    for (let id = 1; id <= 31; id += 1)
      applyAiFreeInfluence(wheelTask(), strategyResult('撤退', { survival: 4 }), id);
    // Two actions of 4 would already make 8, so the bias stops at 6. After 31 actions the oldest
    // influence kept is that of record 2 and the timeline holds 30, while the interaction count
    // goes on to 31.
    expect(flags.aiFreeWeightBias.survival).toBe(6);
    expect(flags.aiFreeInteractionCount).toBe(31);
    expect(flags.aiFreeInfluences.map(({ recordId }) => recordId).at(0)).toBe(2);
    expect(flags.aiFreeAssistTimeline).toHaveLength(30);
    // Leaning to survival does not set this flag; the next test sets it with an action that
    // carries training.
    expect(flags.hiddenStrengthEligibleEvent).toBeUndefined();
  });

  // The second action leans to morvane by 5 against an earlier 1 for highSchool, and the hint
  // stays 澜塾方: being first matters, not the amount. With factionLocked set, the same first action
  // leaves no hint.
  test('keeps the first side it leaned to, and none once its faction is locked', () => {
    const flags = beginLife();
    applyAiFreeInfluence(wheelTask(), strategyResult('救人', { highSchool: 1 }), 1);
    applyAiFreeInfluence(wheelTask(), strategyResult('入伙', { morvane: 5, training: 1 }), 2);
    expect(flags).toMatchObject({ aiFreeFactionHint: '澜塾方', hiddenStrengthEligibleEvent: true });
    const locked = beginLife({ flags: { factionLocked: true } });
    applyAiFreeInfluence(wheelTask(), strategyResult('救人', { highSchool: 1 }), 1);
    expect(locked.aiFreeFactionHint).toBeUndefined();
  });

  // Columns are option text, bias, task, starting weight and expected weight. Three leanings of 6
  // together raise 1 no further than 6, and a death against survival 6 still keeps 0.25, so it
  // remains possible. A weight of 0 stays 0, so a leaning cannot bring back an excluded option.
  // Training and investigation count just on fitting wheels: the same text gains on body but not
  // on appearance.
  test.each<[string, Partial<AiFreeBias>, Partial<WheelTask>, number, number]>([
    ['撤退', { survival: 2, aggression: 1 }, {}, 1, 1.35],
    ['存活，旁观', { selfTeam: 6, survival: 6, healing: 6 }, {}, 1, 6],
    ['死亡', { survival: 6 }, {}, 1, 0.25],
    ['撤退', { survival: 6 }, {}, 0, 0],
    ['A（一般一级术师）', { training: 1 }, { nodeId: 'body' }, 1, 1.22],
    ['A（一般一级术师）', { training: 1 }, { nodeId: 'appearance' }, 1, 1],
    ['抢到情报', { investigation: 1 }, { title: '维林事变结局' }, 1, 1.18],
    ['抢到情报', { investigation: 1 }, { title: '爱好' }, 1, 1],
    ['加入摩沃恩方', { highSchool: 1 }, {}, 1, 0.9],
  ])('draws %s, leaning by %j on %j, from %d to %d', (text, bias, task, weight, expected) => {
    // The aiFreeModeUsed flag is needed for the bias to count at all, as the next test shows by
    // leaving it out.
    beginLife({ flags: { aiFreeModeUsed: true, aiFreeWeightBias: { ...createEmptyAiFreeBias(), ...bias } } });
    expect(applyAiFreeWeightAdjustments(wheelTask(task), text, weight, 1)).toBeCloseTo(expected);
  });

  test('is drawn plainly until the first free action', () => {
    beginLife({ flags: { aiFreeWeightBias: { ...createEmptyAiFreeBias(), survival: 6 } } });
    expect(applyAiFreeWeightAdjustments(wheelTask(), '撤退', 1, 1)).toBe(1);
  });
});

describe('the bridge after a free action', () => {
  const storyTask = wheelTask({ nodeId: 'timeline-velin-69', title: '维林事变后状态', stage: '剧情：维林' });
  const waiting = wheelTask({ nodeId: 'waiting' });

  // Each row changes one thing in the story task or the flags, and the last column is the number
  // of bridge tasks added. Refusing to follow another bridge is what keeps a bridge from spawning
  // bridges of its own without end.
  test.each<[string, Partial<WheelTask>, Partial<WheelStoryFlags>, number]>([
    ['follows a story task', {}, {}, 2],
    ['does not follow the grade', { nodeId: 'grade' }, {}, 0],
    ['does not follow a wheel about techniques', { title: '觉醒后的生得术式' }, {}, 0],
    ['does not follow a death', {}, { dead: true }, 0],
    ['does not follow another bridge', { aiFreeBridge: true }, {}, 0],
  ])('%s', (_what, task, flags, count) => {
    beginLife({ aiFreeEnabled: true, flags, taskQueue: [waiting] });
    enqueueAiFreeBridgeTasks({ ...storyTask, ...task }, strategyResult('撤退', {}), 7);
    expect(state.taskQueue).toHaveLength(count + 1);
    // The same task object must still be last, which shows that the bridge is put ahead of what
    // was already waiting and does not replace it.
    expect(state.taskQueue.at(-1)).toBe(waiting);
  });

  // The id of the source record, 7, goes into both node ids and into parentRecordId, so the bridge
  // tasks of different actions stay apart and can be traced back. No remote ideas are given here,
  // so the 7 and 6 options are the built-in ones.
  test('tells first how it unfolds, then what it costs', () => {
    beginLife({ aiFreeEnabled: true });
    enqueueAiFreeBridgeTasks(storyTask, strategyResult('撤退', {}), 7);
    expect(state.taskQueue.map(({ nodeId }) => nodeId)).toEqual([
      'aiFreeBridge-7-strategy',
      'aiFreeBridge-7-consequence',
    ]);
    expect(state.taskQueue[0]?.why).toContain('承接「维林事变后状态」');
    expect(state.taskQueue.map(({ options }) => options?.length)).toEqual([7, 6]);
    const isBridge = (task: WheelTask): boolean => task.aiFreeBridge === true && task.parentRecordId === 7;
    expect(state.taskQueue.every(isBridge)).toBe(true);
  });

  test('takes up at most three ideas of the analysis', () => {
    beginLife();
    const trace = buildAiFreeAssistTrace({ remoteAnalysis: { expansionHooks: ['一', '二', '三', '四'] } });
    const options = buildAiFreeBridgeStrategyOptions(trace);
    // Ideas come before the built-in options and lose 0.08 in weight from one to the next: 1.18,
    // 1.1, 1.02. The fourth idea is left out, so the fourth place falls to the first built-in
    // option with weight 1.
    expect(options.slice(0, 4).map(({ text, weight }) => [text.slice(0, 9), weight])).toEqual([
      ['AI过程建议：一', 1.18],
      ['AI过程建议：二', 1.1],
      ['AI过程建议：三', 1.02],
      ['侦查情报：观察咒力', 1],
    ]);
    // The idea 一 expresses no recognisable wish, and its option is tagged investigation.
    expect(options[0]?.aiFreeBridge?.tags).toEqual(['investigation']);
  });

  // The option's three tags cover three situations: survival is wanted by this strategy, healing
  // by the life's bias, highSchool by neither. An option without tags keeps the base weight passed
  // in, here 0.82.
  test('leans to what this strategy wanted, else to what the life wants', () => {
    beginLife({ flags: { aiFreeWeightBias: { ...createEmptyAiFreeBias(), healing: 2 } } });
    const trace = buildAiFreeAssistTrace({ tags: [{ key: 'survival', label: '', amount: 1 }] });
    expect(getAiFreeBridgeOptionWeight(['highSchool', 'survival', 'healing'], trace)).toBe(1.922);
    expect(getAiFreeBridgeOptionWeight([], trace, 0.82)).toBe(0.82);
  });

  test('leaves a state of body or mind and a slight leaning', () => {
    const flags = beginLife({ flags: { aiFreeWeightBias: { ...createEmptyAiFreeBias(), survival: 5.8 } } });
    const bridge = wheelTask({ aiFreeBridge: true, parentRecordId: 7 });
    const drawn = (text: string): WheelDrawResult => ({
      text,
      aiFreeBridge: { phase: 'strategy', tags: ['survival', 'training'] },
    });
    // Starting from 5.8, the small gains of thirteen results stop at the same limit of 6. The
    // status texts begin with 第2次 afterwards, so the twelve latest are kept.
    for (let id = 1; id <= 13; id += 1) applyAiFreeBridgeResult(bridge, drawn(`第${id}次`), id);
    expect(flags.aiFreeWeightBias.survival).toBe(6);
    expect(flags.selfCombatStatusTexts?.at(0)).toBe('第2次');
    expect(flags.aiFreeBridgeEvents.at(0)).toMatchObject({ parentRecordId: 7, phase: 'strategy' });
    expect(flags.hiddenStrengthEligibleEvent).toBe(true);
    // A result drawn on a task not marked aiFreeBridge is ignored even though it carries bridge
    // data, so the events stay at thirteen.
    applyAiFreeBridgeResult(wheelTask(), drawn('别处'), 14);
    expect(flags.aiFreeBridgeEvents).toHaveLength(13);
  });
});
