// A technique family is the small mechanic that one technique adds to its cards: a stock to spend, a reason why a
// card is closed, a change of its numbers, something that follows the blow. Every step is optional, is asked about
// every card, and leaves alone those of other families. `orders.ts` says who is asked when.
import type {
  ActualCosts,
  DuelAction,
  DuelActionContext,
  DuelBattle,
  DuelResource,
  TechniqueResults,
  Verdict,
} from '../types.ts';

export interface TechniqueFamily {
  /** The cards that the family adds to the actor's pool. */
  cards?(actor: DuelResource, opponent: DuelResource, battle: DuelBattle): DuelAction[];
  /** Changes the card once, at the very start of its settlement. Answers a copy, or the card itself. */
  prepare?(action: DuelAction, actor: DuelResource, battle: DuelBattle): DuelAction;
  /**
   * Bends the card's numbers by the stocks as they stand before it pays. Answers a copy, or the card itself.
   * A blood card is patched once more, with what was `paid` for it.
   */
  patch?(
    action: DuelAction,
    actor: DuelResource,
    opponent: DuelResource,
    battle: DuelBattle,
    paid?: ActualCosts,
  ): DuelAction;
  gate?(action: DuelAction, actor: DuelResource, battle: DuelBattle): Verdict;
  /** What the settlement refuses by itself, whether or not a gate was asked before. */
  recheck?(action: DuelAction, actor: DuelResource, battle: DuelBattle): TechniqueRefusal | undefined;
  /** Takes the card's cost from the shadow on which a locked plan is tried out; false when it is not there. */
  reserve?(action: DuelAction, actor: DuelResource, shadow: DuelBattle): boolean;
  /** Pays and gains. It never refuses: a stock that is short stops at 0. */
  spend?(action: DuelAction, actor: DuelResource, battle: DuelBattle): TechniqueResults | undefined;
  /** The card was not evaded: credits the gain that waited for this, and completes its record. */
  deferredGain?(results: TechniqueResults, actor: DuelResource, battle: DuelBattle): void;
  /** Follows the card's damage, hit or miss. */
  afterDamage?(landed: LandedCard): TechniqueResults | undefined;
}

export interface TechniqueRefusal {
  reason: string;
  tacticalResourceKind?: string;
}

/** A card whose damage has been dealt. */
export interface LandedCard {
  action: DuelAction;
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
  actorContext: DuelActionContext;
  /** What a battle card was settled to; other cards have none. */
  directResolution?: { domainPressure: number } | null | undefined;
}
