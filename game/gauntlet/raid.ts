// All five at once. The player commands one; the other four strike once a turn, and take the boss's hand in full.
import { formatNumber } from '../base/format.ts';
import { atLeastZero, clamp, roundStored, sum, toNumber } from '../base/numbers.ts';
import { applyDuelStandardDamageToTarget } from '../duel/damage/standard-packet.ts';
import { recordDuelResourceChange } from '../duel/resources/log.ts';
import { clampDuelResource } from '../duel/resources/resource.ts';
import { ALLIED_STRIKE } from '../duel/round/deeds.ts';
import { addBlowToMemo } from '../duel/round/memo.ts';
import { getDuelActionTurnNumber } from '../duel/turns.ts';
import type { DuelAction, DuelCharacterProfile, HandBatchResult, KarveltDamageShare } from '../duel/types.ts';
import { type GauntletBattle, getKarveltLocalPlayerIndex, ROSTER_SIZE } from './challenge.ts';
import {
  getKarveltActionRawDamageValue,
  getKarveltCurrentDamageOwner,
  recordKarveltRawDamage,
} from './damage-shares.ts';
import { sendInChallenger } from './field.ts';

const ASSIST = '五人同战协同攻击';
const PRESSURE = '摩沃恩全体压制';

export function applyKarveltRaidAllyAssist(battle: GauntletBattle): void {
  const boss = battle.resourceState.p2;
  if (boss.hp <= 0 || !claimTurn(battle, 'lastRaidAssistRound')) return;
  const total = sum(listLivingAllies(battle).map((ally) => (boss.hp > 0 ? assist(battle, ally) : 0)));
  if (total <= 0) return;
  clampDuelResource(boss);
  recordDuelResourceChange(battle, {
    side: 'left',
    title: ASSIST,
    detail: `其余挑战者本轮合计造成 ${formatNumber(total)} 点实际伤害。`,
    type: 'karvelt_raid_assist',
    delta: { damage: total },
  });
  tellAssist(battle);
}

/**
 * The allies strike after the round has been told, so their blow joins its memo. Before the first round they strike
 * once more, which is told with it. What they do in the middle of a round, its own memo will tell.
 */
function tellAssist({ lastRoundMemo: memo, turnUnderWay, resourceState }: GauntletBattle): void {
  if (!memo || turnUnderWay !== undefined) return;
  const blows = resourceState.resourceLog.filter(
    ({ title, round }) => title === ASSIST && Math.max(1, round) === memo.round,
  );
  addBlowToMemo(memo, {
    side: 'left',
    label: ALLIED_STRIKE,
    lost: sum(blows.map(({ delta }) => toNumber(delta.damage))),
  });
}

/** Every card that reached the commanded challenger reaches each of the others too, a World Slash included. */
export function applyKarveltRaidBossHandToAllies(battle: GauntletBattle, hand: HandBatchResult): void {
  if (!hand.applied || !claimTurn(battle, 'lastRaidBossPressureRound')) return;
  const gauntlet = battle.karveltGauntlet;
  syncKarveltRaidCurrentPlayerHp(battle);
  const blows = hand.results
    .map(({ action, result }) => ({ action, damage: getKarveltActionRawDamageValue(result) }))
    .filter(({ damage }) => damage > 0);
  if (blows.length === 0) return;

  const rawDamage = sum(blows.map(({ damage }) => damage));
  const struck = listLivingAllies(battle).map((ally) => ({ ally, applied: takeBlows(battle, ally, blows) }));
  const total = sum(struck.map(({ applied }) => applied));
  const fallen = struck.filter(({ ally }) => ally.defeated).length;
  gauntlet.deaths = Math.min(ROSTER_SIZE, gauntlet.deaths + fallen);
  gauntlet.totalDamageTaken = Math.round(gauntlet.totalDamageTaken + total);
  recordDuelResourceChange(battle, {
    side: 'right',
    title: PRESSURE,
    detail: `五人同战中，摩沃恩本轮手札对所有挑战者生效。非当前视角挑战者合计承受 ${formatNumber(total)} 点实际伤害（每人原始压力 ${formatNumber(rawDamage)}）${fallen > 0 ? `，${fallen} 人倒下` : ''}。`,
    type: 'karvelt_raid_boss_pressure',
    delta: {
      rawDamageToEach: rawDamage,
      totalAppliedDamage: roundStored(total, 1),
      damageBySlot: struck.map(({ ally: { index, name }, applied }) => ({
        index,
        name,
        rawDamage,
        appliedDamage: roundStored(applied, 1),
      })),
      defeated: fallen,
    },
  });
}

