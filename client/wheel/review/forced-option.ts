// Lets a tester name the option that the next draw of the current task must bring.
import { getForceableOptions } from '../../../game/life-wheel/odds/draw.ts';
import type { CurrentTask } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { formatWeightDebug } from '../page/disc/wheel-svg.ts';
import { renderDebugEntryEditor } from './entry-editor.ts';

/**
 * Fills the list from which a tester picks the result of the next draw, and passes the same task
 * on to the entry editor. The options come from `getForceableOptions`, the choice to draw by
 * weight stands above them with an empty value, and a hint below tells how far the choice reaches.
 */
export function renderDebugForceControl(task: CurrentTask | null): void {
  renderDebugEntryEditor(task);
  // Outside debug mode the list is empty, and that alone hides the panel on the next line.
  const options = state.debugMode ? getForceableOptions(task) : [];
  if (els.debugForcePanel) els.debugForcePanel.hidden = options.length === 0;
  show(
    els.debugForcedOptionSelect,
    html`<option value="">按权重随机</option>${options.map((option) => {
      const weight = 'baseWeight' in option ? formatWeightDebug(option) : '选择项';
      const isImpossible = option.weight <= 0;
      return html`<option value="${option.index}" ${isImpossible && 'disabled'}>${option.text}（${weight}）</option>`;
    })}`,
  );
  if (!els.debugForcedOptionHint) return;
  const reach =
    task?.type === 'multiDraw' ? '多抽池会先抽指定项，后续次数继续按权重抽取。' : '只影响当前这一次抽取。';
  // Goes with the list above, where an option of weight 0 or less is still shown but cannot be
  // selected.
  els.debugForcedOptionHint.textContent = `${reach} 权重为 0 的选项不能强制抽出。`;
}
