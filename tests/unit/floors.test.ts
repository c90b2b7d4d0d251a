// The house has floors: a value is only ever imported from the same room or from one below it.
import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { FLOORS } from '../../floors.ts';

/** `import type` and `export type` vanish when the code is built; every other form loads its file. */
const VALUE_IMPORT =
  /^(?:import|export)\s+(?!type\s)(?:[^;']*?\sfrom\s)?'(\.[^']+)'|\bimport\('(\.[^']+)'\)/gm;

function roomOf(file: string): string | undefined {
  const [longest] = FLOORS.filter((room) => file.startsWith(room)).sort((a, b) => b.length - a.length);
  // The duel's ground is its loose files; a new folder beside them must be given a floor of its own.
  const isUnlistedFolder = longest === 'game/duel/' && /^game\/duel\/(?!types\/)[^/]+\//.test(file);
  return isUnlistedFolder ? undefined : longest;
}

function findFaults(file: string, source: string): string[] {
  const room = roomOf(file);
  if (!room) return [`${file} stands in no room of floors.ts`];
  return [...source.matchAll(VALUE_IMPORT)].flatMap(([, named, dynamic]) => {
    const target = posix.join(posix.dirname(file), named ?? dynamic ?? '');
    const other = roomOf(target);
    const isUpward = other !== undefined && FLOORS.indexOf(other) > FLOORS.indexOf(room);
    return isUpward ? [`${file} (${room}) imports ${target} from ${other}, which lies above it`] : [];
  });
}

function listSources(top: string): string[] {
  return readdirSync(top, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.ts'))
    .map((name) => posix.join(top, name.replaceAll('\\', '/')));
}

test('the duel takes nothing from a boss, not even a type', () => {
  const namesBoss = (file: string) => /'\.[^']*\/bosses\/[^']*'/.test(readFileSync(file, 'utf8'));
  expect(listSources('game/duel').filter(namesBoss)).toEqual([]);
});

test('no room imports a value from a room above it', () => {
  const files = ['game', 'server', 'client'].flatMap(listSources);
  expect(files.flatMap((file) => findFaults(file, readFileSync(file, 'utf8')))).toEqual([]);
});

test.each([
  ["import { turnOf } from '../duel/turns.ts';", 1],
  ["import {\n  type A,\n  turnOf,\n} from '../duel/turns.ts';", 1],
  ["import '../duel/index.ts';", 1],
  ["export * from '../duel/turns.ts';", 1],
  ["const duel = await import('../duel/index.ts');", 1],
  ["import type { DuelBattle } from '../duel/types.ts';", 0],
  ["import { clamp } from '../base/numbers.ts';", 0],
])('the character may not look up into the duel: %s', (source, faults) => {
  expect(findFaults('game/character/profile.ts', source)).toHaveLength(faults);
});
