// 特殊效果编辑器: one effect at a time, put together from a tool, its fields and up to two conditions.
import {
  CONDITION_SOURCE_LABELS,
  OPERATOR_LABELS,
  TARGET_LABELS,
  TRIGGER_LABELS,
} from '../../../game/authoring/character/labels.ts';
import {
  EFFECT_TOOL_DEFINITIONS,
  type EffectToolDefinition,
  type EffectToolField,
  findEffectTool,
} from '../../../game/authoring/character/tools.ts';
import {
  EFFECT_TEXT_FIELD_LENGTH,
  type EffectFields,
  findNamedId,
  offerId,
  offerTimings,
  readCustomDuelAtomicEffectForm,
  toEffectFields,
  toParamFields,
  withOwnTimer,
} from '../../../game/authoring/hand-card/effect-form.ts';
import { listIdleOptions } from '../../../game/authoring/hand-card/idle-options.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { setValue } from '../../page/writes.ts';
import { unfold } from '../status-line.ts';
import {
  editedEffect,
  effectChain,
  listKnownEffects,
  nextEffectId,
  renderCustomDuelAtomicEffectList,
  setEffectChain,
} from './chain.ts';
import { options } from './controls.ts';
import { bringIntoSight, updateCustomDuelHandStatus } from './status.ts';

/** Filled once: the tools and their words never change. */
export function populateCustomDuelAtomicEffectTools(): void {
  // A select that already has options is left alone, so calling this again does not reset what was
  // chosen. If the select is absent, the count is undefined and nothing is filled.
  if (els.duelCustomEffectTool?.childElementCount === 0) {
    show(
      els.duelCustomEffectTool,
      options(EFFECT_TOOL_DEFINITIONS.map(({ id, label }) => [id, `${label}（${id}）`])),
    );
    show(els.duelCustomEffectTarget, options(Object.entries(TARGET_LABELS)));
    for (const { source, operator, none } of conditionRows()) {
      // The empty value stands for no condition. resetEffectEditor and editCustomDuelAtomicEffect
      // choose it to clear a row.
      show(source, options([['', none], ...Object.entries(CONDITION_SOURCE_LABELS)]));
      show(operator, options(Object.entries(OPERATOR_LABELS)));
    }
  }
  // Must follow the filling above, because the fields drawn depend on the tool that is selected.
  renderCustomDuelAtomicEffectFields();
  renderCustomDuelAtomicEffectList();
}

/** With the tool's defaults, or with the values of an entry that is opened. */
export function renderCustomDuelAtomicEffectFields(opened?: EffectFields): void {
  const tool = selectedTool();
  if (!tool) {
    show(els.duelCustomEffectFields, html`<p class="help whole">原子效果定义尚未加载。</p>`);
    return;
  }
  // Comes before tellIdleOptions at the end, which reads the timing along with the other controls.
  syncCustomDuelAtomicTimingOptions(tool, opened?.timing);
  // Replaces the fields of the previous tool, and with them the line for idle options, which is
  // empty until tellIdleOptions fills it.
  show(
    els.duelCustomEffectFields,
    html`<p class="help whole">${tool.help}</p>
      <p class="help whole" id="duelCustomEffectIdleOptions" role="status"></p>${tool.fields.map(fieldControl)}`,
  );
  const params = opened?.params ?? toParamFields(tool);
  for (const [key, control] of paramControls()) {
    // A box is ticked only for a real true; a text such as "true" leaves it empty. The other
    // controls take their value as text.
    if (isCheckbox(control)) control.checked = params[key] === true;
    else control.value = String(params[key]);
  }
  // The starting point for followTypedName. Without it, the name just filled in would count as
  // newly typed and could change the id of an opened entry.
  typedName = String(params.label ?? params.name);
  tellIdleOptions();
}

/** While the options are chosen, and not only once the effect is made. */
export function tellIdleOptions(): void {
  // This reading is thrown away after the remarks are drawn, so a fixed id will do. A form that
  // cannot be read yet simply shows no remarks; the error is reported only when the player adds
  // the effect.
  const read = readCustomDuelAtomicEffectForm(readEffectControls(), 'draft', editedEffect());
  const remarks = read.ok ? listIdleOptions(read.value) : [];
  show(
    document.getElementById('duelCustomEffectIdleOptions'),
    html`${remarks.map((remark) => html`<strong>${remark}。</strong> `)}`,
  );
}

export function addCustomDuelAtomicEffect(): void {
  // Held before the chain changes, since it decides between saving and adding, and the message
  // after setEffectChain still needs to know which it was.
  const edited = editedEffect();
  const read = readCustomDuelAtomicEffectForm(
    readEffectControls(),
    nextEffectId(),
    edited,
    listKnownEffects(),
  );
  if (read.ok) {
    const chain = effectChain();
    // A saved effect takes its entry's place in the chain, found by object identity. The old
    // object is then gone from the chain, so setEffectChain finds it at -1 and the edit ends. A
    // new effect goes to the end, after withOwnTimer has compared it with the effects known so
    // far.
    setEffectChain(
      edited
        ? chain.map((effect) => (effect === edited ? read.value : effect))
        : [...chain, withOwnTimer(read.value, listKnownEffects())],
    );
    updateCustomDuelHandStatus(`${edited ? '已保存' : '已加入'}原子效果：${selectedTool()?.label}`);
  } else updateCustomDuelHandStatus(read.issue.message, true);
  bringIntoSight(els.duelCustomHandStatus);
}

