// Whole gauntlets, unchecked.
import { entryOf, playOut } from '../gauntlets/gauntlet.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { rateLine } from './measure.ts';

/**
 * Rates whole gauntlets in wheel and raid mode, seeding each from the running turn number, once
 * the shipped duel is loaded.
 */
const SECONDS = 4;

export function measureGauntlets(): string[] {
  loadShippedDuel();
  return ['wheel', 'raid'].map((mode) =>
    rateLine(`gauntlets as a ${mode}`, (seed) => playOut(entryOf(seed, { mode })), SECONDS),
  );
}
