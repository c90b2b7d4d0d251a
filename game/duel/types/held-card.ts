// What becomes of a printed card: a copy in its holder's hands, and a copy of that when it is played. Each knows all
// that the one before it knew. A function asks for the earliest of them that has what it reads.
import type { ShownField } from '../gates/patch-chain.ts';
import type { SpecialMechanismSpec } from '../mechanism-scripts/spec.ts';
import type {
  AngelRuntime,
  AtomicTransformBase,
  BlackBirdRuntime,
  BloodRuntime,
  CharacterCardProfile,
  DuelAction,
  DuelSide,
  LegacyAp,
  ProjectionRuntime,
  StarRageRuntime,
  TargetPlan,
  TrackingScreenRuntime,
  WeaponLoadoutRuntime,
} from '../types.ts';

/**
 * A card in its holder's hands: how it came there, what it costs him, what his techniques make of its numbers, and
 * where he sends it.
 */
export interface HeldCard extends DuelAction, ActionVerdict, HolderMarks, ArsenalLoan, CardAim {
  /** Of one physical card in a hand that an online room deals. */
  cardInstanceId?: string;
  /** Turns, all four. */
  drawnRound?: number;
  lastUsedRound?: number;
  expiresAfterRound?: number;
  generatedRound?: number;
  retained?: boolean;
  fixedHandInjection?: boolean;
  randomHandInjection?: boolean;
  randomHandInjectionChance?: number;
  blackBirdGuaranteedCategory?: 'attack' | 'defense';
  domainPriority?: boolean;
  /** A scene has decided that it hits. */
  canonFixedOutcomeHit?: boolean;
  /** What its aim comes to, and the curses that its player picked for it. */
  targetPlan?: TargetPlan;
  selectedUnitIds?: string[];
  /** How well it suits him. */
  characterWeight?: number;
  characterCardArchetypes?: readonly string[];
}

/** What the pool found for one holder at one moment. */
export interface ActionVerdict {
  costCe?: number;
  available?: boolean;
  unavailableReason?: string;
  riskLabel?: string;
}

/** Each rule that bends a card for its holder leaves its mark, by which the next look at the card knows it. */
export interface HolderMarks {
  /** Its own numbers, while it shows others to its holder. */
  unpatched?: Pick<DuelAction & HolderMarks, ShownField>;
  bloodRuntime?: BloodRuntime;
  starRageRuntime?: StarRageRuntime;
  blackBirdRuntime?: BlackBirdRuntime;
  projectionRuntime?: ProjectionRuntime;
  weaponInventoryLoadoutRuntime?: WeaponLoadoutRuntime;
  kelzornTrackingScreenRuntime?: TrackingScreenRuntime;
  angelRuntime?: AngelRuntime;
  sixEyesRuntime?: { applied: true; hitRateModifier: number; ceCostScale: number };
  specialConstitutionPatched?: boolean;
  genericSpecialMechanismRuntime?: SpecialMechanismSpec;
  /** What it said before its authored effects rewrote it, and which of them did. */
  customAtomicTransformBase?: AtomicTransformBase;
  customAtomicTransformsApplied?: string[];
}

/** Of a card that the companion's arsenal lends: the draw that brought it, and its last turn. */
export interface ArsenalLoan {
  ysmeerArsenalFreeUse?: boolean;
  ysmeerArsenalSourcePendingId?: string;
  ysmeerArsenalExpiresAfterRound?: number;
  /** What it was before it was lent. */
  originalCardId?: string;
  ysmeerArsenalOriginalCeCost?: number;
}

/** Where the player sends a card. */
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

/**
 * A card in a hand. Dealt cards are wrapped: they carry their `action`. Trial, generated, arsenal and boss cards
 * are bare: they are their own action. `getDuelActionEntry` and `getActionId` read both.
 */
export interface HandCard extends HeldCard {
  action?: HeldCard;
  /** Of the holder for whom it was weighted. */
  characterCardProfile?: CharacterCardProfile;
}

/** An action as it is offered to one fighter at one moment: a copy of its fields, with these over them. */
export interface HandCandidate extends HandCard {
  /** The action itself, at its full price. */
  action: HeldCard;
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

/** The copy of a held card that is played. It is for that moment only, and is never kept in a hand. */
export interface PlayedCard extends HeldCard {
  /** Its place in the plan. */
  selectedCount?: number;
  selectedIndex?: number;
  selectedLast?: boolean;
  /** The attack number that it showed when it was played at the tower. */
  towerIntensityDamage?: number;
  /** Set by the gauntlet on its boss's cards: nothing changes this rate. */
  karveltForcedHitRate?: number;
  /** The label of the card that answered the boss's. */
  karveltCounteredBy?: string;
}
