// The house has floors: a value is only ever imported from the same room or from one below it, and nothing that
// stands side by side in a folder needs itself in a circle.
import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { FLOORS, WITHOUT_FLOORS } from '../../floors.ts';

/** `import type` and `export type` vanish when the code is built; every other form loads its file. */
const VALUE_IMPORT =
  /^(?:import|export)\s+(?!type\s)(?:[^;']*?\sfrom\s)?'(\.[^']+)'|\bimport\('(\.[^']+)'\)/gm;

const roomOf = (file: string) => FLOORS.find((room) => file.startsWith(room));

function importsOf(file: string, source: string): string[] {
  return [...source.matchAll(VALUE_IMPORT)].map(([, named, dynamic]) =>
    posix.join(posix.dirname(file), named ?? dynamic ?? ''),
  );
}

function findFaults(file: string, source: string): string[] {
  const room = roomOf(file);
  if (!room) return [`${file} stands in no room of floors.ts`];
  return importsOf(file, source).flatMap((target) => {
    const other = roomOf(target);
    const isUpward = other !== undefined && FLOORS.indexOf(other) > FLOORS.indexOf(room);
    return isUpward ? [`${file} imports ${target} from ${other}, which lies above it`] : [];
  });
}

/** Where the ways of two files part: what holds each of them in the innermost folder that holds both. */
function neighboursOf(file: string, target: string): [string, string] {
  const [from, to] = [file.split('/'), target.split('/')];
  const depth = from.findIndex((name, index) => name !== to[index]) + 1;
  return [from.slice(0, depth).join('/'), to.slice(0, depth).join('/')];
}

/** Takes away, again and again, what needs nothing or is needed by nothing that is left. Only circles stay. */
function findCircles(sources: ReadonlyMap<string, string>): string[] {
  let left = [...sources].flatMap(([file, source]) =>
    importsOf(file, source).flatMap((target) => {
      const [from, to] = neighboursOf(file, target);
      return from === to || WITHOUT_FLOORS.some((room) => from.startsWith(room))
        ? []
        : [{ from, to, told: `${file} imports ${target}` }];
    }),
  );
  for (let before = -1; before !== left.length; ) {
    before = left.length;
    const [needing, needed] = [new Set(left.map(({ from }) => from)), new Set(left.map(({ to }) => to))];
    left = left.filter(({ from, to }) => needing.has(to) && needed.has(from));
  }
  return left.map(({ told }) => told);
}

const listSources = (top: string): string[] =>
  readdirSync(top, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.ts'))
    .map((name) => posix.join(top, name.replaceAll('\\', '/')));

const SOURCES = new Map(
  ['game', 'server', 'client'].flatMap(listSources).map((file) => [file, readFileSync(file, 'utf8')]),
);

test('no room imports a value from a room above it', () => {
  expect([...SOURCES].flatMap(([file, source]) => findFaults(file, source))).toEqual([]);
});

test('nothing in a folder needs itself in a circle', () => {
  expect(findCircles(SOURCES)).toEqual([]);
});

test('the duel takes nothing from a boss, not even a type', () => {
  const namesBoss = ([file, source]: [string, string]) =>
    file.startsWith('game/duel/') && /'\.[^']*\/bosses\/[^']*'/.test(source);
  expect([...SOURCES].filter(namesBoss)).toEqual([]);
});

test.each([
  ["import { getDuelActionTurnNumber } from '../duel/turns.ts';", 1],
  ["import {\n  type A,\n  getDuelActionTurnNumber,\n} from '../duel/turns.ts';", 1],
  ["import '../duel/index.ts';", 1],
  ["export * from '../duel/turns.ts';", 1],
  ["const duel = await import('../duel/index.ts');", 1],
  ["import type { DuelBattle } from '../duel/types.ts';", 0],
  ["import { clamp } from '../base/numbers.ts';", 0],
])('the character may not look up into the duel: %s', (source, faults) => {
  expect(findFaults('game/character/profile.ts', source)).toHaveLength(faults);
});

test.each([
  ['two folders', { 'game/duel/pool/a.ts': '../gates/b.ts', 'game/duel/gates/c.ts': '../pool/d.ts' }, 2],
  [
    'a folder and a file beside it',
    { 'game/duel/a.ts': './gates/b.ts', 'game/duel/gates/b.ts': '../a.ts' },
    2,
  ],
  ['one way', { 'game/duel/pool/a.ts': '../gates/b.ts', 'game/duel/gates/c.ts': '../field/d.ts' }, 0],
])('a circle between %s', (_, imports, faults) => {
  const sources = Object.entries(imports).map(([file, target]) => [file, `import '${target}';`] as const);
  expect(findCircles(new Map(sources))).toHaveLength(faults);
});
