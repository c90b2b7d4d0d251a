// Whole lives with the shipped documents. `npm run lives` lives thousands of them and tells what they share.
import { beforeAll, expect, test } from 'vitest';
import { connectLifeWheel, lifeWheelPorts } from '../../game/life-wheel/ports.ts';
import { liveOneStep } from '../../game/life-wheel/run/automatic.ts';
import { restoreLifeWheelRunDraft, saveLifeWheelRunDraft } from '../../game/life-wheel/run/drafts.ts';
import { restart } from '../../game/life-wheel/run/run.ts';
import { lifeWheelRunSlice } from '../../game/state/life-wheel-run.ts';
import { state } from '../../game/state/state.ts';
import { countLife, createCensus } from '../../scripts/lives/census.ts';
import { liveLife, openDocuments, useChanceOfStep } from '../../scripts/lives/life.ts';

beforeAll(openDocuments);

test('every life comes to an end, and no two are alike', () => {
  connectLifeWheel({ keepsAudits: false });
  const census = createCensus();
  let previous: ReturnType<typeof liveLife> | undefined;
  for (let seed = 1; seed <= 200; seed += 1) {
    const life = liveLife(seed);
    // Each life is compared with the one lived just before it; the first has none.
    countLife(census, life, previous);
    previous = life;
  }
  const { ending, grade, identity, deathPeriod } = census.questions;
  // Out of 200 lives, more than 60 have to be completed and more than 30 have to end in death, so
  // neither ending can crowd out the other.
  expect(ending.get('流程完成')).toBeGreaterThan(60);
  expect(ending.get('流程已因死亡终止')).toBeGreaterThan(30);
  expect(Math.min(grade.size, identity.size)).toBeGreaterThanOrEqual(4);
  expect(deathPeriod.size).toBeGreaterThanOrEqual(3);
  expect(census.sharedLines / census.comparedLines).toBeLessThan(0.3);
});

test('a life that is saved and taken up again goes on as if nothing had happened', () => {
  let stored = '';
  connectLifeWheel({ keepsAudits: true });
  for (const seed of [3, 14, 159, 265, 358]) {
    // The yardstick is lived first, before the storage below is attached.
    const untouched = liveLife(seed).records;
    lifeWheelPorts.draftStorage = {
      read: () => stored,
      write: (text) => {
        stored = text;
        return true;
      },
      remove: () => {
        stored = '';
      },
    };
    // Chance is set anew from the seed and the number of the step, so its position need not be
    // kept in the draft. The steps must be counted as in the untouched life, or the records part.
    useChanceOfStep(seed, 0);
    restart();
    for (let step = 1; state.currentTask?.type !== 'end'; step += 1) {
      // At steps 7, 14, 21 and so on the state is reset to a fresh slice, so whatever the draft
      // leaves out is lost and can show in the records.
      if (step % 7 === 0) {
        expect(saveLifeWheelRunDraft()).toBe(true);
        Object.assign(state, lifeWheelRunSlice()); // the page was closed
        expect(restoreLifeWheelRunDraft()).toBe(true);
      }
      useChanceOfStep(seed, step);
      liveOneStep();
    }
    // Detached so that the next untouched life runs without it.
    lifeWheelPorts.draftStorage = null;
    expect(JSON.stringify(state.records)).toBe(JSON.stringify(untouched));
  }
});
