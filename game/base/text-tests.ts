// How tables of rules ask about a title or an option.
import { includesAny } from './text.ts';

export type TextTest = (text: string) => boolean;

export const anyText: TextTest = () => true;
/**
 * The whole text must match, case and blanks included: is('a', 'b') passes 'b' but not 'ab'.
 */
export const is =
  (...texts: string[]): TextTest =>
  (text) =>
    texts.includes(text);
/**
 * One part found anywhere is enough; without parts, no text passes.
 */
export const has =
  (...parts: string[]): TextTest =>
  (text) =>
    includesAny(text, parts);
export const lacks =
  (part: string): TextTest =>
  (text) =>
    !text.includes(part);
export const begins =
  (start: string): TextTest =>
  (text) =>
    text.startsWith(start);
/**
 * Asks the tests in order and stops at the first that passes; without tests, no text passes.
 */
export const either =
  (...tests: TextTest[]): TextTest =>
  (text) =>
    tests.some((test) => test(text));
