// The review tree: the whole road of a life as it is configured, every option with its code, its weight and
// where it leads.

import { includesAny } from '../../../game/base/text.ts';
import { parseWeight } from '../../../game/life-wheel/odds/weighted-pick.ts';
import { summarizeFlow } from '../../../game/review/configured-wheels.ts';
import {
  formatReviewOptionCode,
  formatReviewWheelId,
  getFlowReviewOptionGroups,
  getReviewOptionText,
  type ReviewOptionGroup,
} from '../../../game/review/option-groups.ts';
import { describeFlowReviewOptionRoute, type RouteNote } from '../../../game/review/option-notes.ts';
import {
  buildMainFlowReviewRefs,
  buildSpecialRows,
  buildTimelinePeriods,
  type FlowReviewRef,
  type ReviewOption,
} from '../../../game/review/references.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { trimWeight } from '../page/disc/wheel-svg.ts';
import { PARADE_BRANCHES } from './parade-branches.ts';

/**
 * Shows the configured flow as foldable lists: the summary, the parade branches, the main flow,
 * the timeline periods and the special rows. The last three take the same path: a list of refs
 * becomes numbered nodes, a node shows its tags, candidate wheels and option groups, and each
 * option ends in the notes on where it leads. The parade section is different, as it prints the
 * fixed texts of `PARADE_BRANCHES` and does not follow a change in the configuration. Nothing is
 * drawn while `state.flow` is unset.
 */
export function renderFlowTree(): void {
  if (!state.flow) return;
  const mainNodes = buildMainFlowReviewRefs();
  show(
    els.flowTree,
    html`${buildFlowSummary(mainNodes)}
    <section><h2>已锁关键分歧 <small>P0 FINAL</small></h2>${buildOskvellReviewTree()}</section>
    <section><h2>主流程骨架</h2><p class="help">按实际 mainFlow 顺序展示；每个转盘下列出全部选项。</p>
      ${buildNodeList(mainNodes)}</section>
    <section><h2>时间线分歧</h2><p class="help">从 W002 抽中的时期开始，按后续人生继续模拟。</p>
      ${buildTimelineReviewMarkup()}</section>
    <section><h2>特殊展开与待定池</h2><p class="help">自定义术式、彩蛋线、最终序列和当前只保留审阅的池。</p>
      ${buildSpecialFlowReviewMarkup()}</section>`,
  );
}

/** The four figures that head both views of the flow. */
export function buildFlowSummary(mainNodes: readonly FlowReviewRef[]): Markup {
  return html`<ul class="flow-summary">${summarizeFlow(mainNodes).map((figure) => html`<li>${figure}</li>`)}</ul>`;
}

/**
 * Conditions come first in their given order and the result last. Both are put into the shape of a
 * `RouteNote`, so that `buildRouteNote` can draw them just like the notes of an option.
 */
function buildOskvellReviewTree(): Markup {
  return html`${PARADE_BRANCHES.map(
    ({ title, target, conditions, result }) => html`<details class="review-node" open>
      <summary><b>${title}</b><span>${target}</span></summary>
      <ul class="route-notes">${[
        ...conditions.map((text): RouteNote => ({ kind: '条件', text, tone: 'plain' })),
        { kind: '结果', text: result, tone: 'forward' } as const,
      ].map(buildRouteNote)}</ul>
    </details>`,
  )}`;
}

function buildTimelineReviewMarkup(): Markup {
  const periods = buildTimelinePeriods();
  if (periods.length === 0) return html`<p class="help">没有配置时间线。</p>`;
  // Only the period with the key `volume0` starts unfolded.
  return html`${periods.map(({ key, label, refs }) => buildReviewGroup(label, refs, key === 'volume0'))}`;
}

function buildSpecialFlowReviewMarkup(): Markup {
  return html`${buildSpecialRows('review').map(({ title, refs }) => buildReviewGroup(title, refs, false))}`;
}

function buildReviewGroup(title: string, refs: readonly FlowReviewRef[], isOpen: boolean): Markup {
  return html`<details class="review-group" ${isOpen && 'open'}>
    <summary><b>${title}</b><span>${refs.length} 节点</span></summary>
    ${buildNodeList(refs)}
  </details>`;
}

/**
 * The count starts at 1 in each list, so the number is a place within its section and does not
 * identify a node across the whole tree.
 */
function buildNodeList(refs: readonly FlowReviewRef[]): Markup {
  return html`<ol>${refs.map((ref, index) => buildFlowReviewNodeMarkup(ref, index + 1))}</ol>`;
}

