// How much work a request makes, on every route. The server answers everybody on one thread, so whatever a stranger may
// send must be bounded, and so must what it reads of all that players have stored.
import { createHash, randomBytes } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { isRecord, type JsonRecord, keysOf } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { ONLINE_ROOM_PATH } from '../../../game/online/constants.ts';
import { type BuiltServer, buildServer, runServer, WORK_METER } from './built-server.ts';
import { type Aimed, bestAimed, filesOf, furnish, type Sent, send, takeCard } from './strain-fixture.ts';

/**
 * Built once for the whole file, since the tests differ only in the data folder and in whether the
 * meter is loaded.
 */
let folder: string;
/**
 * The server that runs at the moment. The clean-up after each test kills whatever is stored here,
 * so a test that starts another one must first kill the old one and then assign the new one.
 */
let server: BuiltServer;

beforeAll(async () => {
  folder = await buildServer();
});
afterEach(() => server.kill());
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Sends one request and returns its status with the steps the server took for it. The server must
 * have been started with the meter, or there is nobody to answer the count.
 */
async function stepsOf(request: Sent) {
  // The meter counts from the last time it was asked, so this reading is thrown away: it takes the
  // steps of the start and of earlier requests with it.
  await server.countSteps();
  const { status } = await send(server, request);
  return { status, steps: await server.countSteps() };
}

/** Every stored record once more, under ids of its own. */
function copyAll(files: readonly (readonly [file: string, json: string])[], times: number): void {
  for (const [file, json] of files) {
    const { key } = JSON.parse(json);
    // Ids are found by their form, 18 to 24 hex digits within the key. A record without one is
    // skipped, because its copy would have the same key and so the same file name.
    const ids = typeof key === 'string' ? distinct(key.match(/[0-9a-f]{18,24}/g) ?? []) : [];
    if (ids.length === 0) continue;
    for (let copy = 0; copy < times; copy++) {
      let copied = json;
      // Twelve random bytes give 24 hex digits, cut to the length of the old id. The replacement
      // runs over the whole JSON text, so mentions of the id inside the record change together
      // with the key.
      for (const id of ids)
        copied = copied.replaceAll(id, randomBytes(12).toString('hex').slice(0, id.length));
      // A record lies in a file named after the SHA-256 of its key, so the name has to be worked
      // out again from the changed key.
      const name = createHash('sha256').update(JSON.parse(copied).key).digest('hex');
      writeFileSync(join(dirname(file), `${name}.json`), copied);
    }
  }
}

it('reads no more for a request when more is stored', async () => {
  server = await runServer(folder);
  const requests = await bestAimed(server, await furnish(server));
  // Path and text are taken before any copying, so the second round multiplies the original
  // records and not the copies of the first.
  const files = filesOf(server).map((file) => [file, readFileSync(file, 'utf8')] as const);
  const measured: Map<string, number>[] = [];
  for (const copies of [300, 1200]) {
    // The files are written while no server runs; the next one starts on the same data folder and
    // finds them there.
    await server.kill();
    copyAll(files, copies);
    server = await runServer(folder, server.dataFolder, WORK_METER);
    const steps = new Map<string, number>();
    for (const request of requests) {
      // The first call is not kept, so that work a route does just once after a start stays out of
      // the figure.
      await stepsOf(request);
      steps.set(request.route, (await stepsOf(request)).steps);
    }
    measured.push(steps);
  }
  const [few, many] = measured;
  // The second round adds its 1200 copies to the 300, so five times as many are stored. A route
  // may still differ by 500 steps: from 2000 to 2500 passes, 2501 counts as growing.
  const growing = [...(many ?? [])].filter(([route, steps]) => steps > (few?.get(route) ?? 0) + 500);
  // What is liked most, only a look at every character tells.
  expect(growing.map(([route]) => route)).toEqual(['GET /api/oc-rankings']);
});

/**
 * In KB and ascending, because the search for a limit stops at the first size that is refused.
 */
const SIZES = [64, 512, 1024, 4096, 6144];

/** How many KB the route reads; 0 where it reads no body of a stranger's. */
async function findLimit(request: Aimed): Promise<number> {
  let limit = 0;
  for (const size of SIZES) {
    // An opening brace and spaces, exactly size * 1024 bytes, are never valid JSON. Status 400
    // therefore shows that the body was read to its end and failed in parsing; another status
    // means it was not. With 400 up to 1024 and something else at 4096, the limit is 1024.
    const { status } = await send(server, { ...request, body: `{${' '.repeat(size * 1024 - 1)}` });
    if (status !== 400) break;
    limit = size;
  }
  return limit;
}

/**
 * Roughly the bytes a grown value takes up, chosen below the smallest size tried, 64 KB, so that a
 * route which reads bodies at all reads this one.
 */
const FILLING = 50_000;
/** Reading so large a body takes half of them. */
const MOST_STEPS = 400_000;

it('weighs a stored character before it judges it', async () => {
  server = await runServer(folder, undefined, WORK_METER);
  const { cardId, headers } = await takeCard(server);
  // Each entry takes four characters as JSON, so the list alone comes to about 1.16 million.
  const player = { characterId: 'armed', loadout: Array(290_000).fill('刀') };
  // Within what the server parses, by its many spaces.
  const body = JSON.stringify({ entry: { card: player } }).padEnd(4_000_000);
  const path = `/api/login-cards/${cardId}/characters/armed`;
  expect((await send(server, { path, headers, body })).status).toBe(200);
  // The request itself is tiny and just names the card and the character; the large loadout comes
  // from what was stored before.
  const join = { playerId: 'player', identity: { cardId }, player: { characterId: 'armed' } };
  for (const request of [
    { path: '/api/ranked-matchmaking/join', headers, body: join },
    { path: `${path}/assess`, headers, body: {} },
  ]) {
    const { status, steps } = await stepsOf(request);
    expect(status, request.path).toBe(422);
    // Two counted steps for each of the 290,000 entries would make 580,000 and fail here.
    expect(steps, request.path).toBeLessThan(MOST_STEPS);
  }
});

