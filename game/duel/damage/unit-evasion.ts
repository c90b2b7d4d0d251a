// Some units dodge by themselves, at a rate that no attacker changes.
import { clamp, roundStored } from '../../base/numbers.ts';
import { duelRandom } from '../chance.ts';
import { isCalvenneVolume0YsmeerManifestedUnit } from '../field/companion.ts';
import { showDuelFloatingCombatText } from '../field/floating-text.ts';
import { isCalvenneYsmeerManifestedUnit } from '../resources/battlefield.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelBattle, UnitEvasionResult, UnitTarget } from '../types.ts';
import { normalizeRate } from './hit-rates.ts';

/**
 * Decides whether a battlefield unit dodges by itself. The rate comes from the unit's stats, with
 * an inborn rate for certain manifested units, and is kept between 0 and 0.95. One draw from the
 * battle's random source is compared with it, and a dodge goes on to the evasion log and the
 * floating text. The result only reports the dodge; nothing here changes any damage.
 */
const PROFILE = 'unit_fixed_evasion';

export function getDuelUnitFixedEvasionRate(unit: BattlefieldUnit): number {
  const { fixedEvasionRate, evasionRate } = unit.unitStats;
  // A fixedEvasionRate of 0 still wins over evasionRate, because ?? passes over only null and
  // undefined. The cap leaves even the nimblest unit a 5% chance of being hit.
  return clamp(normalizeRate(fixedEvasionRate ?? evasionRate, getInbornRate(unit)), 0, 0.95);
}

/** A unit that cannot dodge draws nothing. A dodge is logged and shown. */
export function resolveDuelUnitFixedEvasion(target: UnitTarget, battle: DuelBattle): UnitEvasionResult {
  const rate = getDuelUnitFixedEvasionRate(target.unit);
  if (rate === 0)
    return { checked: false, evaded: false, profile: PROFILE, evasionRate: 0, hitRate: 1, roll: 0 };
  const roll = duelRandom(battle, `${PROFILE}:${target.unit.id}`);
  // The unrounded numbers decide, and rounding is for the record: with a rate of 0.35 a roll of
  // 0.34998 dodges, though it is stored as 0.35.
  const result: UnitEvasionResult = {
    checked: true,
    evaded: roll < rate,
    profile: PROFILE,
    evasionRate: roundStored(rate, 4),
    hitRate: roundStored(1 - rate, 4),
    roll: roundStored(roll, 4),
    targetId: target.id,
    targetName: target.name,
  };
  if (result.evaded) tellOfDodge(result, target, battle);
  return result;
}

function getInbornRate(unit: BattlefieldUnit): number {
  // Asked first, so a unit that passes both tests gets 0.6 and not 0.35.
  if (isCalvenneVolume0YsmeerManifestedUnit(unit)) return 0.6;
  return isCalvenneYsmeerManifestedUnit(unit) ? 0.35 : 0;
}

function tellOfDodge(
  { hitRate, roll }: UnitEvasionResult,
  { unit, name, side }: UnitTarget,
  battle: DuelBattle,
): void {
  // The log is created with the first dodge and keeps the newest entry in front.
  battle.evasionLog ??= [];
  battle.evasionLog.unshift({
    round: getDuelActionTurnNumber(battle),
    actorSide: '',
    defenderSide: side,
    actionId: PROFILE,
    actionLabel: unit.unitStats.fixedEvasionLabel || '固定闪避',
    profile: PROFILE,
    hitRate,
    roll,
    evaded: true,
    targetName: name,
    detail: `${name} 触发固定闪避。`,
  });
  showDuelFloatingCombatText(battle, '闪避', 'miss', side);
}
