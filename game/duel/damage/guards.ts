// The units that step in front of their owner, and how dangerous a unit looks to the enemy's summons.
import { roundStored } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { getDuelUnitTags, isMaximumPomberlyConsumableUnit } from '../field/units.ts';
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, CurseSpiritInterception, DuelBattle, DuelSide } from '../types.ts';

/**
 * Compared with whole tags, so "bodyguard" does not make a guard.
 */
const GUARD_TAGS = ['guard', 'protector', '守护'];
const BERSERK_TAGS = ['狂暴单位', 'berserk'];

/**
 * What rules a unit out is asked first: a berserk unit, or one marked as never a guard, is none
 * even if it also has protectOwner or a guard tag.
 */
export function isDuelGuardUnit(unit: BattlefieldUnit): boolean {
  const { guardRules, targetingRules, control } = unit;
  const tags = getDuelUnitTags(unit);
  if (guardRules.neverCountsAsGuard || targetingRules.neverCountsAsGuard) return false;
  if (control === 'neutral_berserk' || tags.some((tag) => BERSERK_TAGS.includes(tag))) return false;
  return (
    Boolean(
      guardRules.protectOwner ||
        guardRules.interceptsOpponentAttacks ||
        targetingRules.interceptsOpponentAttacks,
    ) || tags.some((tag) => GUARD_TAGS.includes(tag))
  );
}

/**
 * A priority of 0 in the guard rules is a written value and hides the one in the targeting rules;
 * only a missing one falls through.
 */
export function getDuelGuardPriority({ guardRules, targetingRules }: BattlefieldUnit): number {
  return guardRules.priority ?? targetingRules.guardPriority ?? 0;
}

/** Best guard first: by priority, then by HP. */
function getDuelGuardUnitsForSide(battle: DuelBattle, side: DuelSide): BattlefieldUnit[] {
  // The filters make a new array, so the sort leaves the order on the battlefield alone. Priority
  // 10 with 5 HP stands before priority 3 with 200 HP.
  return (battle.battlefieldUnits ?? [])
    .filter((unit) => unit.side === side && isDuelUnitAlive(unit))
    .filter((unit) => isDuelGuardUnit(unit) && !isSuppressedHandSword(unit, battle))
    .sort((one, other) => getDuelGuardPriority(other) - getDuelGuardPriority(one) || other.hp - one.hp);
}

/** The miracle boss's tool, in a turn in which it is held down. */
export function isSuppressedHandSword(unit: BattlefieldUnit, battle: DuelBattle): boolean {
  // The mark holds the turn's number, so it lapses by itself when the next turn begins.
  return (
    unit.unitStats.dravmireHandSword === true &&
    unit.dravmireSuppressedRound === getDuelActionTurnNumber(battle)
  );
}

export interface Interception {
  guard: BattlefieldUnit;
  /**
   * Null when the guard is not a stocked curse; the side's allowance for the turn is then still
   * unspent.
   */
  curseSpiritGuardState: CurseSpiritInterception | null;
}

/** The best guard that may steps in. A side's stocked curses do so once a turn between them, and this spends it. */
export function interceptWithGuard(battle: DuelBattle, side: DuelSide): Interception | undefined {
  // Once the allowance is spent, the search passes over stocked curses and takes the next best
  // guard of another kind.
  const cursesMay = canCurseSpiritManipulationGuardIntercept(battle, side);
  const guard = getDuelGuardUnitsForSide(battle, side).find(
    (unit) => cursesMay || !isMaximumPomberlyConsumableUnit(unit, side),
  );
  // Nothing has been recorded at this point, so a search without a result costs the side nothing.
  if (!guard) return undefined;
  const isCurse = isMaximumPomberlyConsumableUnit(guard, side);
  return {
    guard,
    curseSpiritGuardState: isCurse ? recordCurseSpiritManipulationGuardIntercept(battle, side, guard) : null,
  };
}

/**
 * Damage 100, two actions, priority 10, block 50 and 1000 HP give 135 + 55 + 32 + 14 + 160 = 396;
 * being a guard makes it 916. HP adds at most 160, so guards stand out from units that are merely
 * large.
 */
export function getDuelSummonUnitThreatScore(unit: BattlefieldUnit): number {
  const { actionsPerRound = 1, block = 0 } = unit.unitStats;
  const score =
    Math.max(0, unit.damage) * 1.35 +
    Math.max(0, actionsPerRound - 1) * 55 +
    Math.max(0, getDuelGuardPriority(unit)) * 3.2 +
    Math.max(0, block) * 0.28 +
    Math.min(160, unit.hp * 0.18) +
    (isDuelGuardUnit(unit) ? 520 : 0) +
    threatOfName(unit);
  return roundStored(score, 3);
}

/**
 * A side without a record has not used its allowance. A record from an earlier turn does not bar
 * it either.
 */
function canCurseSpiritManipulationGuardIntercept(battle: DuelBattle, side: DuelSide): boolean {
  return battle.curseSpiritGuardInterceptState?.[side]?.turn !== getDuelActionTurnNumber(battle);
}

function recordCurseSpiritManipulationGuardIntercept(
  battle: DuelBattle,
  side: DuelSide,
  unit: BattlefieldUnit,
): CurseSpiritInterception {
  // Replaces the side's record of the earlier turn. The count is fixed at 1, as a second
  // interception in the same turn is refused before it gets here.
  const record = { turn: getDuelActionTurnNumber(battle), count: 1, unitId: unit.id, unitName: unit.name };
  battle.curseSpiritGuardInterceptState ??= {};
  battle.curseSpiritGuardInterceptState[side] = record;
  return record;
}

/** Each that fits is added. */
const FEARED_NAMES: readonly (readonly [words: RegExp, threat: number])[] = [
  [/blimmerath|布丽默拉/i, 360],
  [/tovrask|托弗拉|嵌合[兽獸]/i, 260],
  [/特[级級]|咒[灵靈]|curse|奥洛佩|希瑟莉|卢内瓦/i, 120],
];

/**
 * Takes in only the unit's wording; damage, block and HP are read by the caller at each scoring.
 */
const threatOfName = oncePerRecord(
  ({ id, cardId, actionId, name, label, tags, unitStats }: BattlefieldUnit) => {
    const text = [id, cardId, actionId, name, label, tags, unitStats.tags].flat().join(' ');
    // A unit whose text fits both the first and the last row gets 360 + 120 = 480.
    return FEARED_NAMES.reduce((total, [words, threat]) => (words.test(text) ? total + threat : total), 0);
  },
);
