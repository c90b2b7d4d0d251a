// The people of a battle agree with the roster.
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { findBattleCharacterForCharacterCard } from '../../../game/character/battle-bridge.ts';
import type { BattleCharacter } from '../../../game/duel/battle-cards/types.ts';
import { isDuelCursedSpiritTarget } from '../../../game/duel/field/curses.ts';
import { fighterIds, loadShippedDuel, shippedBattle } from '../duel/shipped.ts';

/**
 * Names just those roster fields that the comparison below reads.
 */
interface RosterCard {
  characterId: string;
  displayName: string;
  baseStats: Record<string, string>;
  specialHandTags: string[];
  flags?: string[];
}

/**
 * Relative to the working directory, which must be the root of the repository.
 */
const read = (name: string) => JSON.parse(readFileSync(`site/public/${name}.json`, 'utf8'));
const charactersDocument = read('data/battle/characters');
const characters: BattleCharacter[] = charactersDocument.characters;

it('everybody of the roster fights as it tells, and the king and the boss of the gauntlet stand beside them', () => {
  expect(characters).toHaveLength(84);
  const roster: RosterCard[] = read('data/character-cards-v0.1').cards;
  expect(roster).toHaveLength(80);
  // Goes from the roster to the fighters; those without a roster card add to the 84 but are not
  // compared.
  for (const { characterId, displayName, baseStats, specialHandTags, flags = [] } of roster) {
    const zeroCe = specialHandTags.includes('zero_ce_heavenly_restriction');
    const fighter = findBattleCharacterForCharacterCard({ characterId, displayName }, charactersDocument);
    // The roster sets a minimum: further tags on the fighter are allowed, while a missing one,
    // another stat or a wrong flag fails.
    expect(fighter, displayName).toMatchObject({
      name: displayName,
      stats: baseStats,
      cardTags: expect.arrayContaining(specialHandTags),
      flags: { hasDomainAccess: !flags.includes('noDomain'), isZeroCe: zeroCe, hasCe: !zeroCe },
    });
  }
});

it('positive energy knows the six curses for what they are, and nobody else', () => {
  loadShippedDuel();
  // Each fighter meets himself, so looking at `p1` alone is enough to judge him.
  const spirits = fighterIds().filter((id) =>
    isDuelCursedSpiritTarget(shippedBattle(id, id).resourceState.p1),
  );
  // Counted before the sets are built, since a set would hide an id that is listed twice.
  expect(spirits).toHaveLength(6);
  // Compared as sets, because the two lists need not have the same order. A mismatch in either
  // direction fails: a curse not recognised, or somebody else taken for one.
  expect(new Set(spirits)).toEqual(
    new Set(characters.filter(({ flags }) => flags.isCurse).map(({ id }) => id)),
  );
});
