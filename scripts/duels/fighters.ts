// Who can be sent into a simulated duel: the roster, and a made-up fighter for each constitution and each technique that
// has cards but nobody in the roster.
import { oncePerRecord } from '../../game/base/remember.ts';
import { getRawDuelSpecialCards } from '../../game/duel/actions/battle-cards.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../../game/duel/types.ts';

/**
 * makeUp is a function declaration and therefore hoisted; as a const it would not be ready when
 * this list is built.
 */
const MADE_UP: readonly DuelCharacterCard[] = [
  makeUp('physical_heavenly_restriction', '试作·天与暴君', 'innateTraits'),
  makeUp('super_incarnated_vessel', '试作·容器', 'innateTraits'),
  makeUp('half_human_half_curse', '试作·半人半咒', 'innateTraits'),
  makeUp('curse_spirit_body', '试作·咒灵之躯', 'innateTraits'),
  makeUp('anti_gravity', '试作·反重力机构', 'specialHandTags'),
  makeUp('host_transfer', '试作·宿体转移', 'specialHandTags'),
];

/**
 * A new array on each call, but of the same profiles until the documents are loaded again, so
 * callers may compare fighters by identity.
 */
export function listFighters(): DuelCharacterProfile[] {
  return [...evaluateAll(getRawDuelSpecialCards()).values()];
}

export function listRoster(): DuelCharacterProfile[] {
  return listFighters().filter((fighter) => !isMadeUp(fighter));
}

export function isMadeUp({ id }: DuelCharacterProfile): boolean {
  return MADE_UP.some(({ characterId }) => characterId === id);
}

export function getFighter(id: string, own: readonly DuelCharacterCard[] = []): DuelCharacterProfile {
  // Own cards come before the roster, and are evaluated anew on every call.
  const ownCard = own.find(({ characterId }) => characterId === id);
  if (ownCard) return evaluateDuelCharacterCard(ownCard);
  const fighter = evaluateAll(getRawDuelSpecialCards()).get(id);
  if (!fighter) throw new Error(`There is no fighter ${id}.`);
  return fighter;
}

/** Ids or names with commas between. What is nobody's whole id or name means all in whose it stands. */
export function findFighters(names: string): DuelCharacterProfile[] {
  const all = listFighters();
  const found = names
    .split(',')
    .filter(Boolean)
    .flatMap((wanted) => {
      // A whole id or name shuts out the looser search: with fighters `ann` and `anna`, `ann`
      // finds one and `an` finds both. One word that fits nobody fails the whole call.
      const exact = all.filter(({ id, displayName }) => id === wanted || displayName === wanted);
      const meant =
        exact.length > 0
          ? exact
          : all.filter(({ id, displayName }) => `${id} ${displayName}`.includes(wanted));
      if (meant.length === 0) throw new Error(`No fighter is called ${wanted}.`);
      return meant;
    });
  // Two words may mean the same fighter; as both yield the same object, the Set keeps him once.
  return [...new Set(found)];
}

/** Once for each loading of the documents. */
const evaluateAll = oncePerRecord((_cards: object) => {
  // The argument serves only as the key under which the result is kept. The arrow function keeps
  // `map` from handing its index to evaluateDuelCharacterCard as a second argument.
  const fighters = [...getDuelCharacterCards([]), ...MADE_UP].map((card) => evaluateDuelCharacterCard(card));
  return new Map(fighters.map((fighter) => [fighter.id, fighter]));
});

/**
 * Grade and stats are the same for all, so apart from id and name they differ only in the gift,
 * which goes alone into the list that `field` names. The grade makes no gap, since gapOf asks
 * isMadeUp first.
 */
function makeUp(gift: string, name: string, field: 'innateTraits' | 'specialHandTags'): DuelCharacterCard {
  return {
    characterId: `made_up_${gift}`,
    name,
    displayName: name,
    visibleGrade: 'grade1',
    [field]: [gift],
    baseStats: { cursedEnergy: 'A', control: 'B', efficiency: 'B', body: 'A', martial: 'A', talent: 'B' },
  };
}
