/*
 * Checks that a life is saved as a draft, taken up again after a reload, and refused when the
 * draft does not fit. The storage is one variable, stored, which the connected ports read and
 * write and which the tests also inspect and damage directly. The setup plays one step, so a test
 * begins with one saved answer and 午饭 as the next question. From there liveOneStep or drawCurrent
 * adds answers, and restoreLifeWheelRunDraft puts the stored text back into state.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { liveOneStep } from '../../../game/life-wheel/run/automatic.ts';
import { restoreLifeWheelRunDraft, saveLifeWheelRunDraft } from '../../../game/life-wheel/run/drafts.ts';
import { beginDraw, drawCurrent } from '../../../game/life-wheel/run/drawing.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import { state } from '../../../game/state/state.ts';
import { ask, drawFirst, openWorld, titles, wheel } from './small-world.ts';

/**
 * Null means that nothing is saved, which is also what a removed draft leaves behind.
 */
let stored: string | null = null;

beforeEach(() => {
  stored = null;
  // The storage is connected before the life starts, because the step at the end of this setup has
  // to land in stored.
  connectLifeWheel({
    draftStorage: {
      read: () => stored,
      write: (text) => {
        stored = text;
        // True reports that the text was kept; the storage of limited size further down returns
        // false instead.
        return true;
      },
      remove: () => {
        stored = null;
      },
    },
    competition: { isRosterOpen: () => false },
  });
  drawFirst();
  openWorld({
    wheels: [wheel(10, '伤势', '不能参加维林'), wheel(11, '午饭', '面'), wheel(12, '晚饭', '粥')],
    nodes: { wound: ask(10, '伤势'), lunch: ask(11, '午饭'), dinner: ask(12, '晚饭') },
  });
  // The first step draws 伤势=不能参加维林, whose result also sets skipPeriods, so the draft holds a flag
  // that plain JSON cannot express.
  restart();
  liveOneStep();
});

test('a reload takes the life up where it stood', () => {
  restart({ competitionRunKey: 'x' }); // another life in memory, saved too
  liveOneStep();
  const saved = stored;
  // Wheel 10 is left out here. Its question is already answered in the draft, and the restore must
  // manage with the wheels still ahead.
  openWorld({
    wheels: [wheel(11, '午饭', '面'), wheel(12, '晚饭', '粥')],
    nodes: { wound: ask(10, '伤势'), lunch: ask(11, '午饭'), dinner: ask(12, '晚饭') },
  });
  // Put back so that the restore reads the kept draft, whatever opening the world did to the
  // storage.
  stored = saved;
  expect(restoreLifeWheelRunDraft()).toBe(true);
  expect(state).toMatchObject({
    pendingResult: null,
    isSpinning: false,
    currentTask: { title: '午饭' },
    restoredLifeWheelDraft: { recordCount: 1 },
  });
  // JSON turns a Set into an empty object, so the draft has to carry the values in another form
  // and rebuild the Set on restore.
  expect(state.flags.skipPeriods).toEqual(new Set(['velin']));
  liveOneStep();
  expect(titles()).toEqual(['伤势=不能参加维林', '午饭=面']);
  // Numbering goes on from the restored record; starting again at 1 would give two records the
  // same id.
  expect(state.records.map((record) => record.id)).toEqual([1, 2]);
});

// Keeping the life here leaves its two answers and adds a third; taking the one from there starts
// with its single answer and adds 午饭.
test.each([
  ['here', ['伤势=不能参加维林', '午饭=面', '晚饭=粥']],
  ['there', ['伤势=别处的伤', '午饭=面']],
] as const)(
  'the life of another tab is not written over before the player has chosen the one %s',
  async (kept, life) => {
    // The other tab's draft is this one with a different result and a different savedAt, so the
    // stored text is no longer the one written here.
    const elsewhere = stored
      ?.replaceAll('不能参加维林', '别处的伤')
      .replace(/"savedAt":"[^"]+"/, '"savedAt":"later"');
    stored = elsewhere ?? null;
    const askWhichLifeStays = vi.fn(async () => kept);
    connectLifeWheel({ askWhichLifeStays });
    liveOneStep();
    // The step has been lived in memory, but the store stays as it was until the question is
    // answered.
    expect(stored).toBe(elsewhere);
    expect(askWhichLifeStays).toHaveBeenCalledWith(
      { answers: 2, last: '午饭：面' },
      { answers: 1, last: '伤势：别处的伤' },
    );
    // The choice takes effect later and shows in one of two ways: the store is rewritten for
    // 'here', or the other life appears in state for 'there'.
    await vi.waitFor(() => expect(stored !== elsewhere || titles().includes('伤势=别处的伤')).toBe(true));
    liveOneStep();
    // Reading the draft back proves that the chosen life was also saved, not merely held in
    // memory.
    restoreLifeWheelRunDraft();
    expect(titles()).toEqual(life);
  },
);

