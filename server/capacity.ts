// What the server can bear. It answers everybody on one thread, all that it keeps lies in its memory, and a few bytes of
// JSON can be a great deal of both.
import { constants, PerformanceObserver } from 'node:perf_hooks';
import { setImmediate as nextRound } from 'node:timers/promises';
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { recordOf } from '../game/base/json.ts';

/** Far deeper than any record of the game, and far from where copying one would overflow the stack. */
const MOST_DEPTH = 64;
/** What the game writes has some twenty bytes a value. */
const [VALUES_OF_SMALL_JSON, BYTES_A_VALUE] = [10_000, 12];
/** Of fields. Reading one that is new costs as much as a hundred that are known; a full card has some two hundred. */
const MOST_NAMES = 5000;
const MOST_OF_THE_HEAP = 0.6;
/** What is stored fills it after a restart too, and the battles need the rest. */
const MOST_FOR_STORING = 0.5;
/** Nobody is answered during a collection, so the next one waits for so many times as long as the last has taken. */
const REST = 20;

const [QUOTE, BACKSLASH, COLON, COMMA, OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] =
  Buffer.from('"\\:,[]{}');

/** Told from its bytes, since it is the parsing that costs. */
export function isBearableJson(bytes: Buffer): boolean {
  const mostValues = VALUES_OF_SMALL_JSON + bytes.length / BYTES_A_VALUE;
  const names = new Set<number>();
  let [depth, values, isInText, textHash] = [0, 0, false, 0];
  for (let place = 0; place < bytes.length; place += 1) {
    const byte = bytes[place] ?? 0;
    if (byte === QUOTE) {
      isInText = !isInText;
      if (isInText) textHash = 0;
    } else if (isInText) {
      textHash = (Math.imul(textHash, 31) + byte) | 0;
      place += Number(byte === BACKSLASH);
    } else if (byte === COLON) {
      names.add(textHash);
      if (names.size > MOST_NAMES) return false;
    } else if (byte === CLOSE_LIST || byte === CLOSE_RECORD) depth -= 1;
    else if (byte === COMMA || byte === OPEN_LIST || byte === OPEN_RECORD) {
      values += 1;
      depth += Number(byte !== COMMA);
      if (depth > MOST_DEPTH || values > mostValues) return false;
    }
  }
  return true;
}

/** Behind shorter work nobody waits: hundreds of small requests may come together. */
const LONG_MS = 10;
const MOST_ROUNDS = 100;
/** In turns alone, since everybody else was last let in. */
let workedMs = 0;

/** Each round of the event loop takes in only one of those who have just connected, so after long work many are needed. */
async function letOthersAsk(): Promise<void> {
  await nextRound();
  if (workedMs > LONG_MS) {
    workedMs = 0;
    const until = performance.now() + LONG_MS;
    for (let round = 1; round < MOST_ROUNDS && performance.now() < until; round++) await nextRound();
  }
  const began = performance.now();
  // Comes once the work of this turn is done, and before anybody else's.
  process.nextTick(() => {
    workedMs += performance.now() - began;
  });
}

let lastTurn: Promise<void> = Promise.resolve();
/** By card, while it has any. */
const lastTurnOf = new Map<string, Promise<void>>();

/**
 * Before each piece of work that takes long. Only one is done at a time, and between two everybody else is answered. Of
 * a card's requests only the first stands in the line, and the others wait behind it.
 */
export function takeTurn(cardId?: string): Promise<void> {
  if (cardId === undefined) {
    lastTurn = lastTurn.then(letOthersAsk);
    return lastTurn;
  }
  const turn = (lastTurnOf.get(cardId) ?? Promise.resolve()).then(() => takeTurn());
  lastTurnOf.set(cardId, turn);
  void turn.then(() => lastTurnOf.get(cardId) === turn && lastTurnOf.delete(cardId));
  return turn;
}

export const isShortOfMemory = (): boolean => isFilledBeyond(MOST_OF_THE_HEAP);
export const isShortOfStorage = (): boolean => isFilledBeyond(MOST_FOR_STORING);

/** What the last major collection has left, and all that was stored since then. The rest may be garbage. */
let keptInUse = 1;
let nextCollectionAt = 0;
new PerformanceObserver((collections) => {
  for (const each of collections.getEntries())
    if ('detail' in each && recordOf(each.detail).kind === constants.NODE_PERFORMANCE_GC_MAJOR)
      keptInUse = usedHeap();
}).observe({ entryTypes: ['gc'] });

export function noteStored(bytes: number): void {
  keptInUse += bytes / getHeapStatistics().heap_size_limit;
}

function isFilledBeyond(share: number): boolean {
  const isAbove = (): boolean => Math.min(usedHeap(), keptInUse) > share;
  const began = performance.now();
  if (!isAbove() || began < nextCollectionAt) return isAbove();
  collectGarbage();
  keptInUse = usedHeap();
  nextCollectionAt = performance.now() + REST * (performance.now() - began);
  return isAbove();
}

function collectGarbage(): void {
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
}

function usedHeap(): number {
  // What arrives lies outside the heap until it is parsed.
  const { used_heap_size: used, external_memory: arriving, heap_size_limit: limit } = getHeapStatistics();
  return (used + arriving) / limit;
}
