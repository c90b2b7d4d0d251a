// The built server under strain. The first tests walk the whole route table.
import { once } from 'node:events';
import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect, type Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { MAX_CHARACTER_CARDS } from '../../../game/authoring/character/character.ts';
import { type JsonRecord, recordOf, recordsOf } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { sum } from '../../../game/base/numbers.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { QUALIFIER_STRATEGY } from '../../../game/online/points/match.ts';
import { damageJson } from '../damage.ts';
import { type BuiltServer, buildServer, runServer } from './built-server.ts';
import { OFFICIAL_IDS } from './rooms-fixture.ts';
import {
  type Aimed,
  bestAimed,
  filesOf,
  furnish,
  type Sent,
  send,
  stateOfDisk,
  takeCard,
} from './strain-fixture.ts';

/**
 * The build is shared by all tests, while each test has its own server and things. A test that
 * restarts puts the new server here, so the origin must be read afresh after that.
 */
let folder: string;
let server: BuiltServer;
let requests: Aimed[];

beforeAll(async () => {
  folder = await buildServer();
});
beforeEach(async () => {
  server = await runServer(folder);
  requests = await furnish(server);
});
afterEach(() => server.kill());
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * The old process must be gone first, because a second server on the same data folder is refused.
 * Node options are not carried over: a test with a small heap has to pass them again.
 */
async function restart(nodeOptions?: string[]): Promise<void> {
  await server.kill();
  server = await runServer(folder, server.dataFolder, nodeOptions);
}

/** Whatever is asked, the answer is JSON or leads elsewhere, nothing throws, and a refusal says why and has written nothing. */
async function ask(request: Sent) {
  // Whatever changes on the disk before the answer is put down to this request, so nothing else
  // may be writing meanwhile.
  const before = stateOfDisk(server);
  const { status, body } = await send(server, request);
  const wrote = stateOfDisk(server) !== before;
  const what = `${request.method} ${request.path}: ${status} ${JSON.stringify(body).slice(0, 200)}`;
  expect(status, `${what} ${server.complaints()}`).not.toBe(500);
  // From 300 to 399 nothing more is checked, since a redirect need not bring JSON.
  if (status < 300) expect(body, what).toHaveProperty('ok');
  else if (status >= 400) {
    const refusal = {
      ok: false,
      error: expect.stringMatching(/\p{sc=Han}/u),
      reasonCode: expect.any(String),
    };
    // `wrote` is laid among the fields of the answer, so that one failure shows both the refusal
    // and whether it touched the disk.
    expect({ ...body, wrote }, what).toMatchObject({ ...refusal, wrote: false });
  }
  return { status, wrote };
}

/** The routes that write to the disk when their requests are sent so. */
async function routesThatWrite(change: (request: Aimed) => Partial<Sent>): Promise<string[]> {
  // The requests go one by one, or a write could be blamed on the wrong route. A route is named
  // once, even if only one of its paths wrote.
  const writing: string[] = [];
  for (const request of requests)
    if ((await ask({ ...request, ...change(request) })).wrote) writing.push(request.route);
  return distinct(writing);
}

it('refuses broken requests, and keeps nothing of them that it could not read again', async () => {
  // The seed makes the damage the same in every run, so a failure can be repeated.
  const random = seededRandom('broken');
  // JSON that breaks off, JSON that is no record, and bytes that are no UTF-8, which `send` passes
  // on as they are.
  const unreadable = ['{"a":', '[]', 'null', Buffer.from([0xff, 0, 0xfe])];
  // `-1e999` is read as minus infinity and `%ff` does not decode. `__proto__`, `constructor` and
  // `toString` are found on every plain object, so a careless lookup by sort or category would
  // seem to succeed.
  const query = '?limit=-1e999&cursor=%00&sort=__proto__&category=constructor&tag=%ff&cardKey=toString';
  for (const request of await bestAimed(server, requests)) {
    for (const path of [
      request.path + query,
      ...['%', '%00', '__proto__'].map((id) => request.route.replace(/^\w+ /, '').replace(/:\w+/g, id)),
    ])
      await ask({ ...request, path });
    expect((await ask({ ...request, method: 'OPTIONS' })).status).toBe(405);
    // The rest spoils bodies, and `send` gives a GET none.
    if (request.method === 'GET') continue;
    for (const body of unreadable) await ask({ ...request, body });
    for (const wrong of ['null', '-1e999', '"__proto__"', '{"toString":1,"__proto__":{"ok":1}}', '[[null]]'])
      await ask({ ...request, body: `{${Object.keys(request.body).map((key) => `"${key}":${wrong}`)}}` });
    for (let tries = 0; tries < 25; tries++) {
      let body = JSON.stringify(request.body);
      // Six hits on top of each other, each on the result of the last, so a body may be wrong in
      // several places.
      for (let hits = 0; hits < 6; hits++) body = damageJson(body, random).json;
      await ask({ ...request, body });
    }
  }
  expect(server.complaints()).toBe('');
  // What was kept of the broken requests is now read from the disk by a new process. A record that
  // it could not read would appear in its complaints.
  await restart();
  await routesThatWrite(() => ({}));
  expect(server.complaints()).toBe('');
});

