// One attack of a unit: a packet of its own, with its own target, scales and roll.

import { roundStored } from '../../base/numbers.ts';
import { duelRandom } from '../chance.ts';
import { getDuelSummonDomainDamageScale, toPenetration } from '../damage/defence.ts';
import { isSuppressedHandSword } from '../damage/guards.ts';
import { applyDuelInstantKillToTarget } from '../damage/hp.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { getPreferredDuelSummonAttackUnitTarget, resolveDuelDamageTarget } from '../damage/targets.ts';
import { getCalvenneYsmeerDamageScale } from '../field/companion.ts';
import { isBlimmerathSummonUnit, isDuelCurseTarget } from '../field/curses.ts';
import {
  getDuelCePoolMultiplierForResource,
  getDuelMartialMultiplierForResource,
  getScaledStarRageMultiplier,
} from '../field/multipliers.ts';
import { setDuelUnitHp } from '../field/units.ts';
import { isCalvenneYsmeerManifestedUnit } from '../resources/battlefield.ts';
import { changeStability } from '../resources/resource.ts';
import { getDuelActivityBossMechanicDamageScale } from '../stocks/miracle-hunt.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  BattlefieldUnit,
  DamageTarget,
  DuelBattle,
  DuelResource,
  PlayedCard,
  SummonAttack,
} from '../types.ts';
import { calculateDuelSummonUnitHitRate } from './unit-hit-rate.ts';

/**
 * Carries out a single attack of a summoned unit and reports it in full. The unit heals if it is
 * due, its blow is scaled, and the attack is dressed as a card so that a target can be chosen;
 * only then can the curse bonus and the hit chance be worked out. A miss ends there, while a hit
 * goes to `land`, which deals the damage and shakes the fighter. On the way the unit's HP, the
 * target and the opponent's stability may change, so repeated attacks must be resolved one after
 * another.
 */
const DAMAGE_PER_SHOCK = 650;
/**
 * Reached at 52 damage, since 52 / 650 = 0.08. The limit holds for one attack; three such hits in
 * a turn can add up to 0.24.
 */
const HIGHEST_SHOCK = 0.08;

/**
 * What the helpers of one attack share. The objects are the live ones, so a change made by one
 * helper is seen by the next.
 */
interface Sortie {
  unit: BattlefieldUnit;
  /** The fighter of the unit's side. */
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
}

/** `index` counts the unit's attacks of this turn from 0. */
export function resolveDuelSummonUnitAttack(
  unit: BattlefieldUnit,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  index: number,
): SummonAttack {
  const attacker = { unitId: unit.id, unitName: unit.name, attackIndex: index + 1, base: unit.damage };
  // Leaves before healing, targeting and the roll, so a suppressed unit neither regenerates nor
  // draws a random number.
  if (isSuppressedHandSword(unit, battle)) return { ...attacker, ...SUPPRESSED_ATTACK };

  const sortie = { unit, actor, opponent, battle };
  const profile = unit.unitStats.attackProfile ?? {};
  // True on every attack of a healing unit, even when the healing itself took place on an earlier
  // one, so each report shows the unit's HP.
  const regenerates = regenerate(sortie);
  const { scale, account } = weighBlow(sortie);
  const action = buildAttackAction(sortie, index);
  // The target is chosen with this figure, still without the curse bonus, because the bonus
  // depends on the target.
  const blow = Math.round(unit.damage * scale);
  const target = resolveDuelDamageTarget(action, opponent, battle, { damage: blow });
  const meetsCurse = isDuelCurseTarget(target.type === 'unit' ? target.unit : opponent);
  // The bonus can only strengthen: a blow of 80 becomes 120 at 1.5 but stays 80 at 0.5.
  const damage = meetsCurse ? Math.round(blow * Math.max(1, profile.curseDamageMultiplier ?? 1)) : blow;

  const chance = calculateDuelSummonUnitHitRate(unit, target, actor, battle, action);
  // Either the attack profile or the unit may promise a hit. The roll is then 0, which no hit rate
  // from 0 upward can fail, and no random number is drawn.
  const isSure = profile.deterministicHit || unit.unitStats.deterministicHit;
  const roll = isSure
    ? 0
    : duelRandom(battle, `summon-unit:${unit.id}:${getDuelActionTurnNumber(battle)}:${index}`);
  // A roll equal to the hit rate still hits. The comparison uses the exact numbers, so two figures
  // that look equal in the rounded report may still mean a miss.
  const evaded = roll > chance.hitRate;
  const { type, id, name, intercepted = false, selectionMode = '' } = target;
  // `damage` is what was sent, even on a miss; damageApplied tells what arrived. The rounded
  // hitRate must follow the spread of `chance`, or the unrounded one would replace it.
  return {
    ...attacker,
    attackType: profile.attackType ?? '',
    damage,
    ...account,
    ...(regenerates && { unitHpAfterRegen: unit.hp }),
    ...chance,
    hitRate: roundStored(chance.hitRate, 4),
    roll: roundStored(roll, 4),
    evaded,
    ...(isSure && { deterministicHit: true }),
    ...(action.blockIgnoreRatio ? { blockIgnoreRatio: action.blockIgnoreRatio } : {}),
    target: { type, id, name, intercepted, selectionMode },
    ...(evaded
      ? { damageApplied: 0, stabilityShock: 0 }
      : land(sortie, { action, target, damage, destroys: meetsCurse && isBlimmerathSummonUnit(unit) })),
  };
}

