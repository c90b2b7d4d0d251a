// Entering a branch: the stage changes, the player picks a lane through it, and a higher stage begins with a rest.
import { ask, nightConfig } from '../night.ts';
import { generateStageRoutePlan, getLaneQueue, selectStageLane } from '../run/lanes.ts';
import { addNode } from '../run/nodes.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import type { ExpeditionLane, LaneNode, StagePlan, VelinDialog, VelinRun, VelinRunNode } from '../types.ts';
import { branchConfig, enqueueNextRouteNode, expandRouteSequence } from './queue.ts';

/** Answers the branch's first node. Whoever calls saves the run. */
export async function beginRouteSequence(run: VelinRun, routeId: string): Promise<VelinRunNode | null> {
  run.route = routeId;
  run.branchId = routeId;
  if (!run.routeHistory.includes(routeId)) run.routeHistory.push(routeId);
  const { danger } = synchronizeRunStage(run, null, routeId);

  const sequence = expandRouteSequence(routeId);
  const plan = generateStageRoutePlan({ runId: run.runId, routeId, config: nightConfig() });
  // The lane stands in for the branch's random nodes, and comes before all of its scenes.
  run.routeQueue = plan
    ? [...(await chooseLane(run, plan, danger)), ...sequence.filter(({ kind }) => kind !== 'random')]
    : sequence;

  const branch = branchConfig(routeId);
  run.currentObjective = branch?.objective || '推进当前路线。';
  const first = ensurePendingStageRestNode(run) ?? enqueueNextRouteNode(run);
  run.message = branch
    ? `${branch.code}「${branch.title}」：${branch.objective} 当前阶段危险度 ${danger}，不会因胜场增加。`
    : `已进入路线：${routeId}`;
  return first;
}

/** The rest that is due before a higher stage, if one is. The node in whose way it stands waits behind it. */
export function ensurePendingStageRestNode(run: VelinRun, waiting?: VelinRunNode): VelinRunNode | null {
  const due = run.flags.pendingStageRest;
  if (!due?.toStageId) return null;
  if (run.flags.stageRestChoices?.[due.toStageId]) {
    delete run.flags.pendingStageRest;
    return null;
  }
  const rest = run.nodes.find(({ status, action }) => status === 'current' && action === 'stage_rest');
  if (rest) return rest;
  if (waiting?.status === 'current') waiting.status = 'queued';
  return addNode(run, 'rest', `第${Math.max(2, due.stageOrder)}层 · 层间休整`, 'stage_rest', {
    location: '临时安全线',
    detail: '进入下一层前，选择磨砺全队输出，或集中恢复全队状态。',
    stageRestFor: due.toStageId,
    stageRestLabel: due.toStageLabel || due.toStageId,
    resumeNodeId: waiting?.id,
  });
}

/** The body of a dialog that offers these lanes of a stage. */
export function describeLanes(
  { stageOrder, stageLabel }: StagePlan,
  lanes: readonly ExpeditionLane[],
  danger: number,
): Pick<VelinDialog, 'eyebrow' | 'paragraphs' | 'choices' | 'hint'> {
  const count = lanes.length === 3 ? '三条' : `${lanes.length}条`;
  return {
    eyebrow: `阶段 ${Math.round(stageOrder)} · ${stageLabel} · 危险 ${danger}`,
    paragraphs: [
      `前方${count}道路已按本次行动种子固定生成。若无法判断，遵循芬斯卓的现场指令；偏离路线本身不会改变历史。`,
    ],
    choices: lanes.map(
      ({ id, label, subtitle, description, canonGuidance, riskText, rewardText, nodes }) => ({
        id,
        label,
        subtitle,
        description,
        tags: [canonGuidance ? '现场指令' : '可选行动', riskText],
        facts: [`${nodes.length} 个随机节点`, rewardText],
        stops: nodes.map(({ causalKey }) => (causalKey ? 'clue' : 'plain')),
        recommended: canonGuidance,
      }),
    ),
    hint: '整次行动仅有一次改道机会；改道会保留已付出的时间与伤势。',
  };
}

/** Without an answer the party follows its orders. */
async function chooseLane(run: VelinRun, plan: StagePlan, danger: number): Promise<LaneNode[]> {
  run.expedition.currentPlan = plan;
  const answer = await ask({
    kind: 'lane',
    title: `${plan.stageLabel} · 选择推进路线`,
    ...describeLanes(plan, plan.lanes, danger),
    actions: plan.lanes.map(({ id, label, canonGuidance }) => ({
      id,
      label: canonGuidance ? `按指令：${label}` : label,
      primary: canonGuidance,
    })),
    closable: false,
  });
  const lane = selectStageLane(run.expedition, answer ?? '');
  return getLaneQueue(plan, lane?.id ?? plan.selectedLaneId);
}
