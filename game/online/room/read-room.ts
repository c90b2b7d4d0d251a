// The door for a room, whichever backend sent it. What is missing takes its default; what nobody reads stays outside.
import { isRecord, type JsonRecord, listOf, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { readFields } from '../../duel/authored.ts';
import { DUEL_SIDES } from '../../duel/types.ts';
import { KARVELT_SLOTS, normalizeKarveltChallengeMode } from '../../gauntlet/challenge.ts';
import { firstText, wholeNumber } from '../../login-card/fields.ts';
import {
  MAX_ONLINE_SPECTATORS,
  ONLINE_PROTOCOL,
  OWNER_SEAT_VERSION,
  R66_RESOURCE_TIMING,
  R66_RULESET_REVISION,
  ROOM_LOG_LIMIT,
} from '../constants.ts';
import { cutText, normalizeRoomId } from '../fields.ts';
import { normalizeSide, readSide } from '../sides.ts';
import type {
  OnlinePlayer,
  OnlineRoom,
  OnlineRoomLogEntry,
  OnlineTurnState,
  OwnerSide,
  RoomMode,
} from '../types.ts';
import {
  normalizeCompetitionType,
  normalizePhase,
  normalizeRoomMode,
  readCompetitionRoom,
  readWinnerSide,
  TEAM_MODES,
} from './kinds.ts';
import { settleRoom } from './phases.ts';
import { readBattleState, readReviewState, readTurnState } from './read-battle.ts';
import { normalizeSpectatorSnapshot, readPlayer, readPrivateState } from './read-seats.ts';

/**
 * The whole room and each of its nested records come in under this type, unchecked until a reader
 * picks a field.
 */
type Sent = Readonly<JsonRecord>;

/** A new record, after the phase step; null for what is no record. */
export function normalizeRoom(value: unknown, now: number): OnlineRoom | null {
  // readRoom demands a record, so the check belongs here. Both ways in return a settled room.
  return isRecord(value) ? readRoom(value, now) : null;
}

/**
 * Mode, round and turn state are worked out before the room literal because several parts depend
 * on them: the mode decides owner, team mode and battle state, the round gives the turn its
 * fallback id, and the turn's locks go into the seats.
 */
export function readRoom(sent: Sent, now: number): OnlineRoom {
  const mode = normalizeRoomMode(sent.mode || sent.teamMode);
  // The id and the code stand in for each other below, so a room that was sent with just one of
  // them has both.
  const roomId = normalizeRoomId(sent.roomId);
  const roomCode = normalizeRoomId(sent.roomCode);
  const round = wholeNumber(sent.round, 1);
  const revision = wholeNumber(sent.revision, 1);
  const turnState = readTurnState(recordOf(sent.turnState), round);
  // Zero counts as missing for updatedAt, which takes now, and for battleRevision, which takes the
  // room revision: revision 7 without a battleRevision gives 7 for both. Spectators are cut to the
  // limit before those without an id are removed, so the list may end up shorter than the limit.
  // readyState starts out unlocked on purpose of reading: the sent flags have already gone into
  // the seats. Logs keep their newest entries.
  const room: OnlineRoom = {
    ...readVersions(sent),
    roomId: roomId || roomCode,
    roomCode: roomCode || roomId,
    phase: normalizePhase(sent.phase),
    createdAt: wholeNumber(sent.createdAt),
    updatedAt: wholeNumber(sent.updatedAt) || now,
    revision,
    battleRevision: wholeNumber(sent.battleRevision) || revision,
    ...readOwner(sent, mode),
    mode,
    teamControlMode: mode === '2v2' ? cutText(32, sent.teamControlMode, 'ai_partner') : '',
    teamMode: TEAM_MODES[mode],
    karveltBattleMode:
      mode === 'karvelt'
        ? normalizeKarveltChallengeMode(sent.karveltBattleMode || sent.challengeMode || sent.battleMode)
        : '',
    karveltPlayers: normalizeKarveltPlayers(sent),
    players: readTwoSeats(sent, turnState),
    ...readCompetition(sent),
    spectators: listOf(sent.spectators)
      .slice(0, MAX_ONLINE_SPECTATORS)
      .map((spectator) => normalizeSpectatorSnapshot(spectator, now))
      .filter(({ playerId }) => playerId),
    readyState: { leftCharacterLocked: false, rightCharacterLocked: false, karveltLocked: [] },
    round,
    turnState,
    reviewState: readReviewState(recordOf(sent.reviewState)),
    battleState: isRecord(sent.battleState) ? readBattleState(sent.battleState, mode) : null,
    logs: recordsOf(sent.logs).slice(-ROOM_LOG_LIMIT).map(readLogEntry),
    ...readFields(sent, ['viewerSide'], readSide),
    ...readFields(sent, ['privateState'], readPrivateState),
  };
  // Settling comes last because it works on the finished room, with seats, locks and phase all in
  // place.
  return settleRoom(room, now);
}

/**
 * Without any protocol the current one is assumed, which gives API version 2. Another protocol
 * without a version gives 1. Below 2 the fallback handed to cutText is false, so such a room is
 * not credited with the current ruleset or timing; values it did send are still used.
 */
function readVersions(sent: Sent) {
  const protocol = firstText(sent.protocol, ONLINE_PROTOCOL);
  const battleApiVersion = wholeNumber(sent.battleApiVersion) || (protocol === ONLINE_PROTOCOL ? 2 : 1);
  const hasCommands = battleApiVersion >= 2;
  return {
    protocol,
    battleApiVersion,
    rulesetRevision: cutText(80, sent.rulesetRevision, hasCommands && R66_RULESET_REVISION),
    resourceTimingVersion: cutText(80, sent.resourceTimingVersion, hasCommands && R66_RESOURCE_TIMING),
  };
}

/**
 * One computed side goes into both ownerSide and seatAssignment, so the two cannot drift apart. In
 * karvelt mode the owner sits in karvelt1, whatever was sent.
 */
function readOwner(sent: Sent, mode: RoomMode) {
  const ownerSide = mode === 'karvelt' ? 'karvelt1' : inferOwnerSide(sent);
  const version = cutText(40, recordOf(sent.seatAssignment).version, OWNER_SEAT_VERSION);
  return {
    ownerPlayerId: cutText(120, sent.ownerPlayerId),
    ownerSide,
    seatAssignment: { ownerSide, version },
  } as const;
}

/**
 * Explicit sides go before any guess, and right is tested before left: ownerSide 'left' with a
 * seatAssignment of 'right' gives 'right'.
 */
function inferOwnerSide({ ownerSide, seatAssignment, ownerPlayerId, players }: Sent): OwnerSide {
  const named = [ownerSide, recordOf(seatAssignment).ownerSide];
  if (named.includes('right')) return 'right';
  if (named.includes('left')) return 'left';
  // With no side named, the owner is looked up in the right seat. The first test matters: when
  // both ids are missing, undefined would equal undefined and put the owner on the right instead
  // of the default left.
  return ownerPlayerId && ownerPlayerId === recordOf(recordOf(players).right).playerId ? 'right' : 'left';
}

/**
 * Outside a competition room the type is empty, even if one was sent. Type and format get the same
 * value, whichever of the two names it came under. The season and match ids also accept other
 * field names, in the order listed.
 */
function readCompetition(sent: Sent) {
  const competitionRoom = readCompetitionRoom(sent);
  const type = competitionRoom
    ? normalizeCompetitionType(sent.competitionType || sent.competitionFormat)
    : '';
  return {
    competitionRoom,
    competitionType: type,
    competitionFormat: type,
    competitionStarted: Boolean(sent.competitionStarted),
    rankedSeasonId: cutText(80, sent.rankedSeasonId, sent.seasonId, sent.competitionSeasonId),
    rankedMatchId: cutText(120, sent.rankedMatchId, sent.matchId),
    ...readFields(sent, ['rankedOpponentType'], (kind) => memberOf(['human', 'cpu'], kind)),
    ...readFields(sent, ['competitionName', 'lobbyPublishedBy'], firstText),
    ...readFields(sent, ['lobbyPublished'], Boolean),
    ...readFields(sent, ['lobbyPublishedAt'], wholeNumber),
  } as const;
}

// A lock stands in two places, and counts when either of them says so.

function normalizeKarveltPlayers({ karveltPlayers, players, readyState }: Sent): OnlinePlayer[] {
  // The result has one seat per slot, in slot order. Later lookups such as seatOf find a seat by
  // its position, so this order must hold. An entry in the list goes before players[slot], which
  // is used only where the list has null or nothing.
  return KARVELT_SLOTS.map((slot, index) => {
    const seat = readPlayer(listOf(karveltPlayers)[index] ?? recordOf(players)[slot], slot);
    // karveltLocked is read by position too: [false, true] locks the second seat. The assignment
    // can set a lock but not clear one.
    seat.characterLocked ||= Boolean(listOf(recordOf(readyState).karveltLocked)[index]);
    return seat;
  });
}

/**
 * Each seat gathers its locks from its own record, from readyState keys such as
 * leftCharacterLocked, and from the turn state. readPlayer returns a new object, so writing to the
 * seat leaves the input alone.
 */
function readTwoSeats({ players, readyState }: Sent, { locks }: OnlineTurnState): OnlineRoom['players'] {
  return recordFor(DUEL_SIDES, (side) => {
    const seat = readPlayer(recordOf(players)[side], side);
    seat.characterLocked ||= Boolean(recordOf(readyState)[`${side}CharacterLocked`]);
    seat.actionLocked ||= locks[side];
    return seat;
  });
}

/**
 * Time, type and message are filled in when missing; the rest depends on the kind of entry and
 * stays optional.
 */
function readLogEntry(sent: Sent): OnlineRoomLogEntry {
  return {
    at: wholeNumber(sent.at),
    type: firstText(sent.type),
    message: firstText(sent.message),
    ...readFields(sent, ['side', 'targetSide'], normalizeSide),
    ...readFields(sent, ['playerId', 'targetPlayerId'], firstText),
    ...readFields(sent, ['turn'], wholeNumber),
    ...readFields(sent, ['winnerSide', 'existingWinner', 'reportedWinner'], readWinnerSide),
  };
}