export function editCustomDuelAtomicEffect(index: number): void {
  const effect = effectChain()[index];
  const toolSelect = els.duelCustomEffectTool;
  if (!effect || !toolSelect) return;
  const fields = toEffectFields(effect);
  // Set before the fields are drawn, because tellIdleOptions asks editedEffect which entry is
  // open.
  state.customDuelEffectEditIndex = index;
  // The tool has to be chosen first: the fields, the timings and the parameters are all looked up
  // from this select.
  toolSelect.value = fields.tool;
  setValue(els.duelCustomEffectTarget, fields.target);
  renderCustomDuelAtomicEffectFields(fields);
  // Entry 0 fills the first row and entry 1 the second. An effect with a single condition empties
  // the second row, so nothing stays from the one opened before.
  for (const [place, row] of conditionRows().entries())
    for (const part of ['source', 'operator', 'threshold'] as const)
      setValue(row[part], fields.conditions[place]?.[part] ?? '');
  // Drawn again so that the button under the editor says it will save, not add.
  renderCustomDuelAtomicEffectList();
  // Comes before the focus, which a control inside a closed section cannot take.
  unfold(toolSelect);
  toolSelect.focus();
}

/** For the next card, which must not inherit whom the last one met, or when. */
export function resetEffectEditor(): void {
  setValue(els.duelCustomEffectTarget, 'self');
  // Only a proposal: drawing the fields passes it to offerTimings, which settles what the selected
  // tool gets.
  setValue(els.duelCustomEffectTiming, 'post-damage');
  for (const { source } of conditionRows()) setValue(source, '');
  renderCustomDuelAtomicEffectFields();
}

/** While the name of a counter, a status or a timer is typed, its id follows. */
export function followTypedName(): void {
  const tool = selectedTool();
  const keys = tool && findNamedId(tool);
  const [name, id] = [keys?.name, keys?.id].map((key) => paramControls().get(key ?? ''));
  // Leaves when the tool has no pair of name and id, or when the name is as it was, so typing in
  // another field does not touch the id.
  if (!tool || !id || !name || name.value === typedName) return;
  // offerId needs the id as it stands and both the old and the new name, so typedName may move on
  // only after this call.
  id.value = offerId(tool, id.value, typedName, name.value);
  typedName = name.value;
}

/** What the name field held when the id last followed it. */
let typedName = '';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const selectedTool = () => findEffectTool(els.duelCustomEffectTool?.value);

/**
 * The order of the rows is the order of the conditions in an effect; reading and opening both
 * match them by place.
 */
const conditionRows = () => [
  {
    none: '无条件',
    source: els.duelCustomEffectConditionSource,
    operator: els.duelCustomEffectConditionOperator,
    threshold: els.duelCustomEffectConditionThreshold,
  },
  {
    none: '不添加第二层',
    source: els.duelCustomEffectConditionSource2,
    operator: els.duelCustomEffectConditionOperator2,
    threshold: els.duelCustomEffectConditionThreshold2,
  },
];

function syncCustomDuelAtomicTimingOptions(tool: EffectToolDefinition, kept?: string): void {
  const select = els.duelCustomEffectTiming;
  if (!select) return;
  // Gets the timing now selected and, for an opened entry, the one it was saved with. Both must be
  // read before the options are replaced, which loses the selection.
  const { timings, chosen } = offerTimings(tool, select.value, kept);
  show(select, options(timings.map((timing) => [timing, TRIGGER_LABELS[timing]])));
  select.value = chosen;
  // With a single timing there is nothing to choose. readEffectControls still gets its value, as a
  // disabled select keeps it.
  select.disabled = timings.length === 1;
  select.title = select.disabled ? '该工具的结算时机由运行规则固定' : '选择该效果的实际结算时机';
}

function fieldControl(field: EffectToolField): Markup {
  // The mark by which paramControls finds the control again. Its key is also the name of the
  // parameter in the effect that is read.
  const param = html`data-custom-atomic-param="${field.key}"`;
  switch (field.type) {
    case 'checkbox':
      return html`<label class="setting whole">${field.label}<input type="checkbox" ${param}></label>`;
    case 'select':
      return html`<label class="field">${field.label}<select ${param}>${options(field.options)}</select></label>`;
    case 'number':
      return html`<label class="field">${field.label}<input type="number" min="${field.min}" max="${field.max}" step="${field.step}" ${param}></label>`;
    case 'text':
      return html`<label class="field">${field.label}<input maxlength="${EFFECT_TEXT_FIELD_LENGTH}" autocomplete="off" ${param}></label>`;
  }
}

/**
 * Takes everything as it stands, numbers as text and boxes as booleans, and leaves the judging to
 * readCustomDuelAtomicEffectForm. Both condition rows are handed over, even when their source is
 * empty.
 */
function readEffectControls(): EffectFields {
  return {
    tool: els.duelCustomEffectTool?.value ?? '',
    timing: els.duelCustomEffectTiming?.value ?? '',
    target: els.duelCustomEffectTarget?.value ?? '',
    params: Object.fromEntries(
      [...paramControls()].map(([key, control]) => [
        key,
        isCheckbox(control) ? control.checked : control.value,
      ]),
    ),
    conditions: conditionRows().map(({ source, operator, threshold }) => ({
      source: source?.value ?? '',
      operator: operator?.value ?? '',
      threshold: threshold?.value ?? '',
    })),
  };
}

/**
 * Looked up afresh on each call, because choosing another tool replaces the controls and a stored
 * map would point at removed ones.
 */
function paramControls(): Map<string, Control> {
  const controls = els.duelCustomEffectFields?.querySelectorAll<Control>('[data-custom-atomic-param]') ?? [];
  return new Map([...controls].map((control) => [control.dataset.customAtomicParam ?? '', control]));
}

const isCheckbox = (control: Control): control is HTMLInputElement => control.type === 'checkbox';
