// The panel that holds the life after a draw until the player has written what the character does now. While they
// write, it shows how the strategy is understood.
import { buildLocalAiFreeInfluence, type Unread } from '../../../../game/ai/life/local-influence.ts';
import { recordOf } from '../../../../game/base/json.ts';
import { toNumber } from '../../../../game/base/numbers.ts';
import { AI_FREE_MAX_TEXT_LENGTH, AI_FREE_PRESETS } from '../../../../game/life-wheel/constants.ts';
import { normalizeAiFreeText } from '../../../../game/life-wheel/free-action/free-action.ts';
import type { ParsedAiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';
import { lifeWheelPorts } from '../../../../game/life-wheel/ports.ts';
import type { WheelDrawResult } from '../../../../game/life-wheel/result-types.ts';
import {
  confirmAiFreeStrategy,
  shouldWaitForAiFreeStrategy,
} from '../../../../game/life-wheel/run/player-choices.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { AI_FREE_ANALYSIS_DEBOUNCE_MS } from '../../../ai/limits.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { refreshStatus } from '../../../page/status-line.ts';
import { colorForIndex, isDeepColor } from '../line-colors.ts';
import { aiFreeAnalyst } from './free-action-analysis.ts';
import { type AiFreePreviewState, renderAiFreeAnalysisPreview } from './free-action-preview.ts';

/** The panel on the page; every draw that waits brings its own. */
interface AiFreePanel {
  root: HTMLElement;
  controls: HTMLFieldSetElement;
  strategy: HTMLTextAreaElement;
  task: WheelTask;
  /** The drawn result, which no strategy changes. */
  anchorText: string;
  /** The draw for which it waits. */
  token: number;
  /** The strategy that was last asked about. */
  asked: { text: string; answer: Promise<ParsedAiFreeInfluence>; stop: AbortController | null } | null;
  /** Why the last question had no answer. */
  unread?: Unread;
}

/** Shows the panel under the drawn result; false when this draw does not wait for a strategy. */
export function showAiFreePostDrawPanel(
  task: WheelTask,
  result: WheelDrawResult | null,
  token: number,
): boolean {
  const card = document.getElementById('resultCard');
  if (!result || !card || token !== state.spinToken || !shouldWaitForAiFreeStrategy(task, result))
    return false;
  closeAiFreePanel();
  card.insertAdjacentHTML('afterend', buildAiFreeMarkup(result).text);
  const root = document.getElementById('aiFreePanel');
  const controls = root?.querySelector('fieldset');
  const strategy = root?.querySelector('textarea');
  if (!root || !controls || !strategy) return false;
  const anchorText = normalizeAiFreeText(result.text);
  bindAiFreeControl({ root, controls, strategy, task, anchorText, token, asked: null });
  lifeWheelPorts.page.holdDrawButton('等待策略');
  return true;
}

/** A restart or a step back takes the panel away with the whole task; everything else does it here. */
function closeAiFreePanel(): void {
  document.getElementById('aiFreePanel')?.remove();
}

const WHAT_FOLLOWS = '确认后：当前已抽中结果保持不变；行动策略写入记录，并影响后续权重。';
const ONLY_KEPT = 'AI 已关闭：行动策略只写入记录，不解析成倾向。';

function buildAiFreeMarkup({ text, index = 0 }: WheelDrawResult): Markup {
  const color = colorForIndex(index);
  return html`<section id="aiFreePanel" class="strategy ledger enamel" aria-labelledby="aiFreeTitle" tabindex="-1">
    <header>
      <h2 id="aiFreeTitle">行动策略<small>（AI辅助）</small></h2>
      <button type="button" class="link" data-opens-sheet="settings">转盘设置</button>
      <p class="help">已先完成本节点抽取；你的行动策略只影响后续权重。</p>
    </header>
    <fieldset>
      <div class="form one">
        <p class="anchor line ${isDeepColor(color) && 'deep'}" style="--c: ${color}"><span>当前结果（合法主线）</span><b id="aiFreeAnchorText" data-ai-free-anchor-index="${index}">${normalizeAiFreeText(text)}</b></p>
        <p class="help">这是本次已经抽中的正式结果，行动策略不能改写它。</p>
        <label class="field">你的行动策略（影响后续）
          <textarea id="aiFreeText" data-read-while-written rows="3" maxlength="${AI_FREE_MAX_TEXT_LENGTH}" placeholder="例：先观察敌方行动，保护同伴，避免正面冲突，并寻找反击机会。"></textarea>
        </label>
        <p class="help">这段内容会被解析为调查、保护、修炼、保命、强攻等倾向，用于影响后续候选项权重。每次停笔解析一次；默认 AI 模式下，每次都用 AI 积分。</p>
        <h3>快速策略</h3>
        <p class="help">点击后会把对应倾向加入行动策略。</p>
        <p class="presets">${AI_FREE_PRESETS.map(
          ({ id, label }) =>
            html`<button type="button" class="plate" data-ai-free-preset="${id}">${label}</button>`,
        )}</p>
        <div id="aiFreeAnalysisPanel"></div>
        <div class="confirmation">
          <p class="help" id="aiFreeStatus" role="status"></p>
          <button type="button" class="link" id="aiFreeSkipBtn" hidden>不等 AI 解析，直接继续（不影响后续权重）</button>
        </div>
      </div>
      <div class="edge low"><button type="button" id="aiFreeApplyBtn">确认行动策略</button></div>
    </fieldset>
  </section>`;
}

function bindAiFreeControl(panel: AiFreePanel): void {
  panel.strategy.addEventListener('input', () => scheduleAiFreeAnalysisPreview(panel));
  panel.root.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    const preset = AI_FREE_PRESETS.find(({ id }) => id === button?.dataset.aiFreePreset);
    if (preset) applyAiFreePreset(panel, preset.text);
    else if (button?.id === 'aiFreeApplyBtn') void applyAiFreeSelection(panel);
    else if (button?.id === 'aiFreeSkipBtn') void goOnUnread(panel);
  });
  // A restart or a step back takes the panel away, and nobody waits for its answer any more.
  const watch = new MutationObserver(() => {
    if (panel.root.isConnected) return;
    stopAsking(panel);
    watch.disconnect();
  });
  if (panel.root.parentElement) watch.observe(panel.root.parentElement, { childList: true });
  scheduleAiFreeAnalysisPreview(panel);
  // The draw button, which had the keyboard, rests now.
  panel.root.focus({ preventScroll: true });
}

