// A model may not invent a number: each one in an effect must stand in the sentences that it cites.

import { recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { readNumber, toNumber } from '../../base/numbers.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { findEffectTool } from '../character/tools.ts';

export const numbersIn = (sentence: string): number[] =>
  distinct([...writtenNumbers(sentence), ...spelledNumbers(sentence)]);

/** The numbers of the effects that are not among the given ones. Not even 0 and 1 are taken on trust. */
export function findUnfoundedNumbers(
  effects: readonly AtomicEffect[],
  evidence: readonly number[],
): number[] {
  const isGiven = (number: number) => evidence.some((given) => Math.abs(given - number) <= TOLERANCE);
  return effects.flatMap(numbersOf).filter((number) => !isGiven(number) && !isGiven(Math.abs(number)));
}

const TOLERANCE = 1e-9;

function numbersOf(effect: AtomicEffect): number[] {
  const thresholds = effect.when.map((condition) => toNumber(recordOf(condition).threshold, Number.NaN));
  const fields = findEffectTool(effect.tool)?.fields ?? [];
  // A line keeps "0x99" as a text, but the duel would play it as 153.
  const amounts = Object.entries(effect.params)
    .filter(([key]) => fields.some((field) => field.key === key && field.type === 'number'))
    .map(([, value]) => readNumber(value));
  return [...thresholds, ...amounts].filter(Number.isFinite);
}

const WRITTEN_NUMBER = /(-?\d+(?:\.\d+)?)\s*(%)?/g;

/** "20%" stands for 20 and 0.2, and for the scales 1.2 and 0.8. */
function writtenNumbers(sentence: string): number[] {
  return [...sentence.matchAll(WRITTEN_NUMBER)].flatMap(([, digits, percent]) => {
    const value = Number(digits);
    const share = value / 100;
    return [value, Math.abs(value), ...(percent ? [share, 1 + share, 1 - share] : [])];
  });
}

const NUMERAL =
  /(第|术式|形态)?([零〇一二两三四五六七八九十百千]+)(?=(种|层|次|回合|秒|分钟|米|名|位|个|成|倍|阶|式|形态)|)/g;

/** A numeral counts only beside a word that makes it one: the 一 of 一直 is no number. */
function spelledNumbers(sentence: string): number[] {
  return [...sentence.matchAll(NUMERAL)]
    .filter(([, ordinal, , unit]) => ordinal || unit)
    .map(([, , numeral = '']) => valueOfNumeral(numeral));
}

const DIGITS = '零一二三四五六七八九';
const UNITS = '十百千';

function valueOfNumeral(numeral: string): number {
  const signs = [...numeral.replaceAll('〇', '零').replaceAll('两', '二')];
  if (signs.every((sign) => DIGITS.includes(sign)))
    return Number(signs.map((sign) => DIGITS.indexOf(sign)).join(''));
  let total = 0;
  let pending: number | undefined;
  for (const sign of signs) {
    if (DIGITS.includes(sign)) {
      pending = DIGITS.indexOf(sign);
    } else {
      total += (pending ?? 1) * 10 ** (UNITS.indexOf(sign) + 1);
      pending = undefined;
    }
  }
  return total + (pending ?? 0);
}
