// Who has dealt how much. What counts is raw damage: what a card sends before anybody's scales and defences.
import { roundTo } from '../base/numbers.ts';
import { recordDuelResourceChange } from '../duel/resources/log.ts';
import { getDuelActionTurnNumber } from '../duel/turns.ts';
import type { DuelAction, DuelActionOutcome, DuelActionResult, KarveltDamageShare } from '../duel/types.ts';
import { type GauntletBattle, getKarveltLocalPlayerIndex, isKarveltRaidBattle } from './challenge.ts';
import { page } from './page-port.ts';
import { LONGEST_NAME } from './roster.ts';

const KEPT_BROADCASTS = 8;

/** A challenger's card, and the attacks of his summons that came with it. */
export function recordKarveltActionDamage(
  battle: GauntletBattle,
  action: DuelAction,
  result: DuelActionResult,
): void {
  recordKarveltRawDamage(
    battle,
    action.label || action.name || '未命名手札',
    getKarveltActionRawDamageValue(result),
  );
  for (const { evaded, target, damage, damageApplied, unitName } of result.summonAssist?.attacks ?? [])
    if (!evaded && isOnCharacter(target))
      recordKarveltRawDamage(
        battle,
        unitName ? `${unitName}·协同攻击` : '式神协同攻击',
        damage || damageApplied,
      );
}

/** Against a character; 0 for a card that missed, or met a unit. */
export function getKarveltActionRawDamageValue(result: DuelActionOutcome | null): number {
  if (!result || result.blocked || result.evasion?.evaded || !isOnCharacter(result.damageTarget)) return 0;
  const raw = result.directDamageBeforeScale ?? result.directDamage;
  if (raw > 0) return raw;
  return result.instantKillOnHit ? Math.max(0, result.directDamage) : 0;
}

/** Without an owner, the hit is that of the challenger whom the player commands. */
export function recordKarveltRawDamage(
  battle: GauntletBattle,
  label: string,
  rawDamage: number,
  owner = getKarveltCurrentDamageOwner(battle),
): void {
  const gauntlet = battle.karveltGauntlet;
  const damage = Math.round(rawDamage);
  if (damage <= 0 || !owner) return;
  gauntlet.totalRawDamageDealt += damage;
  owner.totalRawDamage += damage;
  owner.percent = roundTo((owner.totalRawDamage / Math.max(1, gauntlet.bossTotalHpBudget)) * 100, 2);
  for (const threshold of gauntlet.broadcastThresholds)
    if (owner.percent >= threshold && !owner.thresholds.includes(threshold))
      pushKarveltDamageBroadcast(battle, owner, threshold);

  if (damage <= gauntlet.maxRawDamage) return;
  gauntlet.maxRawDamage = damage;
  gauntlet.maxRawDamageAction = label.slice(0, LONGEST_NAME);
  gauntlet.maxRawDamageRound = getDuelActionTurnNumber(battle);
  gauntlet.maxRawDamageOwnerName = owner.name;
  gauntlet.maxRawDamageOwnerIndex = owner.index;
}

/** In a room's raid every player keeps his seat; in its wheel they all play whoever is on the field. */
export function getKarveltCurrentDamageOwner(battle: GauntletBattle): KarveltDamageShare | undefined {
  const { damageBySlot, currentIndex } = battle.karveltGauntlet;
  return damageBySlot[isKarveltRaidBattle(battle) ? getKarveltLocalPlayerIndex(battle) : currentIndex];
}

function pushKarveltDamageBroadcast(
  battle: GauntletBattle,
  share: KarveltDamageShare,
  threshold: number,
): void {
  const gauntlet = battle.karveltGauntlet;
  const { index, name } = share;
  const text = `${name} 消耗了 ${Math.round(threshold)}% 血量`;
  const broadcast = { round: getDuelActionTurnNumber(battle), index, name, threshold, text };
  share.thresholds.push(threshold);
  gauntlet.damageBroadcasts = [broadcast, ...gauntlet.damageBroadcasts].slice(0, KEPT_BROADCASTS);
  recordDuelResourceChange(battle, {
    side: 'left',
    title: '卡维特伤害播报',
    detail: text,
    type: 'karvelt_damage_broadcast',
    delta: { karveltDamageThreshold: threshold, karveltDamageOwnerIndex: index },
  });
  page.tell('broadcast', text);
}

const isOnCharacter = (target?: { type: string }): boolean => !target || target.type === 'character';
