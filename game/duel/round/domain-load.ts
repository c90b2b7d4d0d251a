// An open domain weighs on its owner a little more each round. At the threshold it collapses.

import { formatNumber } from '../../base/format.ts';
import type { JsonRecord } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { applyDuelDomainProfileOnActivation } from '../domain-opening/activation.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { formatSignedDuelDelta, nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { changeStability, clampDuelResource } from '../resources/resource.ts';
import { readCoefficients, readStatusRules } from '../resources/rules.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import { closeDuelDomain, getRunningTrial } from '../sub-phase.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelResource, DuelSide, DuelStatusEffect } from '../types.ts';

export interface DomainLoadContext {
  battle: DuelBattle;
  /** A domain event of the round, which opens a domain that is not open yet; else the domain is kept up. */
  domainEvent?: boolean;
}

/** Answers the load that was added. */
export function updateDuelDomainLoad(
  actor: DuelResource,
  opponent: DuelResource,
  { battle, domainEvent: isEvent = false }: DomainLoadContext,
): number {
  const { domain, side } = actor;
  // A threshold of zero or less switches load off for this fighter. Without an event, a closed
  // domain gains nothing either, so upkeep may be asked for on both sides.
  if (domain.threshold <= 0 || !(isEvent || domain.active)) return 0;

  const rules = readCoefficients(getDuelResourceRules(), 'domain');
  // Read before a domain may open below. An opening without a state is therefore weighed with a
  // barrier factor of 1, even if the activation then stores a profile.
  const state = battle.domainProfileStates[side];
  let load = 0;
  if (isEvent) {
    if (!domain.active) load += openDomain(actor, battle, rules.activationLoad);
    load += rules.eventLoad;
  } else load += rules.maintainLoad;
  if (opponent.domain.active) load += rules.oppositionLoad;
  // Strictly under 24%: at 100 maximum energy, 23 adds the extra load and 24 does not. The test of
  // maxCe keeps a fighter without energy out of the division.
  if (actor.maxCe > 0 && actor.ce / actor.maxCe < 0.24) load += rules.lowCeLoad;
  if (!isEvent && state) load += state.profile.resourceRules.domainLoadGrowth * (state.weakened ? 0.7 : 1);
  // Stability is deducted before the factors below scale the rest. The floor at zero lets a steady
  // owner cancel a round's load, but not work off load from earlier rounds.
  load = Math.max(0, load - actor.stability * rules.stabilityRelief);
  // A factor that is missing or 0 counts as 1 here and in the next line, so a zero cannot switch
  // the load off.
  load *= state?.barrierModifiers.domainLoadScale || 1;
  load *= getDuelActionContext(battle, side).domainLoadScale || 1;

  domain.load += load;
  // openDomain has just set this to 0, so the round of opening counts as turn 1.
  domain.turnsActive += 1;
  if (isEvent && !state) applyDuelDomainProfileOnActivation(actor, opponent, battle);
  clampDuelResource(actor);
  // Upkeep alone is logged here. An opening has its own entry from openDomain, with the bare
  // activation load before relief and factors.
  if (!isEvent && load > 0)
    recordDuelResourceChange(battle, {
      side: actor.side,
      title: '领域维持',
      type: 'domain',
      detail: `${nameFighter(actor, actor.side)} 维持领域，领域负荷 +${formatNumber(load)}（${formatNumber(domain.load)} / ${formatNumber(domain.threshold)}）。`,
      delta: { domainLoad: roundStored(load, 1) },
    });
  return load;
}

/**
 * Switches the domain on and logs it, but leaves domain.load alone: the caller adds the answer to
 * its sum, so that relief and factors apply to it as well.
 */
function openDomain(actor: DuelResource, battle: DuelBattle, activationLoad: number): number {
  actor.domain.active = true;
  actor.domain.turnsActive = 0;
  recordDuelResourceChange(battle, {
    round: getDuelActionTurnNumber(battle),
    side: actor.side,
    title: '领域展开',
    type: 'domain',
    detail: `${nameFighter(actor, actor.side)} 展开领域，领域负荷启动 +${formatNumber(activationLoad)}。`,
    delta: { domainLoad: activationLoad },
  });
  return activationLoad;
}

/** The caller has seen that the load reached the threshold. Answers whether there was a domain to collapse. */
export function triggerDuelDomainMeltdown(actor: DuelResource, battle: DuelBattle): boolean {
  const { domain, side } = actor;
  if (!domain.active) return false;
  const rules = getDuelResourceRules();
  const { meltdownCeLossRatio, meltdownStabilityPenalty } = readCoefficients(rules, 'domain');
  // At least 8, but no more than the fighter has. With 100 maximum energy and a ratio of 0.05, the
  // share of 5 is raised to 8; whoever has 6 left loses 6.
  const ceLoss = Math.min(actor.ce, Math.max(8, actor.maxCe * meltdownCeLossRatio));
  actor.ce -= ceLoss;
  domain.load = Math.max(domain.threshold, domain.load);
  closeDuelDomain(battle, actor, 'domainMeltdown');
  changeStability(actor, -meltdownStabilityPenalty);
  // Added without a look at statuses already there, so an earlier one with the same id is not
  // replaced by this line.
  actor.statusEffects.push(...listMeltdownStatuses(rules));
  clampDuelResource(actor);
  recordDuelResourceChange(battle, {
    side,
    title: '领域崩解 / 术式烧断',
    type: 'meltdown',
    detail: `${nameFighter(actor, side)} 的领域负荷达到阈值，领域过载崩解，咒力 ${formatSignedDuelDelta(-ceLoss)}，进入术式烧断，并出现咒力回流断裂。`,
    delta: {
      ce: -roundStored(ceLoss, 1),
      domainActive: false,
      domainCollapse: true,
      techniqueBurnout: true,
      status: '术式烧断',
      regenBlocked: true,
    },
  });
  return true;
}

/**
 * Burnout borrows its length from the imbalance, so the two start with equal rounds, while the
 * block on regeneration has its own. The value of 1 matters: weighEventBlow weakens the events
 * affected by an imbalance only while its value is above zero.
 */
function listMeltdownStatuses(rules: JsonRecord): DuelStatusEffect[] {
  const { techniqueImbalance, ceRegenBlocked } = readStatusRules(rules);
  const { rounds } = techniqueImbalance;
  return [
    { id: 'techniqueImbalance', label: techniqueImbalance.label, rounds, value: 1 },
    { id: 'techniqueBurnout', label: '术式烧断', rounds, value: 1 },
    { id: 'ceRegenBlocked', label: ceRegenBlocked.label, rounds: ceRegenBlocked.rounds, value: 1 },
  ];
}

/**
 * Kinds outside this set, such as initiative and counter, keep their full force during a trial.
 */
const VIOLENT_EVENTS: ReadonlySet<string> = new Set(['technique', 'melee', 'domain', 'finisher', 'backfire']);

/** A trial forbids violence: to its judge less than to the accused. */
export function getDuelTrialViolenceScale(battle: DuelBattle, kind: string, actorSide: DuelSide): number {
  // The answer is a factor on the whole output of the blow, so 10 damage becomes 7.2 for the
  // trial's owner and 5.8 for the other side. Anything below 1 also makes weighEventBlow add a
  // remark to the log.
  const trial = getRunningTrial(battle);
  if (!trial?.violenceRestricted || !VIOLENT_EVENTS.has(kind)) return 1;
  return trial.owner === actorSide ? 0.72 : 0.58;
}
