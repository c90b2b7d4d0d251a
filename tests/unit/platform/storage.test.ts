// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { persistentStore } from '../../../client/platform/storage.ts';

test('a store says whether it kept the value, and goes on when storage is full or refused', () => {
  expect(persistentStore.writeJson('life', { grade: 1 })).toBe(true);
  expect(persistentStore.readJson('life')).toEqual({ grade: 1 });

  const refuse = (): never => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  vi.stubGlobal('localStorage', { setItem: refuse, getItem: refuse });
  expect(persistentStore.write('life', 'longer')).toBe(false);
  expect([persistentStore.read('life'), persistentStore.readJson('life')]).toEqual([null, undefined]);
});