/** Command passes to the first ally who still stands, with the HP that he has left. False when there is none. */
export function advanceKarveltRaidPerspective(battle: GauntletBattle): boolean {
  const gauntlet = battle.karveltGauntlet;
  syncKarveltRaidCurrentPlayerHp(battle);
  const [next] = listLivingAllies(battle);
  const profile = next && gauntlet.roster[next.index];
  if (!profile) return false;

  gauntlet.currentIndex = next.index;
  gauntlet.onlinePlayerSide = next.slot;
  const notice = `同战视角切换：「${profile.name}」继续迎战摩沃恩`;
  sendInChallenger(battle, profile, notice, (resource) => {
    resource.hp = clamp(next.hp, 1, resource.maxHp);
  });
  recordDuelResourceChange(battle, {
    side: 'left',
    title: '同战视角切换',
    detail: notice,
    type: 'system',
    delta: { karveltRaidPerspectiveIndex: next.index },
  });
  return true;
}

/**
 * The end check runs several times a round, and a check in the middle of one looks a turn ahead and may step back
 * again. So a turn is claimed once, and never one before the last that was.
 */
function claimTurn(
  battle: GauntletBattle,
  key: 'lastRaidAssistRound' | 'lastRaidBossPressureRound',
): boolean {
  if ((battle.karveltGauntlet[key] ?? 0) >= getDuelActionTurnNumber(battle)) return false;
  battle.karveltGauntlet[key] = getDuelActionTurnNumber(battle);
  return true;
}

function listLivingAllies(battle: GauntletBattle): KarveltDamageShare[] {
  const commanded = getKarveltLocalPlayerIndex(battle);
  return battle.karveltGauntlet.damageBySlot.filter(
    ({ index, defeated }) => index !== commanded && !defeated,
  );
}

function syncKarveltRaidCurrentPlayerHp(battle: GauntletBattle): void {
  const { hp, maxHp } = battle.resourceState.p1;
  const share = getKarveltCurrentDamageOwner(battle);
  if (!share) return;
  share.maxHp = Math.max(share.maxHp, maxHp);
  noteHp(share, hp);
}

function noteHp(share: KarveltDamageShare, hp: number): void {
  share.hp = Math.max(0, hp);
  share.defeated ||= hp <= 0;
}

/** The share says what is left of a challenger; his stand-in is brought in line with it. */
function getKarveltRosterResourceSnapshot({ resourceSnapshot, hp, maxHp }: KarveltDamageShare) {
  return Object.assign(resourceSnapshot, { maxHp, hp: clamp(hp, 0, maxHp) });
}

function estimateKarveltRaidAllyRawDamage({ combatPowerUnit, raw, axes }: DuelCharacterProfile): number {
  const martial = Math.max(raw.martialScore || raw.bodyScore, axes.body);
  return clamp(Math.round(14 + atLeastZero(combatPowerUnit.value) / 330 + 1.2 * martial), 10, 110);
}

/** Answers the HP that the boss lost. The ally is credited with what he sent. */
function assist(battle: GauntletBattle, ally: KarveltDamageShare): number {
  const profile = battle.karveltGauntlet.roster[ally.index];
  if (!profile) return 0;
  const boss = battle.resourceState.p2;
  const rawDamage = estimateKarveltRaidAllyRawDamage(profile);
  const label = `${ally.name}·协同攻击`;
  const { applied } = applyDuelStandardDamageToTarget(
    { type: 'character', resource: boss, side: boss.side, id: boss.id ?? 'karvelt_morvane', name: boss.name },
    rawDamage,
    battle,
    {
      actor: getKarveltRosterResourceSnapshot(ally),
      opponent: boss,
      action: {
        id: `karvelt_raid_ally_assist_${ally.index + 1}`,
        label,
        cardType: 'special',
        damageType: 'karvelt_raid_assist',
      },
      sourceKind: 'karvelt_raid_assist',
      source: 'karvelt-raid-ally-assist',
      sourceLabel: label,
    },
  );
  if (applied > 0) recordKarveltRawDamage(battle, ASSIST, rawDamage, ally);
  return applied;
}

/** Answers the HP that the ally lost. */
function takeBlows(
  battle: GauntletBattle,
  ally: KarveltDamageShare,
  blows: readonly { action: DuelAction; damage: number }[],
): number {
  const resource = getKarveltRosterResourceSnapshot(ally);
  const target = { type: 'character', resource, side: ally.slot, id: ally.slot, name: ally.name } as const;
  let lost = 0;
  for (const { action, damage } of blows) {
    if (resource.hp <= 0) break;
    lost += applyDuelStandardDamageToTarget(target, damage, battle, {
      actor: battle.resourceState.p2,
      opponent: resource,
      action,
      sourceKind: 'karvelt_raid_boss_pressure',
      source: 'karvelt-raid-boss-pressure',
      sourceLabel: action.label || action.name || PRESSURE,
    }).applied;
  }
  noteHp(ally, resource.hp);
  return lost;
}
