/*
 * Lets whole lives run by themselves in a tiny world and reads the outcome from their records.
 * Before each test the world is rebuilt with five meals, a grade and one late wheel, and a new
 * life is started in it. Competition runs halt at the grade and need it accepted, while debug runs
 * go through to the end, can be wound back, and are cut off if they do not finish.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import {
  backtrackToRecord,
  liveOneStep,
  runAllDebug,
  VeskCompetitionFlow,
} from '../../../game/life-wheel/run/automatic.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import { state } from '../../../game/state/state.ts';
import { ask, drawFirst, openWorld, titles, wheel } from './small-world.ts';

const meals = ['早饭', '午饭', '点心', '晚饭', '宵夜'];

beforeEach(() => {
  drawFirst();
  openWorld({
    wheels: [wheel(10, '饭', '面')],
    nodes: {
      ...Object.fromEntries(meals.map((meal) => [meal, ask(10, meal)])),
      grade: { type: 'computedGrade', title: '评级', stage: '隐藏强度' },
      late: ask(10, '养老'),
    },
  });
  // Comes after openWorld, so that the new life starts from the nodes just set up.
  restart();
});

test('a competition life stops at its grade until somebody accepts it', () => {
  expect(VeskCompetitionFlow.hasGradePending()).toBe(false);
  expect(VeskCompetitionFlow.acceptGradeIfPending()).toEqual({ ok: true, accepted: false });
  // The five steps are the five meals; the waiting grade is not counted. Running again while it
  // waits takes 0 steps.
  expect(VeskCompetitionFlow.runToGrade()).toEqual({ ok: true, atGrade: true, steps: 5 });
  expect(VeskCompetitionFlow.runToGrade()).toEqual({ ok: true, atGrade: true, steps: 0 });
  expect(VeskCompetitionFlow.hasGradePending()).toBe(true);
  expect(VeskCompetitionFlow.acceptGradeIfPending()).toEqual({ ok: true, accepted: true });
  expect(titles().at(-1)).toMatch(/^评级=./);
  // With the grade accepted there is none left to run to. The run refuses before drawing 养老, so
  // the grade remains the last record.
  expect(VeskCompetitionFlow.runToGrade()).toEqual({ ok: false, reason: 'no-grade', steps: 0 });
  expect(titles().at(-1)).toMatch(/^评级=./);
});

test("a life that is not the card's own starts anew, an exhausted card draws nothing", () => {
  const restartDraftForCurrentSlot = vi.fn();
  connectLifeWheel({ competition: { isDraftFresh: () => false, restartDraftForCurrentSlot } });
  VeskCompetitionFlow.runToGrade();
  expect(restartDraftForCurrentSlot).toHaveBeenCalledWith({ force: true });
  connectLifeWheel({ competition: { ensureDrawQuota: () => false } });
  expect(VeskCompetitionFlow.runToGrade()).toEqual({ ok: false, reason: 'draw-limit-reached' });
});

test('the debug view returns to an earlier record and draws its task again', () => {
  state.debugMode = true;
  for (const _meal of meals) liveOneStep();
  // Going back to record 3 removes records 3 to 5 and sets recordSeq to 2, so the next draw
  // receives id 3 again.
  backtrackToRecord(3);
  expect(titles()).toEqual(['早饭=面', '午饭=面']);
  expect(state).toMatchObject({ currentTask: { title: '点心' }, recordSeq: 2, pendingResult: null });
  expect(state.backtrackSnapshots.map((entry) => entry.recordId)).toEqual([1, 2]);
  liveOneStep();
  expect(state.records.at(-1)).toMatchObject({ id: 3, title: '点心' });
  // There is no record 9, and the life is left as it was.
  backtrackToRecord(9);
  expect(state.records).toHaveLength(3);
});

test('the debug view lives a life to its end, and stops one that goes in circles', () => {
  // Debug mode is still off, so this call must draw nothing.
  runAllDebug();
  expect(state.records).toEqual([]);
  state.debugMode = true;
  runAllDebug();
  expect(titles().at(-1)).toBe('养老=面');

  // More meals than a debug run will take. It stops after 1000 of them and adds a closing record,
  // which makes 1001.
  const endless = Array.from({ length: 1500 }, () => '早饭');
  openWorld({ wheels: [wheel(10, '饭', '面')], nodes: { 早饭: ask(10, '早饭') }, mainFlow: endless });
  restart();
  state.debugMode = true;
  connectLifeWheel({ recordDiagnostic: () => {} });
  runAllDebug();
  expect(state.records).toHaveLength(1001);
  expect(state.records.at(-1)).toMatchObject({ id: 1001, result: '已中止', skipped: true });
});
