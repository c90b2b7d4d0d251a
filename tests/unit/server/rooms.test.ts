// The room endpoint as a stranger's program could use it: what it tells, and what it believes.
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { REQUIRED_CAPABILITIES } from '../../../game/online/protocol.ts';
import { readRoom } from '../../../game/online/room/read-room.ts';
import { findSeat } from '../../../game/online/room/seats.ts';
import { normalizePlayableOnlineSide, otherSide } from '../../../game/online/sides.ts';
import type { Hall } from '../../../server/rooms/hall.ts';
import { build, HERO } from '../authoring/pool-card/workbench.ts';
import { makeAccount } from './accounts-fixture.ts';
import {
  fightToTheEnd,
  type Heard,
  OFFICIAL_IDS,
  type Player,
  playerAt,
  ROOM,
  startBattle,
  UNEVEN_IDS,
} from './rooms-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

/**
 * One server and one hall serve all tests here, so a room left behind would meet the next test
 * under the same code. The hall is the server's own, which lets a test look into a running battle
 * or change it.
 */
let server: TestServer;
let hall: Hall;
let host: Player;
let guest: Player;
let watcher: Player;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T00:00:00Z') });
  server = await startServer();
  // The hall is loaded after the server has started. At the top of the file only its type is
  // imported, which loads nothing.
  ({ hall } = await import('../../../server/rooms/route.ts'));
  host = playerAt(server, 'player_host');
  guest = playerAt(server, 'player_guest');
  watcher = playerAt(server, 'spectator_one');
});
afterAll(async () => {
  vi.useRealTimers();
  await server.stop();
});
beforeEach(({ task }) => {
  // Seeding by the test's name gives each test its own fixed chance, whatever ran before it and in
  // whatever order.
  hall.random = seededRandom(task.name);
});
// A room that nobody asks for goes, and frees its code for the next test.
afterEach(() => letPass(120 * 60));

/**
 * Moves the faked date and fires no timer. The server notices the passed time when it next looks
 * at the clock.
 */
const letPass = (seconds: number): void => void vi.setSystemTime(Date.now() + seconds * 1000);
const POINTS = { competitionRoom: true, competitionType: 'points' };
/**
 * Gives an empty list to whoever is shown no private state, such as a spectator.
 */
const handOf = ({ privateState }: Heard) => privateState?.handState.cards ?? [];
const seatOf = ({ room }: Heard, { playerId }: Player) => findSeat(room, playerId);
const refusalOf = ({ status, code }: Heard) => [status, code];

/**
 * A player who sends a login card with every request. The card is returned along with the player,
 * so that a test can look up its points or search an answer for its id.
 */
async function withCard(playerId: string, wishes: Parameters<typeof makeAccount>[1] = {}) {
  const card = await makeAccount(server, wishes);
  return { ...playerAt(server, playerId, card.headers), card };
}

/**
 * Tries the hand from the first card on until the server accepts one, since not every card can be
 * played at every moment. The forged fields are laid over the card's entry, and an accepted lock
 * is returned with the card that it was made for.
 */
async function lockFirstCard(player: Player, forged: object = {}) {
  for (const card of handOf(await player.ask('getRoom'))) {
    const actions = [{ cardInstanceId: card.cardInstanceId, ...forged }];
    const heard = await player.command({ type: 'lock_actions', actions });
    if (heard.ok) return { card, heard };
  }
  throw new Error('No card could be locked.');
}

it('answers the handshake, and refuses in a form that the page can tell apart', async () => {
  const { body } = await server.ask('/online-room', { operation: 'ping' });
  for (const flag of REQUIRED_CAPABILITIES) expect(recordOf(body.capabilities)[flag]).toBe(true);
  expect(await host.ask('getRoom')).toMatchObject({
    status: 404,
    code: 'ROOM_NOT_FOUND',
    error: '房间不存在。',
  });
  expect((await host.ask('dance')).status).toBe(400);
  expect((await playerAt(server, 'BOT_1').create()).status).toBe(400);

  await host.create();
  // The code is taken by the host's room, so the guest's room must get another one of six
  // characters.
  expect((await guest.create()).room.roomId).toMatch(/^(?!ROOM42)\w{6}$/);
  for (const operation of ['lockTurn', 'unlockTurn', 'unlockCharacter', 'resolveTurnIfReady'])
    expect((await host.ask(operation)).status).toBe(400);
  // A minute short of two hours the room is still there. After two full hours without a request it
  // is gone and its code is free.
  letPass(119 * 60);
  expect((await host.ask('getRoom')).ok).toBe(true);
  letPass(120 * 60);
  expect((await host.ask('getRoom')).status).toBe(404);
});

