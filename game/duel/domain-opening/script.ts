// What the script of a domain does to whoever is caught in it: damage now and later, energy, stability, a locked
// hand, a countdown. Its numbers were held within bounds when it was read.
import { roundStored } from '../../base/numbers.ts';
import { resolveClosedDomainSpecialEvasion } from '../constitutions/hooks.ts';
import { setCounter } from '../counters/state.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { characterTarget } from '../damage/targets.ts';
import { appendDuelDomainProfileLog, type DomainLogEntry } from '../domains/log.ts';
import { lockHands } from '../field/hands.ts';
import { changeStability, clampDuelResource } from '../resources/resource.ts';
import { askScenarios, tellScenarios } from '../scenario.ts';
import { retellForViewer } from '../sides.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import type {
  BossMechanicDamageScale,
  DamageApplication,
  DomainScript,
  DomainScriptEffects,
  DuelAction,
} from '../types.ts';
import type { Opening } from './gate.ts';

/**
 * Carries out the script of a domain that has just opened. A hindrance ends it with a single log
 * entry; otherwise the countdown starts, scenarios may scale the damage, and the blow falls before
 * energy and stability are taken. Delayed damage, the locked hand and the display markers come
 * after that. The closing log entry gathers the amounts from each stage, so damage as written,
 * after adaptation and after defence can be told apart.
 */
export function applyDuelDomainScriptEffect(script: DomainScript, opening: Opening): void {
  const { domain, actor, opponent, battle } = opening;
  const hindrance = findHindrance(script, opening);
  if (hindrance) {
    // The spread comes last, so a hindrance that names a side of its own, as the evasion does,
    // replaces the actor's.
    appendDuelDomainProfileLog(battle, { side: actor.side, ...hindrance });
    return;
  }

  const { effects = {} } = script;
  const { nextRoundDamage = 0, opponentCeDamage = 0, opponentStabilityDelta = 0 } = effects;
  // Starts before the scenarios are asked, and no adaptation scales it.
  if (effects.initializePoxCountdown) startCountdown(script, opening);

  const action = toAction(script, opening);
  const adaptation = askScenarios((scenario) => scenario.scaleDamage?.(action, actor, opponent, battle));
  // No answer from a scenario means full damage, and a negative scale counts as 0, so adaptation
  // never turns damage into healing. A script of 40 with a scale of 0.25 deals 10.
  const adaptationScale = Math.max(0, adaptation?.scale ?? 1);
  const writtenDamage = getScriptDamage(script);
  const damage = roundStored(writtenDamage * adaptationScale, 2);
  // Adaptation is settled now for the later damage too; the reduced amount is what gets stored.
  const pending = roundStored(nextRoundDamage * adaptationScale, 2);

  // With no damage there is no blow at all, so nothing reaches the damage rules and the log falls
  // back to its defaults.
  const blow = damage > 0 ? strike(damage, action, effects, opening) : undefined;
  const taken = blow?.applied ?? 0;
  // Energy is taken as written, untouched by adaptation or by what the blow achieved, and the
  // clamp follows at once.
  opponent.ce -= opponentCeDamage;
  clampDuelResource(opponent);
  // Scenarios hear only of damage that really arrived. A blow that was wholly prevented is not
  // reported as a hit.
  if (taken > 0) tellScenarios((scenario) => scenario.noteDomainHit?.(battle, action, taken));
  // Scripts write stability in points and the resource keeps it as a fraction: -15 becomes -0.15.
  changeStability(opponent, opponentStabilityDelta / 100);
  if (pending > 0) leaveDamage(pending, action, effects, opening);
  if (effects.skipOpponentNextCard) lockNextHand(opening);
  leaveMarkers(effects, opening);

  // The script's own summary comes first, then the reason given with its fallback. Without either,
  // a plain sentence names the actor.
  const written = script.effectSummary ?? script.fallback?.reason;
  const summary =
    written === undefined
      ? `${actor.name} 的领域效果已经结算。`
      : retellForViewer(written, actor.side, battle);
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: `${domain.domainName}脚本结算`,
    type: domain.domainClass === 'rule_trial' ? 'subphase' : 'domain',
    detail: summary + (adaptation ? tellAdaptation(adaptation, adaptationScale) : ''),
    delta: {
      targetHpDamage: taken,
      targetHpDamageBase: damage,
      targetHpDamageBeforeDefense: blow?.damageMitigation?.incomingBeforeDefense ?? damage,
      targetHpDamagePrevented: blow?.damageMitigation?.totalPrevented ?? 0,
      targetHpDamageBeforeAdaptation: writtenDamage,
      pendingTargetHpDamage: pending,
      pendingTargetHpDamageBeforeAdaptation: nextRoundDamage,
      adaptationScale,
      targetCeDamage: opponentCeDamage,
      targetStabilityDelta: opponentStabilityDelta,
    },
  });
}

