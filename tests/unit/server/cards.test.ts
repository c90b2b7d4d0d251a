// What the server grants to a card, and to those who only say that they are one.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { recordOf } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { damageJson } from '../damage.ts';
import { makeAccount, type TestAccount } from './accounts-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;
beforeEach(async () => {
  server = await startServer({ ADMIN_NAME: '看守' });
});
afterEach(() => server.stop());

/**
 * The ids run from c0 upward, so a longer list holds all the characters of a shorter one. The
 * tests of the limits rest on this: sending 41 after 40 adds exactly one newcomer, c40.
 */
const entries = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ card: { characterId: `c${at}`, displayName: `角色${at}` } }));

const askAs = ({ headers }: Pick<TestAccount, 'headers'>, path: string, body?: unknown) =>
  server.ask(path, body, { headers });

/**
 * Keeps the name and value alone, up to the first semicolon, since the attributes behind it have
 * no place in a request. Without a cookie in the response it answers an empty string.
 */
const cookieOf = (response: Response): string => response.headers.get('set-cookie')?.split(';')[0] ?? '';

/**
 * Goes by `fetch` and not by `server.ask`, because the cookie that marks an installation is read
 * from the headers of the response. An empty `cookie` makes the caller a new installation, while
 * passing on the one from an earlier answer makes it the same again.
 */
async function issue(body: object, cookie = '', path = '/api/competition-cards/create') {
  const request = { method: 'POST', body: JSON.stringify(body), headers: { cookie } };
  const response = await fetch(server.origin + path, request);
  const { card, reason } = recordOf(await response.json());
  return { status: response.status, card: recordOf(card), reason, cookie: cookieOf(response) };
}

/**
 * Sends no cookie, so each call counts as another installation and the limit of two season cards
 * does not stop a test that needs twelve of them.
 */
async function seasonCard(): Promise<TestAccount> {
  const { card } = await issue({ competitionId: 'frostrend-season-2', group: '德拉文' });
  return makeAccount(server, { cardId: String(card.cardId) });
}

/**
 * The redirect must not be followed: the cookie is on the first response, and `fetch` would hand
 * over the one behind it.
 */
async function adminCookie(): Promise<string> {
  const { adminEntryPath } = await import('../../../server/admin-session.ts');
  return cookieOf(await fetch(server.origin + adminEntryPath(), { redirect: 'manual' }));
}

test("no token and another card's token gain nothing", async () => {
  const [owner, other] = [await seasonCard(), await seasonCard()];
  const { cardId } = owner;
  const [account, card] = [`/api/login-cards/${cardId}`, `/api/competition-cards/${cardId}`];
  // What the owner sees before the attempts. The last line compares it with what the owner sees
  // after them, so a write that is refused and yet carried out would show.
  const before = await askAs(owner, account);
  const writes = [
    ...['sync', 'login', 'characters/c0', 'characters/c0/assess'].map((path) => `${account}/${path}`),
    ...['draw', 'characters/upsert', 'characters/delete', 'login-check'].map((path) => `${card}/${path}`),
    '/api/competition-cards/register',
    '/api/points-low-score',
  ];
  // One body with the fields of all these routes together. Its revision is the one that a new
  // account has, so that the missing right is what stands in the way and not an outdated number.
  const body = { cardId, drawId: 'd', nickname: '贼', expectedRevision: 1, recordId: 'r', score: 1 };
  for (const asker of [other, { headers: {} }]) {
    expect((await askAs(asker, account)).status).toBe(401);
    for (const path of writes) expect((await askAs(asker, path, body)).status, path).toBe(401);
  }
  // A wrong token is worse than none: with it the card is refused, while a caller without a token
  // gets the public view, which is the id and the score and nothing more.
  expect((await askAs(other, card)).status).toBe(401);
  expect((await server.ask(card)).body).toEqual({ ok: true, card: { cardId, score: 30 } });
  // Creating an account for an id that has one must neither succeed nor give away a secret in the
  // refusal.
  const again = await server.ask('/api/login-cards/create', { cardId });
  expect([again.status, again.body.cardSecret]).toEqual([409, undefined]);
  expect(await askAs(owner, account)).toEqual(before);
});

