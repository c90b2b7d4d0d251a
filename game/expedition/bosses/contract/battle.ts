// What every boss does to a battle: it counts turns, shows its scene as statuses, writes into the log, and stays up.
import type { JsonRecord } from '../../../base/json.ts';
import { hasDeclaredEnd } from '../../../duel/battle/end-conditions.ts';
import { recordDuelResourceChange } from '../../../duel/resources/log.ts';
import type { DuelResource, DuelStatusEffect } from '../../../duel/types.ts';
import { getEffectiveBattleRound, LASTING } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';

export type SceneCategory = '场景目标' | '机制状态' | '场景支援' | '危险意图' | '剧情状态' | '领域状态';

/** The turn under way, counted over all battles of the fight. */
export function getVelinBossRound(battle: VelinBattle): number {
  return getEffectiveBattleRound(battle) + 1;
}

/** Where a fight only ends when the player has done what the scene asks, every fighter has so many turns for it. */
export const TURNS_EACH = 15;

/** The first turn is 1, and a cycle begins again when it is through. */
export function entryOfTurn<Entry>(cycle: readonly Entry[], turn: number): Entry | undefined {
  return cycle[(turn - 1) % cycle.length];
}

export function isSceneOver(battle: VelinBattle): boolean {
  return battle.resolved || hasDeclaredEnd(battle);
}

export function holdBossAtOne({ resourceState: { p2: boss } }: VelinBattle): void {
  if (boss.hp <= 0) boss.hp = 1;
}

/** The scene then says nothing: the duel ends on HP, and somebody may take over. */
export function isOriginalForcedActorDown({ resourceState, activityContext }: VelinBattle): boolean {
  const { fateHandoffUsed, actorId, forcedActorId } = activityContext;
  return resourceState.p1.hp <= 0 && !fateHandoffUsed && actorId !== '' && actorId === forcedActorId;
}

/** Unlike the duel's own, it keeps nothing of the status that it replaces. */
export function upsertVelinStatus(resource: DuelResource, status: DuelStatusEffect): void {
  resource.statusEffects = [...resource.statusEffects.filter(({ id }) => id !== status.id), status];
}

export function removeVelinStatuses(resource: DuelResource, ids: readonly string[]): void {
  resource.statusEffects = resource.statusEffects.filter(({ id }) => !ids.includes(id));
}

/** A status that is only there to be read. Without a label it is taken off. */
export function showSceneStatus(
  resource: DuelResource,
  id: string,
  category: SceneCategory,
  label: string | false | undefined,
  value = 1,
  stacks = Math.max(1, value),
): void {
  if (!label) removeVelinStatuses(resource, [id]);
  else
    upsertVelinStatus(resource, { id, label, category, rounds: LASTING, value, stacks, displayOnly: true });
}

/** The round's line in the battle log quotes the newest entry. */
export function recordSceneLog(
  battle: VelinBattle,
  entry: { round: number; title: string; detail: string; delta: JsonRecord },
): void {
  recordDuelResourceChange(battle, { ...entry, side: 'neutral', type: 'system', category: 'system' });
}
