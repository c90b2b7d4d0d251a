// How hard a round's event strikes, before anybody evades or defends.
import { formatNumber } from '../../base/format.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { applyDuelDomainBarrierModifiers } from '../domains/profiles.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { type readEventRules, readStatusRules } from '../resources/rules.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import type { DuelActionContext, DuelBattle, DuelResource, DuelRoundEvent } from '../types.ts';
import { DUEL_DOMAIN_BARRIER_LABELS, DUEL_DOMAIN_COMPLETION_LABELS } from '../vocabulary.ts';
import { getDuelTrialViolenceScale } from './domain-load.ts';

/** One event between two fighters, with its row of the resource rules. */
export interface Exchange {
  event: Pick<DuelRoundEvent, 'kind' | 'label' | 'score'>;
  rules: ReturnType<typeof readEventRules>;
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
}

export interface EventBlow {
  damage: number;
  ceDamage: number;
  /** What the attacker's cards of this turn made of it. */
  cardScale: number;
  /** What the defender's answers to a domain let through. */
  defenceRatio: number;
  /** Sentences for the log, on whatever changed the blow. */
  remarks: string[];
}

/** Who could pay only a share of the cost strikes with that share, but never below 0.58. */
export function weighEventBlow(exchange: Exchange, paidShare: number): EventBlow {
  const { event, rules, actor, opponent, battle } = exchange;
  const { affectedEvents, outputScale } = readStatusRules(getDuelResourceRules()).techniqueImbalance;
  const isImbalanced =
    getDuelStatusEffectValue(actor, 'techniqueImbalance') > 0 && affectedEvents.includes(event.kind);
  const execution = getDuelStatusEffectValue(actor, 'executionStateCandidate');
  const violence = getDuelTrialViolenceScale(battle, event.kind, actor.side);
  const cardScale = getDuelRoundEventOutputScale(getDuelActionContext(battle, actor.side));
  const output =
    clamp(paidShare, 0.58, 1) *
    cardScale *
    (1 + 0.22 * execution) *
    (isImbalanced ? outputScale : 1) *
    violence;

  const guard = getDuelActionContext(battle, opponent.side);
  const base = rules.targetHpDamage + Math.max(0, event.score - 1) * 1.8;
  const domain = event.kind === 'domain' ? splitDomainDamage(base, exchange, guard) : undefined;
  const jackpot = getDuelStatusEffectValue(opponent, 'jackpotStateCandidate');
  const shaken = getDuelStatusEffectValue(opponent, 'defenseShakenByVerdict');
  return {
    damage: (domain?.damage ?? base) * output * clamp(1 - 0.32 * jackpot, 0.45, 1) * (1 + 0.12 * shaken),
    ceDamage: rules.targetCeDamage * output * (guard.incomingCeScale || 1),
    cardScale,
    defenceRatio: domain?.defenceRatio ?? 1,
    remarks: [
      domain?.remark ?? '',
      isImbalanced ? '术式失衡压低了本次术式输出。' : '',
      violence < 1 ? '审判规则限制了本次暴力输出。' : '',
      jackpot > 0 ? '中奖状态降低了承伤。' : '',
      execution > 0 ? '处刑状态提高了本次收束压迫。' : '',
    ],
  };
}

/** The turn's factor is spread over its cards, so that three cards do not multiply one event. */
export function getDuelRoundEventOutputScale({
  outgoingScale,
  actionLabels,
}: Pick<DuelActionContext, 'outgoingScale' | 'actionLabels'>): number {
  if (!Number.isFinite(outgoingScale) || outgoingScale <= 0 || Math.abs(outgoingScale - 1) < 0.001) return 1;
  return roundStored(clamp(outgoingScale ** (1 / Math.max(1, actionLabels.length)), 0.72, 1.18), 4);
}

/** A domain strikes in three ways, and each answer to it weakens some of them. */
function splitDomainDamage(base: number, { actor, battle }: Exchange, guard: DuelActionContext) {
  const barrier = applyDuelDomainBarrierModifiers(actor, battle);
  const sureHit = base * 0.52 * (barrier.sureHitScale || 1);
  const pressure = base * 0.3 * (barrier.pressureScale || 1);
  const manual = base * 0.18 * (barrier.manualAttackScale || 1);
  const damage = sureHit + pressure + manual;
  const unanswered =
    sureHit * (guard.sureHitScale || 1) +
    pressure * (guard.domainPressureScale || 1) +
    manual * (guard.manualAttackScale || 1);
  const defenceRatio = damage > 0 ? Math.max(0, unanswered / damage) : 1;
  const form = `领域形态：${DUEL_DOMAIN_BARRIER_LABELS[barrier.barrierType]}，完成度：${DUEL_DOMAIN_COMPLETION_LABELS[barrier.domainCompletion]}。`;
  const parts = `必中 ${formatNumber(sureHit)}、领域压制 ${formatNumber(pressure)}、手动攻击/环境 ${formatNumber(manual)}`;
  return {
    damage,
    defenceRatio,
    remark: `${form}领域伤害拆分：${parts}；反领域组件倍率 ${formatNumber(defenceRatio)}。`,
  };
}
