// The World Slash of the first life. He gains it when he is close to his end; after its first use he must make its
// gesture a turn before it falls.
import { formatNumber, formatPercent } from '../base/format.ts';
import { clamp, roundStored } from '../base/numbers.ts';
import { duelRandom } from '../duel/chance.ts';
import { recordDuelResourceChange } from '../duel/resources/log.ts';
import { getDuelResourcePair } from '../duel/resources/resource.ts';
import { resolveDuelEvasionCheck } from '../duel/round/event-evasion.ts';
import { getDuelActionTurnNumber } from '../duel/turns.ts';
import { FOR_GOOD } from './boss.ts';
import type { GauntletBattle } from './challenge.ts';

/** However many players have made him tougher. */
const GRANTED_BELOW_HP = 150;
const DRAW = 'karvelt_bound_world_slash';

export function grantKarveltWorldSlashIfNeeded(battle: GauntletBattle): void {
  const gauntlet = battle.karveltGauntlet;
  const boss = battle.resourceState.p2;
  if (gauntlet.bossLife !== 1 || gauntlet.worldSlashGranted || boss.hp >= GRANTED_BELOW_HP) return;
  gauntlet.worldSlashGranted = true;
  boss.statusEffects.push({
    id: 'karveltLowHpSlashShield',
    label: '临界斩击护盾',
    rounds: FOR_GOOD,
    value: 1,
    remainingReduction: 100,
  });
  recordDuelResourceChange(battle, {
    side: 'right',
    title: '世界斩入手',
    detail:
      '摩沃恩第一命体势低于 150，获得特殊手札「世界斩」，并展开最多抵消 100 伤害的临界斩击护盾（减伤 20%）。',
    type: 'system',
    delta: { karveltWorldSlashGranted: true, karveltLowHpSlashShield: true },
  });
}

/** Answers whether a slash was due. It kills or misses; whoever it kills is still on the field. */
export function resolveKarveltPendingBoundWorldSlash(battle: GauntletBattle): boolean {
  const pending = battle.karveltGauntlet.pendingBoundWorldSlash;
  if (!pending || pending.resolved || getDuelActionTurnNumber(battle) < pending.triggerTurn) return false;
  const target = getDuelResourcePair(battle, pending.targetSide);
  const evasion = resolveDuelEvasionCheck({
    battle,
    actor: battle.resourceState.p2,
    opponent: target,
    profile: 'world_slash',
    label: DRAW,
    damage: Math.max(1, target.hp || target.maxHp),
    hitRateModifier: pending.hitRateModifier ?? 0,
  });
  const { hitRate, roll } = evasion.checked
    ? evasion
    : { hitRate: clamp(pending.hitRate, 0, 1), roll: duelRandom(battle, DRAW) };
  pending.resolved = true;
  battle.karveltGauntlet.pendingBoundWorldSlash = null;

  const hits = roll <= hitRate;
  if (hits) target.hp = 0;
  const odds = `命中率 ${formatPercent(hitRate)}，掷值 ${formatNumber(roll)}，体术差 ${formatNumber(evasion.martialDiff)}，闪避加成 ${formatNumber(evasion.defenderEvasionBonus)}。`;
  recordDuelResourceChange(battle, {
    side: hits ? 'right' : 'left',
    title: hits ? '束缚世界斩生效' : '束缚世界斩落空',
    detail: `${hits ? '世界斩抹杀。' : '摩沃恩的束缚世界斩被避开。'}${odds}`,
    type: 'action',
    delta: { karveltBoundWorldSlashHit: hits, roll: roundStored(roll, 4), hitRate, evasion },
  });
  return true;
}
