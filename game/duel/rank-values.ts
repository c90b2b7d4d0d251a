// What a rank is worth in a duel.
import { getMechanismsDocument } from '../character/mechanism-cards.ts';
import { characterRankValue } from '../character/ranks.ts';
import { state } from '../state/state.ts';

/** From 0 to 12 on the loaded curve; 0 for whatever is no rank. */
export function duelRankValue(rank: string | undefined): number {
  const { rankGrowthModel, rankScale } = getMechanismsDocument();
  const curve = rankGrowthModel?.numericCurve ?? rankScale ?? state.strength?.rankScale ?? {};
  return Math.max(0, characterRankValue(rank, { rankScale: curve }));
}