describe('a battle that the server settles', () => {
  it('plays a turn once both have locked, and spends the played card', async () => {
    const start = await startBattle(host, guest);
    const { card } = await lockFirstCard(host);
    // One player's lock raises the room's revision, so that pages notice it, but leaves the
    // battle's revision and the other's private state as they were. If it raised the battle's too,
    // the other's command, made for the same turn, would be refused as out of date.
    const waiting = await guest.ask('getRoom');
    expect(waiting.room.revision).toBeGreaterThan(start.room.revision);
    expect([waiting.room.battleRevision, waiting.privateState]).toEqual([
      start.room.battleRevision,
      start.privateState,
    ]);

    const { room, privateState } = await guest.pass({ requestId: 'lost' });
    expect(room).toMatchObject({
      phase: 'turn_selecting',
      round: 2,
      battleRevision: start.room.battleRevision + 1,
      turnState: { turnId: 'turn_2', locks: { left: false, right: false } },
      battleState: { authoritativeTurn: 1, resourceState: { round: 1 } },
      reviewState: { lastResolvedTurn: { turn: 1, source: 'server' } },
    });
    expect(privateState?.revision).toBe((start.privateState?.revision ?? 0) + 1);
    // Reads the answer with the room reader that the game has for it, to prove that what is sent
    // can also be read back.
    expect(readRoom({ ...room }, 0)).toMatchObject({
      phase: room.phase,
      battleState: { authoritativeTurn: 1 },
    });
    const log = JSON.stringify(
      recordsOf(room.battleState?.resourceState?.resourceLog).map(({ title }) => title),
    );
    // Both players get the same log, so its titles have to speak of left and right. Words for me
    // and you would be wrong for one of them.
    expect([/[左右]方手法/.test(log), /我方|对方|对手|你/.test(log)]).toEqual([true, false]);
    const kept = handOf(await host.ask('getRoom')).map(({ cardInstanceId }) => cardInstanceId);
    // A played card leaves the hand unless it is marked as permanently retained, so the
    // expectation follows that mark.
    expect(kept.includes(card.cardInstanceId)).toBe(card.retainedPermanent === true);

    // The answer was lost: the same request locks no second turn, and another for that turn is stale.
    expect((await guest.pass({ requestId: 'lost' })).room).toEqual(room);
    expect(refusalOf(await guest.pass({ turnId: 'turn_1', expectedRound: 1 }))).toEqual([409, 'STALE_TURN']);
    // Turn and round are the present ones here, so the battle's revision alone causes the refusal.
    // The given fields replace those that the command fills in from the room.
    expect(refusalOf(await guest.pass({ expectedBattleRevision: 1 }))).toEqual([
      409,
      'BATTLE_REVISION_CONFLICT',
    ]);
  });

  // As a borrowed technique does that runs out in the right seat's deal.
  it("takes the left seat's cards though the laid-out ones have been cleared", async () => {
    const { side } = await startBattle(host, guest);
    const cleared = { actionChoices: [], handCandidates: [], domainHandCandidates: [] };
    // Changes the battle that the server is running, not a copy that was sent out. The lock below
    // must then find the left seat's cards without these lists.
    Object.assign(hall.rooms.get(ROOM)?.game?.fight?.battle ?? {}, cleared);
    // The battle's start is answered to the guest, so the side is the guest's. If that is left the
    // guest locks, otherwise the host.
    const { heard } = await lockFirstCard(side === 'left' ? guest : host);
    expect(heard.room.turnState.locks.left).toBe(true);
  });

  it('takes no card from too full a hand, but makes it fit when its holder stands by', async () => {
    await startBattle(host, guest);
    await host.pass();
    await guest.pass();
    // Each pass through the loop settles a turn, and the next deal overfills the hands again. So
    // both seats are tried, each as the first to lock.
    for (const [first, second] of [
      [host, guest],
      [guest, host],
    ] as const) {
      const before = await first.ask('getRoom');
      expect(before.privateState?.handState.pendingDiscardCount).toBeGreaterThan(0);
      const actions = [{ cardInstanceId: handOf(before)[0]?.cardInstanceId }];
      expect((await first.command({ type: 'lock_actions', actions })).status).toBe(422);
      // A refused lock must leave no trace. The same question gets the very same answer as before.
      expect(await first.ask('getRoom')).toEqual(before);
      expect((await first.pass()).privateState?.handState.pendingDiscardCount).toBe(0);
      await second.pass();
    }
  });

  it('takes discards in quick succession, but none too many and none after a lock', async () => {
    let heard = await startBattle(host, guest);
    // Standing by makes the hands grow, and the turns are repeated until at least three cards are
    // too many. With fewer, the burst of discards below would prove little.
    while ((heard.privateState?.handState.pendingDiscardCount ?? 0) < 3) {
      await host.pass();
      heard = await guest.pass();
    }
    const pending = heard.privateState?.handState.pendingDiscardCount ?? 0;
    const hosts = await host.pass();
    const discard = (player: Player, cardInstanceId?: string) =>
      player.command({ type: 'discard_cards', cardInstanceIds: [cardInstanceId] });
    expect((await discard(host, handOf(hosts)[0]?.cardInstanceId)).status).toBe(422);
    // One discard is sent for every card of the hand, all at once. The server must take as many as
    // are pending and refuse the rest: with 3 pending, a hand of n cards ends at n - 3.
    await Promise.all(handOf(heard).map(({ cardInstanceId }) => discard(guest, cardInstanceId)));
    expect(handOf(await guest.ask('getRoom'))).toHaveLength(handOf(heard).length - pending);
    // The host has locked already, so neither the own late discard nor the guest's may change that
    // hand.
    expect((await host.ask('getRoom')).privateState).toEqual(hosts.privateState);
  });

  it('gives a rematch another seed, and hands that count on', async () => {
    await startBattle(host, guest);
    const first = await fightToTheEnd(host, guest);
    expect(first.room.reviewState.summary).toMatch(/获胜/);
    expect(first.room.round).toBe(first.room.battleState?.authoritativeTurn);
    expect((await guest.ask('rematch')).privateState).toBeUndefined();
    await guest.ask('lockCharacter', { characterId: OFFICIAL_IDS[2] });
    const { room, privateState } = await host.ask('lockCharacter', { characterId: OFFICIAL_IDS[3] });
    expect(room).toMatchObject({ phase: 'turn_selecting', round: 1 });
    expect(room.battleState?.battleSeed).not.toBe(first.room.battleState?.battleSeed);
    // The private revision counts on past the old battle. If it began again at 1, a page that
    // compares revisions could take the new hand for an old one.
    expect(privateState?.revision).toBeGreaterThan(first.room.revision);
  });

  it('keeps of a decided battle what a page still reads, and only that it is closed once all have left', async () => {
    await startBattle(host, guest);
    await guest.pass({ requestId: 'lost' });
    const { room } = await fightToTheEnd(host, guest);
    // The running fight is dropped once the battle is decided, while the battle state in the room
    // stays for the review. A repeat of an old request is therefore still answered with that state
    // 29 minutes later.
    expect(hall.rooms.get(ROOM)?.game).not.toHaveProperty('fight');
    letPass(29 * 60);
    expect((await guest.pass({ requestId: 'lost' })).room.battleState).toEqual(room.battleState);

    await guest.ask('leaveRoom');
    expect((await host.ask('getRoom')).room).toMatchObject({ phase: 'ended', battleState: null });
    await host.ask('leaveRoom');
    // A closed room is kept for a far shorter time than an open one. After nine minutes it still
    // says that it is closed, and ten minutes later it is gone.
    letPass(9 * 60);
    expect((await host.ask('getRoom')).room.phase).toBe('ended');
    expect((await watcher.ask('joinRoom')).error).toBe('房间已关闭，请让对方再开一间。');
    letPass(10 * 60);
    expect((await host.ask('getRoom')).status).toBe(404);
  });

  it('resets the room when its owner kicks from the review, and tells the kicked who was meant', async () => {
    const { side: targetSide } = await startBattle(host, guest);
    await fightToTheEnd(host, guest);
    expect((await host.ask('kickPlayer', { targetSide })).room.battleState).toBeNull();
    // The kicked guest has no side any more, so the last log entry has to name the player. It
    // carries the guest's own id in the answer to the guest, which lets the page tell who was
    // meant.
    const { side, room } = await guest.ask('getRoom');
    expect([side, room.logs.at(-1)?.targetPlayerId]).toEqual(['', guest.playerId]);
  });
});

