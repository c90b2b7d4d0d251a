import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { number, record } from '../../../game/base/shape.ts';

let dataFolder = '';
beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'server-data-'));
});
afterEach(() => rmSync(dataFolder, { recursive: true }));

/** The table as a server that has just started sees it. */
async function openScores() {
  vi.resetModules();
  vi.stubEnv('DATA_DIR', dataFolder);
  const { openTable } = await import('../../../server/disk.ts');
  vi.unstubAllEnvs();
  return openTable('scores', record<{ score: number }>({ score: number }));
}

test('records outlive the server, and no key leads out of the folder', async () => {
  const before = await openScores();
  for (const key of ['../../away', '__proto__', 'gone']) before.set(key, { score: key.length });
  before.delete('gone');

  const after = await openScores();
  expect([after.get('../../away'), after.get('__proto__'), after.count()]).toEqual([
    { score: 10 },
    { score: 9 },
    2,
  ]);
  expect(readdirSync(dataFolder)).toEqual(['scores']);
});

test.each(['{"key":"a","row":{"sco', '{"key":"a","row":{"score":"many"}}', '{"key":"z","row":{"score":1}}'])(
  'a damaged record is set aside and costs no other: %s',
  async (damaged) => {
    const before = await openScores();
    before.set('a', { score: 1 });
    const folder = join(dataFolder, 'scores');
    const [file = ''] = readdirSync(folder);
    before.set('b', { score: 2 });
    writeFileSync(join(folder, file), damaged);
    vi.spyOn(process.stderr, 'write').mockReturnValue(true);

    const after = await openScores();
    expect(after.all()).toEqual([{ score: 2 }]);
    after.set('a', { score: 3 });
    expect(readdirSync(folder)).toHaveLength(3);
  },
);

test('a write that fails leaves the table as it was', async () => {
  const scores = await openScores();
  scores.set('a', { score: 1 });
  rmSync(join(dataFolder, 'scores'), { recursive: true });
  writeFileSync(join(dataFolder, 'scores'), 'no folder');
  expect(() => scores.set('a', { score: 2 })).toThrow();
  expect(scores.get('a')).toEqual({ score: 1 });
});
