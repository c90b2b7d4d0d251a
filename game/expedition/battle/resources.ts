// The pools with which both sides enter. The duel derives them from the characters; the night replaces them, so that
// a battle is as hard as its stage and wounds last.
import { clamp, roundTo } from '../../base/numbers.ts';
import { removeStatus } from '../../duel/statuses.ts';
import type { DuelCharacterCard, DuelResource, DuelStatusEffect } from '../../duel/types.ts';
import { nightConfig } from '../night.ts';
import { getBoonAggregate } from '../run/boons.ts';
import { getSelectedStageLane } from '../run/lanes.ts';
import { initializeMemberResources } from '../run/members.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import type { ActivityResources } from '../run/stages.ts';
import { normalizeActivityResources } from '../run/stages.ts';
import type {
  EnemyArchetype,
  ReadyMember,
  StageDangerSnapshot,
  VelinEncounter,
  VelinPartyMember,
  VelinRun,
} from '../types.ts';
import { getEncounter, LASTING, toPercent } from './scene.ts';
import type { VelinBattle } from './types.ts';

/**
 * Replaces the derived pools on both sides and hangs the run's lasting effects on the fighters as
 * statuses. For the player, getPoolsOnEntry works out the maxima and the share still held, and
 * applyMemberResourcesToBattle writes them to p1 and adds the marks. For the enemy,
 * scaleEnemyResources multiplies the stage's base pools and records the result as initialEnemyHp.
 * Both sides take their stage from synchronizeRunStage. The statuses go through wear, which
 * replaces the one of the same id, so applying them again does not stack them.
 */
const RULE = '活动规则';
const BLESSING = '增益状态';
/**
 * Bounds for an enemy's CE regeneration as a share of its maximum: 0.4 is held to 0.25, and 0.01
 * is raised to 0.025.
 */
const REGEN_RATIO = { least: 0.025, most: 0.25 };

/** `bonus` is the share by which the card's score raises both maxima. */
export function applyMemberResourcesToBattle(
  battle: VelinBattle,
  partyMember: VelinPartyMember,
  bonus: number,
  run: VelinRun,
): void {
  // Comes first because everything below relies on the filled-in fields of a ReadyMember, such as
  // currentHp and eventGrowth.
  const member = initializeMemberResources(partyMember);
  const stage = synchronizeRunStage(run);
  const normalized = normalizeActivityResources({ ...member, danger: stage });
  const boons = getBoonAggregate(run.expedition);
  const lane = getSelectedStageLane(run.expedition);

  const fighter = battle.resourceState.p1;
  // Overwrites the four pool fields only. Whatever else the duel derived for p1, such as ceRegen,
  // stays.
  Object.assign(fighter, getPoolsOnEntry(member, bonus, run));

  // Without a lane or a modifier both factors are 1, and the build status below carries the boons
  // alone.
  const { outgoingScale = 1, incomingHpScale = 1 } = lane?.battleModifier ?? {};
  wear(fighter, 'velinPermanentDamageBoost', tellDamageBoost(member));
  wear(fighter, 'velinEventCeControl', tellCeControl(member));
  wear(fighter, 'velinActivityNormalization', {
    label: tellNormalization(normalized, stage),
    category: RULE,
    outgoingScale: Math.max(0.1, normalized.outgoingNormalizationScale),
  });
  // The floor of 0.1 holds for the lane's factor alone, before the boons multiply it: a lane at
  // 0.05 with boons at 1.5 gives 0.1 * 1.5 = 0.15.
  wear(fighter, 'velinExpeditionBuild', {
    label: `${lane?.label || '阶段行动'} · 持久赐福${Object.keys(run.expedition.boons).length}种`,
    category: RULE,
    outgoingScale: Math.max(0.1, outgoingScale) * boons.outgoingScale,
    incomingHpScale: Math.max(0.1, incomingHpScale) * boons.incomingHpScale,
    techniqueWeightScale: boons.techniqueWeightScale,
  });
  battle.activityContext.damageBoostRatio = member.damageBoostRatio;
}