describe('the wire', () => {
  it("holds no other's id, card, hand or unsettled plan", async () => {
    // The card id is put in at two places, the seat's identity and the character's owner field, so
    // that both have to be kept from the others.
    const competitionIdentity = { cardId: 'the-hosts-card' };
    const characterSnapshot = { ...build(HERO), __loginCardOwnerId: 'the-hosts-card' };
    await host.create({ players: { left: { playerId: host.playerId, competitionIdentity } } });
    await guest.ask('joinRoom');
    await watcher.ask('watchRoom');
    await host.ask('lockCharacter', { characterId: characterSnapshot.characterId, characterSnapshot });
    await guest.ask('lockCharacter', { characterId: OFFICIAL_IDS[1] });
    await host.pass();
    await guest.pass();
    const hosts = await host.ask('getRoom');
    // The hand is too full to play from after the idle turns. Discards are tried for every card,
    // and those beyond the needed number are refused.
    for (const { cardInstanceId } of handOf(hosts))
      await host.command({ type: 'discard_cards', cardInstanceIds: [cardInstanceId] });
    const { heard } = await lockFirstCard(host);
    // The host does see the own card id, which proves that the server kept it. Without this, its
    // absence from the other answers would show nothing.
    expect(JSON.stringify(heard)).toContain('the-hosts-card');

    // The quotes around a card's id keep it from being found inside a longer id that merely
    // contains it.
    const secrets = [
      host.playerId,
      'the-hosts-card',
      ...handOf(heard).map((card) => `"${card.cardInstanceId}"`),
    ];
    for (const other of [guest, watcher, playerAt(server, 'stranger'), playerAt(server, '')]) {
      // Each of the others claims the host's side, which must open nothing. That a side has locked
      // is no secret; what it has locked is.
      const told = await other.ask('getRoom', {}, { side: hosts.side });
      expect(secrets.filter((secret) => JSON.stringify(told).includes(secret))).toEqual([]);
      expect(Object.values(told.room.turnState.locks)).toContain(true);
    }
    // Nor does the plan come out when the room ends before it is played.
    const left = await guest.ask('leaveRoom');
    expect(left.room.turnState.actions).toEqual({ left: [], right: [] });
    // An alias is the same in every place, and opens nothing.
    const alias = left.room.ownerPlayerId;
    expect(findSeat(left.room, alias)?.side).toBe(hosts.side);
    // Whoever uses the alias as a player id gets the answer of an outsider, without a hand.
    expect(await playerAt(server, alias).ask('getRoom')).not.toHaveProperty('privateState');
  });

  it('shows no roll from which a later one follows', async () => {
    await startBattle(host, guest);
    const battle = hall.rooms.get(ROOM)?.game?.fight?.battle;
    // Collects every value from which the battle draws its chance. After a settled turn none of
    // the former values may remain, and the present seed must not stand in the answer.
    const chance = () => [battle?.onlineBattleSeed, battle?.seed, battle?.dealRng];
    const before = chance();
    await host.pass();
    const told = JSON.stringify(await guest.pass());
    expect(chance().filter((source) => before.includes(source))).toEqual([]);
    expect(told).not.toContain(battle?.onlineBattleSeed);
  });

  it('is light: a room is packed, and a spectator who has it already gets none', async () => {
    await startBattle(host, guest);
    const body = JSON.stringify({ operation: 'getRoom', roomId: ROOM, playerId: host.playerId });
    const poll = async (accepted: string) => {
      // The first value refuses Brotli and offers nothing else, so the answer comes unpacked and
      // serves as the measure for the other two.
      const headers = { 'Accept-Encoding': accepted };
      const answer = await fetch(`${server.origin}/online-room`, { method: 'POST', headers, body });
      // Fetch unpacks the text, while the content length still counts the bytes that were sent. So
      // equal texts can be compared and the sizes still differ.
      return { bytes: Number(answer.headers.get('content-length')), json: await answer.text() };
    };
    const [plain, gzip, brotli] = [await poll('br;q=0'), await poll('gzip'), await poll('gzip, br')];
    expect([gzip.json === plain.json, brotli.json === plain.json]).toEqual([true, true]);
    expect(gzip.bytes).toBeLessThan(plain.bytes / 5);
    expect(brotli.bytes).toBeLessThan(plain.bytes / 10);

    const known = { knownRevision: (await watcher.ask('watchRoom')).room.revision };
    expect(await watcher.ask('getRoom', known)).toEqual({
      status: 200,
      ok: true,
      notModified: true,
      side: 'spectator',
    });
    // A player gets the full answer even with a known revision. The short one is for spectators,
    // and for them it ends as soon as a lock raises the revision.
    expect(await host.ask('getRoom', known)).toHaveProperty('privateState');
    await host.pass();
    expect(await watcher.ask('getRoom', known)).toHaveProperty('room');
  });

  it('leaves no answer in memory for the spectators who have come and gone', async () => {
    await startBattle(host, guest);
    for (let visit = 0; visit < 20; visit++) await playerAt(server, `spectator_${visit}`).ask('watchRoom');
    // Twenty spectators have asked by now. If an answer were kept for each of them, the number
    // would be at least 20.
    expect(hall.rooms.get(ROOM)?.told.size).toBeLessThan(5);
  });

  it('believes no side, card, cost, state or result', async () => {
    const { side: guestSide, room: before } = await startBattle(host, guest);
    const [guestsCard] = handOf(await guest.ask('getRoom'));
    const lockOf = (entry: object) => ({ type: 'lock_actions', actions: [entry] });
    // The 403 answers refuse the sender, and the 422 answers refuse what was sent. The two false
    // sides change nothing: the player id decides the seat, so the host still counts as the host
    // and does not hold the guest's card.
    const refused = [
      await watcher.command(lockOf({ actionId: 'online_pass_turn' }), { side: guestSide }),
      await host.command(lockOf({ cardInstanceId: guestsCard?.cardInstanceId }), { side: guestSide }),
      await host.command(lockOf({ actionId: 'meteor', action: { id: 'meteor', damage: 9999 } })),
      await host.ask('reportTurnState', { turn: 1, resolved: true, resourceState: { p2: { hp: 0 } } }),
      await host.ask('reportCompetitionBattleResult', { winnerSide: 'left', serverAuthoritative: true }),
      await guest.ask('resetToPreparing', {}, { side: before.ownerSide }),
    ];
    expect(refused.map(({ status }) => status)).toEqual([403, 422, 422, 403, 422, 403]);
    expect((await guest.ask('getRoom')).room).toEqual(before);

    // The card is real, so the lock is taken, but the locked action must come from the server's
    // own hand. The odd digits are easy to find if any of the forged numbers slips through.
    const { card, heard } = await lockFirstCard(host, { ceCost: -987654, action: { damage: 987654 } });
    const [locked] = Object.values(heard.room.turnState.actions).flat();
    expect(locked?.action.id).toBe(card.actionId);
    const actions = [{ actionId: 'online_pass_turn', action: { damage: 987654 } }];
    expect(JSON.stringify(await guest.pass({ actions }))).not.toContain('987654');
  });

  it('believes no snapshot of a shipped character, and no gauges of an own one', async () => {
    await host.create({ phase: 'reviewing', round: 9, reviewState: { winnerSide: 'left' } });
    // Selecting does not lock, so one player can try one character after another in the same room.
    // The result is the snapshot as the server has put it into the seat.
    const choose = async (characterId: string | undefined, characterSnapshot?: object) =>
      seatOf(await host.ask('selectCharacter', { characterId, characterSnapshot }), host)?.characterSnapshot;
    const gauges = { hp: 9e6, maxHp: 9e6, ce: 9e6, maxCe: 9e6, onlineResourceSnapshot: { hp: 9e6 } };
    expect(await choose(OFFICIAL_IDS[0], { ...build(HERO), ...gauges })).toEqual(
      await choose(OFFICIAL_IDS[0]),
    );
    const own = await choose('mine', { ...build(HERO), ...gauges });
    expect(own).toMatchObject({ characterId: 'mine', displayName: build(HERO).displayName });
    // JSON writes 9e6 as 9000000, so this finds a forged gauge in whatever field it might have
    // been kept.
    expect(JSON.stringify(own)).not.toContain('9000000');
    const endless = await choose('mine', { ...build(HERO), displayName: '（'.repeat(9000) });
    expect(endless?.displayName).toHaveLength(80);
    // The size may come from a long text, from very many cards or from one huge card. Each is
    // refused, while an overlong name alone is cut to 80 characters.
    for (const characterSnapshot of [
      { notes: '长'.repeat(600_000) },
      { customHandCards: Array(4000).fill({}) },
      { customHandCards: [{ name: '长'.repeat(600_000) }] },
    ])
      expect(
        refusalOf(await host.ask('selectCharacter', { characterId: 'giant', characterSnapshot })),
      ).toEqual([422, 'CHARACTER_TOO_LARGE']);
    expect((await host.ask('lockCharacter', { characterId: 'nobody' })).error).toBe('角色不存在。');
    // The phase, round and winner that were sent along with the creation have been ignored, and
    // the refused choices have not moved the room on.
    expect((await host.ask('getRoom')).room).toMatchObject({ phase: 'preparing', round: 1 });
  });
});