/** The value as large as it can get: a long text, a long list, or a record of many fields. */
function grow(value: unknown): unknown {
  if (typeof value === 'number') return 1e9;
  // Each of these characters takes three bytes in UTF-8: 8333 repeats make 49,998 bytes.
  if (typeof value === 'string') return '对方'.repeat(FILLING / 6);
  const one: unknown = Array.isArray(value) ? value[0] : value;
  // The size of one entry is doubled and 12 added for its name and punctuation. A boolean or null
  // ends up here too: true has four characters, so 50,000 / 20 gives 2500 fields. A list needs at
  // least one entry, as its first is the one repeated.
  const times = Math.floor(FILLING / (JSON.stringify(one).length * 2 + 12));
  if (Array.isArray(value)) return Array(times).fill(one);
  return Object.fromEntries(Array.from({ length: times }, (_, nth) => [`field${nth}`, one]));
}

/**
 * Grows one field at a time and leaves the rest as it was, so the request still gets as far as it
 * can. From { a: 1, b: { c: 'x' } } come three bodies: a grown, b grown, and b with c grown.
 * Deeper fields are not grown singly.
 */
function* grownBodies(body: JsonRecord): Generator<JsonRecord> {
  for (const name of keysOf(body)) {
    const value = body[name];
    yield { ...body, [name]: grow(value) };
    if (isRecord(value))
      for (const inner of keysOf(value)) yield { ...body, [name]: { ...value, [inner]: grow(value[inner]) } };
  }
}

/** What a room does with a body hangs on its operation. */
const OPERATIONS = [
  'createRoom',
  'joinRoom',
  'watchRoom',
  'selectCharacter',
  'battleCommand',
  'reportTurnState',
  'fillKarveltBots',
  'reportCompetitionBattleResult',
];

it('does little more with a body than read it, however awkward that is', async () => {
  server = await runServer(folder, undefined, WORK_METER);
  const aimed = (await bestAimed(server, await furnish(server))).filter(({ method }) => method !== 'GET');
  const rooms = aimed
    .filter(({ path }) => path === ONLINE_ROOM_PATH)
    .flatMap((request) =>
      OPERATIONS.map(
        (operation): Aimed => ({
          ...request,
          route: operation,
          body: { ...request.body, operation },
        }),
      ),
    );
  const limits: Record<number, string[]> = {};
  for (const request of [...aimed, ...rooms]) {
    const limit = await findLimit(request);
    // Routes are grouped by limit, in the order they were tried; a room operation is listed under
    // its own name.
    limits[limit] = [...(limits[limit] ?? []), request.route];
    if (limit > 0)
      for (const body of grownBodies(request.body)) {
        // The status is not judged, it just helps to read a failure. A refusal has to be as cheap
        // as a success.
        const { status, steps } = await stepsOf({ ...request, body });
        // The other fields are carried over by reference, so a comparison by identity finds the
        // one that was grown.
        const grown = keysOf(body).filter((name) => body[name] !== request.body[name]);
        expect(steps, `${request.route} ${status} ${grown}`).toBeLessThan(MOST_STEPS);
      }
  }
  // Routes that read no body or at most 64 KB are left out; whoever gives a route a larger limit
  // has to enter it below.
  const { 0: _none, 64: _usual, ...large } = limits;
  expect(large).toMatchInlineSnapshot(`
    {
      "1024": [
        "POST /api/debate-forum/topics",
        "POST /api/debate-forum/topics/:id/vote",
        "POST /api/debate-forum/topics/:id/comments",
        "POST /api/debate-forum/comments/:id/replies",
        "POST /api/debate-forum/posts",
        "POST /api/debate-forum/posts/:id/replies",
        "POST /api/debate-forum/reports",
        "POST /api/life-stories",
        "PATCH /api/life-stories/:id",
        "POST /api/life-stories/:id/comments",
        "POST /api/oc-characters/publish",
        "PUT /api/oc-characters/:ocId/story",
        "POST /api/oc-comments/:type/:ocId",
        "POST /api/oc-challenges",
        "POST /api/oc-challenges/:challengeId/settle",
      ],
      "4096": [
        "POST /online-room",
        "createRoom",
        "joinRoom",
        "watchRoom",
        "selectCharacter",
        "battleCommand",
        "reportTurnState",
        "fillKarveltBots",
        "reportCompetitionBattleResult",
      ],
      "512": [
        "POST /api/ai-provider/chat/completions",
      ],
      "6144": [
        "POST /api/login-cards/create",
        "POST /api/login-cards/:id/sync",
        "POST /api/login-cards/:id/login",
        "POST /api/login-cards/:id/characters/:characterId",
        "POST /api/login-cards/:id/characters/:characterId/assess",
        "POST /api/competition-cards/register",
        "POST /api/competition-cards/:id/draw",
        "POST /api/competition-cards/:id/characters/upsert",
        "POST /api/competition-cards/:id/characters/delete",
        "POST /api/competition-cards/:id/login-check",
      ],
    }
  `);
});
