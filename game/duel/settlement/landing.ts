// Where the blow lands: as positive energy where it is needed, over a whole side, or on one target.
import { roundStored } from '../../base/numbers.ts';
import { applyMaximumPomberlyAoeDamage } from '../damage/area.ts';
import { applyDuelHpDamageToTarget } from '../damage/hp.ts';
import { applyReverseCursedTechniqueOutput } from '../damage/positive-energy.ts';
import { holderOf, reportTarget, resolveDuelDamageTarget } from '../damage/targets.ts';
import { type Area, getBlockIgnoreRatio, type Strike } from '../play.ts';
import { meetTarget, parryByTechniques } from '../techniques/orders.ts';
import type { AreaResult } from '../types.ts';

/**
 * Exactly one way is taken, and output comes first: a blow marked `isOutput` never spreads, even
 * if it has an area.
 */
export function land(play: Strike): undefined {
  const { isOutput, area } = play.blow;
  if (isOutput) putOut(play);
  else if (area) spread(play, area);
  else hitOneTarget(play);
}

function putOut(play: Strike): void {
  const { action, actor, opponent, battle, preview, effects, blow, records } = play;
  const output = applyReverseCursedTechniqueOutput(
    action,
    actor,
    opponent,
    battle,
    preview.finalHealing,
    effects,
  );
  const { target, application } = output;
  records.reverseCursedTechniqueOutput = output;
  records.damageTarget = target;
  records.damageApplication = application;
  blow.healing = output.healingAmount;
  // An instant kill turns the applied amount into the blow's damage. Otherwise it counts as
  // `healed` only when the target is the actor's own character, not one of the units.
  if (output.instantKill) blow.damage = application.applied;
  else if (target.type === 'character' && target.side === actor.side) play.healed = application.applied;
}

// Over a whole side

function spread(play: Strike, area: Area): void {
  const { action, actor, opponent, battle, evasion, records } = play;
  const { id, reason, name: usualName } = area.face;
  const name = action.label || action.name || usualName;
  // Named before the damage is known, so a blow that everyone escapes still has a target on
  // record.
  records.damageTarget = {
    type: 'aoe',
    id,
    name,
    side: opponent.side,
    intercepted: false,
    selectionMode: id,
  };

  const damage = getAreaDamage(play, area);
  if (!(damage > 0)) return;
  const isWritten = area.kind === 'atomic';
  // After an evasion the character is left out and only the units are hit. A written area takes
  // the block ratio straight from the card, with 0 if there is none; the other kinds ask
  // `getBlockIgnoreRatio`.
  const result = applyMaximumPomberlyAoeDamage(action, actor, opponent, battle, damage, {
    damageBeforeTargetDefense: area.perTarget,
    blockIgnoreRatio: isWritten ? (action.blockIgnoreRatio ?? 0) : getBlockIgnoreRatio(action),
    reason,
    selectionModePrefix: id,
    includeCharacter: !evasion.evaded,
  });
  const { totalApplied, targetCount, unitTargetCount = 0, defeatedUnits = [] } = result;
  // There is no character application when the character was left out, hence the 0.
  const characterApplied = result.characterApplication?.applied ?? 0;
  records.damageApplication = {
    targetType: 'aoe',
    targetId: id,
    targetName: name,
    applied: totalApplied,
    targetCount,
    unitTargetCount,
    characterApplied,
    defeatedUnits,
  };
  area.result = result;
  fileArea(play, area, result);
}

/** Only a widened blow still meets the units of somebody who has evaded it. */
function getAreaDamage({ blow, evasion }: Strike, { kind, scaledDamage = 0 }: Area): number {
  // A blow that was not evaded uses `blow.damage`. After an evasion, a range area with
  // `scaledDamage` 40 still brings 40 to the units, unless the full dodge is set; any other kind
  // gives 0, and `spread` stops there.
  if (!evasion.evaded) return blow.damage;
  return kind === 'range' && !evasion.mythicalBeastAmberAoeFullDodge ? scaledDamage : 0;
}

function fileArea({ records }: Strike, { kind, scale }: Area, result: AreaResult): void {
  // `rangeAdjustment` is created here, whereas an atomic area only adds its result to a record
  // that must exist already.
  if (kind === 'range') records.rangeAdjustment = { aoe: true, damageScale: roundStored(scale, 4), result };
  else if (kind === 'atomic' && records.atomicAoe) records.atomicAoe.result = result;
}

// On one target

function hitOneTarget(play: Strike): void {
  const { action, opponent, battle, blow, evasion, records } = play;
  const target = resolveDuelDamageTarget(action, opponent, battle, blow);
  records.damageTarget = reportTarget(target);
  // Only a character who is really hit can parry, not a unit that stands in the way. It comes
  // before the damage is tested below, so a parry that changes the blow counts there.
  if (!evasion.evaded && target.type === 'character') parryByTechniques(play);

  // Raises the damage to at least the target's HP, rounded up: 30 against 41.2 HP becomes 42. Of
  // the other blows, one that `landsWhole` goes on even with 0 damage unless evaded, and the rest
  // need damage above 0.
  if (blow.killsOutright) blow.damage = Math.max(blow.damage, Math.ceil(holderOf(target).hp));
  else if (blow.landsWhole ? evasion.evaded : !(blow.damage > 0)) return;

  // `blow.damage` is read again after this call, so a technique may still change it here.
  meetTarget(play, target);
  const blockIgnoreRatio = getBlockIgnoreRatio(action);
  const application = applyDuelHpDamageToTarget(target, blow.damage, battle, { blockIgnoreRatio });
  if (records.inverseDamageCurve) application.inverseDamageCurve = records.inverseDamageCurve;
  records.damageApplication = application;
}
