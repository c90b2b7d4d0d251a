/*
 * Plays tiny lives from small-world.ts and reads what they leave in the shared state: records,
 * current task, queue and flags. A test either calls live, which opens the world, restarts and
 * steps to the end, or does these by hand so that it can alter the state between restart and
 * liveOneStep. Effects on the outside, such as counting, warnings, traces and the clock, are
 * caught through the connected ports. The last test is apart: it hands plain lives to the flow's
 * transition functions.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { acceptAndAdvance } from '../../../game/life-wheel/run/acceptance.ts';
import { liveOneStep } from '../../../game/life-wheel/run/automatic.ts';
import { VeskLifeWheelFlow as flow } from '../../../game/life-wheel/run/flow-transitions.ts';
import { restart, setStrengthDistributionMode } from '../../../game/life-wheel/run/run.ts';
import { state } from '../../../game/state/state.ts';
import { ask, drawFirst, live, openWorld, type SmallWorld, titles, wheel } from './small-world.ts';

const countUsage = vi.fn();

// One spy serves the whole file, so its calls are cleared before each test. The state itself is
// not reset here; openWorld and restart do that.
beforeEach(() => {
  countUsage.mockClear();
  connectLifeWheel({ countUsage });
  drawFirst();
});

test('a life without questions is over at once and counts once', () => {
  expect(live({})).toEqual([]);
  expect(state.currentTask?.title).toBe('流程完成');
  // The order is part of the expectation: the start is counted before the completion, even when
  // nothing was asked between them.
  expect(countUsage.mock.calls.flat()).toEqual(['flowStarts', 'flowCompletions']);
});

// 剧情开始时 contains the key 剧情开始, so the story enters at mainStart and 遇见 from the ancient period
// leaves no record at all. 重伤，不能参加维林 contains the skip keyword for velin, so 那一夜 is recorded as
// 跳过, while 晚年 in after68 is still drawn.
test('the timeline unfolds from the start on, and earlier results close later periods', () => {
  const world: SmallWorld = {
    wheels: [
      wheel(2, '时间', '剧情开始时'),
      wheel(10, '伤势', '重伤，不能参加维林'),
      wheel(11, '那一夜', '活着'),
      wheel(12, '古代', '遇见'),
      wheel(13, '晚年', '钓鱼'),
    ],
    nodes: {
      startTime: ask(2, '时间'),
      timeline: { type: 'timelineSubflow', title: '时间线', stage: '剧情', periods: [] },
    },
    periods: {
      ancient: [{ wheelId: 12, title: '古代' }],
      mainStart: [
        { wheelId: 10, title: '伤势' },
        { wheelId: 13, title: '奇遇', condition: 'isAlien == true' },
      ],
      velin: [{ wheelId: 11, title: '那一夜', condition: 'isAlien != 1' }],
      after68: [{ wheelId: 13, title: '晚年' }],
    },
  };
  expect(live(world)).toEqual([
    '时间=剧情开始时',
    '伤势=重伤，不能参加维林',
    '奇遇=跳过',
    '那一夜=跳过',
    '晚年=钓鱼',
  ]);
  // A skipped question takes a record and a number too, so the ids run on without a gap.
  expect(state.records.map((record) => record.id)).toEqual([1, 2, 3, 4, 5]);
  // Records three and four are the skipped ones. For 那一夜 the closed period is given as the reason,
  // with the item's own condition only quoted behind it.
  expect(state.records.slice(2, 4).map((record) => record.why)).toEqual([
    '条件不满足：isAlien == true',
    '该时期已被前序结果跳过：isAlien != 1',
  ]);
});

describe('after a death', () => {
  const fatal = wheel(10, '任务', '死亡');
  const later = wheel(11, '婚礼', '下雨');
  const world: SmallWorld = {
    wheels: [fatal, later],
    nodes: { task: ask(10, '任务'), wedding: ask(11, '婚礼') },
  };

  test('only the closing wheels are left', () => {
    expect(live(world)).toEqual(['任务=死亡', '后代评价=一座桥以他命名', '观众是否会投币=会']);
    expect(state.currentTask?.title).toBe('流程已因死亡终止');
    // The closing wheels lie between the death and the end, yet the life is counted as completed
    // only once.
    expect(countUsage.mock.calls.flat().filter((counter) => counter === 'flowCompletions')).toHaveLength(1);
  });

  // The faction is set after the restart and before the fatal draw. That one step draws 死亡 and
  // then goes straight to final-endingMeta, without 后代评价 in front of it.
  test('on the side of 摩沃恩 nobody speaks of the dead', () => {
    openWorld(world);
    restart();
    state.flags.faction = '摩沃恩方';
    liveOneStep();
    expect(state.currentTask).toMatchObject({ nodeId: 'final-endingMeta' });
  });

  // Both closing wheels count as already asked, so the step that draws 死亡 also reaches the end.
  test('with everything said already the life is over at once', () => {
    openWorld(world);
    restart();
    Object.assign(state.flags, { hadCoinFlip: true, hadPostEvaluation: true });
    liveOneStep();
    expect(state.currentTask?.title).toBe('流程已因死亡终止');
  });
});

test('the easter-egg line replaces the rest of the story', () => {
  // The main flow is given by hand because openWorld would otherwise ask every node,
  // innateTechnique included. Without that answer the gate is recorded as 跳过 and the story goes on
  // to the wedding.
  const lines = live({
    wheels: [wheel(105, '彩蛋池', '神明'), wheel(11, '婚礼', '下雨')],
    nodes: {
      innateTechnique: { type: 'wheel', title: '术式', stage: '能力构建', options: [{ text: '进入彩蛋池' }] },
      easterEggGate: { type: 'customChoice', customNodeId: 'ce', title: '', stage: '彩蛋' },
      wedding: ask(11, '婚礼'),
    },
    mainFlow: ['easterEggGate', 'wedding'],
    customNodes: [
      { id: 'ce', title: '接受吗', type: 'binaryChoice', options: [{ text: '接受', next: 'easterEggPool' }] },
    ],
  });
  // Without the technique nobody is asked.
  expect(lines).toEqual(['接受吗=跳过', '婚礼=下雨']);

  // The same world is used again with the technique already answered. Index, current question and
  // records are set by hand, so the life stands exactly at the gate.
  restart();
  state.mainIndex = 0;
  state.answers.innateTechnique = { text: '进入彩蛋池' };
  state.currentTask = {
    type: 'choice',
    nodeId: 'easterEggGate',
    title: '接受吗',
    options: [{ text: '接受', next: 'easterEggPool' }],
  };
  state.records = [];
  liveOneStep();
  expect(titles()).toEqual(['接受吗=接受']);
  liveOneStep();
  expect(titles().at(-1)).toBe('彩蛋池=神明');
  // Drawing from the pool lines up seven more questions. The wedding is still in the main flow but
  // is not among them.
  expect(state.taskQueue.map((task) => task.nodeId)).toEqual([
    'easter-118',
    'easter-119',
    'easter-120',
    'easter-121',
    'easter-122',
    'easter-123',
    'easter-124',
  ]);
  // The queue is emptied and the result laid ready, so the next step has only 凡人 to accept before
  // the line closes with its own last question and its own end.
  state.taskQueue = [];
  state.pendingResult = { text: '凡人', index: 0 };
  state.currentTask = {
    type: 'wheel',
    nodeId: 'easter-117',
    title: '境界',
    stage: '彩蛋',
    options: [{ text: '凡人' }],
  };
  liveOneStep();
  expect(state.currentTask).toMatchObject({ nodeId: 'easter-endingMeta' });
  liveOneStep();
  expect(state.currentTask?.title).toBe('彩蛋线流程完成');
});

// Neither flaw stops the life or leaves a record. The warnings name the node by its key, gate or
// count, and not by its title.
test('a flawed node is named and passed over', () => {
  const warn = vi.fn();
  connectLifeWheel({ warn });
  const flawed: SmallWorld = {
    wheels: [wheel(11, '婚礼', '下雨')],
    nodes: {
      gate: { type: 'customChoice', customNodeId: 'gone', title: '门', stage: '剧情' },
      count: { type: 'dynamicWheel', wheelSelection: [], title: '数量', stage: '剧情' },
      wedding: ask(11, '婚礼'),
    },
  };
  expect(live(flawed)).toEqual(['婚礼=下雨']);
  expect(warn.mock.calls.flat()).toEqual([
    'Flow document: node gate names no custom node: gone; it is passed over.',
    'Flow document: node count has no wheel to select; it is passed over.',
  ]);
});

test('every step leaves a trace for whoever looks for a fault', () => {
  const traces: string[] = [];
  const recordDiagnostic = (kind: string, detail: Readonly<Record<string, unknown>>) =>
    traces.push(`${kind} ${JSON.stringify(detail)}`);
  openWorld({
    wheels: [wheel(11, '婚礼', '下雨')],
    nodes: { wedding: ask(11, '婚礼'), landing: ask(11, '降落', '剧情', 'isAlien == true') },
  });
  state.currentTask = null;
  // The restart raises the token by one, which is why the traces below show 5.
  state.spinToken = 4;
  connectLifeWheel({ recordDiagnostic });
  restart();
  liveOneStep();
  // The life is over by now: there is still a task, the end itself, but no result to accept. That
  // gives the last trace, missing-state.
  acceptAndAdvance();
  // beforeEach does not reconnect this port, so it is silenced here before later tests run.
  connectLifeWheel({ recordDiagnostic: () => {} });
  expect(traces).toEqual([
    'wheel.advance.begin {"fromNodeId":"","mainIndex":0,"queueLength":0,"spinToken":5}',
    'wheel.advance.commit {"fromNodeId":"","toNodeId":"wedding","source":"main"}',
    'wheel.choice.committed {"nodeId":"wedding","recordId":1,"selectionMode":"random","spinToken":5,"optionId":"","optionIndex":0}',
    'wheel.advance.begin {"fromNodeId":"wedding","mainIndex":1,"queueLength":0,"spinToken":5}',
    'wheel.advance.skip {"fromNodeId":"wedding","skippedNodeId":"landing","reasonCode":"condition-false"}',
    'wheel.advance.commit {"fromNodeId":"wedding","toNodeId":"complete","terminal":true}',
    'wheel.commit.missing-state {"hasTask":true,"hasResult":false,"spinToken":5}',
  ]);
});

test('a competition life remembers its slot', () => {
  openWorld();
  // Date.UTC counts months from zero, so month 0 becomes 01 in the expected text.
  connectLifeWheel({ now: () => Date.UTC(2026, 0, 2) });
  restart({ competitionRunKey: 'card|3', competitionDraftSlot: 3 });
  expect(state.flags).toMatchObject({
    competitionDraftRunKey: 'card|3',
    competitionDraftSlot: 3,
    competitionDraftStartedAt: '2026-01-02T00:00:00.000Z',
  });
});

test('the table of strength is chosen before the first visible result', () => {
  openWorld({
    wheels: [wheel(11, '婚礼', '下雨')],
    nodes: { wedding: ask(11, '婚礼'), again: ask(11, '再婚') },
  });
  restart();
  expect(setStrengthDistributionMode('legacy')).toBe(true);
  liveOneStep();
  // Once a result is visible, a change to the other table is refused. Asking for the table already
  // in force still answers true, as the next line shows.
  expect(setStrengthDistributionMode('modern')).toBe(false);
  expect(setStrengthDistributionMode('legacy')).toBe(true);
  expect(state.records[0]).toMatchObject({
    strengthDistributionMode: 'legacy',
    strengthDistributionLabel: '转盘(旧)',
  });
});

test('the next step is told without taking it', () => {
  const task = { type: 'wheel', nodeId: 'a', title: '甲' } as const;
  const hint = (life: Parameters<typeof flow.getNextStepHint>[0]) => {
    const { action, source, terminal } = flow.getNextStepHint(life);
    return [action, source, terminal];
  };
  // The cases go down the order of precedence: a death comes before a waiting task, the queue
  // before the main flow, and the end comes when nothing is left. With one node in the main flow,
  // index 0 still has a step and index 1 is past the end.
  expect(hint({ flags: { dead: true }, taskQueue: [task] })).toEqual([
    'enqueue-final-sequence',
    'descriptor',
    false,
  ]);
  expect(hint({ flags: { dead: true, finalSequenceStarted: true } })).toEqual([
    'complete-death-final-sequence',
    'terminal',
    true,
  ]);
  expect(hint({ taskQueue: [task] })).toEqual(['consume-task-queue', 'taskQueue', false]);
  expect(hint({ flow: { mainFlow: ['a'] } })).toEqual(['consume-main-flow', 'mainFlow', false]);
  expect(hint({ flow: { mainFlow: ['a'] }, mainIndex: 1 })).toEqual(['complete-main-flow', 'terminal', true]);
  // toString is a name that every plain object inherits, so a careless lookup would find a
  // function here instead of falling back to the ordinary end.
  expect(flow.getTerminalDescriptor('toString').title).toBe('流程完成');
  // Only one closing task is counted. Whether 后代评价 comes as well is left for the caller to decide.
  expect(flow.createTransitionDescriptor({ flags: { dead: true } }).descriptor).toMatchObject({
    requiresExternalPostEvaluationDecision: true,
    taskCount: 1,
  });
});
