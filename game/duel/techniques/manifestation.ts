// The copy user's companion manifests fully once a battle. While she stands there, every blow of her side is stronger;
// the one that they fire together takes both their pools instead.
import { clamp, roundStored } from '../../base/numbers.ts';
import {
  isCalvenneTruePureLoveCannonAction,
  isCalvenneYsmeerFullManifestationAction,
  isDuelActionCalvenneYsmeerManifestation,
} from '../actions/summon-kinds.ts';
import { getCalvenneYsmeerDamageScale, hasActiveCalvenneYsmeerManifestation } from '../field/companion.ts';
import { getDuelCePoolMultiplierForResource } from '../field/multipliers.ts';
import { hasCalvenneYsmeerManifestationBeenSummoned } from '../field/once-summons.ts';
import { getActiveCalvenneYsmeerManifestationUnit } from '../resources/battlefield.ts';
import { type DuelBattle, type DuelSide, OPEN, refused } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import {
  filterMismatchedCalvenneYsmeerManifestationActions,
  fitsManifestationEra,
  getActorCalvenneYsmeerManifestationEra,
} from './manifestation-era.ts';

export const manifestation = {
  /** The cannon comes into the hand with her, and in no other way. */
  complete: (pool, actor, battle) =>
    filterMismatchedCalvenneYsmeerManifestationActions(pool, actor, battle).filter(
      (action) => !isCalvenneTruePureLoveCannonAction(action),
    ),

  gate(action, { side }, battle) {
    const isHere = hasActiveCalvenneYsmeerManifestation(battle, side);
    if (!isHere && isCalvenneTruePureLoveCannonAction(action))
      return refused('奎隆伊斯蜜尚未完全显现，无法使用真-纯爱大炮');
    if (!isCalvenneYsmeerFullManifestationAction(action)) return OPEN;
    if (isHere) return refused('奎隆伊斯蜜已经完全显现');
    return hasCalvenneYsmeerManifestationBeenSummoned(battle, side, action)
      ? refused('奎隆伊斯蜜本场已经显现过')
      : OPEN;
  },

  discards: (action, actor, battle) =>
    isDuelActionCalvenneYsmeerManifestation(action) &&
    (hasCalvenneYsmeerManifestationBeenSummoned(battle, actor.side, action) ||
      !fitsManifestationEra(action, getActorCalvenneYsmeerManifestationEra(actor, battle))),

  strengthen({ action, actor, battle }) {
    const unit = getActiveCalvenneYsmeerManifestationUnit(battle, actor.side);
    if (!unit) return undefined;
    if (!isCalvenneTruePureLoveCannonAction(action)) {
      const scale = getCalvenneYsmeerDamageScale(unit);
      return { scale, told: { calvenneYsmeerManifestDamageScale: scale } };
    }
    const pools = getDuelCePoolMultiplierForResource(actor) * getDuelCePoolMultiplierForResource(unit);
    const scale = clamp(pools, 1, 1.75);
    return { scale, told: { calvenneTruePureLoveCannonCePoolScale: roundStored(scale, 4) } };
  },
} satisfies TechniqueFamily;

export interface ManifestedCompanion {
  /** At least 1, of its side's cursed energy. */
  regenMultiplier: number;
  /** Share of the full HP that it gives back each round. */
  healRatio: number;
}

export function findManifestedCompanion(battle: DuelBattle, side: DuelSide): ManifestedCompanion | null {
  const stats = getActiveCalvenneYsmeerManifestationUnit(battle, side)?.unitStats;
  if (!stats) return null;
  return {
    regenMultiplier: Math.max(1, stats.calvenneYsmeerCeRegenMultiplier ?? 2),
    healRatio: clamp(stats.calvenneYsmeerHpRegenMaxRatio ?? 0.05, 0, 1),
  };
}
