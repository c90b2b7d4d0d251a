// The cards that each side holds, picks and has played. Hands travel in online snapshots, so they are plain JSON.
import type { CharacterCardProfile, DuelAction, DuelActionOutcome, DuelSide, PerSide } from '../types.ts';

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

// Cards

/** What hands read on an action, and write on it when it lies in one bare or is played from one. */
export interface HandActionFields extends CardAim, BossTacticMarks {
  /** How it came into the hand: "draw", "retained", "fixed-injection", "trial-replacement" ... */
  handSource?: string;
  /** Of one physical card in a hand that an online room deals. */
  cardInstanceId?: string;
  /** Turns, all three. */
  drawnRound?: number;
  lastUsedRound?: number;
  expiresAfterRound?: number;
  retained?: boolean;
  /** Of a card that came outside the draw: what made it, and in which turn. */
  generatedBy?: string;
  generatedRound?: number;
  playableGeneratedCard?: boolean;

  /** It stays in the hand when it is played. A special card does so only as `retainedSpecialHand`. */
  noRefresh?: boolean;
  retainedPermanent?: boolean;
  retainedSpecialHand?: boolean;
  executionSword?: boolean;
  /** It takes no room in the hand. */
  doesNotCountTowardHandLimit?: boolean;
  ignoreHandSizeLimit?: boolean;
  ignoreHandLimit?: boolean;
  /** It takes none of the turn's picks. */
  ignoreHandSelectionLimit?: boolean;
  ignoreSelectionLimit?: boolean;
  doesNotCountTowardSelectionLimit?: boolean;

  fixedHandInjection?: boolean;
  randomHandInjection?: boolean;
  randomHandInjectionChance?: number;
  blackBirdGuaranteedCategory?: 'attack' | 'defense';
  domainHand?: boolean;
  domainPriority?: boolean;
  /** Of a card that an online player has locked: how it was painted in his hand. */
  skinCategory?: string;

  /** Of a card that the companion's arsenal lends: the draw that brought it, and its last turn. */
  ysmeerArsenalFreeUse?: boolean;
  ysmeerArsenalSourcePendingId?: string;
  ysmeerArsenalExpiresAfterRound?: number;
  /** What it was before it was lent. */
  originalCardId?: string;
  ysmeerArsenalOriginalCeCost?: number;
  /** A scene has decided that it hits. */
  canonFixedOutcomeHit?: boolean;

  /** Of a boss's tactic card. */
  interactionCategory?: string;
  idempotencyKey?: string;
  /** Of the tactic that seizes the curtain's nails. */
  requiresAnchorOpenings?: number;
  /** The attack number that a card showed when it was played at the tower. */
  towerIntensityDamage?: number;

  /** How well it suits its holder. */
  characterWeight?: number;
  characterCardArchetypes?: readonly string[];

  /** Its place in the plan, on the copy that is played. */
  selectedCount?: number;
  selectedIndex?: number;
  selectedLast?: boolean;
}

/** Where the player sends a card. When it is played, this becomes its `targetPlan`. */
export interface CardAim {
  targetId?: string;
  primaryTargetId?: string;
  targetSide?: DuelSide;
  primaryTargetSide?: DuelSide;
  targetTeamId?: string;
  allowUnitInterception?: boolean;
  /** Against the hunter of miracles: at him, or at his sword. */
  dravmireTargetChoice?: 'boss' | 'cursed_tool';
  dravmireTargetLabel?: string;
}

/** Which of a boss's tactics a card is: one field for each family of bosses. */
export interface BossTacticMarks {
  dravmireTacticId?: string;
  towerTacticId?: string;
  pholbriTacticId?: string;
  abrevothTacticId?: string;
  ysquellGorvashTacticId?: string;
  selviqueSceneTacticId?: string;
  /** The same id again, as the answer that the card gives. */
  towerResponseId?: string;
  pholbriResponseId?: string;
  abrevothResponseId?: string;
  gorvashResponseId?: string;
  selviqueResponseId?: string;
}

/**
 * A card in a hand. Dealt cards are wrapped: they carry their `action`. Trial, generated, arsenal and boss cards
 * are bare: they are their own action. `actionOf` and `getActionId` read both.
 */
export interface HandCard extends DuelAction {
  action?: DuelAction;
  available?: boolean;
  unavailableReason?: string;
  /** Of the holder for whom it was weighted. */
  characterCardProfile?: CharacterCardProfile;
}

/** An action as it is offered to one fighter at one moment: a copy of its fields, with these over them. */
export interface HandCandidate extends HandCard {
  /** The action itself, at its full price. */
  action: DuelAction;
  actionId: string;
  apCost: number;
  /** The same number under both of its names. */
  ceCost: number;
  costCe: number;
  available: boolean;
  unavailableReason: string;
  riskLabel: string;
  effectText: string;
  /** For display. The action's own tags stay inside `action`. */
  tags: string[];
  source: string;
  status: string;
  selected: boolean;
  selectionStatus: 'selected' | 'available' | 'blocked';
  legacyAp: LegacyAp;
}

// Hands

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
  action: DuelAction;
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
  action: DuelAction;
  /** None for a card that was refused before it could settle. */
  result: DuelActionOutcome | null;
}

/** One side's turn. A plan that is refused as a whole says `ok: false` and has no action points to report. */
export interface HandExecutionResult {
  /** At least one card settled. */
  applied: boolean;
  reason: string;
  side: DuelSide;
  actions: DuelAction[];
  results: HandCardResult[];
  ok?: false;
  totalApCost?: number;
  totalCeCost?: number;
  ap?: ActionPointState;
}
