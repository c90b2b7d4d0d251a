// A server on which one card owns a thing of every kind, and a request for each row of the route table that aims at
// those things. Nothing here knows a route by name but what makes the things, so a new route is walked by itself.
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { type JsonRecord, parseJson, recordOf } from '../../../game/base/json.ts';
import { routes } from '../../../server/api.ts';
import { submission } from '../expedition/scores/submission-fixture.ts';
import type { BuiltServer } from './built-server.ts';
import { OFFICIAL_IDS, ROOM } from './rooms-fixture.ts';

/**
 * A request as `send` takes it. Without a method it is a POST. Text and bytes go out untouched, so
 * that a test can send what is no JSON, while a record is turned into JSON first.
 */
export interface Sent {
  method?: string;
  path: string;
  headers?: Record<string, string>;
  body?: string | Buffer<ArrayBuffer> | JsonRecord;
}

/**
 * The method and the body are required here, and the body is still a record, so that a test can
 * spoil its fields one by one before it is sent.
 */
export interface Aimed extends Sent {
  /** The row of the table, as `METHOD path`. */
  route: string;
  method: string;
  body: JsonRecord;
}

export async function send(
  { origin }: BuiltServer,
  { method = 'POST', path, headers = {}, body = '' }: Sent,
) {
  const bytes = typeof body === 'string' || body instanceof Uint8Array ? body : JSON.stringify(body);
  // Fetch throws for a GET that has a body, so a GET goes without. Redirects are not followed,
  // which leaves the 3xx answer itself for the tests to see.
  const sent = { method, headers, redirect: 'manual', ...(method !== 'GET' && { body: bytes }) } as const;
  const answer = await fetch(origin + path, sent);
  return { status: answer.status, body: recordOf(parseJson(await answer.text())) };
}

/**
 * The card is made by a request without headers. Its id and its secret, sent together as these two
 * headers, let later requests act for it.
 */
export async function takeCard(server: BuiltServer) {
  const { body } = await send(server, {
    path: '/api/login-cards/create',
    body: { characters: [{ card: CHARACTER }] },
  });
  const cardId = String(recordOf(body.card).cardId);
  return {
    cardId,
    headers: { 'X-VESK-Login-Card-ID': cardId, 'X-VESK-Login-Card-Token': String(body.cardSecret) },
  };
}

/** The owner's requests, each route's once for every thing that its address could name. What deletes comes last. */
export async function furnish(server: BuiltServer): Promise<Aimed[]> {
  const { cardId, headers } = await takeCard(server);
  // All requests returned share this one object. The ids of the post and of the published
  // character are added to it further down, and `make` spreads it anew at each call, so what is
  // made before then goes out without them.
  const body = plausibleBody(cardId);
  async function make(path: string, idName = '', more: JsonRecord = {}): Promise<string> {
    const made = await send(server, { path, headers, body: { ...body, ...more } });
    // A thing that could not be made stops the test here with its path and reason. Otherwise it
    // would only show later, as requests that find nothing.
    if (made.status !== 200) throw new Error(`${path}: ${made.body.error}`);
    // Takes the first field of that name wherever it is nested in the answer, and gives an empty
    // string where there is none.
    return new RegExp(`"${idName}":"(\\w+)"`).exec(JSON.stringify(made.body))?.[1] ?? '';
  }
  await make('/api/competition-cards/register');
  await make('/online-room', '', { operation: 'createRoom' });
  const topic = await make(`${FORUM}/topics`, 'topicId');
  await make(`${FORUM}/topics/${topic}/vote`);
  const comment = await make(`${FORUM}/topics/${topic}/comments`, 'commentId');
  const post = await make(`${FORUM}/posts`, 'postId');
  const oc = await make('/api/oc-characters/publish', 'ocId');
  Object.assign(body, { targetId: post, defenderOcId: oc });
  // Made one after another, since the replies need the comment and the post made above, and the
  // challenge needs the `defenderOcId` just added.
  const ids = [
    await make(`${FORUM}/comments/${comment}/replies`, 'replyId'),
    await make(`${FORUM}/posts/${post}/replies`, 'replyId'),
    await make('/api/life-stories', 'storyId', { body: '夜'.repeat(800) }),
    await make(`/api/oc-comments/story/${oc}`, 'commentId'),
    await make('/api/oc-challenges', 'challengeId'),
    ...[cardId, topic, comment, post, oc],
  ];
  const aimed = Object.entries(routes).flatMap(([pattern, methods]) => {
    // These two parameters name no made thing, so they are filled in first. The next line puts one
    // and the same id into all that are left: `/api/oc-comments/:type/:ocId` becomes
    // `/api/oc-comments/story/` and each id in turn.
    const named = pattern.replace(':type', 'story').replace(':characterId', CHARACTER.characterId);
    // A pattern without parameters gives the same path for each id, and the set leaves one of
    // them.
    const paths = new Set(ids.map((id) => named.replace(/:\w+/g, id)));
    return Object.keys(methods).flatMap((method) =>
      [...paths].map((path) => ({ route: `${method} ${pattern}`, method, path, headers, body })),
    );
  });
  // The sort is stable, so the others keep the order of the table. A deletion that came earlier
  // would take away what later requests aim at.
  return aimed.sort((one, other) => Number(one.method === 'DELETE') - Number(other.method === 'DELETE'));
}

