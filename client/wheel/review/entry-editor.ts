// Adds, changes and deletes the entries of the current wheel or choice for as long as the page is open. The
// shipped wheels are never written.
import { roundTo } from '../../../game/base/numbers.ts';
import { normalizeText } from '../../../game/base/text.ts';
import { parseWeight } from '../../../game/life-wheel/odds/weighted-pick.ts';
import { lifeWheelPorts } from '../../../game/life-wheel/ports.ts';
import { abandonDraw } from '../../../game/life-wheel/run/run.ts';
import type { CurrentTask, WheelOption } from '../../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { setValue } from '../../page/writes.ts';

const TEXT_LIMIT = 220;
const PREVIEW_LENGTH = 48;

export interface DebugEntryTarget {
  kind: 'choice' | 'wheel';
  label: string;
  /** The very list from which the game draws. */
  items: WheelOption[];
}

export function renderDebugEntryEditor(task: CurrentTask | null = state.currentTask): void {
  const target = getDebugEditableEntryTarget(task);
  if (els.debugEntryPanel) els.debugEntryPanel.hidden = !target;
  if (!target) return;
  const kept = findSelected(target) ? selectedValue() : '';
  show(
    els.debugEntrySelect,
    html`<option value="">新建词条</option>${target.items.map(
      ({ text }, index) =>
        html`<option value="${index}">${index + 1}. ${text.slice(0, PREVIEW_LENGTH)}</option>`,
    )}`,
  );
  selectEntry(kept);
  setDebugEntryStatus(`${target.label}；运行态编辑，不写回原始 JSON。`);
}

function getDebugEditableEntryTarget(task: CurrentTask | null = state.currentTask): DebugEntryTarget | null {
  if (!state.debugMode || !task) return null;
  if (task.type === 'choice' && task.options)
    return { kind: 'choice', label: task.title || '当前选择项', items: editable(task.options) };
  if (task.type !== 'wheel' && task.type !== 'multiDraw') return null;
  const wheel = getTaskWheel(task);
  if (!wheel) return null;
  const title = wheel.title || task.title || '当前转盘';
  return { kind: 'wheel', label: `W${wheel.dbId} ${title}`, items: editable(wheel.items) };
}

/** To the rules, wheels are something to read; this editor is the one place that may change them. */
const editable = (items: readonly WheelOption[]): WheelOption[] => items as WheelOption[];

export function loadDebugEntryEditorSelection(): void {
  const target = getDebugEditableEntryTarget();
  if (!target) return;
  const entry = findSelected(target);
  setValue(els.debugEntryText, entry?.text ?? '');
  setValue(els.debugEntryWeight, String(parseWeight(entry?.weight)));
  for (const button of [els.debugEntrySaveBtn, els.debugEntryDeleteBtn]) if (button) button.disabled = !entry;
}

export function addDebugEntry(): void {
  const target = getChangeableTarget();
  const draft = target && readDebugEntryDraft();
  if (!draft) return;
  target.items.push(draft);
  refreshAfterChange(target.items.length - 1, '已新增调试词条。');
}

export function saveDebugEntry(): void {
  const target = getChangeableTarget();
  const entry = target && findSelected(target);
  const draft = entry && readDebugEntryDraft();
  if (!draft) return;
  const index = target.items.indexOf(entry);
  target.items[index] = { ...entry, ...draft };
  refreshAfterChange(index, '已保存调试词条。');
}

export function deleteDebugEntry(): void {
  const target = getChangeableTarget();
  const entry = target && findSelected(target);
  if (!entry) return;
  const index = target.items.indexOf(entry);
  target.items.splice(index, 1);
  refreshAfterChange(Math.min(index, target.items.length - 1), '已删除调试词条。');
}

/** The two fields as an entry; null, with a word to the tester, when there is no text. */
function readDebugEntryDraft(): { text: string; weight: number } | null {
  const text = normalizeText(els.debugEntryText?.value);
  if (!text) {
    setDebugEntryStatus('词条文本不能为空。', true);
    els.debugEntryText?.focus();
    return null;
  }
  const weight = roundTo(parseWeight(els.debugEntryWeight?.value), 3);
  return { text: text.slice(0, TEXT_LIMIT), weight };
}

function setDebugEntryStatus(message: string, isError = false): void {
  writeStatus(els.debugEntryStatus, message, isError);
}

/** A wheel that turns keeps its entries. */
const getChangeableTarget = (): DebugEntryTarget | null =>
  state.isSpinning ? null : getDebugEditableEntryTarget();

const selectedValue = (): string => els.debugEntrySelect?.value ?? '';

function findSelected({ items }: DebugEntryTarget): WheelOption | undefined {
  return selectedValue() === '' ? undefined : items[Number(selectedValue())];
}

function selectEntry(value: string): void {
  setValue(els.debugEntrySelect, value);
  loadDebugEntryEditorSelection();
}

/** A result drawn from the old entries no longer counts: the task is shown again, ready for a new draw. */
function refreshAfterChange(index: number, message: string): void {
  abandonDraw();
  lifeWheelPorts.page.renderAll();
  selectEntry(index < 0 ? '' : String(index));
  setDebugEntryStatus(message);
}
