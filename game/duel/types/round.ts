// What a round decides beside the cards: who acts first, what chance adds, and how a duel ends.
import type { MemoSnapshot } from '../round/memo.ts';
import type {
  CpuComputeMode,
  CpuDifficulty,
  DuelDomainSubPhase,
  DuelSide,
  HandExecutionResult,
  HeldCard,
  PlayedCard,
  SelectedHandEntry,
} from '../types.ts';

export interface RoundFields extends PaceFields, ChoosingFields, EventFields, EndFields, NarrativeFields {
  /** What the left side played last, and what the right one did; each with its first card. */
  currentActions: PlayedCard[];
  cpuActions: PlayedCard[];
  currentAction?: PlayedCard | null;
  cpuAction?: PlayedCard | null;
  /** The contest that was held last. */
  initiativeState: InitiativeState | null;
  /** Newest first. */
  initiativeHistory: InitiativeState[];
  lastRoundMemo?: DuelRoundMemo;
  /** The player's hand was refused after the opponent had played. Only the player's is still to come. */
  standingHand?: StandingHand | undefined;
  /** A round is under way, and no move is taken. Whoever waits between its steps sets and clears this. */
  autoRunning: boolean;
  autoRunningStartedAt?: number;
}

interface PaceFields {
  /** How long the fighters may be expected to last. Both are only shown. */
  maxRounds: number;
  legacyMaxRounds: number;
  /** As it was at the start, for display: the end check reads the rules. */
  safetyRoundCap: number;
  cpuDifficulty: CpuDifficulty;
  cpuDifficultyLabel: string;
  cpuComputeMode: CpuComputeMode;
  cpuComputeModeLabel: string;
}

interface ChoosingFields {
  /** The first card that the viewer has picked. */
  pendingAction?: HeldCard | null;
  /** The HP that each side offers for acting first. An offer stands until it is changed. */
  initiativeInvestmentSelections: Record<DuelSide, number>;
  maximumPomberlySelection?: CurseReleaseSelection | undefined;
}

interface EventFields {
  /** The points that round events gave. They decide no duel. */
  leftScore: number;
  rightScore: number;
  /** From -8 to 8; above 0 it favours the left side. */
  momentum: number;
  /** Filled only while an event is drawn. */
  currentOptions: DuelRoundOption[];
  /** Newest first. */
  log: DuelRoundLogEntry[];
}

interface EndFields extends Partial<DuelFinalParts> {
  /** Rules ask `resolved`; the two are set together. */
  resolved: boolean;
  battleEnded: boolean;
  winnerSide: DuelWinner | '';
  /** "ongoing" until the end. A scenario may bring reasons of its own. */
  endReason: string;
  resolutionReason?: string;
  endReasonLabel?: string;
  endDetail?: string;
  endingRound: number;
  /** The left side's chances, before the first round and as the end leaves them. Both are only reported. */
  baseRate: number;
  finalRate?: number;
  finalSnapshot?: DuelFinalSnapshot;
  __duelBattleEndedEventDispatched?: boolean;

  /** A scenario's own verdict. The second counts only while the first is absent. */
  specialEndCondition?: SpecialEnd | null;
  pendingSpecialEndCondition?: SpecialEnd | null;
  /** That verdict goes before the fighters' HP. */
  preferSpecialEndCondition?: boolean;
}

/** The story of a finished duel, which the player may ask the AI for. */
interface NarrativeFields {
  aiNarrative: string;
  aiNarrativeLoading: boolean;
  aiNarrativeError: string;
}

// Before and during a round

export interface DuelRandomLogEntry {
  round?: number;
  label: string;
  value: number;
}

/** The open picker of the finisher that fuses curses. It may name units that have fallen since. */
export interface CurseReleaseSelection {
  actionId: string;
  side: DuelSide;
  selectedUnitIds: string[];
}

/** Who acts first in one turn, and what it cost. */
export interface InitiativeState {
  /** The turn, not the battle's `round`. */
  round: number;
  firstSide: DuelSide;
  secondSide: DuelSide;
  /** HP paid. */
  leftInvestment: number;
  rightInvestment: number;
  leftTieScore: number;
  rightTieScore: number;
  reason: string;
  firstCeCostScale: number;
  secondIncomingDamageScale: number;
}

/** What both sides are about to play. */
export type RoundCards = Record<DuelSide, SelectedHandEntry[]>;

export interface HandBatchResult extends HandExecutionResult {
  /** The side never came to play. */
  skipped?: true;
}

/** What came of it. */
export type RoundResults = Record<DuelSide, HandBatchResult>;

