// Once a night the party may change lanes in the middle of a stage. Time and wounds stay as they are.
import { ask, render, showStatus, tell } from '../night.ts';
import { getActiveRun, saveRun } from '../records/card-record.ts';
import { getLoginIdentity } from '../records/identity.ts';
import { nightStep } from '../records/store.ts';
import { canShiftRoute, getSelectedStageLane, useRouteShift } from '../run/lanes.ts';
import { currentNode } from '../run/nodes.ts';
import { migrateRunToV2 } from '../run/run.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import type { StagePlan, VelinLoginIdentity, VelinRun } from '../types.ts';
import { describeLanes } from './branches.ts';
import { enqueueNextRouteNode } from './queue.ts';

/** Empty while the route can be changed. */
export function whyRouteIsFixed(run: VelinRun): string {
  if (run.activeEncounter) return '战斗已经开始，必须先完成当前接战，才能判断是否仍可改道。';
  // Both must hold: the current node came from a lane, and the expedition still allows a shift. A
  // fixed scene or an old chain's node therefore refuses even while the change is unused.
  if (currentNode(run)?.expeditionGenerated && canShiftRoute(run.expedition)) return '';
  return run.expedition.routeShift.used
    ? '本次行动的唯一改道机会已经使用。'
    : '当前已进入关键节点，无法再切换本阶段路线。';
}

export async function shiftCurrentExpeditionRoute(): Promise<void> {
  const identity = getLoginIdentity();
  const run = getActiveRun(identity);
  if (!identity || !run) return;
  migrateRunToV2(run);
  const refusal = whyRouteIsFixed(run);
  const plan = run.expedition.currentPlan;
  if (refusal || !plan) return showStatus(refusal, true);
  const laneId = await askForLane(plan, synchronizeRunStage(run).danger);
  // Closing the dialog gives no lane, and the one change is not spent. A save that storage refuses
  // ends the step inside `nightStep`, which tells the player.
  if (laneId) await nightStep(() => changeLane(identity, run, laneId));
}

function askForLane(plan: StagePlan, danger: number): Promise<string | null> {
  // The lane already taken is not offered.
  const others = plan.lanes.filter(({ id }) => id !== plan.selectedLaneId);
  const lanes = describeLanes(plan, others, danger);
  return ask({
    kind: 'shift',
    title: '改换路线 · 全程仅此一次',
    ...lanes,
    paragraphs: [
      '已消耗的时间与伤势不会回退；你将从另一条路线的同等进度继续。选择不会直接改变历史。',
      ...lanes.paragraphs,
    ],
    actions: others.map(({ id, label }) => ({ id, label: `转向：${label}` })),
    closable: true,
  });
}

async function changeLane(identity: VelinLoginIdentity, run: VelinRun, laneId: string): Promise<void> {
  const node = currentNode(run);
  if (!node) return;
  // Read before the shift is made, so that it names the lane being left.
  const leftLane = getSelectedStageLane(run.expedition)?.label || '原路线';
  const shift = useRouteShift(run.expedition, laneId, node.id);
  // A refused shift returns before the node or the queue is touched.
  if (!shift.ok) return showStatus(shift.reason, true);

  node.status = 'bypassed';
  node.detail = `已从「${leftLane}」改道，本节点不结算收益。`;
  // What was left of the old lane goes, and the branch's scenes stay in order behind the new one.
  // With two old lane nodes and scenes A and B waiting, and one node remaining in the new lane,
  // the queue becomes that node, A, B.
  run.routeQueue = [...shift.remainingNodes, ...run.routeQueue.filter(({ kind }) => kind !== 'expedition')];
  // The bypassed node is no longer current, so the next one is drawn at once and the party has
  // something to play.
  enqueueNextRouteNode(run);
  const { label } = shift.lane;
  run.message = `已改向「${label}」。唯一改道机会已消耗；此前时间与伤势保留。`;
  // Saved before the telling, so a page closed over the dialog keeps the change. If the save
  // throws, neither the redraw nor the telling happens.
  saveRun(identity, run);
  render();
  const caution = '。这只是战术改道；只有完成路线中的高危因果节点，后续窗口才可能发生变化。';
  await tell('路线已经偏转', [['行动转向', { strong: label }, caution]], '继续行动');
}