/** The general's blade destroys any curse that it meets. */
export const CURSE_KILL_REASON = 'blimmerath_curse_instant_kill';

/**
 * Has the same zero damage and shock fields as a miss, so the turn's totals can add it up like any
 * other attack.
 */
const SUPPRESSED_ATTACK = {
  attackType: 'cursed_tool_suppressed',
  damage: 0,
  damageScale: 0,
  damageApplied: 0,
  stabilityShock: 0,
  evaded: false,
  deterministicHit: true,
  suppressed: true,
  suppressedReason: 'dravmire_tactic_suppress_tool',
} as const;

/** Before its first attack of a turn. Answers whether the unit is one that heals. */
function regenerate({ unit, battle }: Sortie): boolean {
  const amount = unit.unitStats.blimmerathTurnEndHpRegen ?? 0;
  // The round is stored on the unit, so one with three attacks heals before the first and not
  // again that turn. Healing stops at the maximum: 90 of 100 HP with 25 regeneration gives 100.
  if (amount > 0 && unit.blimmerathLastRegenRound !== getDuelActionTurnNumber(battle)) {
    setDuelUnitHp(unit, Math.min(unit.maxHp, unit.hp + amount));
    unit.blimmerathLastRegenRound = getDuelActionTurnNumber(battle);
  }
  return amount > 0;
}

/**
 * All factors multiply, and one that does not apply counts as 1. A profile scale of 1.2 in a
 * domain scale of 0.5, with nothing else, gives 0.6.
 */
function weighBlow(sortie: Sortie) {
  const { unit, actor, opponent, battle } = sortie;
  const domains = getDuelSummonDomainDamageScale(actor, opponent);
  const boss = getDuelActivityBossMechanicDamageScale(undefined, actor, opponent, battle);
  const bossScale = boss.scale || 1;
  const scale =
    (unit.unitStats.attackProfile?.damageScale || 1) *
    domains *
    bossScale *
    (isCalvenneYsmeerManifestedUnit(unit) ? getCalvenneYsmeerDamageScale(unit) : 1) *
    (unit.starRagePelldryx ? borrowedStrength(sortie) : 1) *
    (unit.starRageMassAttackBuffRound === getDuelActionTurnNumber(battle)
      ? (unit.starRageMassAttackBuffScale ?? 1)
      : 1);
  // Rounded for the report only; the blow is computed from the exact scale. The boss scale is
  // listed only when it differs from 1.
  const account = {
    damageScale: roundStored(scale, 4),
    domainDamageScale: roundStored(domains, 4),
    ...(bossScale !== 1 && { activityBossMechanicScale: bossScale }),
    ...(boss.reason && { activityBossMechanicReason: boss.reason }),
  };
  return { scale, account };
}