test('a result is written down once the next question stands, or when the next draw begins', async () => {
  const waiting: (() => void)[] = [];
  // The work is collected instead of run, which holds the save back until the test releases it.
  connectLifeWheel({ page: { onceShown: (work) => waiting.push(work) } });
  // The setup above does not connect the page, so this replacement would otherwise stay for later
  // tests.
  onTestFinished(() => connectLifeWheel({ page: { onceShown: (work) => work() } }));
  const countSaved = (): number => JSON.parse(stored ?? '').run.records.length;
  await drawCurrent();
  // Two answers exist in memory by now, but the second waits for the page to show the next
  // question.
  expect(countSaved()).toBe(1);
  waiting.pop()?.();
  expect(countSaved()).toBe(2);

  await drawCurrent();
  expect(countSaved()).toBe(2);
  // The third answer's own save is still waiting in the list; starting a draw writes it without
  // that signal.
  beginDraw('旋转中');
  expect(countSaved()).toBe(3);
});

test('a result is written down though the page fails to draw the next question', async () => {
  const renderAll = vi.fn(() => {
    throw new Error('坏了');
  });
  connectLifeWheel({ page: { renderAll } });
  onTestFinished(() => connectLifeWheel({ page: { renderAll() {} } }));
  await expect(drawCurrent()).rejects.toThrow('坏了');
  // The round trip through JSON gives the live records the same form as the stored ones, for
  // instance without undefined fields.
  expect(JSON.parse(stored ?? '').run.records).toEqual(JSON.parse(JSON.stringify(state.records)));
});

test('nothing is written while a wheel turns', () => {
  const before = stored;
  state.isSpinning = true;
  // A half-finished draw must not reach the store, so the save reports false and leaves the
  // earlier draft alone.
  expect(saveLifeWheelRunDraft()).toBe(false);
  expect(stored).toBe(before);
});

test('a life that outgrows the storage is kept without the audits of its draws', () => {
  const room = 4000;
  connectLifeWheel({
    draftStorage: {
      read: () => stored,
      write: (text) => {
        if (text.length <= room) stored = text;
        return text.length <= room;
      },
      remove: () => {},
    },
  });
  // Nine characters repeated 150 times make 1350. That fits twice into the 4000 allowed but not
  // three times, so the text must not be copied along with the draws.
  state.flags.selfCombatStatusTexts = ['一段很长的行动策略'.repeat(150)];
  liveOneStep();
  liveOneStep();
  expect(restoreLifeWheelRunDraft()).toBe(true);
  expect(titles()).toEqual(['伤势=不能参加维林', '午饭=面', '晚饭=粥']);
});

