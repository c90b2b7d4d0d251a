// An open domain weighs on its owner a little more each round. At the threshold it collapses.
import { formatNumber } from '../../base/format.ts';
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import { turnOf } from '../turns.ts';
import type { DuelBattle, DuelResource, DuelSide, DuelStatusEffect } from '../types.ts';
import { formatSignedDuelDelta, getDuelActionContext, nameFighter, recordDuelResourceChange } from './log.ts';
import { clampDuelResource } from './resource.ts';
import { readCoefficients, readResourceRules, readStatusRules } from './rules.ts';
import { services } from './services.ts';

export interface DomainLoadContext {
  battle?: DuelBattle | null | undefined;
  side?: DuelSide;
  /** A domain event of the round, which opens a domain that is not open yet; else the domain is kept up. */
  domainEvent?: boolean;
}

/** Answers the load that was added. */
export function updateDuelDomainLoad(
  actor: DuelResource | null | undefined,
  opponent: DuelResource | null | undefined,
  context: DomainLoadContext = {},
): number {
  // An absent or null battle is replaced by the current one, if that service can be found.
  const battle = context.battle ?? services.find('getCurrentDuelBattle')?.();
  const isEvent = context.domainEvent === true;
  // Written as a negated comparison so that a NaN threshold is refused along with 0 and negative
  // ones.
  if (!actor?.domain || !battle || !(actor.domain.threshold > 0)) return 0;
  if (!isEvent && !actor.domain.active) return 0;

  const { domain } = actor;
  const rules = readCoefficients(readResourceRules(), 'domain');
  const side = actor.side || context.side || '';
  // Read before any profile is applied further down, so a domain without a state gets no profile
  // scaling in the round that creates it.
  const state = side ? battle.domainProfileStates?.[side] : undefined;
  let load = 0;
  // An event that opens the domain costs activationLoad and eventLoad together; one on an open
  // domain costs eventLoad alone.
  if (isEvent) {
    if (!domain.active) load += openDomain(actor, battle, rules.activationLoad);
    load += rules.eventLoad;
  } else load += rules.maintainLoad;
  if (opponent?.domain?.active) load += rules.oppositionLoad;
  // The check on maxCe avoids dividing by zero and spares an owner without cursed energy. The
  // limit is exclusive: of 100 CE, 23 brings the extra load and 24 does not.
  if (actor.maxCe > 0 && actor.ce / actor.maxCe < 0.24) load += rules.lowCeLoad;
  if (!isEvent && isRecord(state?.profile?.resourceRules))
    load += toNumber(state.profile.resourceRules.domainLoadGrowth) * (state.weakened ? 0.7 : 1);
  // Relief comes off before the scales below multiply, and stops at 0, so stability can cancel a
  // round's load but not lower what has gathered. A load of 10 with stability 0.5 and relief 6
  // becomes 7; a later scale of 1.5 makes it 10.5.
  load = Math.max(0, load - actor.stability * rules.stabilityRelief);
  if (state?.profile) {
    const barrier = services.need('getDuelDomainBarrierModifiers')(state.profile, actor, opponent, battle);
    load *= toNumber(barrier?.domainLoadScale) || 1;
  }
  // Because of the || 1, a scale of 0 counts as no scaling rather than as no load.
  load *= toNumber(getDuelActionContext(battle, side).domainLoadScale) || 1;

  // The load may pass the threshold here without a collapse; comparing the two and calling
  // triggerDuelDomainMeltdown is left to the caller.
  domain.load += load;
  domain.turnsActive += 1;
  if (isEvent && !state)
    services.need('applyDuelDomainProfileOnActivation')(actor, opponent, battle, {
      action: { id: 'domain_event', effects: { activateDomain: true } },
    });
  // Rounds the total and renews meltdownRisk before the log entry quotes the load. The answer of
  // this function stays unrounded.
  clampDuelResource(actor);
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
 * Only announces and returns the activation load; the caller adds it, after relief and scales, so
 * the logged figure can differ from what the domain gains. turnsActive starts at 0 because the
 * caller raises it to 1 in the same round.
 */
function openDomain(actor: DuelResource, battle: DuelBattle, activationLoad: number): number {
  actor.domain.active = true;
  actor.domain.turnsActive = 0;
  recordDuelResourceChange(battle, {
    round: turnOf(battle),
    side: actor.side,
    title: '领域展开',
    type: 'domain',
    detail: `${nameFighter(actor, actor.side)} 展开领域，领域负荷启动 +${formatNumber(activationLoad)}。`,
    delta: { domainLoad: activationLoad },
  });
  return activationLoad;
}

/** The caller has seen that the load reached the threshold. Answers whether there was a domain to collapse. */
export function triggerDuelDomainMeltdown(
  actor: DuelResource | null | undefined,
  battle: DuelBattle | null | undefined = services.find('getCurrentDuelBattle')?.(),
  side: DuelSide | '' = actor?.side ?? '',
): boolean {
  // A closed domain ends the call here, so a second call after a collapse takes no further CE and
  // adds no statuses.
  if (!actor?.domain?.active || !battle) return false;
  const { domain } = actor;
  const rules = readResourceRules();
  const { meltdownCeLossRatio, meltdownStabilityPenalty } = readCoefficients(rules, 'domain');
  // The loss is at least 8 but no more than the owner has. At a ratio of 0.25, a maximum of 200
  // costs 50; a maximum of 20 gives 5, raised to 8, and an owner with 6 left loses 6.
  const ceLoss = Math.min(actor.ce, Math.max(8, actor.maxCe * meltdownCeLossRatio));
  actor.ce -= ceLoss;
  domain.active = false;
  // The load is kept at the threshold or above instead of being emptied, so the risk that
  // clampDuelResource works out still shows an overload.
  domain.load = Math.max(domain.threshold, domain.load);
  // Without this state, the side's next domain event applies a profile afresh.
  if (side) delete battle.domainProfileStates?.[side];
  endOwnSubPhase(battle, side);
  actor.stability = roundStored(clamp(actor.stability - meltdownStabilityPenalty, 0, 1), 4);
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

function listMeltdownStatuses(rules: JsonRecord): DuelStatusEffect[] {
  const { techniqueImbalance, ceRegenBlocked } = readStatusRules(rules);
  // Both technique statuses share this duration, 2 rounds by fallback, while the blocked
  // regeneration has its own, 1 by fallback.
  const { rounds } = techniqueImbalance;
  return [
    { id: 'techniqueImbalance', label: techniqueImbalance.label, rounds, value: 1 },
    { id: 'techniqueBurnout', label: '术式烧断', rounds, value: 1 },
    { id: 'ceRegenBlocked', label: ceRegenBlocked.label, rounds: ceRegenBlocked.rounds, value: 1 },
  ];
}

/** A trial or a jackpot ends with the domain that held it. */
function endOwnSubPhase(battle: DuelBattle, side: DuelSide | ''): void {
  const subPhase = battle.domainSubPhase;
  // A meltdown of the other side's domain leaves the sub-phase alone.
  if (!subPhase || subPhase.owner !== side) return;
  const isOver = subPhase.type === 'trial' ? subPhase.verdictResolved : subPhase.jackpotResolved;
  if (isOver) return;
  const ending = { trialStatus: 'resolved', trialEndReason: 'domainMeltdown' };
  // Written before the two services are called, so that they meet a sub-phase already ended.
  // verdictResolved also makes getDuelTrialViolenceScale answer 1 again.
  Object.assign(subPhase, { verdictResolved: true, endedByMeltdown: true, ...ending });
  services.need('updateDuelDomainTrialContext')(battle, ending);
  services.need('invalidateDuelActionChoices')(battle);
}

const VIOLENT_EVENTS: ReadonlySet<string> = new Set(['technique', 'melee', 'domain', 'finisher', 'backfire']);

/** A trial forbids violence: to its judge less than to the accused. */
export function getDuelTrialViolenceScale(
  battle: Pick<DuelBattle, 'domainSubPhase'> | null | undefined,
  kind: string,
  actorSide: DuelSide,
): number {
  const trial = battle?.domainSubPhase;
  if (trial?.type !== 'trial' || !trial.violenceRestricted || trial.verdictResolved) return 1;
  if (!VIOLENT_EVENTS.has(kind)) return 1;
  // An amount of 50 scaled by this comes to 36 for the trial's owner and 29 for the other side.
  return trial.owner === actorSide ? 0.72 : 0.58;
}
