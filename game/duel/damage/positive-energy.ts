// Reverse cursed technique, put out: it destroys a cursed spirit of the other side, and heals whoever else it meets.
// Neither a guard nor the general steps in its way.
import { roundStored } from '../../base/numbers.ts';
import { consumePositiveEnergyShell } from '../constitutions/cards.ts';
import { isRctOutputInstantKillImmuneTarget } from '../field/companion.ts';
import { isDuelCursedSpiritTarget } from '../field/curses.ts';
import { getDuelBattlefieldUnitsForSide, hasDuelMissingHp } from '../field/units.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  BattlefieldUnit,
  DamageTarget,
  DuelAction,
  DuelBattle,
  DuelEffects,
  DuelResource,
  HeldCard,
  RctOutputResult,
} from '../types.ts';
import { getDuelSummonUnitThreatScore } from './guards.ts';
import { applyDuelHpHealingToTarget, applyDuelInstantKillToTarget } from './hp.ts';
import {
  characterTarget,
  findDuelBattlefieldTargetById,
  holderOf,
  reportTarget,
  unitTarget,
} from './targets.ts';

/** Healing another is harder than healing oneself. */
const USUAL_HEALING_SCALE = 0.8;

/**
 * Chooses one target, then either destroys or heals it, and logs what came of it. The choice
 * yields only someone of the actor's own side or an enemy that can be destroyed, so healing does
 * not reach the enemy.
 */
export function applyReverseCursedTechniqueOutput(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  finalHealing: number,
  effects: DuelEffects,
): RctOutputResult {
  const target = resolveReverseCursedTechniqueOutputTarget(action, actor, opponent, battle);
  // A scale of 0 from the effects or the card is kept and heals nothing; a negative one counts as
  // 0.
  const scale = Math.max(0, effects.rctOutputHealScale ?? action.rctOutputHealScale ?? USUAL_HEALING_SCALE);
  // Here a 0 does not count as an answer: the first amount that is not 0 is taken, from the final
  // healing down to the card's effect. A base of 50 at the usual scale heals 40.
  const base =
    finalHealing || action.baseHealing || action.healing || effects.healing || action.effect?.healing || 0;
  const isPurge = target.side !== actor.side && canBePurged(holderOf(target));
  // The fields are filled from top to bottom, so the target is described before the purge or the
  // healing at the end changes it.
  const result: RctOutputResult = {
    target: reportTarget(target),
    curseTarget: isDuelCursedSpiritTarget(holderOf(target)),
    rctInstantKillImmune: isRctOutputInstantKillImmuneTarget(holderOf(target)),
    healingScale: roundStored(scale, 4),
    baseHealing: roundStored(base, 1),
    ...(isPurge ? purge(target, battle) : heal(target, Math.max(0, Math.round(base * scale)))),
  };
  logOutput(result, action, actor, battle);
  return result;
}

/** Without anybody to destroy or to heal, the card cannot be played. */
export function hasReverseCursedTechniqueOutputTarget(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): boolean {
  if (findNamedTarget(action, actor, opponent, battle)) return true;
  if (findMostInjuredFriend(actor, battle)) return true;
  // A card meant for friends finds no use in an enemy curse once no friend is hurt.
  if (aimsAtFriends(action, actor)) return false;
  return canBePurged(opponent) || findEnemyCurseUnit(opponent, battle) !== undefined;
}

/**
 * A named target goes first, then a hurt friend if the card aims at friends, then an enemy curse.
 * A hurt friend whom the card did not aim at is only the fallback behind the curses.
 */
