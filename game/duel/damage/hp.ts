// The last step of every blow and every healing: the target's own defences, and its HP.
import { withFields } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { getDuelActionTemporaryResourceCap } from '../field/status-scales.ts';
import { setDuelUnitHp } from '../field/units.ts';
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import { askScenarios } from '../scenario.ts';
import { applyDuelMiracleLethalPrevention } from '../stocks/miracles.ts';
import type {
  CharacterTarget,
  DamageApplication,
  DamageLimit,
  DamageTarget,
  DuelBattle,
  DuelResource,
  UnitTarget,
} from '../types.ts';
import { toPenetration } from './defence.ts';
import { handleBlimmerathUnitDefeat } from './proxy.ts';
import { holderOf } from './targets.ts';
import { resolveDuelUnitFixedEvasion } from './unit-evasion.ts';

/**
 * The block share and the evasion switch matter only for units, and the source only for
 * characters; the other kind of target ignores them.
 */
export interface HpDamageOptions {
  /** The share of a unit's block that does not count. */
  blockIgnoreRatio?: number | undefined;
  /** Told to a scenario's limit and to a miracle. */
  source?: string;
  /**
   * Skips the unit's own dodge altogether, so it is not even resolved; block and reduction still
   * count.
   */
  ignoreUnitFixedEvasion?: boolean;
}

/** Commits an amount that is scaled already. A summoner whom the general protects is not held at 1 HP here. */
export function applyDuelHpDamageToTarget(
  target: DamageTarget,
  amount: number,
  battle: DuelBattle,
  options: HpDamageOptions = {},
): DamageApplication {
  // An amount of 0, below 0 or NaN ends here, as does a unit no longer alive. That answer has no
  // HP figures and no target id.
  if (!canBeReached(target, amount)) return noDamage(target);
  return target.type === 'unit'
    ? damageUnit(target, amount, battle, options)
    : damageCharacter(target, amount, battle, options.source ?? 'hp-damage');
}

/** Up to the target's cap; whoever stands above it keeps what he has. */
export function applyDuelHpHealingToTarget(target: DamageTarget, amount: number): DamageApplication {
  if (!canBeReached(target, amount)) return { targetType: target.type, applied: 0 };
  const beforeHp = hpOf(target);
  if (target.type === 'unit') {
    // A unit at 120 of 100 HP stays at 120, and one at 95 that is healed by 10 stops at 100.
    setDuelUnitHp(target.unit, Math.min(beforeHp + amount, Math.max(beforeHp, target.unit.maxHp)));
  } else {
    const cap = getDuelActionTemporaryResourceCap(target.resource, 'hp');
    target.resource.hp = tenths(Math.min(beforeHp + amount, cap));
  }
  // Measured from the stored HP, so the amount reported is what arrived and not what was offered.
  const afterHp = hpOf(target);
  return { ...identify(target), applied: tenths(afterHp - beforeHp), beforeHp, afterHp };
}

/** No shield, block or dodge counts. Only a scenario's limit and a miracle stand against it. */
export function applyDuelInstantKillToTarget(
  target: DamageTarget,
  battle: DuelBattle,
  reason?: string,
): DamageApplication {
  // Without a reason the scenario and the miracle are told "instant-kill", while the result says
  // "instant_kill".
  const outcome = target.type === 'unit' ? killUnit(target, battle) : killCharacter(target, battle, reason);
  return { ...outcome, reason: reason || 'instant_kill' };
}

/** A unit that has left play is out of everybody's reach. */
export function canBeReached(target: DamageTarget, amount: number): boolean {
  // A character can be reached even at 0 HP; only units are asked whether they are alive.
  return amount > 0 && (target.type === 'character' || isDuelUnitAlive(target.unit));
}

export function noDamage({ type }: DamageTarget): DamageApplication {
  return { targetType: type, applied: 0, overkill: 0, defeated: false };
}

/**
 * The order is dodge, block, reduction, HP. A blow of 100 on a block of 30 with penetration 0.5
 * loses 15; a reduction of 0.2 takes 17 of the remaining 85, and the unit loses 68.
 */
