// What a battle leaves with the party: its wounds, a breath of recovery, and a reward that all of them share.
import { copyJson } from '../../base/json.ts';
import { atLeastZero, clamp } from '../../base/numbers.ts';
import type { VelinBattle } from '../battle/types.ts';
import { nightConfig, nowIso, randomId } from '../night.ts';
import { initializeMemberResources } from '../run/members.ts';
import { partyMemberById, presentParty } from '../run/party.ts';
import {
  ensureSharedDamageBoostState,
  normalizeDamageBoostRatio,
  synchronizePartyDamageBoost,
  syncMemberSharedBattleRewards,
} from '../run/shared-rewards.ts';
import type { ReadyMember, SharedDamageBoost, VelinPartyMember, VelinRun } from '../types.ts';

/** Null for a guest. A battle's maxima hold bonuses and boons, so only the share that is left comes back. */
export function applyBattleResourcePersistence(run: VelinRun, battle: VelinBattle): ReadyMember | null {
  const fighter = partyMemberById(run, battle.activityContext.actorId);
  if (!fighter) return null;
  const member = initializeMemberResources(fighter);
  const { hp, maxHp, ce, maxCe } = battle.resourceState.p1;
  member.currentHp = Math.round(member.maxHp * clamp(hp / Math.max(1, maxHp), 0, 1));
  member.currentCe = Math.round(member.maxCe * clamp(ce / Math.max(1, maxCe), 0, 1));
  keepDamageBoost(member, battle);
  member.battles += 1;
  return member;
}

/** Nobody who is down gets up by it. */
export function applyPostBattleRecovery(run: VelinRun, shares: { hpRatio?: number; ceRatio?: number } = {}) {
  const hpRatio = atLeastZero(shares.hpRatio ?? 0.06);
  const ceRatio = atLeastZero(shares.ceRatio ?? 0.1);
  const recovery = { affectedMembers: 0, recoveredHp: 0, recoveredCe: 0, hpRatio, ceRatio };
  for (const member of standingParty(run)) {
    const { hp, ce } = restoreMember(member, hpRatio, ceRatio);
    if (hp > 0 || ce > 0) recovery.affectedMembers += 1;
    recovery.recoveredHp += hp;
    recovery.recoveredCe += ce;
  }
  return recovery;
}

export function standingParty(run: VelinRun): ReadyMember[] {
  return presentParty(run)
    .map(initializeMemberResources)
    .filter(({ currentHp }) => currentHp > 0);
}

/** By shares of the maxima, and never beyond them. Answers what was gained. */
export function restoreMember(member: ReadyMember, hpRatio: number, ceRatio = hpRatio) {
  const { currentHp, maxHp, currentCe, maxCe } = member;
  member.currentHp = Math.min(maxHp, Math.round(currentHp + maxHp * hpRatio));
  member.currentCe = Math.min(maxCe, Math.round(currentCe + maxCe * ceRatio));
  return { hp: member.currentHp - currentHp, ce: member.currentCe - currentCe };
}

/** Those who are away get it too, and those who join later catch up on it. */
export function applyBattleReward(
  run: VelinRun,
  fighter: VelinPartyMember,
  nodeType: 'battle' | 'emergency',
) {
  const { regularBattle, emergencyBattle } = nightConfig().rewards;
  const rule = nodeType === 'battle' ? regularBattle : emergencyBattle;
  const damageBoostGain = atLeastZero(rule.damageBoostRatio);
  // Granted before it is recorded: the boost is the larger of what is stored and what is recorded, not their sum.
  const boost = grantSharedDamageBoost(run, damageBoostGain);
  run.sharedBattleRewards.push({
    id: randomId('shared-battle-reward'),
    nodeType,
    reward: copyJson(rule),
    actorId: fighter.id,
    at: nowIso(),
  });
  return {
    damageBoostGain,
    damageBoostRatio: boost.ratio,
    damageBoostStacks: boost.stacks,
    affectedMembers: handOutRewards(run),
    sharedRewardCount: run.sharedBattleRewards.length,
  };
}

/** A gain that the cap swallows still counts as a stack. */
export function grantSharedDamageBoost(run: VelinRun, ratioGain: number): SharedDamageBoost {
  const { ratio, stacks } = ensureSharedDamageBoostState(run);
  const gain = normalizeDamageBoostRatio(ratioGain);
  if (gain > 0)
    run.sharedDamageBoost = { ratio: normalizeDamageBoostRatio(ratio + gain), stacks: stacks + 1 };
  return synchronizePartyDamageBoost(run);
}

/** Once a night, before its last battle. */
export function grantCombinedRouteBonuses(run: VelinRun): void {
  if (run.flags.combinedRouteBonusesGranted) return;
  handOutRewards(run);
  run.flags.combinedRouteBonusesGranted = true;
}

/** Answers how many were owed something. */
function handOutRewards(run: VelinRun): number {
  return run.party.filter((member) => syncMemberSharedBattleRewards(run, member) > 0).length;
}

function keepDamageBoost(member: ReadyMember, { activityContext, resourceState }: VelinBattle): void {
  const status = resourceState.p1.statusEffects.find(({ id }) => id === 'velinPermanentDamageBoost');
  const ratio = normalizeDamageBoostRatio(
    Math.max(activityContext.damageBoostRatio ?? 0, status?.value ?? 0, (status?.outgoingScale ?? 1) - 1),
  );
  if (ratio <= member.damageBoostRatio) return;
  member.damageBoostRatio = ratio;
  member.damageBoostStacks = Math.max(member.damageBoostStacks, status?.stacks ?? 0, 1);
}
