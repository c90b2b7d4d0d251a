// The units of a battle: who stands for a side, and how a unit's HP is written.
import { roundStored } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { getControllingSide, isDuelUnitAlive } from '../resources/battlefield.ts';
import type { BattlefieldUnit, DuelBattle, DuelSide, SummonLogEntry } from '../types.ts';

/** Every unit that ever came, in play or not: the battle's own list. */
export function getDuelBattlefieldUnits(battle: DuelBattle): BattlefieldUnit[] {
  battle.battlefieldUnits ??= [];
  return battle.battlefieldUnits;
}

/** Those in play that obey the side, in the order of their coming. */
export function getDuelBattlefieldUnitsForSide(battle: DuelBattle, side: DuelSide): BattlefieldUnit[] {
  return (battle.battlefieldUnits ?? []).filter((unit) => isServing(unit, side));
}

export function logSummon(battle: DuelBattle, entry: SummonLogEntry): void {
  battle.summonLog ??= [];
  battle.summonLog.unshift(entry);
}

/** At 0 the unit is defeated and leaves play; HP that is given later does not bring it back. */
export function setDuelUnitHp(unit: BattlefieldUnit, hp: number): void {
  unit.hp = roundStored(Math.max(0, hp), 1);
  if (unit.hp > 0) return;
  unit.defeated = true;
  unit.active = false;
}

/** Of a fighter or a unit. Half a point is not worth a healing. */
export function hasDuelMissingHp({ hp, maxHp }: { hp: number; maxHp: number }): boolean {
  return maxHp > 0 && hp < maxHp - 0.5;
}

export const getDuelUnitTags = oncePerRecord(({ tags }: BattlefieldUnit): readonly string[] =>
  tags.map((tag) => tag.toLowerCase()),
);

/** A stocked curse of that side: what the curse-spiral finisher can fuse. */
export function isMaximumPomberlyConsumableUnit(unit: BattlefieldUnit, side: DuelSide): boolean {
  return isServing(unit, side) && getControllingSide(unit) === side && isNamedAsStockedCurse(unit);
}

export function getActiveCurseSpiritManipulationUnitCount(battle: DuelBattle, side: DuelSide): number {
  return (battle.battlefieldUnits ?? []).filter((unit) => isMaximumPomberlyConsumableUnit(unit, side)).length;
}

export function markMaximumPomberlyUsed(battle: DuelBattle, side: DuelSide, turn: number): void {
  battle.maximumPomberlyState ??= {};
  battle.maximumPomberlyState[side] = { lastUsedRound: Math.max(1, turn) };
}

function isServing(unit: BattlefieldUnit, side: DuelSide): boolean {
  return unit.side === side && unit.control === 'player_controlled' && isDuelUnitAlive(unit);
}

const CURSE_WORDS = /curse_spirit|cursed_spirit|vaze|咒灵|咒靈/i;
/** The general and the star-rage bird are nobody's stock, wherever they stand. */
const NEVER_STOCKED = /blimmerath|布丽默拉|布麗默拉|pelldryx|佩尔德/i;

const isNamedAsStockedCurse = oncePerRecord((unit: BattlefieldUnit): boolean => {
  const { id, cardId, actionId, name, label, summonLane, zoneLabel, tags } = unit;
  const text = [id, cardId, actionId, name, label, summonLane, zoneLabel, ...tags].join(' ');
  return CURSE_WORDS.test(text) && !NEVER_STOCKED.test(text);
});
