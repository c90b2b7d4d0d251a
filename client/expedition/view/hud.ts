// The signs above the line: the hour and the score, the route and how far it has been ridden.
import { groupThousands } from '../../../game/base/format.ts';
import { formatTime } from '../../../game/expedition/night.ts';
import { getEntryBonusRatio } from '../../../game/expedition/records/card-record.ts';
import { branchConfig } from '../../../game/expedition/road/queue.ts';
import { whyRouteIsFixed } from '../../../game/expedition/road/shift.ts';
import { getSelectedStageLane } from '../../../game/expedition/run/lanes.ts';
import { currentNode } from '../../../game/expedition/run/nodes.ts';
import { partyMemberById } from '../../../game/expedition/run/party.ts';
import { getCrisisEffectSnapshot, synchronizeRunStage } from '../../../game/expedition/run/stage-sync.ts';
import type { VelinLoginIdentity, VelinRun } from '../../../game/expedition/types.ts';
import { els } from '../../page/elements.ts';
import { show } from '../../page/markup.ts';
import { setText } from '../../page/writes.ts';
import { drawClock, formatShare } from './figures.ts';

/**
 * Writes the run's signs straight into their elements, in two halves that can be called apart: one
 * for hour, crisis, score, entry bonus and mission line, the other for route, stage, progress and
 * the button that changes the route. Neither keeps any state, so every call works the texts out
 * again from the run. Crisis figures come from a snapshot, and the stage's label and danger from
 * `synchronizeRunStage`, which is called on the run before its lane is read.
 */
export function renderHud(identity: VelinLoginIdentity, run: VelinRun): void {
  const { level, enemyBaseHp, enemyBaseCe, enemyOutgoingScale } = getCrisisEffectSnapshot(run);
  // A scale of 1.25 shows as +25%. Rounding also removes the remainder of the subtraction, as 1.1
  // - 1 is slightly more than 0.1.
  const harder = Math.round((enemyOutgoingScale - 1) * 100);
  show(els.velinTime, drawClock(formatTime(run.timeMinutes)));
  setText(els.velinCrisis, String(level));
  setText(els.velinCrisisEffect, `基准体势 ${enemyBaseHp} · 基准CE ${enemyBaseCe} · 敌方伤害 +${harder}%`);
  setText(els.velinRunScore, groupThousands(run.score));
  setText(els.velinEntryBonus, `${Math.round(getEntryBonusRatio(identity, run) * 100)}%`);
  setText(els.velinMissionMessage, tellMission(run));
}

export function renderRouteHud(run: VelinRun): void {
  const routeId = run.branchId || run.route;
  // A route without a config borrows code, title, objective and tone from `perimeter_watch`. The
  // progress below still counts by the run's own `routeId`.
  const branch = branchConfig(routeId) ?? branchConfig('perimeter_watch');
  setText(els.velinRouteCode, branch?.code || 'N-??');
  setText(els.velinRouteTitle, branch?.title || '未标记路线');
  setText(els.velinRouteObjective, branch?.objective || run.currentObjective || '推进当前节点。');
  els.velinRouteStrip?.setAttribute('data-tone', branch?.tone || 'gold');

  const { label, danger } = synchronizeRunStage(run);
  const lane = getSelectedStageLane(run.expedition);
  setText(els.velinRouteRelation, `${label} · 危险 ${danger}${lane ? ` · ${lane.label}` : ''}`);

  const stops = run.nodes.filter((node) => node.routeId === routeId);
  const completed = stops.filter(({ status }) => status === 'completed').length;
  // Ridden and waiting stops make up the whole: with 5 nodes on this route, 3 of them completed,
  // and 4 entries in the queue, the text is "3 / 9" and the bar 33.3%. With neither nodes nor
  // queue the floor of 1 gives "0 / 1".
  const total = Math.max(1, stops.length + run.routeQueue.length);
  setText(els.velinRouteProgressText, `${completed} / ${total}`);
  els.velinRouteStrip?.style.setProperty('--of', String(total));
  els.velinRouteProgressBar?.style.setProperty('width', formatShare(completed, total));

  // An empty string means that nothing fixes the route. Any reason both hides and disables the
  // button, so it cannot be pressed by keyboard either.
  const isFixed = whyRouteIsFixed(run) !== '';
  setText(els.velinRouteShiftBtn, run.expedition.routeShift.used ? '改道已使用' : '改换路线 · 1次');
  for (const state of ['hidden', 'disabled']) els.velinRouteShiftBtn?.toggleAttribute(state, isFixed);
}

/**
 * A battle under way takes over the line, even when the run has a message. Otherwise the message
 * comes first, then the label of the current node.
 */
function tellMission(run: VelinRun): string {
  if (!run.activeEncounter) return run.message || `当前节点：${currentNode(run)?.label || '等待结算'}`;
  const fighter = partyMemberById(run, run.activeEncounter.actorId)?.name || '行动成员';
  return `${fighter}的战斗仍在进行。点击“返回进行中的战斗”或当前节点继续。`;
}
