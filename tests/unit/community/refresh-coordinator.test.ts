/*
 * Holds the coordinator to its promise about overlapping requests: they are merged into one
 * follow-up run, and a failed run rejects whoever waits.
 */
import { expect, test, vi } from 'vitest';
import { createRefreshCoordinator } from '../../../client/community/lobby/refresh-coordinator.ts';

test('three requests during a run cause one more, and all wait for it', async () => {
  let finished = 0;
  const { request } = createRefreshCoordinator(async () => {
    await new Promise((done) => setTimeout(done));
    finished++;
  });
  // `finished` is read as each promise settles, so the first 2 shows that even the opening request
  // waits for the follow-up.
  const seen = await Promise.all(
    [request(), request(), request(), request()].map((end) => end.then(() => finished)),
  );
  expect(seen).toEqual([2, 2, 2, 2]);
});

test('a failure fails all who wait, drops the follow-up, and leaves the next request a new start', async () => {
  const run = vi.fn(async () => {});
  run.mockImplementationOnce(() => {
    throw new Error('断线');
  });
  const { request } = createRefreshCoordinator(run);
  await Promise.all([request(), request()].map((end) => expect(end).rejects.toThrow('断线')));
  expect(run).toHaveBeenCalledTimes(1);
  await request();
  expect(run).toHaveBeenCalledTimes(2);
});
