// Whole gauntlets on the shipped documents. `npm run gauntlets` plays the same by the thousand.
import { expect, it } from 'vitest';
import { entryOf, playGauntlet } from '../../scripts/gauntlets/gauntlet.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();

it('plays every kind of team to a verdict in both modes, and only the strong win', () => {
  const played = Array.from({ length: 12 }, (_, seed) => playGauntlet(entryOf(seed)));
  const winners = played.filter(({ battle }) => battle.winnerSide === 'left').map(({ team }) => team);
  expect(winners).toContain('strongest');
  expect(winners).not.toContain('weakest');
  const raids = played.filter(({ mode }) => mode === 'raid');
  expect(raids.some(({ battle }) => battle.karveltGauntlet.deaths > 0)).toBe(true);
});
