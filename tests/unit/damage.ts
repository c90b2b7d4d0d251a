// The trial that every stored record gets: one place in it, chosen by chance, is lost or holds something else.
import { type Random, randomPick } from '../../game/base/random.ts';

const WRONG_VALUES: readonly unknown[] = [
  undefined,
  null,
  '',
  '?',
  0,
  -1,
  1e9,
  true,
  [],
  [null],
  {},
  { toString: 1 },
];

/** The damaged JSON, and a line that says what was done to it. Every level is as likely to be hit as the next. */
export function damageJson(json: string, random: Random): { json: string; how: string } {
  const root: object = JSON.parse(json);
  const path: string[] = [];
  for (let holder = root; ; ) {
    const key = randomPick(random, Object.keys(holder)) ?? '';
    const value: unknown = Reflect.get(holder, key);
    path.push(key);
    if (typeof value === 'object' && value !== null && Object.keys(value).length > 0 && random() < 0.85) {
      holder = value;
      continue;
    }
    const wrong = randomPick(random, WRONG_VALUES);
    Reflect.set(holder, key, wrong);
    return { json: JSON.stringify(root), how: `${path.join('.')} = ${JSON.stringify(wrong)}` };
  }
}
