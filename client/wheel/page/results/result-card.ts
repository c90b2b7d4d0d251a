// The landing: the drawn slice opens into a sign that says the result. After its time the sign folds up into the
// band, where the answer stays as the last stop.
import type { ResultCard } from '../../../../game/life-wheel/ports.ts';
import { getTaskWheel } from '../../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { colorForIndex, isDeepColor } from '../line-colors.ts';
import { getChoiceDelayMs, getResultHoldMs } from '../wheel-settings.ts';
import { measureLongestPhrase, say } from './said.ts';
import { speakResult } from './speech.ts';

/** Stands beside every task that can be answered; it exists before it is filled, so that it is read out. */
export const EMPTY_RESULT_CARD = html`<section id="resultCard" class="result" role="status"></section>`;

/** A sign that would be gone before it is open stays closed: the answer is read in the band. */
const SHORTEST_OPENING_MS = 600;

export function showResultCard(result: ResultCard): void {
  const [first = 0] = result.selectedIndexes;
  const color = colorForIndex(first);
  markSelected(result.selectedIndexes);
  show(document.getElementById('resultCard'), renderResult(result, color));

  const page = document.getElementById('run');
  const isWheel = state.currentTask?.type === 'wheel' || state.currentTask?.type === 'multiDraw';
  const hold = isWheel ? getResultHoldMs() : getChoiceDelayMs();
  page?.classList.remove('spinning');
  page?.classList.toggle('landed', hold >= SHORTEST_OPENING_MS);
  page?.style.setProperty('--c', color);
  page?.style.setProperty('--hold', `${hold}ms`);
  speakResult(result.speech);
}

function renderResult({ heading, text, note, drawnTexts, drawsToCome }: ResultCard, color: string): Markup {
  const phrase = measureLongestPhrase(text);
  const size = text.length <= 2 && drawnTexts.length === 0 ? 'one' : text.length > 24 && 'long';
  return html`<div class="landing line ${isDeepColor(color) && 'deep'}" tabindex="0">
      <p><span>${state.currentTask?.title}</span><span>${heading}</span></p>
      <h2 class="said ${size}" style="--longest: ${phrase.toFixed(1)}">${say(text)}</h2>
      ${drawnTexts.length > 0 && renderDrawn(drawnTexts, drawsToCome)}
    </div>
    <p class="recorded">${note}</p>`;
}

function renderDrawn(texts: readonly string[], toCome: number): Markup {
  return html`<p>目前已抽到</p><ol class="drawn">${texts.map((text) => {
    const color = colorForIndex(findOnWheel(text));
    return html`<li class="line ${isDeepColor(color) && 'deep'}" style="--c: ${color}">${text}</li>`;
  })}${Array.from({ length: toCome }, () => html`<li>未公布</li>`)}</ol>`;
}

function findOnWheel(text: string): number {
  const task = state.currentTask;
  const wheel = task?.type === 'end' ? null : getTaskWheel(task);
  return Math.max(0, wheel?.items.findIndex((item) => item.text === text) ?? 0);
}

function markSelected(indexes: readonly number[]): void {
  const marks = '.wheel-slice, .wheel-label, .wheel-lite-option';
  for (const mark of els.wheelArea?.querySelectorAll<HTMLElement | SVGElement>(marks) ?? [])
    mark.classList.toggle('selected', indexes.includes(Number(mark.dataset.optionIndex)));
}

/** Makes room for what comes next; an open sign goes on its way while the next question already stands there. */
export function closeResult(): void {
  const page = document.getElementById('run');
  const card = document.getElementById('resultCard');
  const wasOpen = page?.classList.contains('landed');
  page?.classList.remove('spinning', 'landed');
  if (!card || !wasOpen) return;
  const leaving = card.cloneNode(true) as HTMLElement;
  leaving.removeAttribute('id');
  leaving.removeAttribute('role');
  leaving.inert = true;
  leaving.classList.add('leaving');
  page?.append(leaving);
  card.replaceChildren();
  const movements = leaving.getAnimations({ subtree: true }).map(({ finished }) => finished);
  void Promise.allSettled(movements).then(() => leaving.remove());
}
