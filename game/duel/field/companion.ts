// The copy user's cursed companion, once it stands on the field in its full manifestation.
import { includesAny } from '../../base/text.ts';
import { getActiveCalvenneYsmeerManifestationUnit, getUnitText } from '../resources/battlefield.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource, DuelSide } from '../types.ts';

/** The companion of the early years, which was a vengeful spirit still. */
const EARLY_COMPANION_NAMES = [
  'ysmeer_volume0_full_manifestation',
  'calvenne_ysmeer_manifestation_volume0',
  '特级过咒怨灵-完全显现',
];

export function hasActiveCalvenneYsmeerManifestation(battle: DuelBattle, side: DuelSide): boolean {
  return getActiveCalvenneYsmeerManifestationUnit(battle, side) !== undefined;
}

export function isCalvenneVolume0YsmeerManifestedUnit(unit: BattlefieldUnit): boolean {
  return includesAny(getUnitText(unit), EARLY_COMPANION_NAMES);
}

/** What the companion makes of its own blows and of its side's. It never weakens them. */
export function getCalvenneYsmeerDamageScale({ unitStats }: BattlefieldUnit): number {
  return Math.max(1, unitStats.calvenneYsmeerDamageScale ?? 1.25);
}

/** Reverse cursed technique destroys any curse but this one. */
export function isRctOutputInstantKillImmuneTarget(target: DuelResource | BattlefieldUnit): boolean {
  if ('unitStats' in target) return isCalvenneVolume0YsmeerManifestedUnit(target);
  const { displayName, officialGrade, powerTier, notes, innateTraits } = target.characterCardProfile;
  const words = [target.id, target.name, displayName, officialGrade, powerTier, notes, ...innateTraits];
  return includesAny(words.join(' '), EARLY_COMPANION_NAMES);
}