/** What he will stand there with: the stage has its say on both maxima, and a wound stays the share that it was. */
export function getPoolsOnEntry(
  member: ReadyMember,
  bonus: number,
  run: VelinRun,
): Pick<DuelResource, 'hp' | 'maxHp' | 'ce' | 'maxCe'> {
  const normalized = normalizeActivityResources({ ...member, danger: synchronizeRunStage(run) });
  const { maxHpScale, maxCeScale } = getBoonAggregate(run.expedition);
  // A normalized 200 with a bonus of 0.1 and a boon scale of 1.5 gives 200 * 1.1 * 1.5 = 330.
  const maxHp = toPool(normalized.maxHp * (1 + bonus) * maxHpScale);
  const maxCe = toPool(normalized.maxCe * (1 + bonus) * maxCeScale);
  // The shares come from the member's own figures, before normalization and scaling. 50 of 200 HP
  // is a quarter, so a new maximum of 330 is entered with 83.
  return {
    maxHp,
    maxCe,
    hp: Math.round(maxHp * shareLeft(member.currentHp, member.maxHp)),
    ce: Math.round(maxCe * shareLeft(member.currentCe, member.maxCe)),
  };
}

/** The enemy enters unhurt, and with CE: a boss who has none takes it away again. */
export function scaleEnemyResources(battle: VelinBattle, run: VelinRun): void {
  const { encounterId } = battle.activityContext;
  const encounter = getEncounter(encounterId);
  const stage = synchronizeRunStage(run);
  const kind = nightConfig().expeditionDesign.enemyArchetypeMultipliers[archetypeOf(encounterId, encounter)];
  // Each factor has its own floor, and the encounter's is 1, so an encounter can enlarge a pool
  // but not shrink it. Base 400, kind 1.5, encounter 0.8 and stage 1.2 give 400 * 1.5 * 1 * 1.2 =
  // 720.
  const scale = (base: number, ofKind: number, ofEncounter: number, ofStage: number) =>
    toPool(base * Math.max(0.1, ofKind) * Math.max(1, ofEncounter) * Math.max(0.25, ofStage));

  const enemy = battle.resourceState.p2;
  // Has to be read before maxCe is replaced below, because the last fallback divides the derived
  // regeneration by the derived maximum. 12 of 300 gives 0.04, which on a new maximum of 1000
  // becomes 40.
  const regenRatio =
    encounter.ceRegenRatio || enemy.regenRatio || (enemy.maxCe > 0 ? enemy.ceRegen / enemy.maxCe : 0);
  enemy.maxHp = scale(stage.enemyBaseHp, kind.hp, encounter.hpMultiplier, encounter.stageHpScale);
  enemy.maxCe = scale(stage.enemyBaseCe, kind.ce, encounter.ceMultiplier, encounter.stageCeScale);
  enemy.hp = enemy.maxHp;
  enemy.ce = enemy.maxCe;
  // Both flags have to agree with the new maxCe, which is at least 1. An enemy derived without CE
  // would otherwise keep its zero mark beside a filled pool.
  enemy.isZeroCe = false;
  enemy.hasCe = true;
  // Where no source gives a ratio, regenRatio and ceRegen stay as the duel derived them.
  if (regenRatio > 0) {
    const ratio = clamp(regenRatio, REGEN_RATIO.least, REGEN_RATIO.most);
    enemy.regenRatio = roundTo(ratio, 4);
    enemy.ceRegen = Math.max(1, roundTo(enemy.maxCe * ratio, 1));
  }
  // The floor of 0.25 is on the archetype's factor, not on the product: a stage at 1.2 with an
  // archetype at 0.2 gives 0.3.
  putStagePressure(enemy, stage.danger, roundTo(stage.enemyOutgoingScale * Math.max(0.25, kind.outgoing), 4));
  // The yardstick for damage goals: judgeDamageRace divides by it, and the tracking of a second
  // enemy starts from it. It therefore follows the new maximum.
  battle.activityContext.initialEnemyHp = enemy.maxHp;
}

