// Which cards are dealt and played, and which do the work.
import { sum } from '../../game/base/numbers.ts';
import {
  getRawDuelSpecialCards,
  prepareDirectBattleCardHandAction,
} from '../../game/duel/actions/battle-cards.ts';
import { getBattleRuntimeActionDamage } from '../../game/duel/actions/numbers.ts';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import type { DuelAction, DuelCharacterProfile } from '../../game/duel/types.ts';
import { add, countOf, percent, section, type Tally, totalOf } from '../tally.ts';
import { type Census, keyOf } from './census.ts';
import { listFighters } from './fighters.ts';
import { listHoldings, listOwnCards } from './holdings.ts';

const AIMS = { ownShare: 0.5, damageShare: 0.6 };
const RAREST = 10;

export function describeCards(census: Census): string[] {
  // Both are summed over all fighters and keyed by card id alone. The first three sections split
  // the cards by them: neither held nor played, held but not played, and played.
  const held = byCard(census.tallies.turnsHeld);
  const played = byCard(census.tallies.timesPlayed);
  const cards = listAllCards();
  const tell = (card: DuelAction) =>
    `${nameCard(card)}: played ${countOf(played, card.id)} times in ${countOf(held, card.id)} turns held; ${explain(card)}`;
  const rarest = cards
    .filter(({ id }) => played.has(id))
    .sort((one, other) => countOf(played, one.id) - countOf(played, other.id));
  return [
    section(
      'Cards never kept in a hand',
      cards
        .filter(({ id }) => !held.has(id) && !played.has(id))
        .map((card) => `${nameCard(card)}: ${explain(card)}`),
    ),
    section(
      'Cards held, but never played',
      cards.filter(({ id }) => held.has(id) && !played.has(id)).map(tell),
    ),
    section('The rarest of the others', rarest.slice(0, RAREST).map(tell)),
    section('Cards of his own families that a fighter may not hold', listFighters().flatMap(describeDenials)),
    section(
      'Cards of other families in a hand (aim: only lent ones)',
      listFighters().flatMap((fighter) => describeForeignCards(census, fighter)),
    ),
    section('Own cards under half of those played', describeOwnShares(census)),
    section(
      "Cards that do over 60% of their holder's damage",
      listFighters().flatMap((fighter) => describeWorkhorse(census, fighter)),
    ),
    section(
      "Each family's heaviest blow, in its holders' duels against equals (aim: a fifth)",
      describeFinishers(census),
    ),
  ];
}

/** His own cards first, marked with a star; among them also those that he never saw. */
export function describeCardsOf(census: Census, fighter: DuelCharacterProfile): string[] {
  const { turnsHeld, timesPlayed, damage, duelsOfEqualsPlayedIn, fought } = census.tallies;
  // ofFighter takes the fighter's id off the keys, so these three are looked up by card id,
  // whereas the raw tallies further down still need keyOf.
  const [held, played, dealt] = [
    ofFighter(turnsHeld, fighter),
    ofFighter(timesPlayed, fighter),
    ofFighter(damage, fighter),
  ];
  const own = new Map(listOwnCards(fighter).map((card) => [card.id, card]));
  // Own cards that were played are in here too, but the Set below keeps the place where an id came
  // first: own cards a and b with plays c 9, a 4 give a, b, c.
  const others = [...played.keys()].sort((one, other) => countOf(played, other) - countOf(played, one));
  const rows = [...new Set([...own.keys(), ...others])].map((id) => {
    const card = own.get(id);
    // An own card may have no plays, hence the divisor of 1: 120 damage in 8 plays gives 15.0,
    // none in none 0.0. The last figure divides by the duels at grade gap 0, since
    // duelsOfEqualsPlayedIn is kept for those alone.
    const figures = [
      countOf(held, id),
      countOf(played, id),
      (countOf(dealt, id) / (countOf(played, id) || 1)).toFixed(1),
      percent(countOf(dealt, id), totalOf(dealt)),
      percent(countOf(duelsOfEqualsPlayedIn, keyOf(fighter.id, id)), countOf(fought, keyOf(fighter.id, 0))),
    ];
    // A card that is not his own is listed because it was played, and countCards notes a label for
    // whatever it counts as played.
    const name = card ? `* ${nameCard(card)}` : `  ${census.labels.get(id)} (${id})`;
    const why = card && !played.has(id) ? `: ${explain(card)}` : '';
    return `${inColumns(figures)} ${name}${why}`;
  });
  return [
    `own cards are ${percent(countOwnPlays(census, fighter), totalOf(played)).trim()} of those played`,
    inColumns(['turns held', 'played', 'damage a play', 'of all damage', 'duels of equals']),
    ...rows,
    ...describeDenials(fighter),
  ];
}

function describeDenials(fighter: DuelCharacterProfile): string[] {
  // This has to go through listHoldings, as listOwnCards leaves out the denied cards.
  const denied = listHoldings(fighter).filter(({ isOwn, denial }) => isOwn && denial);
  return denied.map(({ card, denial }) => `${fighter.displayName}, ${nameCard(card)}: ${denial}`);
}

function describeForeignCards({ tallies }: Census, fighter: DuelCharacterProfile): string[] {
  const held = ofFighter(tallies.turnsHeld, fighter);
  const own = new Set(listOwnCards(fighter).map(({ id }) => id));
  // Cards without a family are never foreign. Since listOwnCards skips denied cards, one of his
  // own families that was denied and still got into his hand shows up here as well.
  const foreign = listBattleCards().filter(
    ({ id, sourceTechniqueFamily }) => sourceTechniqueFamily && held.has(id) && !own.has(id),
  );
  return foreign.length > 0 ? [`${fighter.displayName}: ${foreign.map(getActionLabel).join(' ')}`] : [];
}

