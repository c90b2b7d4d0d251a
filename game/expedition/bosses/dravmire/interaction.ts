// The boss who stocks miracles fights beside his hand sword, and the player chooses at which of the two he aims.
import { isRecord, type JsonRecord } from '../../../base/json.ts';
import { toSafeText } from '../../../base/text.ts';
import { getDuelSelectedHandActions } from '../../../duel/field/hands.ts';
import { isDuelCursedToolBattlefieldUnit } from '../../../duel/field/visible-units.ts';
import { getControllingSide, isDuelUnitAlive } from '../../../duel/resources/battlefield.ts';
import type { BattlefieldUnit, DuelBattle } from '../../../duel/types.ts';

export interface DravmireTargetChoice {
  id: string;
  kind: 'cursed_tool' | 'boss';
  label: string;
  hp: number;
  maxHp: number;
}

export function getDravmireInteractionState({ activityContext }: DuelBattle): JsonRecord | undefined {
  return activityContext?.dravmireInteraction;
}

/** The sword while it is in play, then the boss. */
export function getDravmireTargetChoices(battle: DuelBattle): DravmireTargetChoice[] {
  if (!getDravmireInteractionState(battle)) return [];
  const { id, side, hp, maxHp } = battle.resourceState.p2;
  const boss: DravmireTargetChoice = {
    id: id || side,
    kind: 'boss',
    label: '菲利安德拉米',
    hp: Math.max(0, hp),
    maxHp,
  };
  const sword = findHandSword(battle);
  if (!sword) return [boss];
  return [
    { id: sword.id, kind: 'cursed_tool', label: '手形刀柄咒具', hp: sword.hp, maxHp: sword.maxHp },
    boss,
  ];
}

export function getDravmireTargetChoiceById(
  battle: DuelBattle,
  id: string,
): DravmireTargetChoice | undefined {
  return getDravmireTargetChoices(battle).find((choice) => choice.id === id);
}

export function hasSelectedDravmireRangeAdjustment(battle: DuelBattle): boolean {
  return getDuelSelectedHandActions(battle, 'left').some(
    ({ action }) => action.rangeAdjustment || action.effects?.rangeAdjustment,
  );
}

/** The name of whatever the interaction holds: a record with a label, a word or a number. */
export function getDravmireDisplayLabel(value: unknown, fallback = '未判明'): string {
  const text = isRecord(value) ? toSafeText(value.label || value.name) : toSafeText(value).trim();
  return text || fallback;
}

function findHandSword({ battlefieldUnits = [] }: DuelBattle): BattlefieldUnit | undefined {
  const inPlay = battlefieldUnits.filter(isDuelUnitAlive);
  return (
    inPlay.find(({ unitStats }) => unitStats.dravmireHandSword) ??
    inPlay.find((unit) => isDuelCursedToolBattlefieldUnit(unit) && getControllingSide(unit) === 'right')
  );
}

declare module '../../../duel/types/battle.ts' {
  interface DuelActivityContext {
    /** What the boss and his sword intend, and how far the player has come against them. */
    dravmireInteraction?: JsonRecord;
  }
}
