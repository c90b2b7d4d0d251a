// The result of a card that was played to its end, and those who hear of it.
import { roundStored } from '../../base/numbers.ts';
import { getYsmeerArsenalCopyDamageScale } from '../actions/copy-kinds.ts';
import { isBloodManipulationAction } from '../actions/family-kinds.ts';
import type { PaidPlay, Strike } from '../play.ts';
import { type DuelScenario, tellScenarios } from '../scenario.ts';
import type {
  AppliedMechanic,
  DuelActionResult,
  MechanicRecords,
  ResourceDeltas,
  TacticReport,
} from '../types.ts';
import { appendDuelActionLog } from './action-log.ts';

/**
 * Gathers what a settled strike has left behind into the one result that its caller gets back. The
 * blow's final numbers, the records filed on the way and the differences between the fighters now
 * and in `before` are joined, and the finished result goes to the scenarios, then to the action
 * log. The differences are taken when the report is made, so whatever should show in them must
 * have changed the fighters by then. Measuring changes and listing mechanics need only a paid
 * play, so a card that ends with an announcement uses them too, over the zeros below.
 */
export const NO_CHANGE: Readonly<ResourceDeltas> = {
  actorCe: 0,
  actorHp: 0,
  actorStability: 0,
  actorDomainLoad: 0,
  opponentStability: 0,
  opponentHp: 0,
  opponentDomainLoad: 0,
  domainActivated: false,
  domainReleased: false,
};

export function report(play: Strike): DuelActionResult {
  const { action, actor, opponent, battle, effects, blow, records } = play;
  const isHit = !play.evasion.evaded;
  // A graze leaves `flashLabel` on the blow, so the label counts only after a hit. The empty
  // string stands for no black flash.
  const blackFlashLabel = (isHit && blow.flashLabel) || '';
  // Order matters among the spreads: a filed record replaces a field of the same name above it,
  // and the card's own description replaces a record.
  const result: DuelActionResult = {
    costCe: play.costCe,
    hpCost: play.hpCost,
    ...measureChanges(play),
    directDamage: blow.damage,
    directDamageBeforeScale: blow.baseDamage,
    damageApplied: records.damageApplication?.applied ?? 0,
    damageBlocked: records.damageMitigation?.targetPrevented ?? 0,
    directHealing: blow.healing,
    tactic: describeTactics(play),
    actorHealing: play.healed,
    instantKillOnHit: isHit && Boolean(action.instantKillOnHit || effects.instantKillOnHit),
    blackFlashTriggered: blackFlashLabel !== '',
    blackFlashLabel,
    guardIntercepted: records.damageTarget?.intercepted ?? false,
    ...records,
    ...describeCard(play),
    mechanicsApplied: listMechanics(play),
  };
  // The scenarios are handed the very object that is logged and returned, and hear of it before
  // the log does.
  recordHit(action, actor, opponent, result, battle);
  appendDuelActionLog(action, actor, opponent, result, battle);
  return result;
}

export const recordHit: Required<DuelScenario>['recordHit'] = (...hit) =>
  tellScenarios((scenario) => scenario.recordHit?.(...hit));

/**
 * Now minus before, so a loss is negative: hp going from 50 to 42.5 gives -7.5. The domain flags
 * compare only the two ends, so a domain that opened and closed again within the play sets
 * neither.
 */
export function measureChanges({ actor, opponent, before }: PaidPlay): ResourceDeltas {
  return {
    actorCe: roundStored(actor.ce - before.actor.ce, 1),
    actorHp: roundStored(actor.hp - before.actor.hp, 1),
    actorStability: roundStored(actor.stability - before.actor.stability, 4),
    actorDomainLoad: roundStored(actor.domain.load - before.actor.domainLoad, 1),
    opponentStability: roundStored(opponent.stability - before.opponent.stability, 4),
    opponentHp: roundStored(opponent.hp - before.opponent.hp, 1),
    opponentDomainLoad: roundStored(opponent.domain.load - before.opponent.domainLoad, 1),
    domainActivated: actor.domain.active && !before.actor.domainActive,
    domainReleased: !actor.domain.active && before.actor.domainActive,
  };
}

export function listMechanics({ mechanics }: PaidPlay): AppliedMechanic[] {
  // An empty label or template falls through like a missing one, so a mechanic is never listed
  // with less than its id.
  return mechanics.map(({ id, label, logTemplate, effectSummary }) => ({
    id,
    label: label || id,
    logTemplate: logTemplate || effectSummary || '',
  }));
}

function describeTactics({ tactic, defence }: Strike): TacticReport {
  const { tacticId, tacticLabel, category, damageScale, ceCostScale, healingScale, blockScale } = tactic;
  return {
    id: tacticId,
    label: tacticLabel,
    category,
    damageScale,
    ceCostScale,
    healingScale,
    blockScale,
    hitRateBonus: tactic.hitRateBonus,
    incomingDamageScale: defence.incomingDamageScale,
    evasionBonus: defence.evasionBonus,
  };
}

function describeCard({ action, preview, packet, blow }: Strike): MechanicRecords {
  const card: MechanicRecords = { numericPreview: preview };
  // Without a packet these fields stay absent instead of being false or 0.
  if (packet) {
    card.directCard = true;
    card.directScaling = packet.multipliers;
    card.highCeActive = packet.highCeActive;
    // Read after the roll, so an evaded blow shows only what its graze kept.
    card.directCeDamage = blow.ceDamage;
  }
  const damageScale = getYsmeerArsenalCopyDamageScale(action);
  if (damageScale !== 1)
    card.ysmeerArsenalCopiedSpecialResourceBypass = {
      damageScale,
      bloodExcluded: !isBloodManipulationAction(action),
    };
  return card;
}