it('refuses what is too long, too deep or of too many parts wherever it reads a body', async () => {
  // Only 40,014 bytes, so it is the depth that must be refused. The next one is flat and about 4
  // MB, and has 2,000,001 elements.
  const tooDeep = `{"character":${'['.repeat(20_000)}${']'.repeat(20_000)}}`;
  const tooMany = `{"character":[${'0,'.repeat(2_000_000)}0]}`;
  const [long, longest] = [Buffer.alloc(1100 * 1024, ' '), Buffer.alloc(49 * 1024 * 1024, ' ')];
  for (const request of await bestAimed(server, requests)) {
    const statusFor = async (body: string | Buffer<ArrayBuffer>) => (await ask({ ...request, body })).status;
    // A route that answers anything but 400 to half a record does not get as far as parsing the
    // body, so these limits cannot be seen there.
    if (request.method === 'GET' || (await statusFor('{')) !== 400) continue;
    // A route that already refuses 1100 KiB would refuse the two larger bodies for their length
    // alone, which would say nothing about the number of parts. It is tried with the deep one
    // only.
    const takesMuch = (await statusFor(long)) !== 413;
    for (const body of takesMuch ? [tooDeep, tooMany, longest] : [tooDeep])
      expect(await statusFor(body), request.route).toBe(413);
  }
});

it('adds nothing for a repeated request, but where every request is a new thing', async () => {
  // Sizes and not times, since a repeated request may write a record again as long as nothing is
  // added.
  const weighDisk = () => sum(filesOf(server).map((file) => statSync(file).size));
  const adding: string[] = [];
  for (const request of requests.filter(({ method }) => method !== 'GET')) {
    // The first time may add something. Only the four repeats are weighed, and they are sent
    // together, so that two of them may also meet in the middle of the work.
    await ask(request);
    const before = weighDisk();
    await Promise.all([1, 2, 3, 4].map(() => send(server, request)));
    // A count of logins or revisions may gain a digit.
    if (weighDisk() > before + 1) adding.push(request.route);
  }
  expect(distinct(adding)).toMatchInlineSnapshot(`
    [
      "POST /api/competition-cards/create",
      "POST /api/debate-forum/topics",
      "POST /api/debate-forum/topics/:id/comments",
      "POST /api/debate-forum/comments/:id/replies",
      "POST /api/debate-forum/posts",
      "POST /api/debate-forum/posts/:id/replies",
      "POST /api/life-stories/:id/comments",
      "POST /api/oc-comments/:type/:ocId",
      "POST /api/oc-challenges",
    ]
  `);
  expect(server.complaints()).toBe('');
});

