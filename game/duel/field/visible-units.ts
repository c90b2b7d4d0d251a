// The battlefield as somebody sees it who looks at the battle.
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import type { BattlefieldUnit, DuelBattle } from '../types.ts';

/** Copies of those in play, in the order of their coming. */
export function getVisibleDuelBattlefieldUnits(
  battle: DuelBattle,
): (BattlefieldUnit & { displayType: 'unit' })[] {
  return (battle.battlefieldUnits ?? [])
    .filter(isDuelUnitAlive)
    .map((unit) => ({ ...unit, displayType: 'unit' }));
}

/** A thing that lies there, and no creature. */
export function isDuelCursedToolBattlefieldUnit({ unitStats }: BattlefieldUnit): boolean {
  return unitStats.unitKind === 'cursed_tool_object' || unitStats.battlefieldObjectType === 'cursed_tool';
}
