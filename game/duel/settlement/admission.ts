// Before anything is paid: the gates that nobody gets past, the battle's housekeeping, the pass, and the patches.
import { sum } from '../../base/numbers.ts';
import { isPassAction } from '../actions/kinds.ts';
import { settleCustomAtomicTimers } from '../atomic-runtime/aftermath.ts';
import { applyActionPatch, getActionAvailability } from '../constitutions/hooks.ts';
import { getDuelOwnershipAndRangeAvailability } from '../gates/ownership.ts';
import { patchForSettlement, prepareForPlay } from '../gates/patch-chain.ts';
import { file, type Play, refuse } from '../play.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { applyDuelSummonUpkeep, cleanupExpiredDuelBattlefieldUnits } from '../summons/upkeep.ts';
import { endTechniqueTurn, recheckTechniques } from '../techniques/orders.ts';
import type { DuelActionRefusal, DuelActionResult } from '../types.ts';
import { appendDuelActionLog } from './action-log.ts';
import { sendOutUnits } from './closing.ts';
import { applyGenericSpecialMechanismPatch } from './guarded.ts';
import { NO_CHANGE } from './report.ts';

/**
 * Decides whether a card may go on to payment, and brings it into the form in which it is settled.
 * The steps share one `play`: `admit` and `patch` replace its action, and `keepHouse` leaves the
 * timers that `pass` reports. A refusal as answer stops the card, while undefined lets it go on;
 * `pass` instead answers a finished result when the side stands by. `patch` builds on the action
 * that `admit` stored, so it has to come later.
 */
export function admit(play: Play): DuelActionRefusal | undefined {
  const { actor, battle } = play;
  const prepared = prepareForPlay(play.action, actor, battle);

  // Asked of the prepared card, before the actor's own patch is applied to it. A refusal here
  // leaves `play.action` unreplaced.
  const body = getActionAvailability(prepared, actor, battle);
  if (!body.available) return refuse(body.reason);
  const action = applyActionPatch(prepared, actor);
  play.action = action;

  const right = getDuelOwnershipAndRangeAvailability(action, actor, battle);
  if (!right.available) return refuse(right.reason);
  // Without a shortage this is undefined, which admits the card; otherwise the whole shortage
  // travels with the refusal, not just its reason.
  const shortage = recheckTechniques('prepared', action, actor, battle);
  return shortage && refuse(shortage.reason, shortage);
}

/** What is due by now happens, also if the card is refused after all. Whom it fells plays nothing more. */
export function keepHouse(play: Play): DuelActionRefusal | undefined {
  const { actor, opponent, battle } = play;
  cleanupExpiredDuelBattlefieldUnits(battle);
  // Noted before the timers run, so that only a fall caused by them refuses the card here.
  const wasDown = isDuelResourceDefeated(actor, battle);
  play.timers = settleCustomAtomicTimers(actor, opponent, battle);
  return !wasDown && isDuelResourceDefeated(actor, battle) ? refuse('体势已归零，无法行动') : undefined;
}

/** The side stands by. Its units are paid for and attack all the same. */
export function pass(play: Play): DuelActionResult | undefined {
  const { action, actor, opponent, battle, timers } = play;
  if (!isPassAction(action)) return undefined;
  // Upkeep comes before the attack, and both are filed so that the result carries them.
  const upkeep = applyDuelSummonUpkeep(actor, battle);
  file(play, 'summonUpkeep', upkeep);
  file(play, 'summonAssist', sendOutUnits(actor, opponent, battle));
  // Gets the play, and so has to run before `play.records` is spread into the result.
  endTechniqueTurn(actor, battle, play);

  // Upkeep shows as a loss in `actorCe`, while `costCe` stays 0 because the pass itself is free:
  // units paid for with 3 and 2 give -5. The records are spread after the defaults and win over
  // them.
  const result: DuelActionResult = {
    costCe: 0,
    ...NO_CHANGE,
    actorCe: sum(upkeep?.paid.map(({ costCe = 0 }) => -costCe) ?? []),
    directDamage: 0,
    blackFlashTriggered: false,
    blackFlashLabel: '',
    mechanicsApplied: [],
    ...play.records,
    ...(timers.length > 0 && { customAtomicTimers: timers }),
    passTurn: true,
  };
  appendDuelActionLog(action, actor, opponent, result, battle);
  return result;
}

export function patch(play: Play): DuelActionRefusal | undefined {
  const { actor, opponent, battle } = play;
  const { action, applied } = applyGenericSpecialMechanismPatch(play.action, actor, opponent, battle);
  play.mechanisms = applied;
  // `card` keeps the state before the settlement patches, `action` the one after them.
  play.card = action;
  play.action = patchForSettlement(action, actor, opponent, battle);
  // The patches may have changed the card since `admit` looked, so the techniques are asked again.
  const shortage = recheckTechniques('patched', play.action, actor, battle);
  return shortage && refuse(shortage.reason, shortage);
}
