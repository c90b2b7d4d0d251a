// From a blow's base to what it sends: the attacker's factors, the domains, a boss's last word, the defender's
// factors, and an account of them all.
import { finiteOr, roundStored } from '../../base/numbers.ts';
import { DEFAULT_RANGE_ADJUSTMENT_SCALE } from '../actions/scale-stages.ts';
import { getDefenderScales, getDomainScales, scaleWithinBudget, toPenetration } from '../damage/defence.ts';
import { getActiveDuelOutgoingStatusScale } from '../field/status-scales.ts';
import { file, type Strike } from '../play.ts';
import { getDuelActivityBossMechanicDamageScale } from '../stocks/miracle-hunt.ts';
import type { AttackFactor } from '../techniques/family.ts';
import { strengthenBlow } from '../techniques/orders.ts';
import type { DamageScaleSummary, TowerInverseDamageAdjustment } from '../types.ts';
import { resolveTowerInverseDamageAdjustment } from './guarded.ts';

/** A card without damage is not scaled, and leaves a range adjustment waiting for the next. */
export function scale(play: Strike): undefined {
  const { action, actor, opponent, battle, blow, opponentContext } = play;
  if (!(blow.damage > 0)) return;
  const domains = getDomainScales(actor, opponent, battle);
  const offence = weighOffence(play, domains.attack);
  const attack = multiplyOut(offence);
  const tower = resolveTowerInverseDamageAdjustment(action, actor, opponent, battle, blow.damage * attack);
  file(play, 'towerInverseDamageAdjustment', tower);
  const sent = tower?.damageAfter ?? finiteOr(blow.damage * attack, blow.damage);

  const ignored = toPenetration(
    Math.max(action.blockIgnoreRatio ?? 0, action.bloodRuntime?.blockIgnoreRatio ?? 0),
  );
  const defender = getDefenderScales(opponent, opponentContext, battle, ignored);
  const incoming = defender.incoming * domains.defense;
  const available = opponentContext.incomingHpReductionCap;
  const total = attack * (tower?.effectiveScale ?? 1) * incoming * opponentContext.cappedIncomingHpScale;
  const isScaled = Number.isFinite(total) && total !== 1;
  const isGuarded = incoming * opponentContext.cappedIncomingHpScale < 1;
  // An area blow meets its targets one by one, and draws on the budget there.
  const guards = blow.area ? { ...opponentContext } : opponentContext;
  const { damage, budget } = isScaled ? scaleWithinBudget(sent, incoming, guards) : { damage: blow.damage };
  if (isScaled) blow.damage = Math.max(0, Math.round(damage));

  const panel = (blow.panelPrevented * sent) / blow.baseDamage;
  if (blow.area) {
    // Each target brings its own body, so the opponent's is given back. A technique's own never met it.
    blow.area.perTarget = roundStored(sent + (blow.area.kind === 'technique' ? 0 : panel), 3);
    blow.area.scaledDamage = blow.damage;
  }
  file(play, 'damageScale', {
    ...describeOffence(offence, play),
    ...(domains.defense !== 1 && { unopposedDomainDefenseScale: domains.defense }),
    ...(tower && describeTower(tower)),
    defenderIncomingHpScale: factor(incoming),
    defenderCardBlockScale: factor(defender.cardBlock),
    effectiveDefenderCardBlockScale: factor(defender.effectiveCardBlock),
    ...(ignored > 0 && { blockIgnoreRatio: factor(ignored) }),
    ...(available > 0 && { defenderIncomingHpReductionCap: available }),
    panelDefensePreventedDamage: amount(panel),
    total: factor(total),
    ...(budget && {
      cappedIncomingHpReduction: amount(budget.prevented),
      uncappedIncomingHpReduction: amount(budget.uncapped),
      remainingIncomingHpReductionCap: amount(budget.remaining),
    }),
    damageBeforeDefenderScale: amount(sent),
    damageAfterDefenderScale: amount(blow.damage),
    // Without a defence the two differ by what was rounded.
    defenderPreventedDamage: isGuarded ? amount(Math.max(0, sent - blow.damage)) : 0,
  });
}