it('lets no other site write, no forged card, and no card write to what is another’s', async () => {
  // Each request still carries the owner's own card, so the header alone must stop the write.
  expect(
    await routesThatWrite(({ headers }) => ({ headers: { ...headers, 'Sec-Fetch-Site': 'cross-site' } })),
  ).toEqual([]);
  const stranger = await takeCard(server);
  // Without a card one may enter the gauntlet's board and take a card; with one, also write under one's own name.
  const token = stranger.headers['X-VESK-Login-Card-Token'];
  // The owner's card id with the secret of another card.
  expect(
    await routesThatWrite(({ headers }) => ({ headers: { ...headers, 'X-VESK-Login-Card-Token': token } })),
  ).toMatchInlineSnapshot(`
    [
      "POST /api/karvelt-leaderboard",
      "POST /api/competition-cards/create",
    ]
  `);
  // Now the stranger's card is a real one, but the paths and bodies still name the owner and the
  // owner's things.
  expect(await routesThatWrite(() => ({ headers: stranger.headers }))).toMatchInlineSnapshot(`
    [
      "POST /api/karvelt-leaderboard",
      "POST /api/competition-cards/create",
      "POST /api/ai-credits/solo-complete",
      "POST /api/debate-forum/topics",
      "POST /api/debate-forum/topics/:id/vote",
      "POST /api/debate-forum/topics/:id/comments",
      "POST /api/debate-forum/comments/:id/replies",
      "POST /api/debate-forum/posts",
      "POST /api/debate-forum/posts/:id/replies",
      "POST /api/debate-forum/reports",
      "POST /api/debate-forum/comments/:id/like",
      "POST /api/debate-forum/replies/:id/like",
      "POST /api/debate-forum/posts/:id/like",
      "POST /api/debate-forum/post-replies/:id/like",
      "POST /api/life-stories/:id/comments",
      "POST /api/oc-characters/publish",
      "POST /api/oc-reactions/:type/:ocId/like",
      "POST /api/oc-comments/:type/:ocId",
      "POST /api/oc-challenges",
      "DELETE /api/oc-reactions/:type/:ocId/like",
    ]
  `);
});

it('answers every route from damaged tables, and sets aside what it cannot read', async () => {
  const random = seededRandom('tables');
  // What the requests aim at has to last through all rounds.
  requests = requests.filter(({ method }) => method !== 'DELETE');
  await routesThatWrite(() => ({}));
  // Taken after one full walk, so that the tables hold what the requests write. Each round starts
  // from these copies, and damage does not pile up.
  const sound = filesOf(server).map((file) => [file, readFileSync(file, 'utf8')] as const);
  for (let round = 0; round < 4; round++) {
    // Killed before the files are changed, so that the running server cannot write over them.
    // `restart` then kills it once more, which it has to bear.
    await server.kill();
    for (const [file, json] of sound) {
      // Four times in five the JSON is damaged in place, otherwise it is cut off at a random
      // length. About two files in five are then written so, the rest as they were.
      const damaged = random() < 0.8 ? damageJson(json, random).json : json.slice(0, random() * json.length);
      writeFileSync(file, random() < 0.4 ? damaged : json);
    }
    await restart();
    await routesThatWrite(() => ({}));
    // Each round must set aside at least one record, and may complain of nothing else. A stack
    // trace would not match.
    expect(server.complaints()).toMatch(/^(无法读取的记录已另存为 .*\n)+$/);
  }
});

/**
 * A bare connection, for what fetch does not send: many requests in one packet, or bytes that are
 * no HTTP.
 */
const open = (): Socket => connect(Number(new URL(server.origin).port), '127.0.0.1');

it.each(['/api/velin-leaderboard', '/nothing'])(
  'answers others between the requests of one packet to %s',
  async (path) => {
    const flood = open();
    let answered = 0;
    flood.on('data', (text) => {
      // Each answer opens with its version, so a piece of text that holds three answers splits
      // into four parts and counts as three.
      answered += String(text).split('HTTP/1.1').length - 1;
    });
    flood.write(`GET ${path} HTTP/1.1\r\nHost: here\r\n\r\n`.repeat(2000));
    // Once the first answer is here the server is at work on the 2000. The request of another
    // connection must then be answered before half of them are.
    await once(flood, 'data');
    await send(server, { method: 'GET', path });
    expect(answered).toBeLessThan(1000);
    flood.destroy();
  },
);

