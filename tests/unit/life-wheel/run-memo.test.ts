/*
 * Counts how often the wrapped function really runs, to show when a stored answer is reused,
 * dropped or never kept.
 */
import { expect, test, vi } from 'vitest';
import {
  onceWhileStill,
  runHasChanged,
  whileRunChanges,
  whileRunStandsStill,
} from '../../../game/life-wheel/run-memo.ts';

test('a question is answered once while the run stands still, and anew after every change', () => {
  let power = 1;
  const workOut = vi.fn(() => power);
  const getPower = onceWhileStill(workOut);
  whileRunStandsStill(() => {
    expect([getPower(), getPower()]).toEqual([1, 1]);
    expect(workOut).toHaveBeenCalledOnce();

    whileRunChanges(() => {
      power = 2;
      expect(getPower()).toBe(2);
      power = 3;
    });
    expect([getPower(), getPower()]).toEqual([3, 3]);
    // One run served the first pair, one the question inside the change, and one this pair,
    // because an answer given during a change is not kept.
    expect(workOut).toHaveBeenCalledTimes(3);

    power = 4;
    runHasChanged();
    expect(getPower()).toBe(4);
  });
  power = 5;
  expect(getPower()).toBe(5);
  whileRunStandsStill(() => expect(getPower()).toBe(5));
});
