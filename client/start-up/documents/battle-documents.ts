// The battle cards ship compressed; their source document stands beside them for web views that cannot unpack it.
import { isRecord } from '../../../game/base/json.ts';
import type { BattleCardsDocument } from '../../../game/duel/battle-cards/types.ts';
import { DUEL_DOCUMENTS } from '../../../game/duel/documents/catalogue.ts';
import { warn } from '../../platform/console.ts';
import { documentAddress, fetchRuntimeJson, type RuntimeRequest } from './load-queue.ts';

/**
 * The catch covers the request, the wrapper check and the unpacking, so a failure in any of them
 * leads to the source document. The check stands after it: a document that fails there rejects the
 * load and brings no second fallback.
 */
export async function loadDirectBattleCards(): Promise<BattleCardsDocument> {
  const { path, check } = DUEL_DOCUMENTS.duelSpecialCards;
  const document = await requestAfresh('data/battle/cards.runtime.json')
    .then(decodeRuntimeGzipBase64Json)
    .catch(() => {
      warn('Compressed battle cards load failed; falling back to the source document.');
      // One attempt of 20 seconds replaces the queue's default of 15 seconds with one retry.
      return requestAfresh(path, { retries: 0, timeoutMs: 20_000 });
    });
  return check(document);
}

export function requestAfresh(path: string, options: RuntimeRequest = {}): Promise<unknown> {
  // The options are spread last, so a caller's own `cache` would win over `no-store`.
  return fetchRuntimeJson(documentAddress(path), { cache: 'no-store', ...options });
}

/** Reads the document out of its compressed wrapper. */
async function decodeRuntimeGzipBase64Json(wrapper: unknown): Promise<unknown> {
  if (
    !isRecord(wrapper) ||
    wrapper.schema !== 'vesk-runtime-gzip-base64-v1' ||
    wrapper.encoding !== 'gzip-base64' ||
    !wrapper.payload
  )
    throw new Error('compressed battle card wrapper schema mismatch');
  if (typeof DecompressionStream === 'undefined')
    throw new Error('gzip decompression is unavailable in this browser');
  // atob yields one character for each byte, with codes 0 to 255: "AQI=" becomes the bytes 1 and
  // 2.
  const bytes = Uint8Array.from(atob(String(wrapper.payload)), (character) => character.charCodeAt(0));
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  // Damaged gzip data or invalid JSON rejects here.
  return new Response(unpacked).json();
}
