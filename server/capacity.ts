// What the server can bear. All that it keeps lies in its memory, and a few bytes of JSON can be a great deal of that.
import { getHeapStatistics } from 'node:v8';

/** Far deeper than any record of the game, and far from where copying one would overflow the stack. */
const MOST_DEPTH = 64;
/** An administrator's full card has fewer. */
const MOST_VALUES = 2_000_000;
const MOST_OF_THE_HEAP = 0.6;

const [QUOTE, BACKSLASH, COMMA, OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] = Buffer.from('"\\,[]{}');

/** Told from its bytes, since it is the parsing that costs. */
export function isBearableJson(bytes: Buffer): boolean {
  let [depth, values, isInText] = [0, 0, false];
  for (let place = 0; place < bytes.length; place += 1) {
    const byte = bytes[place];
    if (byte === QUOTE) isInText = !isInText;
    else if (isInText) place += Number(byte === BACKSLASH);
    else if (byte === CLOSE_LIST || byte === CLOSE_RECORD) depth -= 1;
    else if (byte === COMMA || byte === OPEN_LIST || byte === OPEN_RECORD) {
      values += 1;
      depth += Number(byte !== COMMA);
      if (depth > MOST_DEPTH || values > MOST_VALUES) return false;
    }
  }
  return true;
}

export function isShortOfMemory(): boolean {
  // What arrives lies outside the heap until it is parsed.
  const { used_heap_size: used, external_memory: arriving, heap_size_limit: limit } = getHeapStatistics();
  return used + arriving > MOST_OF_THE_HEAP * limit;
}
