// Where a new unit stands when neither its card nor its stats say so.
import type { DuelAction, StoredCard, SummonSpec, UnitStats } from '../types.ts';

/**
 * These patterns match anywhere in the text, even inside a longer word. They carry no g flag, so
 * repeated test calls keep no position between them.
 */
const SHIKIGAMI = /ten_shadows|十影|zud|十種影|shikigami|式神/i;
const CURSE = /curse_spirit_manipulation|vaze|咒灵/i;
const NAMED_CURSE = /奥洛佩|希瑟莉|化身卢内瓦/;

/** All the words by which the zone is chosen. */
export function collectDuelSummonZoneText(
  action: DuelAction,
  template: StoredCard | undefined,
  spec: SummonSpec,
  stats: UnitStats,
): string {
  // Flattening two levels opens the groups and then the tag lists inside the last one. Empty
  // fields drop out.
  return [
    [action.id, action.cardId, action.actionId, action.name, action.label, action.type, action.cardType],
    [spec.unitCardId, spec.unitName, spec.placement, spec.summonLane],
    [template?.cardId, template?.actionId, template?.name, template?.cardType],
    [stats.placement, stats.summonLane],
    [action.tags, template?.tags, stats.tags],
  ]
    .flat(2)
    .filter(Boolean)
    .join(' ');
}

export function getDuelDefaultSummonPlacement(zoneText: string): string {
  return SHIKIGAMI.test(zoneText) || CURSE.test(zoneText) ? 'shikigami_zone' : 'battlefield';
}

/**
 * The curse patterns are tried first, so a text that matches both kinds gets the curse label. With
 * no match and another placement, the label is empty.
 */
export function getDuelDefaultSummonZoneLabel(zoneText: string, placement: string): string {
  if (CURSE.test(zoneText) || NAMED_CURSE.test(zoneText)) return '咒灵式神区';
  return placement === 'shikigami_zone' || SHIKIGAMI.test(zoneText) || /shadow_/i.test(zoneText)
    ? '式神区'
    : '';
}
