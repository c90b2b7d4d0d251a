// What the server can bear. It answers everybody on one thread, all that it keeps lies in its memory, and a few bytes of
// JSON can be a great deal of both.
import { setImmediate as letOthersAsk } from 'node:timers/promises';
import { getHeapStatistics } from 'node:v8';

/** Far deeper than any record of the game, and far from where copying one would overflow the stack. */
const MOST_DEPTH = 64;
/** What the game writes has some twenty bytes a value. */
const [VALUES_OF_SMALL_JSON, BYTES_A_VALUE] = [10_000, 12];
/** Of fields. Reading one that is new costs as much as a hundred that are known; a full card has some two hundred. */
const MOST_NAMES = 5000;
const MOST_OF_THE_HEAP = 0.6;
/** What is stored fills it after a restart too. Garbage takes as much again at times, and the battles need the rest. */
const MOST_FOR_STORING = 0.25;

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

let lastTurn: Promise<void> = Promise.resolve();

/** Before each piece of work that takes long. Only one is done at a time, and between two everybody else is answered. */
export function takeTurn(): Promise<void> {
  lastTurn = lastTurn.then(() => letOthersAsk());
  return lastTurn;
}

export const isShortOfMemory = (): boolean => usedHeap() > MOST_OF_THE_HEAP;
export const isShortOfStorage = (): boolean => usedHeap() > MOST_FOR_STORING;

function usedHeap(): number {
  // What arrives lies outside the heap until it is parsed.
  const { used_heap_size: used, external_memory: arriving, heap_size_limit: limit } = getHeapStatistics();
  return (used + arriving) / limit;
}
