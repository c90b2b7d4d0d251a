// How things stand for a fighter who is about to choose, and the form of the rows that score his cards by it.
import { withFields } from '../../base/json.ts';
import { getDuelDomainResponseProfile, isDuelOpponentDomainThreat } from '../domains/responses.ts';
import type { DuelBattle, DuelResource, HeldCard } from '../types.ts';

export interface Situation {
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
  /** Shares of the maximum. Who has no cursed energy at all counts as low on it. */
  hp: number;
  ce: number;
  load: number;
  opponentHp: number;
  /** The opponent's domain is open, or announced. */
  isThreatened: boolean;
  /** The fighter's one answer to that domain; none without a threat. */
  answers: readonly string[];
}

export function readSituation(actor: DuelResource, opponent: DuelResource, battle: DuelBattle): Situation {
  return {
    actor,
    opponent,
    battle,
    hp: actor.maxHp > 0 ? actor.hp / actor.maxHp : 0,
    ce: actor.maxCe > 0 ? actor.ce / actor.maxCe : 0,
    load: getDomainLoadRatio(actor),
    opponentHp: opponent.maxHp > 0 ? opponent.hp / opponent.maxHp : 1,
    isThreatened: isDuelOpponentDomainThreat(opponent, battle),
    answers: getDuelDomainResponseProfile(battle[actor.side], opponent, battle).allowedDomainResponseActions,
  };
}

export function getDomainLoadRatio({ domain }: DuelResource): number {
  return domain.threshold > 0 ? domain.load / domain.threshold : 0;
}

export interface ScoredCard extends Situation {
  action: HeldCard;
}

/** What one consideration adds to a card's score. Rows add up, and their order does not matter. */
export type Row<Card = ScoredCard> = (card: Card) => number;

/** A row about the cards with these ids. */
export function about<Card extends ScoredCard>(
  ids: string | readonly string[],
  change: number | Row<Card>,
): Row<Card> {
  const named = [ids].flat();
  return (card) => (named.includes(card.action.id) ? changeBy(change, card) : 0);
}

/** A row that favours these cards, at the cost of all others. */
export function favour(ids: readonly string[], bonus: number, forOthers: number): Row {
  return ({ action }) => (ids.includes(action.id) ? bonus : forOthers);
}

export function when<Card>(holds: (card: Card) => unknown, ...changes: (number | Row<Card>)[]): Row<Card> {
  return (card) => (holds(card) ? addUp(changes, card) : 0);
}

/** Rows about something that may not be there, such as a trial or a stock. */
export function given<Found extends object>(
  find: (card: ScoredCard) => Found | false | null,
  rows: readonly Row<ScoredCard & Found>[],
): Row {
  return (card) => {
    const found = find(card);
    return found ? addUp(rows, withFields(card, found)) : 0;
  };
}

export function addUp<Card>(changes: readonly (number | Row<Card>)[], card: Card): number {
  let total = 0;
  for (const change of changes) total += changeBy(change, card);
  return total;
}

function changeBy<Card>(change: number | Row<Card>, card: Card): number {
  return typeof change === 'number' ? change : change(card);
}
