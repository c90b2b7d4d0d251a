// Real lives, some full of free actions, written down and taken up again: whole, and damaged at random places.
import { beforeAll, expect, test } from 'vitest';
import { seededRandom } from '../../game/base/random.ts';
import { parseAiFreeInfluence } from '../../game/life-wheel/free-action/free-action.ts';
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import { getAutoResultForTask } from '../../game/life-wheel/run/acceptance.ts';
import { liveOneStep } from '../../game/life-wheel/run/automatic.ts';
import {
  buildLifeWheelRunDraftPayload,
  restoreLifeWheelRunDraft,
  saveLifeWheelRunDraft,
} from '../../game/life-wheel/run/drafts.ts';
import { canAiFreeTask, confirmAiFreeStrategy } from '../../game/life-wheel/run/player-choices.ts';
import { restart } from '../../game/life-wheel/run/run.ts';
import { buildFullMarkdownExport } from '../../game/records/markdown-record.ts';
import { state } from '../../game/state/state.ts';
import { openDocuments, useChanceOfStep } from '../../scripts/lives/life.ts';
import { damageJson } from '../unit/damage.ts';

/**
 * Every free action uses this one text, so the lives differ only through their seed.
 */
const STRATEGY = '先保命撤退，再收集情报';
const isOver = (): boolean => state.currentTask?.type === 'end';

beforeAll(openDocuments);

/** Lives until `stops` says so, or to the end. With free actions, every third wheel is acted upon. */
async function live(seed: number, withFreeActions: boolean, stops: (step: number) => boolean): Promise<void> {
  // Step 0 gives the restart its own chance. The loop then sets chance again for each step, so a
  // draw depends on seed and step and not on how many draws came before.
  useChanceOfStep(seed, 0);
  restart();
  state.aiFreeEnabled = withFreeActions;
  for (let step = 1; !isOver() && !stops(step); step += 1) {
    useChanceOfStep(seed, step);
    const task = state.currentTask;
    if (step % 3 === 0 && canAiFreeTask(task)) {
      // The draw is put into the state first, because the confirmation is handed only the task and
      // the strategy.
      state.pendingResult = getAutoResultForTask(task);
      await confirmAiFreeStrategy(task, STRATEGY, parseAiFreeInfluence(STRATEGY));
    } else liveOneStep();
  }
}

/** Storage is there for this one step only, so that the lives around it are not written down at every draw. */
function withStorage(json: string, use: () => boolean): { isDone: boolean; stored: string } {
  // `write` replaces this variable, so after `use` it holds what was last saved, or the given JSON
  // if nothing was written.
  let stored = json;
  const write = (text: string): boolean => {
    stored = text;
    return true;
  };
  connectLifeWheel({ draftStorage: { read: () => stored, write, remove: () => write('') } });
  const isDone = use();
  connectLifeWheel({ draftStorage: null });
  return { isDone, stored };
}

const save = (): string => withStorage('', saveLifeWheelRunDraft).stored;
const restore = (json: string): boolean => withStorage(json, restoreLifeWheelRunDraft).isDone;

test('no sound life is ever turned away, and none loses an audit', async () => {
  for (let seed = 1; seed <= 120; seed += 1) {
    // Seeds 15, 30 and so on up to 120 keep their audits. These eight are saved only at their end.
    const keepsAudits = seed % 15 === 0;
    connectLifeWheel({ keepsAudits });
    await live(seed, seed % 2 === 0, (step) => {
      // The step at which a life is saved shifts with its seed: life 4 is saved at steps 4, 13, 22
      // and so on. It then goes on from what was restored.
      if (!keepsAudits && step % 9 === seed % 9)
        expect(restore(save()), `life ${seed}, step ${step}`).toBe(true);
      return false;
    });
    // The round trip through JSON drops undefined members, as saving does, so the two can be
    // compared exactly.
    const { run } = JSON.parse(JSON.stringify(buildLifeWheelRunDraftPayload()));
    expect(JSON.parse(save()).run).toEqual(run);
    expect(restore(save()), `life ${seed}`).toBe(true);
    expect(state.records).toEqual(run.records);
  }
});

test('a damaged life is refused, or it can be lived to its end and told', async () => {
  const random = seededRandom('damage');
  let refused = 0;
  for (const [seed, steps] of [
    [2, 12],
    [4, 40],
    [7, 25],
    [8, 55],
  ] as const) {
    // Only the first life, of 12 steps, keeps its audits.
    connectLifeWheel({ keepsAudits: steps < 20 });
    await live(seed, seed % 2 === 0, (step) => step > steps);
    const draft = JSON.parse(save());
    connectLifeWheel({ keepsAudits: false });
    for (let trial = 0; trial < 120; trial += 1) {
      // The damage falls on `run` alone. The rest of the draft stays whole, so a refusal comes
      // from reading the run.
      const { json, how } = damageJson(JSON.stringify(draft.run), random);
      if (!restore(JSON.stringify({ ...draft, run: JSON.parse(json) }))) {
        refused += 1;
        continue;
      }
      const liveOn = (): void => {
        // The body is empty because the condition does the living. The cap of 500 turns a life
        // that never ends into a failed `isOver` below instead of a hang.
        for (let step = 0; step < 500 && liveOneStep(); step += 1);
        buildFullMarkdownExport(new Date(0));
      };
      expect(liveOn, how).not.toThrow();
      expect(isOver(), how).toBe(true);
    }
  }
  // Of 480 trials, 101 to 449 must be refused. Both outcomes therefore occur often enough to mean
  // something, with at least 31 damaged lives lived on.
  expect(refused).toBeGreaterThan(100);
  expect(refused).toBeLessThan(450);
});
