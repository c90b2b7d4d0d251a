// What decides a battle besides HP: its boss, or the rule that its encounter names.
import { clamp } from '../../base/numbers.ts';
import { hasDeclaredEnd } from '../../duel/battle/end-conditions.ts';
import { deriveDuelResourcesFromProfile } from '../../duel/resources/derivation.ts';
import type { DuelBattle } from '../../duel/types.ts';
import { nightPorts } from '../ports.ts';
import { getActiveRun, trySaveRun } from '../records/card-record.ts';
import { getLoginIdentity } from '../records/identity.ts';
import type { VelinEncounter, VelinLoginIdentity, VelinRun } from '../types.ts';
import { updateCumulativeEnemyDamage } from './carryover.ts';
import { createEnemyCard } from './enemy-card.ts';
import { bossOf, findBoss } from './find-boss.ts';
import { scaleEnemyResources } from './resources.ts';
import {
  findEncounter,
  getEffectiveBattleRound,
  getEffectivePhaseRound,
  isVelinBattle,
  setSpecialBattleEnd,
  toPercent,
} from './scene.ts';
import type { VelinBattle } from './types.ts';

/**
 * Ends a battle for reasons other than an empty HP pool. evaluateBattleState looks up the
 * encounter and the stored run, then hands the battle to the boss's own evaluate or, where there
 * is none, to the judge that RULES holds for the encounter's rule. The judges finish nothing
 * themselves: they declare a special end, and the first declaration stays.
 * enforceVelinObjectiveEndContract guards the other way out and holds the enemy at 1 HP while a
 * battle decided by its scene has no declared end. A second phase is written to the battle and to
 * the run alike, so that a restarted fight resumes in it.
 */
export interface StoredRun {
  identity: VelinLoginIdentity;
  /** A copy: what is changed in it counts once it is saved. */
  run: VelinRun;
}

/**
 * `applied` is true whenever the scene has the say, even if no HP had to change. Only
 * `heldAtOneHp` tells that the enemy was put back to 1.
 */
export type ObjectiveEndContractResult =
  | { applied: false; reason: 'not_active_velin' | 'encounter_missing' | 'hp_end_allowed' }
  | {
      applied: true;
      reason: 'objective_resolved' | 'objective_pending' | 'objective_pending_hp_held';
      heldAtOneHp: boolean;
    };

/**
 * Under these rules an empty enemy pool does not end the battle. 'damage_race' is not among them,
 * so without a known boss its enemy can fall in the ordinary way.
 */
const VELIN_OBJECTIVE_HP_LOCKED_RULES = [
  'survival',
  'rotation_survival',
  'phase_survival',
  'survival_or_damage',
];

/** Nothing for a battle whose run was given up, is settled, or belongs to another card. */
export function findRunOfBattle({ activityContext }: VelinBattle): StoredRun | undefined {
  const identity = getLoginIdentity();
  const run = getActiveRun(identity);
  // The runId comparison keeps a battle left over from one run from being judged against, or saved
  // into, another.
  return identity && run?.runId === activityContext.runId ? { identity, run } : undefined;
}

export function evaluateBattleState(battle: DuelBattle): void {
  if (!isVelinBattle(battle) || battle.resolved) return;
  const encounter = findEncounter(battle.activityContext.encounterId);
  const stored = findRunOfBattle(battle);
  if (!encounter || !stored) return;
  const boss = bossOf(battle);
  // A boss with its own evaluate is asked even when the player is at 0 HP, since it may have an
  // ending for that. The plain rules are skipped then, so a fallen player cannot win by them. A
  // rule that RULES does not hold does nothing.
  if (boss?.evaluate) boss.evaluate(battle, stored.identity, stored.run);
  else if (battle.resourceState.p1.hp > 0) RULES.get(encounter.rule)?.(battle, encounter, stored);
}