function describeOwnShares(census: Census): string[] {
  // Fighters without own cards would all show a share of 0, so they are named in one closing line
  // instead.
  const without = listFighters().filter((fighter) => listOwnCards(fighter).length === 0);
  const lines = listFighters().flatMap((fighter) => {
    const [own, all] = [
      countOwnPlays(census, fighter),
      totalOf(ofFighter(census.tallies.timesPlayed, fighter)),
    ];
    // Exactly half is enough: 40 of 80 stays out, 39 of 80 is listed. With no plays at all, 0 < 0
    // is false and the fighter is left out too.
    return own < all * AIMS.ownShare && !without.includes(fighter)
      ? `${percent(own, all)}  ${fighter.displayName}`
      : [];
  });
  return [
    ...lines,
    `${without.length} have none: ${without.map(({ displayName }) => displayName).join(' ')}`,
  ];
}

function describeWorkhorse({ tallies, labels }: Census, fighter: DuelCharacterProfile): string[] {
  const damage = ofFighter(tallies.damage, fighter);
  const all = totalOf(damage);
  // A key can be a unit's name where no summoning card was known. Without a label it is printed as
  // it stands.
  return [...damage].flatMap(([id, dealt]) =>
    dealt > all * AIMS.damageShare
      ? `${percent(dealt, all)}  ${fighter.displayName}, ${labels.get(id) ?? id}`
      : [],
  );
}

/** No card calls itself a finisher: the one with the most printed damage is taken for it. */
function describeFinishers({ tallies }: Census): string[] {
  const heaviest = new Map<string, DuelAction>();
  for (const card of listBattleCards()) {
    const family = card.sourceTechniqueFamily;
    const known = family ? heaviest.get(family) : undefined;
    // A family not yet seen counts as 0, so a card without printed damage never becomes the
    // heaviest, and of two equal ones the first stays.
    if (family && getBattleRuntimeActionDamage(card) > (known ? getBattleRuntimeActionDamage(known) : 0))
      heaviest.set(family, card);
  }
  return [...heaviest].map(([family, card]) => {
    const holders = listFighters().filter((fighter) =>
      listOwnCards(fighter).some(({ id }) => id === card.id),
    );
    // Both totals run over the same holders, so the share is of their duels with equals in which
    // the card was played at least once, not of its plays.
    const total = (tally: Tally, key: string | number) =>
      sum(holders.map(({ id }) => countOf(tally, keyOf(id, key))));
    return `${percent(total(tallies.duelsOfEqualsPlayedIn, card.id), total(tallies.fought, 0))}  ${family}: ${getActionLabel(card)}`;
  });
}

/** The best guess why a card is rare. */
function explain({ id }: DuelAction): string {
  const holdings = listFighters().flatMap((fighter) =>
    listHoldings(fighter).filter(({ card }) => card.id === id),
  );
  // The reasons are tried from the outside in: in no pool, denied to every holder, then allowed
  // but perhaps not playable yet. Where several holders have a reason, the first one's text stands
  // for all.
  const allowed = holdings.filter(({ denial }) => !denial);
  if (holdings.length === 0) return "in nobody's pool at the start";
  if (allowed.length === 0) return `denied to all (${holdings[0]?.denial})`;
  const isOpen = allowed.some(({ refusal }) => !refusal);
  return `${allowed.length} may hold it, ${isOpen ? 'and some can play it at once' : `none can play it at first (${allowed[0]?.refusal})`}`;
}

function countOwnPlays({ tallies }: Census, fighter: DuelCharacterProfile): number {
  return sum(listOwnCards(fighter).map(({ id }) => countOf(tallies.timesPlayed, keyOf(fighter.id, id))));
}

function listBattleCards(): DuelAction[] {
  return getRawDuelSpecialCards().map(prepareDirectBattleCardHandAction);
}

/** The document's, and the built-in ones of anybody's pool. */
function listAllCards(): DuelAction[] {
  // A later entry replaces an earlier one of the same id but keeps its place, so a pool's version
  // of a card wins over the one from listBattleCards.
  const pooled = listFighters().flatMap((fighter) => listHoldings(fighter).map(({ card }) => card));
  return [...new Map([...listBattleCards(), ...pooled].map((card) => [card.id, card])).values()];
}

/** The two take apart a tally by fighter and card. */
function byCard(tally: Tally): Tally {
  const cards: Tally = new Map();
  // The cut is at the first space, so a unit's name with spaces stays whole; a fighter's id must
  // have none. Counts of the same card add up: `a x` 3 and `b x` 2 give `x` 5.
  for (const [key, count] of tally) add(cards, key.slice(key.indexOf(' ') + 1), count);
  return cards;
}

function ofFighter(tally: Tally, { id }: DuelCharacterProfile): Tally {
  // keyOf joins with a space, so the prefix ends in one and the fighter `a1` does not take in the
  // keys of `a10`.
  return byCard(new Map([...tally].filter(([key]) => key.startsWith(keyOf(id, '')))));
}

const nameCard = (card: DuelAction): string => `${getActionLabel(card)} (${card.id})`;
const inColumns = (cells: readonly (string | number)[]): string =>
  cells.map((cell) => String(cell).padStart(16)).join('');