/** Of each route, the request that gets furthest. What deletes is not tried. */
export async function bestAimed(server: BuiltServer, requests: readonly Aimed[]): Promise<Aimed[]> {
  const best = new Map<string, Aimed>();
  for (const request of requests) {
    // The requests are really sent, so they may write. A later one that is found replaces an
    // earlier one. The first of a route is kept if none is found, which is also how a DELETE gets
    // into the list unsent.
    const isFound = request.method !== 'DELETE' && (await send(server, request)).status !== 404;
    if (isFound || !best.has(request.route)) best.set(request.route, request);
  }
  return [...best.values()];
}

export const filesOf = ({ dataFolder }: BuiltServer): string[] =>
  readdirSync(dataFolder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));

/** Another whenever a record has been written or deleted. */
export const stateOfDisk = (server: BuiltServer): string =>
  filesOf(server)
    .map((file) => `${file} ${statSync(file, { bigint: true }).mtimeNs}`)
    .join();

const FORUM = '/api/debate-forum';
/**
 * Its id also fills `:characterId` in the addresses, so the path and the body speak of the same
 * character.
 */
const CHARACTER = {
  characterId: 'cashier',
  displayName: '收银员',
  baseStats: { body: 'B' },
  customHandCards: [{ id: 'refund', name: '概不退换', damage: 40 }],
};

const HAND_CARD = {
  id: 'blow',
  type: 'attack',
  text: '挥拳',
  risk: 'low',
  available: true,
  summon: false,
  ceCost: 0,
  damage: 20,
  block: 0,
  healing: 0,
};

/** One body that nearly every route takes, since each reads its own fields only. */
function plausibleBody(cardId: string): JsonRecord {
  const playerId = 'player_owner';
  const fighter = { hp: 500, maxHp: 500, ce: 100, maxCe: 100, domainActive: false, domainAccess: true };
  // One text of 22 characters for every field of words, so each length limit on any of them bears
  // on it. `furnish` replaces it with 800 characters for the life story.
  const words = '末班车到站之前说得完的二十个字，不多也不少。';
  return {
    ...submission({ cardKey: `login:${cardId}`, score: 12 }),
    cardId,
    nickname: '阿霜',
    group: '德拉文',
    expectedRevision: 1,
    drawId: 'draw',
    recordId: 'record',
    character: CHARACTER,
    entry: { card: CHARACTER },
    characters: [{ card: CHARACTER }],
    battleId: 'battle',
    rosterIds: OFFICIAL_IDS.slice(0, 5),
    requestId: 'request',
    operation: 'lockCharacter',
    roomId: ROOM,
    playerId,
    identity: { cardId },
    player: CHARACTER,
    payload: { room: { roomId: ROOM }, characterId: CHARACTER.characterId, characterSnapshot: CHARACTER },
    title: words,
    background: words,
    proStatement: words,
    conStatement: words,
    body: words,
    story: words,
    side: 'pro',
    tag: 'chat',
    kind: 'finalBiography',
    targetType: 'post',
    reason: words,
    attackerCharacterId: CHARACTER.characterId,
    winnerSide: 'right',
    difficulty: 'normal',
    maxSelections: 3,
    actor: fighter,
    opponent: fighter,
    candidates: [HAND_CARD],
    site: 'site',
    dayKey: '2026-01-01',
    ticket: 'ticket-of-entry',
    complete: true,
  };
}
