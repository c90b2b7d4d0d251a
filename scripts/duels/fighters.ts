// Who can be sent into a simulated duel: the roster, and a made-up fighter for each constitution that has cards.
import { oncePerRecord } from '../../game/base/remember.ts';
import { getRawDuelSpecialCards } from '../../game/duel/actions/battle-cards.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../../game/duel/types.ts';

const MADE_UP: readonly DuelCharacterCard[] = [
  makeUp('physical_heavenly_restriction', '试作·天与暴君'),
  makeUp('super_incarnated_vessel', '试作·容器'),
  makeUp('half_human_half_curse', '试作·半人半咒'),
  makeUp('curse_spirit_body', '试作·咒灵之躯'),
];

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
      const exact = all.filter(({ id, displayName }) => id === wanted || displayName === wanted);
      const meant =
        exact.length > 0
          ? exact
          : all.filter(({ id, displayName }) => `${id} ${displayName}`.includes(wanted));
      if (meant.length === 0) throw new Error(`No fighter is called ${wanted}.`);
      return meant;
    });
  return [...new Set(found)];
}

/** Once for each loading of the documents. */
const evaluateAll = oncePerRecord((_cards: object) => {
  const fighters = [...getDuelCharacterCards([]), ...MADE_UP].map((card) => evaluateDuelCharacterCard(card));
  return new Map(fighters.map((fighter) => [fighter.id, fighter]));
});

function makeUp(constitution: string, name: string): DuelCharacterCard {
  return {
    characterId: `made_up_${constitution}`,
    name,
    displayName: name,
    visibleGrade: 'grade1',
    innateTraits: [constitution],
    baseStats: { cursedEnergy: 'A', control: 'B', efficiency: 'B', body: 'A', martial: 'A', talent: 'B' },
  };
}
