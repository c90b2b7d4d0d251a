// How the site's files and the routes' answers are packed for the wire.
import type { IncomingMessage } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { clamp } from '../game/base/numbers.ts';
import { settings } from './settings.ts';

export type Encoding = 'br' | 'gzip' | 'identity';

/** Brotli's: what is packed once may take its time, what is packed for each request may not. */
export const EFFORT = { once: settings.packingEffort, eachTime: 5 } as const;

/** Brotli first. A room repeats its characters further apart than gzip looks back, and packs four times smaller. */
export function acceptedEncoding({ headers }: IncomingMessage): Encoding {
  const accepted = String(headers['accept-encoding'] ?? '')
    .split(',')
    .filter((entry) => !/;\s*q=0(\.0*)?\s*$/.test(entry))
    .map((entry) => entry.split(';')[0]?.trim());
  return (['br', 'gzip'] as const).find((encoding) => accepted.includes(encoding)) ?? 'identity';
}

/** In bits. A larger one packs no smaller, but takes 8 MB for each answer, which the process never quite gives back. */
const windowFor = (size: number): number =>
  clamp(Math.ceil(Math.log2(size)), constants.BROTLI_MIN_WINDOW_BITS, constants.BROTLI_DEFAULT_WINDOW);

export async function compress(bytes: Buffer, encoding: Encoding, effort: number): Promise<Buffer> {
  if (encoding === 'br') {
    const params = {
      [constants.BROTLI_PARAM_QUALITY]: effort,
      [constants.BROTLI_PARAM_LGWIN]: windowFor(bytes.length),
    };
    return promisify(brotliCompress)(bytes, { params });
  }
  return encoding === 'gzip' ? promisify(gzip)(bytes) : bytes;
}
