// A round's event becomes changes of both resources: its actor pays and strikes, the other side evades or suffers.
import { formatNumber, formatPercent } from '../../base/format.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { tellOfMiss } from '../damage/miss.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { characterTarget } from '../damage/targets.ts';
import { formatSignedDuelDelta, nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { changeStability, clampDuelResource } from '../resources/resource.ts';
import { readEventRules } from '../resources/rules.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import type { DamageMitigation, DuelBattle, DuelResource, EvasionResult } from '../types.ts';
import { updateDuelDomainLoad } from './domain-load.ts';
import { getDuelEventAccuracyProfile, resolveDuelEvasionCheck } from './event-evasion.ts';
import { type EventBlow, type Exchange, weighEventBlow } from './event-output.ts';

/**
 * Each figure is the value afterwards minus the value before, rounded to one decimal, so a loss is
 * negative.
 */
export type EventDelta = Record<'actorHp' | 'actorCe' | 'opponentHp' | 'opponentCe', number>;

/** Runs once the round is counted. Answers what really changed. */
export function applyDuelEventResourceDelta(
  event: Exchange['event'],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): EventDelta {
  const rules = readEventRules(getDuelResourceRules(), event.kind);
  const exchange: Exchange = { event, rules, actor, opponent, battle };
  // Must be taken before payFor, which already lowers the actor's energy; otherwise the cost would
  // be absent from the delta.
  const before = { actorHp: actor.hp, actorCe: actor.ce, opponentHp: opponent.hp, opponentCe: opponent.ce };

  // The cost is paid before the blow is weighed, since the share paid is one of its factors.
  const blow = weighEventBlow(exchange, payFor(exchange));
  // A finisher hurts a steady fighter less: stability 0.6 gives a factor of 0.55, and stability 1
  // gives 0.15, raised to 0.25. It is read after payFor, so being shaken by a shortfall already
  // counts.
  const recoil =
    rules.actorHpRecoil * (event.kind === 'finisher' ? clamp(1.15 - actor.stability, 0.25, 0.9) : 1);
  const evasion = tryToEvade(exchange, blow.damage);
  // A hit lands whole. A miss lands with the share from the evasion result, where an absent or
  // negative share means nothing. For a missed projectile with shares of 0.18 and 0.25, 20 damage
  // becomes 3.6 and 8 energy damage becomes 2.
  const landing = (shareOnMiss = 0): number => (evasion.evaded ? Math.max(0, shareOnMiss) : 1);
  const damageMitigation = strike(
    exchange,
    blow.damage * landing(evasion.damageScaleOnMiss),
    blow.defenceRatio,
  );
  // Energy damage is taken directly, without the damage packet or the defence ratio that the HP
  // damage goes through.
  opponent.ce -= blow.ceDamage * landing(evasion.ceScaleOnMiss);
  actor.hp -= recoil;
  // Read between the blow and its side effects, so that the difference below holds just what an
  // opening domain took and not the blow itself.
  const { hp } = opponent;
  leaveMarks(exchange);
  const takenByDomain = roundStored(hp - opponent.hp, 1);
  // Both are clamped before the delta is worked out, so the log and the answer tell what really
  // changed and not an overshoot.
  clampDuelResource(actor);
  clampDuelResource(opponent);

  const delta: EventDelta = {
    actorHp: roundStored(actor.hp - before.actorHp, 1),
    actorCe: roundStored(actor.ce - before.actorCe, 1),
    opponentHp: roundStored(opponent.hp - before.opponentHp, 1),
    opponentCe: roundStored(opponent.ce - before.opponentCe, 1),
  };
  recordDuelResourceChange(battle, {
    side: actor.side,
    title: `${evasion.canonicalNoHit ? '火势逼近' : event.label}资源结算`,
    detail: tellExchange(exchange, delta, blow) + tellMiss(evasion, opponent),
    type: event.kind === 'domain' ? 'domain' : 'resource',
    delta: {
      ...delta,
      ...(evasion.checked && { evasion }),
      eventOutputScale: blow.cardScale,
      // The domain that has opened with the event tells of it too.
      ...(takenByDomain > 0 && { takenByDomain }),
      ...(damageMitigation && { damageMitigation }),
    },
  });
  return delta;
}

/** Answers the share of the cost that was paid. Who falls short is shaken. */
function payFor({ rules: { actorCeCost: cost }, actor }: Exchange): number {
  // With 15 energy against a cost of 20, all 15 go, the share is 0.75 and the strain has a value
  // of 5. A cost of 0 leaves by the early return, which also avoids dividing zero by zero.
  const paid = Math.min(actor.ce, cost);
  actor.ce -= paid;
  if (paid >= cost) return 1;
  changeStability(actor, -0.035);
  actor.statusEffects.push({ id: 'ceStrain', label: '咒力见底', rounds: 1, value: cost - paid });
  return paid / cost;
}

/**
 * Gets the damage before any miss share. The event's label goes along because it names the draw
 * and can rule out a full dodge.
 */
function tryToEvade(exchange: Exchange, damage: number): EvasionResult {
  const { event, actor, opponent, battle } = exchange;
  const { kind, label } = event;
  const profile = getDuelEventAccuracyProfile(kind);
  const evasion = resolveDuelEvasionCheck({ battle, actor, opponent, profile, label, damage });
  if (evasion.evaded) tellOfMiss({ eventKind: kind, eventLabel: label }, exchange, evasion);
  return evasion;
}

/**
 * Nothing is applied when no damage is left, as after an evaded melee blow; the log entry then
 * carries no mitigation.
 */
function strike(exchange: Exchange, damage: number, defenceRatio: number): DamageMitigation | undefined {
  if (damage <= 0) return undefined;
  const { event, actor, opponent, battle } = exchange;
  const isDomain = event.kind === 'domain';
  return applyDuelStandardDamageToTarget(characterTarget(opponent), damage, battle, {
    actor,
    opponent,
    action: { id: event.kind, label: event.label, cardType: event.kind },
    sourceKind: isDomain ? 'domain' : 'event',
    source: 'duel-event',
    sourceLabel: event.label,
    // The attacker's cards are in the blow already, and a domain has been weighed part by part.
    applyActorContextScale: false,
    applyDomainStateScale: !isDomain,
    applySureHitScale: !isDomain,
    additionalDefenderScale: defenceRatio,
  }).damageMitigation;
}

/** What an event does beside its blow, hit or miss. */
function leaveMarks({ event, rules, actor, opponent, battle }: Exchange): void {
  const { targetRegenInterference: value, domainLoadInterference: load } = rules;
  // Pushed whether or not the blow landed. A value of 0 adds no status.
  if (value)
    opponent.statusEffects.push({ id: 'ceRegenInterference', label: '咒力回流受扰', rounds: 1, value });
  const { owner, roundJudged } = battle.domainTrialContext ?? {};
  // Whoever has just been sentenced is not called back before he has played a card of his own.
  const hasJustJudged = owner === actor.side && roundJudged === battle.round;
  // A domain event loads its actor's own domain, and opens it first if it is closed. This has to
  // come before the clamping and the delta in the caller, which include whatever the opening
  // changes.
  if (event.kind === 'domain' && !hasJustJudged)
    updateDuelDomainLoad(actor, opponent, { battle, domainEvent: true });
  // A counter adds its load to an open domain as it stands, without the relief and factors of
  // updateDuelDomainLoad. The threshold is not compared here.
  if (event.kind !== 'counter' || !opponent.domain.active) return;
  opponent.domain.load += load;
  recordDuelResourceChange(battle, {
    side: opponent.side,
    title: '领域受扰',
    detail: `${nameFighter(opponent, opponent.side)} 的领域受到干涉，负荷 +${formatNumber(load)}。`,
    type: 'domain',
    delta: { domainLoad: load },
  });
}

/**
 * Uses the clamped delta, so the sentence agrees with the figures logged beside it. Remarks that
 * do not apply are empty strings and vanish in the join.
 */
function tellExchange({ actor, opponent }: Exchange, delta: EventDelta, { remarks }: EventBlow): string {
  const paid = `${nameFighter(actor, actor.side)} 咒力 ${formatSignedDuelDelta(delta.actorCe)}`;
  const suffered = `体势 ${formatSignedDuelDelta(delta.opponentHp)}、咒力 ${formatSignedDuelDelta(delta.opponentCe)}`;
  return `${paid}；${nameFighter(opponent, opponent.side)} ${suffered}。${remarks.join('')}`;
}

/**
 * The scripted near miss is asked first, because its sentence replaces the one with hit rate and
 * roll even when the result also counts as evaded.
 */
function tellMiss({ canonicalNoHit, evaded, hitRate, roll }: EvasionResult, { name }: DuelResource): string {
  if (canonicalNoHit) return `${name} 在真正接触前避开攻势；火势逼近，却没有真正触及对手。`;
  return evaded
    ? `未命中！${name} 完成闪避（命中率 ${formatPercent(hitRate)}，判定 ${formatPercent(roll)}）。`
    : '';
}
