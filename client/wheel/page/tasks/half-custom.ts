// In a half-custom life the player may choose who the character is: under the wheel lies a list of its options.
import { HALF_CUSTOM_NOTES } from '../../../../game/life-wheel/constants.ts';
import {
  applyHalfCustomSelection,
  canHalfCustomTask,
  getHalfCustomOptions,
} from '../../../../game/life-wheel/run/player-choices.ts';
import type { CurrentTask, WheelDefinition, WheelTask } from '../../../../game/life-wheel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { html, type Markup } from '../../../page/markup.ts';

/** Empty for wheels that are only drawn. */
export function buildHalfCustomMarkup(task: CurrentTask | null, wheel?: WheelDefinition | null): Markup {
  const options = canHalfCustomTask(task) ? getHalfCustomOptions(task, wheel) : [];
  if (!canHalfCustomTask(task) || options.length === 0) return html``;
  const note = HALF_CUSTOM_NOTES[task.nodeId] ?? '仅影响人设记录，不直接改变强度或战斗结果。';
  return html`<fieldset id="halfCustomPanel" class="half-custom">
    <label class="field">半自定义自选
      <select id="halfCustomSelect">${options.map(
        ({ index, text }) => html`<option value="${index}">${text}</option>`,
      )}</select>
    </label>
    <button type="button" class="plate" id="halfCustomApplyBtn">使用此选项</button>
    <p class="help">${note} 也可以直接点击“抽取”按权重随机。</p>
  </fieldset>`;
}

export function bindHalfCustomControl(task: WheelTask): void {
  const panel = document.querySelector<HTMLFieldSetElement>('#halfCustomPanel');
  const list = panel?.querySelector('select');
  panel?.querySelector('button')?.addEventListener('click', async () => {
    panel.disabled = true;
    await applyHalfCustomSelection(task, Number(list?.value));
    // A competition may refuse the choice; then the wheel is still to be answered.
    panel.disabled = state.spinModeSnapshot !== null;
  });
}
