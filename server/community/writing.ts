// What holds for everything that a player writes into the community: its limits, its author, its time.
import { randomBytes } from 'node:crypto';
import { type FieldShapes, text } from '../../game/base/shape.ts';
import type { TextLimit } from '../../game/community/limits.ts';
import { askingCard } from '../accounts/asking.ts';
import { type Account, digestOf, findAccount } from '../accounts/store.ts';
import { takeTurn } from '../capacity.ts';
import { type Body, type Call, Refusal } from '../http.ts';

const BODY_LIMIT = 1024 * 1024;

/** The card's id stays on the server: others get `signatureOf`. */
export interface Written {
  cardId: string;
  createdAt: string;
}

/** Lists are ordered and paged by the time, so a record without a real one cannot be read. */
export const WRITTEN: FieldShapes<Written> = {
  cardId: text,
  createdAt: (value): value is string => text(value) && Number.isFinite(Date.parse(value)),
};

export async function readWriting(call: Call): Promise<Body> {
  const body = await call.readBody(BODY_LIMIT);
  await takeTurn(askingCard(call)?.cardId);
  return body;
}

/** Trimmed and within its limit. An absent text is an empty one. */
export function limitedText(value: unknown, { label, min, max }: TextLimit): string {
  const given = value ?? '';
  if (typeof given !== 'string') throw new Refusal(422, 'invalid-text', `${label}必须是文字。`);
  const trimmed = given.trim();
  if (trimmed.length > max) throw new Refusal(422, 'text-too-long', `${label}最多 ${max} 个字符。`);
  if (trimmed.length >= min) return trimmed;
  throw new Refusal(
    422,
    'text-too-short',
    trimmed ? `${label}至少需要 ${min} 个字符。` : `${label}不能为空。`,
  );
}

export const signatureOf = ({ cardId }: Pick<Written, 'cardId'>) => ({
  authorNickname: findAccount(cardId)?.nickname || '未命名',
  authorPublicId: digestOf(`public:${cardId}`).slice(0, 6).toUpperCase(),
});

export const isOwn = (thing: Pick<Written, 'cardId'>, viewer: Account | undefined): boolean =>
  thing.cardId === viewer?.cardId;

export function requireOwn(thing: Pick<Written, 'cardId'>, card: Account): void {
  if (!isOwn(thing, card)) throw new Refusal(403, 'not-the-author', '只有作者本人可以修改或删除。');
}

export function found<Thing>(thing: Thing | undefined, name: string): Thing {
  if (thing === undefined) throw new Refusal(404, 'not-found', `${name}不存在或已被删除。`);
  return thing;
}

export const newId = (): string => randomBytes(9).toString('hex');

let lastMoment = 0;

/** Now, but never the same twice: the time alone puts things in order, and marks where a page has ended. */
export function nextMoment(): string {
  lastMoment = Math.max(Date.now(), lastMoment + 1);
  return new Date(lastMoment).toISOString();
}

type Dated = Pick<Written, 'createdAt'>;

export const newestFirst = (one: Dated, other: Dated): number =>
  Date.parse(other.createdAt) - Date.parse(one.createdAt);

/** The query's `limit`, within what the route is ready to give. */
export function limitOf({ url }: Call, most: number): number {
  const asked = Number(url.searchParams.get('limit'));
  return Number.isInteger(asked) && asked > 0 ? Math.min(asked, most) : most;
}
