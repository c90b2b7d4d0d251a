// What all simulations share. A subject says how one seed is played, counted and told; the harness reads the
// command line, spreads the seeds over all cores, and fails with the first seed that breaks.
import { availableParallelism } from 'node:os';
import { parseArgs } from 'node:util';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';

/** An option takes a text, or is a switch. */
type OptionValues = Record<string, string | boolean>;

export interface Subject<Census, Options extends OptionValues> {
  usage: string;
  /** Its own options, each with its default. */
  options?: Options;
  /** How many seeds are played without `--count`, where the options decide that. */
  size?(options: Options): number | undefined;
  /** Opens the documents, once a thread. */
  open(): void;
  tell(seed: number, options: Options): string | Promise<string>;
  /** Throws, naming the seed, where one breaks off. The census must survive being sent between threads. */
  count(seeds: readonly number[], options: Options): Census | Promise<Census>;
  merge(total: Census, part: Census): void;
  describe(total: Census, effort: { seconds: number; cores: number }, options: Options): string;
}

/** A rare story is looked for this long. */
const SEARCH_MS = 60_000;
const USUAL_COUNT = 1000;

/** `script` is the caller's `import.meta.url`: every worker runs it again. */
export async function simulate<Census, Options extends OptionValues>(
  subject: Subject<Census, Options>,
  script: string,
): Promise<void> {
  if (!isMainThread) {
    subject.open();
    parentPort?.postMessage(await subject.count(workerData.seeds, workerData.options));
    return;
  }
  const { help, wished, seed, read, texts, cores, options } = readCommandLine(subject.options);
  if (help) return print(subject.usage);
  subject.open();
  if (read > 0) return tellStories((each) => subject.tell(each, options), { seed, texts, read });

  const count = wished ?? subject.size?.(options) ?? USUAL_COUNT;
  const began = performance.now();
  const shares = Array.from({ length: cores }, (_, core) => {
    const [from, to] = [Math.floor((count * core) / cores), Math.floor((count * (core + 1)) / cores)];
    return Array.from({ length: to - from }, (_, index) => seed + from + index);
  });
  const parts = await Promise.all(shares.map((seeds) => countElsewhere<Census>(script, { seeds, options })));
  const total = await subject.count([], options);
  for (const part of parts) subject.merge(total, part);
  print(subject.describe(total, { seconds: (performance.now() - began) / 1000, cores }, options));
}

export function print(...lines: string[]): void {
  process.stdout.write(`${lines.join('\n')}\n`);
}

function readCommandLine<Options extends OptionValues>(own: Options | undefined) {
  const defaults = { count: '', seed: '1', read: '0', cores: String(availableParallelism()), ...own };
  const { values } = parseArgs({
    options: {
      ...Object.fromEntries(
        Object.entries(defaults).map(([name, value]) => [
          name,
          { type: typeof value === 'string' ? 'string' : 'boolean' } as const,
        ]),
      ),
      with: { type: 'string', multiple: true, default: [] },
      help: { type: 'boolean', default: false },
    },
  });
  const { with: texts, help, ...given } = values;
  const options = { ...defaults, ...given } as typeof defaults & Options;
  const wholeNumber = (name: 'count' | 'seed' | 'read' | 'cores'): number => {
    if (!/^\d+$/.test(options[name])) throw new Error(`--${name} takes a whole number.`);
    return Number(options[name]);
  };
  return {
    help,
    texts,
    options,
    wished: options.count === '' ? undefined : wholeNumber('count'),
    seed: wholeNumber('seed'),
    read: wholeNumber('read'),
    cores: Math.max(1, wholeNumber('cores')),
  };
}

async function tellStories(
  tell: (seed: number) => string | Promise<string>,
  { seed: first, texts, read }: { seed: number; texts: readonly string[]; read: number },
): Promise<void> {
  let lastFound = performance.now();
  for (let seed = first, told = 0; told < read; seed += 1) {
    if (performance.now() - lastFound > SEARCH_MS) {
      print(`Found ${told} of ${read} in seeds ${first} to ${seed - 1}. To search on: --seed ${seed}`);
      process.exitCode = 1;
      return;
    }
    const story = await tell(seed);
    if (!texts.every((text) => story.includes(text))) continue;
    told += 1;
    lastFound = performance.now();
    print(story);
  }
}

function countElsewhere<Census>(script: string, share: object): Promise<Census> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL(script), { workerData: share });
    worker.once('message', resolve);
    worker.once('error', reject);
  });
}