test('stage, type, score and season are not for a body to claim', async () => {
  const claims = {
    pointsCardType: 'admin',
    stage: '正式赛',
    score: 999,
    points: 999,
    winCount: 9,
    admin: true,
  };
  // What a new card gets whatever its body says: 30 points and no wins, though the claims ask for
  // 999 and 9.
  const granted = {
    cardType: 'pointsCompetition',
    pointsCardType: 'normal',
    stage: '积分赛',
    score: 30,
    winCount: 0,
  };
  expect((await issue({ ...claims, cardType: 'normal' })).card).toMatchObject(granted);
  const joiner = await makeAccount(server);
  const profile = {
    cardId: joiner.cardId,
    nickname: '甲',
    group: '德拉文',
    competitionId: 'frostrend-season-2',
  };
  // The nickname is the caller's to choose, the competition is not: the body asks for the season,
  // and the card ends up in `points-permanent`.
  const { body } = await askAs(joiner, '/api/competition-cards/register', { ...claims, ...profile });
  expect(body.card).toMatchObject({ ...granted, competitionId: 'points-permanent', nickname: '甲' });

  const wish = { competitionId: 'points-v1', competitionName: '霜裂杯', pointsCardType: 'wildcard' };
  const path = '/api/admin/competition-cards/create';
  // The same wish twice. With `admin: true` in the body it gets 401, with the cookie of an
  // administrator it is granted, and the stage then follows without being named.
  expect((await issue({ ...wish, admin: true }, '', path)).status).toBe(401);
  expect((await issue(wish, await adminCookie(), path)).card).toMatchObject({ ...wish, stage: '晋级赛' });
});

test('an installation gets two season cards with an account, also over a restart', async () => {
  const season = (requestId: string) => ({ competitionId: 'frostrend-season-2', requestId });
  const { cookie, card } = await issue(season('1'));
  // A request id that is sent again brings the same card back, so a repeated request uses up
  // nothing.
  expect((await issue(season('1'), cookie)).card.cardId).toBe(card.cardId);
  await makeAccount(server, { cardId: String(card.cardId) });
  // These two cards get no account and therefore do not count. Request 4 still succeeds after
  // them, and its account is the second, which fills the limit for request 5.
  for (const failed of ['2', '3']) expect((await issue(season(failed), cookie)).status).toBe(200);
  const { card: second } = await issue(season('4'), cookie);
  await makeAccount(server, { cardId: String(second.cardId) });
  server = await server.restart();
  expect((await issue(season('5'), cookie)).reason).toBe('season-card-limit-reached');
  // The limit holds for season cards of one installation: another competition stays open to it,
  // and a caller without the cookie starts afresh.
  expect((await issue({ competitionId: 'points-permanent' }, cookie)).status).toBe(200);
  expect((await issue(season('6'))).status).toBe(200);
});

test('sixty draws, each id once, also over a restart', async () => {
  const owner = await seasonCard();
  const draw = (drawId: string) => askAs(owner, `/api/competition-cards/${owner.cardId}/draw`, { drawId });
  // At 60 the ids start again, so d0 to d59 are each sent twice, all at once. A count of 60
  // afterwards shows that the second of a pair was not counted, even where the two overlap.
  await Promise.all(Array.from({ length: 120 }, (_, at) => draw(`d${at % 60}`)));
  server = await server.restart();
  // The card is at its limit here, yet d59 is answered with its draw, because it is a repetition.
  // The new id d60 is what meets the limit.
  expect((await draw('d59')).body).toMatchObject({ card: { drawCount: 60 }, draw: { drawId: 'd59' } });
  expect((await draw('d60')).body.reason).toBe('draw-limit-reached');
});