/** Where the scene decides, its word goes before the HP, and until it has spoken the enemy stays standing. */
export function enforceVelinObjectiveEndContract(battle: DuelBattle): ObjectiveEndContractResult {
  if (!isVelinBattle(battle) || battle.resolved) return { applied: false, reason: 'not_active_velin' };
  const encounter = findEncounter(battle.activityContext.encounterId);
  if (!encounter) return { applied: false, reason: 'encounter_missing' };
  if (!isDecidedByScene(battle, encounter)) return { applied: false, reason: 'hp_end_allowed' };

  // Set even while nothing is declared, so that the preference is already in place when a judge
  // speaks later.
  battle.preferSpecialEndCondition = true;
  if (hasDeclaredEnd(battle)) return { applied: true, reason: 'objective_resolved', heldAtOneHp: false };
  const enemy = battle.resourceState.p2;
  if (enemy.hp > 0) return { applied: true, reason: 'objective_pending', heldAtOneHp: false };
  enemy.hp = 1;
  return { applied: true, reason: 'objective_pending_hp_held', heldAtOneHp: true };
}

/** Damage goes before survival, and whoever took over cannot win by lasting. */
function getSurvivalOrDamageResolution(
  battle: VelinBattle,
  encounter: VelinEncounter,
): { reason: string; detail: string } | null {
  const { damageRatio } = updateCumulativeEnemyDamage(battle);
  if (battle.resourceState.p1.hp <= 0) return null;
  const reason = 'velin_survival_or_damage_complete';
  const label = encounter.label || '目标';
  // A configured 1.2 counts as 1, so the goal never asks for more than the whole pool.
  const ratio = clamp(encounter.requiredDamageRatio, 0, 1);
  if (damageRatio >= ratio)
    return { reason, detail: `已削减${label}至少 ${toPercent(ratio)}% 体势，提前完成作战。` };
  // 0 or nothing gives 5 rounds. A fraction is rounded, and 0.4, which would round to 0, still
  // asks for 1.
  const rounds = Math.max(1, Math.round(encounter.surviveRounds || 5));
  // Earlier battles of the fight count: with a goal of 5 and a roundOffset of 2, round 3 of this
  // battle is enough. After a handoff this way is closed, and only the damage goal above can still
  // win.
  if (battle.activityContext.fateHandoffUsed || getEffectiveBattleRound(battle) < rounds) return null;
  return { reason, detail: `已存活 ${rounds} 回合，完成对${label}的牵制作战。` };
}

/** From this round on the fight is in its second phase, also for whoever starts it again. */
export function recordSecondPhase(battle: VelinBattle, { identity, run }: StoredRun): void {
  // The offset returns to 0 because the phase starts in this very battle. Begun at round 4, it has
  // lasted 0 + (6 - 4) = 2 rounds at round 6.
  const phase = { phase: 2, phaseStartRound: battle.round, phaseRoundOffset: 0 };
  Object.assign(battle.activityContext, phase);
  // The battle itself is in phase 2 by now. Without a record of the running fight there is nothing
  // to update in the run, so it is not saved either.
  if (!run.activeEncounter) return;
  Object.assign(run.activeEncounter, phase);
  trySaveRun(identity, run);
}

/** A mechanic that no boss plays would never speak, so its enemy may fall unless the rule itself decides. */
function isDecidedByScene({ activityContext }: VelinBattle, { bossMechanic, rule }: VelinEncounter): boolean {
  // The battle's own id goes before the settings it carries, and those before the encounter's.
  const id = activityContext.bossMechanicId || activityContext.bossMechanic?.id || bossMechanic?.id;
  return VELIN_OBJECTIVE_HP_LOCKED_RULES.includes(rule) || Boolean(id && findBoss({ bossMechanic: { id } }));
}

type Rule = (battle: VelinBattle, encounter: VelinEncounter, stored: StoredRun) => void;

/**
 * Both survival rules share one judge, which takes its length from whichever field the encounter
 * fills.
 */
const RULES = new Map<string, Rule>([
  ['survival', judgeSurvival],
  ['rotation_survival', judgeSurvival],
  ['phase_survival', judgePhases],
  ['survival_or_damage', judgeSurvivalOrDamage],
  ['damage_race', judgeDamageRace],
]);

