// The run as the line map above a train's door. Its current stop is the one thing that can be pressed.
import { formatTime } from '../../../game/expedition/night.ts';
import { branchConfig } from '../../../game/expedition/road/queue.ts';
import type { NodeStatus, NodeType, VelinRun, VelinRunNode } from '../../../game/expedition/types.ts';
import { renderCaption } from '../../duel/view/caption.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup } from '../../page/markup.ts';
import { commitVelinHtml } from './commit.ts';
import { drawClock } from './figures.ts';

/**
 * Draws each node of the run as a list item with a button, and commits the list as one piece of
 * markup. A stop is prepared twice, as markup for the eye and as one line of time, place, label
 * and detail for speech, and `renderCaption` receives both. Only a node whose status is `current`
 * gets an enabled button; the code that centres the current stop finds it by that. The full
 * records of words make the type checker ask for an entry when a node type or status is added.
 */
const KINDS: Readonly<Record<NodeType, string>> = {
  enter: '行动',
  battle: '战斗',
  rest: '休整',
  accident: '突发',
  emergency: '紧急',
  event: '事件',
  deathBattle: '死战',
};

const STATUSES: Readonly<Record<NodeStatus, string>> = {
  current: '当前',
  completed: '完成',
  locked: '封锁',
  bypassed: '已改道',
  queued: 'queued',
};

/**
 * Used when a node brings no detail of its own. A status that is missing here reads "未开放".
 */
const PLAIN_DETAILS: Partial<Record<NodeStatus, string>> = { current: '点击推进', completed: '已完成' };

/** The hour has a column of its own. */
const LEADING_TIME = /^(\d\d:\d\d|时刻不明) · /;
/**
 * Names of this length or more get the class `long`, counted after the leading time has been
 * removed.
 */
const LONG_LABEL = 6;

export function renderTree(run: VelinRun): void {
  commitVelinHtml(els.velinEventTree, html`${run.nodes.map((node, at) => drawStop(run, node, at))}`, 'tree');
}

function drawStop(run: VelinRun, node: VelinRunNode, at: number): Markup {
  const { id, type, status, location, routeId } = node;
  const isCurrent = status === 'current';
  // The battle must belong to this very node. The text for returning to it then replaces even the
  // node's own detail.
  const isInBattle = isCurrent && run.activeEncounter?.nodeId === id;
  const detail = isInBattle ? '战斗进行中 · 点击返回' : node.detail || PLAIN_DETAILS[status] || '未开放';
  const time = node.timeLabel || formatTime(node.timeMinutes || run.timeMinutes);
  // "21:30 · 巡逻" becomes "巡逻", since the time is drawn by itself. The spoken line keeps the full
  // label.
  const name = node.label.replace(LEADING_TIME, '');
  const branch = branchConfig(routeId);
  const tone = `tone-${branch?.tone || 'gold'}`;
  // Marks where the line passes to another route. The first stop has none before it, so its route
  // counts as a change too.
  const isChange = routeId !== run.nodes[at - 1]?.routeId;
  const seen = html`<time${!/^\d/.test(time) && html` class="unknown"`}>${drawClock(time)}</time>
    <i class="mark ${markOf(node)}"></i>
    <b class="label${name.length >= LONG_LABEL && ' long'}">${name}</b>
    <b class="code${isChange && ' ridden'}">${branch?.code || 'N-00'}</b>
    <span class="kind">${String(at + 1).padStart(2, '0')} ${KINDS[type]} · ${STATUSES[status]} · ${location || '维林行动区'}</span>
    <span class="detail">${detail}</span>`;
  const spoken = [time, location || '维林', node.label, detail].join('，');
  return html`<li class="stop ${status} lane-${node.lane || 'main'} ${tone}${node.expeditionGenerated && ' lane'}">
    <button type="button" class="type-${type} ${tone}${isInBattle && ' is-in-battle'}" data-velin-node-id="${id}"${!isCurrent && html` disabled`}>${renderCaption(seen, spoken)}</button>
  </li>`;
}

/** A full square was always planned, a hollow one is chosen, a diamond is dangerous. */
function markOf({ type, lane, expeditionGenerated }: VelinRunNode): string {
  // Danger is asked first, so an emergency that the expedition generated is still a diamond.
  if (type === 'emergency' || type === 'deathBattle') return 'risky';
  return expeditionGenerated || type === 'rest' || lane === 'fork' ? 'chosen' : 'planned';
}
