// npm run benchmark, or only some of its sections: npm run benchmark -- lives page
// Figures to read, not to assert.
import { print } from '../harness.ts';
import { measureCpu } from './cpu.ts';
import { measureLives } from './lives.ts';
import { measurePage } from './page.ts';
import { measurePools } from './pools.ts';

const SECTIONS: [name: string, about: string, measure: () => string[] | Promise<string[]>][] = [
  ['page', 'on a mid-range phone (processor slowed four times, 1.6 Mbit/s, 150 ms)', measurePage],
  ['lives', 'on one core', measureLives],
  ['pools', 'of the whole roster, on one core', measurePools],
  ['cpu', 'of the whole roster, on one core', measureCpu],
];

const wanted = process.argv.slice(2);
const unknown = wanted.find((name) => !SECTIONS.some(([known]) => known === name));
if (unknown)
  throw new Error(`There is no section ${unknown}, only ${SECTIONS.map(([name]) => name).join(', ')}.`);

for (const [name, about, measure] of SECTIONS)
  if (wanted.length === 0 || wanted.includes(name)) print(`# ${name}, ${about}`, ...(await measure()), '');
