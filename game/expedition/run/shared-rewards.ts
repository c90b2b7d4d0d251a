// What one has won, all have won: the party shares one damage boost, and everybody gets each battle's reward exactly
// once, however late they join.
import { clamp, finiteOr, roundTo, sum } from '../../base/numbers.ts';
import { nightConfig } from '../night.ts';
import type {
  ReadyMember,
  SharedBattleReward,
  SharedDamageBoost,
  VelinPartyMember,
  VelinRun,
} from '../types.ts';
import { initializeMemberResources } from './members.ts';

/**
 * Keeps a boost between 0 and 0.5 with four decimals: 0.123456 becomes 0.1235, 0.8 becomes 0.5,
 * and NaN counts as 0.
 */
export function normalizeDamageBoostRatio(ratio: number): number {
  return roundTo(clamp(finiteOr(ratio, 0), 0, 0.5), 4);
}

/** The boost is worked out anew from all its sources, and so can only grow. */
export function ensureSharedDamageBoostState(run: VelinRun): SharedDamageBoost {
  const { eventGrowth } = nightConfig();
  const gains = [
    ...run.sharedBattleRewards.map(getRecordedDamageBoostRatio),
    ...run.eventGrowthHistory.map(({ choice }) => eventGrowth[choice]?.damageBoostRatio ?? 0),
  ].filter((gain) => gain > 0);
  // Members are initialized first because their own mirrored boost takes part in both maxima
  // below.
  const members = run.party.map(initializeMemberResources);
  const stored = run.sharedDamageBoost;
  // The largest is taken, not the total, because the stored ratio already holds earlier gains.
  // With 0.2 stored and gains of 0.12 and 0.05, the sum 0.17 changes nothing; a further 0.08 makes
  // it 0.25, and that wins.
  const ratio = normalizeDamageBoostRatio(
    Math.max(stored.ratio, sum(gains), ...members.map((member) => member.damageBoostRatio)),
  );
  // Stacks have no ceiling of their own, so they go on counting gains after the ratio has stopped
  // at 0.5. A ratio above 0 shows at least one stack.
  const stacks = Math.max(
    stored.stacks,
    gains.length,
    ratio > 0 ? 1 : 0,
    ...members.map((member) => member.damageBoostStacks),
  );
  run.sharedDamageBoost = { ratio, stacks };
  return run.sharedDamageBoost;
}

export function synchronizePartyDamageBoost(run: VelinRun): SharedDamageBoost {
  const boost = ensureSharedDamageBoostState(run);
  for (const member of run.party) mirrorBoost(member, boost);
  return boost;
}

/** Answers how many rewards the member was still owed. */
export function syncMemberSharedBattleRewards(run: VelinRun, member: VelinPartyMember): number {
  const ready = initializeMemberResources(member);
  // The count is also the index of the first reward not yet received: with five rewards and a
  // count of 3, the last two are owed. That holds only while the list is appended to and keeps its
  // order.
  const owed = run.sharedBattleRewards.slice(member.sharedBattleRewardCount);
  for (const record of owed) applySharedBattleRewardRecord(ready, record);
  member.sharedBattleRewardCount = run.sharedBattleRewards.length;
  // The boost is copied from the shared state, not added per reward, so catching up cannot count
  // it twice.
  mirrorBoost(member, ensureSharedDamageBoostState(run));
  return owed.length;
}

function mirrorBoost(member: VelinPartyMember, { ratio, stacks }: SharedDamageBoost): void {
  member.damageBoostRatio = ratio;
  member.damageBoostStacks = stacks;
}

/** A record from before the boost existed is given what its kind of battle gives today. */
function getRecordedDamageBoostRatio(record: SharedBattleReward): number {
  const { reward } = record;
  if (reward.damageBoostRatio !== undefined) return normalizeDamageBoostRatio(reward.damageBoostRatio);
  const { regularBattle, emergencyBattle } = nightConfig().rewards;
  const isRegular = ['battle', 'regular', 'regularbattle'].includes(record.nodeType.toLowerCase());
  const ratio = normalizeDamageBoostRatio((isRegular ? regularBattle : emergencyBattle).damageBoostRatio);
  if (ratio > 0) {
    // Written back into the record, so a later change to the document no longer alters this old
    // battle. A ratio of 0 is not written and is inferred again next time.
    reward.damageBoostRatio = ratio;
    record.damageBoostInferredFromLegacy = true;
  }
  return ratio;
}

function applySharedBattleRewardRecord(member: ReadyMember, { nodeType, reward }: SharedBattleReward): void {
  if (nodeType === 'battle') {
    member.maxHp += reward.maxHpFlat ?? 0;
    member.maxCe += reward.maxCeFlat ?? 0;
    // The maximum has already grown, so recovery may use the new room: at 95 of 100, with 10 more
    // maximum and 20 recovered, the member ends at 110 of 110.
    member.currentHp = Math.min(member.maxHp, member.currentHp + (reward.recoverHpFlat ?? 0));
    member.currentCe = Math.min(member.maxCe, member.currentCe + (reward.recoverCeFlat ?? 0));
    return;
  }
  const grow = (max: number, ratio = 0) => Math.max(1, Math.round(max * (1 + ratio)));
  const recover = (current: number, max: number, ratio = 0) =>
    Math.min(max, Math.round(current + max * ratio));
  member.maxHp = grow(member.maxHp, reward.maxHpRatio);
  member.maxCe = grow(member.maxCe, reward.maxCeRatio);
  // The share is taken of the grown maximum. From 150 of 200, growth of 0.1 and recovery of 0.2
  // give 150 + 44, so 194 of 220.
  member.currentHp = recover(member.currentHp, member.maxHp, reward.recoverHpRatio);
  member.currentCe = recover(member.currentCe, member.maxCe, reward.recoverCeRatio);
}
