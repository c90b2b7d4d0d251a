// One seeded room from its making to its result, through the server's operations. After every turn each page must
// have the server's battle, and must have heard nothing that is not his.
import { isDeepStrictEqual } from 'node:util';
import { copyJson, keysOf } from '../../game/base/json.ts';
import { type Random, randomInt, randomPick, randomSample, seededRandom } from '../../game/base/random.ts';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { chooseDuelTactic, selectDuelCard } from '../../game/duel/battle/moves.ts';
import { pickAmongDealtCards } from '../../game/duel/cpu/pick.ts';
import { getDuelSelectedHandActions } from '../../game/duel/field/hands.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import { isPermanentHandCard } from '../../game/duel/hand/state/card-kinds.ts';
import { getActionId } from '../../game/duel/hand-card.ts';
import { getDuelControlledSide, getDuelSideResources } from '../../game/duel/sides.ts';
import { INITIATIVE_INVESTMENTS } from '../../game/duel/tactics/initiative.ts';
import { DUEL_SIDES, type DuelBattle } from '../../game/duel/types.ts';
import { toLockedAction } from '../../game/online/battle/locked-cards.ts';
import { normalizeActionsOrPass } from '../../game/online/locked-action.ts';
import { seatCharacterOf, seatCharacters } from '../../game/online/room/characters.ts';
import { createHall, type Hall, requireRoom } from '../../server/rooms/hall.ts';
import { inventCharacter } from '../duels/invented.ts';
import { ask, command, createVisitor, type Visitor } from './visitor.ts';

/**
 * What is left of a room once it has ended; the battle is the server's own object, not a page's.
 */
export interface PlayedRoom {
  seed: number;
  kind: (typeof KINDS)[number];
  summary: string;
  endReason: string;
  battle: DuelBattle;
  /** Of each turn: the second lock, which settles it, and the poll after it. */
  turns: { milliseconds: number; lockBytes: number; pollBytes: number }[];
}

/**
 * The seed picks the kind by its remainder: seed 7 gives 7 % 4 = 3, a formal room, and seed 8 a
 * plain 1v1 again. Reordering or adding a kind changes what every old seed plays.
 */
const KINDS = ['1v1', '1v1 of own characters', '2v2', 'formal'] as const;
const AT_A_TIME = 4;
/**
 * Late enough for the battle to have a past that a returning page must catch up with. A battle
 * that ends sooner skips this check.
 */
const LATE_TURN = 4;
/** It raises the prices, so a server that forgot it would take other plans than the page. */
const TACTIC = 'assault';

/** Several at a time in one hall, turn about, so that a room which reached into another would show. */
export function* playRooms(seeds: readonly number[]): Generator<PlayedRoom> {
  // The clock stands still at zero, so that no result depends on how fast the machine is.
  const hall = createHall({ now: () => 0, random: Math.random, onResult: () => undefined });
  const waiting = [...seeds];
  const running = new Map<number, Generator<void, PlayedRoom>>();
  while (waiting.length > 0 || running.size > 0) {
    // Fills the free places only: with three rooms running it takes one seed, with four none. The
    // copied hall shares its rooms with the others but has its own seeded random, so its draws do
    // not depend on which rooms run beside it.
    for (const seed of waiting.splice(0, AT_A_TIME - running.size))
      running.set(seed, playRoom({ ...hall, random: seededRandom(`server ${seed}`) }, seed));
    // Each pass moves every running room on by one step. Rooms are yielded as they finish, which
    // need not be the order of the seeds. Deleting the current entry of a Map during the loop is
    // allowed.
    for (const [seed, room] of running) {
      const step = stepOn(room, seed);
      if (!step.done) continue;
      running.delete(seed);
      yield step.value;
    }
  }
}

/**
 * Several rooms are under way at once, so the error must name the seed that failed for it to be
 * played again. The first error is kept as the cause.
 */
function stepOn(room: Generator<void, PlayedRoom>, seed: number) {
  try {
    return room.next();
  } catch (cause) {
    throw new Error(`The room of seed ${seed} broke off: ${String(cause)}`, { cause });
  }
}

/**
 * Pauses once a turn, between the two locks, so other rooms move on while this one is half
 * decided. The first step therefore covers the making of the room and the first lock; each later
 * one settles a turn and goes on to the next first lock, or to the result.
 */
