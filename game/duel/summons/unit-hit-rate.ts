// How likely a unit is to hit a fighter or another unit.
import { clamp, roundStored } from '../../base/numbers.ts';
import { getDefenderEvasionBonuses } from '../damage/evasion.ts';
import {
  getDuelHitRateFromMartialDiff,
  getDuelSummonAttackDefenderMartialScore,
  getDuelSummonUnitMartialScore,
  normalizeRate,
} from '../damage/hit-rates.ts';
import { getDuelTacticActionModifiers } from '../tactics/modifiers.ts';
import type {
  BattlefieldUnit,
  DamageTarget,
  DuelAction,
  DuelBattle,
  DuelResource,
  UnitHitRate,
} from '../types.ts';

/** The rate is exact; its terms are rounded for the record. */
export function calculateDuelSummonUnitHitRate(
  unit: BattlefieldUnit,
  target: DamageTarget,
  actor: DuelResource,
  battle: DuelBattle,
  action: DuelAction,
): UnitHitRate {
  // Both scores stay unrounded here, because the rate is worked out from their exact difference.
  // Only the copies in the returned record are rounded.
  const attackerMartial = getDuelSummonUnitMartialScore(unit);
  const defenderMartial = getDuelSummonAttackDefenderMartialScore(target);
  // The opponent is left out because the hit bonus never reads the finish window, the one thing
  // that depends on the opponent.
  const { hitRateBonus } = getDuelTacticActionModifiers(action, actor, undefined, battle);
  // Only a fighter has evasion bonuses. A unit target takes the zeros, so its defence lies in its
  // martial score alone.
  const bonuses = target.type === 'unit' ? NO_EVASION : getDefenderEvasionBonuses(target.resource, battle);
  const evasion = bonuses.action + bonuses.status + bonuses.tactic;
  const aim =
    getDuelHitRateFromMartialDiff(attackerMartial - defenderMartial) +
    normalizeRate(unit.unitStats.attackProfile?.hitRateModifier, 0) +
    hitRateBonus;
  // Evasion comes off before the clamp, so aim above the ceiling can still absorb it: 1.1 less 0.2
  // gives 0.9, where clamping first would give 0.76.
  return {
    hitRate: clamp(aim - evasion, 0.05, 0.96),
    attackerMartial: roundStored(attackerMartial, 2),
    defenderMartial: roundStored(defenderMartial, 2),
    attackerTacticHitBonus: roundStored(hitRateBonus, 4),
    defenderEvasionBonus: roundStored(evasion, 4),
    defenderActionEvasionBonus: roundStored(bonuses.action, 4),
    defenderStatusEvasionBonus: roundStored(bonuses.status, 4),
    defenderTacticEvasionBonus: roundStored(bonuses.tactic, 4),
  };
}

const NO_EVASION = { action: 0, status: 0, tactic: 0 };
