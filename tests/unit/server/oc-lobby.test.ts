// What the lobby's server grants to a designer, to a challenger, and to those who send by hand.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { damageJson } from '../damage.ts';
import { makeAccount, type TestAccount } from './accounts-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

const CASHIER = {
  characterId: 'cashier',
  displayName: '收银员',
  visibleGrade: 'grade2',
  baseStats: { cursedEnergy: 'B', control: 'B', efficiency: 'B', body: 'B', martial: 'B', talent: 'B' },
  loadout: ['小票'],
  customHandCards: [{ id: 'refund', name: '概不退换', damage: 40, tags: ['攻击'] }],
};

let server: TestServer;
let owner: TestAccount;
let rival: TestAccount;
let ocId: string;
// Every test starts with a fresh server, one published character and a rival who holds a character
// to challenge with. The owner's card id is written into the published character on purpose, so
// that a later test can look for it in what others are told.
beforeEach(async () => {
  server = await startServer();
  owner = await makeAccount(server, { nickname: '末班车' });
  rival = await makeAccount(server, {
    characters: [{ card: { characterId: 'guard', displayName: '门卫' } }],
  });
  ocId = String((await publish({ ...CASHIER, __loginCardOwnerId: owner.cardId })).ocId);
});
afterEach(() => server.stop());

/**
 * Null stands for a visitor without a login card: the request then goes out with no login headers.
 */
const ask = (who: TestAccount | null, method: string, path: string, body?: unknown) =>
  server.ask(`/api/${path}`, body, { method, headers: who?.headers ?? {} });
const publish = async (character: unknown) =>
  recordOf((await ask(owner, 'POST', 'oc-characters/publish', { character, story: '夜班。' })).body.item);
const detail = async (who: TestAccount | null = null) =>
  recordOf((await ask(who, 'GET', `oc-characters/${ocId}`)).body.item);
const namesAt = async (path: string) =>
  recordsOf((await ask(null, 'GET', path)).body.items).map((item) => item.characterName);

/**
 * Makes the challenge at once and returns its two later steps, each bound to the address of that
 * challenge. The sender defaults to the maker, but a test can pass somebody else to see the step
 * refused.
 */
async function challenge(who: TestAccount, attackerCharacterId: string) {
  const { body } = await ask(who, 'POST', 'oc-challenges', { attackerCharacterId, defenderOcId: ocId });
  const address = `oc-challenges/${recordOf(body.challenge).challengeId}`;
  return {
    start: (by = who) => ask(by, 'POST', `${address}/start`, {}),
    settle: (winnerSide: string, by = who) => ask(by, 'POST', `${address}/settle`, { winnerSide }),
  };
}

/**
 * Rewrites each row of one table directly in the data folder, keeping its key and laying the
 * changes over the row. The test that uses it restarts the server afterwards, so that the server
 * reads the changed files.
 */
function changeStored(table: string, changes: object): void {
  const folder = join(server.dataFolder, table);
  for (const file of readdirSync(folder)) {
    const { key, row } = JSON.parse(readFileSync(join(folder, file), 'utf8'));
    writeFileSync(join(folder, file), JSON.stringify({ key, row: { ...row, ...changes } }));
  }
}

test('a character is evaluated here, and keeps its id and likes when published again, also over a restart', async () => {
  const { powerScore } = await detail();
  await ask(rival, 'POST', `oc-reactions/story/${ocId}/like`);
  // The sent scores of 12 must have no effect: the power score read after the restart has to equal
  // the one from the first publication.
  await publish({ ...CASHIER, powerScore: 12, debugManualCombatScore: 12 });
  changeStored('oc-characters', { powerScore: 3.1 }); // as earlier servers kept it
  server = await server.restart();
  expect(await detail(rival)).toMatchObject({
    powerScore,
    gradeLabel: '二级',
    designerNickname: '末班车',
    revision: 2,
    metrics: { ocScore: 1, storyLikes: 1 },
    viewer: { canEdit: false, characterLiked: false, storyLiked: true },
  });
  // Shows that the score does follow the character's own figures. Without this, a constant score
  // would pass the comparison above.
  const stronger = await publish({ ...CASHIER, baseStats: { ...CASHIER.baseStats, body: 'SSS' } });
  expect(stronger.powerScore).toBeGreaterThan(Number(powerScore));
});

test('only a first like scores, and the lists go by their figure, then by age', async () => {
  await publish({ ...CASHIER, characterId: 'new', displayName: '新人' });
  const like = async (method: string) =>
    (await ask(rival, method, `oc-reactions/character/${ocId}/like`)).body.reaction;
  // The design score stays when a like is withdrawn, so liking again must not add a second point:
  // after like, unlike and like it is still 1, while the count of likes goes back to 0 in between.
  expect(await like('POST')).toMatchObject({ active: true, scoreAwarded: true });
  expect(await like('DELETE')).toMatchObject({ active: false, item: { metrics: { characterLikes: 0 } } });
  expect(await like('POST')).toMatchObject({ scoreAwarded: false, item: { metrics: { ocScore: 1 } } });
  expect(await namesAt('oc-characters?sort=recent')).toEqual(['新人', '收银员']);
  expect(await namesAt('oc-rankings?category=likes')).toEqual(['收银员', '新人']);
  // Neither character has been challenged, so the figures are equal and the younger one comes
  // first. In the list by likes the figures are 1 and 0, which puts the older one first.
  expect(await namesAt('oc-rankings?category=challenges&limit=1')).toEqual(['新人']);
});

