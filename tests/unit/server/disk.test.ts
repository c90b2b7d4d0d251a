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

test('a full table lets its weakest records go, so that a new one finds room', async () => {
  const scores = await openScores();
  for (let score = 1; score <= 40; score += 1) scores.set(`card ${score}`, { score: 41 - score });
  scores.makeRoom(41, ({ score }) => score);
  expect(scores.count()).toBe(40);
  scores.makeRoom(40, ({ score }) => score);
  expect((await openScores()).all().map(({ score }) => score)).toHaveLength(38);
  expect(scores.get('card 38')).toEqual({ score: 3 });
});
