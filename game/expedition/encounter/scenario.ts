// The night as one of the duel's scenarios. It is silent in every battle but its own; there it keeps the damage
// budget, judges the objective and settles the end, and passes every other question on to the encounter's boss.
import type { DuelScenario } from '../../duel/scenario.ts';
import type { DuelBattle } from '../../duel/types.ts';
import { applyVelinBossDamageBudget } from '../battle/damage-budget.ts';
import { bossOf } from '../battle/find-boss.ts';
import { enforceVelinObjectiveEndContract, evaluateBattleState } from '../battle/objectives.ts';
import { isVelinBattle } from '../battle/scene.ts';
import type { VelinBattle } from '../battle/types.ts';
import type { Boss } from '../bosses/boss.ts';
import { nightStep } from '../records/store.ts';
import { handleBattleEnded } from './battle-end.ts';

let settlement: Promise<unknown> | undefined;

/**
 * The duel does not wait for what its end sets off; whoever plays without a page must. It can set off a battle that is
 * over at once.
 */
export async function whenBattleSettled(): Promise<void> {
  for (let due = settlement; due !== undefined; due = settlement) {
    settlement = undefined; // a failure is told once, and not to the next battle
    await due;
  }
}

export const NIGHT_SCENARIO: DuelScenario = {
  prepareTurn: (duel) => askBoss(duel, (boss, battle) => boss.prepareTurn?.(battle)),
  gateCard: (duel, card) => askBoss(duel, (boss, battle) => boss.gateCard?.(battle, card)),
  lendsCard: (duel, card) => askBoss(duel, (boss, battle) => boss.lendsCard?.(battle, card)),
  canExpand: (duel, fighter) => askBoss(duel, (boss, battle) => boss.canExpand?.(battle, fighter)),
  hidesBody: (duel, opponent) => askBoss(duel, (boss, battle) => boss.hidesBody?.(battle, opponent)),
  targets: (duel, card) => askBoss(duel, (boss, battle) => boss.targets?.(battle, card)),

  opponentCards: {
    align: (duel, cards) => askBoss(duel, (boss, battle) => boss.opponentCards?.(battle, cards)),
  },
  beforeHands: (duel, cards) => askBoss(duel, (boss, battle) => boss.beforeHands?.(battle, cards)),
  aroundHand(duel, { side, cards }, play) {
    const result = play();
    if (side === 'left') askBoss(duel, (boss, battle) => boss.afterLeftHand?.(battle, cards, result));
    return result;
  },
  afterHands: (duel, cards, results) =>
    results.left.applied
      ? askBoss(duel, (boss, battle) => boss.afterHands?.(battle, cards, results))
      : undefined,
  presentEvent: (duel, event) => askBoss(duel, (boss, battle) => boss.presentEvent?.(battle, event)),
  afterRound: (duel) => askBoss(duel, (boss, battle) => boss.afterRound?.(battle)),

  overrideEvasion: (duel, ...attack) =>
    askBoss(duel, (boss, battle) => boss.overrideEvasion?.(battle, ...attack)),
  limitDamage: (amount, target, duel) =>
    isVelinBattle(duel) ? applyVelinBossDamageBudget(amount, target, duel) : undefined,
  scaleDamage: (action, actor, opponent, duel) =>
    askBoss(duel, (boss, battle) => boss.scaleDamage?.(battle, { action, actor, opponent })),
  adjustDamage: (action, actor, opponent, duel, damage) =>
    askBoss(duel, (boss, battle) => boss.adjustDamage?.(battle, { action, actor, opponent }, damage)),
  noteDomainHit: (duel, ...hit) => askBoss(duel, (boss, battle) => boss.noteDomainHit?.(battle, ...hit)),

  progressed: evaluateBattleState,
  holdEnd: (duel) => void enforceVelinObjectiveEndContract(duel),
  ended(duel) {
    if (isVelinBattle(duel)) settlement = nightStep(() => handleBattleEnded(duel));
  },
};

function askBoss<Answer>(
  duel: DuelBattle,
  ask: (boss: Boss, battle: VelinBattle) => Answer,
): Answer | undefined {
  // The duel deals a first hand while it is made, before the night has given the enemy his pools or started the boss.
  if (!isVelinBattle(duel) || duel.activityContext.initialEnemyHp === 0) return undefined;
  const boss = bossOf(duel);
  return boss && ask(boss, duel);
}