it('answers others between the characters that it judges', async () => {
  const { cardId, headers } = await takeCard(server);
  // A loadout of 6000 pieces makes each judgement long enough for others to be kept waiting by it.
  const character = { characterId: 'armed', loadout: Array(6000).fill('刀') };
  const path = `/api/login-cards/${cardId}/characters/armed`;
  await send(server, { path, headers, body: { entry: { card: character } } });
  const other = await takeCard(server);
  const rival = { playerId: 'rival', identity: { cardId: other.cardId }, player: { characterId: 'cashier' } };
  const player = { playerId: 'player', identity: { cardId }, player: character };
  for (const request of [
    { path: `${path}/assess`, headers, body: {} },
    { path: '/api/ranked-matchmaking/join', headers, body: player },
  ]) {
    let judged = 0;
    // These start at once and are not awaited yet, so the two requests below compete with all 100.
    const flood = Array.from({ length: 100 }, async () => {
      expect((await send(server, request)).status).toBe(200);
      judged += 1;
    });
    for (const ofOthers of [
      { path: '/online-room', body: { operation: 'ping' } },
      { path: '/api/ranked-matchmaking/join', headers: other.headers, body: rival },
    ]) {
      expect((await send(server, ofOthers)).status).toBe(200);
      expect(judged, request.path).toBeLessThan(50);
    }
    // Awaited so that a failed expectation among them fails the test, and none runs on into the
    // next kind of request.
    await Promise.all(flood);
  }
});

it('serves no file to a request that is none, and says so in JSON', async () => {
  // The slash is written as `%2f` because fetch resolves a plain `/../` itself, and the server
  // would not get to see it. The last path is long, but stays under Node's default limit of 16 KiB
  // for headers.
  const paths = [
    '/nothing',
    '/%',
    '/%00',
    '/data',
    '/..%2fpackage.json',
    '/..%2fserver/main.js',
    `/${'a'.repeat(9000)}`,
  ];
  for (const path of paths) expect((await ask({ method: 'GET', path })).status, path).toBe(404);
  const file = '/data/character-cards-v0.1.json';
  expect((await ask({ method: 'PUT', path: file, body: Buffer.alloc(8_000_000) })).status).toBe(404);
  // This cookie is over that limit, so the request is refused before it can be matched to a file
  // that a plain GET does receive.
  expect((await ask({ method: 'GET', path: file, headers: { Cookie: 'a'.repeat(20_000) } })).status).toBe(
    400,
  );

  // `once` gives the arguments of the event as a list, which `String` turns into the text. The `s`
  // flag lets the pattern run over the header lines to the body.
  expect(String(await once(open().end('\x16\x03 no HTTP\r\n\r\n'), 'data'))).toMatch(
    /^HTTP\/1.1 400.*"ok":false/s,
  );
  const halfSent = 'POST /online-room HTTP/1.1\r\nHost: here\r\nContent-Length: 999\r\n\r\n{"oper';
  // Six of the 999 promised bytes come, then the line ends. Without `resume` an unread answer
  // would hold back the `close` that is awaited here.
  await once(open().end(halfSent).resume(), 'close');
  expect(server.complaints()).toBe('');
  const statuses = await Promise.all(
    Array.from({ length: 50 }, async () => (await send(server, { method: 'GET', path: file })).status),
  );
  expect(distinct(statuses)).toEqual([200]);
});

/**
 * V8 gets 160 MB for what lives long, so that a test can fill the memory with few requests.
 */
const SMALL_HEAP = ['--max-old-space-size=160', '--max-semi-space-size=4'];

/** The flood goes on until then: what one request was refused for may be free again for the next. */
async function floodUntilRefused(flood: Sent, requestOf = (_turn: number) => flood): Promise<number> {
  // The flood's own status is not looked at. What counts is the first answer to the other request
  // that is not 200. If 400 turns bring none, 200 is returned and the caller's expectation of 503
  // fails.
  let status = 200;
  for (let turn = 0; turn < 400 && status === 200; turn++) {
    await ask(flood);
    ({ status } = await ask(requestOf(turn)));
  }
  return status;
}

