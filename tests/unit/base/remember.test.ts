/*
 * Counts how often the work behind three kinds of memory is done, since the answers alone would
 * not show it.
 */
import { expect, test, vi } from 'vitest';
import { createTextMemo, oncePerRecord, oncePerText } from '../../../game/base/remember.ts';

test('what follows from a record is worked out once for each record', () => {
  const readName = vi.fn(({ name }: { name: string }) => name);
  const nameOf = oncePerRecord(readName);
  // Two records with equal content are still two keys.
  const [one, twin] = [{ name: '岚' }, { name: '岚' }];
  expect([nameOf(one), nameOf(one), nameOf(twin)]).toEqual(['岚', '岚', '岚']);
  expect(readName.mock.calls).toEqual([[one], [twin]]);
});

test('another document is asked anew about a text', () => {
  let document = ['黑闪'];
  const knows = oncePerText(
    (text) => document.includes(text),
    () => document,
  );
  expect(knows('黑闪')).toBe(true);
  // Changing the document in place keeps the remembered answer; assigning a new array discards it.
  document.pop();
  expect(knows('黑闪')).toBe(true);
  document = [];
  expect(knows('黑闪')).toBe(false);
});

test('a memory that is full begins again', () => {
  const recall = createTextMemo<number>(2);
  const workOut = vi.fn((text: string) => text.length);
  // The memory holds two texts. The third, ccc, clears it, so the last a is worked out again: four
  // calls for five questions.
  for (const text of ['a', 'bb', 'a', 'ccc', 'a']) recall(text, workOut);
  expect(workOut.mock.calls.map(([text]) => text)).toEqual(['a', 'bb', 'ccc', 'a']);
});
