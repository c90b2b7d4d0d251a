// A tap on the current node: a scene is played, or a battle begins or is taken up again.
import { ownEntry } from '../../base/json.ts';
import { findBoss } from '../battle/find-boss.ts';
import { resumeActiveEncounter } from '../encounter/resume.ts';
import { startDueBattle, startEncounter } from '../encounter/start.ts';
import { nightConfig, showStatus, tell } from '../night.ts';
import { getActiveRun } from '../records/card-record.ts';
import { getLoginIdentity } from '../records/identity.ts';
import { nightStep } from '../records/store.ts';
import { chooseOpenBoons } from '../road/boons.ts';
import { ensurePendingStageRestNode } from '../road/branches.ts';
import { migrateRunToV2 } from '../run/run.ts';
import { FORKS } from './forks.ts';
import { meetAccident, restBetweenStages, restMember } from './pauses.ts';
import { type Scene, saveAndShow } from './scene.ts';
import { enterScene, playAmbush, resolveStoryEvent } from './story.ts';

/**
 * Takes a tap only for the run's current node, migrates the run and calls openNode inside
 * nightStep. openNode has the open boons chosen first, then takes the first case that fits: a rest
 * still owed, an encounter already active, a fate handoff for this node, or the scene SCENES lists
 * for the node's action. An action without a scene goes to playStoryOrBattle, which tries a story
 * event, then a boss's own opening, then a plain encounter.
 */
export async function resolveNode(nodeId: string): Promise<void> {
  const identity = getLoginIdentity();
  const run = getActiveRun(identity);
  const node = run?.nodes.find(({ id }) => id === nodeId);
  if (!identity || !run || node?.status !== 'current') return;
  migrateRunToV2(run);
  await nightStep(() => openNode(identity, run, node));
}

/** By the node's action. */
const SCENES: Readonly<Record<string, Scene>> = {
  enter_scene: enterScene,
  stage_rest: restBetweenStages,
  random_rest: restMember,
  random_accident: meetAccident,
  ...FORKS,
  dravmire_ambush: playAmbush,
};

const openNode: Scene = async (identity, run, node) => {
  await chooseOpenBoons(identity, run);
  // A stage_rest node is itself the rest. Asking for a pending one here would send the tap to a
  // rest instead of playing it.
  const rest = node.action === 'stage_rest' ? null : ensurePendingStageRestNode(run, node);
  const { activeEncounter, pendingFateHandoff: handoff } = run;
  if (rest) await pointToRest(identity, run, rest);
  else if (activeEncounter?.nodeId === node.id) await resumeActiveEncounter(identity, run);
  else if (activeEncounter) showStatus('已有一场活动战斗进行中，请先返回并完成该战斗。', true);
  else if (handoff?.nodeId === node.id) await startDueBattle(identity, run, node, handoff);
  else await (ownEntry(SCENES, node.action) ?? playStoryOrBattle)(identity, run, node);
};

const pointToRest: Scene = async (identity, run, rest) => {
  run.message = `进入${rest.stageRestLabel || '下一层'}前，先在安全线完成一次层间休整。`;
  saveAndShow(identity, run);
  const advice =
    '战线短暂安静下来。先完成地图上的层间休整节点，再决定把这段空隙用于磨砺锋芒，还是恢复全队状态。';
  await tell('下一层之前', [advice], '前往休整节点');
};

const playStoryOrBattle: Scene = async (identity, run, node) => {
  // resolveStoryEvent plays the event and answers true, so this line both tells a story and stops
  // after it. A node with neither an event nor an encounterId does nothing.
  if ((await resolveStoryEvent(identity, run, node)) || !node.encounterId) return;
  const encounter = ownEntry(nightConfig().encounters, node.encounterId);
  // Undefined when the encounter is not configured, no boss is found or the boss has no openNode.
  // Each of these goes on to startEncounter.
  const isTaken = encounter && (await findBoss(encounter)?.openNode?.(identity, run, node));
  if (!isTaken) await startEncounter(identity, run, node, node.encounterId);
};
