// How far apart the two fighters stand. Most battles never say.
import type { CombatRange, DuelBattle } from '../types.ts';

const RANGE_WORDS: readonly (readonly [CombatRange, RegExp])[] = [
  ['close', /^(?:close|near|melee|point[_-]?blank|近|近距离|近身)$/],
  ['medium', /^(?:mid|medium|middle|中|中距离|中距離)$/],
  ['far', /^(?:far|long|ranged|distance|远|遠|远距离|遠距離)$/],
];

/** Empty while nothing has set a distance. */
export function getExplicitDuelDistanceRange(battle: DuelBattle): CombatRange | '' {
  for (const written of [battle.distanceState?.range, battle.engagementRange, battle.combatRange]) {
    if (!written) continue;
    const word = written.trim().toLowerCase();
    const found = RANGE_WORDS.find(([, words]) => words.test(word));
    if (found) return found[0];
  }
  return '';
}