function* playRoom(hall: Hall, seed: number): Generator<void, PlayedRoom> {
  // A stream apart from the server's, so that an extra draw on the server does not shift the
  // players' own draws.
  const random = seededRandom(`players ${seed}`);
  const kind = KINDS[seed % KINDS.length] ?? '1v1';
  const visit = (name: string) => createVisitor(hall, `${name}_of_room_${seed}`);
  const [host, guest, watcher] = [visit('host'), visit('guest'), visit('watcher')];
  const roomId = `ROOM${seed}`;
  const proposed = { roomId, mode: kind === '2v2' ? kind : '1v1', competitionRoom: kind === 'formal' };
  // In a formal room the watcher is the organiser: he makes it here and starts it below. In the
  // other kinds he has no room until he comes to watch.
  ask(kind === 'formal' ? watcher : host, 'createRoom', { room: proposed });
  for (const player of [host, guest]) {
    ask(player, 'joinRoom', {}, roomId);
    const choose = (id: string) => chooseCharacter(`own_${seed}_${id}`, kind, random);
    const name = player === host ? 'host' : 'guest';
    ask(player, 'lockCharacter', { ...seatCharacters(choose(name), choose(`${name}_ally`)) });
  }
  if (kind === 'formal') ask(watcher, 'startCompetitionRoom');
  // The first to lock his character has heard nothing since, so both ask again. That answer gives
  // each page its battle, without which takeTurn throws.
  for (const player of [host, guest]) ask(player, 'getRoom');

  // These are the server's own objects, read again after every turn. The loop relies on the server
  // changing them in place: were the room or the battle replaced, it would look at a stale one.
  const { room, game } = requireRoom(hall, roomId);
  const battle = game?.fight?.battle;
  if (!battle) throw new Error('No battle has begun.');
  const visitors = [host, guest, watcher];
  const turns: PlayedRoom['turns'] = [];
  while (room.phase === 'turn_selecting') {
    if (room.round === LATE_TURN) {
      ask(watcher, 'watchRoom', {}, roomId);
      // Without a battle, the next answer makes ask build a new one and bring it up to date, as on
      // a fresh page.
      delete guest.battle; // he reloads his page
      ask(guest, 'getRoom');
      for (const visitor of [watcher, guest]) assertInStep(visitor, battle);
    }
    const [first, second] = random() < 0.5 ? [host, guest] : [guest, host];
    takeTurn(first, random);
    yield;
    takeTurn(second, random);
    // Taken before the polls, because ask replaces the wire each time. After the loop, first.wire
    // holds his poll, while these still belong to the lock that settled the turn.
    const { milliseconds, sent } = second.wire;
    // A visitor without a room is not there yet and has nothing to compare.
    for (const visitor of visitors.filter(({ room: seen }) => seen)) {
      ask(visitor, 'getRoom');
      assertInStep(visitor, battle);
      assertDiscreet(visitor, visitors, battle);
    }
    // Bytes of UTF-8, not characters: a Chinese character in the text counts as three.
    const [lockBytes, pollBytes] = [Buffer.byteLength(sent), Buffer.byteLength(first.wire.heard)];
    turns.push({ milliseconds, lockBytes, pollBytes });
  }
  const { summary } = room.reviewState;
  // The phase can end without a result in the battle; that counts as a failure, with the room's
  // summary as its message.
  if (!battle.resolved) throw new Error(summary);
  // The hall serves all the seeds of the call, so finished rooms are removed lest they pile up.
  hall.rooms.delete(roomId);
  return { seed, kind, summary, endReason: battle.endReason, battle, turns };
}

/**
 * In 2v2 each fighter has three chances in ten of being invented. The draw for that is made in 2v2
 * only, as the conditions before it decide the other kinds.
 */
function chooseCharacter(ownId: string, kind: PlayedRoom['kind'], random: Random) {
  const isOwn = kind === '1v1 of own characters' || (kind === '2v2' && random() < 0.3);
  return seatCharacterOf(
    isOwn ? inventCharacter(ownId, random) : randomPick(random, getDuelCharacterCards([])),
  );
}

