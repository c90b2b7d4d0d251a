// The same enemy in the next battle of a fight, and the HP that he has lost in all of them.
import { copyJson } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { bossOf } from './find-boss.ts';
import type { EnemyCarryover, PlayerCombatCarryover, VelinBattle } from './types.ts';

export function captureEnemyCarryover(battle: VelinBattle): EnemyCarryover {
  const { hp, maxHp, ce, maxCe } = battle.resourceState.p2;
  return copyJson({
    hpRatio: clamp(hp / Math.max(1, maxHp), 0, 1),
    ceRatio: clamp(ce / Math.max(1, maxCe), 0, 1),
    bossDamageBudgetState: battle.activityContext.bossDamageBudgetState ?? null,
    bossMechanicState: bossOf(battle)?.carry?.capture(battle) ?? null,
  });
}

/** Onto an enemy whose pools are scaled and whose boss has started. He never enters fallen. */
export function applyEnemyCarryover(battle: VelinBattle, carryover: EnemyCarryover): void {
  const { hpRatio, ceRatio, bossDamageBudgetState, bossMechanicState: carried } = copyJson(carryover);
  const {
    activityContext: context,
    resourceState: { p2: enemy },
  } = battle;
  enemy.hp = clamp(Math.round(enemy.maxHp * hpRatio), 1, enemy.maxHp);
  enemy.ce = clamp(Math.round(enemy.maxCe * ceRatio), 0, enemy.maxCe);
  if (bossDamageBudgetState) context.bossDamageBudgetState = bossDamageBudgetState;

  const carry = bossOf(battle)?.carry;
  if (carried?.id === context.bossMechanicId && carry?.shape(carried)) carry.restore(battle, carried);
}

export function applyPlayerCombatCarryover(battle: VelinBattle, carried: PlayerCombatCarryover): void {
  const carry = bossOf(battle)?.playerCarry;
  if (carry?.shape(carried)) carry.restore(battle, copyJson(carried));
}

/** Counts what the enemy has lost since the last look. Healing takes nothing back, so the ratio may pass 1. */
export function updateCumulativeEnemyDamage(battle: VelinBattle): {
  cumulativeEnemyDamage: number;
  damageRatio: number;
} {
  const context = battle.activityContext;
  const hp = Math.max(0, battle.resourceState.p2.hp);
  context.cumulativeEnemyDamage += Math.max(0, context.lastTrackedEnemyHp - hp);
  context.lastTrackedEnemyHp = hp;
  const { cumulativeEnemyDamage, initialEnemyHp } = context;
  return { cumulativeEnemyDamage, damageRatio: cumulativeEnemyDamage / Math.max(1, initialEnemyHp) };
}
