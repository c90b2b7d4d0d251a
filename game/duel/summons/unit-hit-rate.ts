// How likely a unit is to hit a fighter or another unit.
import { clamp, roundStored } from '../../base/numbers.ts';
import {
  getDuelHitRateFromMartialDiff,
  getDuelSummonAttackDefenderMartialScore,
  getDuelSummonUnitMartialScore,
  normalizeRate,
} from '../damage/hit-rates.ts';
import { getActiveDuelEvasionStatusBonus } from '../field/status-scales.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { resolveActionModifiers, resolveDefenseModifiers } from '../tactics/modifiers.ts';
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
  const attackerMartial = getDuelSummonUnitMartialScore(unit);
  const defenderMartial = getDuelSummonAttackDefenderMartialScore(target);
  const { hitRateBonus } = resolveActionModifiers(battle, actor.side, action);
  const { byAction, byStatus, byTactic } =
    target.type === 'unit' ? NO_EVASION : evasionOf(target.resource, battle);
  const evasion = byAction + byStatus + byTactic;
  const aim =
    getDuelHitRateFromMartialDiff(attackerMartial - defenderMartial) +
    normalizeRate(unit.unitStats.attackProfile?.hitRateModifier, 0) +
    hitRateBonus;
  return {
    hitRate: clamp(aim - evasion, 0.05, 0.96),
    attackerMartial: roundStored(attackerMartial, 2),
    defenderMartial: roundStored(defenderMartial, 2),
    attackerTacticHitBonus: roundStored(hitRateBonus, 4),
    defenderEvasionBonus: roundStored(evasion, 4),
    defenderActionEvasionBonus: roundStored(byAction, 4),
    defenderStatusEvasionBonus: roundStored(byStatus, 4),
    defenderTacticEvasionBonus: roundStored(byTactic, 4),
  };
}

const NO_EVASION = { byAction: 0, byStatus: 0, byTactic: 0 };

function evasionOf(defender: DuelResource, battle: DuelBattle): typeof NO_EVASION {
  return {
    byAction: getDuelActionContext(battle, defender.side).evasionBonus ?? 0,
    byStatus: getActiveDuelEvasionStatusBonus(defender, battle),
    byTactic: resolveDefenseModifiers(battle, defender.side).evasionBonus,
  };
}
