// The route graph as a picture in a viewport that can be zoomed and moved around.
import type {
  FlowGraph,
  FlowGraphBand,
  FlowGraphEdge,
  FlowGraphNode,
  FlowGraphOption,
} from '../../../game/review/flow-graph.ts';
import { buildFlowGraphData } from '../../../game/review/flow-graph-layout.ts';
import { formatReviewWheelId } from '../../../game/review/option-groups.ts';
import { buildMainFlowReviewRefs, type FlowReviewRef } from '../../../game/review/references.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import {
  bindFlowGraphDragPan,
  bindFlowGraphKeyboardPan,
  captureFlowGraphViewportAnchor,
  keepFlowGraphViewport,
  moveFlowGraphViewport,
  restoreFlowGraphViewport,
  setFlowGraphViewport,
} from './flow-graph-viewport.ts';
import { buildFlowSummary } from './flow-tree.ts';

/**
 * Draws the main flow as one SVG of bands, edges, nodes and options, under a toolbar for zooming
 * and moving. The markup is written first and the controls are bound afterwards, because the
 * listeners go on elements that must already be in the page. Zooming lays nothing out again: the
 * chosen level goes into `state.flowReviewZoom` and is applied to the picture that is already
 * there, so a later render starts from the same level. The position of the viewport is left to
 * flow-graph-viewport.ts, which is called before and after each change of scale.
 */
const ZOOM_LEVELS = [0.08, 0.12, 0.2, 0.45, 0.72, 0.9, 1.1];
/** Below this nobody can read a node's name: the picture is a map, with the names of its regions. */
const READABLE_ZOOM = 0.3;
/** From one name of a row to the next, in graph units. */
const NAME_DISTANCE = 690;

/**
 * Direction, face of the button, spoken name. The direction travels through `data-graph-move` to
 * `moveFlowGraphViewport` unchanged, so it must be a word which that function knows.
 */
const MOVES = [
  ['left', '←', '向左移动'],
  ['up', '↑', '向上移动'],
  ['down', '↓', '向下移动'],
  ['right', '→', '向右移动'],
] as const;

export function renderFlowGraph(): void {
  if (!state.flow) return;
  const mainNodes = buildMainFlowReviewRefs();
  show(
    els.flowGraph,
    html`${buildFlowSummary(mainNodes)}
    <section class="flow-graph">
      <h2>路线图谱总览</h2>
      <div role="toolbar" aria-label="路线图谱控制">
        <div role="group" aria-label="缩放">${ZOOM_LEVELS.map(
          (zoom) =>
            html`<button type="button" class="plate" data-graph-zoom="${zoom}">${Math.round(zoom * 100)}%</button>`,
        )}</div>
        <div role="group" aria-label="视角移动">
          ${MOVES.map(([direction, arrow, name]) => html`<button type="button" class="plate" data-graph-move="${direction}" aria-label="${name}">${arrow}</button>`)}
          <button type="button" class="plate" data-graph-view="origin">左上</button>
          <button type="button" class="plate" data-graph-view="center">居中</button>
        </div>
      </div>
      ${buildFlowGraphMarkup(mainNodes)}
    </section>`,
  );
  bindFlowGraphControls();
}

/**
 * SVG paints in document order: bands lie at the bottom, edges above them, and the boxes cover
 * whatever line runs beneath. The inner div is the frame that `showZoom` sizes, and the svg keeps
 * its width and height in graph units for `showZoom` to read.
 */
function buildFlowGraphMarkup(mainNodes: readonly FlowReviewRef[]): Markup {
  const graph = buildFlowGraphData(mainNodes);
  return html`<div class="flow-graph-viewport" tabindex="0" role="region" aria-label="流程路线图谱"><div>
    <svg width="${graph.width}" height="${graph.height}" role="img" aria-label="流程路线图谱总览">
      <defs>${buildArrowhead('flowGraphArrow', 5)}${buildArrowhead('flowGraphArrowMuted', 4)}</defs>
      ${graph.bands.map((band) => renderFlowGraphBand(band, graph.width))}
      ${graph.edges.map((edge) => renderFlowGraphEdge(edge, graph))}
      ${graph.nodes.map(renderFlowGraphNode)}
      ${graph.options.map(renderFlowGraphOption)}
    </svg>
  </div></div>`;
}

