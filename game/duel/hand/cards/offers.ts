// Where the hand asks pool, gate and price: which actions a fighter has, and what each is to him at this moment.
import { readCounter } from '../../counters/state.ts';
import { getTemporaryTechniqueGrantKey } from '../../field/grants.ts';
import { recallActionPool } from '../../field/hand-caches.ts';
import { getDuelActionAvailability } from '../../gates/availability.ts';
import { getDuelActionCost } from '../../gates/costs.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { buildDuelActionPool } from '../../pool/pool.ts';
import { forecastCard } from '../../settlement/forecast.ts';
import type { DuelAction, DuelBattle, DuelResource, HandCandidate, HandCard, HeldCard } from '../../types.ts';
import { type PricedVerdict, toHandCandidate } from './candidate.ts';
import { type HandCardView, viewHandCard } from './view-model.ts';
import { shouldUseZeroCeCost, withZeroCeCostOverride } from './zero-ce.ts';

/** The same list until the turn, a fighter, a domain, his CE or HP, his blood or a borrowed technique changes. */
export function getCachedDuelActionPool(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): readonly HeldCard[] {
  return openActionPool(actor, opponent, battle).actions;
}

export interface OpenPool {
  actions: readonly HeldCard[];
  /** For one of those actions, before anything else happens in the battle. */
  offer(action: HeldCard): HandCandidate;
}

/** A pool that has just been built carries the gate's verdicts; one that was remembered has to ask again. */
export function openActionPool(actor: DuelResource, opponent: DuelResource, battle: DuelBattle): OpenPool {
  const key = [
    battle.round,
    actor.profileId,
    opponent.profileId,
    actor.domain.active,
    opponent.domain.active,
    actor.ce.toFixed(1),
    actor.hp.toFixed(1),
    readCounter(battle, actor.side, 'blood_manipulation', 'blood'),
    readCounter(battle, actor.side, 'blood_manipulation', 'pierce'),
    getTemporaryTechniqueGrantKey(actor, battle),
  ].join('|');
  let isFresh = false;
  const actions = recallActionPool(battle, actor.side, key, () => {
    isFresh = true;
    return buildDuelActionPool(actor, opponent, battle);
  });
  const offer = (action: HeldCard): HandCandidate => {
    const { available = false, unavailableReason: reason = '', costCe = 0 } = action;
    return isFresh && !shouldUseZeroCeCost(action, actor)
      ? toHandCandidate(action, { available, reason, costCe }, battle, actor.side)
      : wrapActionAsCandidate(action, actor, opponent, battle);
  };
  return { actions, offer };
}

export function wrapActionAsCandidate(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): HandCandidate {
  return toHandCandidate(action, getAvailability(action, actor, opponent, battle), battle, actor.side);
}

/** Judged anew, so it follows the latest picks however old the hand's card is. */
export function getDuelHandCardViewModel(
  card: HandCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): HandCardView {
  const action = getDuelActionEntry(card);
  const offer = wrapActionAsCandidate(action, actor, opponent, battle);
  return viewHandCard(card, offer, actor, forecastCard(action, actor.side, battle));
}

/** The gate's verdict on the card at the price that this fighter pays. */
export function getAvailability(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PricedVerdict {
  const priced = withZeroCeCostOverride(action, actor);
  const verdict = getDuelActionAvailability(priced, actor, opponent, battle);
  return priced === action ? verdict : { ...verdict, costCe: 0 };
}

export function getCeCost(action: HeldCard, actor: DuelResource, battle: DuelBattle): number {
  return shouldUseZeroCeCost(action, actor) ? 0 : (action.costCe ?? getDuelActionCost(action, actor, battle));
}