describe('a competition', () => {
  it('waits for its watching owner, cannot be begun again, and takes only comments', async () => {
    // The owner only watches here, so locking both characters does not begin the battle. It waits
    // for the owner's start, and a player who asks for it is refused.
    await watcher.create({ competitionRoom: true });
    for (const [place, player] of [host, guest].entries()) {
      await player.ask('joinRoom');
      const giant = { customHandCards: [{ name: '灭世', power: { attack: 99999 } }] };
      const chosen = await player.ask('selectCharacter', { characterId: 'giant', characterSnapshot: giant });
      expect(refusalOf(chosen)).toEqual([422, 'CHARACTER_NOT_RANKED']);
      await player.ask('lockCharacter', {
        characterId: UNEVEN_IDS[place],
        preBattleDeclaration: '<b>来</b>',
      });
    }
    expect((await host.ask('startCompetitionRoom')).status).toBe(403);
    expect((await watcher.ask('startCompetitionRoom')).room.phase).toBe('turn_selecting');
    expect((await guest.ask('rematch')).status).toBe(422);

    const { competitionResult } = (await fightToTheEnd(host, guest)).room.reviewState;
    expect(competitionResult).toMatchObject({ locked: true, reportSource: 'server' });
    // A report after the end is taken for its comment alone. The winner that it names changes
    // nothing in the result.
    await guest.ask('reportCompetitionBattleResult', { winnerSide: 'draw', postBattleComment: '再来' });
    const told = await watcher.ask('getRoom');
    expect(told.room.reviewState).toMatchObject({
      competitionResult,
      postBattleComments: { right: { text: '再来' } },
    });
    expect(JSON.stringify(told)).not.toContain(guest.playerId);
  });

  it('for points seats each card once, with a character that it holds and that passes', async () => {
    // The character is stored on the card but too strong for points. So the two refusals below
    // have different grounds: giant does not pass, and unstored is not held at all, even with a
    // harmless snapshot.
    const giant = { ...build(HERO, 'giant'), customHandCards: [{ name: '灭世', power: { attack: 99999 } }] };
    const owner = await withCard('player_a', {
      nickname: '甲',
      characters: [{ card: build(HERO) }, { card: giant }],
    });
    expect((await host.create(POINTS)).status).toBe(401);
    expect(seatOf(await owner.create(POINTS), owner)?.displayName).toBe('甲');
    expect((await guest.ask('joinRoom')).status).toBe(401);
    // Another player id with the same card is still the same card, so it gets no second seat.
    expect((await playerAt(server, 'player_b', owner.card.headers).ask('joinRoom')).status).toBe(403);
    for (const characterId of ['giant', 'unstored'])
      expect((await owner.ask('lockCharacter', { characterId, characterSnapshot: build(HERO) })).status).toBe(
        422,
      );
    const { characterId, displayName } = build(HERO);
    const locked = await owner.ask('lockCharacter', {
      characterId,
      characterSnapshot: { displayName: '伪' },
    });
    // The character comes from the card's storage, so a snapshot sent with another name has no
    // effect.
    expect(seatOf(locked, owner)?.characterSnapshot?.displayName).toBe(displayName);

    expect((await guest.ask('publishRoomToLobby', { published: true })).status).toBe(403);
    await owner.ask('publishRoomToLobby', { published: true });
    expect(await guest.ask('listLobbyRooms')).toMatchObject({
      rooms: [{ roomId: ROOM, ownerName: '甲', playerCount: 1 }],
    });
    expect(JSON.stringify(await guest.ask('getRoom'))).not.toMatch(
      new RegExp(`player_a|${owner.card.cardId}`),
    );
    await owner.ask('leaveRoom');
    expect(await guest.ask('listLobbyRooms')).toMatchObject({ rooms: [] });
    expect(refusalOf(await guest.ask('joinRoom'))).toEqual([422, 'WRONG_PHASE']);
  });

  it('for points fields a character as it was judged, whatever else is written on it', async () => {
    const honest = build(HERO);
    const [sweep, guard] = honest.customHandCards;
    const withCards = (...customHandCards: unknown[]) => ({ ...honest, customHandCards });
    // Stores the given card on a new account and locks it in a new points room. The two hours come
    // first because each round uses the same room code. The result is the refusal's code, or the
    // character as it was seated.
    const fielded = async (card: object) => {
      letPass(120 * 60);
      const owner = await withCard('player_a', { characters: [{ card }] });
      await owner.create(POINTS);
      const heard = await owner.ask('lockCharacter', { characterId: honest.characterId });
      return heard.code ?? seatOf(heard, owner)?.characterSnapshot;
    };
    const asJudged = await fielded(honest);
    expect(asJudged).toMatchObject({ customHandCards: honest.customHandCards, baseStats: honest.baseStats });
    // None of these changes is refused, but none reaches the battle either: each must be fielded
    // exactly like the honest character.
    for (const forged of [
      { ...honest, debugManualCombatUnit: 1e6, debugManualCombatScore: 12 },
      { ...honest, baseStats: { ...honest.baseStats, efficiency: 'ex' } },
      withCards({ ...sweep, scaling: { baseDamageMultiplier: 1000 } }, guard),
      withCards(sweep, { ...guard, effect: { ...guard?.effect, healing: 9999 } }),
    ])
      expect(await fielded(forged)).toEqual(asJudged);
    // In the first case a small attack stands beside a huge damage. In the second the strong card
    // is the seventeenth, behind sixteen idle ones. Neither may hide it from the judgement.
    for (const forged of [
      withCards({ ...sweep, power: { attack: 1 }, effect: { damage: 99999 } }),
      withCards(...Array.from({ length: 16 }, (_, id) => ({ id: `idle-${id}` })), { damage: 99999 }),
    ])
      expect(await fielded(forged)).toBe('CHARACTER_NOT_RANKED');
  });

  it.each(['competition-cards', 'points-days'])(
    'for points is booked once, though late, when %s cannot be written',
    async (table) => {
      const { findStanding } = await import('../../../server/accounts/standings.ts');
      const { todayOf } = await import('../../../server/rooms/booking.ts');
      const [winner, leaver] = [await withCard('player_a'), await withCard('player_b')];
      const folder = join(server.dataFolder, table);
      await startBattle(winner, leaver, POINTS);
      const booked = () =>
        [winner, leaver].flatMap(({ card: { cardId } }) => [
          findStanding(cardId)?.score,
          todayOf(cardId, Date.now()).gain,
        ]);
      expect(booked()).toEqual([undefined, 0, undefined, 0]);

      vi.spyOn(process.stderr, 'write').mockReturnValue(true);
      // The folder may not exist yet, and renaming needs one. It is set aside with its contents
      // and a file takes its place, so writes to this table fail until it is put back.
      mkdirSync(folder, { recursive: true });
      renameSync(folder, `${folder}.away`);
      writeFileSync(folder, 'no folder');
      // The battle must end for both players although the booking fails, and the room must go on
      // answering.
      expect((await leaver.ask('leaveRoom')).room.phase).toBe('reviewing');
      expect((await winner.ask('getRoom')).ok).toBe(true);
      rmSync(folder);
      renameSync(`${folder}.away`, folder);
      for (const player of [winner, leaver]) await player.ask('getRoom');
      // Both players ask again after the folder is back, yet the result counts once. From 30
      // points the winner gains 4 and stands at 34; the leaver loses 6 and stands at 24, with no
      // gain for the day.
      expect(booked()).toEqual([34, 4, 24, 0]);
      vi.restoreAllMocks();
    },
  );

  it('for points is lost by three minutes of silence, and is played once', async () => {
    const [stayer, silent] = [await withCard('player_a'), await withCard('player_b')];
    const { side } = await startBattle(stayer, silent, POINTS);
    const targetSide = normalizePlayableOnlineSide(side) || 'left';
    // Tells during the battle whether the other player counts as connected, and after it the
    // phase. So a forfeit that comes too early would show as a phase instead of false.
    const seesHim = async () => {
      const { phase, players } = (await stayer.ask('getRoom')).room;
      return phase === 'turn_selecting' ? players[targetSide].connected : phase;
    };
    // The server was held up itself, and has heard nobody.
    letPass(3600);
    expect(await seesHim()).toBe(false);
    await silent.ask('getRoom');
    expect(await seesHim()).toBe(true);

    // The silence is counted from the last request: 150 and 29 seconds make 179, which is not
    // enough, and one more second makes the full three minutes.
    letPass(150);
    expect(await seesHim()).toBe(false);
    letPass(29);
    expect(await seesHim()).toBe(false);
    letPass(1);
    const { room } = await stayer.ask('getRoom');
    expect(room.reviewState.competitionResult).toMatchObject({
      winnerSide: otherSide(targetSide),
      endReason: 'forfeit',
    });
    for (const operation of ['rematch', 'resetToPreparing', 'kickPlayer'])
      expect((await stayer.ask(operation, { targetSide })).status).toBe(403);
    expect((await silent.ask('leaveRoom')).room.phase).toBe('reviewing');

    expect((await stayer.ask('leaveRoom')).room.phase).toBe('reviewing');
    // Both have left but the review is still shown in the answers to them. A second later the room
    // is closed, and joining again finds it ended.
    letPass(1);
    for (const player of [stayer, silent]) expect((await player.ask('joinRoom')).room.phase).toBe('ended');
    expect((await stayer.ask('rematch')).status).toBe(403);
  });

  it('against the CPU finds its plan locked in every turn', async () => {
    const { openRankedRoom } = await import('../../../server/rooms/ranked.ts');
    const { admitCharacter } = await import('../../../server/rooms/characters.ts');
    await host.create(); // the first room opens the documents
    const entrants = [host.playerId, 'bot_cpu'].map((playerId, place) => ({
      playerId,
      cardId: '',
      character: admitCharacter({ characterId: OFFICIAL_IDS[place] ?? '', characterSnapshot: null }),
    }));
    const results: unknown[] = [];
    // Replaces the hall's result handler, so the result is collected here and not booked.
    vi.spyOn(hall, 'onResult').mockImplementation((result) => void results.push(result));
    const room = openRankedRoom(hall, { matchId: 'match', opponentType: 'cpu', entrants });
    const player = playerAt(server, host.playerId, {}, room.roomId);
    // The room is the server's live object, so its phase changes while the loop runs. Each pass
    // must settle a turn by itself, which it can do only if the CPU's plan is already locked.
    while (room.phase === 'turn_selecting') expect((await player.pass()).ok).toBe(true);
    const winnerSide = findSeat(room, 'bot_cpu')?.side;
    expect((await player.ask('leaveRoom')).room.phase).toBe('reviewing');
    letPass(1);
    expect((await player.ask('getRoom')).room).toMatchObject({ phase: 'ended', battleState: null });
    // Standing by to the end is a defeat but no forfeit, and the result is told once although the
    // room is asked again later.
    expect(results).toMatchObject([{ winnerSide, isForPoints: true, isForfeit: false }]);
    vi.restoreAllMocks();
  });
});