/** A side's hand in a round that is still open, and how both stood before it. */
export interface StandingHand {
  before: MemoSnapshot;
  cards: SelectedHandEntry[];
  result: HandBatchResult;
}

// The round's event

export type DuelEventKind =
  | 'initiative'
  | 'technique'
  | 'melee'
  | 'resource'
  | 'domain'
  | 'counter'
  | 'finisher'
  | 'backfire'
  | 'neutral';

export interface DuelRoundEvent {
  /** Who profits. */
  actor: DuelSide | 'neutral';
  label: string;
  detail: string;
  weight: number;
  /** The points that it gives; they also add to its damage. */
  score: number;
  kind: DuelEventKind;
}

export interface DuelRoundOption extends DuelRoundEvent {
  /** Its place in the draw. */
  index: number;
}

/** A round event that missed. */
export interface EventEvasionLogEntry {
  round: number;
  eventKind: DuelEventKind;
  eventLabel: string;
  actorSide: DuelSide;
  opponentSide: DuelSide;
  hitRate: number;
  roll: number;
  profile: string;
}

export interface DuelRoundLogEntry {
  round: number;
  title: string;
  detail: string;
}

/** The last round in a few lines. Every field speaks of the side that it names. */
export interface DuelRoundMemo {
  round: number;
  /** "命中" or "未命中", of the side's own cards. */
  leftMiss: string;
  rightMiss: string;
  /** Its cards in their order, the round's event if that was its own, and whatever else cost it HP. */
  leftDeeds: RoundDeed[];
  rightDeeds: RoundDeed[];
  leftDelta: string;
  rightDelta: string;
  leftChange: PowerChange;
  rightChange: PowerChange;
  leftMitigation: PreventedDamage;
  rightMitigation: PreventedDamage;
  /** The labels of those that it gained. */
  leftStatuses: string[];
  rightStatuses: string[];
  /** Of a memo that an online room wrote. */
  stateHash?: string;
  resolutionId?: string;
}

export interface RoundDeed {
  label: string;
  /** What came of it, as the players read it; empty for a card that struck nobody. */
  outcome: string;
  /** The HP that it cost the other side. */
  lost: number;
  /** What it did to the HP of its own side. */
  own: number;
  /** Its place among the deeds of both sides. */
  at: number;
}

/** What a round gave a fighter or took from him, and how much of his cursed energy has flowed back in it. */
export type PowerChange = Record<'hp' | 'ce' | 'ceRegained', number>;

export type PreventedDamage = Record<
  'total' | 'panel' | 'scale' | 'inverse' | 'blocked' | 'reduced' | 'shield',
  number
>;

// The end

export type DuelWinner = DuelSide | 'draw';

export interface DuelEnding {
  ended: true;
  winnerSide: DuelWinner;
  loserSide: DuelSide | 'both' | '';
  endReason: string;
  endReasonLabel: string;
  detail: string;
  /** Of a duel that ran into it. */
  safetyRoundCap?: number;
}

export type DuelBattleEndResult = DuelEnding | { ended: false; endReason: 'ongoing'; endReasonLabel: string };

/** What it leaves out makes a draw by a special rule. */
export interface SpecialEnd
  extends Partial<Pick<DuelEnding, 'winnerSide' | 'loserSide' | 'endReason' | 'detail'>> {
  ended: boolean;
}

export interface DuelFinalSnapshot extends DuelFinalParts {
  battleEnded: boolean;
  winner: DuelWinner | 'none';
  endReason: string;
  endingRound: number;
  leftHp: number;
  rightHp: number;
  leftCe: number;
  rightCe: number;
}

interface DuelFinalParts {
  finalResourceSnapshot: Record<DuelSide, FinalResource | null>;
  finalHandState: {
    actionRound: number;
    selectedHandActions: Record<DuelSide, FinalPick[]>;
    candidateCount: number;
  };
  finalDomainState: {
    subPhaseType: DuelDomainSubPhase['type'] | '';
    subPhaseStatus: string;
    leftDomain: FinalDomain | null;
    rightDomain: FinalDomain | null;
  };
}

export interface FinalResource {
  side: DuelSide;
  name: string;
  hp: number;
  maxHp: number;
  ce: number;
  maxCe: number;
  stability: number;
  domain: FinalDomain;
}

export interface FinalDomain {
  active: boolean;
  load: number;
  threshold: number;
  meltdown: boolean;
}

export interface FinalPick {
  /** From 1. */
  order: number;
  actionId: string;
  label: string;
  apCost: number;
  ceCost: number;
}