test.each([
  ['a regular card', () => makeAccount(server), 15],
  ['a season card', seasonCard, 5],
])(
  '%s refuses newcomers beyond its limit, and keeps what an administrator stored',
  async (_, make, limit) => {
    const owner = await make();
    const push = async (expectedRevision: number, count: number, cookie = '') => {
      // The last two fields are claims that must have no effect. Only the cookie lets a caller go
      // beyond the limit.
      const body = { expectedRevision, characters: entries(count), admin: true, adminCharacterLimit: 99 };
      const asker = { headers: { ...owner.headers, cookie } };
      return (await askAs(asker, `/api/login-cards/${owner.cardId}/sync`, body)).status;
    };
    // The order matters, as each accepted push raises the revision by one and a refused one leaves
    // it. The first is refused at 1, so the second still names 1, and the account is then at 2.
    expect([await push(1, limit + 1), await push(1, limit)]).toEqual([422, 200]);
    const write = { entry: { card: { characterId: 'new' } }, expectedCharacterRevision: 0 };
    // The route for a single character must keep the same limit, or a full account could grow one
    // by one.
    expect((await askAs(owner, `/api/login-cards/${owner.cardId}/characters/new`, write)).status).toBe(422);
    const cookie = await adminCookie();
    expect([await push(2, 100, cookie), await push(2, 40, cookie)]).toEqual([422, 200]);
    // Without the cookie again, at revision 3 with 40 characters stored. 41 would add a newcomer
    // and is refused; the same 40 pass, though far beyond the owner's own limit; the repetition
    // names a revision that is now past.
    expect([await push(3, 41), await push(3, 40), await push(3, 40)]).toEqual([422, 200, 409]);
  },
);

test('neither a damaged record nor a damaged request makes the server stumble', async () => {
  const random = seededRandom(17);
  const owners: TestAccount[] = [];
  // The requests of a card in an order that works: the sync stores c0 and c1, which the later ones
  // change, assess and delete.
  const life = ({ cardId }: TestAccount): [string, object][] => [
    [`/api/login-cards/${cardId}/sync`, { expectedRevision: 1, nickname: '阿霜', characters: entries(2) }],
    [`/api/login-cards/${cardId}/characters/c0`, { entry: entries(1)[0], expectedCharacterRevision: 1 }],
    [`/api/login-cards/${cardId}/characters/c0/assess`, { characterId: 'c0' }],
    ['/api/competition-cards/register', { cardId, nickname: '阿霜', group: '德拉文' }],
    [`/api/competition-cards/${cardId}/draw`, { drawId: 'd1' }],
    [`/api/competition-cards/${cardId}/characters/upsert`, { character: entries(1)[0]?.card, drawId: 'd1' }],
    [`/api/competition-cards/${cardId}/characters/delete`, { characterIds: ['c1'] }],
    ['/api/points-low-score', { cardId, recordId: 'r1', score: 12 }],
  ];
  const playAll = async (send: (json: string) => string) => {
    for (const owner of owners)
      for (const [path, body] of life(owner)) {
        const json = send(JSON.stringify(body));
        // A refusal is a fine answer to a damaged request, so anything below 500 passes. The
        // message names the path and the JSON that was sent.
        expect((await askAs(owner, path, json)).status, `${path} ${json}`).toBeLessThan(500);
      }
  };
  while (owners.length < 12) owners.push(await seasonCard());
  // Once undamaged, so that there are records in the tables, and then once more with each body
  // damaged.
  await playAll((json) => json);
  await playAll((json) => damageJson(json, random).json);

  vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  for (const table of ['accounts', 'competition-cards', 'low-scores'])
    for (const name of readdirSync(join(server.dataFolder, table))) {
      const file = join(server.dataFolder, table, name);
      // About six in ten files are damaged, so that the restarted server meets sound and damaged
      // records side by side.
      if (random() < 0.6) writeFileSync(file, damageJson(readFileSync(file, 'utf8'), random).json);
    }
  server = await server.restart();
  await playAll((json) => json);
});

test('an account whose record was damaged is not for the taking', async () => {
  const { cardId } = await seasonCard();
  const folder = join(server.dataFolder, 'accounts');
  // The JSON breaks off before the key, so the content no longer tells whose account it was. The
  // id must count as taken all the same, or anybody could create the account anew and own it.
  for (const name of readdirSync(folder)) writeFileSync(join(folder, name), '{"key":');
  vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  server = await server.restart();
  expect((await server.ask('/api/login-cards/create', { cardId })).status).toBe(409);
});

test('no token is on the disk, and no id names a file', async () => {
  const { token } = await makeAccount(server, { cardId: '../../evil' });
  const folder = join(server.dataFolder, 'accounts');
  const [file = '', ...others] = readdirSync(folder);
  // The name is 64 hexadecimal digits, so no dot or slash of the id `../../evil` gets into the
  // path. The empty rest shows that the account has left one file and no more.
  expect([file, others]).toEqual([expect.stringMatching(/^[0-9a-f]{64}\.json$/), []]);
  expect(readFileSync(join(folder, file), 'utf8')).not.toContain(token);
});
