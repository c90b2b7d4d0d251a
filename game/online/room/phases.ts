// How a room moves on by itself: the seats say who has locked what, and all else follows from them.
import { recordFor } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { DUEL_SIDES } from '../../duel/types.ts';
import { getKarveltChallengeModeLabel, KARVELT_SLOTS } from '../../gauntlet/challenge.ts';
import { isBotId, type SeatSide } from '../sides.ts';
import type {
  OnlineBattleState,
  OnlineReviewState,
  OnlineRoom,
  OnlineTurnState,
  SeatCharacters,
} from '../types.ts';
import { allyOf, getOnlinePlayerCharacterId, seatCharacters } from './characters.ts';
import { isKarveltRoom } from './kinds.ts';
import { appendLog } from './log.ts';
import { clearPlayerBattleSelection, createEmptyPlayer, putSeat, roleOf, seatOf, seatsOf } from './seats.ts';

/** The last step of every change: what repeats the seats is written anew, and the phase follows. */
export function settleRoom(room: OnlineRoom, now: number): OnlineRoom {
  // Must come first: the phase is judged by turnState.locks, which are copied from the seats here.
  // The other way round, a lock just set would not count until the next change.
  mirrorSeats(room);
  return applyPhaseTransition(room, now);
}

/** A change that is kept, and that those who poll shall notice. */
export function touch(room: OnlineRoom, now: number): OnlineRoom {
  room.revision += 1;
  room.updatedAt = now;
  return room;
}

function applyPhaseTransition(room: OnlineRoom, now: number): OnlineRoom {
  // These three phases are not left from here, whatever the seats say. Something else has to set
  // the phase, as resetRoomToPreparingForNewGame does.
  if (room.phase === 'ended' || room.phase === 'reviewing' || room.phase === 'turn_resolving') return room;
  // A lock that is taken back returns the room to preparing. A room already in turn_selecting does
  // not begin again, but one in battle_starting tries anew at each change, which is how it moves
  // on once competitionStarted is set.
  if (!hasBothLockedCharacters(room)) room.phase = 'preparing';
  else if (room.phase !== 'turn_selecting') beginOrAwaitBattle(room, now);
  // Tests the phase afresh and not as a further else, because the line before may only just have
  // opened the turn.
  if (room.phase === 'turn_selecting' && hasBothLockedActions(room)) room.phase = 'turn_resolving';
  return room;
}

function playerHasRequiredCharacters(room: OnlineRoom, side: SeatSide): boolean {
  const { characterId, allyCharacterId } = seatOf(room, side);
  return characterId !== '' && (room.mode !== '2v2' || allyCharacterId !== '');
}

/** In a boss room: all five, and each another character. */
export function hasBothLockedCharacters(room: OnlineRoom): boolean {
  const seats = seatsOf(room);
  // Two seats with the same character leave four distinct ids for five seats, which fails. Seats
  // still without a character share the id "" and fail in the same way.
  if (isKarveltRoom(room) && distinct(seats.map(getOnlinePlayerCharacterId)).length < seats.length)
    return false;
  return seats.every(
    (seat) => seat.playerId && seat.characterLocked && playerHasRequiredCharacters(room, seat.side),
  );
}

/**
 * Reads the copied locks, not the seats, so the answer is only as fresh as the last mirrorSeats.
 */
export const hasBothLockedActions = ({ turnState: { locks } }: OnlineRoom): boolean =>
  locks.left && locks.right;

/**
 * Made from the round alone: round 3 is turn_3 in every game. A new game starts again at turn_1,
 * so the id does not tell two games apart.
 */
export const turnIdOf = (round: number): string => `turn_${round}`;
export const roomTurnId = (room: OnlineRoom): string => room.turnState.turnId;

/** Forgets both plans and their locks. */
export function openTurn(room: OnlineRoom, round: number): void {
  room.round = round;
  room.turnState = createFreshTurnState(round);
  // mirrorSeats writes the locks from the seats. A flag left standing here would bring the old
  // lock back at the next settleRoom, and two of them would send the room straight on to
  // turn_resolving.
  for (const side of DUEL_SIDES) room.players[side].actionLocked = false;
}

/** The players stay. The bots go, since they could not choose again; their seats can be filled anew. */
export function resetRoomToPreparingForNewGame(room: OnlineRoom): OnlineRoom {
  room.phase = 'preparing';
  // Has to be null, since beginOrAwaitBattle makes a new battle state only where there is none;
  // otherwise the next game would keep the old battle's id and seed.
  room.battleState = null;
  room.reviewState = createFreshReviewState();
  openTurn(room, 1);
  for (const seat of seatsOf(room)) {
    if (isBotId(seat.playerId)) putSeat(room, createEmptyPlayer(seat.side));
    else clearPlayerBattleSelection(seat);
  }
  // Brings the copies in line with the emptied seats. The phase was set above, so no transition is
  // run here.
  mirrorSeats(room);
  return room;
}

