/*
 * Follows a draw through its stages: wait, spin, result card, record, next question. Time is
 * replaced by a list of waits that the tests release one at a time with letPass, so they can look
 * at state between two stages or restart in the middle. What the page would show is collected in
 * cards, buttons and alert. A draw is usually started without being awaited, because it could not
 * finish before its waits are released.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { connectLifeWheel, type ResultCard } from '../../../game/life-wheel/ports.ts';
import { chooseChoiceOption, drawCurrent } from '../../../game/life-wheel/run/drawing.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { ask, drawFirst, openWorld, titles, wheel } from './small-world.ts';

/** Time stands still until the test lets the next wait pass. */
let waits: { milliseconds: number; pass: () => void }[] = [];
/**
 * The page ports push into these lists; they are emptied in place before a test because their
 * names cannot be reassigned.
 */
const cards: ResultCard[] = [];
const buttons: string[] = [];
const alert = vi.fn();

/**
 * Releases the given number of waits in the order they were asked for and returns their lengths.
 * With 0 it merely lets pending work finish.
 */
async function letPass(times = 1): Promise<number[]> {
  const passed: number[] = [];
  for (let time = 0; time < times; time += 1) {
    // The code under test may need several promise steps before it asks for its next wait; looking
    // at the list too early would find it empty.
    await settle();
    const next = waits.shift();
    if (!next) throw new Error('nothing waits');
    passed.push(next.milliseconds);
    next.pass();
  }
  // Lets the code behind the last wait run, so the caller sees its effects.
  await settle();
  return passed;
}

/** Everything that needs no time has happened. */
const settle = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));

beforeEach(() => {
  waits = [];
  cards.length = 0;
  buttons.length = 0;
  alert.mockClear();
  // The four lengths differ, so a returned list such as [100, 3400] tells which stages were
  // passed.
  connectLifeWheel({
    timing: {
      wait: (milliseconds) => new Promise((pass) => waits.push({ milliseconds, pass })),
      preDelayMs: () => 100,
      spinDurationMs: () => 3400,
      resultHoldMs: () => 2000,
      choiceDelayMs: () => 350,
    },
    page: {
      showResultCard: (card) => cards.push(card),
      holdDrawButton: (text) => buttons.push(text),
      alert,
      shouldWaitForAiFreeStrategy: () => false,
    },
    competition: {
      isRosterOpen: () => false,
      ensureDrawQuota: () => true,
      ensureDrawCycle: async () => ({ ok: true }),
    },
  });
  drawFirst();
  openWorld({
    wheels: [wheel(10, '早饭', '豆浆'), wheel(11, '午饭', '面')],
    nodes: { breakfast: ask(10, '早饭'), lunch: ask(11, '午饭') },
  });
  restart();
});

test('a draw waits, spins, shows its result and goes on', async () => {
  void drawCurrent();
  void drawCurrent(); // a second tap draws nothing
  expect(await letPass(2)).toEqual([100, 3400]);
  // The card is already up, but the answer is recorded only after the 2000 of the result stage
  // have passed.
  expect(titles()).toEqual([]);
  expect(cards).toMatchObject([
    { heading: '抽取结果', text: '豆浆', note: '已记录，自动进入下一步。', selectedIndexes: [0] },
  ]);
  expect(await letPass()).toEqual([2000]);
  expect(titles()).toEqual(['早饭=豆浆']);
  expect(state).toMatchObject({ isSpinning: false, pendingResult: null, currentTask: { title: '午饭' } });
  // The next question stands and does not draw itself.
  expect(waits).toEqual([]);
  expect(buttons).toEqual(['旋转中', '等待中', '旋转中']);
});

test.each([
  ['the wait before the spin', 0],
  ['the spin', 1],
  ['the result', 2],
])('a restart during %s ends the draw', async (_phase, passed) => {
  void drawCurrent();
  // The number of waits released first decides the stage the restart hits: 0 leaves the draw in
  // its opening wait, 2 with its result on show.
  await letPass(passed);
  restart();
  // The abandoned draw is still sleeping and is woken here. It must notice the restart and neither
  // record anything nor ask for another wait.
  await letPass();
  expect(titles()).toEqual([]);
  expect(state).toMatchObject({ isSpinning: false, pendingResult: null, currentTask: { title: '早饭' } });
  expect(waits).toEqual([]);
});

test('a written strategy keeps the result waiting', async () => {
  const openAiFreeStrategy = vi.fn();
  connectLifeWheel({ page: { shouldWaitForAiFreeStrategy: () => true, openAiFreeStrategy } });
  void drawCurrent();
  // Two waits cover the opening and the spin, after which the strategy is opened while the result
  // stays unrecorded.
  await letPass(2);
  expect(openAiFreeStrategy).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ text: '豆浆' }),
    state.spinToken,
  );
  expect(cards[0]?.note).toContain('AI辅助已开启');
  expect(titles()).toEqual([]);
});