/** The player may go on as long as nothing else took the life over: a restart, a step back, another choice. */
function isWaiting({ root, token }: AiFreePanel): boolean {
  return root.isConnected && state.spinToken === token;
}

const readStrategy = ({ strategy }: AiFreePanel): string => normalizeAiFreeText(strategy.value);

function applyAiFreePreset(panel: AiFreePanel, text: string): void {
  const { strategy } = panel;
  strategy.value = `${readStrategy(panel)} ${text}`.trim().slice(0, AI_FREE_MAX_TEXT_LENGTH);
  strategy.dispatchEvent(new Event('input', { bubbles: true }));
  strategy.focus();
}

// How the strategy is understood

let pause: ReturnType<typeof setTimeout> | undefined;

/** Asks when the player pauses; every keystroke begins the pause anew. With the AI off there is nobody to wait for. */
function scheduleAiFreeAnalysisPreview(panel: AiFreePanel): void {
  clearTimeout(pause);
  const isOff = aiFreeAnalyst.getAiProviderMode() === 'off';
  showStatus(panel, isOff ? ONLY_KEPT : WHAT_FOLLOWS);
  const text = readStrategy(panel);
  if (panel.asked?.text !== text) stopAsking(panel);
  if (!isOff || text === '') showAnalysis(panel, { text }, { status: text === '' ? 'idle' : 'loading' });
  if (text === '') return;
  const wait = isOff || panel.asked?.text === text ? 0 : AI_FREE_ANALYSIS_DEBOUNCE_MS;
  pause = setTimeout(() => refreshAiFreeAnalysisPreview(panel, text), wait);
}