/**
 * Builds new lists and records at each call, so no two turns share a plan.
 */
function createFreshTurnState(round: number): OnlineTurnState {
  return {
    turnId: turnIdOf(round),
    phase: 'selecting',
    actions: { left: [], right: [] },
    locks: { left: false, right: false },
    result: null,
    aiStatus: '',
    karveltActions: {},
    bossActions: [],
  };
}

function createFreshReviewState(): OnlineReviewState {
  return {
    winnerSide: '',
    summary: '',
    rematchVotes: {},
    resetVotes: {},
    lastAiDebug: null,
    lastResolvedTurn: null,
    aiBattleSummary: '',
    competitionResult: null,
    postBattleComments: {},
  };
}

export function createBattleSeedState(room: OnlineRoom, now: number): OnlineBattleState {
  const { round, mode, teamMode } = room;
  // Id and seed are the same parts joined differently. For room R1 at time 36, which is "10" in
  // base 36, they are online_R1_10 and online-R1-10; a boss room has karvelt after online. The
  // same room and time give the same seed again.
  const name = ['online', ...(isKarveltRoom(room) ? ['karvelt'] : []), room.roomId, now.toString(36)];
  const head = { battleId: name.join('_'), battleSeed: name.join('-'), round, mode, teamMode };
  if (!isKarveltRoom(room))
    return {
      schema: 'vesk-online-battle-state-v1',
      ...head,
      players: recordFor(DUEL_SIDES, (side) =>
        seatCharacters(room.players[side], allyOf(room.players[side])),
      ),
      teams: recordFor(DUEL_SIDES, (side) => teamOf(room.players[side])),
    };
  return {
    schema: 'vesk-online-karvelt-state-v1',
    ...head,
    karveltBattleMode: room.karveltBattleMode || 'raid',
    karveltRoster: KARVELT_SLOTS.map((slot) => {
      // The roster follows the order of KARVELT_SLOTS, and slots without a character are dropped
      // afterwards, so find a member by its slot and not by its index.
      const { playerId, displayName, characterId, characterSnapshot } = seatOf(room, slot);
      return { slot, playerId, displayName, characterId, characterSnapshot };
    }).filter(({ characterId }) => characterId),
  };
}

function teamOf(seat: SeatCharacters) {
  const { characterId, characterSnapshot } = seat;
  // A place without a character is left out, so a team outside 2v2 has the main member alone.
  return [
    { slot: 'main' as const, characterId, characterSnapshot },
    { slot: 'ally' as const, ...allyOf(seat) },
  ].filter((member) => member.characterId);
}

function beginOrAwaitBattle(room: OnlineRoom, now: number): void {
  // A points competition is created as started and passes by. A formal one can come here at
  // several changes while it waits; appendLog drops the repeated message.
  if (room.competitionRoom && !room.competitionStarted) {
    room.phase = 'battle_starting';
    appendLog(room, { type: 'competition_ready', message: '双方选手已锁定，等待房主点击开赛。' }, now);
    return;
  }
  room.phase = 'turn_selecting';
  // An existing battle state is kept; only a missing one is made, from the characters locked at
  // this moment.
  room.battleState ??= createBattleSeedState(room, now);
  const message = isKarveltRoom(room)
    ? `五名卡维特挑战者已锁定，进入${getKarveltChallengeModeLabel(room.karveltBattleMode)}阶段。`
    : '双方角色已锁定，进入对战阶段。';
  appendLog(room, { type: 'battle_started', message }, now);
}

/**
 * Rewrites what only repeats the seats: roles, readyState and the turn's locks. A change made
 * directly to one of these is lost at the next call, so change the seat instead.
 */
function mirrorSeats(room: OnlineRoom): void {
  for (const seat of [...room.karveltPlayers, room.players.left, room.players.right])
    seat.role = roleOf(seat.side, room.ownerSide);
  // In a boss room players.left is a fresh copy of the karvelt1 seat and the right one is empty.
  // This must happen before left and right are taken out below, since the locks are read from
  // them.
  if (isKarveltRoom(room))
    room.players = { left: { ...seatOf(room, 'karvelt1'), side: 'left' }, right: createEmptyPlayer('right') };
  const { left, right } = room.players;
  // Called with the main character alone, seatCharacters empties the ally's fields, so an ally
  // sent to a room that is not 2v2 does not stay. Object.assign changes the seat in place and
  // leaves its other fields.
  if (room.mode !== '2v2') for (const seat of [left, right]) Object.assign(seat, seatCharacters(seat));
  room.readyState = {
    leftCharacterLocked: left.characterLocked,
    rightCharacterLocked: right.characterLocked,
    karveltLocked: room.karveltPlayers.map(({ characterLocked }) => characterLocked),
  };
  room.turnState.locks = { left: left.actionLocked, right: right.actionLocked };
}