describe('a draft', () => {
  // The fields are loosely typed on purpose, so that the edits below can put values of the wrong
  // kind into them.
  interface Draft {
    version: unknown;
    dataVersion: Record<string, unknown>;
    run: unknown;
  }

  // Edits the saved text itself and leaves the life in memory untouched, as if the draft had come
  // from elsewhere.
  function change(edit: (draft: Draft) => void): void {
    const draft: Draft = JSON.parse(stored ?? '');
    edit(draft);
    stored = JSON.stringify(draft);
  }

  test.each<[string, (draft: Draft) => void]>([
    [
      'of other wheels',
      (draft) => {
        draft.dataVersion.wheelsExportTime = 18;
      },
    ],
    [
      'of another flow',
      (draft) => {
        draft.dataVersion.flowVersion = 'next';
      },
    ],
    [
      'whose version is a text',
      (draft) => {
        // The number and its text are not treated as equal here, unlike wheelsVersion, which a
        // later test sets to '3' and still gets accepted.
        draft.version = '1';
      },
    ],
    [
      'without a life',
      (draft) => {
        // An array is an object too, so a check by typeof alone would let this through.
        draft.run = [];
      },
    ],
  ])('%s is refused and removed', (_name, edit) => {
    change(edit);
    expect(restoreLifeWheelRunDraft()).toBe(false);
    expect(stored).toBeNull();
  });

  // One damaged spot is enough to refuse the whole draft. 'constructor' is a name that plain
  // objects inherit, so looking it up without care would find something that is no answer.
  test.each<[string, object]>([
    ['no task to go on from', { currentTask: null }],
    ['a wheel that does not exist', { currentTask: { type: 'wheel', nodeId: 'lunch', wheelId: 99 } }],
    ['a waiting task without its node', { taskQueue: [{ type: 'wheel', wheelId: 12 }] }],
    [
      'a count that is no answer',
      { taskQueue: [{ type: 'multiDraw', nodeId: 'tools', wheelId: 12, countFrom: 'constructor' }] },
    ],
    ['a record without its result', { records: [{ id: 1, title: '伤势' }] }],
    ['an answer without its results', { answers: { wound: { text: '无', results: null } } }],
    ['a list of techniques that is none', { flags: { advancedTechniques: null } }],
  ])('with %s is refused and removed', (_name, damage) => {
    // The assignment replaces top-level fields whole: the last row leaves flags with
    // advancedTechniques as its single entry.
    change((draft) => Object.assign(draft.run ?? {}, damage));
    expect(restoreLifeWheelRunDraft()).toBe(false);
    expect(stored).toBeNull();
  });

  test('that is no JSON stays until the next save', () => {
    stored = '{"schema":';
    expect(restoreLifeWheelRunDraft()).toBe(false);
    // A text that cannot be parsed is left in place, whereas a readable draft that fails the
    // checks is removed.
    expect(stored).toBe('{"schema":');
  });

  test('is compared by its texts, and its gaps get their defaults', () => {
    // Only the current task and one record are usable here. Missing or unknown values fall back,
    // such as playMode 'other' to 'random', and recordSeq is taken from the record's id, 17.
    change((draft) => {
      draft.dataVersion.wheelsVersion = '3';
      draft.run = {
        currentTask: { type: 'wheel', nodeId: 'lunch', wheelId: 11 },
        records: [{ id: 17, title: '早饭', result: '粥', optionsSnapshot: { options: null } }],
        playMode: 'other',
        strengthDistributionMode: 'Legacy',
        flags: 'none',
      };
    });
    expect(restoreLifeWheelRunDraft()).toBe(true);
    expect(state).toMatchObject({
      recordSeq: 17,
      mainIndex: 0,
      taskQueue: [],
      answers: {},
      playMode: 'random',
      strengthDistributionMode: 'modern',
      flags: { dead: false, aiFreeInfluences: [] },
    });
    // The broken optionsSnapshot is dropped while its record survives: an audit is not needed to
    // go on.
    expect(state.records).toEqual([{ id: 17, title: '早饭', result: '粥' }]);
  });

  test('waits while a competition draws its own lives, which are never written down', () => {
    // Kept for comparison: the competition life must neither replace nor remove the regular draft,
    // which is restored at the end with its one record.
    const regular = stored;
    connectLifeWheel({ competition: { isRosterOpen: () => true } });
    expect(restoreLifeWheelRunDraft()).toBe(false);
    restart({ competitionRunKey: 'card|1' });
    expect([saveLifeWheelRunDraft(), stored === regular]).toEqual([false, true]);
    connectLifeWheel({ competition: { isRosterOpen: () => false } });
    expect([restoreLifeWheelRunDraft(), state.records.length]).toEqual([true, 1]);
  });

  test('of a competition, as an earlier build kept it, makes way', () => {
    stored = stored?.replace('"flags":{', '"flags":{"competitionDraftRunKey":"card|1",') ?? null;
    expect([restoreLifeWheelRunDraft(), stored]).toEqual([false, null]);
  });
});
