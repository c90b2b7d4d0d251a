import { setImmediate as nextRound } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { takeTurn } from '../../../server/capacity.ts';

function workLong(): void {
  const until = performance.now() + 15;
  while (performance.now() < until);
}

/** Each lets in one of those who have just connected. */
async function countRoundsBeforeTurn(): Promise<number> {
  let [rounds, isWaiting] = [0, true];
  const turn = takeTurn().then(() => {
    isWaiting = false;
  });
  for (; isWaiting; rounds++) await nextRound();
  await turn;
  return rounds;
}

// A busy machine may take the time of many rounds away at any moment.
it('lets many in after long work in the line, which waits for no work but its own', {
  retry: 9,
}, async () => {
  await takeTurn('a card');
  workLong();
  expect(await countRoundsBeforeTurn()).toBeGreaterThan(10);
  await nextRound();
  workLong();
  expect(await countRoundsBeforeTurn()).toBeLessThan(5);
});
