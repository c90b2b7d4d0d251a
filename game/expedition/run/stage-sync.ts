// A run is in the stage of its current node. Moving on finishes the old stage, and a higher one is owed a rest.
import { ownEntry } from '../../base/json.ts';
import { nightConfig } from '../night.ts';
import type { Stage, StageDangerSnapshot, VelinRun, VelinRunNode } from '../types.ts';
import { finishExpeditionStage } from './expedition.ts';
import { currentNode } from './nodes.ts';
import { getExpeditionStage, getExpeditionStageForRoute, getStageDangerSnapshot } from './stages.ts';

const FIRST_STAGE = 'perimeter';

/** A node whose action names no stage falls back to its route's, so the danger can sink again after reaching 5. */
function resolveRunStage(
  run: VelinRun,
  node: VelinRunNode | null = currentNode(run),
  routeId = run.branchId || run.route,
): Stage | null {
  const config = nightConfig();
  const named = node && ownEntry(config.expeditionDesign.actionStageMap, node.action);
  if (named) return getExpeditionStage(config, named);
  return (
    getExpeditionStageForRoute(config, routeId) ??
    getExpeditionStage(config, run.expedition.currentStageId) ??
    getExpeditionStage(config, FIRST_STAGE)
  );
}

export function synchronizeRunStage(
  run: VelinRun,
  node: VelinRunNode | null = currentNode(run),
  routeId = run.branchId || run.route,
): StageDangerSnapshot {
  const state = run.expedition;
  const stage = resolveRunStage(run, node, routeId);
  if (!stage) return getStageDangerSnapshot(nightConfig(), state.currentStageId || FIRST_STAGE);
  if (state.currentStageId && state.currentStageId !== stage.id) leaveStage(run, stage);
  const snapshot = getStageDangerSnapshot(nightConfig(), stage.id);
  state.currentStageId = stage.id;
  run.stageId = stage.id;
  run.stageIndex = snapshot.stageOrder;
  run.crisis = snapshot.danger;
  return snapshot;
}

/** What a battle adds to the crisis: nothing. */
export function applyBattleCrisisGain(run: VelinRun, node: VelinRunNode | null): number {
  synchronizeRunStage(run, node);
  return 0;
}

/** The danger as the page reads it out. */
export function getCrisisEffectSnapshot(run: VelinRun) {
  const stage = synchronizeRunStage(run);
  const {
    stageId,
    enemyBaseHp,
    enemyBaseCe,
    hpMultiplier,
    ceMultiplier,
    enemyOutgoingScale,
    techniqueChance,
  } = stage;
  const steps = stage.danger - 1;
  return {
    level: stage.danger,
    steps,
    stageId,
    stageLabel: stage.label,
    enemyBaseHp,
    enemyBaseCe,
    hpMultiplier,
    ceMultiplier,
    enemyOutgoingScale,
    techniqueChance,
    scoreMultiplier: 1 + steps * (nightConfig().score.crisisMultiplierPerLevel || 0.55),
  };
}

function leaveStage(run: VelinRun, next: Stage): void {
  const state = run.expedition;
  const fromStageId = state.currentStageId;
  const isHigher = next.order > (getExpeditionStage(nightConfig(), fromStageId)?.order ?? 1);
  run.flags.stageRestChoices ??= {};
  if (isHigher && !Object.hasOwn(run.flags.stageRestChoices, next.id))
    run.flags.pendingStageRest = {
      fromStageId,
      toStageId: next.id,
      toStageLabel: next.label || next.id,
      stageOrder: next.order,
    };
  finishExpeditionStage(state, fromStageId);
  state.currentPlan = null;
}