interface Offence {
  /** What the side's earlier cards of this turn have left for it. */
  pending: number;
  statuses: number;
  /** The card's own scale, with the area's. */
  effect: number;
  boss: { scale: number; reason: string };
  tactic: number;
  techniques: AttackFactor;
  domain: number;
}

/** For a card whose author has asked that only the target's defences count. */
const UNAIDED: Offence = {
  pending: 1,
  statuses: 1,
  effect: 1,
  boss: { scale: 1, reason: '' },
  tactic: 1,
  techniques: { scale: 1, told: {} },
  domain: 1,
};

/** All that the attacker brings. What a boss makes of it nobody knows before. */
export function getAttackScale(play: Strike): number {
  const { attack } = getDomainScales(play.actor, play.opponent, play.battle);
  return multiplyOut({ ...weighOffence(play, attack), boss: UNAIDED.boss });
}

function weighOffence(play: Strike, domain: number): Offence {
  const { action, actor, opponent, battle, effects, actorContext, blow } = play;
  if (action.atomicDamagePolicy === 'target-defense-only') return UNAIDED;
  spendRangeAdjustment(play);
  const boss = getDuelActivityBossMechanicDamageScale(action, actor, opponent, battle);
  return {
    pending: orNeutral(actorContext.outgoingScale),
    statuses: Math.max(0, getActiveDuelOutgoingStatusScale(actor, battle)),
    effect: orNeutral(effects.damageScale) * (blow.area?.scale ?? 1),
    boss,
    tactic: orNeutral(play.tactic.damageScale),
    techniques: strengthenBlow(play),
    domain,
  };
}

/** It widens the next blow that is no area attack by itself. */
function spendRangeAdjustment({ actorContext, blow }: Strike): void {
  if (!actorContext.nextAttackAoe || blow.area) return;
  blow.area = {
    kind: 'range',
    face: { id: 'range_adjustment_aoe', name: '范围调整攻击', reason: 'range_adjustment_aoe' },
    scale: Math.max(0, actorContext.nextAttackAoeDamageScale || DEFAULT_RANGE_ADJUSTMENT_SCALE),
  };
  actorContext.nextAttackAoe = false;
  actorContext.nextAttackAoeDamageScale = 1;
}

function multiplyOut({ pending, statuses, effect, boss, tactic, techniques, domain }: Offence): number {
  return pending * statuses * (effect * orNeutral(boss.scale)) * tactic * techniques.scale * domain;
}

function describeOffence(offence: Offence, { tactic, defence, blow: { area } }: Strike) {
  const { boss, techniques, domain } = offence;
  const { tacticId, initiativeCostScale } = tactic;
  const { initiativeDefenseScale } = defence;
  return {
    pendingOutgoingScale: factor(offence.pending),
    activeStatusOutgoingScale: factor(offence.statuses),
    effectDamageScale: factor(offence.effect * orNeutral(boss.scale)),
    ...(boss.scale !== 1 && { activityBossMechanicScale: factor(boss.scale) }),
    ...(boss.reason !== '' && { activityBossMechanicReason: boss.reason }),
    tacticDamageScale: factor(offence.tactic),
    tacticId,
    ...(initiativeCostScale !== 1 && { initiativeCostScale }),
    ...(initiativeDefenseScale !== 1 && { initiativeDefenseScale }),
    ...(area?.kind === 'range' && { rangeAdjustment: true, rangeAdjustmentDamageScale: factor(area.scale) }),
    ...(techniques.scale !== 1 && techniques.told),
    ...(offence === UNAIDED && { atomicDamagePolicy: 'target-defense-only' }),
    ...(domain !== 1 && { unopposedDomainAttackScale: domain }),
  } satisfies Partial<DamageScaleSummary>;
}

function describeTower(tower: TowerInverseDamageAdjustment): Partial<DamageScaleSummary> {
  return {
    towerInverseScale: tower.scale,
    towerInverseEffectiveScale: tower.effectiveScale,
    towerInverseReason: tower.reason ?? '',
    towerInverseDamageBefore: tower.damageBefore,
    towerInverseDamageAfter: tower.damageAfter,
  };
}

/** An attacker's factor of 0 is one that nobody has set. */
export const orNeutral = (value: number | undefined): number => Math.max(0, value || 1);
const factor = (value: number): number => roundStored(value, 4);
const amount = (value: number): number => roundStored(value, 1);
