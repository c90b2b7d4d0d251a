// As much of PNG as a card needs: its chunks, and text chunks. The picture itself is never decoded.
import { decodeUtf8, encodeUtf8, joinBytes } from './bytes.ts';

export const PNG_SIGNATURE = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10);
/** Length, type and checksum around a chunk's data. */
const FRAME = 12;
const INCOMPLETE = 'PNG 数据不完整。';

/** Both `data` and `raw` look into the file's own bytes. */
export interface PngChunk {
  type: string;
  data: Uint8Array;
  raw: Uint8Array;
}

function assertPng(bytes: Uint8Array): void {
  if (bytes.length < FRAME || PNG_SIGNATURE.some((byte, at) => bytes[at] !== byte))
    throw new Error('登录卡必须是 PNG 图片。');
}

/** For a picture that is to become a card's face: it must be there to its end. */
export function assertWholePng(bytes: Uint8Array): void {
  if (parsePngChunks(bytes).at(-1)?.type !== 'IEND') throw new Error(INCOMPLETE);
}

/** Up to the first IEND. Neither checksums nor the order of the chunks are checked. */
export function parsePngChunks(bytes: Uint8Array): PngChunk[] {
  assertPng(bytes);
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const chunks: PngChunk[] = [];
  let at = PNG_SIGNATURE.length;
  while (at + FRAME <= bytes.length && chunks.at(-1)?.type !== 'IEND') {
    const end = at + FRAME + view.getUint32(at);
    if (end > bytes.length) throw new Error(INCOMPLETE);
    const raw = bytes.subarray(at, end);
    chunks.push({ type: String.fromCharCode(...raw.subarray(4, 8)), data: raw.subarray(8, -4), raw });
    at = end;
  }
  return chunks;
}

export function createTextChunk(keyword: string, text: string): Uint8Array {
  const typed = encodeUtf8(`tEXt${keyword}\0${text}`);
  return joinBytes([uint32(typed.length - 4), typed, uint32(crc32(typed))]);
}

export function getTextChunkKeyword({ data }: PngChunk): string {
  return decodeUtf8(data.subarray(0, Math.max(0, data.indexOf(0))));
}

export function getTextChunkText({ data }: PngChunk): string {
  const zero = data.indexOf(0);
  return zero < 0 ? '' : decodeUtf8(data.subarray(zero + 1));
}

export function crc32(bytes: Uint8Array): number {
  let register = -1;
  for (let at = 0; at < bytes.length; at += 1)
    register = (CRC_TABLE[(register ^ (bytes[at] ?? 0)) & 0xff] ?? 0) ^ (register >>> 8);
  return ~register >>> 0;
}

const CRC_TABLE = Int32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let step = 0; step < 8; step += 1) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

const uint32 = (value: number): Uint8Array => Uint8Array.of(value >>> 24, value >>> 16, value >>> 8, value);
