// The room: the one record that the server sends, the local backend stores and the page draws. Times are
// milliseconds since the epoch.
import type { JsonRecord } from '../base/json.ts';
import type {
  DomainHandState,
  DuelCharacterCard,
  DuelSide,
  HandState,
  InitiativeState,
  KarveltChallengeMode,
  KarveltSlot,
} from '../duel/types.ts';
import type { RoomPhase } from './constants.ts';
import type { OnlineLockedAction } from './locked-action.ts';
import type { OnlineSide, SeatSide } from './sides.ts';

export type RoomMode = '1v1' | '2v2' | 'karvelt';
export type TeamMode = '1v1' | '2v2_tag' | 'karvelt_gauntlet';
export type CompetitionType = 'formal' | 'points';
export type OwnerSide = DuelSide | 'karvelt1';
export type WinnerSide = DuelSide | 'draw' | '';
export type BothSides<Value> = Record<DuelSide, Value>;
export type Plans = BothSides<OnlineLockedAction[]>;
export type KarveltActions = Partial<Record<KarveltSlot, OnlineLockedAction[]>>;

export interface OnlineRoom {
  protocol: string;
  /** From 2 on, plans and discards travel as battle commands. */
  battleApiVersion: number;
  rulesetRevision: string;
  resourceTimingVersion: string;
  roomId: string;
  roomCode: string;
  phase: RoomPhase;
  createdAt: number;
  updatedAt: number;
  /** Rises with every change that anybody can see. */
  revision: number;
  /** Rises when the server starts a battle or settles a turn. */
  battleRevision: number;

  /** The owner of a formal competition holds no seat: this is a spectator's id, and `ownerSide` is left. */
  ownerPlayerId: string;
  ownerSide: OwnerSide;
  seatAssignment: { ownerSide: OwnerSide; version: string };

  mode: RoomMode;
  teamMode: TeamMode;
  /** Empty outside 2v2. */
  teamControlMode: string;
  karveltBattleMode: KarveltChallengeMode | '';

  /** Always five. Outside a boss room the first is a copy of the owner's seat as it was at the beginning. */
  karveltPlayers: OnlinePlayer[];
  /** In a boss room the left one mirrors the owner's seat, and the right one is empty. */
  players: BothSides<OnlinePlayer>;
  spectators: OnlineSpectator[];

  competitionRoom: boolean;
  /** The same under both names. */
  competitionType: CompetitionType | '';
  competitionFormat: CompetitionType | '';
  competitionStarted: boolean;
  competitionName?: string;
  rankedSeasonId: string;
  rankedMatchId: string;
  rankedOpponentType?: 'human' | 'cpu';
  lobbyPublished?: boolean;
  lobbyPublishedAt?: number;
  lobbyPublishedBy?: string;

  /** Repeats the seats' `characterLocked`. */
  readyState: { leftCharacterLocked: boolean; rightCharacterLocked: boolean; karveltLocked: boolean[] };
  /** The turn that is being chosen, from 1. */
  round: number;
  turnState: OnlineTurnState;
  reviewState: OnlineReviewState;
  battleState: OnlineBattleState | null;
  /** Oldest first. */
  logs: OnlineRoomLogEntry[];

  // Only on the copy that is made for one viewer
  viewerSide?: OnlineSide | '';
  privateState?: OnlinePrivateState;
  localPendingLock?: boolean;
}

// Who is in it

export interface SeatCharacter {
  characterId: string;
  characterSnapshot: OnlineCharacterSnapshot | null;
}

export interface SeatCharacters extends SeatCharacter {
  /** Empty outside 2v2. */
  allyCharacterId: string;
  allyCharacterSnapshot: OnlineCharacterSnapshot | null;
}

/** A seat. An empty one has no `playerId`. */
export interface OnlinePlayer extends SeatCharacters {
  side: SeatSide;
  playerId: string;
  displayName: string;
  connected: boolean;
  lastSeenAt: number;
  role: 'owner' | 'guest' | 'challenger' | 'bot';
  characterLocked: boolean;
  actionLocked: boolean;
  competitionIdentity?: OnlineCompetitionIdentity | null;
  preBattleDeclaration?: string;
}

export interface OnlineSpectator {
  playerId: string;
  displayName: string;
  connected: boolean;
  lastSeenAt: number;
  role: 'spectator';
}

/** A character card as it travels. What its sender evaluated comes along unread: whoever fights evaluates again. */
export interface OnlineCharacterSnapshot extends DuelCharacterCard {
  onlineSnapshotVersion?: number;
  duelProfileSnapshot?: unknown;
  onlineResourceSnapshot?: unknown;
  characterCardProfile?: unknown;
}

/** The two of a 2v2 side as one character. */
export interface OnlineTeamCharacter extends OnlineCharacterSnapshot {
  onlineTeamMode: '2v2';
  teamMembers: DuelCharacterCard[];
}

/** What a player says of his login card. The server believes only the card's token. */
export interface OnlineCompetitionIdentity {
  cardId: string;
  competitionId: string;
  seasonId: string;
  competitionName: string;
  serial: number;
  nickname: string;
  group: string;
  stage: string;
  cardType: string;
  credential: string;
  pointsCardType: string;
  rosterComplete: boolean;
  admin: boolean;
}