/** By his page's own rules, so the server must take whatever he locks. Now and then he presses at random. */
function takeTurn(player: Visitor, random: Random): void {
  const { battle } = player;
  if (!battle) throw new Error('The page has no battle.');
  const side = getDuelControlledSide(battle);
  const { cards, pendingDiscardCount = 0 } = battle.handState[side];
  const spare = cards.filter((card) => !isPermanentHandCard(card));
  const cardInstanceIds = randomSample(random, spare, spare.length).map((card) => card.cardInstanceId);
  // All the spare cards go in random order, not just as many as are due. The answer updates the
  // same battle object, so the hand read below is the one after the discard.
  if (pendingDiscardCount > 0) command(player, { type: 'discard_cards', cardInstanceIds });

  // Before any card is picked, because the tactic changes the prices by which the picks are
  // judged.
  chooseDuelTactic(battle, TACTIC);
  const held = listHeldCards(battle, side);
  const { actor, opponent } = getDuelSideResources(battle, side);
  // Seven times in ten the computer's own picker plays; otherwise cards are pressed at random,
  // possibly none. An empty hand goes the second way and selects nothing.
  if (held.length > 0 && random() < 0.7)
    pickAmongDealtCards(held, actor, opponent, battle, { difficulty: 'normal' });
  else
    for (const card of randomSample(random, held, randomInt(random, 0, 4)))
      selectDuelCard(battle, { actionId: getActionId(card) });
  const actions = normalizeActionsOrPass(
    getDuelSelectedHandActions(battle, side).map((pick) => toLockedAction(pick, battle)),
    { initiativeInvestment: randomPick(random, INITIATIVE_INVESTMENTS) ?? 0, tacticId: TACTIC },
  );
  command(player, { type: 'lock_actions', actions });
}

/**
 * Compares one group of facts at a time, so the error can name the first that differs and show
 * both versions, the page's first.
 */
function assertInStep({ playerId, battle }: Visitor, servers: DuelBattle): void {
  if (!battle) throw new Error(`${playerId} has no battle.`);
  const [seen, truth] = [factsOf(battle), factsOf(servers)];
  const differs = keysOf(truth).find((name) => !isDeepStrictEqual(seen[name], truth[name]));
  if (differs)
    throw new Error(
      `After round ${servers.round}, ${playerId} has other ${differs}: ${JSON.stringify([seen[differs], truth[differs]])}`,
    );
}

/**
 * Only what both must share, and only within limits: the last 40 statuses of a fighter, the last
 * 60 units and the first 60 entries of each log. A difference beyond those goes unnoticed.
 */
function factsOf(battle: DuelBattle) {
  const fighters = [battle.resourceState.p1, battle.resourceState.p2];
  return copyJson({
    rounds: battle.round,
    winners: battle.winnerSide,
    gauges: fighters.map(({ hp, maxHp, ce, maxCe }) => [hp, maxHp, ce, maxCe]),
    statuses: fighters.map(({ statusEffects }) => statusEffects.slice(-40)),
    units: (battle.battlefieldUnits ?? []).slice(-60),
    domains: [battle.domainProfileStates, battle.domainSubPhase, battle.domainTrialContext],
    log: battle.resourceLog.slice(0, 60).map(({ title, detail }) => [title, detail]),
    events: battle.log.slice(0, 60),
  });
}

/** Neither the seed, nor another's id, nor a card that another has just been dealt. */
function assertDiscreet(visitor: Visitor, everybody: readonly Visitor[], battle: DuelBattle): void {
  // For a watcher neither side is his own, so both hands count as another's.
  const hands = DUEL_SIDES.filter((side) => side !== visitor.room?.viewerSide).flatMap((side) => [
    ...battle.handState[side].cards,
    ...battle.domainHandState[side].cards,
  ]);
  // After round 3 only card ids containing _4_ are secret, since older cards may have been shown
  // by then. The quotation marks make an id match whole: one that ends in _1 is not found inside
  // one that ends in _12.
  const secrets = [
    battle.seed,
    ...everybody.filter((other) => other !== visitor).map(({ playerId }) => playerId),
    ...hands
      .flatMap(({ cardInstanceId = '' }) =>
        cardInstanceId.includes(`_${battle.round + 1}_`) ? cardInstanceId : [],
      )
      .map((id) => `"${id}"`),
  ];
  // The wire keeps the last answer only, so what is searched here is the poll just made.
  const told = secrets.find((secret) => visitor.wire.heard.includes(secret));
  if (told) throw new Error(`After round ${battle.round}, ${visitor.playerId} was told ${told}.`);
}