function judgeSurvival(
  battle: VelinBattle,
  { surviveRounds, roundsPerActor, minHpRatio }: VelinEncounter,
): void {
  const rounds = surviveRounds || roundsPerActor || 3;
  if (getEffectiveBattleRound(battle) < rounds) return;
  const { hp, maxHp } = battle.resourceState.p1;
  // Once the rounds are reached the battle is decided one way or the other; it does not wait for
  // HP to recover. The ratio must be exceeded: with minHpRatio 0.3, 30 of 100 HP loses and 31
  // wins.
  if (hp / Math.max(1, maxHp) > minHpRatio)
    setSpecialBattleEnd(battle, 'left', 'velin_survival_complete', `已坚持 ${rounds} 回合且体势高于要求。`);
  else
    setSpecialBattleEnd(
      battle,
      'right',
      'velin_survival_failed',
      `已到 ${rounds} 回合，但体势没有高于要求。`,
    );
}

function judgePhases(battle: VelinBattle, encounter: VelinEncounter, stored: StoredRun): void {
  const { phase } = battle.activityContext;
  const { hp, maxHp } = battle.resourceState.p2;
  if (phase === 1 && hp / Math.max(1, maxHp) <= encounter.phaseAtHpRatio) {
    bringSecondEnemy(battle, stored.run);
    // Comes after the swap, so if building the second enemy throws, the phase is still 1 and
    // nothing has been saved.
    recordSecondPhase(battle, stored);
  } else if (phase === 2 && getEffectivePhaseRound(battle) >= encounter.surviveRoundsAfterPhase) {
    const detail = '你在达弗雷戈瓦什的追杀下撑过了三个回合，已经争取到继续行动的机会。';
    setSpecialBattleEnd(battle, 'left', 'velin_survival_complete', detail);
  }
}

function bringSecondEnemy(battle: VelinBattle, run: VelinRun): void {
  const context = battle.activityContext;
  // The order matters: evaluate the new card, derive its pools, then scale them for the stage.
  // scaleEnemyResources writes into the p2 that stands at that moment, so replacing p2 afterwards
  // would lose the scaling.
  battle.right = nightPorts.duel.evaluate(createEnemyCard(context.encounterId, run, 2));
  battle.resourceState.p2 = deriveDuelResourcesFromProfile(battle.right, null, 'right');
  scaleEnemyResources(battle, run);
  // scaleEnemyResources has just set initialEnemyHp to the new enemy's full pool. Without this
  // line the tracker would still hold the HP of the first enemy.
  context.lastTrackedEnemyHp = context.initialEnemyHp;
  battle.handState.right.cards = [];
}

function judgeSurvivalOrDamage(battle: VelinBattle, encounter: VelinEncounter): void {
  const resolution = getSurvivalOrDamageResolution(battle, encounter);
  // This judge declares wins only. Null lets the battle go on.
  if (resolution) setSpecialBattleEnd(battle, 'left', resolution.reason, resolution.detail);
}

function judgeDamageRace(
  battle: VelinBattle,
  { label, requiredDamageRatio, roundLimit }: VelinEncounter,
): void {
  const limit = roundLimit || 10;
  const percent = toPercent(requiredDamageRatio);
  const { hp, maxHp } = battle.resourceState.p2;
  // Measured against the HP with which the enemy entered: 320 left of 800 gives 1 - 0.4 = 0.6.
  // maxHp stands in only where that figure is 0.
  const taken = 1 - hp / Math.max(1, battle.activityContext.initialEnemyHp || maxHp);
  // Damage is looked at before the limit, so a goal reached in the very last round still wins.
  if (taken >= requiredDamageRatio) {
    const detail = `${limit}回合内已削减${label}至少 ${percent}% 体势，当前角色仍未阵亡。`;
    setSpecialBattleEnd(battle, 'left', 'velin_damage_goal_complete', detail);
  } else if (getEffectiveBattleRound(battle) >= limit) {
    setSpecialBattleEnd(
      battle,
      'right',
      'velin_damage_goal_failed',
      `${limit}回合结束时未能削减${label} ${percent}% 体势。`,
    );
  }
}
