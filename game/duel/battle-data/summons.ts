// The unit that a card calls onto the field: how tough it is, where it stands and what it needs.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { clamp, roundTo, toNumber } from '../../base/numbers.ts';
import { includesAny, toSafeText } from '../../base/text.ts';
import type { CardRecord } from './types.ts';

/**
 * Builds the full description of the unit that a card summons, or null if the card names no unit.
 * Identity and upkeep come from the card's summon entry, the zone is picked by words found in ids,
 * names and tags, and the combat numbers come from the stored unit or else from the card's effect.
 * The card is not changed. The guard, maintenance and unit records are shallow copies, so objects
 * nested inside them are still shared with the card.
 */
export interface BattleSummonRuntime {
  unitId: string;
  name: string;
  uniqueKey: string | null;
  entryDamageDisabled: boolean;
  placement: 'shikigami_zone' | 'battlefield';
  zoneLabel: string;
  summonLane: string;
  guard: JsonRecord | null;
  maintenance: JsonRecord | null;
  unit: JsonRecord & {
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

const HP_PER_BLOCK = 4.5;
const HP_PER_DAMAGE = 3.5;

export function resolveBattleCardSummonRuntime(
  card: CardRecord | null | undefined,
): BattleSummonRuntime | null {
  const summon = isRecord(card?.summon) ? card.summon : {};
  const unitId = toSafeText(summon.unitId);
  if (!card || !unitId) return null;
  return {
    unitId,
    name: toSafeText(summon.name || card.name || unitId),
    uniqueKey: toSafeText(summon.uniqueKey) || null,
    entryDamageDisabled: Boolean(summon.entryDamageDisabled),
    ...getBattleCardSummonZone(card, summon),
    summonLane: toSafeText(summon.lane),
    guard: isRecord(summon.guard) ? { ...summon.guard } : null,
    maintenance: isRecord(summon.maintenance) ? { ...summon.maintenance } : null,
    unit: settleUnit(card, isRecord(summon.unit) ? summon.unit : {}),
  };
}

/** A unit without numbers of its own takes them from the card that calls it. */
function settleUnit(card: CardRecord, stored: JsonRecord): BattleSummonRuntime['unit'] {
  const effect = isRecord(card.effect) ? card.effect : {};
  const accuracy = isRecord(card.accuracy) ? card.accuracy : {};
  // hp goes before maxHp, and a written 0 counts as written, so maxHp is read only when hp is null
  // or undefined.
  const hp = atLeast0(stored.hp ?? stored.maxHp);
  const hasOwnStats = hp > 0 || atLeast0(stored.damage) > 0 || atLeast0(stored.block) > 0;
  // One positive number of its own is enough for the unit to supply both values. A unit that
  // writes only damage 5 does not borrow the card's block.
  const { damage, block } = hasOwnStats ? stored : effect;
  // With block 10 and damage 4 this gives 45 + 14 = 59. It is used only where the written HP is 0.
  const derivedHp = atLeast0(block) * HP_PER_BLOCK + atLeast0(damage) * HP_PER_DAMAGE;
  // The floor of 1 keeps a unit with no numbers at all from entering with 0 HP.
  const maxHp = Math.max(1, roundTo(hp || derivedHp, 0));
  // The stored fields are spread first so that the settled values below replace them. The unit
  // enters at full HP, whatever currentHp was stored.
  return {
    ...stored,
    maxHp,
    currentHp: maxHp,
    damage: roundTo(atLeast0(damage), 3),
    block: roundTo(atLeast0(block), 3),
    damageReductionRatio: clamp(toNumber(stored.damageReductionRatio), 0, 0.9),
    blockIgnoreRatio: clamp(toNumber(stored.blockIgnoreRatio), 0, 0.9),
    accuracyProfile: firstOtherThan('none', [stored.accuracyProfile, accuracy.profile]) ?? 'melee',
    damageType: firstOtherThan('summon', [stored.damageType]) ?? (toSafeText(effect.damageType) || 'summon'),
  };
}

const curseSpiritWords = ['curse_spirit_manipulation', 'vaze', '咒灵'];
const shikigamiWords = ['ten_shadows', 'zud', '式神'];

function getBattleCardSummonZone(
  card: CardRecord,
  summon: JsonRecord,
): Pick<BattleSummonRuntime, 'placement' | 'zoneLabel'> {
  // flat lets tags be a list or a single value. The text is put in lower case, so words in the
  // lists above must be in lower case to match.
  const text = [card.id, card.name, summon.unitId, summon.name, card.tags]
    .flat()
    .map((part) => toSafeText(part))
    .join(' ')
    .toLowerCase();
  // Tested first, so a card with words from both lists gets the curse spirit zone.
  if (includesAny(text, curseSpiritWords)) return { placement: 'shikigami_zone', zoneLabel: '咒灵式神区' };
  if (includesAny(text, shikigamiWords)) return { placement: 'shikigami_zone', zoneLabel: '式神区' };
  return { placement: 'battlefield', zoneLabel: '战场' };
}

function atLeast0(value: unknown): number {
  return Math.max(0, toNumber(value));
}

/**
 * The given word counts as not written, just like an empty text. With "none" in the unit and
 * "ranged" on the card the answer is "ranged"; if neither helps it is undefined, and the caller
 * supplies the default.
 */
function firstOtherThan(empty: string, values: readonly unknown[]): string | undefined {
  return values.map((value) => toSafeText(value)).find((text) => text !== '' && text !== empty);
}