it('turns away what would fill its memory, and goes on with small requests', async () => {
  await restart(SMALL_HEAP);
  const { cardId, headers } = await takeCard(server);
  // As large as a character may be, and in as many pieces.
  const customHandCards = Array(MAX_CHARACTER_CARDS).fill({
    filling: Array(950).fill({ filling: 'of words' }),
  });
  const left = { playerId: 'flood', characterId: 'big', characterSnapshot: { customHandCards } };
  const payload = { room: { players: { left } } };
  const inRoom = (operation: string, playerId: string, more: JsonRecord = {}) => ({
    path: '/online-room',
    body: { operation, playerId, roomId: 'EMPTY', ...more },
  });
  // Made while there is still room, so that the later choice, reading and leaving concern a room
  // that exists.
  await send(server, inRoom('createRoom', 'host', { payload: { room: { roomId: 'EMPTY' } } }));
  const flood = inRoom('createRoom', 'flood', { payload });
  expect(await floodUntilRefused(flood)).toBe(503);
  const choice = inRoom('selectCharacter', 'host', { payload: { characterId: OFFICIAL_IDS[0] } });
  // Here the flood only fills the memory. The refused request is a small one that would bring a
  // character into the host's room.
  expect(await floodUntilRefused(flood, () => choice)).toBe(503);
  for (const small of [
    { method: 'GET', path: '/api/points-leaderboard' },
    inRoom('getRoom', 'host'),
    inRoom('leaveRoom', 'host'),
  ])
    expect((await ask(small)).status).toBe(200);

  const queue = (action: string, more: JsonRecord) => ({
    path: `/api/ranked-matchmaking/${action}`,
    headers,
    body: { playerId: 'ranked', strategy: QUALIFIER_STRATEGY, ...more },
  });
  const player = { characterId: OFFICIAL_IDS[0] };
  // The player joins with a single request, and the flood then goes on until even a poll for this
  // ticket is refused.
  const { body } = await send(server, queue('join', { identity: { cardId }, player }));
  const { ticketId } = recordOf(body.ticket);
  expect(await floodUntilRefused(flood, () => queue('poll', { ticketId }))).toBe(503);
});

it('gives everybody a card while garbage fills its memory', async () => {
  await restart(SMALL_HEAP);
  const { headers } = await takeCard(server);
  const body = { records: Array(25_000).fill({ text: 'gone when it is answered' }) };
  // It has no character to publish. Its 25,000 records, about 900 KB of JSON, are of no use once
  // it is answered, so twelve at a time leave much garbage and nothing to keep.
  const refused = { path: '/api/oc-characters/publish', headers, body };
  for (let turn = 0; turn < 10; turn++) {
    await Promise.all(Array.from({ length: 12 }, () => send(server, refused)));
    expect((await send(server, { path: '/api/login-cards/create', body: {} })).status).toBe(200);
  }
});

it('stores no more than leaves room for battles, also after a restart', async () => {
  await restart(SMALL_HEAP);
  const { cardId, headers } = await takeCard(server);
  const publish = (character: JsonRecord) => ({
    path: '/api/oc-characters/publish',
    headers,
    body: { character },
  });
  // Published before the memory is full, because the challenges below need a defender.
  const { item } = (await send(server, publish({ characterId: 'rival', name: '对手' }))).body;
  const account = `/api/login-cards/${cardId}`;
  // An empty object takes three characters of JSON with its comma, but far more in memory once
  // parsed.
  const small = (size: number) => ({ characterId: 'small', name: '小', filling: Array(size).fill({}) });
  const character = small(5000);
  const create = { path: '/api/login-cards/create', body: { characters: [{ card: character }] } };
  expect(await floodUntilRefused(create)).toBe(503);
  const save = (card: JsonRecord, expectedCharacterRevision: number) => ({
    path: `${account}/characters/${card.characterId}`,
    headers,
    body: { expectedCharacterRevision, entry: { card } },
  });
  // Each turn expects the revision that the last save left, beginning with 0 for a character not
  // yet saved. One more piece each time makes every save a real change.
  expect(await floodUntilRefused(create, (turn) => save(small(5000 + turn), turn))).toBe(503);
  // A new id each turn makes another character instead of changing the first.
  const publishAnother = (turn: number) => publish({ ...character, characterId: `small-${turn}` });
  expect(await floodUntilRefused(create, publishAnother)).toBe(503);
  const challenge = { defenderOcId: recordOf(item).ocId, attackerCharacterId: 'cashier' };
  const post = { tag: 'chat', title: '末班车几点', body: '夜'.repeat(500) };
  for (const [path, body] of [
    ['/api/oc-challenges', challenge],
    ['/api/debate-forum/posts', post],
  ] as const)
    expect(await floodUntilRefused(create, () => ({ path, headers, body })), path).toBe(503);

  const room = { operation: 'createRoom', playerId: 'player' };
  // With the store full, the owner must still read, log in, have a character judged, save a small
  // one and open a room. The second pass asks the same of a server that had to load that store.
  for (let starts = 0; starts < 2; starts++) {
    for (const request of [
      { method: 'GET', path: account, headers },
      { path: `${account}/login`, headers },
      { path: `${account}/characters/cashier/assess`, headers },
      save({ characterId: 'cashier', starts }, starts + 1),
      { path: '/online-room', body: room },
    ])
      expect((await ask(request)).status, request.path).toBe(200);
    await restart(SMALL_HEAP);
  }
});

