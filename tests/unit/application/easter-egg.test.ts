// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { easterEgg } from '../../../client/application/easter-egg.ts';

/**
 * The tests write raw counters under this key, so it has to match the one the module reads.
 */
const KEY = 'site-v3-femboy-easter-egg-stats';
const none = { shown: 0, yes: 0, backtracked: 0, rejected: 0 };
const title = (): string | undefined => document.querySelector('[role=dialog] h2')?.textContent;
const reply = (): string | undefined => document.querySelector('[role=status]')?.textContent;
const choose = (text: string): void =>
  [...document.querySelectorAll('button')].find((button) => button.textContent === text)?.click();

beforeEach(() => {
  vi.useFakeTimers();
  // The mark of a used chance sits on globalThis and would make maybeShow refuse in each later
  // test.
  Reflect.deleteProperty(globalThis, '__VESK_FEMBOY_EASTER_EGG_TRIED__');
});
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
  localStorage.clear();
});

test('the page has one chance in five hundred, and only one', () => {
  // The bound is exclusive: 1/500 is just a miss. It still uses up the chance, so the sure hit of
  // 0 on the next line is refused too.
  expect(easterEgg.maybeShow(() => 1 / 500)).toBe(false);
  expect(easterEgg.maybeShow(() => 0)).toBe(false);
  expect(easterEgg.stats()).toEqual(none);
});

test('a hit counts before the question appears', () => {
  expect(easterEgg.maybeShow(() => 0.0019)).toBe(true);
  expect(easterEgg.stats()).toEqual({ ...none, shown: 1 });
  vi.advanceTimersByTime(899);
  expect(title()).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(title()).toBe('你喜欢男娘吗');
  expect(document.activeElement?.textContent).toBe('是');
});

test.each([
  [['是'], 'yes', '站长认可了你的坚定'],
  [['否', '其实我一直都好喜欢男娘'], 'backtracked', '哼，不坚定的家伙'],
  [['否', '我不要搞男同啊，滚'], 'rejected', '0分，无趣的家伙，站长讨厌你'],
])('%j counts as %s', (answers, counter, answer) => {
  localStorage.setItem(KEY, '{"shown":-4,"yes":"2"}');
  easterEgg.show();
  for (const text of answers) choose(text);
  const before = { ...none, yes: 2 };
  // Stored counters are repaired when read: -4 becomes 0, the text "2" becomes 2, and missing ones
  // are 0. Answering yes thus gives 3, any other ending 1. Calling show directly leaves shown at
  // 0.
  expect(easterEgg.stats()).toEqual({ ...before, [counter]: (counter === 'yes' ? 2 : 0) + 1 });
  expect([title(), reply()]).toEqual([undefined, answer]);
  vi.advanceTimersByTime(3100);
  expect(reply()).toBeUndefined();
});