/** The star-rage bird strikes with its summoner's cursed energy and martial arts, each by its own weight. */
function borrowedStrength({ unit: { unitStats }, actor }: Sortie): number {
  const ceWeight = Math.max(0, unitStats.cePoolDamageScale ?? 0);
  const martialWeight = Math.max(0, unitStats.martialDamageScale ?? 0);
  // Without any weight the mean below would divide by zero and turn the damage into NaN.
  if (ceWeight + martialWeight === 0) return 1;
  const ce = getScaledStarRageMultiplier(
    getDuelCePoolMultiplierForResource(actor),
    ceWeight,
    unitStats.cePoolMaxMultiplier,
  );
  const martial = getScaledStarRageMultiplier(
    getDuelMartialMultiplierForResource(actor),
    martialWeight,
    unitStats.martialMaxMultiplier,
  );
  // A weighted mean, so doubling both weights changes nothing here. Multipliers of 1.5 at weight 2
  // and 1.2 at weight 1 give (3 + 1.2) / 3 = 1.4.
  return (ce * ceWeight + martial * martialWeight) / (ceWeight + martialWeight);
}

/** The attack as a card, which is what targets, tactics and packets understand. */
function buildAttackAction(
  { unit, opponent, battle }: Sortie,
  index: number,
): PlayedCard & { label: string } {
  const { damage, targetingRules, unitStats } = unit;
  // A preferred target overrides the one in the unit's targeting rules; without either, the plan
  // holds empty strings.
  const preferred = getPreferredDuelSummonAttackUnitTarget(battle, opponent.side, unit, targetingRules);
  // The index in the id keeps a unit's repeated attacks of a turn apart. The damage written here
  // is the unit's unscaled figure; the weighed blow travels separately.
  return {
    id: `summon_unit_attack_${unit.id}_${index}`,
    label: `${unit.name}·独立攻击`,
    cardType: 'summon_unit_attack',
    damageType: unit.damageType || 'shikigami',
    accuracyProfile: unitStats.attackProfile?.accuracyProfile || 'melee',
    damage,
    effect: { damage },
    blockIgnoreRatio: toPenetration(unitStats.blockIgnoreRatio ?? unitStats.attackProfile?.blockIgnoreRatio),
    targetPlan: {
      ...targetingRules,
      explicitTargetId: preferred?.id ?? targetingRules.explicitTargetId ?? '',
      selectionMode: preferred?.selectionMode ?? targetingRules.selectionMode ?? '',
    },
  };
}

interface Hit {
  action: PlayedCard & { label: string };
  target: DamageTarget;
  /**
   * Already scaled, with any curse bonus included.
   */
  damage: number;
  /** The general's blade has met a curse. */
  destroys: boolean;
}

/**
 * Runs only for an attack that was not evaded. An instant kill does not use the damage figure, but
 * the shock is still reckoned from it if the target is a fighter.
 */
function land({ actor, opponent, battle }: Sortie, { action, target, damage, destroys }: Hit) {
  const application = destroys
    ? applyDuelInstantKillToTarget(target, battle, CURSE_KILL_REASON)
    : applyDuelStandardDamageToTarget(target, damage, battle, {
        actor,
        opponent,
        action,
        sourceKind: 'summon',
        source: 'summon-unit-attack',
        sourceLabel: action.label,
        blockIgnoreRatio: action.blockIgnoreRatio,
        // The blow is weighed for the domains already.
        applyDomainStateScale: false,
      });
  // A fighter is shaken by what was sent at him, however much of it arrives.
  const shock =
    target.type === 'unit' ? 0 : Math.min(HIGHEST_SHOCK, roundStored(damage / DAMAGE_PER_SHOCK, 4));
  // The shock is reported as a positive number and taken off as a negative one. It is 0 for a unit
  // target, so hitting a summon leaves its fighter's stability alone.
  if (shock > 0) changeStability(opponent, -shock);
  return {
    damageApplied: application.applied,
    stabilityShock: shock,
    damageApplication: application,
    ...(application.damageMitigation && { damageMitigation: application.damageMitigation }),
    ...(destroys && ({ instantKill: true, instantKillReason: CURSE_KILL_REASON } as const)),
  };
}
