// The current task as the player meets it: a wheel to turn, a choice, the grade to confirm, or the end of the life.
import { chooseChoiceOption } from '../../../../game/life-wheel/run/drawing.ts';
import type { CurrentTask, WheelTask } from '../../../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../../game/state/state.ts';
import { applyCompetitionDrawQuotaGuard } from '../../../login-card/competition/draw-quota.ts';
import { els } from '../../../page/elements.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { setText } from '../../../page/writes.ts';
import { buildWheelMarkup } from '../disc/wheel-svg.ts';
import { colorForIndex } from '../line-colors.ts';
import { buildEnding, holdBackRestart } from '../results/ending.ts';
import { closeResult, EMPTY_RESULT_CARD } from '../results/result-card.ts';
import { say } from '../results/said.ts';
import { getVisibleRecords, toStops } from '../results/stops.ts';
import { getChoiceDelayMs } from '../wheel-settings.ts';
import { offerDraw } from './draw-button.ts';
import { getEdgeNote } from './edge-notes.ts';
import { buildGradeCard } from './grade-card.ts';
import { bindHalfCustomControl, buildHalfCustomMarkup } from './half-custom.ts';

/** What the debug mode adds below the task. */
const ports = { renderDebugForceControl: (_task: CurrentTask): void => {} };

export function connectTaskView(connected: Partial<typeof ports>): void {
  Object.assign(ports, connected);
}

interface View {
  content: Markup;
  /** What the yellow edge offers; without it there is nothing to draw. */
  action?: string;
}

export function renderCurrentTask(): void {
  const task = state.currentTask;
  if (!task) return;
  closeResult();
  renderHeader(task);
  const { content, action } = viewOf(task);
  show(els.wheelArea, html`${content}${action && EMPTY_RESULT_CARD}`);
  const page = document.getElementById('run');
  if (page) page.dataset.task = task.type;
  offerDraw(action);
  // After the button was offered, so that a used-up quota has the last word.
  if (task.type !== 'end') applyCompetitionDrawQuotaGuard();
  if (task.type === 'wheel') bindHalfCustomControl(task);
  ports.renderDebugForceControl(task);
}

function viewOf(task: CurrentTask): View {
  switch (task.type) {
    case 'end':
      return { content: buildEnding(task) };
    case 'choice':
      return { content: buildChoices(task), action: '随机选择' };
    case 'computed':
      return { content: buildGradeCard(task), action: '确认判定' };
    default: {
      const wheel = getTaskWheel(task);
      if (!wheel) return { content: html`<p class="empty-state">找不到该转盘。</p>` };
      const content = html`${buildWheelMarkup(wheel, task)}${buildHalfCustomMarkup(task, wheel)}`;
      return { content, action: '抽取' };
    }
  }
}

function buildChoices({ options = [] }: WheelTask): Markup {
  return html`<div class="choices">${options.map(
    ({ text }, index) =>
      html`<button type="button" class="enamel" data-choice="${index}" style="--c: ${colorForIndex(index)}">${text}</button>`,
  )}</div>`;
}

/** Bound once: the buttons come and go with their tasks. */
export function bindTaskView(): void {
  els.wheelArea?.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    const { choice, presses } = button?.dataset ?? {};
    if (choice !== undefined && state.currentTask?.type === 'choice')
      void chooseChoiceOption(state.currentTask, Number(choice), {
        label: '选择结果',
        delayMs: getChoiceDelayMs(),
      });
    // A button here that stands for one elsewhere on the page, or for several in a row
    for (const id of presses?.split(' ') ?? []) document.getElementById(id)?.click();
  });
  els.wheelArea?.addEventListener('pointerdown', holdBackRestart);
}

export function holdChoices(chosenIndex: number): void {
  for (const button of els.wheelArea?.querySelectorAll<HTMLButtonElement>('[data-choice]') ?? []) {
    button.disabled = true;
    button.classList.toggle('selected', button.dataset.choice === String(chosenIndex));
  }
}

function renderHeader({ title = '', stage, why = '' }: CurrentTask): void {
  const stops = toStops(getVisibleRecords());
  const last = stops.at(-1);
  setText(els.stageBadge, stage || '流程');
  setText(els.stepCounter, `${stops.length} 个结果`);
  setText(els.currentWhy, why);
  // A new question is read out, the same one is not.
  if (els.currentTitle?.textContent !== title) show(els.currentTitle, splitTitle(title));

  const band = document.getElementById('lastStop');
  show(band, last ? say(last.record.result) : html``);
  band?.classList.toggle('deep', last?.isDeep === true);
  band?.style.setProperty('--c', last?.color ?? '');
  const [noteBegins, noteEnds] = getEdgeNote(stops.length);
  show(document.querySelector('#run > .edge p'), html`${noteBegins}<br>${noteEnds}`);
  document.querySelector<HTMLElement>('.queue')?.style.setProperty('--n', String(stops.length));
}

/** Whom a question concerns stands smaller behind it. */
function splitTitle(title: string): Markup {
  const [, question = title, remark = ''] = /^(.+?)(（.+）)$/.exec(title) ?? [];
  return html`<span style="--longest: ${question.length}">${question}</span>${remark && html`<small>${remark}</small>`}`;
}
