// What keeps a card from a hand, whoever's card it is: one row a filter, in their order, with the places that ask it.
import { getCustomAtomicHandPolicy, hasAtomicHandPolicy } from '../../atomic-runtime/availability.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import {
  filterInactiveRuleSubphaseCards,
  filterStrictRuleSubphaseHandCandidates,
} from '../../sub-phases/held-cards.ts';
import { isDiscardedByTechnique } from '../../techniques/orders.ts';
import type { DuelBattle, DuelResource, HandCard } from '../../types.ts';
import { filterMeaningfulDuelHandCandidates } from '../cards/meaning.ts';
import { filterBySceneRules, HAND_SCENES, type HandScene } from '../scenes/scenes.ts';

/** Who is dealt to, and against whom. */
export interface Seat {
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
}

/**
 * The full list of a fighter's cards; the deal of his hand and the cards that he has kept in it; the deal of his
 * domain hand, and a second look at it in the same turn.
 */
type FilterUser = 'list' | 'deal' | 'kept' | 'domainDeal' | 'domainKept';

export function filterHandCards<Card extends HandCard>(
  user: FilterUser,
  cards: readonly Card[],
  seat: Seat,
): readonly Card[] {
  return FILTERS.reduce(
    (left, [filter, ...users]) => (users.includes(user) ? filter(left, seat) : left),
    cards,
  );
}

type Filter = <Card extends HandCard>(cards: readonly Card[], seat: Seat) => readonly Card[];

const FILTERS: readonly (readonly [Filter, ...FilterUser[]])[] = [
  [filterMeaningfulDuelHandCandidates, 'list', 'deal', 'domainDeal'],
  [scene(HAND_SCENES.basicOnly), 'list', 'deal'],
  [scene(HAND_SCENES.bareHandedTower), 'list', 'deal'],
  [scene(HAND_SCENES.shadowUser), 'list', 'deal', 'kept', 'domainDeal', 'domainKept'],
  [scene(HAND_SCENES.volcanoGuest), 'list', 'deal'],
  [scene(HAND_SCENES.curseKingGuest), 'list', 'deal', 'domainDeal'],
  [scene(HAND_SCENES.soulShaper), 'list', 'deal', 'kept'],
  [withoutIdleSubPhases, 'list', 'deal', 'kept', 'domainDeal'],
  [onlyOfRunningSubPhase, 'list', 'deal'],
  [withoutDiscards, 'list', 'deal', 'kept', 'domainDeal', 'domainKept'],
  [scene(HAND_SCENES.gauntletFirstLife), 'list'],
  [filterAtomicHandCandidatesByRuntimeRules, 'list', 'deal', 'kept'],
];

function scene(rules: HandScene): Filter {
  return (cards, { actor, battle }) => filterBySceneRules(rules, cards, actor, battle);
}

function withoutIdleSubPhases<Card extends HandCard>(cards: readonly Card[], { actor, battle }: Seat) {
  return filterInactiveRuleSubphaseCards(cards, actor, battle);
}

function onlyOfRunningSubPhase<Card extends HandCard>(cards: readonly Card[], { actor, battle }: Seat) {
  return filterStrictRuleSubphaseHandCandidates(cards, actor, battle);
}

function withoutDiscards<Card extends HandCard>(cards: readonly Card[], { actor, battle }: Seat) {
  return cards.filter((card) => !isDiscardedByTechnique(getDuelActionEntry(card), actor, battle));
}

/** An author may hide his card for as long as it cannot be played. */
function filterAtomicHandCandidatesByRuntimeRules<Card extends HandCard>(
  cards: readonly Card[],
  { actor, opponent, battle }: Seat,
) {
  return cards.filter((card) => {
    const action = getDuelActionEntry(card);
    return !hasAtomicHandPolicy(action) || getCustomAtomicHandPolicy(action, actor, opponent, battle).visible;
  });
}
