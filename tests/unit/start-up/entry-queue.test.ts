/*
 * Hands six tasks to the entry queue in one go and checks their order, the refusal of the last,
 * and that the queue takes work again once it is empty.
 */
import { expect, test } from 'vitest';
import { createEntryAdmissionQueue } from '../../../client/start-up/entry/entry-queue.ts';

test('one runs, four wait in their order, the sixth is refused; a failure lets the next one run', async () => {
  const enqueue = createEntryAdmissionQueue();
  const started: number[] = [];
  const outcomes = [1, 2, 3, 4, 5, 6].map((number) =>
    enqueue(async () => {
      started.push(number);
      await Promise.resolve();
      expect(started).toHaveLength(number); // nobody else has started meanwhile
      if (number === 2) throw new Error('二');
      return number;
    }).catch((error: Error) => error.message),
  );
  // Calling enqueue does not run a task on the spot, not even the first.
  expect(started).toEqual([]);
  expect(await Promise.all(outcomes)).toEqual([1, '二', 3, 4, 5, '入口加载请求过多，请稍候重试。']);
  expect(await enqueue(async () => 7)).toBe(7);
});
