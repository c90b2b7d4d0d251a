// Where a unit stands, or will stand once it is called. Curses and shikigami have zones of their own.
import { includesAny } from '../../../../game/base/text.ts';
import type { BattlefieldUnit, SummonSpec } from '../../../../game/duel/types.ts';

/**
 * Names the zone of a unit on the field or of a summon still to come. Both functions pass their
 * names to namePlace, which searches them for known words; only a unit adds its tags, and each has
 * its own fallback.
 */
export function getDuelUnitPlacementLabel(unit: BattlefieldUnit): string {
  return namePlace(unit, [unit.cardId, unit.name, ...unit.tags]) || '战场';
}

export function getDuelSummonPlacementLabel(spec: SummonSpec): string {
  return namePlace(spec, [spec.unitCardId, spec.unitName]) || '位置未定';
}

/**
 * The searched text is lowercased, so Latin entries in both lists must be lowercase to match.
 */
const CURSE_WORDS = ['curse_spirit_manipulation', 'vaze', '咒灵', '奥洛佩', '希瑟莉', '化身卢内瓦'];
const SHADOW_WORDS = ['ten_shadows', 'duraz', '十影', '式神', 'shadow_'];

function namePlace(
  { zoneLabel, placement: zone = '', summonLane }: Pick<SummonSpec, 'zoneLabel' | 'placement' | 'summonLane'>,
  names: readonly (string | undefined)[],
): string {
  if (zoneLabel) return zoneLabel;
  const placement = zone === 'battlefield' ? '战场' : zone;
  const text = [placement, summonLane, ...names].join(' ').toLowerCase();
  const isInZone = placement === 'shikigami_zone';
  // Curses are tested first and win when both lists match. A curse placed on "battlefield" reads
  // "咒灵式神区 / 战场".
  if (includesAny(text, CURSE_WORDS)) return isInZone ? '咒灵式神区' : `咒灵式神区 / ${placement || '战场'}`;
  return isInZone || includesAny(text, SHADOW_WORDS) ? '式神区' : placement;
}