it('refuses large requests that would fill its memory together, while small ones go on', async () => {
  await restart(SMALL_HEAP);
  const port = Number(new URL(server.origin).port);
  const head = 'POST /api/login-cards/create HTTP/1.1\r\nHost: here\r\nContent-Length: 6000000\r\n\r\n';
  // Forty bodies of which 5 of 6 MB arrive make 200 MB, more than the heap is given.
  const stalled = Array.from({ length: 40 }, () => connect(port, '127.0.0.1'));
  const write = (line: Socket, bytes: Buffer) => new Promise((taken) => line.write(bytes, taken));
  // All heads go first, so that every line has a request under way before the large parts arrive.
  for (const line of stalled) await write(line, Buffer.from(head));
  await Promise.all(stalled.map((line) => write(line, Buffer.alloc(5_000_000))));
  expect((await ask({ method: 'GET', path: '/api/points-leaderboard' })).status).toBe(200);

  // A line without a listener holds back what it receives, so an answer that came early is not
  // missed. One refusal among the forty is enough.
  const answers = stalled.map((line) => once(line, 'data').then(String));
  for (const line of stalled) line.write(Buffer.alloc(1_000_000));
  expect((await Promise.all(answers)).join()).toContain('HTTP/1.1 503');
});

it('has lost nothing that it confirmed when it is killed in the middle of writing', async () => {
  // Each writer keeps the number of logins that its own card was told of.
  const writers = await Promise.all(
    [1, 2, 3, 4].map(async () => ({ ...(await takeCard(server)), logins: 0 })),
  );
  const posts: unknown[] = [];
  // So large that the server spends its time in writing them.
  const character = { characterId: 'large', notes: 'x'.repeat(1_000_000) };
  for (const { cardId, headers } of writers)
    await send(server, {
      path: `/api/login-cards/${cardId}/characters/large`,
      headers,
      body: { entry: { card: character } },
    });

  for (let round = 0; round < 5; round++) {
    const writing = writers.map(async (writer) => {
      const { cardId, headers } = writer;
      // Ends only when the kill makes a request fail. The count and the post id are taken from
      // answers, so they hold nothing that was not confirmed.
      for (;;) {
        const { card } = (await send(server, { path: `/api/login-cards/${cardId}/login`, headers })).body;
        writer.logins = Number(recordOf(recordOf(card).access).totalLogins);
        const body = { tag: 'chat', title: '末班车几点', body: '问一下。' };
        posts.push((await send(server, { path: '/api/debate-forum/posts', headers, body })).body.postId);
      }
    });
    // Set up before the kill, so that the failures to come are already handled. It is awaited
    // after the restart, when no old writer may still be running.
    const broken = Promise.allSettled(writing);
    const confirmed = posts.length;
    // Waits for a new confirmed post and for a `.new` file, the sign that a write is under way, so
    // that the kill falls into it.
    while (posts.length === confirmed || !filesOf(server).some((file) => file.endsWith('.new')))
      await wait(1);
    await restart();
    await broken;

    for (const { cardId, headers, logins } of writers) {
      const card = recordOf(
        (await send(server, { method: 'GET', path: `/api/login-cards/${cardId}`, headers })).body.card,
      );
      // It may be more: a login can be on the disk although its answer was cut off.
      expect(recordOf(card.access).totalLogins).toBeGreaterThanOrEqual(logins);
      expect(recordsOf(card.characters)).toHaveLength(2);
    }
  }
  expect(filesOf(server).filter((file) => file.endsWith('.new'))).toEqual([]);
  // The posts of all rounds are asked for, so one lost in an early round or a later restart is
  // found too.
  for (const post of posts)
    expect((await ask({ method: 'GET', path: `/api/debate-forum/posts/${post}/replies` })).status).toBe(200);
  expect(server.complaints()).toBe('');
});

it('gives way to the server that has its data folder already', async () => {
  // The error has to name the address of the server that is already running.
  await expect(runServer(folder, server.dataFolder)).rejects.toThrow(server.origin);
});