describe('a multiple draw', () => {
  const tools: WheelTask = {
    type: 'multiDraw',
    nodeId: 'tools',
    title: '咒具',
    countFrom: 'toolCount',
    noRepeatScope: 'singlePool',
    options: [{ text: '伞' }, { text: '钉子' }],
  };

  test('spins once for each pick and never twice for the same', async () => {
    // Five picks are asked for, but singlePool allows two options to give two. The answer keeps
    // both numbers, as count 2 and requestedCount 5.
    state.answers.toolCount = { text: '5' };
    state.currentTask = tools;
    void drawCurrent();
    expect(await letPass(3)).toEqual([100, 3400, 2000]);
    // Two more waits bring up the second card; the one released further down ends its display and
    // records both picks as a single answer.
    await letPass(2);
    expect(cards).toMatchObject([
      {
        heading: '第 1/2 次结果',
        note: '已记录本次结果，继续抽取下一次。',
        drawnTexts: ['伞'],
        speech: '第1次，伞',
      },
      { heading: '第 2/2 次结果', note: '已记录，自动进入下一步。', drawnTexts: ['伞', '钉子'] },
    ]);
    await letPass();
    expect(titles()).toEqual(['咒具=伞；钉子']);
    expect(state.flags.tools).toEqual(['伞', '钉子']);
    expect(state.answers.tools).toMatchObject({ count: 2, requestedCount: 5 });
  });

  test('of nothing says so', async () => {
    state.currentTask = tools;
    void drawCurrent();
    // Without an answer for toolCount nothing is picked, so neither the opening wait nor the spin
    // occurs and 无 is shown for the usual time.
    expect(await letPass()).toEqual([2000]);
    expect(titles()).toEqual(['咒具=无']);
  });
});

test('a wheel on which nothing can come up does not hold the life up', async () => {
  // There is no wheel 999 in the world opened above. The step is recorded as 跳过, so the life moves
  // on to 午饭 and does not stop there.
  state.currentTask = { type: 'wheel', nodeId: 'lost', title: '遗失的转盘', wheelId: 999 };
  void drawCurrent();
  await letPass();
  expect(titles()).toEqual(['遗失的转盘=跳过']);
  expect(state).toMatchObject({ isSpinning: false, currentTask: { title: '午饭' } });
});

test('one choice counts, and it can be made by hand or by chance', async () => {
  const gate: WheelTask = {
    type: 'choice',
    nodeId: 'gate',
    title: '接受吗',
    options: [{ text: '接受' }, { text: '拒绝' }],
  };
  state.currentTask = gate;
  void chooseChoiceOption(gate, 1);
  // The first choice is now in its delay. The two attempts that follow must be ignored, or a
  // second wait and a second record would appear.
  await settle();
  void chooseChoiceOption(gate, 0);
  void drawCurrent();
  expect(await letPass()).toEqual([350]);
  expect(titles()).toEqual(['接受吗=拒绝']);
  state.currentTask = gate;
  // The same task drawn by chance takes the first option, 接受, and its card has a heading of its
  // own.
  void drawCurrent();
  await letPass();
  expect(titles()).toEqual(['接受吗=拒绝', '接受吗=接受']);
  expect(cards.map((card) => card.heading)).toEqual(['选择结果', '随机选择结果']);
});

test('an exhausted competition card draws nothing and says why', async () => {
  connectLifeWheel({ competition: { ensureDrawCycle: async () => ({ ok: false }) } });
  // Can be awaited directly: a refused draw returns before it asks for any wait.
  await drawCurrent();
  expect(alert).toHaveBeenCalledWith('抽数已达上限，不能继续抽取。');
  connectLifeWheel({ competition: { ensureDrawQuota: () => false } });
  await drawCurrent();
  expect(state).toMatchObject({ isSpinning: false, records: [], pendingResult: null });
});

describe('the grade of a competition character', () => {
  const grade: WheelTask = { type: 'computed', nodeId: 'grade', title: '评级', options: [{ text: '二级' }] };
  const finishStoredResult = vi.fn(async () => {});

  test('is stored before the life of the next one begins', async () => {
    connectLifeWheel({
      competition: {
        isRosterOpen: () => true,
        // The competition keeps the grade in its own store, so the run adds no record of it.
        storeCurrentResult: async () => ({ ok: true }),
        finishStoredResult,
      },
    });
    state.currentTask = grade;
    void drawCurrent();
    await letPass();
    expect(finishStoredResult).toHaveBeenCalledOnce();
    expect(titles()).toEqual([]); // the store accepts the grade itself
  });

  test('stays where it is when the store refuses', async () => {
    connectLifeWheel({
      competition: { isRosterOpen: () => true, storeCurrentResult: async () => ({ ok: false }) },
    });
    state.currentTask = grade;
    // No wait is asked for after the refusal, and the grade remains the current task with spinning
    // switched off.
    await drawCurrent();
    expect(state).toMatchObject({ isSpinning: false, currentTask: { nodeId: 'grade' }, records: [] });
  });
});
