// The cards that each side holds, picks and has played. Hands travel in online snapshots, so they are plain JSON.
import type { DuelActionOutcome, DuelSide, HandCard, PerSide, PlayedCard } from '../types.ts';

export interface HandFields {
  handState: Record<DuelSide, HandState>;
  domainHandState: Record<DuelSide, DomainHandState>;
  actionPoints: PerSide<ActionPointState>;

  /** The cards that the player can see this turn, and the turn for which they were prepared. */
  actionChoices: HandCard[];
  actionRound: number;
  handCandidates: HandCard[];
  domainHandCandidates: HandCard[];
  /** The turn for which the other side was dealt, where somebody moves for it too. */
  otherSideActionRound?: number | undefined;

  /** The picks in their order; while they are played, the whole plan. */
  selectedHandActions: Record<DuelSide, SelectedHandEntry[]>;
  /** Only while a side's plan is played: the cards that have not settled yet. */
  pendingHandActions: PerSide<SelectedHandEntry[]>;
  resolvedHandActionIds: Record<DuelSide, string[]>;

  /** The turn in which a side may neither draw nor play. */
  domainScriptNoCardLocks?: PerSide<number>;
  handLockMessages?: PerSide<HandLockMessage>;

  /** An online room deals this side's hands, and nothing is dealt to it here. */
  onlineAuthoritativePrivateHand?: boolean;
  onlineAuthoritativePrivateHandSide?: DuelSide | undefined;

  /** Why cards were kept from a side, as of the last time that its cards were judged. */
  characterCardFilterDebug?: PerSide<FilteredCardRecord[]>;
  cpuOverflowDiscardLog?: PerSide<OverflowDiscardLog>;
}

/** The hand that a side keeps from turn to turn. */
export interface HandState {
  cards: HandCard[];
  /** Oldest first. Played cards are no discards. */
  discardPile: HandDiscardRecord[];
  /** The turn of the last deal; 0 before the first. */
  round: number;
  lastDrawn: HandCardSummary[];
  lastInjected: HandInjectionSummary[];
  lastDiscarded: HandDiscardRecord[];
  maxHandSize: number;
  drawPerTurn: number;
  /** By how many cards the hand is over its limit. */
  pendingDiscardCount?: number;
  overflowDiscardRequired?: boolean;
  /** The side's own cards, put aside while a trial or a jackpot holds the hand. */
  preTrialCards?: HandCard[];
  preTrialCardsRound?: number;
  /** Of a hand that an online room deals. */
  handRevision?: number;
}

/** The slots for opening, keeping and answering domains. They are filled anew each turn. */
export interface DomainHandState {
  /** Best first. */
  cards: HandCard[];
  round: number;
  lastRefreshed: HandCardSummary[];
  maxHandSize: number;
}

export interface HandCardSummary {
  actionId: string;
  label: string;
}

/** A deal gives its `reason`, a trial its `source`. */
export interface HandInjectionSummary extends HandCardSummary {
  reason?: string;
  source?: string;
  chance?: number | '';
}

export interface HandDiscardRecord extends HandCardSummary {
  reason: string;
  discardedRound?: number;
  /** Of a card that a written effect threw away. */
  cardInstanceId?: string;
  sourceEffectId?: string;
}

export interface OverflowDiscardLog {
  round: number;
  discarded: HandDiscardRecord[];
  pendingDiscardCount: number;
}

export interface HandLockMessage {
  /** The turn that it speaks of. */
  round: number;
  message: string;
  sourceDomainName: string;
}

export interface FilteredCardRecord extends HandCardSummary {
  reason: string;
  characterId: string;
  archetypes: readonly string[];
}

// Picking and playing

/** Action points are counted and shown, but they never refuse a card. */
export interface ActionPointState {
  current: number;
  max: number;
  base: number;
  spent: number;
  /** The turn for which they were set. */
  round: number;
  carryOver: boolean;
}

export interface LegacyAp {
  cost: number;
  current: number;
  gating: false;
  exhausted: boolean;
}

/** One picked card. */
export interface SelectedHandEntry {
  /** Both are the action's id. */
  id: string;
  actionId: string;
  cardInstanceId: string;
  label: string;
  /** The hand's own copy, aimed as the player wished and at the price that this fighter pays. */
  action: PlayedCard;
  apCost: number;
  ceCost: number;
  /** "existing-action-pool", or "pass_turn" for a side that stands by. */
  source: string;
  status: string;
  /** The turn of the pick. It holds for no other. */
  selectedRound: number;
  side: DuelSide;
}

export interface HandCardResult {
  applied: boolean;
  reason: string;
  /** The copy that was played. */
  action: PlayedCard;
  /** None for a card that was refused before it could settle. */
  result: DuelActionOutcome | null;
}

/** One side's turn. A plan that is refused as a whole says `ok: false` and has no action points to report. */
export interface HandExecutionResult {
  /** At least one card settled. */
  applied: boolean;
  reason: string;
  side: DuelSide;
  actions: PlayedCard[];
  results: HandCardResult[];
  ok?: false;
  totalApCost?: number;
  totalCeCost?: number;
  ap?: ActionPointState;
}
