// Which units are in play, and what they mean for a side's own survival.
import { oncePerRecord } from '../../base/remember.ts';
import { includesAny } from '../../base/text.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource, DuelSide, UnitSide } from '../types.ts';

type Field = Pick<DuelBattle, 'battlefieldUnits' | 'blimmerathProxy'>;

/** A unit that was defeated, dismissed or has expired is out of play: it neither acts nor is met, whatever its HP. */
export function isDuelUnitAlive({ active, defeated, hp }: BattlefieldUnit): boolean {
  return active && !defeated && hp > 0;
}

/** A neutral unit that was summoned in the usual way still counts as its owner's. */
export function getControllingSide({ controllerSide, ownerSide }: BattlefieldUnit): UnitSide {
  return controllerSide || ownerSide;
}

/** At 0 HP a side has lost, unless its shikigami still fights in its place. */
export function isDuelResourceDefeated({ hp, side }: DuelResource, battle: Field): boolean {
  return hp <= 0 && !isBlimmerathProxyProtectingSide(battle, side);
}

export function isBlimmerathProxyProtectingSide(battle: Field, side: DuelSide): boolean {
  const proxy = battle.blimmerathProxy?.[side];
  if (!proxy?.active) return false;
  return !proxy.unitId || getBlimmerathProxyUnit(battle, side) !== undefined;
}

/** The general, while it fights for that side. */
export function getBlimmerathProxyUnit(battle: Field, side: DuelSide): BattlefieldUnit | undefined {
  const proxy = battle.blimmerathProxy?.[side];
  if (!proxy?.active) return undefined;
  return battle.battlefieldUnits?.find((unit) => unit.id === proxy.unitId && isDuelUnitAlive(unit));
}

/** The cursed companion, fully manifested on that side. */
export function getActiveCalvenneYsmeerManifestationUnit(
  battle: Field,
  side: DuelSide,
): BattlefieldUnit | undefined {
  return battle.battlefieldUnits?.find(
    (unit) =>
      isDuelUnitAlive(unit) && getControllingSide(unit) === side && isCalvenneYsmeerManifestedUnit(unit),
  );
}

const COMPANION_NAMES = ['ysmeer_full_manifestation', 'calvenne_ysmeer_manifestation', '奎隆伊斯蜜'];

export function isCalvenneYsmeerManifestedUnit(unit: BattlefieldUnit): boolean {
  return includesAny(getUnitText(unit), COMPANION_NAMES);
}

/** The words by which rules recognise a unit, as they are written. A unit keeps them for life. */
export const getUnitText = oncePerRecord((unit: BattlefieldUnit): string => {
  const { id, cardId, actionId, name, label, summonLane, zoneLabel, tags, unitStats } = unit;
  const words = [id, cardId, actionId, name, label, summonLane, zoneLabel, tags, unitStats.tags];
  return words.flat().filter(Boolean).join(' ');
});