function buildFlowReviewNodeMarkup(ref: FlowReviewRef, order: number): Markup {
  // An empty string marks a tag that does not apply, and the filter below drops it so that no
  // empty label is drawn. The order here is the order on the page.
  const tags = [
    ref.type,
    ref.wheelId ? formatReviewWheelId(ref.wheelId) : '',
    ref.countFrom ? `数量源 ${ref.countFrom}` : '',
    ref.noRepeatScope ? '单池防重' : '',
  ];
  // Filtered like the tags. As the stage falls back to a general word, this line has at least one
  // entry for every node.
  const about = [ref.stage || '流程', ref.condition ? `条件：${ref.condition}` : '', ref.why];
  // A node without groups gets a sentence from `explainMissingOptions` in their place, so an
  // unfolded node does not simply end without a word.
  const groups = getFlowReviewOptionGroups(ref);
  return html`<li><details class="review-node" ${shouldOpenReviewNode(ref) && 'open'}>
    <summary><output>${order}</output><b>${ref.title}</b>${tags.filter(Boolean).map((tag) => html`<span>${tag}</span>`)}</summary>
    <p class="help">${about.filter(Boolean).map((text) => html`<span>${text}</span>`)}</p>
    ${buildCandidates(ref)}
    ${groups.length > 0 ? groups.map((group) => buildOptionGroup(ref, group)) : html`<p>${explainMissingOptions(ref)}</p>`}
  </details></li>`;
}

/**
 * These are compared with titles, not with wheel ids: when a node is renamed in the configuration,
 * this list has to be looked at as well.
 */
const OPEN_TITLES = [
  '奥斯克维',
  '是否加入澜塾',
  '属于组织',
  '保卫埃莉奎',
  '穿越后的初始身份',
  '穿越后的时间点',
  '穿越后的地点',
];

/** The nodes at which lives part are open from the start. */
function shouldOpenReviewNode(ref: FlowReviewRef): boolean {
  return includesAny(ref.title, OPEN_TITLES);
}

/**
 * A missing selection and an empty one are treated alike, and no list is drawn. A candidate
 * without a condition is labelled 候选.
 */
function buildCandidates({ wheelSelection = [] }: FlowReviewRef): Markup | false {
  if (wheelSelection.length === 0) return false;
  return html`<ul class="route-notes">${wheelSelection.map(({ when, wheelId, why = '' }) =>
    buildRouteNote({ kind: when || '候选', text: `${formatReviewWheelId(wheelId)} ${why}`, tone: 'plain' }),
  )}</ul>`;
}

/**
 * The order of the questions matters. The timeline is one value of `expand` and must be asked for
 * before the general case, and any `expand` takes precedence over the type, so a `computedGrade`
 * node that also expands is described by its expansion.
 */
function explainMissingOptions({ expand, type }: FlowReviewRef): string {
  if (expand === 'timeline') return '该节点会展开“时间线分歧”区域。';
  if (expand) return '该节点会展开特殊子流程。';
  if (type === 'computedGrade') return '该节点由隐藏强度算法直接判定等级，没有随机选项。';
  return '该节点没有可枚举选项，或仅作为流程容器。';
}

/**
 * The index counts within the group, so the option codes start afresh in each one.
 */
function buildOptionGroup(ref: FlowReviewRef, group: ReviewOptionGroup): Markup {
  return html`<p><b>${group.label}</b> <small>${group.why}</small></p>
    <ol class="review-options">${group.options.map((option, index) => buildFlowOptionMarkup(ref, group, option, index))}</ol>`;
}

/**
 * The code is built from the group's own wheel id where it has one, since a group need not name
 * the same wheel as the node; otherwise the node's id is used.
 */
function buildFlowOptionMarkup(
  ref: FlowReviewRef,
  group: ReviewOptionGroup,
  option: ReviewOption,
  index: number,
): Markup {
  // Worked out once and then laid over a copy of the option, so the notes are derived from the
  // same wording that is shown and the configured option keeps its own text.
  const text = getReviewOptionText(ref, option);
  return html`<li>
    <p><small>${formatReviewOptionCode(group.wheelId || ref.wheelId, index)}</small> <b>${text}</b> <small>权重 ${trimWeight(parseWeight(option.weight))}</small></p>
    <ul class="route-notes">${describeFlowReviewOptionRoute(ref, { ...option, text }).map(buildRouteNote)}</ul>
  </li>`;
}

/**
 * The tone is used as the class name just as it is, so a new tone needs a style rule of the same
 * name to look different.
 */
function buildRouteNote({ kind, text, tone }: RouteNote): Markup {
  return html`<li class="${tone}"><b>${kind}</b> ${text}</li>`;
}