test('a character that is taken back leaves the lists, and what was said of it leaves the disk', async () => {
  const isOnDisk = (words: string) =>
    readdirSync(server.dataFolder, { recursive: true, encoding: 'utf8' })
      .filter((name) => name.endsWith('.json'))
      .some((name) => readFileSync(join(server.dataFolder, name), 'utf8').includes(words));
  await ask(rival, 'POST', `oc-comments/story/${ocId}`, { body: '好看' });
  // Proves that the search finds the words while they are stored; otherwise its false after the
  // deletion would mean nothing.
  expect(isOnDisk('好看')).toBe(true);
  await ask(owner, 'DELETE', `oc-characters/${ocId}`);
  expect([await namesAt('oc-characters?sort=recent'), isOnDisk('好看')]).toEqual([[], false]);
});

test('what is sent by hand is refused', async () => {
  const { body } = await ask(rival, 'POST', `oc-comments/story/${ocId}`, { body: '好看' });
  // Each row holds the expected status and then the arguments of ask in their order. The long
  // inputs lie well or just past what is taken: 17 cards, 121 characters of message and 20,001 of
  // story.
  const refused: [number, ...Parameters<typeof ask>][] = [
    [401, null, 'POST', 'oc-characters/publish', { character: CASHIER }],
    [422, owner, 'POST', 'oc-characters/publish', { character: { displayName: '无号' } }],
    [422, owner, 'POST', 'oc-characters/publish', { character: { characterId: '无名' } }],
    [
      422,
      owner,
      'POST',
      'oc-characters/publish',
      { character: { ...CASHIER, customHandCards: Array(17).fill({}) } },
    ],
    [422, owner, 'POST', 'oc-characters/publish', { character: CASHIER, challengeMessage: '长'.repeat(121) }],
    [403, rival, 'PUT', `oc-characters/${ocId}/story`, { story: '改' }],
    [422, owner, 'PUT', `oc-characters/${ocId}/story`, { story: '长'.repeat(20_001) }],
    [403, rival, 'DELETE', `oc-characters/${ocId}`],
    [403, owner, 'POST', `oc-reactions/character/${ocId}/like`],
    [404, rival, 'POST', `oc-reactions/grade/${ocId}/like`],
    [422, rival, 'POST', `oc-comments/story/${ocId}`, { body: ' ' }],
    [403, owner, 'DELETE', `oc-comments/${recordOf(body.comment).commentId}`],
    [422, rival, 'POST', 'oc-challenges', { attackerCharacterId: 'cashier', defenderOcId: ocId }],
  ];
  // The path is given as the message, so a failing row can be told from the others.
  for (const [status, ...request] of refused) expect((await ask(...request)).status, request[2]).toBe(status);
});

test('a challenge is frozen when it is made, belongs to its maker, and counts once', async () => {
  const { start, settle } = await challenge(rival, 'guard');
  // The rename comes after the challenge was made and before it starts, so the snapshot checked
  // below must still carry the old name.
  await publish({ ...CASHIER, displayName: '改了名' });
  expect((await settle('right')).status).toBe(409);
  expect((await start(owner)).status).toBe(403);
  const { body } = await start();
  expect(body.challenge).toMatchObject({
    attackerSnapshot: { displayName: '门卫' },
    defenderSnapshot: { displayName: '收银员', customHandCards: [{ name: '概不退换' }] },
  });
  expect(JSON.stringify(body)).not.toContain(owner.cardId);
  expect((await settle('right', owner)).status).toBe(403);
  expect((await settle('nobody')).status).toBe(422);
  // Both settlements are sent at once, so the second can arrive while the first is still being
  // handled. The two must add one challenge and one defence win.
  await Promise.all([settle('right'), settle('right')]);

  // The rival's win as challenger adds a challenge but no defence win. The owner's challenge to
  // the own character is answered with 200 but adds nothing, so three settled challenges give 2
  // challenges and 1 defence win.
  for (const [who, id, winner] of [
    [rival, 'guard', 'left'],
    [owner, 'cashier', 'right'],
  ] as const) {
    const next = await challenge(who, id);
    await next.start();
    expect((await next.settle(winner)).status).toBe(200);
  }
  expect((await detail()).metrics).toMatchObject({ challenges: 2, defenseWins: 1, ocScore: 1 });
});

test('published again without its texts, a character keeps them, and only its designer asks for it by its own id', async () => {
  await ask(owner, 'POST', 'oc-characters/publish', { character: CASHIER, challengeMessage: '请出示小票。' });
  const askOwn = async (who: TestAccount) => (await ask(who, 'GET', 'oc-characters/own/cashier')).body.item;
  expect(await askOwn(owner)).toMatchObject({ story: '夜班。', challengeMessage: '请出示小票。' });
  expect(await askOwn(rival)).toBeUndefined();
  // A text that is sent replaces the stored one, and a text that is left out stays. Here the story
  // is sent and the challenge message is not.
  await ask(owner, 'POST', 'oc-characters/publish', { character: CASHIER, story: '' });
  expect(await detail()).toMatchObject({ story: '', challengeMessage: '请出示小票。' });
});

test('a damaged character is published or refused, and never breaks the server', async () => {
  // The fixed seed damages the character in the same hundred ways on every run, so a failure can
  // be repeated.
  const random = seededRandom('lobby');
  for (let trial = 0; trial < 100; trial++) {
    const { json, how } = damageJson(JSON.stringify(CASHIER), random);
    // The body is put together as text because the damaged part may no longer be valid JSON, and
    // stringifying it would hide that.
    const { status } = await ask(owner, 'POST', 'oc-characters/publish', `{"character":${json}}`);
    expect([200, 422], how).toContain(status);
  }
});
