// What happens to a side at the end of every round: cursed energy flows back, bodies heal or pay, the damage that
// a domain left behind arrives, and every status grows a round older.

import { formatNumber } from '../../base/format.ts';
import type { JsonRecord } from '../../base/json.ts';
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import { applyRoundPassive } from '../constitutions/hooks.ts';
import { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import {
  clampDuelResource,
  getCeCap,
  getDuelResourcePair,
  getHpCap,
  isWithoutCe,
} from '../resources/resource.ts';
import { readStatusRules } from '../resources/rules.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import { getDuelStatusEffectValue, isStatusInForce, tickStatus } from '../statuses.ts';
import { findManifestedCompanion } from '../techniques/manifestation.ts';
import { payForTechniques } from '../techniques/orders.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect } from '../types.ts';
import { otherSide } from '../types.ts';

/** Runs once the battle's round has advanced. Answers the cursed energy that was regained. */
export function applyDuelRoundResourceRegen(actor: DuelResource, battle: DuelBattle): number {
  // A defeated fighter gets no healing and no inflow, and his statuses neither settle nor age.
  if (isDuelResourceDefeated(actor, battle)) {
    clampDuelResource(actor);
    return 0;
  }
  const upkeep: Upkeep = { actor, battle };
  // Stands before the test for cursed energy, so that a fighter without any can still receive this
  // healing.
  healCursedBody(upkeep);
  // Without cursed energy there is no inflow and no payment for techniques, but pending damage
  // still arrives and statuses still age.
  if (isWithoutCe(actor)) {
    resolveDuelRoundStatusEffects(actor, battle);
    clampDuelResource(actor);
    return 0;
  }

  const ceBefore = actor.ce;
  // Read before the statuses age, so a boost or a block in its last round still counts.
  const flow = readFlow(actor, battle);
  const companion = findManifestedCompanion(battle, actor.side);
  const multiplier = companion?.regenMultiplier ?? 1;
  // With `ceRegen` 20, scale 1.5 and multiplier 2, 60 flows in, cut off at the cap.
  actor.ce = Math.min(getCeCap(actor), ceBefore + roundStored(actor.ceRegen * flow.scale * multiplier, 1));
  // At 200 maximum HP and a jackpot value of 1 this asks for 9 HP. `heal` answers only what fitted
  // under the cap.
  const jackpotHealing = flow.jackpot > 0 ? heal(upkeep, actor.maxHp * 0.045 * flow.jackpot) : 0;
  const companionHealing = companion && multiplier > 1 ? heal(upkeep, actor.maxHp * companion.healRatio) : 0;
  // Comes after the inflow, so techniques are paid from the refilled pool.
  payForTechniques(actor, battle);
  // Healing has been applied by now, so pending damage strikes the healed body. Moving this up
  // would change who survives the round.
  resolveDuelRoundStatusEffects(actor, battle);
  if (multiplier > 1)
    actor.statusEffects = actor.statusEffects.filter(({ id }) => id !== 'calvenneYsmeerManifestWeakness');
  clampDuelResource(actor);
  // A net figure: whatever the techniques and statuses took since `ceBefore` is already
  // subtracted, so it can be negative.
  const regained = roundStored(actor.ce - ceBefore, 1);

  // The lines are told after everything has settled, so the current CE and HP they quote are the
  // final ones, and the entry for pending damage is recorded before them.
  tellFlow(upkeep, flow, regained, multiplier);
  if (jackpotHealing > 0)
    tell(
      upkeep,
      'jackpot 回流',
      'subphase',
      `的 jackpot 状态候选扩大回流，体势恢复 ${formatNumber(jackpotHealing)}，咒力回流倍率 ${formatNumber(flow.scale)}。`,
      { hp: jackpotHealing, jackpotRegenScale: roundStored(flow.scale, 2) },
    );
  if (companion && companionHealing > 0)
    tell(
      upkeep,
      '奎隆伊斯蜜守护回势',
      'summon',
      `在奎隆伊斯蜜完全显现期间恢复满体势 ${formatNumber(companion.healRatio * 100)}%，体势 +${formatNumber(companionHealing)}；${hpNow(actor)}`,
      { hp: companionHealing, ysmeerManifestHpRegenRatio: companion.healRatio },
    );
  return regained;
}

interface Upkeep {
  actor: DuelResource;
  battle: DuelBattle;
}

interface Flow {
  blocked: number;
  jackpot: number;
  boost: number;
  /** How much of the usual regeneration comes back. */
  scale: number;
}

function readFlow(actor: DuelResource, battle: DuelBattle): Flow {
  const blocked = getDuelStatusEffectValue(actor, 'ceRegenBlocked');
  const jackpot = getDuelStatusEffectValue(actor, 'jackpotStateCandidate');
  // Statuses of the same id do not add up: of 0.2 and 0.5 only 0.5 counts. Those not in force are
  // ignored, and with none left the strength is 0.
  const strongest = (id: string, strengthOf: (status: DuelStatusEffect) => number | undefined): number =>
    Math.max(
      0,
      ...actor.statusEffects
        .filter((status) => status.id === id && isStatusInForce(status, battle))
        .map((status) => strengthOf(status) ?? 0),
    );
  const interference = strongest('ceRegenInterference', ({ value }) => value);
  // A value of 0 or a missing one falls back to `regenScaleBonus`.
  const boost = strongest('ceRegenBoost', ({ value, regenScaleBonus }) => value || regenScaleBonus);
  // Interference 0.3, boost 0.2 and jackpot 1 give 1 - 0.3 + 0.2 + 1.35 = 2.25. Full interference
  // alone would give 0 and is held at 0.25.
  const free = clamp(1 - interference + boost + 1.35 * jackpot, 0.25, 2.8);
  // A block replaces the computed scale altogether, so boosts and jackpot do not soften it.
  const scale = blocked > 0 ? readStatusRules(getDuelResourceRules()).ceRegenBlocked.regenScale : free;
  // Applied after the clamp, so the scale can fall below its lower bound: 0.25 becomes 0.2.
  const isCollapsing = getDuelStatusEffectValue(actor, 'mythicalBeastAmberCollapse') > 0;
  return { blocked, jackpot, boost, scale: isCollapsing ? roundStored(scale * 0.8, 4) : scale };
}

/** How much HP came of it. */
function heal({ actor, battle }: Upkeep, amount: number): number {
  // Healing cannot bring back a fighter who is already down.
  if (isDuelResourceDefeated(actor, battle)) return 0;
  const before = actor.hp;
  // A negative amount counts as 0, and HP stops at the cap.
  actor.hp = Math.min(getHpCap(actor), before + Math.max(0, roundStored(amount, 1)));
  return Math.max(0, roundStored(actor.hp - before, 1));
}

/**
 * Only tells of the healing and sets no HP itself; the amount comes from `applyRoundPassive`.
 */
function healCursedBody(upkeep: Upkeep): void {
  const healing = applyRoundPassive(upkeep.actor, upkeep.battle);
  if (!healing || healing.amount <= 0) return;
  tell(
    upkeep,
    '咒灵躯体恢复',
    'resource',
    `以咒灵之躯恢复 ${formatNumber(healing.amount)} 体势（咒力总量50% + 咒力操纵20% + 咒力效率30%）；${hpNow(upkeep.actor)}`,
    { hp: healing.amount, curseSpiritBodyRegen: true, formulaAmount: healing.formulaAmount },
  );
}

function tellFlow(upkeep: Upkeep, { blocked, boost }: Flow, regained: number, multiplier: number): void {
  const { actor } = upkeep;
  const ceNow = `当前 ${formatNumber(actor.ce)} / ${formatNumber(actor.maxCe)}。`;
  // The block is tested first, so it is told even when nothing was regained. Without a block, a
  // net gain of 0 or less is passed over in silence.
  if (blocked > 0) {
    const detail = `受领域崩解 / 术式烧断反噬，本次咒力回流被压断；${ceNow}`;
    tell(upkeep, '咒力回流断裂', 'resource', detail, { ce: 0, regenBlocked: true });
  } else if (regained > 0) {
    const boosted = boost > 0 ? `（咒力流淌 +${formatNumber(boost * 100)}%）` : '';
    const manifested = multiplier > 1 ? `（奎隆伊斯蜜完全显现 x${formatNumber(multiplier)}）` : '';
    const detail = `回流 ${formatNumber(regained)} 咒力${boosted}${manifested}；${ceNow}`;
    tell(upkeep, '咒力回流', 'resource', detail, {
      ce: regained,
      ...(boost > 0 && { regenBoost: roundStored(boost, 4) }),
      ...(multiplier > 1 && { ysmeerManifestRegenMultiplier: multiplier }),
    });
  }
}

/** Settles what a domain left behind, then lets every status age and ends those whose time is up. */
function resolveDuelRoundStatusEffects(actor: DuelResource, battle: DuelBattle): void {
  // The due statuses are picked out before any of them settles. One that is not yet in force stays
  // on the fighter and ages like the rest.
  const due = actor.statusEffects.filter(
    (status) =>
      status.id === 'domainScriptPendingDamage' && (status.value ?? 0) > 0 && isStatusInForce(status, battle),
  );
  for (const status of due) settleDomainDamage({ actor, battle }, status);
  // The list is read again after the damage, so a status added while it settled is kept. Settled
  // ones go whatever rounds they had left; the others age, and those without remaining rounds end,
  // including any with no round count.
  actor.statusEffects = actor.statusEffects
    .filter((status) => !due.includes(status))
    .map((status) => tickStatus(status, battle))
    .filter((status) => (status.rounds ?? 0) > 0);
}

function settleDomainDamage(upkeep: Upkeep, status: DuelStatusEffect): void {
  const { actor, battle } = upkeep;
  const { side } = actor;
  const damage = status.value ?? 0;
  const sourceDomainName = status.sourceDomainName || '领域';
  // A status that does not name its source is charged to the other side, whose resources then act
  // as the attacker.
  const sourceSide = status.sourceSide || otherSide(side);
  const source = getDuelResourcePair(battle, sourceSide);
  const label = `${sourceDomainName}·后续伤害`;
  // The damage takes the standard path, so the victim's defence can still reduce it, less whatever
  // share the status lets it ignore.
  const { applied, damageMitigation } = applyDuelStandardDamageToTarget(
    { type: 'character', resource: actor, id: actor.id || side, name: actor.name || side, side },
    damage,
    battle,
    {
      actor: source,
      opponent: actor,
      action: { id: status.sourceActionId || 'domain_script_pending_damage', label, cardType: 'domain' },
      sourceKind: 'domain',
      source: 'domain-script-pending',
      sourceLabel: label,
      blockIgnoreRatio: Math.max(0, status.blockIgnoreRatio ?? 0),
      applyAttackerScales: true,
    },
  );
  const lost = Math.max(0, toNumber(applied));
  // If no mitigation is reported, the raw damage stands as the incoming amount and nothing counts
  // as prevented.
  const { incomingBeforeDefense = damage, totalPrevented = 0 } = damageMitigation ?? {};
  // What the victim's own weakness adds to it meets his defence with it.
  const before = Math.max(incomingBeforeDefense, lost + totalPrevented);
  // With 30 incoming, 28 lost and 8 prevented, the line names 36 as the amount before defence,
  // because 28 + 8 exceeds 30. The delta still carries the incoming 30.
  tell(
    upkeep,
    '领域后续伤害',
    'domain',
    `受到「${sourceDomainName}」的后续领域效果，结算前 ${formatNumber(before)} 点，防御后体势 -${formatNumber(lost)}；${hpNow(actor)}`,
    {
      hp: -lost,
      domainPendingDamageResolved: true,
      sourceDomainName,
      sourceSide,
      incomingBeforeDefense,
      totalPrevented,
    },
  );
}

function hpNow({ hp, maxHp }: DuelResource): string {
  return `当前 ${formatNumber(hp)} / ${formatNumber(maxHp)}。`;
}

/** The sentence goes on after the fighter's name. */
function tell(
  { actor, battle }: Upkeep,
  title: string,
  type: string,
  sentence: string,
  delta: JsonRecord,
): void {
  recordDuelResourceChange(battle, {
    side: actor.side,
    title,
    type,
    detail: `${nameFighter(actor, actor.side)} ${sentence}`,
    delta,
  });
}