function damageUnit(
  target: UnitTarget,
  damage: number,
  battle: DuelBattle,
  options: HpDamageOptions,
): DamageApplication {
  const { unit } = target;
  // Kept before anything is written, because the loss and the defeat are both found by comparing
  // it with the HP afterwards.
  const beforeHp = unit.hp;
  const evasion = options.ignoreUnitFixedEvasion ? undefined : resolveDuelUnitFixedEvasion(target, battle);
  if (evasion?.evaded) return { ...describeLoss(target, beforeHp), blocked: 0, evaded: true, evasion };

  const block = Math.max(0, unit.unitStats.block ?? 0);
  const penetration = toPenetration(options.blockIgnoreRatio);
  // Never more than the damage, or a strong block would turn the blow into healing.
  const blocked = Math.min(damage, block * (1 - penetration));
  // At least a tenth of what passes the block gets through. A negative ratio counts as 0 in the
  // next step.
  const reductionRatio = Math.min(unit.unitStats.damageReductionRatio ?? 0, 0.9);
  const reduced = (damage - blocked) * Math.max(0, reductionRatio);
  const taken = damage - blocked - reduced;
  setDuelUnitHp(unit, beforeHp - taken);

  const application = describeLoss(target, beforeHp);
  // Reckoned from the damage taken, as the stored HP does not show it: 68 against 40 HP leaves 28.
  application.overkill = tenths(Math.max(0, taken - beforeHp));
  application.blocked = tenths(blocked);
  // The share of the whole block that was passed by, even when the blow was smaller than the
  // block.
  application.blockIgnored = tenths(block * penetration);
  if (reductionRatio > 0) application.reduced = tenths(reduced);
  if (penetration > 0) application.blockIgnoreRatio = roundStored(penetration, 4);
  // Comes after the HP is written, and only for a unit that stood above 0 before the blow.
  if (application.defeated) handleBlimmerathUnitDefeat(battle, unit);
  return application;
}

function damageCharacter(
  target: CharacterTarget,
  amount: number,
  battle: DuelBattle,
  source: string,
): DamageApplication {
  // The inner call runs first. Of 100, a shield of 30 leaves 70, and the slash shield takes a
  // fifth of that, which leaves 56. Both are worn down before the scenario sets its limit, and do
  // not get back what the limit then cuts off.
  const behindShields = absorbWithSlashShield(target.resource, absorbWithShields(target.resource, amount));
  const limit = askForLimit(behindShields, target, battle, source);
  // A limit that neither applied nor prevents a kill is ignored, whatever damage it names.
  const damage = limit?.applied || limit?.preventInstantKill ? Math.max(0, limit.damage) : behindShields;
  const application = takeHp(target, damage, battle, { source, limit, attempted: damage });
  // Covers both kinds of shield, but not what the scenario's limit took off.
  if (behindShields < amount) application.shieldAbsorbed = tenths(amount - behindShields);
  return application;
}

function killUnit(target: UnitTarget, battle: DuelBattle): DamageApplication {
  const { unit } = target;
  const beforeHp = unit.hp;
  // A unit already out of play is not defeated a second time, so its defeat is not handled twice.
  if (isDuelUnitAlive(unit)) {
    setDuelUnitHp(unit, 0);
    handleBlimmerathUnitDefeat(battle, unit);
  }
  return { ...describeLoss(target, beforeHp), instantKill: true };
}

function killCharacter(target: CharacterTarget, battle: DuelBattle, reason?: string): DamageApplication {
  const source = reason || 'instant-kill';
  const { hp } = target.resource;
  const limit = askForLimit(hp, target, battle, source);
  // The kill is a blow as large as the HP left. Here only preventInstantKill lessens it; a limit
  // that merely applied is recorded in the result but takes nothing off.
  const damage = limit?.preventInstantKill ? Math.min(hp, Math.max(0, limit.damage)) : hp;
  const application = takeHp(target, damage, battle, { source, limit, attempted: hp });
  // False when a miracle or the scenario stopped the kill; the attempt is reported either way.
  const instantKill = !application.miraclePrevention && !limit?.preventInstantKill;
  return { ...application, instantKill, instantKillAttempted: true };
}

