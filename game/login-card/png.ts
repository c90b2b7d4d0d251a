// A login card is any PNG picture with the account record in one text chunk.
import { base64ToBytes, bytesToBase64, decodeUtf8, encodeUtf8, joinBytes } from './bytes.ts';
import { buildEmbeddablePayload, sanitizeLoginCardPayload } from './payload.ts';
import {
  createTextChunk,
  getTextChunkKeyword,
  getTextChunkText,
  PNG_SIGNATURE,
  type PngChunk,
  parsePngChunks,
} from './png-chunks.ts';
import type { LoginCardPayload } from './types.ts';

const LOGIN_CARD_TEXT_KEYWORD = 'vesk-login-card';
const BASE64_MARK = 'base64:';

/** 512 × 768 black pixels of one bit each. */
const BLANK_FACE =
  'iVBORw0KGgoAAAANSUhEUgAAAgAAAAMAAQAAAAB6dOLjAAAAR0lEQVR42u3BMQEAAADCoPVPbQwfoAAAAAAAAAAA' +
  'AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAHgawwAAAXIxoPEAAAAASUVORK5CYII=';

export const createBlankPngBytes = (): Uint8Array => base64ToBytes(BLANK_FACE);

/** Null for a picture that is no card; fails, with a message for the player, for a file that is damaged. */
export function extractLoginPayloadFromPng(bytes: Uint8Array, now: number): LoginCardPayload | null {
  const chunk = parsePngChunks(bytes).find(isLoginChunk);
  return chunk ? sanitizeLoginCardPayload(textPayloadToJson(getTextChunkText(chunk)), now) : null;
}

/** The picture with this payload as its only one; all its other chunks stay as they are. */
export function embedLoginPayloadInPng(
  picture: Uint8Array,
  payload: LoginCardPayload,
  now: number,
  hasAdminSession = false,
): Uint8Array {
  const chunks = faceChunks(picture);
  const json = JSON.stringify(buildEmbeddablePayload(payload, now, hasAdminSession));
  const login = createTextChunk(LOGIN_CARD_TEXT_KEYWORD, BASE64_MARK + bytesToBase64(encodeUtf8(json)));
  const parts = chunks.map(({ raw }) => raw);
  parts.splice(chunks.at(-1)?.type === 'IEND' ? -1 : parts.length, 0, login);
  return joinBytes([PNG_SIGNATURE, ...parts]);
}

/** The card's picture alone. */
export function faceOf(card: Uint8Array): Uint8Array {
  return joinBytes([PNG_SIGNATURE, ...faceChunks(card).map(({ raw }) => raw)]);
}

const faceChunks = (bytes: Uint8Array): PngChunk[] =>
  parsePngChunks(bytes).filter((chunk) => !isLoginChunk(chunk));

const isLoginChunk = (chunk: PngChunk): boolean =>
  chunk.type === 'tEXt' && getTextChunkKeyword(chunk) === LOGIN_CARD_TEXT_KEYWORD;

function textPayloadToJson(written: string): unknown {
  const text = written.trim();
  try {
    const isEncoded = text.startsWith(BASE64_MARK);
    return JSON.parse(isEncoded ? decodeUtf8(base64ToBytes(text.slice(BASE64_MARK.length))) : text);
  } catch {
    // The parser's own message quotes the text around the fault, and that may be the card's token.
    throw new Error('登录卡数据已损坏，无法读取。');
  }
}
