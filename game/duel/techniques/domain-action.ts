// What a move inside the own domain does after its card's damage, hit or miss: an unfinished domain shakes its
// user, and a domain's shikigami strike by themselves.
import { roundStored } from '../../base/numbers.ts';
import type { BattleDomainActionRuntime } from '../battle-cards/domain-actions.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { resolveDuelDamageTarget } from '../damage/targets.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { changeStability } from '../resources/resource.ts';
import type { DamageApplication, DirectDomainActionResult } from '../types.ts';
import type { LandedCard, TechniqueFamily } from './family.ts';

/**
 * Settles the extra move that a domain card may carry in directDomainActionRuntime. First the
 * user's own stability changes, then the automatic strike is worked out and dealt, and both are
 * told in one result and one log entry. A card without such a move passes through with no result.
 */
export const domainAction = {
  afterDamage(landed) {
    const move = landed.action.directDomainActionRuntime;
    return move && { directDomainAction: applyDirectDomainActionRuntime(move, landed) };
  },
} satisfies TechniqueFamily;

function applyDirectDomainActionRuntime(
  move: BattleDomainActionRuntime,
  landed: LandedCard,
): DirectDomainActionResult {
  // The value that comes back is what the result and the log tell, not the figure written on the
  // move. This runs before the strike, so the strike meets the actor with his stability already
  // changed.
  const selfStabilityDelta = changeStability(landed.actor, move.selfStabilityDelta);
  // Pressure counts only when the move has a positive scale and the card was settled to a direct
  // resolution. Otherwise this stays undefined and the move's fixed damage is used.
  const pressure = move.automaticDamageScale > 0 ? landed.directResolution?.domainPressure : undefined;
  // A pressure of 40 at a scale of 0.5 strikes for 20. A pressure of 0 gives 0 and does not fall
  // back to the fixed damage, because only undefined does. Negative amounts end at 0.
  const damage = Math.max(
    0,
    pressure === undefined ? move.automaticDamage : pressure * move.automaticDamageScale,
  );
  // With no damage no target is sought, and the result has no damageApplication.
  const damageApplication = damage > 0 ? strike(damage, move, landed) : undefined;
  // automaticDamage is the strike as it was sent out, automaticDamageApplied what the damage step
  // reports as applied; the two may differ.
  const result: DirectDomainActionResult = {
    domainId: move.domainId,
    actionId: move.actionId,
    selfStabilityDelta,
    automaticDamage: roundStored(damage, 3),
    automaticDamageApplied: damageApplication?.applied ?? 0,
    ...(damageApplication && { damageApplication }),
  };
  logMove(result, move, landed);
  return result;
}

/** A guard may step in front, but nobody evades. */
function strike(damage: number, move: BattleDomainActionRuntime, landed: LandedCard): DamageApplication {
  const { action, actor, opponent, battle } = landed;
  const target = resolveDuelDamageTarget(action, opponent, battle, { damage });
  // The || lets an empty label fall through to the next name, which ?? would not do.
  const sourceLabel = move.actionLabel || action.label || action.name || '式神自动攻击';
  return applyDuelStandardDamageToTarget(target, damage, battle, {
    actor,
    opponent,
    action,
    sourceKind: 'summon',
    sourceLabel,
  });
}

function logMove(
  result: DirectDomainActionResult,
  move: BattleDomainActionRuntime,
  landed: LandedCard,
): void {
  const { automaticDamageApplied: dealt, selfStabilityDelta: shaken } = result;
  const told = [
    dealt > 0 && `式神自动攻击造成 ${dealt.toFixed(1)} 点伤害`,
    shaken !== 0 && `未完成领域使自身稳定 ${shaken.toFixed(4)}`,
  ].filter(Boolean);
  // A move that neither dealt damage nor moved stability leaves no entry in the log.
  if (told.length === 0) return;
  recordDuelResourceChange(landed.battle, {
    side: landed.actor.side,
    title: move.actionLabel || move.domainName || '领域手法',
    detail: `${told.join('；')}。`,
    type: 'domain',
    delta: { automaticDamage: dealt, selfStability: shaken, domainActionId: move.actionId },
  });
}
