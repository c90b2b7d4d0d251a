// Whole gauntlets on the shipped documents. `npm run gauntlets` plays the same by the thousand.
import { expect, it } from 'vitest';
import { entryOf, type Gauntlet, playGauntlet } from '../../scripts/gauntlets/gauntlet.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();

it('plays every kind of team to a verdict in both modes, and the weakest never win', () => {
  const played = Array.from({ length: 12 }, (_, seed) => playGauntlet(entryOf(seed)));
  expect(played.filter(isWon).map(({ team }) => team)).not.toContain('weakest');
  const raids = played.filter(({ mode }) => mode === 'raid');
  // On an empty list `some` is false, so this also demands a raid among the twelve.
  expect(raids.some(({ battle }) => battle.karveltGauntlet.deaths > 0)).toBe(true);
});

it('can be won by the strongest', () => {
  const strongest = (seed: number) => playGauntlet(entryOf(seed, { team: 'strongest', mode: 'wheel' }));
  // Seeds 0 to 23 are tried in turn and the first win ends the search.
  expect(Array.from({ length: 24 }, (_, seed) => seed).some((seed) => isWon(strongest(seed)))).toBe(true);
});

/**
 * The tests above may name this constant before its line, since their bodies run after the module
 * has been evaluated.
 */
const isWon = ({ battle }: Gauntlet): boolean => battle.winnerSide === 'left';
