// npm run cards
// Makes `cards.json`, and the packed form that the page loads, from the families in `cards/`.
import { createHash } from 'node:crypto';
import { mkdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { createServer } from 'vite';

const root = resolve(import.meta.dirname, '..');
const LOCK = join(root, 'node_modules/.packing-cards');
/** Packing takes seconds: an older lock was left by a run that was stopped. */
const LOCK_LIFETIME_MS = 60_000;

await takeLock();
try {
  await pack();
} finally {
  rmSync(LOCK, { recursive: true, force: true });
}

async function pack() {
  const { BATTLE_FOLDER, text, count, faults } = await loadCards();
  const source = Buffer.from(text);
  const wrapper = {
    schema: 'vesk-runtime-gzip-base64-v1',
    encoding: 'gzip-base64',
    source: 'data/battle/cards.json',
    sourceSha256: createHash('sha256').update(source).digest('hex'),
    uncompressedBytes: source.length,
    payload: gzipSync(source, { level: 9 }).toString('base64'),
  };
  const packed = `${JSON.stringify(wrapper, null, 2)}\n`;
  replaceFile(join(BATTLE_FOLDER, 'cards.json'), text);
  replaceFile(join(BATTLE_FOLDER, 'cards.runtime.json'), packed);

  process.stdout.write(`${count} cards, ${Math.ceil(packed.length / 1024)} KB packed\n`);
  for (const fault of faults) process.stderr.write(`LEFT OUT ${fault}\n`);
  if (faults.length > 0) process.exitCode = 1;
}

/** Vite reads the TypeScript, one file at a time, so that a fault in one family spares the others. */
async function loadCards() {
  const vite = await createServer({
    root,
    configFile: false,
    logLevel: 'silent',
    server: { middlewareMode: true, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  try {
    const { BATTLE_FOLDER, writeCardsDocument } = /** @type {typeof import('../cards/document.ts')} */ (
      await vite.ssrLoadModule('/cards/document.ts')
    );
    return { BATTLE_FOLDER, ...(await writeCardsDocument()) };
  } finally {
    await vite.close();
  }
}

/** Runs take turns, or a slow one could write older cards over newer ones. */
async function takeLock() {
  while (!mkdirSync(LOCK, { recursive: true })) {
    const takenAt = statSync(LOCK, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
    if (Date.now() - takenAt > LOCK_LIFETIME_MS) rmSync(LOCK, { recursive: true, force: true });
    await wait(100);
  }
}

/**
 * In one step: whoever reads the file meanwhile gets the old one or the new one, never half of either.
 * @param {string} path
 * @param {string} text
 */
function replaceFile(path, text) {
  writeFileSync(`${path}.new`, text);
  renameSync(`${path}.new`, path);
}
