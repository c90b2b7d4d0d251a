// The end of a play: what has waited for it, what it leaves for the rest of the turn, and the books.
import { roundStored } from '../../base/numbers.ts';
import { DEFAULT_RANGE_ADJUSTMENT_SCALE } from '../actions/scale-stages.ts';
import { getActionLabel } from '../actions/words.ts';
import {
  applyCustomAtomicPostRuntime,
  settleCustomAtomicTurnEndEffects,
} from '../atomic-runtime/aftermath.ts';
import { accountForDamage } from '../damage/account.ts';
import { protectBlimmerathSummoners } from '../damage/proxy.ts';
import { getDuelBlockIncomingHpScale } from '../field/card-block.ts';
import { file, type Strike } from '../play.ts';
import { addDuelActionWeightDeltas } from '../resources/action-context.ts';
import { formatSignedDuelDelta, nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { clampDuelResource } from '../resources/resource.ts';
import { applyDuelDomainSpecificAction } from '../sub-phases/domain-actions.ts';
import { applyDuelSummonAssist } from '../summons/assist.ts';
import { endTechniqueTurn, finishByTechniques } from '../techniques/orders.ts';
import { applyDuelMaintenanceAction } from '../techniques/ten-shadows.ts';
import type { DuelBattle, DuelResource, SummonAssist } from '../types.ts';
import { consumeDuelPrecommittedDefenseMarker, foldDefence } from './defence.ts';
import { orNeutral } from './scaling.ts';

/** A card that stands in no plan counts as a last one for written effects, but does not send the units out. */
export function runFollowUps(play: Strike): undefined {
  const { action, actor, opponent, battle, atomic, timers } = play;
  const missed = play.evasion.evaded;
  // This runs whether or not the card hit, and `missed` tells the written effects which it was.
  const post = applyCustomAtomicPostRuntime(atomic, actor, opponent, battle, { missed, action });
  // Only an explicit `false` skips the turn end. A plain truth test would also skip it for a card
  // whose `selectedLast` is undefined.
  const turnEnd =
    action.selectedLast === false ? [] : settleCustomAtomicTurnEndEffects(actor, opponent, battle);
  // The written effects above have run in any case; only the record depends on the card having
  // some. `turnEnd` and `timers` become keys only when they hold something, because spreading
  // `false` adds nothing.
  if (atomic.effects.length > 0)
    play.records.customAtomic = {
      applied: atomic.applied,
      skipped: atomic.skipped,
      pre: atomic.pre,
      post,
      ...(turnEnd.length > 0 && { turnEnd }),
      ...(timers.length > 0 && { timers }),
    };

  file(play, 'maintenance', applyDuelMaintenanceAction(action, actor, battle));
  // `resolveSummonAssist` lets a card send the units out although it is not the last of its plan.
  if (action.selectedLast || action.resolveSummonAssist)
    file(play, 'summonAssist', applyDuelSummonAssist(actor, opponent, battle));
  protectBlimmerathSummoners(battle);
}

/** The turn of a side whose last card was refused ends with the last one that was settled. */
export function endTurnWithoutLastCard(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SummonAssist | null {
  // Keeps the order of `runFollowUps`: written turn-end effects, then the units, then the
  // protection. The opponent is clamped after that, so that what the units did is within the
  // limits too.
  settleCustomAtomicTurnEndEffects(actor, opponent, battle);
  const assist = sendOutUnits(actor, opponent, battle);
  protectBlimmerathSummoners(battle);
  clampDuelResource(opponent);
  return assist;
}

/** Where no card is left to tell what the side's units have done. */
export function sendOutUnits(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SummonAssist | null {
  // The number is copied before the units act, since `applyDuelSummonAssist` works on the same
  // `opponent` object. With 80 HP before and 67.5 after, the change is -12.5 and gets an entry; no
  // change, or a gain, gets none.
  const { hp } = opponent;
  const assist = applyDuelSummonAssist(actor, opponent, battle);
  const change = roundStored(opponent.hp - hp, 1);
  if (change < 0)
    recordDuelResourceChange(battle, {
      side: opponent.side,
      title: '召唤物攻击',
      detail: `${nameFighter(opponent, opponent.side)} 体势 ${formatSignedDuelDelta(change)}。`,
      type: 'resource',
      delta: { hp: change, summonAssist: true },
    });
  return assist;
}

export function leaveContext(play: Strike): undefined {
  const { action, effects, actorContext, evasion } = play;
  leaveOffence(play);
  leaveDefence(play);
  actorContext.actionLabels.push(getActionLabel(action));
  addDuelActionWeightDeltas(actorContext, effects.weightDeltas);
  // The card's own weights move even when it misses. The opponent's stay as they are only if
  // evasion was both checked and successful, so a card that skipped the check still moves them.
  if (!(evasion.checked && evasion.evaded))
    addDuelActionWeightDeltas(play.opponentContext, effects.opponentWeightDeltas);
}

/**
 * The order matters: domain actions and the techniques' turn end may still move resources, so both
 * fighters are clamped after them, and `finishByTechniques` then starts from clamped values. The
 * last two calls work from what `records` has gathered by then.
 */
export function closeBooks(play: Strike): undefined {
  const { action, actor, opponent, battle } = play;
  if (action.domainSpecific)
    file(play, 'domainSpecific', applyDuelDomainSpecificAction(action, actor, battle));
  // `projectionSettleTurn` ends the turn for the techniques even when the card is not the last
  // one.
  if (action.selectedLast || action.projectionSettleTurn) endTechniqueTurn(actor, battle, play);
  clampDuelResource(actor);
  clampDuelResource(opponent);
  finishByTechniques(play);
  accountForBlow(play);
  logTowerAdjustment(play);
}

/** A blow uses up what earlier cards have left for it, unless one of them said that it lasts. */
function leaveOffence({ effects, blow, actorContext: context }: Strike): void {
  // The old scale is dropped before this card's own is multiplied in. With 1.5 waiting and a card
  // that brings 1.2, a damaging blow leaves 1.2 for the next card; in the reverse order the 1.2
  // would be lost as well.
  if (blow.baseDamage > 0 && context.consumeOutgoingScaleOnDamage) context.outgoingScale = 1;
  context.outgoingScale *= orNeutral(effects.outgoingScale);
  // Set after the reset above, so it protects what is left from now on, not what this blow has
  // just used up. Nothing in this function turns it on again.
  if (effects.consumeOutgoingScaleOnDamage === false) context.consumeOutgoingScaleOnDamage = false;
  if (effects.rangeAdjustment) {
    context.nextAttackAoe = true;
    // A scale that is missing or 0 takes the default, and a negative one ends as 0.
    context.nextAttackAoeDamageScale = Math.max(
      0,
      effects.rangeAdjustmentDamageScale || DEFAULT_RANGE_ADJUSTMENT_SCALE,
    );
  }
}

function leaveDefence(play: Strike): void {
  const { action, actor, battle, effects, preview, tactic, actorContext } = play;
  const blockScale = getDuelBlockIncomingHpScale(action, preview, effects, tactic);
  // Filed before the marker is looked at, so the record shows the block of a primed card too.
  if (blockScale !== 1) play.records.blockIncomingHpScale = blockScale;
  // A marker means that `primeDuelLockedDefenseActions` has folded this defence in already.
  // Folding it again would count it twice: an `incomingCeScale` of 0.8 would become 0.64. The call
  // uses up one marker, so it must run once for each card played.
  if (consumeDuelPrecommittedDefenseMarker(battle, actor.side, action)) return;
  foldDefence(actorContext, effects, blockScale);
  const perHpPaid = effects.incomingHpReductionCapFromBloodHpCostMultiplier ?? 0;
  actorContext.incomingHpReductionCap += Math.max(0, roundStored(play.hpCost * perHpPaid, 1));
}

function accountForBlow({ blow, records }: Strike): void {
  const { damageTarget, damageApplication, damageScale: scaled } = records;
  // A blow with base damage is booked even if nothing was applied, as after an evasion; it then
  // counts as 0 applied. Without a target there is nothing to book.
  if (!damageTarget || !(blow.baseDamage > 0 || damageApplication)) return;
  const application = damageApplication ?? { applied: 0 };
  const panelPrevented = scaled?.panelDefensePreventedDamage ?? 0;
  // What the panel prevented is already missing from `damageBeforeDefenderScale`, so it is added
  // back. With 90 there and 10 prevented, 100 came in. Without a scale record, `blow.damage`
  // stands for both the incoming and the scaled damage.
  const account = accountForDamage(damageTarget, application, {
    incoming: (scaled?.damageBeforeDefenderScale ?? blow.damage) + panelPrevented,
    afterScale: scaled?.damageAfterDefenderScale ?? blow.damage,
    panelPrevented,
    scalePrevented: scaled?.defenderPreventedDamage ?? 0,
  });
  records.damageMitigation = { ...account, applied: application.applied };
}

function logTowerAdjustment({ opponent, battle, evasion, records }: Strike): void {
  if (!records.towerInverseDamageAdjustment) return;
  const {
    label,
    detail,
    damageBefore,
    damageAfter,
    scale,
    reason = '',
  } = records.towerInverseDamageAdjustment;
  // Rounded for the text only, such as 120.0→60.0（×0.50）; `delta` below keeps the numbers as they
  // were recorded.
  const change = `${damageBefore.toFixed(1)}→${damageAfter.toFixed(1)}（×${scale.toFixed(2)}）`;
  recordDuelResourceChange(battle, {
    side: opponent.side,
    title: label,
    detail: `${detail} 直接伤害在普通防御前 ${change}${evasion.evaded ? '；随后被闪避。' : '。'}`,
    type: 'special',
    delta: {
      towerInverseDamageBefore: damageBefore,
      towerInverseDamageAfter: damageAfter,
      towerInverseScale: scale,
      towerInverseReason: reason,
    },
  });
}