/** The factors by which an enemy once grew with the crisis. No battle takes them: its stage sets the pools. */
export function getEnemyEncounterResourceMultipliers(
  encounterId: string,
  { named, hpMultiplier = 1, ceMultiplier = 1 }: Partial<VelinEncounter>,
  { cardTags }: Partial<DuelCharacterCard>,
  { namedEnemyMultiplier = 1.35, techniqueEnemyMultiplier = 1.18, emergencyEnemyMultiplier = 1.75 } = {},
) {
  const namedScale = named ? namedEnemyMultiplier : 1;
  const techniqueScale = cardTags?.includes('velin_technique_enemy') ? techniqueEnemyMultiplier : 1;
  const emergencyScale = encounterId === 'emergency' ? emergencyEnemyMultiplier : 1;
  const encounterHpScale = Math.max(1, hpMultiplier);
  const encounterCeScale = Math.max(1, ceMultiplier);
  const totalScale = namedScale * techniqueScale * emergencyScale;
  return {
    namedScale,
    techniqueScale,
    emergencyScale,
    encounterHpScale,
    encounterCeScale,
    totalScale,
    hpScale: totalScale * encounterHpScale,
    ceScale: totalScale * encounterCeScale,
  };
}

export function putStagePressure(enemy: DuelResource, danger: number, outgoingScale: number): void {
  // 1.25 reads "+25%". Below 1 the number brings its own minus, so 0.9 reads "-10%" without an
  // added sign.
  const change = `${outgoingScale >= 1 ? '+' : ''}${toPercent(outgoingScale - 1)}%`;
  wear(enemy, 'velinStagePressure', {
    label: `阶段压迫（危险${danger}·伤害${change}）`,
    category: RULE,
    outgoingScale,
  });
}

type Mark = Omit<DuelStatusEffect, 'id'>;

/** In place of the status of that id. Without a mark it is only taken off. */
export function wear(holder: DuelResource, id: string, mark: Mark | undefined): void {
  removeStatus(holder, id);
  // The duration and the permanence come after the spread, so a mark cannot override them.
  if (mark) holder.statusEffects.push({ id, ...mark, rounds: LASTING, permanentForActivity: true });
}

function tellDamageBoost({ damageBoostRatio: ratio, damageBoostStacks }: ReadyMember): Mark | undefined {
  // Returning nothing makes wear take off a boost that was there before.
  if (ratio <= 0) return undefined;
  return {
    label: `伤害提升（全队共享·+${toPercent(ratio)}%）`,
    category: BLESSING,
    value: ratio,
    outgoingScale: 1 + ratio,
    stacks: Math.max(1, damageBoostStacks),
  };
}

function tellCeControl({ eventGrowth: { ceControl: stacks } }: ReadyMember): Mark | undefined {
  // A configuration without ceControl counts as a gain of 0 and yields no mark. Three stacks at
  // 0.05 give a weight scale of 1.15.
  const gain = nightConfig().eventGrowth.ceControl?.techniqueWeightScalePerStack ?? 0;
  if (stacks <= 0 || gain <= 0) return undefined;
  return {
    label: `咒操成长（${stacks} 层）`,
    category: BLESSING,
    value: stacks,
    techniqueWeightScale: 1 + stacks * gain,
    stacks,
  };
}

function tellNormalization(
  { mainlineAssistance, customOvercap, outgoingNormalizationScale: outgoingScale }: ActivityResources,
  { stageOrder }: StageDangerSnapshot,
): string {
  // Assistance is named before the overcap where both hold. For the overcap, a scale of 0.8 reads
  // as 20% compression.
  if (mainlineAssistance) return `主线同步（阶段${stageOrder}·伤害+${toPercent(outgoingScale - 1)}%）`;
  if (customOvercap) return `行动同步（超额面板软压缩${toPercent(1 - outgoingScale)}%）`;
  return `行动同步（阶段${stageOrder}）`;
}

function archetypeOf(encounterId: string, { boss, named }: VelinEncounter): EnemyArchetype {
  // Tested first, so a boss that is also named still takes the boss multipliers. The 'emergency'
  // encounter counts as elite even without a name.
  if (boss) return 'boss';
  return named || encounterId === 'emergency' ? 'elite' : 'regular';
}

function toPool(amount: number): number {
  return Math.max(1, Math.round(amount));
}

function shareLeft(held: number, most: number): number {
  // A maximum of 0 has no share to measure, so it counts as full, as does a held amount above the
  // maximum.
  return most > 0 ? clamp(held / most, 0, 1) : 1;
}
