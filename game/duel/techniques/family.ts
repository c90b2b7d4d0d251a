// A technique family is the small mechanic that one technique adds to its cards: a stock to spend, a reason why a
// card is closed, a change of its numbers, a blow of its own, something that follows it. This is all that a family may
// do, in the order in which it happens. Every step is optional, is asked about every card, and leaves alone those of
// other families. `orders.ts` says who is asked when.
import type { PaidPlay, Play, Strike } from '../play.ts';
import type { ResourceChange } from '../resources/log.ts';
import type {
  ActualCosts,
  DamageScaleSummary,
  DamageTarget,
  DuelAction,
  DuelActionContext,
  DuelActionResult,
  DuelBattle,
  DuelResource,
  HandCard,
  HeldCard,
  PlayedCard,
  RefusedBlood,
  TechniqueResults,
  Verdict,
} from '../types.ts';
import type { Synergy } from './planning.ts';
import type { ScoredCard } from './situation.ts';

export interface TechniqueFamily {
  // In the pool and at the gate

  /** The cards that the family adds to the actor's pool. */
  cards?(actor: DuelResource, opponent: DuelResource, battle: DuelBattle): DuelAction[];
  /** The pool is gathered: adds what is missing there, and takes out what the actor may not hold. */
  complete?(pool: readonly DuelAction[], actor: DuelResource, battle: DuelBattle): readonly DuelAction[];
  /**
   * Bends the card's numbers by the stocks as they stand before it pays. Answers a copy, or the card itself.
   * A blood card is patched once more, with what was `paid` for it.
   */
  patch?(
    action: HeldCard,
    actor: DuelResource,
    opponent: DuelResource,
    battle: DuelBattle,
    paid?: ActualCosts,
  ): HeldCard;
  gate?(action: HeldCard, actor: DuelResource, battle: DuelBattle): Verdict;

  // In the hand

  /** The hand lets the card go: what it calls has come already, or is not this fighter's to call. */
  discards?(action: HeldCard, actor: DuelResource, battle: DuelBattle): boolean;
  /** Lays cards into the actor's hand beside the draw, and answers them. */
  deal?(actor: DuelResource, battle: DuelBattle): HandCard[];

  // When the CPU chooses, and when a locked plan is tried out

  /** What speaks for the card now, and what against it. All merits add up to the CPU's first idea. */
  merit?(card: ScoredCard): number;
  /** What the planner knows of its cards, when it weighs one behind others. */
  synergy?: Synergy;
  /** Takes the card's cost from the shadow on which the plan is tried out; false when it is not there. */
  reserve?(action: HeldCard, actor: DuelResource, shadow: DuelBattle): boolean;

  // When a card is played

  /** Changes the card once, at the very start of its settlement. Answers a copy, or the card itself. */
  prepare?(action: PlayedCard, actor: DuelResource, battle: DuelBattle): PlayedCard;
  /** What the settlement refuses by itself, whether or not a gate was asked before. Nothing has been paid yet. */
  recheck?(action: PlayedCard, actor: DuelResource, battle: DuelBattle): TechniqueRefusal | undefined;
  /** Another card that is played in this one's place, from the start. */
  replace?(action: PlayedCard, actor: DuelResource, battle: DuelBattle): Replacement | undefined;
  /** Pays and gains. It never refuses: a stock that is short stops at 0. */
  spend?(action: PlayedCard, actor: DuelResource, battle: DuelBattle): TechniqueResults | undefined;
  /**
   * What was really paid is known, and may be less than the price. `refit` makes the card's numbers anew from it. A
   * card that only announces its blow does not come here.
   */
  settlePayment?(play: PaidPlay, refit: (paid: ActualCosts) => void): void;
  /** The card only announces its blow, and ends here. */
  announce?(play: PaidPlay): Announcement | undefined;
  /** What the card does whether it hits or not, beside what is written on it. */
  act?(play: PaidPlay): void;
  /** Puts another blow in the place of the card's own, before any scale. */
  shapeBlow?(play: Strike): void;
  /** A factor of the attack. */
  strengthen?(play: Strike): AttackFactor | undefined;
  /** The card was not evaded: credits the gain that waited for this, and completes its record. */
  deferredGain?(results: TechniqueResults, actor: DuelResource, battle: DuelBattle): void;
  /** The blow has found the opponent himself, whose own technique bends it. */
  parry?(play: Strike): void;
  /** The blow has found the one whom it hits, and takes HP from him next. */
  meetTarget?(play: Strike, target: DamageTarget): void;
  /** The blow has landed or missed, and nothing has followed from it yet. */
  weighBlow?(play: Strike, taken: TakenHp): void;
  /** Follows the card's damage, hit or miss. */
  afterDamage?(landed: LandedCard): TechniqueResults | undefined;
  /** The last step of a play, behind its clamps. */
  finish?(play: Strike): void;
  /** Brings a unit in a way of its own, in place of an ordinary summon. Answers whether it did. */
  summon?(play: Play): boolean;

  // When the turn is over

  /** The side has played its last card, or none. A refused last card ends nothing. */
  endTurn?(actor: DuelResource, battle: DuelBattle, play: Play): void;
  /** What the technique takes from its user at the end of each round. */
  payRound?(actor: DuelResource, battle: DuelBattle): void;
}

export interface TechniqueRefusal {
  reason: string;
  bloodManipulation?: RefusedBlood;
  tacticalResourceKind?: string;
  duplicateSummonBlocked?: true;
}

export interface Replacement {
  card: DuelAction;
  /** Joins the other card's result once that has been settled. */
  tell(): Pick<TechniqueResults, 'copyBlade'>;
}

export interface Announcement {
  result: Partial<DuelActionResult>;
  news: ResourceChange;
}

export interface AttackFactor {
  scale: number;
  /** As the result tells it. */
  told: Partial<DamageScaleSummary>;
}

/** HP that a blow took: of everybody whom it met, and of the opponent's own body. */
export interface TakenHp {
  byAll: number;
  byOpponent: number;
}

/** A card whose damage has been dealt. */
export interface LandedCard {
  action: PlayedCard;
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
  actorContext: DuelActionContext;
  /** What a battle card was settled to; other cards have none. */
  directResolution?: { domainPressure: number } | null | undefined;
}