it('gives two cards ten credits each for a battle fought to its end', async () => {
  const { creditsOf } = await import('../../../server/ai/ledger.ts');
  const [one, other] = [await withCard('player_a'), await withCard('player_b')];
  const credits = () => [one, other].map(({ card }) => creditsOf(card.cardId, Date.now()));
  // The first battle ends by leaving, and in the second one card plays against itself under
  // another player id. After both, each card stands at 10. The battle that two cards fight to the
  // end lifts each to 20.
  await startBattle(one, other, POINTS);
  await other.ask('leaveRoom');
  letPass(120 * 60);
  await startBattle(one, playerAt(server, 'player_c', one.card.headers));
  await fightToTheEnd(one, playerAt(server, 'player_c'));
  expect(credits()).toEqual([10, 10]);

  letPass(120 * 60);
  await startBattle(one, other);
  await fightToTheEnd(one, other);
  // A further request to the decided room must not hand out the credits again.
  await watcher.ask('watchRoom');
  expect(credits()).toEqual([20, 20]);
});

it("keeps a boss room's turns as its owner reports them", async () => {
  await host.create({ mode: 'karvelt', karveltBattleMode: 'wheel' });
  await guest.ask('joinRoom');
  await host.ask('lockCharacter', { characterId: OFFICIAL_IDS[0] });
  // The same character cannot be locked by two players in this kind of room, so the guest has to
  // take another.
  expect((await guest.ask('lockCharacter', { characterId: OFFICIAL_IDS[0] })).status).toBe(400);
  await guest.ask('lockCharacter', { characterId: OFFICIAL_IDS[1] });
  const botPlayers = [2, 3, 4, 5].map((seat) => ({
    side: `karvelt${seat}`,
    playerId: 'smuggled',
    characterId: OFFICIAL_IDS[seat],
  }));
  expect((await guest.ask('fillKarveltBots', { botPlayers })).status).toBe(403);
  const { room } = await host.ask('fillKarveltBots', { botPlayers });
  // Compares the first part of each id. The host sees the own id, an alias for the guest, and ids
  // that the server gave to the bots in place of the smuggled ones.
  const kinds = room.battleState?.karveltRoster?.map(({ playerId }) => playerId.split('_')[0]);
  expect(kinds).toEqual(['player', 'other', 'bot', 'bot', 'bot']);

  const resourceState = { p1: { hp: 7 }, karveltPrivateRuntimeState: { hand: 'x'.repeat(200_000) } };
  const expected = {
    expectedBattleId: room.battleState?.battleId,
    expectedTurnId: 'turn_1',
    expectedRound: 1,
  };
  const report = { turn: 1, resourceState, ...expected };
  // The guest's report moves nothing on, although it names the first side. The owner's counts even
  // under another side, because the sender decides and not the named side.
  expect((await guest.ask('reportTurnState', report, { side: 'karvelt1' })).room.round).toBe(1);
  const owners = await host.ask('reportTurnState', report, { side: 'karvelt2' });
  expect(owners.room).toMatchObject({ round: 2, battleState: { resourceState } });
  // The private part of the reported state, here 200,000 characters long, goes back to the owner
  // but not to the guest.
  expect((await guest.ask('getRoom')).room.battleState?.resourceState).toEqual({ p1: { hp: 7 } });
  expect(refusalOf(await host.ask('reportTurnState', report))).toEqual([409, 'STALE_TURN']);
  // Turns come as reports in this room, so a battle command is refused.
  expect((await host.pass()).status).toBe(400);
});

it('voids a battle whose rules throw, and tells of no result', async () => {
  const logged = vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  const told = vi.spyOn(hall, 'onResult');
  await startBattle(await withCard(host.playerId), await withCard(guest.playerId), POINTS);
  // Takes from the running battle something that its rules need, so that settling the next turn
  // throws.
  Object.assign(hall.rooms.get(ROOM)?.game?.fight?.battle ?? {}, { operations: null });
  await host.pass();
  const { room } = await guest.pass();
  expect(room).toMatchObject({
    phase: 'reviewing',
    reviewState: { winnerSide: 'draw', summary: '结算出错，本局作废。' },
  });
  // One line is logged and no result is handed on, so this draw brings neither card any points.
  expect([logged.mock.calls.length, told.mock.calls.length]).toEqual([1, 0]);
  vi.restoreAllMocks();
});
