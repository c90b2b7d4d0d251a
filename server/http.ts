// What every route needs: reading a JSON body within limits, answering JSON, and failing in one form.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { isRecord, type JsonRecord } from '../game/base/json.ts';
import { isBearableJson, isShortOfMemory, takeTurn } from './capacity.ts';
import { acceptedEncoding, compress, EFFORT, type Encoding } from './compression.ts';

const BODY_LIMIT = 64 * 1024;
const BETWEEN_REFUSED_PIECES_MS = 2;
/** A shorter answer fits into one packet as it is. */
const WORTH_COMPRESSING = 1024;

export type Body = JsonRecord;

/** One request for a route: its address, and its JSON body when the route asks for it. */
export interface Call {
  request: IncomingMessage;
  url: URL;
  /** What stands in the address for each `:name` of the route's path. */
  params: Readonly<Partial<Record<string, string>>>;
  /** Refuses a body of more bytes than the limit, which is 64 KB unless the route names another. */
  readBody(limit?: number): Promise<Body>;
  /** Aborted once nobody waits for the answer any more. */
  left: AbortSignal;
}

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  body?: unknown;
  /** The card whose turn it takes: writing down all of its characters is long work. */
  turnOf?: string;
  /** In place of a body: one that is ready for the wire. */
  packed?: Packed;
  /** In place of a body: text that is sent as it comes. It is read to its end, also when the caller has left. */
  pieces?: AsyncIterable<string>;
}

export type Route = (call: Call) => Answer | Promise<Answer>;

/** A refusal that the client can show: an HTTP status, a sentence for people, a code for programs. */
export class Refusal extends Error {
  readonly status: number;
  readonly reasonCode: string;
  constructor(status: number, reasonCode: string, message: string) {
    super(message);
    this.status = status;
    this.reasonCode = reasonCode;
  }
}

export async function readBody(request: IncomingMessage, limit = BODY_LIMIT): Promise<Body> {
  const bytes = await readBytes(request, limit);
  if (!bytes) throw new Refusal(413, 'body-too-large', '请求内容过大。');
  if (bytes.length > BODY_LIMIT) {
    await takeTurn();
    requireMemory(); // those who came together with it may have filled it by now
  }
  return parseBody(bytes);
}

/** Undefined for a body of more bytes than the limit. It is read to its end, or a browser would hear no answer. */
export async function readBytes(request: IncomingMessage, limit: number): Promise<Buffer | undefined> {
  const chunks: Buffer[] = [];
  let [size, isRefused] = [0, false];
  for await (const chunk of request) {
    const piece = chunk as Buffer;
    size += piece.length;
    // Asked while it arrives: many that never end would fill the memory too.
    isRefused ||= size > BODY_LIMIT && isShortOfMemory();
    if (isRefused || size > limit) {
      chunks.length = 0;
      await wait(BETWEEN_REFUSED_PIECES_MS); // a fast line would leave nobody else a word
    } else chunks.push(piece);
  }
  if (size > limit) return undefined;
  if (isRefused) throw busy();
  return Buffer.concat(chunks);
}

/** Before anything large is taken in. Small requests go on, so that the battles under way can end. */
export function requireMemory(): void {
  if (isShortOfMemory()) throw busy();
}

export const busy = (): Refusal => new Refusal(503, 'server-busy', '服务器繁忙，请稍候重试。');

export function parseBody(bytes: Buffer): Body {
  if (!isBearableJson(bytes)) throw new Refusal(413, 'body-too-large', '请求内容过大。');
  try {
    const body: unknown = JSON.parse(bytes.toString('utf8') || '{}');
    if (isRecord(body)) return body;
  } catch {
    // Told below, like every other body that is no record.
  }
  throw new Refusal(400, 'invalid-json', '请求内容不是有效的 JSON。');
}

export interface Packed {
  encoding: Encoding;
  bytes: Buffer;
}

export async function pack(body: unknown, request: IncomingMessage): Promise<Packed> {
  const json = Buffer.from(JSON.stringify(body));
  const encoding = json.length < WORTH_COMPRESSING ? 'identity' : acceptedEncoding(request);
  return { encoding, bytes: await compress(json, encoding, EFFORT.eachTime) };
}

export async function send(
  response: ServerResponse,
  { status = 200, headers = {}, body, turnOf, packed }: Answer,
): Promise<void> {
  if (body === undefined && !packed) {
    response.writeHead(status, headers).end();
    return;
  }
  if (turnOf !== undefined) await takeTurn(turnOf);
  const { encoding, bytes } = packed ?? (await pack(body, response.req));
  response
    .writeHead(status, {
      'Content-Type': 'application/json; charset=utf-8',
      'Cache-Control': 'no-store',
      'Content-Length': bytes.length,
      ...(encoding !== 'identity' && { 'Content-Encoding': encoding }),
      ...headers,
    })
    .end(bytes);
}

export async function sendInPieces(response: ServerResponse, answer: Answer): Promise<void> {
  response.writeHead(answer.status ?? 200, answer.headers);
  for await (const piece of answer.pieces ?? []) response.write(piece);
  response.end();
}

export function refusalAnswer(error: unknown): Answer {
  const refusal =
    error instanceof Refusal ? error : new Refusal(500, 'server-error', '服务器出错了，请稍候重试。');
  return {
    status: refusal.status,
    // The clients of login cards read the code as `reason`.
    body: { ok: false, error: refusal.message, reasonCode: refusal.reasonCode, reason: refusal.reasonCode },
  };
}

/** A text member of a body within a length; anything else is refused by the member's name. */
export function textOf(body: Body, name: string, longest = 400): string {
  const value = body[name];
  if (typeof value !== 'string' || value === '' || value.length > longest)
    throw new Refusal(400, 'invalid-field', `缺少或无效的字段：${name}。`);
  return value;
}

/** Empty when the request carries no such header. Its name is written in lower case. */
export const headerOf = ({ request }: Pick<Call, 'request'>, name: string): string =>
  String(request.headers[name] ?? '');

/** Empty when the request carries no such cookie. */
export function cookieOf({ request }: Call, name: string): string {
  const cookies = (request.headers.cookie ?? '').split(';').map((cookie) => cookie.trim());
  return cookies.find((cookie) => cookie.startsWith(`${name}=`))?.slice(name.length + 1) ?? '';
}
