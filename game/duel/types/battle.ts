// The live battle. Its `round` counts the rounds played, so the turn being played is `round + 1`. Apart from its
// chance and its clock it is plain JSON, because online rooms send it.
import type { Random } from '../../base/random.ts';
import type { OnlinePlanEntry } from '../round/online-plan.ts';
import type { DuelTacticId } from '../tactics/tactics.ts';
import type {
  AbilityFields,
  AtomicFields,
  CounterState,
  CpuFields,
  DamageFields,
  DomainFields,
  DuelActionContext,
  DuelCharacterProfile,
  DuelRandomLogEntry,
  DuelResourceLogEntry,
  DuelResourceState,
  DuelSide,
  HandFields,
  KarveltGauntlet,
  MiracleHuntSettings,
  PerSide,
  RoundFields,
  SettlementFields,
  SpecialBlowFields,
  TechniqueFields,
  UnitFields,
} from '../types.ts';

/** Each subject declares the fields that it writes beside its own records; optional ones join when first needed. */
export interface DuelBattle
  extends BattleChance,
    OnlineFields,
    RoomFollowingFields,
    AbilityFields,
    AtomicFields,
    CpuFields,
    DamageFields,
    DomainFields,
    HandFields,
    RoundFields,
    SettlementFields,
    SpecialBlowFields,
    TechniqueFields,
    UnitFields {
  /** New at every start, also where the seed is shared. */
  battleId: string;
  left: DuelCharacterProfile;
  right: DuelCharacterProfile;
  round: number;
  /** From the first card of a turn until its round is closed: what the log tells belongs to it. */
  turnUnderWay?: number | undefined;

  /** Of the left side, and of the right one. */
  selectedTactic: DuelTacticId;
  opponentTactic: DuelTacticId;

  resourceState: DuelResourceState;
  /** The two lists of `resourceState` themselves, not copies. */
  resourceLog: DuelResourceLogEntry[];
  residualLog: DuelResourceLogEntry[];
  counterState?: CounterState;
  actionContext: PerSide<DuelActionContext> | null;

  /** One line for the player, shown in the hand area. */
  actionUiMessage: string;
  /** What the expedition or the lobby attached to the battle that it started. */
  activityContext: DuelActivityContext | null;
  karveltGauntlet?: KarveltGauntlet;
  /** Says for a few seconds which challenger has taken the field. */
  karveltSwapNotice?: { text: string; createdAt: number; expiresAt: number } | undefined;
  /** The player has left it: it stays on the page, but no longer fills the screen. */
  focusModeDismissed?: boolean;
  /** What a spectator is shown of both hands: the cards that were locked last. */
  spectatorActions?: PerSide<OnlinePlanEntry[]>;
}

/** No rule asks the platform for a chance or for the time: the same start and the same moves give the same duel. */
export interface BattleChance {
  seed: string;
  /** Rolls and round events. */
  rng: Random;
  /** What only colours a deal. It is kept apart so that dealing never shifts the rolls of `rng`. */
  dealRng: Random;
  /** Milliseconds since the epoch. */
  now: () => number;
  randomLog: DuelRandomLogEntry[];
  /** How often an online battle has drawn under each label. */
  onlineRandomCounters?: Record<string, number>;
  /** A label for the duel, made of its seed and its `operations`. */
  replayKey: string;
  operations: string[];
}

export interface OnlineFields {
  mode: 'solo' | 'online';
  onlineRoomId: string;
  /** With it, every draw is a hash that all peers work out alike. */
  onlineBattleSeed: string;
  /** Where the viewer stands; empty in a solo duel. */
  onlinePlayerSide: DuelSide | 'spectator' | '';
  onlineSpectator: boolean;
}

/** What a battle remembers of its room, so that nothing is taken over or told twice. */
interface RoomFollowingFields {
  onlineLastRoomRuntimeSyncKey?: string;
  onlinePrivateHandSignature?: string;
  /** The turn of the last record that was taken back, and its seed. */
  onlineAuthoritativeTurnApplied?: number;
  onlineAuthoritativeTurnSeed?: string;
  /** A boss room is still running and this page is not its owner's: no end check of its own may end the battle. */
  onlineWaitsForOwner?: boolean;
  /** Whose player has not been heard of for a while. */
  onlineAbsentSides?: readonly DuelSide[];
  /** Nobody else plays a boss room's battle. */
  onlineOwnerIsAway?: boolean;
  /** Both as "room:turn": the turns that are in the battle, and those whose cards have left the hand. */
  onlineAppliedTurns?: string[];
  onlineHandConsumption?: string[];
  onlineLastAuthoritativeReportKey?: string;
  onlineCompetitionResultReported?: boolean;
  onlineCompetitionPostCommentAsked?: boolean;
  /** Kept for whoever looks for a fault. */
  onlineTurnStateReportError?: string;
  onlineCounterStateError?: string;
}

/** The duel reads little of it; whoever starts such battles extends this record with the rest. */
export interface DuelActivityContext {
  /** "velin" for the expedition, "oc-challenge" for the lobby. */
  type: string;
  /** The expedition's character who fights on the left. */
  actorId?: string;
  encounterId?: string;
  /** Of an encounter with several; the first where it is absent. */
  phase?: number;
  /** The turns that earlier battles of this encounter took. */
  roundOffset?: number;
  /** Empty for an encounter without a mechanic. */
  bossMechanicId?: string;
  bossMechanic?: BossMechanic | null;
  /** The lobby's challenge, who made it and whom it meets. */
  challengeId?: string;
  attackerCardId?: string;
  defenderOcId?: string;
}

/** The settings of a scripted boss. */
export interface BossMechanic extends MiracleHuntSettings {
  id: string;
  phase2?: { noCursedToolAtTower?: boolean };
}