async function refreshAiFreeAnalysisPreview(panel: AiFreePanel, text: string): Promise<void> {
  // An answer about an older text, or for a panel that is gone, tells nothing any more.
  const isStillAsked = (): boolean => isWaiting(panel) && readStrategy(panel) === text;
  try {
    const influence = await requestAnalysis(panel, text);
    if (isStillAsked()) showAnalysis(panel, influence, { status: 'remote' });
  } catch (error) {
    if (isStillAsked()) showFailure(panel, error);
  }
}

/** Asks once for each strategy, and again only after a failure. */
async function requestAnalysis(panel: AiFreePanel, text: string): Promise<ParsedAiFreeInfluence> {
  const { task, anchorText } = panel;
  if (panel.asked?.text !== text) {
    const stop = new AbortController();
    const answer = aiFreeAnalyst.requestAiFreeInfluenceForTask(task, text, anchorText, stop.signal);
    panel.asked = { text, answer, stop };
  }
  const { asked } = panel;
  try {
    const influence = await asked.answer;
    asked.stop = null;
    return influence;
  } catch (error) {
    if (panel.asked === asked) panel.asked = null;
    throw error;
  }
}

/** An answer that is still on its way would be paid for nothing. One that has come is kept. */
function stopAsking(panel: AiFreePanel): void {
  if (!panel.asked?.stop) return;
  panel.asked.stop.abort();
  panel.asked = null;
}

function showAnalysis(
  { root }: AiFreePanel,
  influence: Partial<ParsedAiFreeInfluence>,
  meta: AiFreePreviewState,
): void {
  show(root.querySelector('#aiFreeAnalysisPanel'), renderAiFreeAnalysisPreview(influence, meta));
  root.querySelector('#aiFreeSkipBtn')?.toggleAttribute('hidden', meta.status !== 'error');
}

function showFailure(panel: AiFreePanel, error: unknown): string {
  const message = aiFreeAnalyst.buildAiFreeAnalysisFailureMessage(error);
  const status = toNumber(recordOf(recordOf(error).cause).status);
  panel.unread = { mode: aiFreeAnalyst.getAiProviderMode(), failure: message, status };
  showAnalysis(panel, { text: readStrategy(panel) }, { status: 'error', message });
  return message;
}

// Going on

async function applyAiFreeSelection(panel: AiFreePanel): Promise<void> {
  const { controls, strategy, task } = panel;
  const text = readStrategy(panel);
  if (!isWaiting(panel)) return;
  if (text === '') {
    showStatus(panel, '先写一段行动策略，或点击快速策略按钮。', true);
    strategy.focus();
    return;
  }
  clearTimeout(pause);
  controls.disabled = true;
  showStatus(panel, '正在请求远端 AI 解析行动策略，本次确认会使用该解析结果。');
  const influence = await requestAnalysis(panel, text).catch((error) => {
    showStatus(panel, showFailure(panel, error), true);
    controls.disabled = false;
    // While it rested, the button lost the keyboard.
    if (document.activeElement === document.body)
      panel.root.querySelector<HTMLElement>('#aiFreeApplyBtn')?.focus();
  });
  if (!influence || !isWaiting(panel)) return;
  closeAiFreePanel();
  await confirmAiFreeStrategy(task, text, influence);
}

/** Where no model answers the life goes on all the same. */
async function goOnUnread(panel: AiFreePanel): Promise<void> {
  const { task, anchorText, unread } = panel;
  const text = readStrategy(panel);
  if (!isWaiting(panel)) return;
  closeAiFreePanel();
  await confirmAiFreeStrategy(task, text, buildLocalAiFreeInfluence(task, text, anchorText, unread));
}

function showStatus({ root }: AiFreePanel, text: string, isError = false): void {
  refreshStatus(root.querySelector('#aiFreeStatus'), text, isError);
}