function askForLimit(
  amount: number,
  target: CharacterTarget,
  battle: DuelBattle,
  source: string,
): DamageLimit | undefined {
  return askScenarios((scenario) =>
    scenario.limitDamage?.(amount, target.resource, battle, { targetSide: target.side, source }),
  );
}

/** The HP falls, and a miracle may give the last point back. */
function takeHp(
  target: CharacterTarget,
  damage: number,
  battle: DuelBattle,
  { source, limit, attempted }: { source: string; limit: DamageLimit | undefined; attempted: number },
): DamageApplication {
  const { resource } = target;
  const beforeHp = resource.hp;
  resource.hp = tenths(Math.max(0, beforeHp - damage));
  // Needs the fallen HP already in place. It is told the HP before and the attempted damage, which
  // for a kill is the full HP even if a limit lowered the blow.
  const miracle = applyDuelMiracleLethalPrevention(resource, battle, { beforeHp, damage: attempted, source });

  // Read after the miracle, so that HP it gave back counts in the loss and in whether the
  // character is defeated.
  const application = describeLoss(target, beforeHp);
  application.overkill = miracle?.preventedLethalDamage ?? tenths(Math.max(0, damage - beforeHp));
  if (miracle) application.miraclePrevention = miracle;
  if (limit?.applied) application.activityDamageBudget = limit;
  return application;
}

/** Each in its turn takes what it can. Answers what is left of the damage. */
function absorbWithShields({ statusEffects }: DuelResource, damage: number): number {
  let left = damage;
  // Shields are used up in the order of the list and changed in place: 60 against shields of 30
  // and 50 empties the first and leaves 20 in the second.
  for (const status of statusEffects) {
    const { id, duelShield, value = 0 } = status;
    // An empty shield stays in the list and is passed over here.
    if (value <= 0 || !(duelShield || id === 'projectionFrameShield')) continue;
    const absorbed = Math.min(left, value);
    status.value = tenths(value - absorbed);
    left -= absorbed;
  }
  return left;
}

const SLASH_SHIELD_SHARE = 0.2;

/** The gauntlet's boss, close to his end, cuts a share off each blow until his shield is worn out. */
function absorbWithSlashShield({ statusEffects }: DuelResource, damage: number): number {
  const shield = statusEffects.find(
    ({ id, remainingReduction = 0 }) => id === 'karveltLowHpSlashShield' && remainingReduction > 0,
  );
  if (!shield?.remainingReduction) return damage;
  // With 15 left in the shield, a blow of 100 loses 15 and not 20, and 85 goes on.
  const prevented = Math.min(shield.remainingReduction, damage * SLASH_SHIELD_SHARE);
  shield.remainingReduction = tenths(shield.remainingReduction - prevented);
  // The rounding to tenths lets the rest reach exactly 0. The status is not removed here, only its
  // rounds are ended.
  if (shield.remainingReduction === 0) shield.rounds = 0;
  return damage - prevented;
}

/**
 * Must be called after the HP has been written. Overkill is a 0 for the caller to fill in, and a
 * target that was already at 0 does not count as defeated again.
 */
function describeLoss(target: DamageTarget, beforeHp: number): DamageApplication {
  const afterHp = hpOf(target);
  return withFields(identify(target), {
    applied: tenths(Math.max(0, beforeHp - afterHp)),
    beforeHp: tenths(beforeHp),
    afterHp,
    overkill: 0,
    defeated: beforeHp > 0 && afterHp <= 0,
  });
}

const identify = ({ type, id, name }: DamageTarget) => ({ targetType: type, targetId: id, targetName: name });
const hpOf = (target: DamageTarget): number => holderOf(target).hp;
/**
 * HP and shields are stored to one decimal, which keeps the small errors of fractions from piling
 * up over many blows.
 */
const tenths = (amount: number): number => roundStored(amount, 1);
