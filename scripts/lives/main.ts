// Lives thousands of lives on all cores and reports on them, or tells a few of them whole.
import { availableParallelism } from 'node:os';
import { parseArgs } from 'node:util';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import type { WheelsDocument } from '../../game/life-wheel/types.ts';
import { type Census, countLife, createCensus, mergeCensus } from './census.ts';
import { type Life, liveLife, openDocuments, readDocument } from './life.ts';
import { describeCensus, tellLife } from './report.ts';

const USAGE = `npm run lives -- --count 10000 --seed 7
  Lives ten thousand lives and reports on them; a life that breaks off names its seed.
npm run lives -- --read 5 --with 咒灵 --with 科兰迪决战时期
  Tells five lives whole, here five in which both texts come up.`;

/** An audit takes three times as long as the life itself: one life in so many keeps it, and is compared with the last. */
const SAMPLED = 20;

/** Rare lives are looked for this far; then there are none. */
const SEEDS_SEARCHED = 100_000;

interface Share {
  firstSeed: number;
  count: number;
}

if (isMainThread) await runAll();
else parentPort?.postMessage(countLives(workerData));

async function runAll(): Promise<void> {
  const { values } = parseArgs({
    options: {
      count: { type: 'string', default: '1000' },
      seed: { type: 'string', default: '1' },
      read: { type: 'string', default: '0' },
      with: { type: 'string', multiple: true, default: [] },
      cores: { type: 'string', default: String(availableParallelism()) },
      help: { type: 'boolean', default: false },
    },
  });
  if (values.help) return print(USAGE);
  const [count, seed, read, cores] = [values.count, values.seed, values.read, values.cores].map(Number) as [
    number,
    number,
    number,
    number,
  ];
  if (read > 0) {
    openDocuments();
    for (const story of findStories(seed, values.with, read)) print(story);
    return;
  }
  const began = performance.now();
  const shares = Array.from({ length: cores }, (_, core): Share => {
    const first = Math.floor((count * core) / cores);
    return { firstSeed: seed + first, count: Math.floor((count * (core + 1)) / cores) - first };
  });
  const total = createCensus();
  for (const part of await Promise.all(shares.map(countElsewhere))) mergeCensus(total, part);
  const seconds = (performance.now() - began) / 1000;
  print(describeCensus(total, readDocument<WheelsDocument>('wheels.json'), seconds, cores));
}

function* findStories(firstSeed: number, texts: readonly string[], most: number): Generator<string> {
  let found = 0;
  for (let seed = firstSeed; found < most && seed < firstSeed + SEEDS_SEARCHED; seed += 1) {
    const story = tellLife(liveLife(seed));
    if (!texts.every((text) => story.includes(text))) continue;
    found += 1;
    yield story;
  }
}

function countElsewhere(share: Share): Promise<Census> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL(import.meta.url), { workerData: share });
    worker.once('message', resolve);
    worker.once('error', reject);
  });
}

function countLives({ firstSeed, count }: Share): Census {
  openDocuments();
  const census = createCensus();
  let previous: Life | undefined;
  for (let seed = firstSeed; seed < firstSeed + count; seed += 1) {
    const isSampled = seed % SAMPLED === 0;
    connectLifeWheel({ keepsAudits: isSampled });
    const life = liveLife(seed);
    countLife(census, life, isSampled ? previous : undefined);
    previous = life;
  }
  return census;
}

function print(text: string): void {
  process.stdout.write(`${text}\n`);
}