/**
 * The tip is at x = 10 but the line ends at `refX` 8, so the head reaches a fifth of its size past
 * the end of the line.
 */
function buildArrowhead(id: string, size: number): Markup {
  return html`<marker id="${id}" viewBox="0 0 10 10" refX="8" refY="5" markerWidth="${size}" markerHeight="${size}" orient="auto-start-reverse"><path d="M0 0 10 5 0 10z" /></marker>`;
}

/** A long road carries its name more than once, so that nobody is lost in the middle of it. */
function renderFlowGraphBand({ y, height, title }: FlowGraphBand, width: number): Markup {
  // The first title stands at x = 48 and is not counted here. A width of 2000 gives floor(2000 /
  // 690) = 2 more, at 738 and 1428; a width below 690 gives none.
  const copies = Array.from({ length: Math.floor(width / NAME_DISTANCE) }, (_, index) => index + 1);
  return html`<g class="band">
    <rect x="32" y="${y}" width="${Math.max(0, width - 64)}" height="${height}" />
    <text x="48" y="${y + 24}">${title}</text>
    ${copies.map((copy) => html`<text class="again" x="${48 + copy * NAME_DISTANCE}" y="${y + 24}">${title}</text>`)}
  </g>`;
}

/**
 * The box shows the clipped title, and the tooltip keeps the full one with its condition. Clipping
 * comes first because the font size is worked out from the text that is really drawn.
 */
function renderFlowGraphNode({ x, y, w, h, kind, ref }: FlowGraphNode): Markup {
  const title = clipReviewGraphText(ref.title, kind === 'period' ? 8 : 13);
  const tooltip = ref.condition ? `${ref.title}\n条件：${ref.condition}` : ref.title;
  return html`<g class="node ${kind}" transform="translate(${x} ${y})"><title>${tooltip}</title>
    <rect width="${w}" height="${h}" rx="6" />
    <text x="10" y="21" font-size="${fitText(title, w - 18, 17)}">${title}</text>
    <text class="meta" x="10" y="39">${formatReviewWheelId(ref.wheelId) || ref.type}</text>
  </g>`;
}

function renderFlowGraphOption({ x, y, w, h, text, code, muted }: FlowGraphOption): Markup {
  const name = clipReviewGraphText(text, w < 130 ? 8 : 12);
  return html`<g class="option ${muted && 'muted'}" transform="translate(${x} ${y})"><title>${code} ${text}</title>
    <rect width="${w}" height="${h}" rx="4" />
    <text x="6" y="13" font-size="${fitText(name, w - 10, 13)}">${name}</text>
  </g>`;
}

/** The size at which the text fills the width, so that short names can still be read from farther away. */
function fitText(text: string, width: number, largest: number): number {
  // Counts each character as wide as the font size, which suits Chinese text. In a width of 182,
  // 13 characters get size 14, while 8 would get 22.7 and are held at a largest size of 17. Empty
  // text divides by zero, and the infinite result is held at the largest size too.
  return Math.min(largest, Math.floor((width / text.length) * 10) / 10);
}

/** From the middle of the right side of one box to the middle of the left side of the other. */
function renderFlowGraphEdge({ from, to, kind }: FlowGraphEdge, graph: FlowGraph): Markup | false {
  // An edge may start or end at a node or at an option, so both maps are asked, nodes first. If
  // either end is in neither map, the edge is left out.
  const source = graph.nodeById.get(from) ?? graph.optionById.get(from);
  const target = graph.nodeById.get(to) ?? graph.optionById.get(to);
  if (!source || !target) return false;
  const start = { x: source.x + source.w, y: source.y + source.h / 2 };
  const end = { x: target.x, y: target.y + target.h / 2 };
  // How far the control points stand off sideways, so that the curve leaves and arrives level.
  // Ends 300 apart get 126; ends 50 apart would get 21 and are raised to 38, which keeps a visible
  // bend between boxes that are almost above each other.
  const reach = Math.max(38, 0.42 * Math.abs(end.x - start.x));
  const path = `M${start.x} ${start.y}C${start.x + reach} ${start.y} ${end.x - reach} ${end.y} ${end.x} ${end.y}`;
  return html`<path class="edge ${kind}" d="${path}" />`;
}

