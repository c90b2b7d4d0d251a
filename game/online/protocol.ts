// What is said at the room endpoint: one request, one answer.
import { isRecord, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { distinct, memberOf } from '../base/lists.ts';
import { firstText, wholeNumber } from '../login-card/fields.ts';
import type { RoomPhase } from './constants.ts';
import { cutText, normalizeRoomId, normalizeStringArray } from './fields.ts';
import { normalizeActions, type OnlineLockedAction } from './locked-action.ts';
import { type OnlineSide, readSide } from './sides.ts';
import type { OnlinePrivateState, OnlineRoom } from './types.ts';

/**
 * Fixes the words spoken at the room endpoint: the operations, the server's capabilities, and the
 * shapes of requests, answers and battle commands. A body goes through readRequestEnvelope, which
 * leaves the payload as an unchecked record; readBattleCommand is the stricter reader for a value
 * that should be a battle command. Both give undefined for an operation or type they do not know,
 * and otherwise bring the fields into shape without refusing any. The operation and capability
 * types are drawn from the lists, so a name added to a list widens its type as well.
 */
const ROOM_OPERATIONS = [
  'ping',
  'createRoom',
  'joinRoom',
  'watchRoom',
  'getRoom',
  'selectCharacter',
  'lockCharacter',
  'unlockCharacter',
  'lockTurn',
  'battleCommand',
  'unlockTurn',
  'resolveTurnIfReady',
  'reportTurnState',
  'fillKarveltBots',
  'startCompetitionRoom',
  'reportCompetitionBattleResult',
  'rematch',
  'resetToPreparing',
  'kickPlayer',
  'leaveRoom',
  'listLobbyRooms',
  'publishRoomToLobby',
] as const;
export type RoomOperation = (typeof ROOM_OPERATIONS)[number];

/** The page plays with no server that denies one of these, or both kinds of serialization. */
export const REQUIRED_CAPABILITIES = [
  'serverAuthoritativeDirectV36',
  'serverGeneratedTurnSeed',
  'seedCommitReveal',
  'turnTokenRequired',
  'duplicateRequestReceipts',
  'karveltOwnerAuthoritativeState',
  'karveltReportTurnToken',
  'permanentPointsSeason',
  'registeredPointsCardVerification',
  'authoritativePointsCharacterSnapshots',
  'serverAutoPointsSettlement',
  'recoverablePointsSettlementQueue',
  'pointsApiHttpsProxy',
  'pointsSettlementTokenConfigured',
  'openFormalRoomCreation',
  'competitionRoomOpenAccess',
] as const;
export const SERIALIZATION_CAPABILITIES = ['durableRoomSerialization', 'localProcessSerialization'] as const;
/**
 * Not among the required ones, so a reader has to ask for these separately before relying on
 * ranked play.
 */
export const RANKED_CAPABILITIES = ['rankedMatchmaking', 'rankedCpuPlanner'] as const;
export type ServerCapability = (
  | typeof REQUIRED_CAPABILITIES
  | typeof SERIALIZATION_CAPABILITIES
  | typeof RANKED_CAPABILITIES
)[number];

/**
 * Used for the envelope and for the command alike, so an id that is sent in both is cut at the
 * same place and the two can still be compared.
 */
export const REQUEST_ID_LIMIT = 160;

export interface OnlineRequestEnvelope {
  protocol: string;
  operation: RoomOperation;
  requestId: string;
  roomId: string;
  playerId: string;
  /** A claim. The seat is the one that holds `playerId`. */
  side: OnlineSide | '';
  /**
   * Only known to be a record; an operation that takes something from it must read each member
   * itself.
   */
  payload: JsonRecord;
  siteVersion: string;
  sentAt: number;
}

/** The answer to every operation but `ping` and `listLobbyRooms`. */
export interface OnlineRoomReply {
  ok: true;
  room: OnlineRoom;
  side: OnlineSide | '';
  privateState?: OnlinePrivateState;
}

export interface OnlineServerPing {
  ok: boolean;
  protocol: string;
  workerBuildVersion: string;
  /**
   * A server may leave a capability out, so undefined has to be handled as well as false.
   */
  capabilities: Partial<Record<ServerCapability, boolean>>;
  aiConfigured?: boolean;
  aiModel?: string;
}

export interface LobbyRoomEntry {
  roomId: string;
  roomCode: string;
  phase: RoomPhase;
  competitionName: string;
  ownerName: string;
  playerCount: number;
  capacity: number;
  publishedAt: number;
}

/**
 * The type tells which list is present: actions with lock_actions, cardInstanceIds with
 * discard_cards. The head is the same for both.
 */
export type OnlineBattleCommand = CommandHead &
  (
    | { type: 'lock_actions'; actions: OnlineLockedAction[] }
    | { type: 'discard_cards'; cardInstanceIds: string[] }
  );

/** The turn as its sender last saw it. A retry of a command keeps the `requestId`. */
export interface CommandHead {
  requestId: string;
  turnId: string;
  expectedRound: number;
  expectedRevision: number;
  expectedBattleRevision: number;
}

/** Nothing for a body that names no operation. */
export function readRequestEnvelope(body: unknown): OnlineRequestEnvelope | undefined {
  const sent = recordOf(body);
  const operation = memberOf(ROOM_OPERATIONS, sent.operation);
  return (
    operation && {
      protocol: firstText(sent.protocol),
      operation,
      requestId: cutText(REQUEST_ID_LIMIT, sent.requestId),
      roomId: normalizeRoomId(sent.roomId),
      playerId: cutText(120, sent.playerId),
      side: readSide(sent.side),
      payload: isRecord(sent.payload) ? sent.payload : {},
      siteVersion: firstText(sent.siteVersion),
      sentAt: wholeNumber(sent.sentAt),
    }
  );
}

export function readBattleCommand(value: unknown): OnlineBattleCommand | undefined {
  const sent = recordOf(value);
  // Read before the type is known, since both kinds carry it. Nothing is compared here: whether
  // the expected round and revisions still fit the room is for the caller to decide.
  const head: CommandHead = {
    requestId: cutText(REQUEST_ID_LIMIT, sent.requestId),
    turnId: firstText(sent.turnId),
    expectedRound: wholeNumber(sent.expectedRound),
    expectedRevision: wholeNumber(sent.expectedRevision),
    expectedBattleRevision: wholeNumber(sent.expectedBattleRevision),
  };
  if (sent.type === 'lock_actions')
    return { type: sent.type, ...head, actions: normalizeActions(sent.actions) };
  // Any other type makes the whole command undefined, so a caller cannot end up with a head that
  // has nothing to do.
  if (sent.type !== 'discard_cards') return undefined;
  // The list's own length goes along as the second argument, so no fixed number of cards is set
  // here. Repeats are then dropped: ["a", "b", "a"] names two cards, and no card is named for
  // discarding twice.
  const named = listOf(sent.cardInstanceIds);
  return { type: sent.type, ...head, cardInstanceIds: distinct(normalizeStringArray(named, named.length)) };
}