/** The hand that the server sends to its holder alone. */
export interface OnlinePrivateState {
  side: DuelSide;
  /** Rises only when this hand changes. */
  revision: number;
  handState: HandState;
  domainHandState?: DomainHandState;
}

// The battle

export interface OnlineTurnState {
  turnId: string;
  phase: string;
  actions: Plans;
  /** Repeats the seats' `actionLocked`. */
  locks: BothSides<boolean>;
  result: OnlineTurnResult | null;
  aiStatus: string;
  karveltActions: KarveltActions;
  bossActions: OnlineLockedAction[];
}

export interface OnlineBattleState extends SettlementMarks {
  schema: 'vesk-online-battle-state-v1' | 'vesk-online-karvelt-state-v1';
  battleId: string;
  battleSeed: string;
  round: number;
  mode: RoomMode;
  teamMode: TeamMode;

  // Of a room with two seats
  players?: BothSides<SeatCharacters>;
  teams?: BothSides<(SeatCharacter & { slot: 'main' | 'ally' })[]>;

  // Of a boss room
  karveltBattleMode?: KarveltChallengeMode;
  karveltRoster?: (SeatCharacter & { slot: KarveltSlot; playerId: string; displayName: string })[];
  karveltActions?: KarveltActions;
  /** One list under two names. */
  bossActions?: OnlineLockedAction[];
  morvaneActions?: OnlineLockedAction[];

  /** The battle after `authoritativeTurn`. The room only carries it; the battle that takes it back reads it. */
  resourceState?: JsonRecord;
  authoritativeTurn?: number;
  authoritativeReporterSide?: SeatSide | 'server';
  turnSeed?: string;
}

/** What a server may say of a settlement, on the battle or on the turn. */
export interface SettlementMarks {
  authoritativeResolverSide?: DuelSide | 'server';
  spectatorFrame?: SpectatorFrame;
  stateHash?: string;
  resolutionId?: string;
}

export interface SpectatorFrame {
  frameId: string;
  published: boolean;
  actions?: Plans;
  initiative?: InitiativeState;
}

export interface OnlineResolvedTurn extends SettlementMarks {
  turn: number;
  source: string;
  actions: Plans;
  result: OnlineTurnResult;
  clientLocalResolutionRequired?: boolean;
}

export interface OnlineTurnResult {
  summary: string;
  source?: string;
  actions?: Plans;
  initiative?: InitiativeState;
  winnerHint?: DuelSide;
  leftEffect?: string;
  rightEffect?: string;
  authoritativeResolverSide?: DuelSide | 'server';
  clientLocalResolutionRequired?: boolean;
}

/** What a page tells the room of a turn that it has settled itself. */
export interface TurnStateReport {
  turn: number;
  round: number;
  /** The turn as the page last saw it. A boss room takes no report of another. */
  expectedBattleId: string;
  expectedTurnId: string;
  expectedRound: number;
  side: OnlineSide | '';
  battleSeed: string;
  resolved: boolean;
  winnerSide: WinnerSide;
  summary: string;
  resourceState: object;
  /** As the battle holds them; the room reads them as locked actions. */
  karveltActions: Partial<Record<KarveltSlot, readonly object[]>>;
  bossActions: readonly object[];
  morvaneActions: readonly object[];
}

// After it

export interface OnlineReviewState {
  winnerSide: WinnerSide;
  summary: string;
  rematchVotes: Partial<Record<SeatSide, boolean>>;
  resetVotes: Partial<Record<SeatSide, boolean>>;
  lastAiDebug: JsonRecord | null;
  lastResolvedTurn: OnlineResolvedTurn | null;
  aiBattleSummary: string;
  competitionResult: LockedCompetitionResult | null;
  postBattleComments: Partial<Record<OnlineSide, PostBattleComment>>;
}

export interface CompetitionResultPayload {
  winnerSide: WinnerSide;
  matchId: string;
  competitionType: CompetitionType;
  endingRound: number;
  summary: string;
  aiSummary: string;
  postBattleComment: string;
  reporterSide: OnlineSide;
  reportSource: string;
  resultType: string;
  leftName: string;
  rightName: string;
  endReason: string;
  /** Entries of the battle's resource log, kept for the record. Nothing reads them. */
  turnArchive: unknown[];
}

export interface LockedCompetitionResult extends CompetitionResultPayload {
  locked: true;
  reportedAt: number;
  reporterPlayerId: string;
}

export interface PostBattleComment {
  side: OnlineSide;
  playerId: string;
  text: string;
  at: number;
}

export interface OnlineRoomLogEntry extends RoomLogDetails {
  at: number;
  /** In snake case, such as "player_joined". */
  type: string;
  message: string;
}

export interface RoomLogDetails {
  side?: OnlineSide;
  playerId?: string;
  turn?: number;
  targetSide?: OnlineSide;
  targetPlayerId?: string;
  winnerSide?: WinnerSide;
  existingWinner?: WinnerSide;
  reportedWinner?: WinnerSide;
}