/**
 * Whitespace goes before the count, and the ellipsis counts towards the limit: with a limit of 8,
 * eight characters stay whole and nine become seven and "…".
 */
function clipReviewGraphText(value: string, maxLength: number): string {
  const text = value.replace(/\s+/g, '');
  return text.length > maxLength ? `${text.slice(0, maxLength - 1)}…` : text;
}

function bindFlowGraphControls(): void {
  const viewport = els.flowGraph?.querySelector<HTMLElement>('.flow-graph-viewport');
  if (!viewport) return;
  bindFlowGraphDragPan(viewport);
  bindFlowGraphKeyboardPan(viewport);
  for (const button of els.flowGraph?.querySelectorAll<HTMLElement>('[role="toolbar"] button') ?? []) {
    // A toolbar button carries just one of these three attributes, and that decides what its click
    // does. Zoom is the last case, and `zoomTo` ignores a value that is not a number.
    const { graphZoom, graphMove, graphView } = button.dataset;
    button.addEventListener('click', () => {
      if (graphMove) moveFlowGraphViewport(graphMove);
      else if (graphView) setFlowGraphViewport(graphView);
      else zoomTo(Number(graphZoom), viewport);
    });
  }
  // The new picture has no scale yet. The frame gets its size here, before the viewport is handed
  // to `keepFlowGraphViewport`.
  showZoom();
  keepFlowGraphViewport(viewport);
}

function zoomTo(zoom: number, viewport: HTMLElement): void {
  if (!Number.isFinite(zoom)) return;
  // The anchor has to be taken while the old scale still applies; after `showZoom` it would be
  // measured on the changed picture. It waits in the state until `restoreFlowGraphViewport` is
  // called at the new scale.
  state.flowGraphViewportAnchor = captureFlowGraphViewportAnchor(viewport);
  state.flowReviewZoom = zoom;
  showZoom();
  restoreFlowGraphViewport(viewport);
}

/**
 * The picture is laid out once in graph units and then only scaled: to measure its thousand names anew for every
 * zoom would hold a phone up for a second.
 */
function showZoom(): void {
  // With no level chosen yet, the picture starts at the smallest step, as a map.
  const zoom = state.flowReviewZoom || 0.08;
  for (const button of els.flowGraph?.querySelectorAll<HTMLElement>('[data-graph-zoom]') ?? []) {
    // The closest two levels are 0.04 apart, so this tolerance can mark one button at most.
    const isCurrent = Math.abs(Number(button.dataset.graphZoom) - zoom) < 0.01;
    button.setAttribute('aria-pressed', String(isCurrent));
  }
  const picture = els.flowGraph?.querySelector<SVGElement>('.flow-graph-viewport svg');
  const frame = picture?.parentElement;
  if (!picture || !frame) return;
  // A CSS transform does not change the room an element takes up, so the frame must be given the
  // scaled size itself: 3000 units at 0.2 make 600px. The svg's own attributes stay untouched, so
  // one zoom does not build on the last.
  frame.style.width = `${Math.round(Number(picture.getAttribute('width')) * zoom)}px`;
  frame.style.height = `${Math.round(Number(picture.getAttribute('height')) * zoom)}px`;
  picture.style.transform = `scale(${zoom})`;
  // Among the levels of the toolbar this is on for 0.08, 0.12 and 0.2, and off from 0.45 upwards.
  picture.classList.toggle('overview', zoom < READABLE_ZOOM);
  picture.style.setProperty('--zoom', String(zoom));
}
