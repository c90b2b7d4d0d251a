// The unit that a battle card calls: its numbers, its place on the field, and whom it guards.
import { distinct } from '../../base/lists.ts';
import { clamp, roundTo } from '../../base/numbers.ts';
import { deriveUnitHp } from '../battle-cards/summons.ts';
import type { BattleCardSummon } from '../battle-cards/types.ts';
import type { DirectBattleCardDefinition, SummonSpec, UnitActionFields, UnitStats } from '../types.ts';

/**
 * Works out the summoned unit of a battle card as a specification for the summon, the unit's stats
 * and optional guard rules. The zone is chosen from the card's words first, then the stats are
 * built with it, and both go into the specification, so the place reads the same in each. The
 * stats object is shared: the specification and the result refer to one and the same. Nothing is
 * written back to the card.
 */
export type DirectCardSummonRuntime = Pick<UnitActionFields, 'summonSpec' | 'unitStats' | 'guardRules'>;

/** Empty for a card that calls nobody. */
export function buildDirectBattleSummonRuntime(card: DirectBattleCardDefinition): DirectCardSummonRuntime {
  const { summon } = card;
  // The empty object adds no keys when it is spread, so summon fields already on the card survive.
  if (!summon?.unitId) return {};
  const { special = {} } = card.effect;
  const place = { ...getDirectBattleSummonZone(card), summonLane: summon.lane ?? '' };
  const unitStats = buildUnitStats(card, summon, place);
  // Later rounded to whole rounds and kept from going below 0: 2.5 becomes 3, and -1 becomes 0.
  const duration = special.durationRounds ?? special.calvenneYsmeerManifestationDurationRounds ?? 0;
  const summonSpec: SummonSpec = {
    unitCardId: summon.unitId,
    unitName: summon.name || card.name || summon.unitId,
    ...place,
    control: 'player_controlled',
    ...(summon.uniqueKey && { uniqueSummonKey: summon.uniqueKey }),
    entryDamageDisabled: Boolean(summon.entryDamageDisabled),
    durationRounds: Math.max(0, Math.round(duration)),
    unitStats,
    maintenanceCeCost: Math.max(0, summon.maintenance?.ceCost ?? 0),
  };
  return { summonSpec, unitStats, ...(summon.guard && { guardRules: { ...summon.guard } }) };
}

interface SummonZone {
  placement: 'shikigami_zone' | 'battlefield';
  zoneLabel: string;
}

function getDirectBattleSummonZone({ id, name, summon, tags = [] }: DirectBattleCardDefinition): SummonZone {
  const text = [id, name, summon?.unitId, summon?.name, ...tags].join(' ');
  // Tested before the shikigami words, so a card that matches both patterns lands in the curse
  // zone.
  if (/curse_spirit_manipulation|vaze|咒灵/i.test(text))
    return { placement: 'shikigami_zone', zoneLabel: '咒灵式神区' };
  if (/ten_shadows|zud|式神/i.test(text)) return { placement: 'shikigami_zone', zoneLabel: '式神区' };
  return { placement: 'battlefield', zoneLabel: '战场' };
}

function buildUnitStats(
  card: DirectBattleCardDefinition,
  { unit }: BattleCardSummon,
  place: SummonZone,
): UnitStats {
  const { effect, accuracy } = card;
  const { special = {} } = effect;
  // Kept apart from the card's profile because the attack profile below falls back straight to
  // melee, while the unit's general profile tries the card's first.
  const ownProfile = unless('none', unit?.accuracyProfile);
  // "summon" on the unit counts as unsaid: with "slash" on the card the result is "slash", and
  // "summon" returns only when the card names no type either.
  const damageType = unless('summon', unit?.damageType) || effect.damageType || 'summon';
  const zoneTags = place.placement === 'shikigami_zone' ? ['shikigami', '式神'] : [];
  // The unit's own fields come first so that the checked and clamped values after them win.
  return {
    ...unit,
    ...workOutBody(card, unit),
    damageReductionRatio: clamp(unit?.damageReductionRatio ?? 0, 0, 0.9),
    blockIgnoreRatio: clamp(unit?.blockIgnoreRatio ?? 0, 0, 0.9),
    accuracyProfile: ownProfile || unless('none', accuracy?.profile) || 'melee',
    damageType,
    ...place,
    control: 'player_controlled',
    tags: distinct(['summoned_unit', '召唤单位', ...(card.tags ?? []), ...zoneTags]),
    calvenneYsmeerDamageScale: Math.max(1, special.calvenneYsmeerDamageScale ?? 1),
    calvenneYsmeerCeRegenMultiplier: Math.max(1, special.calvenneYsmeerCeRegenMultiplier ?? 1),
    calvenneYsmeerHpRegenMaxRatio: clamp(special.calvenneYsmeerHpRegenMaxRatio ?? 0, 0, 1),
    attackProfile: {
      accuracyProfile: ownProfile || 'melee',
      hitRateModifier: accuracy?.modifier ?? 0,
      damageScale: 1,
      attackType: damageType,
    },
  };
}

/** A unit without numbers of its own has those of its card; without HP it is as tough as they suggest. */
function workOutBody(
  { effect }: DirectBattleCardDefinition,
  unit: { hp?: number; maxHp?: number; damage?: number; block?: number } | null,
): Required<Pick<UnitStats, 'maxHp' | 'currentHp' | 'damage' | 'block'>> {
  const hp = Math.max(0, unit?.hp || unit?.maxHp || 0);
  // All or nothing: one positive number makes the unit's numbers its own, and those it lacks
  // become 0. A unit with 30 HP alone deals 0 damage, though its card may deal 12. With no
  // positive number, damage and block come from the card.
  const own = unit && Math.max(hp, unit.damage ?? 0, unit.block ?? 0) > 0 ? unit : undefined;
  const damage = Math.max(0, (own ?? effect).damage ?? 0);
  const block = Math.max(0, (own ?? effect).block ?? 0);
  // HP of 0 counts as not given and is derived from block and damage. The floor of 1 comes after
  // rounding, so 0.4 still yields a living unit.
  const maxHp = Math.max(1, Math.round(hp || deriveUnitHp(block, damage)));
  return {
    maxHp,
    currentHp: maxHp,
    damage: own ? damage : roundTo(damage, 3),
    block: own ? block : roundTo(block, 3),
  };
}

/**
 * Turns a placeholder into undefined, so that the `||` chains above move on to their next source.
 */
function unless(placeholder: string, word: string | undefined): string | undefined {
  return word === placeholder ? undefined : word;
}
