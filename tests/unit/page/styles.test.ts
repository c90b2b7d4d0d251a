// A browser ignores a declaration whose variable nobody sets, without a word. So the names are compared here.
import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';

const root = resolve(import.meta.dirname, '../../..');

function readAll(folder: string): string {
  const files = readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' });
  return files
    .filter((file) => /\.(css|html|ts)$/.test(file))
    .map((file) => readFileSync(join(root, folder, file), 'utf8'))
    .join('\n');
}

test('every variable that a style uses is set somewhere', () => {
  const texts = ['site/styles', 'site/panels', 'client'].map(readAll).join('\n');
  const namesIn = (pattern: RegExp) => new Set([...texts.matchAll(pattern)].map(([, name]) => name));
  const set = namesIn(/(--[\w-]+)(?:\s*:|['"]\s*[:,])/g);
  // One with a fallback may be absent.
  const used = namesIn(/var\((--[\w-]+)\)/g);
  expect([...used].filter((name) => !set.has(name))).toEqual([]);
});
