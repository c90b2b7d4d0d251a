// How the site's files and the routes' answers are packed for the wire.
import type { IncomingMessage } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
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

export async function compress(bytes: Buffer, encoding: Encoding, effort: number): Promise<Buffer> {
  if (encoding === 'br')
    return promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: effort } });
  return encoding === 'gzip' ? promisify(gzip)(bytes) : bytes;
}
