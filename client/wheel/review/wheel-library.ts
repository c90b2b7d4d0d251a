// Every wheel of the loaded data with all its entries, and whether a life can reach it.

import { parseWeight } from '../../../game/life-wheel/odds/weighted-pick.ts';
import { normalizeOptionText } from '../../../game/life-wheel/story/option-effects.ts';
import type { WheelDefinition } from '../../../game/life-wheel/types.ts';
import { getConfiguredWheelIds } from '../../../game/review/configured-wheels.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { trimWeight } from '../page/disc/wheel-svg.ts';

/**
 * Lists the loaded wheels as cards with all their entries, and counts how many belong to the
 * configured flow. One set of configured ids decides both the count and the mark on each card, so
 * the two agree. Without loaded data the list is empty and the count reads 0/0.
 */
const GRADE_WHEEL_ID = 142;

export function renderWheelLibrary(): void {
  const configured = getConfiguredWheelIds();
  // A set does not convert what it is asked for: 142 and "142" are different members, hence the
  // string.
  const isConfigured = ({ dbId }: WheelDefinition): boolean => configured.has(String(dbId));
  // `sort` works in place, so a copy is sorted and the loaded data keeps its order. The ids are
  // compared as numbers, which puts 9 before 10.
  const wheels = [...(state.wheels?.wheels ?? [])].sort(
    (left, right) => Number(left.dbId) - Number(right.dbId),
  );
  show(
    els.librarySummary,
    html`<b>${wheels.filter(isConfigured).length}/${wheels.length}</b> 个原始转盘已接入流程配置；全部转盘和选项在此完整保留。`,
  );
  show(els.wheelLibrary, html`${wheels.map((wheel) => buildWheelCard(wheel, isConfigured(wheel)))}`);
}

function buildWheelCard(wheel: WheelDefinition, isConfigured: boolean): Markup {
  // `normalizeOptionText` expects a task, and no draw is going on here, so it gets one with
  // nothing but a node id: `grade` for wheel 142, empty for the others.
  const task = { nodeId: Number(wheel.dbId) === GRADE_WHEEL_ID ? 'grade' : '' };
  return html`<article class="library-wheel ${!isConfigured && 'unreached'}">
    <h2>${wheel.title}</h2>
    <p>${isConfigured ? '已接入' : '待定触发'}</p>
    <ol>${wheel.items.map(
      ({ text, weight }) =>
        html`<li>${normalizeOptionText(task, text)}${
          state.debugMode && html` <small>权重 ${trimWeight(parseWeight(weight))}</small>`
        }</li>`,
    )}</ol>
  </article>`;
}
