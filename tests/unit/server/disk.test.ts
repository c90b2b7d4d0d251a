/*
 * Puts the tables of the server to the test against a real folder, which is new for each test and
 * removed after it. A restart is played by loading the disk module afresh: what the new copy
 * knows, it can only have read from the files. So a test writes through one copy, may spoil files
 * in between, and then asks a second copy what has survived.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { seededRandom } from '../../../game/base/random.ts';
import { list, number, record, text } from '../../../game/base/shape.ts';

let dataFolder = '';
beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'server-data-'));
});
afterEach(() => rmSync(dataFolder, { recursive: true }));

/** As a server that has just started has it. */
async function startDisk() {
  // Without this the import would answer the module that is already loaded, with its tables still
  // in memory. The folder has to be in the environment before the import, and is taken out again
  // right after it.
  vi.resetModules();
  vi.stubEnv('DATA_DIR', dataFolder);
  const disk = await import('../../../server/disk.ts');
  vi.unstubAllEnvs();
  return disk;
}

const openScores = async () =>
  (await startDisk()).openTable('scores', record<{ score: number }>({ score: number }));

test('records outlive the server, and no key leads out of the folder', async () => {
  const before = await openScores();
  // The score is the length of the key, 10 and 9 for the two that stay. `__proto__` would get lost
  // as a key of a plain object.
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

// JSON that breaks off, a row of the wrong shape, and a sound row whose key does not belong to the
// file.
test.each(['{"key":"a","row":{"sco', '{"key":"a","row":{"score":"many"}}', '{"key":"z","row":{"score":1}}'])(
  'a damaged record is set aside and costs no other: %s',
  async (damaged) => {
    const before = await openScores();
    before.set('a', { score: 1 });
    const folder = join(dataFolder, 'scores');
    // Read while `a` is the only record, so that this is surely its file.
    const [file = ''] = readdirSync(folder);
    before.set('b', { score: 2 });
    writeFileSync(join(folder, file), damaged);
    vi.spyOn(process.stderr, 'write').mockReturnValue(true);

    const after = await openScores();
    expect(after.all()).toEqual([{ score: 2 }]);
    after.set('a', { score: 3 });
    // The file of `b`, the new one of `a`, and the damaged one, which is kept.
    expect(readdirSync(folder)).toHaveLength(3);
  },
);

test('a write that fails leaves the table as it was', async () => {
  const scores = await openScores();
  scores.set('a', { score: 1 });
  // A file in the place of the folder makes the next write fail. Memory must not run ahead of the
  // disk then.
  rmSync(join(dataFolder, 'scores'), { recursive: true });
  writeFileSync(join(dataFolder, 'scores'), 'no folder');
  expect(() => scores.set('a', { score: 2 })).toThrow();
  expect(scores.get('a')).toEqual({ score: 1 });
});

test('a full table lets go what nobody needs, a little at a time, and nothing else', async () => {
  const scores = await openScores();
  for (let score = 1; score <= 80; score += 1) scores.set(`card ${score}`, { score });
  // Scores above 60 are needed, which are 20 of the 80. There is room while the count is below
  // `most`: 20 records are too many for 20 and few enough for 21.
  const makeRoom = (most: number) => scores.makeRoom(most, ({ score }) => score > 60);
  expect([makeRoom(81), scores.count()]).toEqual([true, 80]);
  expect([makeRoom(20), makeRoom(20), makeRoom(21)]).toEqual([false, false, true]);
  expect((await openScores()).all().map(({ score }) => score)).toHaveLength(20);
});

test('a listing follows its table, whatever is written, changed or deleted', async () => {
  const scores = await openScores();
  const { keepListing } = await import('../../../server/listing.ts');
  const random = seededRandom('listing');
  const terms = {
    groupOf: ({ score }: { score: number }) => (score < 5 ? undefined : String(score % 2)),
    compare: (one: { score: number }, other: { score: number }) => other.score - one.score,
  };
  const early = keepListing(scores, terms);
  expect(early('1')).toEqual([]);
  for (let step = 0; step < 400; step += 1) {
    // With 40 keys for 400 steps, many writes hit a record that exists and move it to another
    // place, another group or out of both.
    const key = String(Math.floor(random() * 40));
    if (random() < 0.3) scores.delete(key);
    else scores.set(key, { score: Math.floor(random() * 20) });
  }
  // Built from the finished table, it shows what the early listing, which had to follow each step,
  // should have arrived at. Records of equal score look the same, so their order does not matter.
  const late = keepListing(scores, terms);
  for (const group of ['0', '1']) {
    expect(early(group).length).toBeGreaterThan(3);
    expect(early(group)).toEqual(late(group));
  }
});

test('a list that has become shorter leaves nothing of the longer one in its place', async () => {
  const openDebts = async () => (await startDisk()).openReserve('owed', list(text));
  const debts = await openDebts();
  // 80,000 characters and then 5: a rest of the first behind the second would spoil what is read.
  for (const written of [['long'.repeat(20_000)], ['short']]) {
    debts.write(written);
    expect((await openDebts()).read()).toEqual(written);
  }
});