function resolveReverseCursedTechniqueOutputTarget(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DamageTarget {
  const named = findNamedTarget(action, actor, opponent, battle);
  if (named) return aimed(named, true, action.targetPlan?.selectionMode || 'rct_output_explicit');

  const friend = findMostInjuredFriend(actor, battle);
  if (friend && aimsAtFriends(action, actor))
    return aimed(
      friend,
      true,
      friend.type === 'unit' ? 'rct_output_ally_summon' : 'rct_output_ally_character',
    );

  // Where the opponent is a curse himself, it is he or nobody.
  const curse = isDuelCursedSpiritTarget(opponent) ? undefined : findEnemyCurseUnit(opponent, battle);
  if (curse) return unitTarget(curse, 'rct_output_enemy_curse_unit');
  // Reached with success only where the opponent is a curse that can be destroyed, since the units
  // were then passed over.
  if (canBePurged(opponent)) return characterTarget(opponent, 'rct_output_enemy_curse_character');

  // The actor is the last resort even at full HP, so there is always a target to return.
  return friend?.type === 'unit'
    ? aimed(friend, false, 'rct_output_ally_summon_fallback')
    : characterTarget(actor, 'rct_output_self_recovery_fallback');
}

type Effect = Pick<RctOutputResult, 'instantKill' | 'positiveEnergyShell' | 'healingAmount' | 'application'>;

/**
 * Asking for the shell may spend it, so it is asked once, and only for a character. A unit has no
 * such protection here and is destroyed outright.
 */
function purge(target: DamageTarget, battle: DuelBattle): Effect {
  const shell = target.type === 'character' ? consumePositiveEnergyShell(target.resource) : undefined;
  if (!shell?.consumed) {
    const application = applyDuelInstantKillToTarget(target, battle, 'reverse_cursed_technique_output');
    return { instantKill: true, healingAmount: 0, application };
  }
  // A spent shell takes the whole effect: HP is reported the same before and after, and nothing is
  // healed instead.
  const { hp } = holderOf(target);
  return {
    instantKill: false,
    positiveEnergyShell: shell,
    healingAmount: 0,
    application: { applied: 0, beforeHp: hp, afterHp: hp, defeated: false, positiveEnergyShellBlocked: true },
  };
}

/**
 * The healing amount is what was offered. What the target made of it stands in the application,
 * and the log keeps both.
 */
function heal(target: DamageTarget, healingAmount: number): Effect {
  return {
    instantKill: false,
    healingAmount,
    application: applyDuelHpHealingToTarget(target, healingAmount),
  };
}

function logOutput(
  result: RctOutputResult,
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): void {
  const { target, curseTarget, rctInstantKillImmune, instantKill, positiveEnergyShell, healingAmount } =
    result;
  battle.rctOutputLog ??= [];
  // The newest entry comes first. A shell is present in the result only if it stopped a purge, so
  // its presence alone marks the block.
  battle.rctOutputLog.unshift({
    round: getDuelActionTurnNumber(battle),
    actorSide: actor.side,
    targetSide: target.side,
    actionId: action.id,
    targetType: target.type,
    targetId: target.id,
    targetName: target.name,
    curseTarget,
    rctInstantKillImmune,
    instantKill,
    positiveEnergyShellBlocked: positiveEnergyShell !== undefined,
    positiveEnergyShellRemaining: positiveEnergyShell?.remaining ?? 0,
    healingAmount,
    applied: result.application.applied,
  });
}

/** An enemy that the plan names counts only if it can be destroyed. */
function findNamedTarget(
  { targetPlan = {} }: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DamageTarget | undefined {
  const id = targetPlan.primaryTargetId || targetPlan.explicitTargetId;
  const self = characterTarget(actor);
  // A plan for "self" wins over any id, and the actor is accepted here even when he is not hurt.
  if (targetPlan.target === 'self' || id === self.id) return self;
  const found = findDuelBattlefieldTargetById(battle, id, opponent);
  // An enemy that cannot be destroyed is dropped rather than refused, and the choice goes on as if
  // the plan had named nobody.
  return found && (found.side === actor.side || canBePurged(holderOf(found))) ? found : undefined;
}

function aimsAtFriends({ targetPlan = {} }: HeldCard, { side }: DuelResource): boolean {
  return targetPlan.targetSide === side || targetPlan.target === 'self' || targetPlan.target === 'ally';
}

/** Of two who are hurt alike, the actor comes before his units. */
function findMostInjuredFriend(actor: DuelResource, battle: DuelBattle): DamageTarget | undefined {
  const units = getDuelBattlefieldUnitsForSide(battle, actor.side).map((unit) => unitTarget(unit));
  // Compares shares, not points: a unit with 15 of 50 HP (0.3) comes before an actor with 40 of
  // 100 (0.4). The floor of 1 avoids a division by zero.
  const shareOf = (friend: DamageTarget) => holderOf(friend).hp / Math.max(1, holderOf(friend).maxHp);
  // The actor stands first in the list and the sort is stable, which is what puts him ahead in a
  // tie. If nobody is hurt, the result is undefined.
  return [characterTarget(actor), ...units]
    .filter((friend) => hasDuelMissingHp(holderOf(friend)))
    .sort((one, other) => shareOf(one) - shareOf(other))[0];
}

function findEnemyCurseUnit({ side }: DuelResource, battle: DuelBattle): BattlefieldUnit | undefined {
  const threatOf = getDuelSummonUnitThreatScore;
  // The highest threat comes first, and among equals the one with more HP. Immune curses are left
  // out before sorting, so they cannot hide a weaker one that can be destroyed.
  return getDuelBattlefieldUnitsForSide(battle, side)
    .filter(canBePurged)
    .sort((one, other) => threatOf(other) - threatOf(one) || other.hp - one.hp)[0];
}

export function canBePurged(being: DuelResource | BattlefieldUnit): boolean {
  return isDuelCursedSpiritTarget(being) && !isRctOutputInstantKillImmuneTarget(being);
}

/**
 * Returns a new target and leaves the one passed in unmarked. Nothing intercepts this technique,
 * hence the fixed false.
 */
function aimed(target: DamageTarget, explicit: boolean, selectionMode: string): DamageTarget {
  return { ...target, explicit, intercepted: false, selectionMode };
}
