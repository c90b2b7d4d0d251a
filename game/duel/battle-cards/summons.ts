// The unit that a card calls onto the field: how tough it is, where it stands and what it needs.

import { atLeastZero, clamp, roundTo } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import type { DuelAction } from '../types.ts';
import type { BattleCardSummon } from './types.ts';

/**
 * The unit ready to be placed: name, zone and numbers are settled, and gaps in the card's record
 * are filled. Guard and maintenance are shallow copies, so setting a field on them leaves the
 * card's record as it was.
 */
export interface BattleSummonRuntime {
  unitId: string;
  name: string;
  uniqueKey: string | null;
  entryDamageDisabled: boolean;
  placement: 'shikigami_zone' | 'battlefield';
  zoneLabel: string;
  summonLane: string;
  guard: BattleCardSummon['guard'];
  maintenance: BattleCardSummon['maintenance'];
  unit: {
    /**
     * Carried over from the stored unit as written and possibly absent or 0; maxHp holds the
     * settled value.
     */
    hp?: number;
    maxHp: number;
    currentHp: number;
    damage: number;
    block: number;
    damageReductionRatio: number;
    blockIgnoreRatio: number;
    accuracyProfile: string;
    damageType: string;
  };
}

/** How tough a unit is that has no HP of its own. */
export function deriveUnitHp(block: number, damage: number): number {
  // A block of 10 and a damage of 4 give 45 + 14 = 59.
  return block * 4.5 + damage * 3.5;
}

export function resolveBattleCardSummonRuntime(card: DuelAction): BattleSummonRuntime | null {
  const { summon } = card;
  // Null is the answer for a card that calls no unit, so callers must expect it.
  if (!summon?.unitId) return null;
  return {
    unitId: summon.unitId,
    name: summon.name || card.name || summon.unitId,
    uniqueKey: summon.uniqueKey || null,
    entryDamageDisabled: Boolean(summon.entryDamageDisabled),
    ...getBattleCardSummonZone(card, summon),
    summonLane: summon.lane ?? '',
    guard: summon.guard ? { ...summon.guard } : null,
    maintenance: summon.maintenance ? { ...summon.maintenance } : null,
    unit: settleUnit(card, summon.unit ?? {}),
  };
}

/** A unit without numbers of its own takes them from the card that calls it. */
function settleUnit(
  { effect = {}, accuracy }: DuelAction,
  stored: Partial<NonNullable<BattleCardSummon['unit']>>,
): BattleSummonRuntime['unit'] {
  const hp = atLeastZero(stored.hp);
  // One number above 0 is enough to make the unit's own record count, and then gaps are not filled
  // from the card. A unit with damage 6 and no block keeps a block of 0 even if the card blocks
  // 20, and its derived HP is 6 * 3.5 = 21.
  const hasOwnStats = hp > 0 || atLeastZero(stored.damage) > 0 || atLeastZero(stored.block) > 0;
  const { damage, block } = hasOwnStats ? stored : effect;
  const derivedHp = deriveUnitHp(atLeastZero(block), atLeastZero(damage));
  // An HP of 0 means not given and falls back to the derived figure. The floor of 1 keeps a unit
  // without any numbers from arriving with no HP.
  const maxHp = Math.max(1, roundTo(hp || derivedHp, 0));
  // The stored fields are spread first so that the settled ones below replace them.
  return {
    ...stored,
    maxHp,
    currentHp: maxHp,
    damage: roundTo(atLeastZero(damage), 3),
    block: roundTo(atLeastZero(block), 3),
    damageReductionRatio: clamp(stored.damageReductionRatio ?? 0, 0, 0.9),
    blockIgnoreRatio: clamp(stored.blockIgnoreRatio ?? 0, 0, 0.9),
    accuracyProfile: firstOtherThan('none', [stored.accuracyProfile, accuracy?.profile]) ?? 'melee',
    damageType: firstOtherThan('summon', [stored.damageType]) ?? (effect.damageType || 'summon'),
  };
}

/**
 * Both lists must stay in small letters, because the text searched is lowered first.
 */
const curseSpiritWords = ['curse_spirit_manipulation', 'vaze', '咒灵'];
const shikigamiWords = ['ten_shadows', 'zud', '式神'];

function getBattleCardSummonZone(
  card: DuelAction,
  summon: BattleCardSummon,
): Pick<BattleSummonRuntime, 'placement' | 'zoneLabel'> {
  // The tags are a list inside this list, hence the flattening before the join. One match in the
  // id, the names or the tags is enough.
  const text = [card.id, card.name, summon.unitId, summon.name, card.tags].flat().join(' ').toLowerCase();
  // Asked first, so a card that matches both lists gets this label.
  if (includesAny(text, curseSpiritWords)) return { placement: 'shikigami_zone', zoneLabel: '咒灵式神区' };
  if (includesAny(text, shikigamiWords)) return { placement: 'shikigami_zone', zoneLabel: '式神区' };
  return { placement: 'battlefield', zoneLabel: '战场' };
}

/**
 * Passes over missing and blank texts as well as the given placeholder. When nothing is left it
 * returns undefined, so that the caller's own default after ?? applies.
 */
function firstOtherThan(empty: string, values: readonly (string | undefined)[]): string | undefined {
  return values.find((text) => text && text !== empty);
}
