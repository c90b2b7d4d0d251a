// The life told so far, as a printed timetable: the minute, the question, the answer. The debug mode adds what was
// passed over, why, and the way back to each step.
import { countSelectableOptions } from '../../../../game/life-wheel/result-snapshots.ts';
import type { WheelRecord } from '../../../../game/life-wheel/result-types.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { say } from './said.ts';
import { formatTime, getVisibleRecords, isRare, type Stop, toStops } from './stops.ts';

const QUARTER = 15;

/**
 * The badge counts only records that were not skipped, in debug mode too, so it can be lower than
 * the number of rows in the log.
 */
export function renderResults(): void {
  const count = getVisibleRecords().length;
  const badge = document.getElementById('resultCount');
  if (badge) badge.textContent = count > 0 ? String(count) : '';

  // Skipped records take no minute of their own, so a visible result shows the same time with
  // debug mode on or off.
  const stops = toStops(state.debugMode ? state.records : getVisibleRecords());
  // Times never fall from one stop to the next, and a Set keeps the order of insertion, so the
  // quarters come out ascending and none is empty.
  const quarters = [...new Set(stops.map(toQuarter))];
  show(
    els.resultLog,
    stops.length > 0
      ? html`${quarters.map((quarter) => renderQuarter(quarter, stops))}`
      : html`<p class="empty">还没有记录。</p>`,
  );
}

/**
 * Rounds down to the start of the quarter: 20:29 is minute 1229, 1229 % 15 is 14, which gives
 * 1215, or 20:15. The count runs on past midnight, so equal clock times on different days stay
 * apart.
 */
const toQuarter = ({ time }: Stop): number => time - (time % QUARTER);

function renderQuarter(quarter: number, stops: readonly Stop[]): Markup {
  return html`<h2 class="quarter"><time>${formatTime(quarter)}</time></h2>
    <ol class="log">${stops.filter((stop) => toQuarter(stop) === quarter).map(renderStop)}</ol>`;
}

function renderStop(stop: Stop): Markup {
  const { record, time, color, isDeep } = stop;
  // The deep mark goes only with a rare stop, whose row is filled with the colour; a chance of
  // exactly 0.08 gets neither mark.
  const marks = [record.skipped && 'skipped', isRare(stop) && 'line', isRare(stop) && isDeep && 'deep'];
  // The row shows just the minute, "17" of "20:17", since the heading above gives the hour.
  return html`<li class="log-row ${marks.filter(Boolean).join(' ')}" style="--c: ${color}">
    <time>${formatTime(time).slice(-2)}</time>
    <div><p>${record.title}${state.debugMode && html` · ${record.stage || '流程'}`}</p>
      <b class="said">${say(record.result)}</b>
      ${describe(record).map((line) => html`<p>${line}</p>`)}
      ${renderBacktrack(record)}
    </div>
  </li>`;
}

/** What stands under an answer, where it applies. */
function describe(record: WheelRecord): string[] {
  const { selectionMode, aiFreeInteraction: action, result, optionEffects, why, optionsSnapshot } = record;
  const tags = optionEffects?.resultTags ?? [];
  // A condition that fails leaves false, undefined or an empty string in the list; the filter at
  // the end drops these, so the order here is the order on the page.
  const lines = [
    selectionMode === 'aiFree' && `合法主线结果：${action?.anchorText || result}`,
    action?.text && `行动策略：${action.text}`,
    action?.summary && `后续倾向：${action.summary}`,
    selectionMode === 'halfCustom' && '半自定义自选',
  ];
  if (state.debugMode)
    lines.push(
      tags.length > 0 && `结果标签：${tags.join('、')}`,
      why,
      optionsSnapshot &&
        `候选选项 ${optionsSnapshot.options.length} 个；可抽 ${countSelectableOptions(optionsSnapshot)} 个`,
    );
  return lines.filter((line): line is string => typeof line === 'string' && line !== '');
}

function renderBacktrack({ id, skipped }: WheelRecord): Markup | false {
  // The snapshots are searched last, so outside debug mode no row scans them.
  const canGoBack = state.debugMode && !skipped && hasBacktrackSnapshot(id);
  return (
    canGoBack &&
    html`<button type="button" class="plate backtrack-btn" data-backtrack-id="${id}">回溯到此步</button>`
  );
}

function hasBacktrackSnapshot(recordId: number): boolean {
  return state.backtrackSnapshots.some((entry) => entry.recordId === recordId);
}
