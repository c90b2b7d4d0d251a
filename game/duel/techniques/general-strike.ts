// The unattuned general's own strike at the end of a turn. No round asks for it, since there the general attacks
// like any other unit; it is offered to those who run a battle in another way.
import { applyDuelInstantKillToTarget } from '../damage/hp.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { characterTarget } from '../damage/targets.ts';
import { isBlimmerathSummonUnit, isDuelCurseTarget } from '../field/curses.ts';
import { setDuelUnitHp } from '../field/units.ts';
import { getBlimmerathProxyUnit } from '../resources/battlefield.ts';
import { changeStability, getDuelResourcePair } from '../resources/resource.ts';
import { CURSE_KILL_REASON } from '../summons/unit-attack.ts';
import {
  type BattlefieldUnit,
  type BlimmerathTurnEndAttackResult,
  type DuelBattle,
  type DuelSide,
  otherSide,
} from '../types.ts';

/**
 * Strikes once for each side whose general is on the field: the general heals, hits the opposing
 * character, shakes his stability and reports the outcome. The battle is changed directly, and the
 * report is read afterwards, so its HP figures are those left by the strike. Without any proxy
 * record the answer is `undefined`; with records but no general it is an empty list.
 */
const USUAL_DAMAGE = 200;
const STABILITY_SHOCK = 0.02;

/** In the order in which the sides first performed their rituals. The strike always hits. */
export function resolveBlimmerathTurnEndAttack(
  battle: DuelBattle,
): BlimmerathTurnEndAttackResult[] | undefined {
  if (!battle.blimmerathProxy) return undefined;
  return Object.values(battle.blimmerathProxy).flatMap(({ side }) => {
    const general = getBlimmerathProxyUnit(battle, side);
    return general ? [strike(general, side, battle)] : [];
  });
}

function strike(general: BattlefieldUnit, side: DuelSide, battle: DuelBattle): BlimmerathTurnEndAttackResult {
  const { blimmerathTurnEndHpRegen = 0, blockIgnoreRatio } = general.unitStats;
  // Healing comes before the blow and stops at the full HP: 950 of 1000 with a regeneration of 100
  // gives 1000.
  if (blimmerathTurnEndHpRegen > 0)
    setDuelUnitHp(general, Math.min(general.maxHp, general.hp + blimmerathTurnEndHpRegen));

  const opponent = getDuelResourcePair(battle, otherSide(side));
  const target = characterTarget(opponent);
  // Both must hold: the unit is recognised as this summon and the opponent counts as a curse.
  // Otherwise the blow goes through the standard damage path.
  const instantKill = isBlimmerathSummonUnit(general) && isDuelCurseTarget(opponent);
  // Read before the damage is applied, while `opponent.hp` is still what the kill will take. A
  // general whose damage is 0 or missing strikes for 200, because `||` passes over zero; a
  // negative figure ends as 0.
  const damage = Math.max(0, instantKill ? opponent.hp : general.damage || USUAL_DAMAGE);
  const label = `${general.name || '布丽默拉'}·回合末攻击`;
  const damageApplication = instantKill
    ? applyDuelInstantKillToTarget(target, battle, CURSE_KILL_REASON)
    : applyDuelStandardDamageToTarget(target, damage, battle, {
        actor: getDuelResourcePair(battle, side),
        opponent,
        action: { id: 'blimmerath_turn_end_attack', label, cardType: 'summon_unit_attack' },
        sourceKind: 'summon',
        source: 'blimmerath-turn-end',
        sourceLabel: label,
        blockIgnoreRatio,
      });
  // Applied after either kind of blow, and not scaled by the damage that got through.
  changeStability(opponent, -STABILITY_SHOCK);

  const { applied, damageMitigation } = damageApplication;
  return {
    side,
    targetSide: opponent.side,
    unitId: general.id,
    damage,
    damageApplied: applied,
    damageApplication,
    ...(damageMitigation && { damageMitigation }),
    instantKill,
    ...(instantKill && { instantKillReason: CURSE_KILL_REASON }),
    unitHpAfterRegen: general.hp,
    targetHpAfter: opponent.hp,
  };
}