/** Why nothing of the script happens, as the log tells it. */
function findHindrance(
  script: DomainScript,
  { domain, opponent, battle, gate }: Opening,
): DomainLogEntry | null {
  // The order matters: a shut gate hides the two later reasons, and the evasion is asked for only
  // when there is an effect to evade.
  if (!gate.effective)
    return {
      title: `${domain.domainName}脚本被反制`,
      type: 'response',
      detail: `${gate.reason} 本回合只保留领域展开本身的通用压力。`,
    };
  if (script.intentionalNoEffect)
    return {
      title: `${domain.domainName}效果未公开`,
      detail: '该领域只结算展开、对抗、消耗与术式熔断；正式模式不会虚构必中效果。',
    };
  if (resolveClosedDomainSpecialEvasion(domain, opponent, battle).evaded)
    return {
      side: opponent.side,
      title: '零咒力之躯',
      type: 'response',
      detail: `${opponent.name || '目标'}脱离封闭领域的咒力识别，规避了本回合领域特殊效果（12%）。`,
    };
  return null;
}

/** A script that does nothing else deals a token damage. A countdown does not count as doing something. */
export function getScriptDamage({ effects = {}, fallback }: DomainScript): number {
  // Any value other than 0, false or a missing one counts as a deed, a negative stability change
  // included. A script with only nextRoundDamage 30 therefore deals 0 now, an empty one 10, and
  // one with placeholderDamage 0 deals 0.
  const doesSomething = DEEDS.some((deed) => effects[deed]);
  return doesSomething ? (effects.damage ?? 0) : (effects.placeholderDamage ?? fallback?.damage ?? 10);
}

const DEEDS = [
  'damage',
  'nextRoundDamage',
  'opponentCeDamage',
  'opponentStabilityDelta',
  'skipOpponentNextCard',
  'grantExecutionSword',
  'forceTrialHands',
] as const;

/**
 * The script has no card of its own at this point, so this action stands for it before scenarios,
 * the damage rules and the delayed status.
 */
function toAction({ id = 'domain-script' }: DomainScript, { domain }: Opening): DuelAction {
  return {
    id,
    actionId: id,
    label: domain.domainName,
    name: domain.domainName,
    type: 'domain',
    cardType: 'domain',
  };
}

function startCountdown({ id = 'smallpox-domain', effects = {} }: DomainScript, opening: Opening): void {
  const { actor, opponent, battle } = opening;
  // A missing value or 0 starts the countdown at 1. The counter belongs to the side of the
  // domain's owner, while the coffin below lies on the opponent.
  setCounter(battle, actor.side, 'disaster', 'poxCountdown', effects.poxCountdownValue || 1, { source: id });
  if (effects.poxCoffinStatus)
    addOrRefreshDuelStatusEffect(opponent, { id: 'smallpoxCoffinLocked', label: '棺材锁定', rounds: 2 });
}

function strike(
  damage: number,
  action: DuelAction,
  { blockIgnoreRatio = 0 }: DomainScriptEffects,
  { domain, actor, opponent, battle }: Opening,
): DamageApplication {
  return applyDuelStandardDamageToTarget(characterTarget(opponent), damage, battle, {
    actor,
    opponent,
    action,
    sourceKind: 'domain',
    source: 'domain-script',
    sourceLabel: domain.domainName,
    blockIgnoreRatio,
  });
}

/** It arrives with the upkeep at the end of the next round. */
function leaveDamage(
  damage: number,
  action: DuelAction,
  { blockIgnoreRatio = 0 }: DomainScriptEffects,
  { domain, actor, opponent, battle }: Opening,
): void {
  // The status carries everything the later blow needs: the amount already scaled, where it came
  // from and how much block it ignores. With battle.round at 3, its trigger round is 5.
  addOrRefreshDuelStatusEffect(opponent, {
    id: 'domainScriptPendingDamage',
    label: '领域后续伤害',
    rounds: 2,
    value: damage,
    triggerRound: battle.round + 2,
    sourceDomainName: domain.domainName,
    sourceSide: actor.side,
    sourceActionId: action.id,
    blockIgnoreRatio,
  });
}

function lockNextHand({ domain, opponent, battle }: Opening): void {
  const nextTurn = battle.round + 2;
  const sourceDomainName = domain.domainName;
  const message = `由于本回合被${sourceDomainName}效果命中，无法行动，请直接点击锁定。`;
  // The lock and the status share one round, so what the player sees agrees with when the hand is
  // held.
  lockHands(battle, opponent.side, { round: nextTurn, message, sourceDomainName });
  addOrRefreshDuelStatusEffect(opponent, {
    id: 'domainScriptNoCard',
    label: '领域封锁手札',
    rounds: 2,
    triggerRound: nextTurn,
    sourceDomainName,
  });
}

/** Both only show. A real trial's sword comes with its verdict. */
function leaveMarkers(effects: DomainScriptEffects, { domain, actor, opponent }: Opening): void {
  // A rule trial gets no candidate sword here, even if its script grants one.
  if (effects.grantExecutionSword && domain.domainClass !== 'rule_trial')
    addOrRefreshDuelStatusEffect(actor, {
      id: 'executionSwordCandidate',
      label: '处刑人之剑候选',
      rounds: 2,
    });
  if (effects.forceTrialHands)
    addOrRefreshDuelStatusEffect(opponent, { id: 'trialForcedHandSet', label: '审判手札改写', rounds: 1 });
}

/**
 * The scale is told as a whole percentage, so 0.256 reads as 26%.
 */
function tellAdaptation({ phenomenonLabel }: BossMechanicDamageScale, scale: number): string {
  return ` 布丽默拉已经适应${phenomenonLabel || '这一类现象'}，本轮与后续伤害降至原本的${Math.round(scale * 100)}%。`;
}
